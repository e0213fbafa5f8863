// The game around the ads: what is on top when one comes, and how the game stands still, covered, until it is gone.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/scene/component.h"
#include "engine/scene/description.h"
#include "engine/scene/game_time.h"
#include "sdk/ads/base/ad_types.h"

class GameAroundAds : public Component {
  public:
    inline static Ref<GameAroundAds> Instance;

    /// Shown while a first ad is awaited.
    Ref<Object> cover;

    inline static std::string currPlacement;      // the ad, screen or popup on top
    inline static bool isCallShowSplash = false;  // the splash has finished

    /// The game's hook: called with true when a full-screen ad freezes it, and with false when it resumes.
    inline static std::function<void(bool)> CBPauseGame;
    /// Full-screen ads that the engine draws itself. They take the touches that would else reach the game.
    inline static int drawnAds = 0;
    /// While it is there, a hidden banner leaves no empty strip.
    inline static Ref<Object> wholePicture;
    /// 0 while running, else 1 plus the frozen frames. After 200 of them a touch of the game resumes it.
    inline static int flagTimeScale = 0;
    /// Freezes the game before `show` asks for an ad, which may end at once. A refusal undoes that. False also while
    /// another ad of the SDK's is open.
    bool FreezeWhile(const std::function<bool()>& show);
    /// The callback for that ad: with its end, the game resumes.
    static void OnAdState(AD_State state);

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
    void ResumeAfterAd();

    std::optional<TimeHold> freeze;
    float tShowWaitShowfull = 0;
};
