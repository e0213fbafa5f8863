// The views that SDKManager opens: splash, first-open popups, rating, no connection and the update notice.
#include <stdexcept>

#include "engine/base/format.h"
#include "engine/platform/http.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/template.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/startup/notices.h"
#include "sdk/foundation/startup/sdk_manager.h"
#include "sdk/foundation/startup/splash_loading_ctr.h"

namespace {
// Bits of wantedPopups, so that 3 asks for both: the language popup first, then the age popup once
// it closes.
enum FirstOpenPopups { Language = 1, Age = 2 };
// Stored as a number and compared by order: the age popup is still due at Nothing and at
// LanguageShown, so a new step has to keep these values and their order.
enum FirstOpenProgress { Nothing, LanguageShown, Done };
Setting<int> wantedPopups{"cf_show_langage", 0};
Setting<int> firstOpenProgress{"mem_show_langage", Nothing};

Setting<int> splashSeconds{"time_splash_scr", 8};
Setting<std::string> ratingLevels{"mem_lv_showrate", ",4,22,41,"};
Setting<int> offlineSessions{"cf_count_open_checkcon", 10};
Setting<int> offlineLevels{"cf_lv_checkcon", 50};

const std::string firstOpenPlacement = "full_chooseage";
/// The interstitial after the first-open popups: 0 or less for none, else its image type plus 1.
int FirstOpenAdFlag() { return AdsHelper::Instance->getCfAdsPlacement(firstOpenPlacement, 3)->flagShow; }

// Throws instead of returning null, so the callers may use the object straight away.
Object& Open(const char* view, Object& parent) {
    Object* made = Instantiate(Format("views/Popup/{0}.yaml", view), parent);
    if (!made) throw std::runtime_error(Format("the view {0} cannot be opened", view));
    return *made;
}
}  // namespace

// Splash

float SDKManager::getTimeSplash() { return float(splashSeconds); }

// Bars app-open ads for as long as the splash runs; onSplashFinishLoding lifts the bar.
void SDKManager::ShowSplash() {
    if (IndexSceneLoading > 0) startCamera->Show();
    splashLoadingCtr = Open("PopupSplashLoading", *CanvasLoading).Get<SplashLoadingCtr>();
    splashLoadingCtr->showLoading(getTimeSplash());
    GameHelper::Instance->isAlowShowAppOpenAd = false;
}

void SDKManager::updateTimeSplash(int timeSplash) {
    if (splashLoadingCtr) splashLoadingCtr->updateTimeSplash(timeSplash);
}

// Ends the splash and hands over to the first-open steps. The flags are set before checShowFirst
// runs, because it may clear isAllowShowFirstOpen again: that flag lasts only where
// OpenAdIsShowFirstOpen is 2, and while it is false the watch in UpdateAds starts no ad.
void SDKManager::onSplashFinishLoding(bool isSetAllowShowFirstOpen) {
    LogDebug("mysdk: sdkmanager onSplashFinishLoding");
    FIRhelper::logEvent("finish_loading");
    AdsHelper::Instance->hideBannerRect();
    AdsHelper::Instance->banners.hideRectNt();
    splashLoadingCtr = nullptr;
    isCallShowSplash = true;
    if (isSetAllowShowFirstOpen) isAllowShowFirstOpen = true;
    GameHelper::Instance->isAlowShowAppOpenAd = true;
    CallLogged("first-open ad", [this] { checShowFirst(); });  // a failing plugin must not keep the game from starting
    ShowFirstOpenPopups();
}

// First open

void SDKManager::ShowFirstOpenPopups() {
    // A negative setting counts as 0, since -1 read as bits would ask for both popups.
    const int wanted = std::max(wantedPopups.Get(), 0);
    // Marks the player as past the first open, so that popups switched on later do not appear in a
    // game already in use.
    if (wanted == 0) firstOpenProgress = Done;
    // With 3 wanted, Nothing opens the language popup, LanguageShown the age popup (the game was
    // left in between), and Done neither, which calls the finish callback at once.
    if ((wanted & Language) && firstOpenProgress == Nothing)
        OpenFirstOpenPopup("choose_lang", "UIChooseLanguage", LanguageShown);
    else if ((wanted & Age) && firstOpenProgress <= LanguageShown)
        OpenFirstOpenPopup("choose_age", "UIChooseAge", Done);
    else
        return CBFinishShowLanAge(0);

    // Loads the ad while the player is still busy with the popup; onCloseLangAge shows it. A flag
    // of 1 means image type 0.
    const int flag = FirstOpenAdFlag();
    if (flag <= 0) return;
    AdsHelper::Instance->loadFull4ThisTurn(
        {.placement = firstOpenPlacement, .level = GameRes::LevelCommon(), .typeImg = flag - 1});
}

// The progress is stored on opening, not on closing: a player who quits during a popup does not
// get that one again.
void SDKManager::OpenFirstOpenPopup(const char* placement, const char* view, int progress) {
    onChangePlacement(placement);
    Open(view, *PopupShowFirstAds->Parent()).SetSiblingIndex(0);  // beneath the cover
    firstOpenProgress = progress;
}

void SDKManager::onCloseLanguage() {
    if (wantedPopups & Age)
        OpenFirstOpenPopup("choose_age", "UIChooseAge", Done);
    else
        onCloseLangAge();
}

// The way out of the last popup. The callback comes after the ad request whether or not an ad was
// shown, and CallLogged keeps a failing one from blocking it.
void SDKManager::onCloseLangAge() {
    const int flag = FirstOpenAdFlag();
    const FullAdRequest request{.placement = firstOpenPlacement,
                                .level = GameRes::LevelCommon(),
                                .isCheckDeltaTime = false,
                                .isAllowShow2 = false,
                                .typeShowImg = flag - 1,
                                .ischecknumover = false};
    if (flag > 0) CallLogged("ad after the first open", [&] { AdsHelper::Instance->showFull(request); });
    CBFinishShowLanAge(0);
}

// Rating, connection, update

template <class Popup>
Popup& SDKManager::ShowKept(Ref<Popup>& kept, const char* view) {
    // Opened on first use and then kept, so later calls show the same popup again.
    if (!kept) kept = Open(view, *PopupShowFirstAds->Parent()).template Get<Popup>();
    const float scale = SdkUtil::isiPad() ? 0.9f : 1;
    // The view needs at least one child, as the scale goes to its first child and not to the root.
    kept->object->Children().at(0)->SetLocalScale({scale, scale});
    kept->object->Show();
    return *kept;
}

bool SDKManager::showRate() {
    if (PopupRateCtl::hasRated) return false;
    ShowKept(ratePopControl, "PopupRate");
    return true;
}

bool SDKManager::isShowRate(int level) {
    // Commas on both sides keep level 2 from matching 22, and the added outer ones let a list such
    // as "4,22" match at its ends.
    return ("," + ratingLevels.Get() + ",").find(Format(",{0},", level)) != std::string::npos;
}

bool SDKManager::checkConnection(const std::string& title, const std::string& msg) {
    if (Http::NetworkReachability() != Reachability::None) return true;
    // Being offline is tolerated only while both counts are low. With the defaults, session 3 at
    // level 20 passes, but session 10 at any level, or level 50 in any session, gets the popup and
    // false.
    if (counSessionGame < offlineSessions && GameRes::LevelCommon() < offlineLevels) return true;
    showPopupNotConnection(title, msg);
    return false;
}

void SDKManager::showPopupNotConnection(const std::string& title, const std::string& msg) {
    ShowKept(PopupLoseConnection, "PopupNotConnection").show(title, msg);
}

void SDKManager::showUpdate(int verup, int status, const std::string& gameid, const std::string& link,
                            const std::string& title, const std::string& des) {
    if (!updateGameController) updateGameController = Open("PopupUpdate", *canvasUpdate).Get<UpdateGameController>();
    updateGameController->showUpdate(verup, status, gameid, link, title, des);
}
