/*
 * Follows game events from the logging call through the stored queue to the lines posted to a
 * loopback server. LogTracker and LogEventManager make the events, the queue holds them until the
 * server accepts them, and the sequence ids show what was lost, repeated or reordered. A launch
 * logs its session start about two seconds in, so most tests first call StartSession and then look
 * at what they add themselves. Queue and sequence number live in settings, which is why several
 * tests swap the settings file to play a kill, a lost file or a folder that is not there.
 */
#include <numeric>

#include "engine/base/format.h"
#include "sdk/analytics/log_tracker.h"
#include "sdk/foundation/json_decoder.h"
#include "tests/sdk/analytics/analytics_test.h"
#include "tests/support/loopback_server.h"

using namespace LogInGame;

static const LoopbackServer::Reply accepted{.body = R"({"status":1})"};

class EventLogTest : public AnalyticsTest {
  protected:
    void SetUp() override {
        AnalyticsTest::SetUp();
        server.Answer("/push", accepted);
        // The address ends in a slash, yet the posts must go to /push without a doubled one.
        Services::ingest_address = server.Url("/");
        Services::ingest_key = "shipped";
        // These values come back in the records: level 4, mode 1, play type Next, balances 3 and
        // 9, and 5 levels unlocked.
        ReadGameState = [] { return GameState{4, 1, "Next", "none", 3, 9, 5, 0}; };
    }
    void TearDown() override {
        // Patience outlives a test, so it is put back here too, in case a failed ASSERT leaves the
        // test before its own reset.
        Http::SetPatience(2);
        AnalyticsTest::TearDown();
    }

    // On fresh settings this uses up ids 1 for first_open and 2 for session_start, so the first
    // event of a test gets 3.
    void StartSession() {
        Launch();
        Wait(2.3);
        server.ForgetRequests();
    }
    /// The lines that have arrived since the last call.
    Names TakeLines() {
        Wait(0.2);
        Names lines;
        for (auto& request : server.Requests())
            for (auto line : Split(request.body, '\n')) lines.emplace_back(line);
        server.ForgetRequests();
        return lines;
    }
    std::vector<int> TakeIds() {
        std::vector<int> ids;
        for (auto& line : TakeLines()) ids.push_back(JsonDecoder::DecodeText(line)["sequenceId"].Int());
        return ids;
    }
    /// Of each line, the event's name and its parameters as they were written.
    Names TakeEvents() {
        Names events;
        for (auto& line : TakeLines()) {
            // The search starts at 1 to step over the brace that opens the line, and so finds the
            // one that opens the parameters. They are cut out as raw text because parsing would
            // hide their order and whether a number was quoted.
            const size_t begin = line.find('{', 1), end = line.find("},\"user_id");
            events.push_back(JsonDecoder::DecodeText(line)["eventName"].Text() + " " +
                             line.substr(begin + 1, end - begin - 1));
        }
        return events;
    }
    static int WaitingCount() { return int(LogEventManager::Instance->cache->WaitingCount()); }
    static void Act() { LogEventManager::LogPlayerAction("tap"); }

    LoopbackServer server;
};

TEST_F(EventLogTest, AFirstLaunchOnTheWire) {
    Launch();
    Act();
    Wait(1.9);
    // Nothing goes out before the session starts at two seconds, although the tap has been waiting
    // since the launch.
    EXPECT_TRUE(server.Requests().empty());
    Wait(0.4);
    const auto requests = server.Requests();
    ASSERT_EQ(requests.size(), 2u);
    EXPECT_EQ(requests[0].method + requests[0].target, "POST/push");
    EXPECT_EQ(requests[0].headers.at("content-type"), "application/json");
    EXPECT_EQ(requests[0].headers.at("x-api-key"), "shipped");

    const auto first = Split(requests[0].body, '\n');
    // The tap and first_open share one post; session_start follows in a second one.
    ASSERT_EQ(first.size(), 2u);
    EXPECT_TRUE(JsonDecoder::DecodeText(first[0])["session_id"].IsNull()) << "logged before the session began";
    EXPECT_TRUE(first[1].starts_with(R"({"sequenceId":2,"eventName":"first_open","user_id":)")) << first[1];
    EXPECT_EQ(first[1].find("session_number"), first[1].npos);

    const JsonValue record = JsonDecoder::DecodeText(requests[1].body);
    const std::string id = record["user_id"].Text();
    EXPECT_FALSE(id.empty());
    const DateTime local = device.LocalTime();
    // At midnight the hour is 0 and its key is left out, unlike win_streak, which is written as 0.
    const std::string hour = local.hour ? Format(R"("local_hour":{0},)", local.hour) : "";
    const std::string time = record["_ts"].ScalarText();
    EXPECT_NEAR(record["_ts"].Number(), startTime + 2000, 101);
    // The whole body is compared as text, which fixes the key order and the types: retention_day
    // is the text "0", ab_test_value the number -1. What differs from run to run is taken from the
    // record itself. The session id is the user id, a colon and the time of this very event.
    EXPECT_EQ(requests[1].body,
              R"({"sequenceId":3,"eventName":"session_start",)" +
                  Format(R"("user_id":"{0}","player_name":"","player_id":"{0}","app_name":"{1}","app_version":"{2}",)"
                         R"("language":"en","country":"us","device_info":"{3}","event_date":20261226,)"
                         R"("session_number":1,"session_id":"{0}:{4}","install_day":202612{5},"retention_day":"0",)"
                         R"("active_day":"0",{6}"local_weekday":"7 - Saturday","platform":"Android_Max",)"
                         R"("ab_test_name":"","ab_test_value":-1,"current_level":4,"current_mode":1,"win_streak":0,)"
                         R"("lose_streak":0,"balance_singleHint":3,"balance_star":9,"total_level_unlocked":5,)"
                         R"("total_level_story_unlocked":1,"_ts":{4})",
                         id, record["app_name"].Text(), record["app_version"].Text(), record["device_info"].Text(),
                         time, local.day, hour) +
                  "}");
}

TEST_F(EventLogTest, LaterLaunchesCountSessionsAndDaysAndUseRemoteValues) {
    ReadGameState = [] { return GameState(); };
    Fetch({{"ab_test", "blue,2"}, {"cf_key_data_bucket", "remote\n"}});
    Wait(2);
    MoveClock(3 * day + 5 * minute);
    server.ForgetRequests();
    Launch();
    Wait(2.3);
    ASSERT_EQ(server.Requests().size(), 1u);
    // The fetched key replaces the shipped one, and its line break is trimmed before it becomes a
    // header.
    EXPECT_EQ(server.Requests()[0].headers.at("x-api-key"), "remote");
    const JsonValue record = JsonDecoder::DecodeText(server.Requests()[0].body);
    EXPECT_EQ(record["session_number"].Int(), 2);
    // Three days have gone by since the install, but this is only the first later day with a
    // session, hence 3 against 1.
    EXPECT_EQ(record["retention_day"].Text(), "3");
    EXPECT_EQ(record["active_day"].Text(), "1");
    EXPECT_EQ(record["ab_test_name"].Text(), "blue");
    EXPECT_EQ(record["ab_test_value"].Int(), 2);
    EXPECT_TRUE(record["current_level"].IsNull()) << "no game yet";

    settings.SetText("ab_test", "blue");
    Launch();
    // A stored value without a comma is not taken in part: the launch resets it to an empty name
    // and -1.
    EXPECT_EQ(settings.GetText("ab_test"), ",-1");
}

TEST_F(EventLogTest, WhatFailsIsSentInOrderWithTheNextEvent) {
    StartSession();
    const auto actAndWait = [] {
        Act();
        Wait(0.2);
    };
    // The four failures differ: no listener, an error status, a connection that breaks off during
    // the reply, and no network. Each leaves one more event waiting, with ids 3 to 6.
    server.Stop();
    actAndWait();
    server.Start();
    server.Answer("/push", {.status = 503});
    actAndWait();
    server.Answer("/push", {.body = "ok", .fault = LoopbackServer::Fault::HangUp});
    actAndWait();
    server.Answer("/push", accepted);
    Http::SimulateReachability(Reachability::None);
    actAndWait();
    Http::SimulateReachability({});
    // The 503 attempt did reach the server with waiting lines, so without this their ids would be
    // counted twice.
    server.ForgetRequests();

    actAndWait();
    EXPECT_EQ(TakeIds(), (std::vector{3, 4, 5, 6, 7}));
    EXPECT_EQ(WaitingCount(), 0);
}

TEST_F(EventLogTest, AKillInTheMiddleOfAPostLosesNothing) {
    const std::string path = Files::Home() + "/settings.db", killed = Files::Home() + "/killed.db";
    settings.Open(path);
    StartSession();
    Http::SetPatience(0);
    // The server takes the post but does not answer, so event 3 is under way and event 4 has to
    // wait behind it.
    server.Hold();
    Act();
    Wait(0.1);
    ASSERT_TRUE(server.WaitForRequests(1));
    Act();
    Wait(0.2);
    EXPECT_EQ(server.Requests().size(), 1u) << "one request at a time";
    // The files as a kill would leave them.
    for (const char* part : {"", "-wal"}) std::filesystem::copy(path + part, killed + part);

    scene.Clear();
    server.Release();
    server.ForgetRequests();
    Http::SetPatience(2);
    settings.Open(killed);
    Launch();
    Wait(2.1);
    // Event 3 is sent a second time, since no answer to it was ever stored; 4 was still waiting,
    // and 5 is the new session_start. An event may thus arrive twice, but is not lost.
    EXPECT_EQ(TakeIds(), (std::vector{3, 4, 5}));
    settings.Open(TempFile("settings.db"));
}

TEST_F(EventLogTest, SettingsThatBeganAsTheirCopyUseNoSequenceIdAgain) {
    const std::string path = Files::Home() + "/settings.db";
    settings.Open(path);
    StartSession();
    // The copy knows of ids 1 and 2 but not of the 3 used next, so going on from it would give 3
    // out again.
    settings.KeepCopy();
    Act();
    EXPECT_EQ(TakeIds(), std::vector{3});
    for (int run = 0; run < 2; ++run) {
        // Opening another file first lets go of this one before it is removed.
        settings.Open(TempFile("settings.db"));
        if (run == 0) std::filesystem::remove(path);
        settings.Open(path);
        StartSession();
        Act();
        // Starting from the copy skips far ahead: session_start gets 100003 and the tap 100004.
        // The second run finds its file in place and simply goes on, with 100005 and 100006.
        EXPECT_EQ(TakeIds(), std::vector{100004 + 2 * run});
    }
    settings.Open(TempFile("settings.db"));
}

TEST_F(EventLogTest, NothingIsSentUnderAnIdThatCannotBeStored) {
    const std::string folder = Files::Home() + "/missing";
    settings.Open(folder + "/settings.db");
    StartSession();
    Act();
    // Three events are waiting, but their ids could come up again after a restart as long as the
    // number cannot be written.
    EXPECT_TRUE(TakeLines().empty());
    std::filesystem::create_directories(folder);
    Wait(4);
    Act();
    EXPECT_EQ(TakeIds(), (std::vector{1, 2, 3, 4}));
    settings.Open(TempFile("settings.db"));
}

TEST_F(EventLogTest, WithoutAnAddressTheQueueIsBoundedAndDrainsInOrderLater) {
    Services::ingest_address = "";
    StartSession();
    while (WaitingCount() < LogCache::capacity) Act();
    Services::ingest_address = server.Url();
    Act();
    // The event that finds the queue full first drops a tenth, then is added itself, hence the one
    // extra.
    EXPECT_EQ(WaitingCount(), LogCache::capacity * 9 / 10 + 1) << "without the oldest tenth";
    while (WaitingCount() < LogCache::capacity) Act();
    Act();  // drops the lines that are being posted, too
    Wait(2);
    // A tenth is 200 lines. The first drop leaves 201 as the oldest, and the first post carries
    // 201 to 300. The second drop removes 201 to 400 while that post is under way, so the rest
    // must begin at 401, with no line taken away in error when the answer comes.
    std::vector<int> expected(100 + LogCache::capacity * 9 / 10 + 1);
    std::iota(expected.begin(), expected.begin() + 100, 201);
    std::iota(expected.begin() + 100, expected.end(), 401);
    EXPECT_EQ(TakeIds(), expected);
}

TEST_F(EventLogTest, AWholeStoredQueueIsTakenOverAndABrokenOneIsEmpty) {
    settings.SetInt("log_first_open", 1);
    // One below the largest 32 bit int, so that the second launch has to begin again at 1, not at
    // a negative number.
    settings.SetInt("logsequenceid", 2147483646);
    settings.SetText("logs_cache", R"([{"log":{"sequenceId":7,"eventName":"old","eventData":{"level":2,"mode":null},)"
                                   R"("win_streak":-1,"_ts":1798286400001}},5,{"log":{"sequenceId":8}}])");
    Launch();
    // Event 8 came after the stray 5 in the stored array, so it was taken over too and must be
    // removed to leave 7 as the first line.
    LogEventManager::Instance->cache->Remove(8);
    Wait(2.1);
    // An old line is tidied on its way out: the null mode and the win_streak of -1 are gone, and
    // play_index is added as 0.
    EXPECT_EQ(TakeLines().at(0),
              R"({"sequenceId":7,"eventName":"old","eventData":{"level":2,"play_index":0},"_ts":1798286400001})");

    settings.SetText("logs_cache", "[{\"log\":");
    Launch();
    Wait(2.1);
    EXPECT_EQ(TakeIds(), std::vector{1}) << "and the sequence has wrapped";
}

TEST_F(EventLogTest, SwitchedOffItBuildsNothingAndKeepsWhatWaits) {
    Launch();
    Act();
    settings.SetInt("cf_enable_log_data_bucket", 0);
    Act();
    Wait(3);
    EXPECT_TRUE(server.Requests().empty());
    // The tap from before the switch is neither sent nor dropped. The sequence number stands still
    // too, so the second tap used up no id.
    EXPECT_EQ(WaitingCount(), 1);
    EXPECT_EQ(settings.GetInt("logsequenceid"), 2);
}

TEST_F(EventLogTest, ResourcesAdsAndActions) {
    StartSession();
    LogTracker::LogUseHints("reward", "use_hint", false, 52, 1);
    // Several resources are put in brackets and joined, as in "[1],[5]", while a single one is
    // written bare, as "1". An empty list, as in the next call, leaves just play_index.
    LogEventManager::LogResourceEarn("gift", "a\"\n", -1, {{{RES_type::Hint}, 1}, {{RES_type::GOLD}, 5}});
    LogEventManager::LogResourceEarn("gift", "nowhere", -1, {});
    LogEventManager::LogAds("video_rewarded", "hint", 1, 4);
    LogEventManager::LogAdsRevenue("banner", "menu", "net", "max", 12, 0);
    Act();
    EXPECT_EQ(
        TakeEvents(),
        (Names{
            R"(resource_sink "play_index":0,"resource_type":"Hint","resource_name":"Hint","resource_amount":"1","position":"use_hint","reason":"reward")",
            R"(resource_earn "play_index":0,"resource_type":"[Hint],[GOLD]","resource_name":"[Hint],[GOLD]","resource_amount":"[1],[5]","position":"a\"\n","reason":"gift")",
            R"(resource_earn "play_index":0)",
            R"(ad_show "play_index":0,"position":"hint","ad_format":"video_rewarded","ad_platform":"","ad_network":"","is_show":1)",
            R"(ad_revenue "play_index":0,"position":"menu","ad_format":"banner","ad_platform":"max","ad_network":"net","value":12)",
            R"(player_action "level":4,"play_index":0,"mode":"Normal","name":"tap")",
        }));
    EXPECT_EQ(analytics.Count("sink_reward_use_hint"), 1);
}

TEST_F(EventLogTest, ALevelIsTimedThroughPauseAndRevive) {
    StartSession();
    LogTracker::OnPlayFirstTime();
    LogTracker::OnStartGame(90, 0, "");
    Wait(30.5);
    LogTracker::OnPauseGame();
    {
        // Ten seconds pass between pause and resume. They count towards the total but not towards
        // play.
        TimeHold hold{"the test"};
        Wait(10);
    }
    LogTracker::OnResumeGame();
    LogTracker::AddBonusTime(60);
    LogTracker::OnContinue();
    // 30.5 s of play become 30, and with the pause 40.5 become 40. The bonus does not change the
    // level's own 90. The time left is 90 - 30 + 60 = 120.
    EXPECT_EQ(std::tuple(LogTracker::GetDurationsPlay(), LogTracker::GetTotalDuration(), LogTracker::GetLevelTimes()),
              std::tuple(30, 40, 90));
    LogTracker::OnEndGame(true, true, "win", "a,b", "");
    EXPECT_EQ(
        TakeEvents(),
        (Names{
            R"(level_start "level":4,"play_index":0,"mode":"Normal")",
            R"(level_play "level":4,"require_time":90,"play_index":1,"bonus_time":0,"play_type":"Next","mode":"Normal")",
            R"(level_second_chance "level":4,"duration_play":30,"duration_total":40,"require_time":90,"time_remaining":120,"play_index":1,"bonus_time":60,"play_type":"Next","mode":"Normal")",
            R"(level_end "level":4,"duration_play":30,"duration_total":40,"require_time":90,"time_remaining":120,"play_index":1,"bonus_time":60,"play_type":"Next","mode":"Normal","result":"win","process":"a,b")",
        }));
    // The win sets the play index back to 0, so the next level counts its starts afresh.
    EXPECT_EQ(LogTracker::PlayIndex(), 0);
    EXPECT_EQ(LogTracker::ConsecutiveWin(1), 1);
}

TEST_F(EventLogTest, EveryWayOutOfALevelEndsItsCounter) {
    StartSession();
    // Starts twice, half a second apart, so each round raises the play index by 2, while the time
    // played is that of one start.
    const auto play = [](int budget) {
        LogTracker::OnStartGame(budget, 0, "");
        Wait(0.5);
        LogTracker::OnStartGame(budget, 0, "");
        Wait(3.2);
    };
    play(60);
    LogTracker::OnEndGame(false, true, "lose", "", "out_of_time");
    play(60);
    LogTracker::OnReplay(50, "");
    play(60);
    LogTracker::OnReplay(0, "");
    play(0);
    // A step writes an end record of its own but leaves the level running, so door and exit both
    // belong to start 8.
    LogTracker::LogStep("door");
    LogTracker::OnBackToMenu("");
    Wait(2);
    // Two more seconds have gone by, so a counter still running would show here.
    EXPECT_EQ(LogTracker::GetTotalDuration(), 0);

    Names ends;
    for (auto& line : TakeLines()) {
        const JsonValue data = JsonDecoder::DecodeText(line)["eventData"];
        // Starts carry no result and are passed over.
        if (data["result"].IsNull()) continue;
        ends.push_back(Format("{0} {1}s, {2} left, start {3}", data["result"].Text(), data["duration_play"].Int(),
                              data["time_remaining"].Int(-1), data["play_index"].Int()));
    }
    // The index runs on through 2, 4, 6 and 8, since no win resets it. 60 - 3 leaves 57, and a
    // budget of 0 gives 0 left, not -3.
    EXPECT_EQ(ends, (Names{"lose 3s, 57 left, start 2", "retry 3s, 57 left, start 4", "retry 3s, 0 left, start 6",
                           "door 3s, 0 left, start 8", "exit 3s, 0 left, start 8"}));
    // Of the four rounds only the lost one counts; the retries and the exit do not add to the
    // streak.
    EXPECT_EQ(LogTracker::ConsecutiveLose(1), 1);
}
