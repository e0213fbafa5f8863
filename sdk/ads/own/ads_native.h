// A native slot: an ad in the layout of a screen or popup. No network fills one, so it shows another of the maker's
// games, or nothing. data/views/pieces/native-ad.yaml is one.
#pragma once

#include <cstdint>

#include "engine/widgets/button.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"
#include "sdk/ads/base/ad_types.h"
#include "sdk/analytics/promo/cross_promotion.h"
#include "sdk/foundation/web/image_loader.h"

/// The names are the placements.
enum class E_PlacementNative : int {
    nt_default,
    nt_choise_langage,
    nt_splash,
    nt_main,
    nt_shop,
    nt_loading,
    nt_win,
    nt_lose,
    nt_setting,
    nt_profile,
    nt_other1,
    nt_other2,
    nt_other3
};

/// The slot's view, on a child of its wrapper. A Button on its object takes the clicks on a promotion.
class AdsNativeObject : public Component {
  public:
    enum class Type { Network, Promotion };

    Ref<Image> contentImg, iconImg;
    Ref<Label> headlineTxt, bodyTxt, callActionTxt;  // the last may be empty
    // For a network's ad; a promotion leaves them as they are.
    Ref<Image> adChoicesLogoImg, starRatingImg;
    Ref<Label> advertiserTxt, starRatingTxt, storeTxt, priceTxt;
    FIELDS(AdsNativeObject, contentImg, iconImg, headlineTxt, bodyTxt, callActionTxt, adChoicesLogoImg, starRatingImg,
           advertiserTxt, starRatingTxt, storeTxt, priceTxt)
    REQUIRED(AdsNativeObject, contentImg, iconImg, headlineTxt, bodyTxt)

    // These may be called before it has woken.
    void setEnableClick(bool isEnabled);
    void switchAdType(Type type);
    Type CurrentType() const { return adType; }
    bool isActiveIcon() const { return iconImg->object->IsShown(); }
    /// Needs a game and at least one picture.
    void pushPromoToNative(PromoGamePtr game, const LoadedTexture& icon, const LoadedTexture& content);
    void onclickGamePromo();

    void Awake() override;

  private:
    void ApplyClickRule();
    void Log(std::string_view text) const;

    Type adType = Type::Network;
    bool isEnableClick = true;
    PromoGamePtr voRuriPromo;
};

/// Asks for the slot's content and refreshes it. Slots lie in layers, and only the newest layer takes clicks.
class AdsNativeWrapper : public Component {
  public:
    E_PlacementNative placement = E_PlacementNative::nt_default;
    int defaultShow = 1;  // the show flag of a placement that has no rule
    MyAdNativeOrient AdOrientation = MyAdNativeOrient::Horizontal;
    int layerObject = -1;  // slots with the same positive number share a layer
    // In seconds; the first is at least 20, the second at least 15.
    int timeRefresh = 45, timeRefreshWhenEnable = 60, timeDelayShow = 0;
    Ref<AdsNativeObject> adNativeObject;
    FIELDS(AdsNativeWrapper, placement, defaultShow, AdOrientation, layerObject, timeRefresh, timeRefreshWhenEnable,
           timeDelayShow, adNativeObject)
    REQUIRED(AdsNativeWrapper, adNativeObject)

    /// For a network that fills the view. Once its ad has loaded, no promotion replaces it.
    void onLoadResult(AD_State state);

    void OnEnable() override;
    void Start() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

    std::string PlacementName() const;

  private:
    void Log(std::string_view text) const;
    bool HideIfForbidden(const char* step);
    bool TakeRefresh(int seconds);
    void checkShowStart();
    void getAd();
    void getPromo();
    void loadAndShowPromo();
    void downicGame(PromoGamePtr game, LoadedTexture content);
    void pushPromoGame(PromoGamePtr game, const LoadedTexture& icon, const LoadedTexture& content);
    void checkAddLayer();
    void checkRemoveLayer();

    bool isStart = false;
    bool isLoaed = false;       // a network's ad
    bool isShowVoRuri = false;  // a promotion
    PromoGamePtr voRuriPromo;
    int64_t tLoadAd = 0;
    float tCount4CheckRefresh = 0;
};
