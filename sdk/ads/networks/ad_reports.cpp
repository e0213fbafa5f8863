#include "sdk/ads/networks/ad_reports.h"

#include <algorithm>
#include <climits>

#include "engine/base/format.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/game_around_ads.h"
#include "sdk/ads/rules/ad_units.h"
#include "sdk/analytics/fir_helper.h"

namespace {
std::string LoadKey(const AdInfo& ad) { return ad.adFormat + "_" + ad.mediation + "_" + ad.adUnitId; }
std::string ShowKey(const AdInfo& ad) { return ad.placement + "_" + ad.adFormat + "_" + ad.mediation; }

/// The first ad of a start has events of its own. They say whether its unit is a built-in full-screen native.
template <class... Parts>
void LogForSplash(const AdInfo& ad, const char* pattern, const Parts&... parts) {
    if (ad.placement != "full_splash") return;
    const std::string builtIn = Services::admob_ntfull.Get() + ";" + Services::admob_nticfull.Get();
    const int isBuiltIn = !ad.adUnitId.empty() && builtIn.find(ad.adUnitId) != builtIn.npos;
    FIRhelper::logEvent(Format(pattern, ad.adFormat, isBuiltIn, parts...));
}
}  // namespace

float AdReports::TakeSeconds(StartTimes& starts, const std::string& key) {
    const auto start = starts.extract(key);
    return start ? float(AdClock::Now() - start.mapped()) / 1000 : 0;
}

void AdReports::onAdLoad(const AdInfo& ad) {
    dicforTimeLoad.emplace(LoadKey(ad), AdClock::Now());
    OnReport({.step = AdReport::Load, .ad = ad});
}

void AdReports::onAdLoadResult(const AdInfo& ad, bool loadResult) {
    const int isAfterSplash = GameAroundAds::Instance && GameAroundAds::Instance->isCallShowSplash;
    LogForSplash(ad, "splash_load_{0}_{1}_{2}_{3}_{4}", isNtfullNewId, isAfterSplash, loadResult ? "t" : "f");
    OnReport({AdReport::LoadResult, ad, loadResult, TakeSeconds(dicforTimeLoad, LoadKey(ad)), 0, {}});
}

void AdReports::onAdShowStart(const AdInfo& ad) {
    dicforTimeShow.emplace(ShowKey(ad), AdClock::Now());
    OnReport({.step = AdReport::ShowStart, .ad = ad});
}

void AdReports::onAdShowEnd(const AdInfo& ad, bool isShow, const std::string& reason) {
    LogForSplash(ad, "splash_showend_{0}_{1}_{2}", isNtfullNewId);
    OnReport({AdReport::ShowEnd, ad, isShow, TakeSeconds(dicforTimeShow, ShowKey(ad)), 0, reason});
}

void AdReports::onAdImpresstion(const AdInfo& ad, float revenue) {
    LogForSplash(ad, "splash_imp_{0}_{1}");
    OnReport({.step = AdReport::Impression, .ad = ad, .revenue = revenue});
}

void AdReports::onAdClick(const AdInfo& ad) { OnReport({.step = AdReport::Click, .ad = ad}); }

void AdReports::setEcpmNtFull4Fb(int64_t microValue) {
    FbntFullECPMCurr = int(std::clamp<int64_t>(microValue, INT_MIN, INT_MAX));
    FbntFullECPMAverage += float(microValue) / 1e6f;
    ++FbntFullECPMCountAverage;
}

float AdReports::getFbNtFullEcpmAverage() const {
    return FbntFullECPMAverage > 0 ? FbntFullECPMAverage / float(FbntFullECPMCountAverage) : FbntFullECPMdefault / 1000;
}
