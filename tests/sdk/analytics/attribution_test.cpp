/*
 * Feeds prepared attribution answers to the AppsFlyer helper and checks what it stores, logs and
 * tells its listeners. Attribute writes the answer to a file, launches the services and returns
 * the analytics events that followed. Settings outlive a launch, so several calls in one test act
 * as successive runs on one device, and later expectations build on earlier data.
 */
#include "sdk/analytics/ads_link.h"
#include "tests/sdk/analytics/analytics_test.h"

class AttributionTest : public AnalyticsTest {
  protected:
    /// Launches, and answers the analytics events that the data caused.
    Names Attribute(const std::string& data) {
        Services::attribution = FileWith("conversion.json", data);
        Launch();
        Wait(0.9);
        // Drops the events of the launch itself, so only those caused by the data remain to be
        // returned.
        analytics.events.clear();
        EXPECT_FALSE(AppsFlyerHelperScript::Instance->isGetData) << "the service starts after a second";
        Wait(0.6);
        return analytics.TakeNames();
    }
};

TEST_F(AttributionTest, ANewSourceAndCampaignAreStoredAndLoggedOnce) {
    std::vector<bool> changes;
    int notIron = 0;
    AdsLink::OnCampaignKnown.Add(this, [&](bool isNew) { changes.push_back(isNew); });
    AdsLink::OnOtherSourceThanIron.Add(this, [&] { ++notIron; });
    const std::string data =
        R"({"media_source":"Facebook Ads","campaign":"Ünï_2345678901234567890123é5678","af_ad_id":17})";
    // Names come out in lower case with the space as an underscore. The campaign is cut to 25
    // characters, 32 with its prefix.
    EXPECT_EQ(Attribute(data), (Names{"af_source_facebook_ads", "af_cam_ünï_234567890123456789012"}));
    EXPECT_EQ(settings.GetText("mem_af_ad_id"), "17");
    EXPECT_TRUE(AppsFlyerHelperScript::Instance->checkSameSource("fb"));
    EXPECT_FALSE(AppsFlyerHelperScript::Instance->checkSameSource("ir"));

    EXPECT_EQ(Attribute(data), Names{});
    // Neither "Unknown" nor a null campaign replaces what is stored.
    EXPECT_EQ(Attribute(R"({"media_source":"Unknown","campaign":null})"), Names{});
    EXPECT_EQ(settings.GetText("mem_af_media_source"), "facebook ads");
    EXPECT_EQ(Attribute(R"({"media_source":"x_ironsource_int"})"), Names{"af_source_x_ironsource_int"});
    EXPECT_EQ(changes, (std::vector{true, false, false, true}));
    // Four runs reported a source, and only the last contained the ironSource name.
    EXPECT_EQ(notIron, 3);
}

TEST_F(AttributionTest, ADeepLinkNamesCampaignAndSourceAlsoByARemoteCode) {
    // The last piece, GG, selects the source, and the whole value becomes the campaign.
    EXPECT_EQ(Attribute(R"({"deep_link_value":"Spring_US_GG"})"), Names{"af_depl_Spring_US_GG"});
    EXPECT_EQ(settings.GetText("mem_af_media_source"), "googleadwords_int");
    EXPECT_EQ(settings.GetText("mem_af_media_campain"), "Spring_US_GG");

    // Pairs are separated by semicolons. "broken" lacks a source and ",x" lacks a code, yet the
    // pair after them still counts.
    Services::remote_config = FileWith("remote.json", R"({"map_media_source":"broken;,x;new,other_int"})");
    Attribute(R"({"deep_link_value":"a_b_new"})");
    EXPECT_EQ(settings.GetText("mem_af_media_source"), "other_int");
}

TEST_F(AttributionTest, BrokenDataIsAFailureAndTheServiceStartsOnce) {
    std::string log;
    ListenToLog([&](LogLevel, std::string_view line) { log += line; });
    AppsFlyerHelperScript().onAppOpenAttribution("{}");
    AppsFlyerHelperScript().onAppOpenAttributionFailure("none");
    ListenToLog({});
    EXPECT_EQ(log, "onAppOpenAttribution {}onAppOpenAttributionFailure none");

    std::vector<bool> results;
    AppsFlyerHelperScript::OnConversionDataDone.Add(this, [&](bool isDone, auto&) { results.push_back(isDone); });
    Attribute("{\"media_source\":");
    // A second request to start must not start the service again.
    AppsFlyerHelperScript::Instance->checkStartAF();
    EXPECT_EQ(results, std::vector{false});
    EXPECT_FALSE(AppsFlyerHelperScript::Instance->isGetData);
    EXPECT_EQ(attribution.Count("start"), 1);
}

TEST_F(AttributionTest, OnlyTheLevelsOfTheRulesGetAnEventOfTheirOwn) {
    // A rule reads first-last:step, so 10-80:5 accepts 10, 15 and 80 but not 11, 79 or 85. The
    // unreadable piece is skipped.
    auto matches = [](int level) { return AppsFlyerHelperScript::isMatchRules(level, "1-5:1,broken,10-80:5"); };
    for (int level : {1, 2, 5, 10, 15, 80}) EXPECT_TRUE(matches(level)) << level;
    for (int level : {0, 6, 11, 79, 81, 85}) EXPECT_FALSE(matches(level)) << level;
    // Without a last level, a step of -1 accepts 7 and a step of 0 does not.
    EXPECT_TRUE(AppsFlyerHelperScript::isMatchRules(7, "5:-1"));
    EXPECT_FALSE(AppsFlyerHelperScript::isMatchRules(7, "5:0"));

    Launch();
    AppsFlyerHelperScript::logLevelAchieve(3, "1-5:1");
    EXPECT_EQ(attribution.TakeNames(), (Names{"af_level_achieved", "Level_success_0003"}));
}
