/*
 * Times ad loads and shows, and passes what happens to an ad on to the debug log and to OnReport;
 * results, impressions and clicks go to analytics as well. onAdLoad and onAdShowStart store a
 * start time through Begin, and onAdLoadResult and onAdShowEnd take it out through End. Both calls
 * of a pair must therefore carry the same key fields. Separately, a mean of reported amounts is
 * kept.
 */
#include "sdk/ads/networks/ad_reports.h"

#include <algorithm>
#include <climits>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/game_around_ads.h"
#include "sdk/ads/rules/ad_units.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/sdk_log_event_manager.h"

using voruri::sdk::LogEventManager;

namespace {
// The placement is not part of the key, so loads of one unit for two placements at the same time
// share a start time.
std::string LoadKey(const AdInfo& ad) { return ad.adFormat + "_" + ad.mediation + "_" + ad.adUnitId; }
// Here the unit is left out: start and end still pair up if they name different units.
std::string ShowKey(const AdInfo& ad) { return ad.placement + "_" + ad.adFormat + "_" + ad.mediation; }

void LogHook(const char* hook, const AdInfo& ad, const std::string& outcome = "") {
    LogDebug(Format("mysdk: ads {0} pl={1} adformat={2} adplatform={3} net={4} id={5}{6}", hook, ad.placement,
                    ad.adFormat, ad.mediation, ad.adNetwork, ad.adUnitId, outcome));
}

/// The first ad of a start has events of its own. They say whether its unit is a built-in full-screen native.
void LogForSplash(const AdInfo& ad, std::string_view event, std::string_view logged,
                  std::initializer_list<FormatArgument> parts = {}) {
    if (ad.placement != "full_splash") return;
    // The separator keeps the end of one list and the start of the other from reading as one id.
    const std::string builtIn = Services::admob_ntfull.Get() + ";" + Services::admob_nticfull.Get();
    // An empty id would be found in any string, hence the test before the search.
    const int isBuiltIn = !ad.adUnitId.empty() && builtIn.find(ad.adUnitId) != builtIn.npos;
    std::string values = Format("{0}_{1}", ad.adFormat, isBuiltIn);
    // A format "x" with a built-in unit and the parts 2, 1 and t gives "x_1_2_1_t".
    for (auto& part : parts) values += "_" + part.text;
    FIRhelper::logEvent(Format("{0}_{1}", event, values));
    LogDebug(Format("mysdk: ads splash {0}: {1}", logged, values));
}
}  // namespace

void AdReports::Begin(StartTimes& starts, const std::string& key, const char* hook, const AdInfo& ad) {
    LogDebug(Format("mysdk: ads {0} pl={1} adformat={2} adplatform={3} id={4}", hook, ad.placement, ad.adFormat,
                    ad.mediation, ad.adUnitId));
    // emplace keeps the earlier time. With starts at 1000 and 4000 under one key and a result at
    // 5000, End returns 4000 ms; a second result finds no entry and gets 0.
    if (!starts.emplace(key, AdClock::Now()).second)
        LogDebug(Format("mysdk: ads {0} key={1} errrrrrrrrrrrr!!!!!", hook, key));
}

int64_t AdReports::End(StartTimes& starts, const std::string& key, const char* hook) {
    // extract also removes the entry, which frees the key for the next load or show.
    if (const auto start = starts.extract(key)) return AdClock::Now() - start.mapped();
    LogDebug(Format("mysdk: ads {0} key={1} errrrrrrrrrrrr!!!!!", hook, key));
    return 0;
}

void AdReports::onAdLoad(const AdInfo& ad) {
    Begin(dicforTimeLoad, LoadKey(ad), "onAdLoad", ad);
    OnReport({.step = AdReport::Load, .ad = ad});
}

void AdReports::onAdLoadResult(const AdInfo& ad, bool loadResult) {
    const int64_t time = End(dicforTimeLoad, LoadKey(ad), "onAdLoadResult");
    const int isAfterSplash = GameAroundAds::Instance && GameAroundAds::Instance->isCallShowSplash;
    LogForSplash(ad, "splash_load", "load", {isNtfullNewId, isAfterSplash, loadResult ? "t" : "f"});
    // Analytics and OnReport get seconds, the debug log milliseconds: 2500 ms becomes 2.5.
    const float seconds = float(time) / 1000;
    LogEventManager::LogAdLoad(ad.adFormat, ad.mediation, ad.adNetwork, ad.placement, loadResult, seconds);
    LogHook("onAdLoadResult", ad, Format(" loadResult={0} t={1}", loadResult, time));
    OnReport({AdReport::LoadResult, ad, loadResult, seconds, 0, {}});
}

void AdReports::onAdShowStart(const AdInfo& ad) {
    Begin(dicforTimeShow, ShowKey(ad), "onAdShowStart", ad);
    OnReport({.step = AdReport::ShowStart, .ad = ad});
}

void AdReports::onAdShowEnd(const AdInfo& ad, bool isShow, const std::string& reason) {
    // Taken out even when isShow is false, so a failed show does not leave its start time to the
    // next one.
    const int64_t time = End(dicforTimeShow, ShowKey(ad), "onAdShowEnd");
    const float seconds = float(time) / 1000;
    LogEventManager::LogAdsShow(ad.placement, ad.adFormat, ad.mediation, ad.adNetwork, isShow, reason, seconds);
    LogHook("onAdShowEnd", ad, Format("-is={0} r={1}, tshow={2}", isShow, reason, time));
    LogForSplash(ad, "splash_showend", "showend", {isNtfullNewId});
    OnReport({AdReport::ShowEnd, ad, isShow, seconds, 0, reason});
}

void AdReports::onAdImpresstion(const AdInfo& ad, float revenue, int64_t originMicro) {
    LogEventManager::LogAdsRevenue(ad.adFormat, ad.placement, ad.adNetwork, ad.mediation, revenue);
    LogForSplash(ad, "splash_imp", "impl");
    // originMicro goes no further than this log line; the other receivers get revenue.
    LogHook("onAdImpresstion", ad, Format(" va={0} originva={1}", revenue, originMicro));
    OnReport({.step = AdReport::Impression, .ad = ad, .revenue = revenue});
}

void AdReports::onAdClick(const AdInfo& ad) {
    LogEventManager::LogAdClick(ad.adFormat, ad.mediation, ad.adNetwork, ad.placement);
    LogHook("onAdClickAd", ad);
    OnReport({.step = AdReport::Click, .ad = ad});
}

void AdReports::setEcpmNtFull4Fb(int64_t microValue) {
    // Clamped because a 64-bit amount may not fit an int; the value stays in millionths.
    FbntFullECPMCurr = int(std::clamp<int64_t>(microValue, INT_MIN, INT_MAX));
    // Holds the sum of the amounts in whole units, not their mean. After 2000000 and 4000000 it
    // has grown by 6.0 and the count by 2.
    FbntFullECPMAverage += float(microValue) / 1e6f;
    ++FbntFullECPMCountAverage;
}

float AdReports::getFbNtFullEcpmAverage() const {
    // The division happens here, so 6.0 over 2 gives 3.0. While the sum is not positive, the
    // default divided by 1000 is returned instead.
    return FbntFullECPMAverage > 0 ? FbntFullECPMAverage / float(FbntFullECPMCountAverage) : FbntFullECPMdefault / 1000;
}
