/*
 * Turns the moments of an ad's life into AdReport records for OnReport, and keeps the figures
 * behind an average eCPM. A load or show start files the current time under a key made from the
 * ad; the matching result or end takes it out and reports the seconds between. The fields in the
 * key must therefore be the same in both calls.
 */
#include "sdk/ads/ad_reports.h"

#include <algorithm>
#include <climits>

#include "sdk/foundation/sdk_util.h"

namespace {
std::string LoadKey(const AdInfo& ad) { return ad.adFormat + "_" + ad.mediation + "_" + ad.adUnitId; }
std::string ShowKey(const AdInfo& ad) { return ad.placement + "_" + ad.adFormat + "_" + ad.mediation; }
}  // namespace

float AdReports::TakeSeconds(StartTimes& starts, const std::string& key) {
    // Extracting removes the start, so it is spent once. A result without a start reports 0
    // seconds; a gap of 2500 ms gives 2.5.
    const auto start = starts.extract(key);
    return start ? float(SdkUtil::CurrentTimeMilis() - start.mapped()) / 1000 : 0;
}

void AdReports::onAdLoad(const AdInfo& ad) {
    // emplace keeps the time already filed under this key, so a repeated load start is timed from
    // the first one.
    dicforTimeLoad.emplace(LoadKey(ad), SdkUtil::CurrentTimeMilis());
    OnReport({.step = AdReport::Load, .ad = ad});
}

void AdReports::onAdLoadResult(const AdInfo& ad, bool loadResult) {
    OnReport({AdReport::LoadResult, ad, loadResult, TakeSeconds(dicforTimeLoad, LoadKey(ad)), 0, {}});
}

void AdReports::onAdShowStart(const AdInfo& ad) {
    dicforTimeShow.emplace(ShowKey(ad), SdkUtil::CurrentTimeMilis());
    OnReport({.step = AdReport::ShowStart, .ad = ad});
}

void AdReports::onAdShowEnd(const AdInfo& ad, bool isShow, const std::string& reason) {
    OnReport({AdReport::ShowEnd, ad, isShow, TakeSeconds(dicforTimeShow, ShowKey(ad)), 0, reason});
}

void AdReports::onAdImpresstion(const AdInfo& ad, float revenue) {
    OnReport({.step = AdReport::Impression, .ad = ad, .revenue = revenue});
}

void AdReports::onAdClick(const AdInfo& ad) { OnReport({.step = AdReport::Click, .ad = ad}); }

void AdReports::setEcpmNtFull4Fb(int64_t microValue) {
    FbntFullECPMCurr = int(std::clamp<int64_t>(microValue, INT_MIN, INT_MAX));
    FbntFullECPMAverage += float(microValue) / 1e6f;
    ++FbntFullECPMCountAverage;
}

float AdReports::getFbNtFullEcpmAverage() const {
    // FbntFullECPMAverage is a running sum: 2,000,000 and 4,000,000 added to zero make 6, and 6 /
    // 2 returns 3.
    return FbntFullECPMAverage > 0 ? FbntFullECPMAverage / float(FbntFullECPMCountAverage) : FbntFullECPMdefault / 1000;
}
