/*
 * Freezes the game while a full-screen ad is open, and drives the wait overlay. FreezeWhile takes
 * the time hold and OnAdState releases it at the ad's end; if no end comes, Update lets a touch
 * release it. flagTimeScale is both the mark of an open ad and the frame counter.
 */
#include "sdk/ads/base/game_around_ads.h"

#include "engine/scene/scene.h"
#include "engine/screen/input.h"

COMPONENT(GameAroundAds, Component)

void GameAroundAds::Awake() {
    if (Instance) return;
    Instance = this;
    currPlacement.clear();
    isCallShowSplash = false;
    CBPauseGame = {};
    flagTimeScale = 0;
}

void GameAroundAds::Update() {
    // An ad that never reports its end must not freeze the game for good.
    constexpr int mostFrozenFrames = 200;
    // The count is raised before the touch is tested, so untouched frames count as well.
    if (flagTimeScale > 0 && ++flagTimeScale > mostFrozenFrames && input.IsHeld() && drawnAds == 0) {
        LogDebug("sdkmanager ads flagTimeScale resumegame");
        ResumeAfterAd();
    }

    if (tShowWaitShowfull > gameTime.delta)
        tShowWaitShowfull -= gameTime.delta;
    else
        closeWaitShowFull();
}

void GameAroundAds::OnPause(bool) { closeWaitShowFull(); }

bool GameAroundAds::FreezeWhile(const std::function<bool()>& show) {
    if (flagTimeScale > 0) return false;
    flagTimeScale = 1;
    freeze.emplace("an ad of the SDK's");
    bool isShown = false;
    CallLogged("ad request", [&] { isShown = show(); });
    if (!isShown) {
        flagTimeScale = 0;
        // If the ad ended inside show(), the hold is already gone and the hook has heard false; a
        // true now would leave the game paused.
        freeze.reset();
    } else if (freeze && CBPauseGame) {
        CBPauseGame(true);
    }
    return isShown;
}

void GameAroundAds::OnAdState(AD_State state) {
    if (!Instance) return;
    if (state == AD_SHOW) Instance->cover->Hide();
    if (!IsAdEnd(state)) return;
    Instance->closeWaitShowFull();
    Instance->ResumeAfterAd();
}

void GameAroundAds::ResumeAfterAd() {
    cover->Hide();
    flagTimeScale = 0;
    freeze.reset();
    if (CBPauseGame) CBPauseGame(false);
}

void GameAroundAds::showWait4ShowFull() {
    tShowWaitShowfull = 1.05f;
    if (obWaitAd) obWaitAd->Show();
}

void GameAroundAds::closeWaitShowFull() {
    // Zeroing the time first makes repeated calls, such as those from Update, do nothing.
    if (std::exchange(tShowWaitShowfull, 0) > 0 && obWaitAd) obWaitAd->Hide();
}
