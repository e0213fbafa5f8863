/*
 * Brings up the SDK and then signals the game to start. Awake claims the single Instance and
 * connects the notices; Start shows the splash or skips it and sets off the delayed jobs. After a
 * splash, onSplashFinishLoding tries the first ad and lets firstOpen lead to the signal
 * CBFinishShowLanAge; without one, the signal follows a frame later. Update then drives the played
 * level and the first ad.
 */
#include "sdk/startup/sdk_manager.h"

#include <algorithm>

#include "engine/graphics/art.h"
#include "engine/platform/settings_store.h"
#include "engine/platform/system.h"
#include "engine/screen/screen.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/startup/notify_object.h"
#include "sdk/startup/splash_loading_ctr.h"

COMPONENT(SDKManager, Component)

namespace {
Setting<bool> unloadsOnLowMemory{"is_unload_when_lowmem", false};
Setting<int> splashSeconds{"time_splash_scr", 8};

void OnLowMemory() {
    FIRhelper::logEvent("app_low_mem");
    if (unloadsOnLowMemory) Art::ForgetUnused();
}
}  // namespace

void SDKManager::Awake() {
    if (isDisableLog) ShowDebugLog(false);
    // A second manager leaves before it subscribes to anything. Start and Update compare Instance
    // with this, so that it does no work there either.
    if (Instance) return object->Destroy();
    Instance = this;
    notices.parent = PopupShowFirstAds->Parent();
    notices.updateParent = canvasUpdate;
    GameRes::transLevelOld2New();
    System::OnLowMemory.Add(this, OnLowMemory);
    UpdateNotice::OnDue.Add(this, &SDKManager::showUpdate);
    UpdateNotice::OnWithdrawn.Add(this, [this] { notices.hideUpdate(); });
    CBFinishShowLanAge.Add(this, [this](int) { tellsOfUnsaved = true; });
}

void SDKManager::Start() {
    if (Instance != this) return;
    getDeviceId();
    firstAd.Begin();
    if (showsSplash)
        ShowSplash();
    else
        StartWithoutSplash();

    wait4loginLog();
    loadMoreGame();
    downMoreGame();
    initNotify();
    if (playedLevel.IsOpen()) onEndGame(Myapi::LevelPassStatus::EndOther, "terminate");
    LogDebug("mysdk: sdkmanager ShowCMP");
    checkShowCMP();
}

void SDKManager::Update() {
    if (Instance != this) return;
    playedLevel.Update();
    firstAd.Update();
    if (tellsOfUnsaved && !settings.CanSave()) {
        // Cleared first, so the notice comes once and not in every frame in which saving fails.
        // The empty title makes the popup use its default.
        tellsOfUnsaved = false;
        notices.showPopupNotConnection("", MutilLanguage::getStringWithKey("sdk_not_saved"));
    }
}

void SDKManager::OnPause(bool paused) {
    if (paused) Myapi::LogEventApi::Instance().StoreAccepted();
}
void SDKManager::OnQuit() { Myapi::LogEventApi::Instance().StoreAccepted(); }

void SDKManager::Tell(const char* key) {
    if (!Instance) return;
    Instance->notices.showPopupNotConnection(MutilLanguage::getStringWithKey("sdk_good_to_know"),
                                             MutilLanguage::getStringWithKey(key));
}

Routine SDKManager::wait4loginLog() {
    // Just past the 2 s at which the event log's first session begins, so the login falls into it.
    // The second step follows at about 7 s.
    co_await Seconds(2.05);
    Myapi::LogEventApi::Instance().logLogin();
    co_await Seconds(5);
    Myapi::LogEventApi::Instance().pushMemLog();
}

Routine SDKManager::initNotify() {
    co_await Seconds(10);
    ScheduleLocalNotifications();
}

// From the splash to the start signal

// A frame later, everything that was loaded with the SDK has started and subscribed.
void SDKManager::StartWithoutSplash() {
    firstAd.EndWatch();
    After(0, [] {
        // Set before the signal, as after a splash, so that listeners already find it true.
        isCallShowSplash = true;
        CBFinishShowLanAge(0);
    });
}

// A setting of 90 gives 60 and one of -5 gives 0; the splash itself raises anything below 2 to 2.
float SDKManager::getTimeSplash() { return std::clamp(float(splashSeconds), 0.f, 60.f); }

void SDKManager::ShowSplash() {
    // The splash hides this camera when it brings in the game's scene; with no scene to load,
    // nothing would hide it.
    if (IndexSceneLoading > 0) startCamera->Show();
    splashLoadingCtr = OpenView("PopupSplashLoading", *CanvasLoading).Get<SplashLoadingCtr>();
    GameHelper::Instance->isAlowShowAppOpenAd = false;

    // What the maker has set for a first open is worth some seconds, once, and not one when nothing can come.
    constexpr float secondsForFirstConfig = 8;
    const bool isWaiting = FirstOpen::IsNew() && RemoteFetch::IsWanted();
    splashLoadingCtr->showLoading(isWaiting ? secondsForFirstConfig : getTimeSplash(), isWaiting);
    // The event log's first session begins 2 s after the start, and the game's first records belong into it.
    const int fewestSeconds = isWaiting ? 3 : 0;
    // The duration is read again because the fetch may have changed it. A setting of 1 becomes 3
    // on a first open that waits, and otherwise 2 through the splash's own minimum. The fetch can
    // also end after the splash, hence the checks of splashLoadingCtr.
    RemoteFetch::OnEnded.Add(this, [this, fewestSeconds] {
        if (splashLoadingCtr) splashLoadingCtr->onGetConfig();
        updateTimeSplash(std::max(int(getTimeSplash()), fewestSeconds));
    });
}

void SDKManager::updateTimeSplash(int timeSplash) {
    if (splashLoadingCtr) splashLoadingCtr->updateTimeSplash(timeSplash);
}

void SDKManager::onSplashFinishLoding(bool isSetAllowShowFirstOpen) {
    LogDebug("mysdk: sdkmanager onSplashFinishLoding");
    FIRhelper::logEvent("finish_loading");
    AdsHelper::Instance->hideBannerRect();
    AdsHelper::Instance->hideRectNt();
    // Dropped while the splash may still be fading, so a late fetch no longer reaches it.
    splashLoadingCtr = nullptr;
    isCallShowSplash = true;
    if (isSetAllowShowFirstOpen) firstAd.isAllowShowFirstOpen = true;
    GameHelper::Instance->isAlowShowAppOpenAd = true;
    CallLogged("first-open ad", [this] { checShowFirst(); });  // a failing plugin must not hold back the game
    firstOpen.Begin(*PopupShowFirstAds->Parent(), [] { onCloseLangAge(); });
}

// The front

void SDKManager::onEndGame(Myapi::LevelPassStatus stateEnd, const std::string& where) {
    playedLevel.onEndGame(stateEnd, where);
    if (playedLevel.duarationPlayLv > 10 && AdsHelper::Instance) AdsHelper::Instance->checkChangeSpecialCon();
}

void SDKManager::onChangePlacement(std::string_view pl) {
    LogDebug("mysdk: sdkmanager onChangePlacement=" + std::string(pl));
    currPlacement = pl;
}

void SDKManager::showWaitCommon() {
    PopupShowFirstAds->Show();
    // The notice is the second child; a cover with fewer children is shown as it is.
    if (auto& children = PopupShowFirstAds->Children(); children.size() > 1) children[1]->Hide();
}

std::string SDKManager::getDeviceId() {
    const std::string id = settings.GetText("key_ads_identify");
    // The log tells only whether there is an id, never the id itself.
    LogDebug(std::string("mysdk: sdkmanager deviceUniqueIdentifier=") + (id.empty() ? "" : "(not shown)"));
    return id;
}

Routine SDKManager::Screenshot(TakeScreenShootCallback cb) {
    LogDebug("mysdk: sdkmanager Screenshot");
    // The picture is taken once the frame is drawn. The callback is held by value, because the
    // routine goes on after the caller has returned.
    co_await EndOfFrame();
    if (auto picture = Screen::Capture(); picture && cb) cb(*picture);
}
