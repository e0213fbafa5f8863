/*
 * Turns started ads into analytics events, with attribution events at some totals. CountFull and
 * CountGift both go through logCountTotal, which raises the stored install total, while CountFull2
 * leaves that total alone. AddPoints works apart from them: it raises the interstitial or rewarded
 * counter in AdPacing and reports a score built from both.
 */
#include "sdk/ads/shows/show_counter.h"

#include "engine/base/format.h"
#include "sdk/ads/rules/ad_pacing.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/log_event_api.h"

using namespace AdCode;

namespace {

// The last level that AddPoints sent. It is a stored setting, so a new run does not send the same
// level again.
Setting<int64_t> lastLoggedPoints{"point_last_log_vipads", 0};

const char* EventSuffix(int code) {
    switch (code) {
        case AdmobNative:
            return "nt";
        case AdmobOpen:
            return "open";
        case AdmobRwInter:
            return "rwinter0";
        case AdmobRwRw:
            return "rwrw0";
        case IronGift:
            return "rwrw3";
        case MaxMy:
            return "nt6";
        case MaxMyOpen:
            return "open6";
        case MaxGift:
            return "rwrw6";
        case FacebookNative:
        case FacebookNative2:
            return "nt1";
        default:
            return "10";
    }
}

// The total is padded to three digits, so the seventh ad sends show_ads_total_007.
void logCountTotal() {
    const int total = ShowCounter::countTotalShowAds + 1;
    ShowCounter::countTotalShowAds = total;
    const std::string event = Format("show_ads_total_{0:000}", total);
    FIRhelper::logEvent(event);
    if (total == 3 || total == 5 || total == 15 || total % 10 == 0) AppsFlyerHelperScript::logEvent(event);
}

}  // namespace

void ShowCounter::CountFull(const std::string& placement, int typeShow) const {
    FIRhelper::logEvent("show_ads_total");
    FIRhelper::logEvent("show_ads_full");
    // A 2 gives show_ads_full_2, minus AdmobOpen gives show_ads_full_open, and 0 adds no event by
    // type.
    if (typeShow > 0) FIRhelper::logEvent(Format("show_ads_full_{0}", typeShow));
    if (typeShow < 0) FIRhelper::logEvent(Format("show_ads_full_{0}", EventSuffix(-typeShow)));
    logCountTotal();
    Myapi::LogEventApi::Instance().LogAds(Myapi::AdsTypeLog::Interstitial, placement);
}

void ShowCounter::CountFull2(int code) const {
    FIRhelper::logEvent("show_ads_full2");
    FIRhelper::logEvent(Format("show_ads_full2_{0}", EventSuffix(code)));
}

void ShowCounter::CountGift(const std::string& placement, int adsType, bool isHighPriority) const {
    FIRhelper::logEvent("show_ads_reward");
    FIRhelper::logEvent(Format("show_ads_reward_{0}", adsType));
    if (isHighPriority) FIRhelper::logEvent(Format("show_ads_reward_{0}_high", adsType));
    FIRhelper::logEvent("show_ads_total");
    logCountTotal();
    Myapi::LogEventApi::Instance().LogAds(Myapi::AdsTypeLog::Reward, placement);
}

void ShowCounter::AddPoints(AdKind kind) const {
    const bool isGift = kind == AdKind::Gift;
    Setting<int>& count = isGift ? AdPacing::countGift4Point : AdPacing::countFull4Point;
    count += 1;
    (isGift ? AnalyticCommonParam::countShowAdsGift : AnalyticCommonParam::countShowAdsFull) = count.Get();

    const int64_t points = int64_t(2) * AdPacing::countFull4Point + int64_t(3) * AdPacing::countGift4Point;
    if (points <= LowPoint4LogVipAds) return;
    // Integer division rounds down to a whole step: 17 points with a step of 5 give 15, sent as
    // SR_015, and 18 or 19 give 15 again and send nothing. A step of 0 is kept out of the
    // division.
    const int64_t level = StepPoint4LogVipAds == 0 ? 0 : points / StepPoint4LogVipAds * StepPoint4LogVipAds;
    if (level == lastLoggedPoints) return;
    lastLoggedPoints = level;
    FIRhelper::logEvent(Format("SR_{0:000}", level));
}
