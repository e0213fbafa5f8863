// The SDK's analytics and remote-configuration service. Main thread only.
// fir_helper.cpp holds its life cycle, events and push messages; fir_helper_revenue.cpp ad revenue;
// fir_helper_remote.cpp the fetch and its parsers; remote_switches.cpp the tables of plain remote values.
#pragma once

#include <array>
#include <deque>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/event.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/component.h"
#include "sdk/analytics/analytics_services.h"
#include "sdk/analytics/promo/cross_promotion.h"

/// An event or user property that waits for the analytics service.
struct QueueLogFir {
    std::string eventName;
    std::optional<std::string> extral;  // set for a user property: its value
    EventParams memParams;
};

/// Stored show counts, kept up to date by the ads coordinator.
namespace AnalyticCommonParam {
inline Setting<int> countShowAdsFull{"analy_pr_countShowAdsFull", 0};
inline Setting<int> countShowAdsGift{"analy_pr_countShowAdsGift", 0};
}  // namespace AnalyticCommonParam

class FIRhelper : public Component, public CrossPromotion {
  public:
    static inline Ref<FIRhelper> Instance;

    /// 1 once the analytics service is ready.
    int statusInitFir = 0;
    /// The last push token.
    std::string gcm_id;
    /// A character code that the device plugin is given with the app-open ad's configuration.
    char isAdSkip = 0;

    void Awake() override;
    void Start() override;
    void OnDestroy() override;

    // Events. They wait, in order, until the service is ready; beyond maxWaiting the oldest is dropped.

    static constexpr size_t maxWaiting = 1000;
    /// To the analytics service, and at once to the engine's.
    static void logEvent(const std::string& eventName, const EventParams& params = {});
    static void setUserProperty(const std::string& name, const std::string& value);
    /// A diagnostic event, sent only while flagLog4CheckErr is 101.
    static void logEvent4CheckErr(const std::string& eventName);
    static inline int flagLog4CheckErr = 0;
    /// Logs "fir_<key>_<n>": n counts the begun seconds of dt (ms), from 1 to 10.
    void logTime4Firebase(const std::string& key, int64_t dt);

    // Push messages, update notice, country rule

    void SetActivePushNotificationsForUser(bool active);
    /// Shows the stored update notice if it is due.
    static void checkUpdate();
    /// The device's country has arrived: 30 s later the app closes if it is "cn".
    static void checkcounty();

    // Remote configuration. Parsers read values through RemoteConfig (remote_config.h).

    /// 1 once remote values were activated in this run.
    static inline int isFetchConfig = 0;
    /// Raised after the parsers, also when one of them met a malformed value.
    static inline Event<> CBGetconfig;
    /// The fallback answers before activation, and for a value that is absent or malformed.
    static std::string FirConfigGet(const std::string& key, const std::string& fallback);
    static int64_t FirConfigGet(const std::string& key, int64_t fallback);
    static double FirConfigGet(const std::string& key, double fallback);
    /// Runs all parsers over the activated values. A malformed value is logged and ends the parsers after it.
    void parserConfig();

    // Ad revenue. Amounts and thresholds are in US dollars; the fields are loaded from the settings on Awake.

    static void logEventAdsPaidAdmob(const std::string& placement, const std::string& adformat,
                                     const std::string& adSource, const std::string& adunitId, int64_t vaMicros,
                                     int64_t originVaM, const std::string& currencyCode);
    static void logEventAdsPaidFb(const std::string& placement, const std::string& adformat,
                                  const std::string& adunitId, double revenue);
    static void logEventAdsPaidMax(const std::string& placement, const std::string& adformat,
                                   const std::string& adSource, const std::string& adunitId, double revenue,
                                   const std::string& adUnitIdentifier, const std::string& countrycode);
    static void logEventAdsPaidIron(const std::string& placement, const std::string& adformat,
                                    const std::string& adSource, const std::string& adunitId, double revenue,
                                    const std::string& countrycode);

    /// The analytics name of an ad kind code, such as "rewarded" for 5.
    static std::string getAdformatAdmob(int typeAds);
    /// A reported ad source in the analytics vocabulary; "adsource_null" for nullopt.
    static std::string getAdsourceAdmob(std::optional<std::string_view> source);
    static std::string getAdsourceMax(std::optional<std::string_view> source);
    static std::string getAdsourceIron(std::optional<std::string_view> source) { return getAdsourceMax(source); }

    /// Chooses the country group, and its daily threshold unless a single one above 0 is stored.
    static void checkGroupTier(const std::string& countrycode);
    /// Puts the stored single threshold in force, or the country group's when that is 0 or less.
    static void chooseDailyThreshold(int defaultSingle = 0);
    /// Comma lists in 1/10000 dollar. Too few parts change nothing; a bad part ends the list.
    static void parThresholdTroas(std::string_view text);
    static void parThresholdTop(std::string_view text);
    /// Stores the divisor and puts it in force. Values below 1 are ignored.
    static void setAdmobRevenewDivide(int divisor);

    static inline int64_t AdmobRevenewDivide = 1000000000;  // turns AdMob's figure into currency units
    static inline int isLogAdmobRevenueAppsFlyer = 1;       // 1: AdMob revenue goes to attribution
    static inline int isLogAdmobRevenueAppsFlyerinMe = 0;   // 1: mediated Google revenue goes there as AdMob's too
    static inline int perPostAdVa = 100;                    // percentage of all revenue that is reported
    static inline float perPostAdsNtSplash = 0.05f, perPostAdsNtFull2 = 0.5f;  // fractions for two native formats
    static inline float ValueDailyAdRevenew = 0.04f;                           // the daily threshold in force
    static inline std::array<float, 3> TroasTier = {0.1f, 0.04f, 0.01f};       // daily thresholds by country group
    static inline int IdxTier = 1;                                             // the device's country group
    static inline std::array<float, 5> AdTopThreshold = {0.047f, 0.066f, 0.097f, 0.135f, 0.234f};

  private:
    static void SendOrQueue(QueueLogFir entry);
    void InitializeFirebase(const std::string& dependencyStatus);
    void OnTokenReceived(const std::string& token);
    void OnMessageReceived(const PushMessage& message);
    static void checkCoty();
    static void requestPermissionNoti();

    void fetchDataConfig();
    void fetchRemote(bool isFetched);
    void OnActivated();
    void parserPromo();
    static void parserUpdateGame();
    static void parserMoregame();
    static void parserCfGame();

    static void LoadRevenueSettings();

    static inline std::deque<QueueLogFir> listWaitLog;
    int64_t t4tLoadrm = 0, tStartFetch = 0;  // when it woke and when the fetch began, in ms
};

/// The game's own remote values: level order, star times, popups, events.
namespace FIRParserOtherConfig {
void parserInGameConfig();
}
