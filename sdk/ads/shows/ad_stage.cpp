/*
 * Carries an ad call from its start to the answer its caller gets; a call may hold a second ad.
 * Open starts the ad and lists it in open, and OnReport then moves it through its phases until End
 * takes it out. The last ad to leave ends the call in EndCall. Update, OnTouch and the pause
 * handlers stand in for reports that do not come, while holds marks the time during which an ad is
 * up.
 */
#include "sdk/ads/shows/ad_stage.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/ad_log.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/ads/base/game_around_ads.h"
#include "sdk/foundation/device/game_helper.h"

namespace {
void AllowAppOpenAds(bool isAllowed) {
    if (GameHelper::Instance) GameHelper::Instance->isAlowShowAppOpenAd = isAllowed;
}

/// A full-screen native is drawn by the app itself.
bool IsInsideApp(const AdShow& ad) { return IsFullScreenNative(ad.kind); }
}  // namespace

bool AdStage::Open(AdShow show, Ad request, AdCallBack callback) {
    const auto ad = std::make_shared<OpenAd>();
    static_cast<AdShow&>(*ad) = std::move(show);
    static_cast<Ad&>(*ad) = std::move(request);
    // The ad owns this callback, so a shared pointer to the ad in it would be a cycle that keeps
    // the ad alive for ever.
    ad->cbShow = [stage = Ref<AdStage>(this), self = std::weak_ptr(ad)](AD_State state) {
        if (stage) stage->OnReport(self.lock(), state);
    };
    bool hasStarted = false;
    // Reports have to come after start returns: only then does the ad enter open, and End ignores
    // an ad that is not there.
    CallLogged("ad show", [&] { hasStarted = std::exchange(ad->start, {})(ad); });
    if (!hasStarted) {
        ad->cbShow = {};
        return false;
    }

    open.push_back(ad);
    tShowAdsCheckContinue = AdClock::Now();
    if (!ad->how.isShow2) {
        caller = std::move(callback);
        if (IsRewarded(ad->kind)) rewarded = ad;
        setIsAdsShowing(true);
    }
    return true;
}

bool AdStage::PayOwed(AdCallBack callback) {
    if (rewardsOwed <= 0) return false;
    const auto pay = [](const AdShowRef& show) {
        for (AD_State state : {AD_SHOW, AD_REWARD_OK, AD_CLOSE}) ReportsTo(show)(state);
        return true;
    };
    if (!Open({.kind = AdKind::Gift}, {.start = pay, .isGift = true}, std::move(callback))) return false;
    // Set directly and not through SetOwed, which would count the reward twice. A rewardsOwed of 1
    // stays 1 through AD_REWARD_OK and becomes 0 in EndCall.
    open.back()->isOwed = true;  // and counted until it is paid
    return true;
}

// Reports

void AdStage::OnReport(const AdHandle& ad, AD_State state) {
    const bool isGift = IsRewarded(ad->kind);
    const auto log = [&](std::string_view text, const auto&... values) {
        LogAds(isGift ? "gift" : "full", ad->showPl, text, values...);
    };
    if (ad->how.isShow2)
        log("helper showFull2Circle ads=openad state={0}", NameOf(state));
    else
        log("helper {0} callback ads={1}, state={2}", isGift ? "showGiftCircle" : "showFullCircle", ad->adsType,
            NameOf(state));
    if (ad->how.isShow2 && IsAdEnd(state)) log("helper showFull2Circle callback call close = {0}", bool(caller));
    // Show and reward are heard even from an ad that is over: the first reopens it, the second
    // leaves a gift's reward owed.
    if (state == AD_SHOW) OnShown(ad);
    if (state == AD_REWARD_OK) OnReward(ad);
    if (ad->phase == Phase::Over) return;
    if (state == AD_CLOSE) OnClose(ad);
    if (state == AD_SHOW_FAIL) End(ad, state, Next::SecondAd);
}

void AdStage::OnShown(const AdHandle& ad) {
    if (ad->phase == Phase::Over) return Reopen(ad);
    if (ad->phase != Phase::Away) Enter(*ad, Phase::OnScreen);
    if (ad->onShown) ad->onShown();
    Tell(ad->how.isShow2 ? AD_SHOW2 : AD_SHOW);
}

/// The ad has come after its time. The game stands still beneath it once more, and what it earns is owed.
void AdStage::Reopen(const AdHandle& ad) {
    Enter(*ad, Phase::OnScreen);
    open.push_back(ad);
    if (ad == rewarded) Tell(AD_SHOW);  // its call goes on, with a second ad
    hold.emplace("an ad that has opened late");
    if (open.size() > 1) return;
    tShowAdsCheckContinue = AdClock::Now();
    setIsAdsShowing(true);
}

void AdStage::OnReward(const AdHandle& ad) {
    SetOwed(*ad, ad->isGift);
    if (ad->phase == Phase::Closed) End(ad, AD_CLOSE, Next::SecondAd);
}

void AdStage::OnClose(const AdHandle& ad) {
    // The reward may be reported after the close, so the gift waits in Closed until OnReward or
    // the time limit in Update ends it.
    if (ad->isGift && !ad->isRewardCom && !ad->isGivenUp) return Enter(*ad, Phase::Closed);
    End(ad, AD_CLOSE, ad->AfterClose());
}

void AdStage::SetOwed(OpenAd& ad, bool isOwed) {
    // Only a change is counted, so a reward reported twice is owed once.
    if (std::exchange(ad.isOwed, isOwed) != isOwed) rewardsOwed += isOwed ? 1 : -1;
}

// Ends

void AdStage::End(const AdHandle& ad, AD_State state, Next next) {
    if (std::erase(open, ad) == 0) return;
    ad->phase = Phase::Over;
    // onEnded may open a second ad; open is then not empty and the call goes on with it.
    if (ad->onEnded) CallLogged("ad end", [&] { ad->onEnded(next, ad->hasShown); });
    if (!open.empty()) return;
    if (ad->how.isShow2) state = state == AD_CLOSE ? AD_CLOSE2 : AD_SHOW_FAIL2;
    EndCall(state);
}

/// The caller may begin the next call inside this one.
void AdStage::EndCall(AD_State state) {
    hold.reset();
    setIsAdsShowing(false);
    const AdCallBack heard = std::exchange(caller, {});
    const AdHandle ad = std::exchange(rewarded, {});
    // The caller hears about the reward before the end, for instance AD_REWARD_OK and then
    // AD_CLOSE. A reward that comes after this point stays owed, for PayOwed to hand out.
    if (ad && ad->hasShown) {
        SetOwed(*ad, false);
        CallLogged("ad callback", [&] { Answer(heard, ad->isRewardCom ? AD_REWARD_OK : AD_REWARD_FAIL); });
    }
    CallLogged("ad callback", [&] { Answer(heard, state); });
}

void AdStage::Tell(AD_State state) const {
    CallLogged("ad callback", [&] { Answer(caller, state); });
}

// Without a report

void AdStage::Enter(OpenAd& ad, Phase phase) {
    ad.phase = phase;
    ad.seconds = 0;
}

float AdStage::Limit(const OpenAd& ad) {
    switch (ad.phase) {
        case Phase::Opening:
            return secondsToOpen;
        case Phase::Leaving:
            return secondsAfterReturn;
        case Phase::Closed:
            return secondsForReward;
        default:
            return IsInsideApp(ad) ? std::numeric_limits<float>::infinity() : secondsToClose;
    }
}

void AdStage::Update(float gameSeconds, float realSeconds) {
    if (open.empty()) return;
    // A second ad may have to wait for the first, so only the oldest is timed.
    const AdHandle ad = open.front();
    // gameSeconds runs on through the phases for the warning, while Enter sets seconds back to 0
    // for each new limit.
    ad->gameSeconds += gameSeconds;
    ad->seconds += realSeconds;
    if (ad->seconds < Limit(*ad)) {
        if (ad->gameSeconds >= secondsToMissCB) Warn(*ad);
    } else if (ad->phase == Phase::Closed) {
        End(ad, AD_CLOSE, Next::SecondAd);
    } else if (ad->phase == Phase::Opening) {
        GiveUp(ad, AD_SHOW_FAIL, Next::Game);
    } else {
        GiveUp(ad, AD_CLOSE, ad->AfterClose());
    }
}

void AdStage::Warn(OpenAd& ad) {
    if (!ad.isGift || std::exchange(ad.hasWarned, true)) return;
    LogDebug("ads helper waitCheckCbGiftErr 0");
    LogDebug("ads helper waitCheckCbGiftErr gift: AD_SHOW_MISS_CB");
    Tell(AD_SHOW_MISS_CB);
}

void AdStage::GiveUp(const AdHandle& ad, AD_State state, Next next) {
    LogDebug("ads full helper waitStatusAdsCloseErr close errrrrrr");
    Warn(*ad);
    // Set before End, so that if the ad reopens late, its AD_CLOSE no longer waits for the reward.
    ad->isGivenUp = true;
    End(ad, state, next);
}

void AdStage::OnAppPaused() {
    if (!open.empty()) LogDebug("ads full helper app pause statuschekAdsFullCloseErr=1");
    for (auto& ad : open)
        if (!IsInsideApp(*ad) && ad->phase != Phase::Closed) Enter(*ad, Phase::Away);
}

void AdStage::OnAppActive() {
    constexpr float secondsToCatchUp = 0.1f;  // first the reports are heard that have waited in the background
    const auto leave = [this] {
        LogDebug("mysdk: ads GameAdsHelperBridge waitCheckAdsCloseErr");
        LogDebug(open.empty() ? "ads full helper waitStatusAdsCloseErr statuschekAdsFullCloseErr=0"
                              : "ads full helper resume statuschekAdsFullCloseErr=2");
        for (auto& ad : open)
            if (ad->phase == Phase::Away) Enter(*ad, Phase::Leaving);
    };
    AdsProcessCB::Enqueue(this, leave, secondsToCatchUp);
}

void AdStage::OnTouch() {
    constexpr float secondsToCover = 1;  // a touch may have been under way when the ad appeared
    if (GameAroundAds::drawnAds > 0) return;
    for (auto& ad : open) {
        const bool isCovering = ad->phase == Phase::OnScreen || ad->phase == Phase::Away;
        // A touch that reaches the game shows that no ad covers it. One at 0.4 s is ignored, one
        // at 1.5 s begins the wait for the close. Update adds to seconds for the oldest ad only,
        // so a second ad does not age while the first is open.
        if (ad->hasShown && isCovering && ad->seconds >= secondsToCover) Enter(*ad, Phase::Leaving);
    }
}

// Holds

bool AdStage::IsBusy() const { return holds > 0 && AdClock::Now() - tShowAdsCheckContinue < stuckMilliseconds; }

bool AdStage::MakeRoom(const std::string& caller) {
    if (IsBusy()) return false;
    if (holds == 0 && open.empty()) return true;
    LogDebug(caller + " isAdsShowing and overtime -> reset isAdsShowing=false");
    for (auto& ad : std::vector(open)) GiveUp(ad, AD_CLOSE, Next::Request);
    if (!open.empty()) return false;  // the stuck call's caller has asked for an ad of its own
    // Releases queued so far, those from the loop above included, belong to the old holds; with a
    // new number they do nothing when they run.
    ++resets;
    holds = 0;
    AllowAppOpenAds(true);
    return true;
}

// holds is a count because the release is late: a call that begins within the 0.2 s makes it 2,
// and the release of the earlier one leaves 1, not 0.
void AdStage::setIsAdsShowing(bool isShow) {
    if (isShow) {
        ++holds;
        return AllowAppOpenAds(false);
    }
    if (holds == 0) return Release();
    const auto release = [this, queuedAt = resets] {
        if (queuedAt == resets) Release();
    };
    AdsProcessCB::Enqueue(this, release, 0.2f);
}

void AdStage::Release() {
    // At least one hold stays while an ad is open, and an unmatched release cannot take the count
    // below 0.
    holds = std::max(holds - 1, open.empty() ? 0 : 1);
    AllowAppOpenAds(true);
    LogDebug(Format("ads helper setIsAdsShowing delay isshow={0} isAlowShowAppOpenAd=True", holds > 0));
}
