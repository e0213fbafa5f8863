#include "sdk/analytics/remote_config.h"

#include "sdk/analytics/ads_link.h"
#include "sdk/foundation/device/game_helper_android.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/foundation/player_prefs_util.h"
#include "tests/sdk/analytics/analytics_test.h"
#include "tests/support/loopback_server.h"
#include "tests/support/world.h"

using RemoteConfigTest = AnalyticsTest;

TEST_F(RemoteConfigTest, ValuesAreStoredByKindAndLimit) {
    settings.SetInt("lv_show_request_idfa", -1);
    Fetch({{"cf_time_delay_play_game", " 3"},
           {"cf_key_data_bucket", "key"},
           {"cf_level", ""},
           {"cf_interact", "99999999999"},
           {"cf_show_event_lucky", "1"},
           {"cf_enable_reload_button", "2"},
           {"cf_post_ad_ntsplash", "150"},
           {"cf_post_ad_ntfull2", "150.5"},
           {"cf_per_post_adva", "80"},
           {"flag_log_4check_err", "101"},
           {"level_show_request_IDFA_iOS", "4"}});
    EXPECT_EQ(PlayerPrefsUtil::cf_timeDelayPlayGame, 3);
    EXPECT_EQ(settings.GetText("log_api_key"), "key");
    EXPECT_FALSE(settings.Has("cf_level"));
    EXPECT_EQ(PlayerPrefsUtil::cf_interact, 2147483647);
    EXPECT_EQ(PlayerPrefsUtil::cf_show_event_lucky, 1.f);
    EXPECT_EQ(settings.GetInt("cf_enable_reload_button", -1), 0);
    EXPECT_EQ(FIRhelper::perPostAdsNtSplash, 1.5f);
    EXPECT_EQ(FIRhelper::perPostAdsNtFull2, 1.f);
    EXPECT_EQ(FIRhelper::perPostAdVa, 80);
    EXPECT_EQ(settings.GetInt("lv_show_request_idfa"), -1) << "the player was asked already";

    FIRhelper::logEvent4CheckErr("diagnostic");
    EXPECT_EQ(analytics.TakeNames(),
              (Names{"fir_init_1", "login", "fir_init_fetch_1", "fir_rm_fetch_1", "diagnostic"}));
    EXPECT_EQ(FIRhelper::FirConfigGet("cf_interact", int64_t(1)), 99999999999);
    EXPECT_EQ(FIRhelper::FirConfigGet("cf_key_data_bucket", 0.5), 0.5);
    EXPECT_EQ(FIRhelper::FirConfigGet("absent", "fallback"), "fallback");
}

TEST_F(RemoteConfigTest, AMalformedValueEndsTheParsersAfterItAndTheLastGoodValuesStay) {
    int applied = 0;
    FIRhelper::CBGetconfig.Add(this, [&] { ++applied; });
    Fetch({{"cf_lv_checkcon", "4"}, {"cf_level", "1,2"}});
    const TextParams malformed = {{"cf_lv_checkcon", "five"},
                                  {"cf_time_show_promotional", "2.5"},
                                  {"cf_game_update_android", R"({"status":1})"},
                                  {"cf_game_update_android", "[1]"}};
    for (auto& value : malformed) {
        Fetch({value, {"cf_level", "3"}});
        EXPECT_EQ(PlayerPrefsUtil::cf_level.Get(), "1,2") << value.second;
    }
    Fetch({{"cf_count_open_checkcon", "7"}, malformed[0]});
    EXPECT_EQ(settings.GetInt("cf_count_open_checkcon"), 7);
    EXPECT_EQ(settings.GetInt("cf_lv_checkcon"), 4);
    EXPECT_EQ(applied, 6);
}

TEST_F(RemoteConfigTest, AFailingPluginDoesNotKeepTheListenersWaiting) {
    bool isApplied = false;
    FIRhelper::CBGetconfig.Add(this, [&] { isApplied = true; });
    Services::remote_config = FileWith("remote.json", R"({"cf_check_ad_err": "1"})");
    Launch();
    Java::Class(GameHelperAndroid::gameUtil).Define("cfCheckAdErr", [](bool) { throw JavaError("busy"); });
    Wait(0.6);
    EXPECT_TRUE(isApplied);
    ExpectErrors({"busy"});
}

TEST_F(RemoteConfigTest, AServerThatFailsOrLiesChangesNothing) {
    using Fault = LoopbackServer::Fault;
    LoopbackServer server;
    Services::remote_config = server.Url("/config");
    const auto launchWith = [&](LoopbackServer::Reply reply) {
        server.Answer("/config", reply);
        Launch();
        Wait(0.6);
    };
    launchWith({.body = R"({"cf_level": "5,6", "cf_interact": 100000})"});
    EXPECT_EQ(PlayerPrefsUtil::cf_interact, 100000) << "a number counts as its text";

    const std::string other = R"({"cf_level": "7"})";
    for (auto& reply : std::vector<LoopbackServer::Reply>{{.status = 500, .body = other},
                                                          {.body = other + other, .fault = Fault::CutShort},
                                                          {.body = R"({"cf_level": "7", "cf_)"},
                                                          {.body = "<html>"},
                                                          {.body = other + std::string(2 << 20, ' ')}}) {
        launchWith(reply);
        EXPECT_EQ(FIRhelper::isFetchConfig, 0);
        EXPECT_EQ(PlayerPrefsUtil::cf_level.Get(), "5,6");
    }
}

TEST_F(RemoteConfigTest, TheAdsAreToldTheirSwitchesButNoClickSetting) {
    Names told;
    AdsLink::OnSwitchStored.Add(this, [&](std::string_view key) { told.emplace_back(key); });
    Fetch({{"cf_ntcl_closeclick", "1"},
           {"cf_ntfull_fb_excluse", "a"},
           {"cf_ntcl_fb_excluse", "b"},
           {"cf_ntcl_flic", "c"},
           {"cf_fb_per_post_ads", "50"}});
    EXPECT_EQ(told, Names{"fb_mem_per_post"});
    EXPECT_EQ(settings.GetText("mem_cf_ntcl_flic"), "c");
}

TEST_F(RemoteConfigTest, ABTestGroupsAreCopiedAndOutlastTheRun) {
    using voruri::sdk::LogEventManager;
    Fetch({{"cf_log_ab_test_key", R"(["a","b","c","d"])"}, {"a", "red"}, {"b", "default"}, {"d", "big"}});
    Fetch({});
    EXPECT_EQ(LogEventManager::GetLogABTest(), "red,big");
    Fetch({{"cf_log_ab_test_key", "[1"}});
    EXPECT_EQ(LogEventManager::GetLogABTest(), "default");
}
