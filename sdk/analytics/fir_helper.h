// The SDK's analytics events, and the front of the services beside them: push messages, remote configuration, ad
// revenue, the update notice and cross-promotion. Main thread only.
#pragma once

#include <deque>
#include <optional>
#include <string>

#include "engine/platform/settings_store.h"
#include "engine/scene/component.h"
#include "sdk/analytics/ad_revenue.h"
#include "sdk/analytics/analytics_services.h"
#include "sdk/analytics/promo/cross_promotion.h"
#include "sdk/analytics/push_messages.h"
#include "sdk/analytics/remote_fetch.h"
#include "sdk/analytics/update_notice.h"
#include "sdk/foundation/device/game_helper.h"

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

class FIRhelper : public Component {
  public:
    static inline Ref<FIRhelper> Instance;

    /// 1 once the analytics service is ready.
    int statusInitFir = 0;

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
    static void logTime4Firebase(const std::string& key, int64_t dt);

    /// The device's country has arrived: 30 s later the app closes if it is "cn".
    static void checkcounty();

    // The services beside it, and the names by which the game and the ads call them

    PushMessages push;
    RemoteFetch remote;
    CrossPromotion promotion;

    static constexpr auto& CBGetconfig = RemoteFetch::CBGetconfig;
    /// The fallback answers before activation, and for a value that is absent or malformed.
    static std::string FirConfigGet(const std::string& key, const std::string& fallback);
    static int64_t FirConfigGet(const std::string& key, int64_t fallback);
    static double FirConfigGet(const std::string& key, double fallback);

    PromoGamePtr getGamePromo() { return promotion.getGamePromo(); }
    PromoGamePtr nextGamePromo() { return promotion.nextGamePromo(); }
    void onClickPromoGame(PromoGamePtr game) { promotion.onClickPromoGame(std::move(game)); }
    PromoGamePtr getGame4Native(MyAdNativeOrient orient) { return promotion.getGame4Native(orient); }
    void onclickNativePromo(PromoGamePtr game) { promotion.onclickNativePromo(std::move(game)); }
    static constexpr auto& getGameHasIcon = CrossPromotion::getGameHasIcon;
    static constexpr auto& getListGamePromo = CrossPromotion::getListGamePromo;

    static constexpr auto& logEventAdsPaidAdmob = AdRevenue::logEventAdsPaidAdmob;
    static constexpr auto& logEventAdsPaidFb = AdRevenue::logEventAdsPaidFb;
    static constexpr auto& logEventAdsPaidMax = AdRevenue::logEventAdsPaidMax;
    static constexpr auto& getAdsourceAdmob = AdRevenue::getAdsourceAdmob;
    static constexpr auto& getAdsourceMax = AdRevenue::getAdsourceMax;
    static constexpr auto& isLogAdmobRevenueAppsFlyer = AdRevenue::isLogAdmobRevenueAppsFlyer;
    static constexpr auto& isLogAdmobRevenueAppsFlyerinMe = AdRevenue::isLogAdmobRevenueAppsFlyerinMe;
    static constexpr auto& perPostAdsNtSplash = AdRevenue::perPostAdsNtSplash;
    static constexpr auto& perPostAdsNtFull2 = AdRevenue::perPostAdsNtFull2;

  private:
    static void SendOrQueue(QueueLogFir entry);
    void InitializeFirebase(const std::string& dependencyStatus);
    static void checkCoty();

    static inline std::deque<QueueLogFir> listWaitLog;
};

/// The game's own remote values: level order, star times, popups, events.
namespace FIRParserOtherConfig {
void parserInGameConfig();
}
