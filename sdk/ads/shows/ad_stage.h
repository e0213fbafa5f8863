// The full-screen ads that are open, and what their caller hears. Whatever an adapter reports, or fails to:
//  - the caller hears exactly one end, never inside its own show call, and nothing after it;
//  - it hears at most one reward outcome, from a rewarded ad that has been on screen;
//  - an ad that does not open or does not close is ended by a timeout, so that a frozen game always resumes.
// Timeouts count frames' real time. On a phone the game is paused under an ad, so a long ad is never cut short.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/ref.h"
#include "sdk/ads/base/ad_types.h"

class AdStage : public Trackable {
  public:
    static constexpr float secondsToOpen = 12, secondsToClose = 60;
    /// After the app is active again, for the close of an ad that had sent it to the background.
    static constexpr float secondsAfterReturn = 2;
    /// In game time, until a rewarded ad's caller hears AD_SHOW_MISS_CB.
    static constexpr float secondsToMissCB = 3;
    /// An ad that started this long ago gives way to a new request.
    static constexpr int64_t stuckMilliseconds = 30000;

    struct Ad {
        /// Asks the network; true when the show has started.
        std::function<bool(AdCallBack)> show;
        bool isSecond = false;     // joins the open call, and reports the states that end in 2
        bool isRewarded = false;   // may report a reward
        bool warnsIfLate = false;  // with AD_SHOW_MISS_CB
        bool isOverlay = false;    // drawn inside the app, so the app's return says nothing about it
        std::function<void()> onShown;
        /// Before the caller hears of it. It may open a second ad if `mayChain`.
        std::function<void(bool mayChain)> onEnded;
    };
    /// A first ad begins a call with this callback, and needs a free stage. False when the show did not start.
    bool Open(Ad ad, AdCallBack callback = {});

    /// An ad is on screen, and is not yet taken as stuck.
    bool IsBusy() const;
    /// False while busy. A stuck call is ended inside this one.
    bool MakeRoom();

    /// Holds on the stage: one for the open call, and any taken with setIsAdsShowing.
    int count4AdShowing() const { return holds; }
    /// A hold forbids app-open ads. It is released 0.2 s late, so that the return from an ad does not bring another.
    void setIsAdsShowing(bool isShow);

    void Update(float gameSeconds, float realSeconds);
    void OnAppPaused();
    void OnAppActive();

  private:
    struct OpenAd : Ad {
        bool hasShown = false, hasWarned = false, isRewardTold = false;
        std::optional<AD_State> reward;
        float realSeconds = 0, gameSeconds = 0;
        bool hasPausedApp = false;
        std::optional<float> secondsSinceReturn;
    };
    using AdHandle = std::shared_ptr<OpenAd>;

    void OnReport(const AdHandle& ad, AD_State state);
    void Warn(OpenAd& ad);
    void GiveUp(AdHandle ad, AD_State state, bool mayChain);
    void End(const AdHandle& ad, AD_State state, bool mayChain);
    void Tell(AD_State state) const;
    void Release();

    std::vector<AdHandle> open;
    AdCallBack caller;
    int holds = 0;
    int resets = 0;  // a release that was queued before a reset is dropped
    int64_t tShowAdsCheckContinue = 0;
};
