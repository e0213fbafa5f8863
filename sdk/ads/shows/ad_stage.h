// The full-screen ads that are open, and what their caller hears. Whatever a network reports, or fails to:
//  - the caller hears exactly one end, never inside its own show call, and nothing after it;
//  - just before the end of a rewarded ad that has been on screen it hears whether that was earned;
//  - a reward that comes too late for its caller is kept, and pays the next request in place of an ad;
//  - a frozen game always resumes.
// The network's word ends an ad. Without it, an ad is over when the game can be reached again, or when the game's
// frames run on where the ad should have stopped them: a phone pauses the game under an ad, unless that is drawn inside
// the app.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "engine/base/ref.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/game_time.h"
#include "sdk/ads/base/ad_show.h"

class AdStage : public Trackable {
  public:
    // Seconds of frames

    /// For an ad to appear, and to close while the game runs on. The second does not count inside the app.
    static constexpr float secondsToOpen = 12, secondsToClose = 60;
    /// For the close to be reported once the game can be reached again, and for the reward once the ad has closed.
    static constexpr float secondsAfterReturn = 2, secondsForReward = 1;
    /// In game time, until a rewarded ad's caller hears AD_SHOW_MISS_CB.
    static constexpr float secondsToMissCB = 3;
    /// An ad that started this long ago gives way to a new request.
    static constexpr int64_t stuckMilliseconds = 30000;

    /// Rewarded ads that were earned and not yet paid.
    inline static Setting<int> rewardsOwed{"mem_gift_owed", 0};

    /// What follows an ad: maybe a second one, the game, or the request that a stuck ad gives way to.
    enum class Next { SecondAd, Game, Request };

    struct Ad {
        /// Asks the network; true when the show has started.
        std::function<bool(const AdShowRef&)> start;
        bool isGift = false;  // its caller waits for the reward
        int adsType = 0;      // its network, for the log
        std::function<void()> onShown;
        /// Before the caller hears of it. It may open the second ad.
        std::function<void(Next next, bool hasShown)> onEnded;
    };
    /// A first ad begins a call with this callback, and needs a free stage. A second one joins the open call, and
    /// reports the states that end in 2. False when the show did not start.
    bool Open(AdShow show, Ad ad, AdCallBack callback = {});
    /// Answers a request for a rewarded ad with a reward that is owed. False when there is none.
    bool PayOwed(AdCallBack callback);

    /// An ad is on screen, and is not yet taken as stuck.
    bool IsBusy() const;
    /// False while busy. A stuck call is ended inside this one.
    bool MakeRoom(const std::string& caller = "ads helper");

    /// Holds on the stage: one for the open call, and any taken with setIsAdsShowing.
    int count4AdShowing() const { return holds; }
    /// A hold forbids app-open ads. It is released 0.2 s late, so that the return from an ad does not bring another.
    void setIsAdsShowing(bool isShow);

    void Update(float gameSeconds, float realSeconds);
    void OnAppPaused();
    void OnAppActive();
    /// A touch has reached the game, so nothing covers it.
    void OnTouch();

  private:
    enum class Phase {
        Opening,
        OnScreen,
        Away,     // the app is in the background beneath it
        Leaving,  // the game can be reached again
        Closed,   // it only waits for its reward
        Over,
    };
    struct OpenAd : AdShow, Ad {
        Phase phase = Phase::Opening;
        float seconds = 0, gameSeconds = 0;  // in the phase, and since the start
        bool hasWarned = false;
        bool isOwed = false;     // its reward is counted in rewardsOwed
        bool isGivenUp = false;  // it was over before the network said so

        Next AfterClose() const { return isGivenUp ? Next::Game : Next::SecondAd; }
    };
    using AdHandle = std::shared_ptr<OpenAd>;

    void OnReport(const AdHandle& ad, AD_State state);
    void OnShown(const AdHandle& ad);
    void Reopen(const AdHandle& ad);
    void OnReward(const AdHandle& ad);
    void OnClose(const AdHandle& ad);
    static void Enter(OpenAd& ad, Phase phase);
    static void SetOwed(OpenAd& ad, bool isOwed);
    static float Limit(const OpenAd& ad);
    void Warn(OpenAd& ad);
    void GiveUp(const AdHandle& ad, AD_State state, Next next);
    void End(const AdHandle& ad, AD_State state, Next next);
    void EndCall(AD_State state);
    void Tell(AD_State state) const;
    void Release();

    std::vector<AdHandle> open;
    AdHandle rewarded;  // of the open call
    AdCallBack caller;
    std::optional<TimeHold> hold;  // for an ad that nobody waits for any more
    int holds = 0;
    int resets = 0;  // a release that was queued before a reset is dropped
    int64_t tShowAdsCheckContinue = 0;
};
