/*
 * Drives the event log of a launched app by moving the clock, pausing the scene and answering its
 * requests from a loopback server. The manager turns a name and parameters into an ObjectLog and
 * then into JSON, which is read back here to check its fields. Session and day counts are read
 * from the settings, so the tests see what has been stored. LogEventManager::Instance is used
 * after Launch and a short Wait.
 */
#include "sdk/foundation/json_decoder.h"
#include "tests/sdk/analytics/analytics_test.h"
#include "tests/support/loopback_server.h"

using voruri::sdk::LogEventManager;
using voruri::sdk::ObjectLog;
using SdkLogTest = AnalyticsTest;

// The limit lies between the two pauses: 29 minutes keep session 1, while 31 minutes start session
// 2 under a new SessionID.
TEST_F(SdkLogTest, ALongPauseBeginsASessionAndMidnightADay) {
    const auto pauseFor = [](int64_t time) {
        scene.Pause(true);
        MoveClock(time);
        scene.Pause(false);
    };
    Launch();
    Wait(0.1);
    const std::string firstId = LogEventManager::Instance->SessionID;
    pauseFor(29 * minute);
    EXPECT_EQ(settings.GetInt("log_session_number"), 1);
    pauseFor(31 * minute);
    EXPECT_EQ(settings.GetInt("log_session_number"), 2);
    EXPECT_NE(LogEventManager::Instance->SessionID, firstId);
    EXPECT_EQ(settings.GetInt("active_day", -1), 0);

    MoveClock(day / 2);
    // The app stays in the foreground here, so the new day has to be noticed while it runs,
    // without a pause.
    Wait(10.1);
    EXPECT_EQ(settings.GetInt("active_day"), 1);
    pauseFor(-2 * day);
    EXPECT_EQ(settings.GetInt("active_day"), 1) << "a clock set back is no new day";
}

TEST_F(SdkLogTest, RecordsTakeTheCallersValuesFirstAndOnlyADirectRepeatIsADuplicate) {
    Launch();
    Wait(0.1);
    auto& manager = *LogEventManager::Instance;
    LogInGame::LogEventManager::LogPlayerAction("takes the first sequence id");
    // The action logged before took sequence id 1, so this record carries 2. Of the parameters,
    // zero, the empty text and the float -1 are dropped, while the integer -1 is kept: the type
    // decides, not the number alone.
    const auto json = LogEventManager::ToDataBucket(manager.BuildObjectLog(
        "win", {{"country", "mine"}}, EventParams{{"zero", 0}, {"empty", ""}, {"unset", -1.f}, {"kept", -1}}));
    const JsonValue record = JsonDecoder::DecodeText(json);
    EXPECT_EQ(record["country"].Text(), "mine");
    EXPECT_EQ(record["sequenceId"].Int(), 2);
    EXPECT_EQ(record["install_day"].Int(), 20261226);
    EXPECT_NE(json.find(R"("eventData":{"kept":-1})"), json.npos) << json;

    std::vector<bool> repeats;
    // A record is compared with the one directly before it. The second "a" is a repeat, but the
    // last one follows "b" and counts as new.
    for (auto name : {"a", "a", "b", "a"}) {
        Wait(0.1);
        repeats.push_back(manager.IsDuplicate(manager.BuildObjectLog(name)));
    }
    EXPECT_EQ(repeats, (std::vector{false, true, false, false}));
}

TEST_F(SdkLogTest, SendersAreAskedToSendOnlyWhenThePageAnswers) {
    struct Sender : voruri::sdk::ILogEvent {
        std::string calls;
        void Initialized() override { calls += "init "; }
        void AddLogCache(const ObjectLog&) override { calls += "add "; }
        void LogData() override { calls += "send "; }
    } sender;
    LoopbackServer server;
    Services::connectivity_address = server.Url("/online");
    Launch();
    LogEventManager::Instance->logEvents.push_back(&sender);
    Wait(0.1);
    // With no answer from the page yet, the record is handed over but not sent. "send" may follow
    // only after the server has answered.
    LogEventManager::Instance->LogEvent({});
    Wait(0.2);
    server.Answer("/online", {});
    scene.Focus(false);
    Wait(0.2);
    EXPECT_EQ(sender.calls, "init add send ");
}
