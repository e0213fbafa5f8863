/*
 * Launches the analytics helper with recorded services and compares what each service receives.
 * Events go to the engine's analytics at once, but wait in a bounded queue for the other service
 * until that is ready, so both the time of a call and the order of names matter. The second half
 * pays ad revenue through the helper and AdRevenue, where settings decide scaling, forwarding and
 * the threshold of a daily sum. Start clears what the launch itself logged, so those tests see
 * their own events alone.
 */
#include "engine/base/log.h"
#include "engine/window.h"
#include "sdk/analytics/ads_link.h"
#include "tests/sdk/analytics/analytics_test.h"

using FirHelperTest = AnalyticsTest;

TEST_F(FirHelperTest, EventsAndPropertiesWaitInOrderUntilTheServiceIsReady) {
    RecordedEvents properties("user_property");
    Services::analytics_ready_after = 4.5;
    FIRhelper::logEvent("before_wake");
    Launch();
    EventParams params = {{"int", 1}, {"long", int64_t(1) << 40}, {"float", 0.5f}, {"text", "a"}};
    FIRhelper::logEvent("first", params);
    // Emptied while the event is still waiting, so the queue must hold its own copy of the
    // parameters.
    params.clear();
    FIRhelper::setUserProperty("cleared", "");
    FIRhelper::logEvent("second");
    FIRhelper::logEvent4CheckErr("diagnostic");
    Wait(4);
    EXPECT_TRUE(analytics.events.empty());

    Wait(1);
    ASSERT_EQ(analytics.events.size(), 4u);
    EXPECT_EQ(analytics.events[2].params,
              (ServiceParams{{"int", 1}, {"long", int64_t(1) << 40}, {"float", 0.5}, {"text", "a"}}));
    // before_wake came before the launch and reached the engine alone, and diagnostic went to
    // neither. Being ready after 4.5 s falls into bucket 5. The engine hears of that last, because
    // it had the other events at once.
    EXPECT_EQ(analytics.TakeNames(), (Names{"fir_init_5", "login", "first", "second"}));
    EXPECT_EQ(properties.TakeNames(), Names{"cleared"});
    EXPECT_EQ(engineAnalytics.TakeNames(), (Names{"before_wake", "Login", "first", "second", "fir_init_5"}));
}

TEST_F(FirHelperTest, TheQueueIsBoundedAndKeepsTheNewest) {
    Launch();
    for (size_t i = 0; i < FIRhelper::maxWaiting + 5; ++i) FIRhelper::logEvent(std::to_string(i));
    Wait(0.5);
    // Five more than fit are logged, so 0 to 4 give way and 5 is the oldest left.
    EXPECT_EQ(analytics.Count("4"), 0);
    EXPECT_EQ(analytics.Count("5"), 1);
}

TEST_F(FirHelperTest, WithoutTheServiceOnlyTheEngineGetsEvents) {
    Services::analytics_ready_after = -1;
    Launch();
    Wait(1);
    FIRhelper::logEvent("win");
    EXPECT_TRUE(analytics.events.empty());
    EXPECT_EQ(engineAnalytics.Count("win"), 1);
}

TEST_F(FirHelperTest, DurationsFallIntoBucketsOfASecond) {
    Launch();
    engineAnalytics.events.clear();
    // A started second counts in full: 1000 ms is bucket 1 and 1001 ms is bucket 2. Negative times
    // and zero go into 1, and whatever is above 9000 ms into 10.
    for (int dt : {-5, 0, 1000, 1001, 9000, 9001, 500000}) FIRhelper::Instance->logTime4Firebase("t", dt);
    EXPECT_EQ(engineAnalytics.TakeNames(),
              (Names{"fir_t_1", "fir_t_1", "fir_t_1", "fir_t_2", "fir_t_9", "fir_t_10", "fir_t_10"}));
}

TEST_F(FirHelperTest, ThePushTokenIsStoredButNeverLoggedAndTheTopicFollowsTheSetting) {
    // Static because the listener captures nothing and could not reach a local variable.
    static std::string logged;
    ListenToLog([](LogLevel, std::string_view line) { logged += line; });
    RecordedEvents messaging("messaging");
    Launch();
    Wait(1);
    StandIns::DeliverPushMessage({.from = "maker", .rawData = "", .data = {{"gift", "3"}}});
    FIRhelper::Instance->push.SetActivePushNotificationsForUser(false);
    Wait(0.5);
    Launch();
    Wait(1);
    ListenToLog({});

    const std::string token = settings.GetText("get_gcm_id");
    // An empty token would be found in any text and make the next check meaningless.
    ASSERT_FALSE(token.empty());
    EXPECT_EQ(logged.find(token), logged.npos);
    // Shows that the listener did hear the log, so the missing token is not due to silence.
    EXPECT_NE(logged.find("gift: 3"), logged.npos);
    // The second launch reads the stored choice and unsubscribes again, instead of going back to
    // the default.
    EXPECT_EQ(messaging.TakeNames(), (Names{"subscribe", "unsubscribe", "unsubscribe"}));
}

TEST_F(FirHelperTest, TheCountryRuleClosesTheAppAfterThirtySeconds) {
    int barred = 0;
    AdsLink::OnCountryBarred.Add(this, [&] { ++barred; });
    Launch();
    Wait(31);
    EXPECT_FALSE(TakeQuitRequest());

    GameHelper::Instance->countryCode = "cn";
    // The thirty seconds run from this call, not from the launch, which already lies 31 s back.
    FIRhelper::checkcounty();
    Wait(29);
    EXPECT_FALSE(TakeQuitRequest());
    Wait(2);
    EXPECT_TRUE(TakeQuitRequest());
    EXPECT_EQ(barred, 1);
}

TEST_F(FirHelperTest, TheEventFileKeepsWhatTheServicesAreGiven) {
    Launch();
    Wait(1.5);
    const std::string path = FileWith("events.jsonl", "earlier\n");
    StandIns::KeepEventsIn(path);
    FIRhelper::logEvent("say \"hi\"", {{"n", 2}});
    // The level is given as a number but written as the text "7".
    AppsFlyerHelperScript::logLevelAchieve(7, "");
    analyticsServices.attribution->LogCrossPromoteImpression("7", "menu", {{"from", "a.b"}});
    // The earlier line stays, so the file is appended to. One logEvent makes two lines, one for
    // each analytics service.
    EXPECT_EQ(Files::Read(path), R"(earlier
{"time":1798286401500,"service":"analytics","event":"say \"hi\"","params":{"n":2}}
{"time":1798286401500,"service":"engine_analytics","event":"say \"hi\"","params":{"n":2}}
{"time":1798286401500,"service":"attribution","event":"af_level_achieved","params":{"af_level":"7"}}
{"time":1798286401500,"service":"attribution","event":"cross_promote_impression","params":{"app_id":"7","campaign":"menu","from":"a.b"}}
)");
}

// Ad revenue

class AdRevenueTest : public AnalyticsTest {
  protected:
    void Start() {
        Launch();
        Wait(1.5);
        analytics.events.clear();
        attribution.events.clear();
    }
    static void Pay(double dollars) { FIRhelper::logEventAdsPaidFb("full", "Interstitial", "unit", dollars); }
};

TEST_F(AdRevenueTest, AnAdMobFigureIsScaledDividedAndForwarded) {
    settings.SetInt("mem_va_of_ad_postfir", 80);
    settings.SetInt("ad_va_divide", 1000000);
    Start();
    // 80 percent of 1000001 is 800000.8. The fraction is cut off before the division by 1000000,
    // which gives exactly 0.8, not 0.8000008. Both services get the same scaled figure.
    FIRhelper::logEventAdsPaidAdmob("gift", "Rewarded", "admob", "unit", 1000001, 0, "EUR");
    EXPECT_EQ(analytics.events.at(0).name, "ad_impression");
    EXPECT_EQ(analytics.events[0].params, (ServiceParams{{"ad_platform", "admob"},
                                                         {"ad_format", "Rewarded"},
                                                         {"ad_source", "admob"},
                                                         {"ad_unit_name", "unit"},
                                                         {"value", 0.8},
                                                         {"currency", "EUR"}}));
    EXPECT_EQ(attribution.events.at(0).params, (ServiceParams{{"monetization_network", "admob"},
                                                              {"mediation_network", 1},
                                                              {"currency", "EUR"},
                                                              {"amount", 0.8},
                                                              {"placement", "gift"},
                                                              {"ad_type", "Rewarded"},
                                                              {"ad_unit", "unit"}}));
}

TEST_F(AdRevenueTest, SwitchesDecideWhatAttributionGets) {
    settings.SetInt("is_log_admob_va2af", 0);
    settings.SetInt("is_log_admob_va2af_me", 1);
    Start();
    FIRhelper::logEventAdsPaidAdmob("p", "banner", "admob", "u", 1, 1, "USD");
    FIRhelper::logEventAdsPaidMax("p", "BANNER", "admob", "u", 1e-6, "", "US");
    AdRevenue::logEventAdsPaidIron("p", "banner", "unity", "u", 1e-6, "US");
    Pay(1e-6);
    std::vector<int64_t> networks;
    // Entry 1 is mediation_network. Four numbers for four calls, in the order of the calls, show
    // that none was held back.
    for (auto& event : attribution.events) networks.push_back(std::get<int64_t>(event.params.at(1).second));
    EXPECT_EQ(networks, (std::vector<int64_t>{3, 1, 2, 13}));
}

TEST_F(AdRevenueTest, TheDailySumRestartsAtItsThresholdAndEachTierFiresOnce) {
    // Thresholds are stored in ten thousandths of a dollar, so 40 means 0.004.
    settings.SetInt("cf_threshold_troas", 40);
    Start();
    AdRevenue::checkGroupTier("vn");
    Pay(0.003);
    AdRevenue::logEventAdsPaidIron("p", "banner", "unity", "u", 0.003, "");
    Pay(0.003);
    // The sum passes 0.004 at the second payment and is reported whole, as 0.006. It then begins
    // again at zero, so the third 0.003 stays below. The ending _3 is the country group of vn.
    EXPECT_NEAR(std::get<double>(analytics.events.at(2).params[0].second), 0.006, 1e-6);
    EXPECT_EQ(analytics.TakeNames(),
              (Names{"ad_impression", "ad_impression", "Daily_Ads_Revenue", "Daily_Ads_Revenue_3", "ad_impression"}));

    attribution.events.clear();
    // Not a number is dropped before it can spoil the sum, so the single ad_revenue below belongs
    // to the next payment.
    Pay(std::nan(""));
    Pay(0.091);
    EXPECT_EQ(attribution.TakeNames(), (Names{"ad_revenue", "AdLTV_OnDay_Top50Peercent", "AdLTV_OnDay_Top40Peercent",
                                              "AdLTV_OnDay_Top30Peercent"}));
    Start();
    Pay(0.001);
    // After the relaunch 0.001 stays under the threshold, so nothing of the sum already reported
    // has come back.
    EXPECT_EQ(analytics.TakeNames(), Names{"ad_impression"});
}

TEST_F(AdRevenueTest, TheThresholdIsTheSingleOneOrThatOfTheCountryGroup) {
    const struct {
        int single;
        const char *groups, *country;
        float expected;
    } cases[] = {{0, "1000,40,10", "us", 0.1f},    {0, "1000,40,10", "cn", 0.004f}, {-3, "1000,40,10", "vn", 0.001f},
                 {50, "1000,40,10", "us", 0.005f}, {0, "7,,8,9", "cn", 0.0008f},    {0, "1,2", "us", 0.1f},
                 {0, "5,x,6", "vn", 0.001f}};
    for (auto& [single, groups, country, expected] : cases) {
        settings.DeleteAll();
        Launch();
        AdRevenue::checkGroupTier(country);
        settings.SetInt("cf_threshold_troas", single);
        AdRevenue::parThresholdTroas(groups);
        AdRevenue::checkGroupTier(country);
        EXPECT_FLOAT_EQ(AdRevenue::ValueDailyAdRevenew, expected) << groups << " " << country;
    }
}

TEST_F(AdRevenueTest, AStoredZeroIsNeitherThresholdNorDivisor) {
    settings.SetInt("ad_va_divide", 0);
    Fetch({{"cf_threshold_troas", "0"}});
    // A threshold of zero would be reached by any payment, so the fetched 0 must leave a positive
    // value in force.
    EXPECT_GT(AdRevenue::ValueDailyAdRevenew, 0);
    Fetch({{"cf_threshold_troasgr", "1000,40,10"}});
    AdRevenue::checkGroupTier("cn");
    EXPECT_FLOAT_EQ(AdRevenue::ValueDailyAdRevenew, 0.004f);
    AdRevenue::setAdmobRevenewDivide(0);
    // Zero falls back to a thousand million, which keeps the later division possible.
    EXPECT_EQ(AdRevenue::AdmobRevenewDivide, 1000000000);
}

TEST(AdNames, AreNormalised) {
    // Names are found inside longer text whatever their case, and pangle goes before admob when
    // both occur.
    EXPECT_EQ(FIRhelper::getAdsourceAdmob("The PANGLE of AdMob"), "pangle");
    EXPECT_EQ(FIRhelper::getAdsourceAdmob("Liftoff"), "liftoff");
    // The same name gives vungle here but liftoff above, so the result depends on which mediation
    // reported it.
    EXPECT_EQ(FIRhelper::getAdsourceMax("Liftoff"), "vungle");
    // The second letter is a dotless i, which plain lower case would leave as it is.
    EXPECT_EQ(AdRevenue::getAdsourceIron("Bıgo Ads"), "bigo");
    EXPECT_EQ(FIRhelper::getAdsourceAdmob(std::nullopt), "adsource_null");
    EXPECT_EQ(AdRevenue::getAdformatAdmob(12), "native_custome");
    EXPECT_EQ(AdRevenue::getAdformatAdmob(-1), "unknow_-1");
}
