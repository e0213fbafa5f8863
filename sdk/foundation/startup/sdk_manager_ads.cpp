// SDKManager's part in the ads: the first-open ad, the freeze while one shows, and the veto after a click.
#include "engine/base/format.h"
#include "engine/platform/input.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/startup/sdk_manager.h"

namespace {
Setting<int> firstSessionWithAd{"cf_show_first_open", 1};
Setting<int> firstSessionWithSecondSlot{"cf_ss_show2_first", 1000};

bool IsInterstitialReady() { return AdsHelper::Instance->isFull4Show(AdsBase::PLFullSplash, true); }

void ShowWaitOverlay(bool isShown) {
    if (AdsHelper::Instance && AdsHelper::Instance->obWaitAd) AdsHelper::Instance->obWaitAd->SetShown(isShown);
}
}  // namespace

void SDKManager::onChangePlacement(const std::string& pl) {
    LogDebug("mysdk: sdkmanager onChangePlacement=" + pl);
    currPlacement = pl;
}

void SDKManager::checkShowCMP() { GameHelper::Instance->showCMP(); }

void SDKManager::UpdateAds() {
    // 1. The watch.
    if (tcheckFirstShow < watchOver) WatchForFirstAd();

    // 2. The cover stands for a second before a first interstitial.
    if (timeCount4ShowFirstAds && (*timeCount4ShowFirstAds += gameTime.realDelta) >= 1) {
        timeCount4ShowFirstAds.reset();
        if (!doShowFirst()) Unfreeze();
    }

    // 3. An ad that never reports its end must not freeze the game for good.
    constexpr int mostFrozenFrames = 200;
    if (flagTimeScale > 0 && freeze && ++flagTimeScale > mostFrozenFrames && input.IsHeld()) {
        LogDebug("sdkmanager ads flagTimeScale resumegame");
        ResumeAfterAd();
    }

    // 4. The wait overlay.
    if (tShowWaitShowfull > gameTime.delta)
        tShowWaitShowfull -= gameTime.delta;
    else
        closeWaitShowFull();
}

// The first-open ad

void SDKManager::BeginFirstAdWatch() {
    const int answer = AdsHelper::Instance ? AdsHelper::Instance->isShowOpenAds(true) : 0;
    if (answer >= 2) return;
    LogDebug(Format("mysdk: sdkmanager ads open isshowopen={0}", answer));
    tcheckFirstShow = watchOver;
}

void SDKManager::WatchForFirstAd() {
    constexpr float checkSeconds = 0.5f;
    const ObjectAdsCf& config = AdsHelper::Instance->currConfig;
    const auto duration = float(config.OpenAdTimeWaitShowFirst);
    if (tcheckFirstShow >= duration) return;
    tcheckFirstShow += gameTime.realDelta;
    if (AdsHelper::Instance->shows.isShowFulled) {
        tcheckFirstShow = watchOver;
        return;
    }

    const bool isLastCheck = tcheckFirstShow >= duration;
    if (tcheckFirstShow - tpreCheck < checkSeconds && !isLastCheck) return;
    tpreCheck = tcheckFirstShow;
    if (!isAllowShowFirstOpen) return;
    const int type = config.OpenAdShowtype;
    if (type == 0 || type == 2 || type == 4)
        WatchForAppOpenAd(type, isLastCheck);
    else
        WatchForInterstitial(type, isLastCheck);
}

// Type 2 makes do with an interstitial from 12 s on, and tries whatever there is when time is up.
void SDKManager::WatchForAppOpenAd(int showType, bool isLastCheck) {
    constexpr float fallbackSeconds = 12;
    if (GameHelper::isAppOpenAdLoaded() ||
        (showType == 2 && (isLastCheck || (tcheckFirstShow >= fallbackSeconds && IsInterstitialReady())))) {
        tcheckFirstShow = watchOver;
        doShowFirst();
    }
}

// Type 3 tries whatever there is when time is up.
void SDKManager::WatchForInterstitial(int showType, bool isLastCheck) {
    if (IsInterstitialReady()) {
        LogDebug("mysdk: sdkmanager wait show first ok");
        tcheckFirstShow = watchOver;
        timeCount4ShowFirstAds = 0;
        for (auto& child : PopupShowFirstAds->Children()) child->Show();
        PopupShowFirstAds->Show();
        freeze.emplace("the cover before the first ad");
    } else if (isLastCheck && showType == 3) {
        tcheckFirstShow = watchOver;
        doShowFirst();
    }
}

void SDKManager::checShowFirst() {
    if (counSessionGame >= firstSessionWithAd) doShowFirst();
    if (AdsHelper::Instance && AdsHelper::Instance->currConfig.OpenAdIsShowFirstOpen != 2) isAllowShowFirstOpen = false;
}

bool SDKManager::doShowFirst(bool isSetAllowShowFirst, bool isAllow) {
    if (!isAdsShowFirsted) return false;
    if (!AdsHelper::Instance || AdsHelper::Instance->shows.isShowFulled) {
        PopupShowFirstAds->Hide();
        freeze.reset();
        return false;
    }
    if (isSetAllowShowFirst) isAllowShowFirstOpen = isAllow;

    // The rule is the choice of ad, plus 20 where the second interstitial slot is not to be used; below 0 there is
    // none.
    constexpr int withoutSecondSlot = 20;
    const int rule = AdsHelper::Instance->loads.isNewlogFirtOpen;
    const int choice = rule < withoutSecondSlot ? rule : rule - withoutSecondSlot;
    const bool hasSecondSlot = rule < withoutSecondSlot && counSessionGame >= firstSessionWithSecondSlot;
    const bool isShown = rule >= 0 && GameHelper::Instance->showAppOpenAdFirst(choice, hasSecondSlot);
    LogDebug(Format("mysdk: sdkmanager doShowFirst {0} newlogic={1}", isShown ? "show" : "not show", rule));
    if (isShown) {
        tcheckFirstShow = watchOver;
        FreezeForAd();
    } else {
        Unfreeze();
    }
    return isShown;
}

void SDKManager::onFirstAdShow() {
    tcheckFirstShow = watchOver;
    isAdsShowFirsted = false;
}

// The freeze

void SDKManager::FreezeForAd() {
    flagTimeScale = 1;
    freeze.emplace("an ad of the SDK's");
    if (CBPauseGame) CBPauseGame(true);
}

void SDKManager::Unfreeze() {
    PopupShowFirstAds->Hide();
    flagTimeScale = 0;
    freeze.reset();
}

void SDKManager::ResumeAfterAd() {
    Unfreeze();
    if (CBPauseGame) CBPauseGame(false);
}

// Overlays

void SDKManager::showWait4ShowFull() {
    tShowWaitShowfull = 1.05f;
    ShowWaitOverlay(true);
}

void SDKManager::closeWaitShowFull() {
    if (std::exchange(tShowWaitShowfull, 0) > 0) ShowWaitOverlay(false);
}

void SDKManager::showWaitCommon() {
    PopupShowFirstAds->Show();
    if (auto& children = PopupShowFirstAds->Children(); children.size() > 1) children[1]->Hide();
}

// Clicks

void SDKManager::onClickAd(float secondsToLeave) {
    isClickAd = true;
    hasLeftAfterClick = false;
    GameHelper::Instance->isAlowShowAppOpenAd = false;
    After(secondsToLeave, [this] {
        if (isClickAd && !hasLeftAfterClick) LiftClickVeto();
    });
}

void SDKManager::OnPauseAfterClick(bool paused) {
    if (!isClickAd) return;
    hasLeftAfterClick = true;
    // Counted from the next frame: the first one after a pause is a long one.
    if (!paused) After(0, [this] { After(0.35, [this] { LiftClickVeto(); }); });
}

void SDKManager::LiftClickVeto() {
    isClickAd = false;
    GameHelper::Instance->isAlowShowAppOpenAd = true;
}
