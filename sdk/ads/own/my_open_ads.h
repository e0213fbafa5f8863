// Two full-screen views for an ad of the maker's own. The game opens neither.
#pragma once

#include "sdk/foundation/popup_manager.h"
#include "sdk/foundation/web/image_loader.h"

struct MyOpenAdsOb {
    int idOb = 0;
    std::string linkAds;
    std::string gameId;     // a web address, or a package in the store
    LoadedTexture texture;  // not part of the text

    /// "id:7,link:…,gid:…"
    std::string ToString() const;
    /// False for a text of ten characters or fewer. Unknown parts are ignored.
    bool fromString(std::string_view text);
};

/// Shows an ad whose picture is loaded, for as long as its object is active.
class PopupMyOpenAds : public Component {
  public:
    enum State { Shown = 1, Closed = 2 };

    Ref<Button> btClose;  // usable after 3 s
    Ref<Image> imgContent;
    Ref<Image> imgCircle, imgTick;  // part of the look alone
    FIELDS(PopupMyOpenAds, btClose, imgContent, imgCircle, imgTick)
    REQUIRED(PopupMyOpenAds, btClose, imgContent)

    /// The callback is dropped once it has heard Closed.
    void initAds(MyOpenAdsOb ad, std::function<void(int)> cbShow);
    void onclickAds();
    void onClickClose() { object->Hide(); }
    OPERATIONS(PopupMyOpenAds, onclickAds, onClickClose)

    void OnEnable() override;
    void OnDisable() override;

  private:
    Routine HoldBackClose();

    MyOpenAdsOb myads;
    std::function<void(int)> _cbShow;
};

/// A popup that downloads its picture.
class MyOpenAdsStaticCtrl : public GamePlugins::BasePopup {
  public:
    bool isClose = true;  // a click on the ad closes it too
    Ref<Object> btCclose;
    Ref<Image> imgBg;
    FIELDS(MyOpenAdsStaticCtrl, isClose, btCclose, imgBg)
    REQUIRED(MyOpenAdsStaticCtrl, btCclose, imgBg)

    /// With `close`, the close control appears after 3 s.
    void initAds(bool close, const std::string& imgurl, const std::string& linkstore);
    void onClickAds();
    OPERATIONS(MyOpenAdsStaticCtrl, onClickAds)

  private:
    std::string _link;
};
