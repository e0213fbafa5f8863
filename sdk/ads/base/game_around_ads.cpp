#include "sdk/ads/base/game_around_ads.h"

#include "engine/platform/input.h"
#include "engine/scene/scene.h"

COMPONENT(GameAroundAds, Component)

void GameAroundAds::Awake() {
    if (!Instance) Instance = this;
}

void GameAroundAds::Update() {
    // An ad that never reports its end must not freeze the game for good.
    constexpr int mostFrozenFrames = 200;
    if (flagTimeScale > 0 && gameTime.scale == 0 && ++flagTimeScale > mostFrozenFrames && input.IsHeld()) {
        LogDebug("sdkmanager ads flagTimeScale resumegame");
        ResumeAfterAd();
    }

    if (tShowWaitShowfull > gameTime.delta)
        tShowWaitShowfull -= gameTime.delta;
    else
        closeWaitShowFull();
}

void GameAroundAds::OnPause(bool) { closeWaitShowFull(); }

void GameAroundAds::FreezeForAd() {
    flagTimeScale = 1;
    gameTime.scale = 0;
    if (CBPauseGame) CBPauseGame(true);
}

void GameAroundAds::Unfreeze() {
    cover->Hide();
    flagTimeScale = 0;
    gameTime.scale = 1;
}

void GameAroundAds::ResumeAfterAd() {
    Unfreeze();
    if (CBPauseGame) CBPauseGame(false);
}

void GameAroundAds::showWait4ShowFull() {
    tShowWaitShowfull = 1.05f;
    if (obWaitAd) obWaitAd->Show();
}

void GameAroundAds::closeWaitShowFull() {
    if (std::exchange(tShowWaitShowfull, 0) > 0 && obWaitAd) obWaitAd->Hide();
}
