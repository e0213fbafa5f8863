/*
 * Turns paid impressions from four ad networks into attribution and analytics events. Each
 * network's entry function scales the revenue to the reported share and hands an Impression to
 * Report, which forwards it to attribution, adds it to the stored sums and then sends the
 * analytics events. One sum per network counts towards a shared daily threshold and goes back to
 * zero when that is reached, while a single lifetime sum keeps growing past its own thresholds.
 * The thresholds and switches are shared variables, so LoadRevenueSettings has to run before the
 * first impression for stored values to count.
 */
#include "sdk/analytics/ad_revenue.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text_case.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"

namespace AdRevenue {
namespace {

// Thresholds arrive as whole numbers of this unit, so 470 means 0.047 dollars.
constexpr float unitsPerDollar = 10000;
constexpr int defaultDivisor = 1000000000;
constexpr const char* singleThresholdKey = "cf_threshold_troas";

struct NetworkRow {
    Network kind;
    const char* platform;
    const char* sumKey;  // its running sum towards the daily threshold
    AFMediationNetwork mediation;
};
// Each Network value needs a row here, because RowOf dereferences the search result without a
// check. The sum keys name stored data: a changed key would start that network's sum afresh.
constexpr NetworkRow networks[] = {
    {Network::Admob, "admob", "mem_paid_admob_ltv", AFMediationNetwork::GoogleAdMob},
    {Network::Facebook, "facebook", "mem_paid_fb_ltv", AFMediationNetwork::Custom},
    {Network::Max, "AppLovin", "mem_paid_max_ltv", AFMediationNetwork::ApplovinMax},
    {Network::Iron, "ironSource", "mem_paid_iron_ltv", AFMediationNetwork::IronSource},
};
const NetworkRow& RowOf(Network kind) { return *std::ranges::find(networks, kind, &NetworkRow::kind); }

// One paid impression on its way through Report. The revenue is already the reported share. Only
// AdMob passes a currency; the other networks leave it at USD.
struct Impression {
    Network network;
    std::string placement, format, source, unit;
    double revenue;
    std::string country = {}, currency = "USD";
};

struct SourceName {
    const char* contained;
    const char* name;
    bool isMediatedOnly = false;  // AdMob does not know it
};
// The first row whose text occurs in the name wins, so order matters when a name holds two of
// them. The texts must be in lower case, since the name is lowered before the search.
constexpr SourceName sourceNames[] = {
    {"pangle", "pangle"},         {"applovin", "applovin"},
    {"chartboost", "chartboost"}, {"facebook", "facebook"},
    {"fyber", "fyber"},           {"dt exchange", "fyber", true},
    {"mytarget", "mytarget"},     {"vk ad network", "mytarget", true},
    {"unity", "unity"},           {"vungle", "vungle"},
    {"liftoff", "vungle", true},  {"ironsource", "ironsource"},
    {"mintegral", "mintegral"},   {"google ad manager", "gam"},
    {"admob", "admob"},           {"bigo", "bigo", true},
    {"bıgo", "bigo", true},
};

bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

// A name that matches no row comes back in lower case. "Liftoff" becomes "vungle" for a mediated
// source, but "liftoff" for AdMob, which skips the rows marked as mediated only.
std::string NormalSourceName(std::optional<std::string_view> source, bool isMediated) {
    if (!source) return "adsource_null";
    std::string lower = LowerCase(*source, "en");
    for (const auto& row : sourceNames)
        if ((isMediated || !row.isMediatedOnly) && Contains(lower, row.contained)) return row.name;
    return lower;
}

bool ParseThresholds(std::string_view text, std::span<float> thresholds) {
    auto parts = Split(text, ',');
    // Empty parts are dropped first, so a doubled or trailing comma does not spoil the list.
    std::erase(parts, "");
    std::vector<float> read;
    for (auto part : parts)
        if (const auto units = ParseNumber<int>(part); units && *units > 0)
            read.push_back(float(*units) / unitsPerDollar);
    // A size that differs from the parts means that one was no number, or was 0 or less. Nothing
    // is copied before this check, so a refused list leaves the old thresholds whole. Parts beyond
    // the needed count must be valid too, but are not used.
    if (read.size() != parts.size() || read.size() < thresholds.size()) return false;
    std::copy_n(read.begin(), thresholds.size(), thresholds.begin());
    return true;
}

// The sum in dollars. With a daily threshold of at most a dollar, a sum kept in dollars stays
// below 1, so an AdMob sum of 1 or more is taken as raw: 20000000 with a divisor of 1000000000
// gives 0.02.
float StoredSum(const NetworkRow& network) {
    const float sum = settings.GetFloat(network.sumKey);
    const bool isInRawUnit = network.kind == Network::Admob && sum >= 1;  // as earlier versions stored it
    return isInRawUnit ? sum / float(AdmobRevenewDivide) : sum;
}

void ForwardToAttribution(const Impression& ad) {
    const auto forwardAs = [&](AFMediationNetwork mediation) {
        AppsFlyerHelperScript::logAdRevenue(ad.placement, mediation, ad.source, ad.format, ad.unit, ad.country,
                                            ad.revenue, ad.currency);
    };
    if (ad.network == Network::Admob && isLogAdmobRevenueAppsFlyer != 1)
        return LogDebug("mysdk: fir logEventAdsPaidAdmob not post to AF");
    forwardAs(RowOf(ad.network).mediation);

    // The search is case-sensitive and expects a lower-case source. A match sends the same revenue
    // a second time, now under AdMob's mediation, and only when the setting asks for it.
    const bool isFromGoogle = Contains(ad.source, "google") || Contains(ad.source, "admob");
    if (ad.network != Network::Admob && isFromGoogle && isLogAdmobRevenueAppsFlyerinMe == 1)
        forwardAs(AFMediationNetwork::GoogleAdMob);
}

// The check is made on a float because the sums are stored as floats: a finite double can still be
// too large for one. The sums must be updated once per impression, and before logEventAdsPaid,
// which needs their total.
void Report(const Impression& ad) {
    // It would stay in the stored sums for good.
    if (!std::isfinite(float(ad.revenue))) return LogWarning("mysdk: fir an ad's revenue is not a number");
    ForwardToAttribution(ad);
    const double total = calculatorDaily4Troas(ad.network, ad.revenue);
    logEventAdsPaid(
        getParamAdrevenue(RowOf(ad.network).platform, ad.format, ad.source, ad.unit, ad.revenue, ad.currency), total,
        ad.revenue);
}

// With perPostAdVa at 80, a revenue of 2 is reported as 1.6.
double ReportedShare(double revenue) { return perPostAdVa * revenue / 100; }

}  // namespace

void LoadRevenueSettings() {
    isLogAdmobRevenueAppsFlyer = settings.GetInt("is_log_admob_va2af", 1);
    isLogAdmobRevenueAppsFlyerinMe = settings.GetInt("is_log_admob_va2af_me", 0);
    perPostAdVa = settings.GetInt("mem_va_of_ad_postfir", 100);
    perPostAdsNtSplash = settings.GetFloat("cf_post_ad_ntsplash", 0.8f);
    perPostAdsNtFull2 = settings.GetFloat("cf_post_ad_ntfull2", 0.8f);
    const int divisor = settings.GetInt("ad_va_divide", defaultDivisor);
    // AdMob's figures are divided by this, so a stored value below 1 gives way to the default.
    AdmobRevenewDivide = divisor >= 1 ? divisor : defaultDivisor;
    parThresholdTroas(settings.GetText("cf_threshold_troasgr", "1000,40,10"));
    parThresholdTop(settings.GetText("cf_threshold_top", "470,660,920,1350,2340"));
    // This comes after the lists are parsed, since a stored single threshold of 0 or less falls
    // back to TroasTier. If none is stored, 40 gives 0.004 dollars.
    chooseDailyThreshold(40);
}

void setAdmobRevenewDivide(int divisor) {
    if (divisor < 1) return;
    AdmobRevenewDivide = divisor;
    settings.SetInt("ad_va_divide", divisor);
}

// Thresholds

void parThresholdTroas(std::string_view text) {
    if (ParseThresholds(text, TroasTier)) LogDebug(Format("mysdk: fir parThresholdGroup data={0}", text));
}

void parThresholdTop(std::string_view text) {
    if (ParseThresholds(text, AdTopThreshold)) LogDebug(Format("mysdk: fir parThresholdTop data={0}", text));
}

// The default counts only when no single threshold is stored. checkGroupTier leaves it at 0, so
// the country group's threshold then replaces the one that was set at loading.
void chooseDailyThreshold(int defaultSingle) {
    const int single = settings.GetInt(singleThresholdKey, defaultSingle);
    ValueDailyAdRevenew = single > 0 ? float(single) / unitsPerDollar : TroasTier[size_t(IdxTier)];
}

void checkGroupTier(const std::string& countrycode) {
    const std::string code = UpperCase(countrycode, "en");
    // "us" gives group 0, "ES" group 1 and "BR" group 2. The group must be set before
    // chooseDailyThreshold, which reads it.
    IdxTier = Contains(GroupTier1Code, code) ? 0 : Contains(GroupTier2Code, code) ? 1 : 2;
    chooseDailyThreshold();
    const char* origin = settings.GetInt(singleThresholdKey) > 0 ? "has va from remote" : "get from group";
    LogDebug(Format("mysdk: fir check troas {0} IdxTroasTier={1} countrycode={2}", origin, IdxTier, code));
}

// Paid impressions

void logEventAdsPaidAdmob(const std::string& placement, const std::string& adformat, const std::string& adSource,
                          const std::string& adunitId, int64_t vaMicros, int64_t originVaM,
                          const std::string& currencyCode) {
    LogDebug(
        Format("mysdk: fir logEventAdsPaidAdmob placement={0} adformat={1} adsource={2} adunitId={3} "
               "perpost={4} vaMicros={5} originMicros={6}, currencyCode={7}",
               placement, adformat, adSource, adunitId, perPostAdVa, vaMicros, originVaM, currencyCode));
    // The share is cut to a whole raw unit before the division. At 80 percent and a divisor of
    // 1000000000, 5000000 becomes 4000000 and then 0.004. originVaM goes to the debug log only.
    const double revenue = std::trunc(ReportedShare(double(vaMicros))) / double(AdmobRevenewDivide);
    Report({Network::Admob, placement, adformat, adSource, adunitId, revenue, "", currencyCode});
}

void logEventAdsPaidFb(const std::string& placement, const std::string& adformat, const std::string& adunitId,
                       double revenue) {
    LogDebug(Format("mysdk: fir logEventAdsPaidFb placement={0} adformat={1} adunitId={2} postValue={3} adva={4}",
                    placement, adformat, adunitId, ReportedShare(revenue), revenue));
    // Facebook passes no source of its own, so the name is fixed here. The format is lowered, as
    // it is for Max; AdMob and ironSource formats go out as given.
    Report({Network::Facebook, placement, LowerCase(adformat, "en"), "facebook", adunitId, ReportedShare(revenue)});
}

void logEventAdsPaidMax(const std::string& placement, const std::string& adformat, const std::string& adSource,
                        const std::string& adunitId, double revenue, const std::string& adUnitIdentifier,
                        const std::string& countrycode) {
    const double reported = ReportedShare(revenue);
    LogDebug(
        Format("mysdk: fir logEventAdsPaidMax placement={0} adformat={1} adsource={2} adunitId={3} "
               "postValue={4} adva={5} adUnitIdentifier={6} countrycode={7}",
               placement, adformat, adSource, adunitId, reported, revenue, adUnitIdentifier, countrycode));
    Report({Network::Max, placement, LowerCase(adformat, "en"), adSource, adunitId, reported, countrycode});
}

void logEventAdsPaidIron(const std::string& placement, const std::string& adformat, const std::string& adSource,
                         const std::string& adunitId, double revenue, const std::string& countrycode) {
    const double reported = ReportedShare(revenue);
    LogDebug(
        Format("mysdk: fir logEventAdsPaidIron placement={0} adformat={1} adsource={2} adunitId={3} "
               "postValue={4} adva={5}, countrycode={6}",
               placement, adformat, adSource, adunitId, reported, revenue, countrycode));
    Report({Network::Iron, placement, adformat, adSource, adunitId, reported, countrycode});
}

double calculatorDaily4Troas(Network kind, double revenue) {
    const NetworkRow& paying = RowOf(kind);
    double total = revenue;
    for (auto& network : networks) total += StoredSum(network);
    LogDebug(Format("mysdk: fir calculatorDaily4Troas {0} revenue={1} total={2}", paying.platform, revenue, total));
    // logEventAdsPaid repeats this comparison on the returned total, so the threshold must not
    // change between the two. Otherwise the sums could restart without the daily event, or the
    // event go out without a restart.
    if (total < ValueDailyAdRevenew)
        settings.SetFloat(paying.sumKey, float(StoredSum(paying) + revenue));
    else
        for (auto& network : networks) settings.SetFloat(network.sumKey, 0);
    return total;
}

EventParams getParamAdrevenue(const std::string& platform, const std::string& format, const std::string& source,
                              const std::string& unit, double value, const std::string& currency) {
    return {{"ad_platform", platform}, {"ad_format", format}, {"ad_source", source},
            {"ad_unit_name", unit},    {"value", value},      {"currency", currency}};
}

void logEventAdsPaid(const EventParams& params, double total, double revenue) {
    FIRhelper::logEvent("ad_impression", params);
    if (total >= ValueDailyAdRevenew) logEventTroasAdrevenue(total);

    constexpr const char* lifetimeKey = "mem_tcpa_ltv_top";
    // The new sum is rounded to the float that gets stored, so it is also where the next call
    // starts, and a threshold is not missed or met twice between calls.
    const float before = settings.GetFloat(lifetimeKey), after = float(before + revenue);
    settings.SetFloat(lifetimeKey, after);
    logCustomTcpa(before, after);
}

void logEventTroasAdrevenue(double total) {
    const EventParams params = {{"value", total}, {"currency", "USD"}};
    FIRhelper::logEvent("Daily_Ads_Revenue", params);
    // The second event carries the country group counted from 1, so group 0 sends
    // Daily_Ads_Revenue_1.
    FIRhelper::logEvent(Format("Daily_Ads_Revenue_{0}", IdxTier + 1), params);
}

void logCustomTcpa(float before, float after) {
    int percent = 50;
    for (float threshold : AdTopThreshold) {
        // The percentage steps down before the skip below, so each threshold keeps its own name:
        // 50 for the first, 10 for the fifth.
        const std::string name = Format("AdLTV_OnDay_Top{0}Peercent", std::exchange(percent, percent - 10));
        if (before >= threshold || after < threshold) continue;
        FIRhelper::logEvent(name, {{"value", threshold}, {"currency", "USD"}});
        AppsFlyerHelperScript::logEvent(name);
    }
}

// Names

std::string getAdformatAdmob(int typeAds) {
    // The position in the list is the kind code, so a new name belongs at the end. Codes 3 and 9
    // share a name, and a code outside the list, such as 13, gives "unknow_13".
    constexpr const char* names[] = {
        "banner",        "banner_collapse",       "banner_rect",    "native_full", "interstitial",
        "rewarded",      "native_collapse",       "openad",         "native_rect", "native_full",
        "native_banner", "rewarded_interstitial", "native_custome",
    };
    return typeAds >= 0 && typeAds < std::ssize(names) ? names[typeAds] : Format("unknow_{0}", typeAds);
}

std::string getAdsourceAdmob(std::optional<std::string_view> source) { return NormalSourceName(source, false); }
std::string getAdsourceMax(std::optional<std::string_view> source) { return NormalSourceName(source, true); }

}  // namespace AdRevenue
