// The notices that the SDK keeps and shows over the game: rating, no connection, update.
#pragma once

#include <functional>

#include "engine/platform/settings_store.h"
#include "engine/widgets/button.h"
#include "engine/widgets/label.h"
#include "sdk/foundation/text_mutil.h"

class PopupRateCtl : public Component {
  public:
    inline static Setting<bool> hasRated{"is_show_rate", false};

    /// The lit stars, in order.
    std::vector<Ref<Object>> stars;
    Ref<Button> Rate;                // usable once a star is chosen
    std::function<void()> onClosed;  // once

    void OnEnable() override { onclickStar(0); }
    void onclickStar(int count);
    /// The player is never asked again. Four or five stars lead on to the store's review.
    void onClickRate();
    void onClose();

    FIELDS(PopupRateCtl, stars, Rate)
    REQUIRED(PopupRateCtl, stars)
    OPERATIONS(PopupRateCtl, onclickStar, onClickRate, onClose)

  private:
    int countStar = 0;
};

class PopupNoConnectionCtr : public Component {
  public:
    Ref<Label> title, msgtxt;
    TextKey defaultTitle = "sdk_warning", defaultMessage = "sdk_no_connection";

    /// A text of fewer than 6 characters gives way to the default.
    void show(const std::string& ti, const std::string& msg);

    FIELDS(PopupNoConnectionCtr, title, msgtxt, defaultTitle, defaultMessage)
    REQUIRED(PopupNoConnectionCtr, title, msgtxt)
};

class UpdateGameController : public Component {
  public:
    Ref<Label> txtTitle, txtDes;
    TextKey defaultTitle, defaultDescription;  // without them the labels keep their own texts
    Ref<Object> btClose;

    /// A version that is no newer than this build is ignored. A text of fewer than 4 characters gives way to the
    /// default, such a link to the store page of `gameid`. With status 1 the notice closes when the player goes to
    /// update; with 2 it never closes.
    void showUpdate(int verup, int status, const std::string& gameid, const std::string& link, const std::string& title,
                    const std::string& des);
    void onClickUpdate();
    void onclickClose();

    void Awake() override;

    FIELDS(UpdateGameController, txtTitle, txtDes, defaultTitle, defaultDescription, btClose)
    REQUIRED(UpdateGameController, txtTitle, txtDes, btClose)
    OPERATIONS(UpdateGameController, onClickUpdate, onclickClose)

  private:
    void FillTexts();

    int statusUpdate = 0;
    std::string gameidUpdate, linkUpdate, titleUpdate, desUpdate;
};

/// Makes a view of data/views/Popup. Throws for one that cannot be opened.
Object& OpenView(const char* view, Object& parent);

/// Opens each of them when it is first needed.
class Notices {
  public:
    /// The parents of the notices, and of the update notice.
    Ref<Object> parent, updateParent;
    Ref<UpdateGameController> updateGameController;  // once it was needed

    /// False once the player has rated; nothing is shown or called then.
    bool showRate(std::function<void()> onClosed = {});
    static bool isShowRate(int level);
    /// A new player may play offline; for any other this shows the no-connection popup and answers false.
    bool checkConnection(const std::string& title, const std::string& msg);
    void showPopupNotConnection(const std::string& title, const std::string& msg);
    /// Status 2 forces the update: the notice cannot be closed.
    void showUpdate(int verup, int status, const std::string& gameid, const std::string& link, const std::string& title,
                    const std::string& des);
    void hideUpdate();

  private:
    template <class Popup>
    Popup& ShowKept(Ref<Popup>& kept, const char* view);

    Ref<PopupRateCtl> ratePopControl;
    Ref<PopupNoConnectionCtr> PopupLoseConnection;
};
