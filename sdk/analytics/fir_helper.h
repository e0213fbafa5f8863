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
#include "sdk/analytics/remote_config.h"
#include "sdk/analytics/remote_fetch.h"
#include "sdk/analytics/update_notice.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/device/plugin_util.h"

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
    static inline std::deque<QueueLogFir> listWaitLog;
    /// To the analytics service, and at once to the engine's.
    static void logEvent(const std::string& eventName, const EventParams& params = {});
    /// To the analytics service alone.
    static void _logEvent(const std::string& eventName, const EventParams& params = {});
    static void setUserProperty(const std::string& name, const std::string& value);
    static ServiceParams DicParamsToParams(const EventParams& params);
    /// A diagnostic event, sent only while flagLog4CheckErr is 101.
    static void logEvent4CheckErr(const std::string& eventName);
    static inline int flagLog4CheckErr = 0;
    /// Logs "fir_<key>_<n>": n counts the begun seconds of dt (ms), from 1 to 10.
    static void logTime4Firebase(const std::string& key, int64_t dt);

    /// The device's country has arrived: 30 s later the app closes if it is "cn".
    static void checkcounty();
    /// Closes it at once.
    static void checkCoty();

    // The services beside it. Every name by which a game knows them is here, and leads to where the work is done.

    PushMessages push;
    std::string& gcm_id = push.gcm_id;
    void SetActivePushNotificationsForUser(bool active) { push.SetActivePushNotificationsForUser(active); }
    void OnTokenReceived(const std::string& token) { push.OnTokenReceived(token); }
    void OnMessageReceived(const PushMessage& message) { push.OnMessageReceived(message); }
    static constexpr auto& requestPermissionNoti = PushMessages::requestPermissionNoti;
    static constexpr auto& AndroidVersion = SdkUtil::getAndroidBuildVersion;

    RemoteFetch remote;
    int64_t &t4tLoadrm = remote.t4tLoadrm, &tStartFetch = remote.tStartFetch;
    static constexpr auto& isFetchConfig = RemoteFetch::isFetchConfig;
    static constexpr auto& CBGetconfig = RemoteFetch::CBGetconfig;
    void fetchDataConfig() { remote.fetchDataConfig(); }
    void fetchRemote(bool isFetched) { remote.fetchRemote(isFetched); }
    void parserConfig() { remote.parserConfig(); }
    static constexpr auto& parserPromo = RemoteFetch::parserPromo;
    static constexpr auto& parserUpdateGame = UpdateNotice::parserUpdateGame;
    static constexpr auto& parserMoregame = RemoteFetch::parserMoregame;
    static constexpr auto& parserCfGame = RemoteConfig::parserCfGame;
    /// The fallback answers before activation, and for a value that is absent or malformed.
    static std::string FirConfigGet(const std::string& key, const std::string& fallback);
    static int64_t FirConfigGet(const std::string& key, int64_t fallback);
    static double FirConfigGet(const std::string& key, double fallback);

    static constexpr auto& checkUpdate = UpdateNotice::checkUpdate;
    static constexpr auto& isAdSkip = GameHelper::isAdSkip;

    CrossPromotion promotion;
    PromoGamePtr &gamePromoCurr = promotion.gamePromoCurr, &gameNtPromoCurr = promotion.gameNtPromoCurr;
    int64_t& tMemPromo4Native = promotion.tMemPromo4Native;
    PromoGamePtr getGamePromo() { return promotion.getGamePromo(); }
    PromoGamePtr nextGamePromo() { return promotion.nextGamePromo(); }
    void onClickPromoGame(PromoGamePtr game) { promotion.onClickPromoGame(std::move(game)); }
    PromoGamePtr getGame4Native(MyAdNativeOrient orient) { return promotion.getGame4Native(orient); }
    PromoGamePtr nextPromo4Native() { return promotion.nextPromo4Native(); }
    void onclickNativePromo(PromoGamePtr game) { promotion.onclickNativePromo(std::move(game)); }
    static constexpr auto& getGameHasIcon = CrossPromotion::getGameHasIcon;
    static constexpr auto& getListGamePromo = CrossPromotion::getListGamePromo;
    static constexpr auto& downLoadIconPromoGame = CrossPromotion::downLoadIconPromoGame;
    static constexpr auto& checkOvertimePromoClick = CrossPromotion::checkOvertimePromoClick;
    static constexpr auto& getGameObFromData = PromoList::GameFromJson;

    static constexpr auto& logEventAdsPaidAdmob = AdRevenue::logEventAdsPaidAdmob;
    static constexpr auto& logEventAdsPaidFb = AdRevenue::logEventAdsPaidFb;
    static constexpr auto& logEventAdsPaidMax = AdRevenue::logEventAdsPaidMax;
    static constexpr auto& logEventAdsPaidIron = AdRevenue::logEventAdsPaidIron;
    static constexpr auto& calculatorDaily4Troas = AdRevenue::calculatorDaily4Troas;
    static constexpr auto& getParamAdrevenue = AdRevenue::getParamAdrevenue;
    static constexpr auto& logEventAdsPaid = AdRevenue::logEventAdsPaid;
    static constexpr auto& logEventTroasAdrevenue = AdRevenue::logEventTroasAdrevenue;
    static constexpr auto& logCustomTcpa = AdRevenue::logCustomTcpa;
    static constexpr auto& getAdformatAdmob = AdRevenue::getAdformatAdmob;
    static constexpr auto& getAdsourceAdmob = AdRevenue::getAdsourceAdmob;
    static constexpr auto& getAdsourceMax = AdRevenue::getAdsourceMax;
    static constexpr auto& getAdsourceIron = AdRevenue::getAdsourceIron;
    static constexpr auto& checkGroupTier = AdRevenue::checkGroupTier;
    static constexpr auto& parThresholdTroas = AdRevenue::parThresholdTroas;
    static constexpr auto& parThresholdTop = AdRevenue::parThresholdTop;
    static constexpr auto& AdmobRevenewDivide = AdRevenue::AdmobRevenewDivide;
    static constexpr auto& isLogAdmobRevenueAppsFlyer = AdRevenue::isLogAdmobRevenueAppsFlyer;
    static constexpr auto& isLogAdmobRevenueAppsFlyerinMe = AdRevenue::isLogAdmobRevenueAppsFlyerinMe;
    static constexpr auto& perPostAdVa = AdRevenue::perPostAdVa;
    static constexpr auto& perPostAdsNtSplash = AdRevenue::perPostAdsNtSplash;
    static constexpr auto& perPostAdsNtFull2 = AdRevenue::perPostAdsNtFull2;
    static constexpr auto& ValueDailyAdRevenew = AdRevenue::ValueDailyAdRevenew;
    static constexpr auto& TroasTier = AdRevenue::TroasTier;
    static constexpr auto& IdxTier = AdRevenue::IdxTier;
    static constexpr auto& GroupTier1Code = AdRevenue::GroupTier1Code;
    static constexpr auto& GroupTier2Code = AdRevenue::GroupTier2Code;
    static constexpr auto& AdTopThreshold = AdRevenue::AdTopThreshold;

    // Left to the game; the SDK reads and does nothing here

    int idxOther = 0;
    std::string playerName;
    static void checkand() {}
    static void callUpdateGcm() {}

  private:
    static void SendOrQueue(QueueLogFir entry);
    void InitializeFirebase(const std::string& dependencyStatus);
};

/// The game's own remote values: level order, star times, popups, events.
namespace FIRParserOtherConfig {
void parserInGameConfig();
}
