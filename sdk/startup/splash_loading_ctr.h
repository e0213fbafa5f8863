// The splash: its bar, and the hand-over from the SDK's scene to the game's.
#pragma once

#include "engine/platform/settings_store.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"

class SplashLoadingCtr : public Component {
  public:
    /// A remote switch that the keys T and Y also set while the splash runs. Nothing acts on it.
    inline static Setting<int> CFShowSplashVN{"cf_show_splash_vn", 0};

    Ref<Image> imgFill;
    Ref<Label> txtFill;
    /// The bar grows wider from its parent's left edge; otherwise it is uncovered.
    bool isSlide = true;

    /// Runs the bar for so many seconds of game time, at least 2. The game's scene is built from 20 % on and becomes
    /// active at 85 %; with `isWaitCondition` only at the bar's end, unless onGetConfig comes first.
    void showLoading(float time, bool isWaitCondition = false);
    void updateTimeSplash(int newTime);
    /// What the splash has waited for is there.
    void onGetConfig() { isWaitConfig = false; }

    void Update() override;

    FIELDS(SplashLoadingCtr, imgFill, txtFill, isSlide)
    REQUIRED(SplashLoadingCtr, imgFill, txtFill)

  private:
    float Progress() const;
    void DrawBar(float progress, int percent);
    void FinishBar();
    Routine LoadYourAsyncScene();

    float toTimeWait = 2, timeRun = 0;
    bool isWaitConfig = false;
    bool isLoadNext = false;  // the scene's load has begun
    bool allowsActivation = false;
};
