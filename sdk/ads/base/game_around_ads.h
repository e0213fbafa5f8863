// The game around the ads: what is on top when one comes, and how the game stands still, covered, until it is gone.
#pragma once

#include <functional>
#include <string>

#include "engine/scene/component.h"
#include "engine/scene/description.h"

class GameAroundAds : public Component {
  public:
    inline static Ref<GameAroundAds> Instance;

    /// Shown while a first ad is awaited.
    Ref<Object> cover;

    std::string currPlacement;      // the ad, screen or popup on top
    bool isCallShowSplash = false;  // the splash has finished

    /// The game's hook: called with true when a full-screen ad freezes it, and with false when it resumes.
    std::function<void(bool)> CBPauseGame;
    /// 0 while running, else 1 plus the frozen frames. After 200 of them a touch resumes the game.
    int flagTimeScale = 0;
    void FreezeForAd();
    void ResumeAfterAd();
    /// No ad came after all: the cover goes, and the game's hook is not told.
    void Unfreeze();

    /// The ads' wait overlay, which the coordinator hands over. It shows for 1.05 s.
    inline static Ref<Object> obWaitAd;
    void showWait4ShowFull();
    void closeWaitShowFull();

    void Awake() override;
    void Update() override;
    void OnPause(bool paused) override;

    FIELDS(GameAroundAds, cover)
    REQUIRED(GameAroundAds, cover)

  private:
    float tShowWaitShowfull = 0;
};
