// Remote values and attribution that reach SDKManager, on the shipped SDK root.
#include "engine/base/encoding.h"
#include "engine/base/json_writer.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/log_event_api.h"
#include "sdk/analytics/promo/more_games.h"
#include "sdk/analytics/stored_attribution.h"
#include "tests/support/loopback_server.h"
#include "tests/support/sdk_root_test.h"

// Every Fetch is a new launch, so these tests show what one run leaves behind for the next.
class RemoteListsTest : public SdkRootTest {
  protected:
    static constexpr int64_t hour = 3600000;

    // The file is written anew with a single key, so a key from an earlier call is absent from the
    // next fetch. The writer escapes the value, which is often JSON itself.
    void Fetch(const std::string& key, const std::string& value) {
        Services::remote_config = Files::Home() + "/remote.json";
        Files::Write(Services::remote_config, JsonWriter().Add(key, value).Text());
        Launch();
        Wait(0.5);
    }
    static void MoveClock(int64_t milliseconds) { device.SetWallClock(device.UnixMilliseconds() + milliseconds); }
};

TEST_F(RemoteListsTest, ThePromotionListChangesWithANewPackageOrVersion) {
    const auto game = [](std::string pkg, std::string des) {
        return JsonWriter()
            .Add("pkg", pkg)
            .Add("name", "")
            .Add("appid", "")
            .Add("icon", "")
            .Add("link", "")
            .Add("des", des);
    };
    // Gives the descriptions of the stored list run together, so one text shows which list won.
    // "xy" means that both games of the third fetch are in force.
    const auto stored = [&](int64_t version, std::vector<JsonWriter> games) {
        Fetch("cf_game_promo_android", JsonWriter().Add("ver", version).Add("games", games).Text());
        std::string descriptions;
        for (auto& entry : PromoList::Load()) descriptions += entry.des;
        return descriptions;
    };
    EXPECT_EQ(stored(1, {game("com.a", "\"a\"\n")}), "\"a\"\n");
    EXPECT_TRUE(FIRhelper::Instance->promotion.gamePromoCurr);
    EXPECT_EQ(stored(1, {game("com.a", "x")}), "\"a\"\n");
    EXPECT_EQ(stored(1, {game("com.a", "x"), game("com.b", "y")}), "xy");
    EXPECT_EQ(stored(2, {game("com.a", "z"), JsonWriter()}), "xy") << "a bad entry changes nothing";
    EXPECT_EQ(stored(4, {game("com.a", "z")}), "z");
    EXPECT_EQ(stored(3, {game("com.a", "older")}), "z");
    // Version 3 is below the stored 4, yet the list is taken because com.c is new. The line before
    // has the same version without a new package and changes nothing.
    EXPECT_EQ(stored(3, {game("com.a", "after a mistyped 4, "), game("com.c", "new")}), "after a mistyped 4, new");
    // These versions need more than 32 bits and differ only in the last digit, so any loss of
    // precision would make the second look like no change.
    for (int64_t date : {202612291030, 202612291031}) {
        const std::string text = std::to_string(date);
        EXPECT_EQ(stored(date, {game("com.a", text)}), text);
    }
}

TEST_F(RemoteListsTest, TheMoreGamesListIsReplacedWholeByAHigherId) {
    const std::string game = R"({"name":"A","icon":"","gameId":"a","playAbleAds":null,"isStatic":"1","linkStore":""})";
    // Compares the list in use after the fetch with the one read back from storage, so a list that
    // was applied but not saved, or saved but not applied, fails here.
    const auto keptGames = [&](const std::string& list) {
        Fetch("cf_more_game_android", list);
        const auto live = MoreGames::list;
        MoreGames::Load();
        EXPECT_EQ(MoreGames::list, live) << list;
        return live.size();
    };
    EXPECT_EQ(keptGames(R"({"id":1,"games":[)" + game + "]}"), 1u);
    EXPECT_EQ(keptGames(R"({"id":1,"games":[]})"), 1u);
    // The id is higher, but the third entry lacks most of its members, and one bad entry turns
    // down the whole list.
    EXPECT_EQ(keptGames(R"({"id":2,"games":[)" + game + "," + game + R"(,{"name":"B"}]})"), 1u);
    // A higher id without any games is valid and empties the list. After that an id of 2 is too
    // old to fill it again.
    EXPECT_EQ(keptGames(R"({"id":3})"), 0u);
    EXPECT_EQ(keptGames(R"({"id":2,"games":[)" + game + "]}"), 0u) << "an older one";
}

TEST_F(RemoteListsTest, AnOptionalUpdateIsOfferedAgainOnlyAfterThirtyHours) {
    const auto isOffered = [&](const std::string& members) {
        Fetch("cf_game_update_android", "{" + members + "}");
        return Shown("UpdateNotice") != nullptr;
    };
    EXPECT_FALSE(isOffered(R"("status":1,"version":5)"));
    EXPECT_FALSE(isOffered(R"("status":1,"version":6,"gameid":"a")"));
    EXPECT_FALSE(isOffered(R"("status":1,"version":6,"day":1)"));
    EXPECT_TRUE(isOffered(R"("status":1,"version":6)"));
    MoveClock(29 * hour);
    EXPECT_FALSE(isOffered(R"("status":1,"version":6)"));
    // 29 and 2 hours make 31, just past the thirty.
    MoveClock(2 * hour);
    EXPECT_TRUE(isOffered(R"("status":1,"version":6)"));
    // The last offer now lies far in the future. Waiting for the clock to catch up would silence
    // the notice for over a year, so it is shown at once.
    MoveClock(-9000 * hour);
    EXPECT_TRUE(isOffered(R"("status":1,"version":6)")) << "the clock had been wrong";
    // Status 2 does not wait for the thirty hours: it is shown straight after the offer before it.
    EXPECT_TRUE(isOffered(R"("status":2,"version":6)"));
}

TEST_F(RemoteListsTest, AnUpdateThatCannotBeClosedGoesWhenItIsTakenBackAndLeadsSomewhere) {
    const std::string forced = R"({"status":2,"version":6,"link":"example"})";
    // Four ways to take the update back: status 0, a version that is no longer newer, a "day"
    // member, and an empty value. None may leave the player in front of a notice that cannot be
    // closed.
    for (auto correction :
         {R"({"status":0,"version":6})", R"({"status":2,"version":5})", R"({"status":2,"version":6,"day":9})", ""}) {
        Fetch("cf_game_update_android", forced);
        ASSERT_TRUE(Shown("UpdateNotice"));
        EXPECT_EQ(settings.GetText("update_link"), "") << "a link that does not open gives way to the store";
        // No address for the remote values stands for a launch without a connection.
        Services::remote_config = "";
        Launch();
        Wait(0.5);
        EXPECT_FALSE(Shown("UpdateNotice")) << "without a connection nobody can obey";
        Fetch("cf_game_update_android", correction);
        EXPECT_FALSE(Shown("UpdateNotice")) << correction;
    }
}

TEST_F(RemoteListsTest, TheNotificationPermissionIsAskedForEverMoreRarely) {
    std::vector<int> askedOn;
    for (int day = -1; day < 16; ++day) {
        // Android asks for the notification permission at run time only from API level 33 on. The
        // first launch, on 32, must neither ask nor use up a turn, so the count starts with day 0.
        Services::api_level = day < 0 ? 32 : 33;
        Launch();
        Wait(0.1);
        if (Called("requestPermissions")) askedOn.push_back(day);
        MoveClock(24 * hour);
    }
    // The gaps between the requests are 1, 2, 2, 5 and 5 days.
    EXPECT_EQ(askedOn, (std::vector{0, 1, 3, 5, 10, 15}));
}

TEST_F(RemoteListsTest, ConversionDataReachesTheManagerAndIsReportedOnce) {
    LoopbackServer server;
    server.Answer("/", {.body = R"({"status":1})"});
    Services::event_log_address = server.Url();
    settings.SetInt("mem_flag_log", 1);
    Myapi::LogEventApi::Forget();
    Launch();
    // The same data is delivered twice, but only one report may reach the server.
    for (int i = 0; i < 2; ++i) AppsFlyerHelperScript::Instance->onConversionDataSuccess(R"({"af_ad":"A\"","n":null})");
    Wait(0.5);
    EXPECT_EQ(StoredAttribution::ad.Get(), "a\"");
    const auto reports = server.Requests("/AdsMaxConversionData");
    ASSERT_EQ(reports.size(), 1u);
    // In the report each name ends in a blank and a null becomes an empty text. The value keeps
    // its capital A here, while the stored one is in lower case.
    EXPECT_EQ(UrlUnescape(reports[0].body), R"({"af_ad ":"A\"","n ":""})");
}
