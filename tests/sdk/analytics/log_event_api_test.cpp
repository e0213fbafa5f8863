/*
 * Runs the event log against a loopback server to check what each event looks like on the wire and
 * what becomes of it when the server, the process or the file fails. The fixture points the log at
 * the server, Log sends one event and gives it time to arrive, and Bodies hands over what came.
 * Events that could not leave wait in log.dat, one line each, holding time, tries, address and
 * body with ";s;" between them, and Restart shows which of them outlive a kill. Bodies empties the
 * server's list, so Paths and Requests have to be read before it.
 */
#include "engine/base/encoding.h"
#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "sdk/analytics/played_level.h"
#include "sdk/foundation/game_res.h"
#include "tests/support/web_test.h"

namespace Myapi {
namespace {
const LoopbackServer::Reply accepted{.body = R"({"status":1})"};

struct LogEventApiTest : WebTest {
    void SetUp() override {
        WebTest::SetUp();
        Services::event_log_address = server.Url("/api");
        server.Answer("/", accepted);
    }
    static LogEventApi& Api() { return LogEventApi::Instance(); }
    static void Log(const std::string& body) {
        Api().LogEvent(MyEventLog::logDie, body);
        Wait(0.2);
    }
    /// Those that arrived since the last call.
    Texts Bodies() {
        Texts bodies;
        for (auto& request : server.Requests()) bodies.push_back(UrlUnescape(request.body));
        server.ForgetRequests();
        return bodies;
    }
    // A missing file and an empty one both read as "", so a test that expects "" accepts either.
    std::string RetryFile() const { return Files::Read(home + "/log.dat").value_or(""); }
    void Restart() {
        Kill();
        Launch();
    }
};

TEST_F(LogEventApiTest, EveryEventHasItsPathQueryAndBody) {
    const PlayedLevel loggingBalances;
    Services::game_id = 42;
    GameHelper::Instance->countryCode = "vn";
    GameHelper::Instance->deviceid = "my device&";
    // Without an advertising identifier the query falls back to deviceid, escaped as
    // my%20device%26. Once AdsIdentify is set, the next request carries ad-id instead.
    GameHelper::Instance->AdsIdentify = "";
    Api().logLogin();
    GameHelper::Instance->AdsIdentify = "ad-id";
    Api().logLevel(3, "story", TypeDif::Hard, LevelPassStatus::WinAgain, 12, "a\"b");
    // 70 has no name among the difficulties, so the body is expected to carry the bare number as
    // text.
    Api().logLevel(3, "", TypeDif(70), LevelPassStatus::Play, 0, "");
    GameRes::AddRes(RES_type::GOLD, 5, "gift", true);
    // Both times are beyond 32 bits and must come through whole.
    Api().logSessionMode(2, "normal", 5000000000, 5000000009, 9);
    Api().LogAds(AdsTypeLog::Reward, "hint");
    Api().LogAds(AdsTypeLog::Interstitial, "win");
    Wait(0.3);

    EXPECT_EQ(Paths(), (Texts{"/api/login", "/api/logLevel", "/api/logLevel", "/api/logResource", "/api/logSessionMode",
                              "/api/logAd", "/api/logAd"}));
    auto requests = server.Requests();
    EXPECT_EQ(
        requests.at(0).target,
        "/api/login?gameid=42&deviceid=my%20device%26&version=5&platform=ANDROID&country=vn&createTime=1798286400");
    EXPECT_EQ(requests.at(0).headers["content-type"], "application/x-www-form-urlencoded");
    EXPECT_EQ(requests.at(0).body, "%7B%22country%22%3A%22vn%22%7D");
    EXPECT_EQ(requests.at(1).query["deviceid"], "ad-id");
    const Texts bodies = {
        R"({"country":"vn"})",
        R"({"level":3,"mode":"story","levelDifficulty":"Hard","duration":"12","passLevelStatus":"WinAgain","where":"a\"b"})",
        R"({"level":3,"mode":"","levelDifficulty":"70","duration":"0","passLevelStatus":"Play","where":""})",
        R"({"level":1,"flowType":"source","itemType":"gold","itemId":1,"currency":"gold","amount":5,"valueBefore":0,)"
        R"("valueAfter":5,"dictionaryDetail":"gift"})",
        R"({"level":2,"mode":"normal","startTime":5000000000,"endTime":5000000009,"duration":9})",
        R"({"level":1,"typeAd":"Reward","where":"hint","count":1})",
        R"({"level":1,"typeAd":"Interstitial","where":"win","count":2})",
    };
    EXPECT_EQ(Bodies(), bodies);
    EXPECT_EQ(RetryFile(), "");
}

TEST_F(LogEventApiTest, WhatWasLoggedOfflineArrivesOnceAndInOrder) {
    server.Stop();
    for (auto body : {"1", "2", R"("a;s;s;b")", "{\n}", "5", "6"}) Log(body);
    // Four days is past the age limit for records that were tried often, so this shows that age
    // alone drops nothing.
    device.Step(4 * 24 * 3600);
    Restart();
    server.Start();
    Log("7");
    EXPECT_EQ(Bodies(), (Texts{"1", "2", R"("a\u003bs\u003bs;b")", "{ }", "5", "6", "7"}));
    EXPECT_EQ(RetryFile(), "");
}

TEST_F(LogEventApiTest, AKillInTheMiddleOfAPostLosesNothing) {
    server.Hold();
    Api().LogEvent(MyEventLog::logDie, "1");
    ASSERT_TRUE(server.WaitForRequests(1));
    Api().LogEvent(MyEventLog::logDie, "2");
    Api().pushMemLog();
    // A record cut off in mid-write: it has all four fields but no line end, and must not be sent.
    Files::Append(home + "/log.dat", "7;s;0;s;" + server.Url("/api") + ";s;{\"torn");
    Restart();
    server.Release();
    Api().pushMemLog();
    Log("3");
    // "1" comes twice because its first post reached the server but the process died before the
    // answer. Delivery is at least once, not exactly once.
    EXPECT_EQ(Bodies(), (Texts{"1", "1", "2", "3"}));
}

TEST_F(LogEventApiTest, OnlyOldRecordsWithFourTriesAreGivenUp) {
    const int64_t threeDaysAgo = beginning - 259'200'000;
    const auto line = [&](int64_t time, int tries, const char* body) {
        return Format("{0};s;{1};s;{2};s;{3}\n", time, tries, server.Url("/api/login"), body);
    };
    // The limit is 259,200,000 ms, which is three days. One millisecond more with four tries is
    // dropped, exactly three days is kept, and three tries are kept at any age. Lines with too few
    // or too many fields are skipped without harming their neighbours.
    Files::Write(home + "/log.dat", line(threeDaysAgo - 1, 4, "dropped") + "rubbish\n" +
                                        line(threeDaysAgo, 4, "young") + line(0, 3, "patient") +
                                        line(0, 0, "five;s;parts"));
    Restart();
    Log("new");
    // The fresh event goes first, as the other two already have failed tries behind them.
    EXPECT_EQ(Bodies(), (Texts{"new", "young", "patient"}));
}

TEST_F(LogEventApiTest, WhatWasLoggedForAWrongAddressGoesToTheCorrectedOne) {
    // This setting wins over the address from SetUp. A trailing slash makes no difference:
    // "/moved/" still gives "/moved/logDie".
    settings.SetText("mem_url_log", "http://127.0.0.1:1/api");
    Log("1");
    settings.SetText("mem_url_log", server.Url("/moved/"));
    Log("2");
    EXPECT_EQ(Paths(), (Texts{"/moved/logDie", "/moved/logDie"}));
    EXPECT_EQ(Bodies(), (Texts{"1", "2"}));
}

TEST_F(LogEventApiTest, NothingPilesUpWithoutBound) {
    settings.SetInt("mem_flag_log", 0);
    Log("off");
    settings.SetInt("mem_flag_log", 1);
    Services::event_log_address = "";
    Log("nowhere");
    EXPECT_EQ(RetryFile(), "");

    settings.SetText("mem_url_log", server.Url("/remote"));
    Http::SimulateReachability(Reachability::None);
    // The loop logs one event more than may wait: 0 to 5000 are 5001 events. The overflow drops
    // 500 at once, which leaves 4501 with the newest still last.
    for (size_t i = 0; i <= LogEventApi::maxWaiting; ++i) Api().LogEvent(MyEventLog::logDie, NumberText(i));
    Restart();
    EXPECT_EQ(Api().WaitingCount(), 4501u);
    EXPECT_TRUE(RetryFile().ends_with(";s;5000\n"));
}

TEST_F(LogEventApiTest, WithoutAWritableFileEventsStillLeave) {
    // A folder that is not empty takes the file's place, so log.dat can be neither opened for
    // writing nor simply replaced.
    std::filesystem::create_directories(home + "/log.dat/in the way");
    server.Stop();
    Log("1");
    server.Start();
    Log("2");
    EXPECT_EQ(Bodies(), (Texts{"1", "2"}));
}
}  // namespace
}  // namespace Myapi
