/*
 * Checks how fetched remote values are cleaned, stored and handed to the code that uses them. A
 * test passes key and value pairs to Fetch, or points Services::remote_config at a file or a
 * server and launches, and then reads the result from the settings, from typed fields such as
 * those of PlayerPrefsUtil, or from the listeners. The rule behind the tests is that a value out
 * of range is brought into it, while one that cannot be read leaves the last good one in force.
 * Settings outlast a launch, so later fetches in a test build on earlier ones.
 */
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
    // -1 marks that the player was already asked. The 4 fetched below must not overwrite it.
    settings.SetInt("lv_show_request_idfa", -1);
    testing::internal::CaptureStderr();
    // Each value bends one rule: blanks and line ends are trimmed, an empty text stores nothing,
    // 99999999999 stops at the largest int, 8000 at 60, and -4 rises to 1. A share of 150 becomes
    // 1.5, but 150.5 is no whole number and leaves 1.
    Fetch({{"cf_time_delay_play_game", " 5"},
           {"cf_key_data_bucket", "key\r\n"},
           {"cf_level", ""},
           {"cf_count_show_rect", "99999999999"},
           {"time_splash_scr", "8000"},
           {"cf_number_of_ads_to_unlock_all_level", "-4"},
           {"cf_enable_unlock_all_level", "2"},
           {"cf_show_event_lucky", "1"},
           {"cf_enable_reload_button", "2"},
           {"cf_post_ad_ntsplash", "150"},
           {"cf_post_ad_ntfull2", "150.5"},
           {"cf_per_post_adva", "80"},
           {"flag_log_4check_err", "101"},
           {"level_show_request_IDFA_iOS", "4"}});
    const std::string log = testing::internal::GetCapturedStderr();
    // A value that had to be changed or turned down is named in the log, so a mistyped setting can
    // be found. Trimming a blank is not worth a message, as the check after this loop shows.
    for (auto changed : {"\"time_splash_scr\" is 8000, and taken for 60", "cf_number_of_ads", "cf_post_ad_ntfull2"})
        EXPECT_NE(log.find(changed), log.npos) << log;
    EXPECT_EQ(log.find("cf_time_delay"), log.npos);
    EXPECT_EQ(PlayerPrefsUtil::cf_timeDelayPlayGame, 5);
    EXPECT_EQ(settings.GetText("log_api_key"), "key");
    EXPECT_FALSE(settings.Has("cf_level"));
    EXPECT_EQ(PlayerPrefsUtil::cf_count_show_rect, 2147483647);
    EXPECT_EQ(settings.GetInt("time_splash_scr"), 60);
    EXPECT_EQ(PlayerPrefsUtil::cf_number_of_ads_to_unlock_all_level, 1);
    EXPECT_EQ(PlayerPrefsUtil::cf_enable_unlock_all_level, 1) << "with 2, the ads would be watched for nothing";
    EXPECT_EQ(PlayerPrefsUtil::cf_show_event_lucky, 1.f);
    // The same "2" counts as on for unlocking all levels and as off here, so the key decides which
    // way a bad switch falls. The default of -1 tells a stored 0 from nothing stored.
    EXPECT_EQ(settings.GetInt("cf_enable_reload_button", -1), 0);
    EXPECT_EQ(FIRhelper::perPostAdsNtSplash, 1.5f);
    EXPECT_EQ(FIRhelper::perPostAdsNtFull2, 1.f);
    EXPECT_EQ(AdRevenue::perPostAdVa, 80);
    EXPECT_EQ(settings.GetInt("lv_show_request_idfa"), -1) << "the player was asked already";

    FIRhelper::logEvent4CheckErr("diagnostic");
    EXPECT_EQ(analytics.TakeNames(),
              (Names{"fir_init_1", "login", "fir_init_fetch_1", "fir_rm_fetch_1", "diagnostic"}));
    // FirConfigGet reads the value as it was fetched, so it still gives 99999999999 where the
    // stored setting was cut to an int.
    EXPECT_EQ(FIRhelper::FirConfigGet("cf_count_show_rect", int64_t(1)), 99999999999);
    // "key" is no number, so the caller's default comes back, just as for an absent key.
    EXPECT_EQ(FIRhelper::FirConfigGet("cf_key_data_bucket", 0.5), 0.5);
    EXPECT_EQ(FIRhelper::FirConfigGet("absent", "fallback"), "fallback");
}

TEST_F(RemoteConfigTest, ABadValueLeavesTheLastGoodOneAndAllOthersInForce) {
    int applied = 0;
    FIRhelper::CBGetconfig.Add(this, [&] { ++applied; });
    // Puts the two values in place that are checked after every malformed fetch below.
    Fetch({{"cf_lv_checkcon", "4"}, {"cf_level", "1,2"}});
    // Four groups of seven, seven, four and four numbers. The malformed variants put a minus
    // before the first number, or swap the final 3 for 2147483647 or 3.5, so just one number is
    // wrong in each.
    const std::string prizes = "5,7.5,7.5,15,15,25,25|10,15,15,20,20,10,10|10,5,3,1|15,7,5,3";
    // Separators differ by key: cf_star_level puts a colon inside a pair and a comma between
    // pairs, cf_difficulty_level a comma inside and a semicolon between. The malformed list tries
    // each with the wrong ones.
    const TextParams good = {{"cf_level_show_rate", "3"},       {"cf_star_level", "1:60, 2:50"},
                             {"LvShowRate", ",4,22,"},          {"cf_difficulty_level", "2,0;3,3"},
                             {"cf_event_action1", prizes},      {"cf_001", R"({"configTimeOfLevels":{"12":45}})"},
                             {"cf_threshold_top", "1,2,3,4,5"}, {"cf_url_mylog", "https://example.org/log"},
                             {"cf_key_data_bucket", "key"}};
    Fetch(good);
    const TextParams malformed = {{"cf_lv_checkcon", "five"},
                                  {"cf_time_show_promotional", "2.5"},
                                  {"cf_game_update_android", R"({"status":1})"},
                                  {"cf_game_update_android", "[1]"},
                                  {"cf_game_promo_android", R"({"ver":2,"games":3})"},
                                  {"cf_level", "1;2"},
                                  {"cf_level", "none"},
                                  {"cf_level", "84.62,50"},
                                  {"cf_level", "52.84"},
                                  {"cf_level_show_rate", "3 7 12"},
                                  {"cf_star_level", "1:60; 2:50"},
                                  {"cf_star_level", "1:0"},
                                  {"cf_star_level", "60,50"},
                                  {"LvShowRate", "4|22"},
                                  {"cf_difficulty_level", "2:0,3:3"},
                                  {"cf_event_action1", "5,7.5|1|2|3"},
                                  {"cf_event_action1", "-" + prizes},
                                  {"cf_event_action1", prizes.substr(0, prizes.size() - 1) + "2147483647"},
                                  {"cf_001", "off"},
                                  {"cf_event_action1", prizes.substr(0, prizes.size() - 1) + "3.5"},
                                  {"cf_001", R"({"configOffLevel":"1;2"})"},
                                  {"cf_001", R"({"configOffLevel":"1.2"})"},
                                  {"cf_threshold_top", "1,2,3"},
                                  {"cf_url_mylog", "http://example.org/log"},
                                  {"cf_key_data_bucket", "new\nkey"}};
    for (auto& value : malformed) {
        // A good value travels with each bad one and must be applied all the same. It switches to
        // 5 for one entry and back to 6 after it, so a value left over from the round before
        // cannot pass for a new one.
        Fetch({value, {"cf_level_hot", value.second == "1;2" ? "5" : "6"}});
        EXPECT_EQ(settings.GetText("cf_level_hot"), value.second == "1;2" ? "5" : "6") << value.first;
        EXPECT_EQ(PlayerPrefsUtil::cf_level.Get(), "1,2") << value.second;
        EXPECT_EQ(settings.GetInt("cf_lv_checkcon"), 4);
    }
    // Three keys are stored under other names than they are fetched by. The texts are kept as they
    // were sent, down to the blank in "1:60, 2:50".
    for (auto& [key, value] : good)
        EXPECT_EQ(settings.GetText(key == "LvShowRate"           ? "mem_lv_showrate"
                                   : key == "cf_url_mylog"       ? "mem_url_log"
                                   : key == "cf_key_data_bucket" ? "log_api_key"
                                                                 : key),
                  value);
    // The listeners are called once for every fetch, even when one of its values was turned down:
    // two good fetches and one for each malformed value.
    EXPECT_EQ(applied, int(2 + std::size(malformed)));
}

TEST_F(RemoteConfigTest, WhatWasStoredUncheckedIsMendedWithoutANetwork) {
    settings.SetInt("time_splash_scr", 8000);
    settings.SetInt("cf_timeDelayPlayGame", 3000);
    // A semicolon is the wrong separator for this list. There is no range to bring such a text
    // into, so the launch removes it, while the two numbers above are cut to 60.
    settings.SetText("cf_level", "201;202");
    Launch();
    EXPECT_EQ(settings.GetInt("time_splash_scr"), 60);
    EXPECT_EQ(PlayerPrefsUtil::cf_timeDelayPlayGame, 60);
    EXPECT_FALSE(settings.Has("cf_level"));
}

TEST_F(RemoteConfigTest, AFailingPluginDoesNotKeepTheListenersWaiting) {
    bool isApplied = false;
    FIRhelper::CBGetconfig.Add(this, [&] { isApplied = true; });
    Services::remote_config = FileWith("remote.json", R"({"cf_check_ad_err": "1"})");
    Launch();
    // Set between the launch and the wait, so the plugin is already failing when the fetched
    // switch reaches it. The exception must be reported and must not stop the listeners from being
    // called.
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
    launchWith({.body = R"({"cf_level": "5,6", "cf_count_show_rect": 100000})"});
    EXPECT_EQ(PlayerPrefsUtil::cf_count_show_rect, 100000) << "a number counts as its text";

    // Every reply below carries this 7 or a part of it, so a wrongly accepted one would show in
    // cf_level.
    const std::string other = R"({"cf_level": "7"})";
    // The body cut short holds the object twice, so what arrives may look complete and only its
    // length gives it away. The last reply is sound JSON followed by 2,097,152 blanks, and is
    // turned down for its size.
    for (auto& reply : std::vector<LoopbackServer::Reply>{{.status = 500, .body = other},
                                                          {.body = other + other, .fault = Fault::CutShort},
                                                          {.body = R"({"cf_level": "7", "cf_)"},
                                                          {.body = "<html>"},
                                                          {.body = other + std::string(2 << 20, ' ')}}) {
        launchWith(reply);
        EXPECT_EQ(RemoteFetch::isFetchConfig, 0);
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
           {"cf_bnnt_showmedia", "1"}});
    // Only the last of the five keys is announced. The others are still stored, as the next check
    // shows for one of them.
    EXPECT_EQ(told, Names{"cf_bnnt_showmedia"});
    EXPECT_EQ(settings.GetText("mem_cf_ntcl_flic"), "c");
}

TEST_F(RemoteConfigTest, ABTestGroupsAreCopiedAndOutlastTheRun) {
    using voruri::sdk::LogEventManager;
    settings.SetText("user_unlocked_levels", "1,2,3");
    // Of the four tests named, b has the group "default" and c has no value, so both are left out
    // and "red,big" remains. The last one shares its name with a setting of the player's, which
    // must stay untouched.
    Fetch({{"cf_log_ab_test_key", R"(["a","b","c","user_unlocked_levels"])"},
           {"a", "red"},
           {"b", "default"},
           {"user_unlocked_levels", "big"}});
    EXPECT_EQ(settings.GetText("user_unlocked_levels"), "1,2,3") << "a test's name is no name of a setting";
    // A fetch without any values must not clear the groups that were copied before.
    Fetch({});
    EXPECT_EQ(LogEventManager::GetLogABTest(), "red,big");
    // A list that cannot be parsed does not keep the old groups: the answer becomes "default".
    Fetch({{"cf_log_ab_test_key", "[1"}});
    EXPECT_EQ(LogEventManager::GetLogABTest(), "default");
}
