// Reports what ads earn, and the events at its daily and lifetime thresholds. Amounts and thresholds are in US dollars.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "sdk/analytics/analytics_services.h"

namespace AdRevenue {

/// From the settings.
void LoadRevenueSettings();

void logEventAdsPaidAdmob(const std::string& placement, const std::string& adformat, const std::string& adSource,
                          const std::string& adunitId, int64_t vaMicros, int64_t originVaM,
                          const std::string& currencyCode);
void logEventAdsPaidFb(const std::string& placement, const std::string& adformat, const std::string& adunitId,
                       double revenue);
void logEventAdsPaidMax(const std::string& placement, const std::string& adformat, const std::string& adSource,
                        const std::string& adunitId, double revenue, const std::string& adUnitIdentifier,
                        const std::string& countrycode);
void logEventAdsPaidIron(const std::string& placement, const std::string& adformat, const std::string& adSource,
                         const std::string& adunitId, double revenue, const std::string& countrycode);

// The steps that they share

enum class Network { Admob = 1, Facebook, Max, Iron };
/// Adds to this network's sum, and returns that of all. It is not tied to the calendar: it restarts at the threshold.
double calculatorDaily4Troas(Network kind, double revenue);
/// The parameters of an impression.
EventParams getParamAdrevenue(const std::string& platform, const std::string& format, const std::string& source,
                              const std::string& unit, double value, const std::string& currency);
/// Reports it, and the thresholds that it reaches. `total` is the sum of all networks.
void logEventAdsPaid(const EventParams& params, double total, double revenue);
void logEventTroasAdrevenue(double total);
/// The lifetime thresholds between two sums.
void logCustomTcpa(float before, float after);

/// The analytics name of an ad kind code, such as "rewarded" for 5.
std::string getAdformatAdmob(int typeAds);
/// A reported ad source in the analytics vocabulary; "adsource_null" for nullopt.
std::string getAdsourceAdmob(std::optional<std::string_view> source);
std::string getAdsourceMax(std::optional<std::string_view> source);
inline std::string getAdsourceIron(std::optional<std::string_view> source) { return getAdsourceMax(source); }

/// Chooses the country group, and its daily threshold unless a single one above 0 is stored.
void checkGroupTier(const std::string& countrycode);
/// Puts the stored single threshold in force, or the country group's when that is 0 or less.
void chooseDailyThreshold(int defaultSingle = 0);
/// Comma lists in 1/10000 dollar. A list with too few parts, or a bad one, changes nothing.
void parThresholdTroas(std::string_view text);
void parThresholdTop(std::string_view text);
/// Stores the divisor and puts it in force. Values below 1 are ignored.
void setAdmobRevenewDivide(int divisor);

inline int64_t AdmobRevenewDivide = 1000000000;  // turns AdMob's figure into currency units
inline int isLogAdmobRevenueAppsFlyer = 1;       // 1: AdMob revenue goes to attribution
inline int isLogAdmobRevenueAppsFlyerinMe = 0;   // 1: mediated Google revenue goes there as AdMob's too
inline int perPostAdVa = 100;                    // percentage of all revenue that is reported
inline float perPostAdsNtSplash = 0.05f, perPostAdsNtFull2 = 0.5f;  // fractions for two native formats
inline float ValueDailyAdRevenew = 0.04f;                           // the daily threshold in force
inline std::array<float, 3> TroasTier = {0.1f, 0.04f, 0.01f};       // daily thresholds by country group
inline int IdxTier = 1;                                             // the device's country group: 0, 1, or else 2
inline constexpr std::string_view GroupTier1Code = ",AT,AU,CA,CH,DE,DK,FR,GB,JP,KR,NO,NZ,SE,TW,US,";
inline constexpr std::string_view GroupTier2Code = ",AE,BE,CN,CZ,ES,FI,HK,IE,IL,IS,IT,KW,LU,NL,PL,PR,SA,ZA,";
inline std::array<float, 5> AdTopThreshold = {0.047f, 0.066f, 0.097f, 0.135f, 0.234f};

}  // namespace AdRevenue
