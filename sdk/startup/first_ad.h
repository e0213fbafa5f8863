// The first full-screen ad of a start: one try when the splash ends, and a watch that waits some seconds for an ad.
#pragma once

#include <optional>

#include "engine/scene/game_time.h"

class FirstAd {
  public:
    /// Whether the watch may show an ad. The splash forbids it until it ends.
    bool isAllowShowFirstOpen = true;

    /// Ends the watch at once unless the configuration wants it.
    void Begin();
    /// Once a frame.
    void Update();
    /// The splash has ended.
    void checShowFirst();
    /// Shows one ad. `flagShow` says what is tried before the plugin's app-open ad: 0 nothing, 1 the low-priority
    /// interstitial, 2 that and then the splash interstitial, 3 and above the splash interstitial alone.
    static bool showAppOpenAdFirst(int flagShow, bool low2);
    /// True when an ad shows and the game is frozen.
    bool doShowFirst(bool isSetAllowShowFirst = false, bool isAllow = false);
    /// Ends the watch and forbids any further first ad.
    void onFirstAdShow();
    void EndWatch() { tcheckFirstShow = watchOver; }

  private:
    static constexpr float watchOver = 10000;

    void Watch();
    void WatchForAppOpenAd(int showType, bool isLastCheck);
    void WatchForInterstitial(int showType, bool isLastCheck);

    float tcheckFirstShow = 0, tpreCheck = -1;    // the watch's clock, now and at its last check
    bool isAdsShowFirsted = true;                 // a first ad may still be shown
    std::optional<float> timeCount4ShowFirstAds;  // how long the cover has stood before a first interstitial
    std::optional<TimeHold> coverHold;
};
