#include "sdk/ads/shows/ad_stage.h"

#include <algorithm>
#include <utility>

#include "engine/base/log.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/foundation/device/game_helper.h"

namespace {
void AllowAppOpenAds(bool isAllowed) {
    if (GameHelper::Instance) GameHelper::Instance->isAlowShowAppOpenAd = isAllowed;
}
}  // namespace

bool AdStage::Open(Ad description, AdCallBack callback) {
    const auto show = std::exchange(description.show, {});
    const auto ad = std::make_shared<OpenAd>();
    static_cast<Ad&>(*ad) = std::move(description);
    // Reports are queued, so none acts inside this call. They are dropped for an ad that never started or has ended.
    const auto report = [stage = Ref<AdStage>(this), weak = std::weak_ptr(ad)](AD_State state) {
        AdsProcessCB::Enqueue([=] {
            if (auto reported = weak.lock(); reported && stage) stage->OnReport(reported, state);
        });
    };
    bool hasStarted = false;
    CallLogged("ad show", [&] { hasStarted = show(report); });
    if (!hasStarted) return false;

    open.push_back(ad);
    tShowAdsCheckContinue = AdClock::Now();
    if (!ad->isSecond) {
        caller = std::move(callback);
        setIsAdsShowing(true);
    }
    return true;
}

void AdStage::OnReport(const AdHandle& ad, AD_State state) {
    if (state == AD_CLOSE || state == AD_SHOW_FAIL) return End(ad, state, true);
    if (ad->isRewarded && !ad->reward && (state == AD_REWARD_OK || state == AD_REWARD_FAIL)) ad->reward = state;
    if (state == AD_SHOW && !std::exchange(ad->hasShown, true)) {
        ad->realSeconds = 0;
        if (ad->onShown) ad->onShown();
        Tell(ad->isSecond ? AD_SHOW2 : AD_SHOW);
    }
    // A reward that is reported early waits for its ad to appear. The caller may have ended the ad meanwhile.
    if (ad->hasShown && ad->reward && std::ranges::count(open, ad) && !std::exchange(ad->isRewardTold, true))
        Tell(*ad->reward);
}

void AdStage::End(const AdHandle& ad, AD_State state, bool mayChain) {
    if (std::erase(open, ad) == 0) return;
    if (ad->onEnded) CallLogged("ad end", [&] { ad->onEnded(mayChain); });
    if (!open.empty()) return;

    setIsAdsShowing(false);
    if (ad->isSecond) state = state == AD_CLOSE ? AD_CLOSE2 : AD_SHOW_FAIL2;
    CallLogged("ad callback", [&] { Answer(std::exchange(caller, {}), state); });
}

void AdStage::Tell(AD_State state) const {
    CallLogged("ad callback", [&] { Answer(caller, state); });
}

// Timeouts

void AdStage::Update(float gameSeconds, float realSeconds) {
    if (open.empty()) return;
    // A second ad may have to wait for the first, so only the oldest is timed.
    const AdHandle ad = open.front();
    ad->gameSeconds += gameSeconds;
    ad->realSeconds += realSeconds;
    if (ad->secondsSinceReturn) *ad->secondsSinceReturn += realSeconds;

    if (ad->secondsSinceReturn >= secondsAfterReturn || (ad->hasShown && ad->realSeconds >= secondsToClose))
        GiveUp(ad, AD_CLOSE, true);
    else if (!ad->hasShown && ad->realSeconds >= secondsToOpen)
        GiveUp(ad, AD_SHOW_FAIL, false);
    else if (ad->gameSeconds >= secondsToMissCB)
        Warn(*ad);
}

void AdStage::Warn(OpenAd& ad) {
    if (ad.warnsIfLate && !std::exchange(ad.hasWarned, true)) Tell(AD_SHOW_MISS_CB);
}

void AdStage::GiveUp(AdHandle ad, AD_State state, bool mayChain) {
    LogDebug("ads helper: the network did not report the end of its ad");
    Warn(*ad);
    End(ad, state, mayChain);
}

void AdStage::OnAppPaused() {
    for (auto& ad : open) {
        ad->hasPausedApp = !ad->isOverlay;
        ad->secondsSinceReturn.reset();
    }
}

void AdStage::OnAppActive() {
    for (auto& ad : open)
        if (ad->hasPausedApp && !ad->secondsSinceReturn) ad->secondsSinceReturn = 0;
}

// Holds

bool AdStage::IsBusy() const { return holds > 0 && AdClock::Now() - tShowAdsCheckContinue < stuckMilliseconds; }

bool AdStage::MakeRoom() {
    if (IsBusy()) return false;
    if (holds == 0 && open.empty()) return true;
    for (auto& ad : std::vector(open)) End(ad, AD_CLOSE, false);
    if (!open.empty()) return false;  // the stuck call's caller has asked for an ad of its own
    ++resets;
    holds = 0;
    AllowAppOpenAds(true);
    return true;
}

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
    holds = std::max(holds - 1, open.empty() ? 0 : 1);
    AllowAppOpenAds(true);
}
