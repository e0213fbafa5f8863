// Both event logs against servers that misbehave.
#include <mutex>

#include "sdk/analytics/log_event_api.h"
#include "sdk/foundation/web/api_manager.h"
#include "tests/sdk/analytics/analytics_test.h"
#include "tests/support/loopback_server.h"

namespace {

using Reply = LoopbackServer::Reply;
using Numbers = std::vector<int>;
// The spaces are there so that only a client that parses the JSON finds the yes; comparing the
// text with {"status":1} would miss it.
const Reply yes{.body = R"({ "status" : 1 })"};

using Failures = std::vector<std::pair<const char*, Reply>>;
const Failures refusals = {
    {"refuses", {.status = 400}},
    {"leads elsewhere", {.status = 302, .headers = {{"Location", "/elsewhere"}}}},
};
/// They say nothing about the events.
const Failures troubles = {
    {"is overloaded", {.status = 503, .body = yes.body}},
    {"is asked too often", {.status = 429}},
    {"hangs up", {.fault = LoopbackServer::Fault::HangUp}},
    {"answers half", {.body = yes.body + yes.body, .fault = LoopbackServer::Fault::CutShort}},
};
/// To the maker's log. To the game's own, any success is a yes.
const Failures noYes = {
    {"refuses politely", {.body = R"({"status":0})"}},
    {"shows a login page", {.body = "<html>Welcome to our hotel</html>"}},
    {"says nothing", {.body = ""}},
    {"talks nonsense", {.body = "\"status\":"}},
};

/// Each test runs for the game's own log, whose requests hold many events, and for the maker's, with one in each.
class OutboxTest : public AnalyticsTest, public testing::WithParamInterface<bool> {
  protected:
    // True stands for the game's own log, false for the maker's.
    bool IsOwnLog() const { return GetParam(); }

    void SetUp() override {
        AnalyticsTest::SetUp();
        settings.SetInt("log_first_open", 1);
        // Only the log under test gets an address, so the events that the server counts come from
        // that one alone.
        Services::ingest_address = IsOwnLog() ? server.Url() : "";
        Services::event_log_address = IsOwnLog() ? "" : server.Url();
        // The target of the redirect answers with success. A client that followed it would take
        // the login page for a yes and lose the events.
        server.Answer("/elsewhere", {.body = "<html>Log in</html>"});
        Behave([](auto&) { return yes; });
        Restart();
    }
    void TearDown() override {
        Myapi::LogEventApi::Forget();
        AnalyticsTest::TearDown();
    }
    void Restart() {
        // The singleton is forgotten before the launch, so the new run has to take its waiting
        // events from what was stored.
        Myapi::LogEventApi::Forget();
        Launch();
        sdk->Add<Myapi::ApiManager>();
        Wait(2.3);
    }

    /// Answers by the events in a request.
    void Behave(std::function<Reply(const Numbers&)> answer) {
        // The handler keeps its own copy of the callback until the next Behave, so whatever a test
        // captures by reference must live that long. The lock guards the two lists, which the
        // handler fills while the test reads them.
        server.AnswerWith("/", [this, answer](const LoopbackServer::Request& request) {
            const Numbers events = EventsIn(request.body);
            const Reply reply = answer(events);
            const std::lock_guard held(lock);
            posts.insert(posts.end(), events.begin(), events.end());
            // Both the body and the status must say yes. The overloaded server sends the yes body
            // with a 503, and that does not count.
            if (reply.body == yes.body && reply.status == 200)
                accepted.insert(accepted.end(), events.begin(), events.end());
            return reply;
        });
    }
    // Finds the numbers behind each "bottle" in the order they stand in the body, so "bottle12."
    // gives 12. The full stop that Log adds ends the number whatever follows it, and the name has
    // no characters that need escaping.
    static Numbers EventsIn(const std::string& body) {
        Numbers events;
        const std::string mark = "bottle";
        for (size_t at = body.find(mark); at != body.npos; at = body.find(mark, at + 1))
            events.push_back(std::stoi(body.substr(at + mark.size())));
        return events;
    }

    Failures AllFailures() const {
        auto all = AllRefusals();
        all.insert(all.end(), troubles.begin(), troubles.end());
        return all;
    }
    // For the game's own log the replies in noYes are successes, so they count as refusals only
    // for the maker's.
    Failures AllRefusals() const {
        auto all = refusals;
        if (!IsOwnLog()) all.insert(all.end(), noYes.begin(), noYes.end());
        return all;
    }

    void Log(int event) {
        const std::string name = "bottle" + std::to_string(event) + ".";
        if (IsOwnLog())
            LogInGame::LogEventManager::LogPlayerAction(name);
        else
            Myapi::LogEventApi::Instance().LogEvent(Myapi::MyEventLog::logDie, name);
    }
    void LogEach(int first, int last) {
        for (int event = first; event <= last; ++event) {
            Log(event);
            Wait(0.6);
        }
    }
    size_t WaitingCount() const {
        return IsOwnLog() ? LogInGame::LogEventManager::Instance->cache->WaitingCount()
                          : Myapi::LogEventApi::Instance().WaitingCount();
    }
    // Empties the list as it reads it, so each call covers only what was accepted since the last
    // one.
    Numbers TakeAccepted() {
        const std::lock_guard held(lock);
        return std::exchange(accepted, {});
    }
    void ForgetPosts() {
        const std::lock_guard held(lock);
        posts.clear();
    }
    // Counts every arrival of the event, refused ones included, which shows how often it was
    // tried.
    int PostsOf(int event) {
        const std::lock_guard held(lock);
        return int(std::ranges::count(posts, event));
    }

    LoopbackServer server;

  private:
    std::mutex lock;
    Numbers posts, accepted;
};
INSTANTIATE_TEST_SUITE_P(, OutboxTest, testing::Bool());

TEST_P(OutboxTest, ServerTroubleLosesNothingAndKeepsTheOrder) {
    for (auto& [name, failure] : AllFailures()) {
        SCOPED_TRACE(name);
        LogEach(1, 2);
        Behave([&](auto&) { return failure; });
        LogEach(3, 9);
        // The restart falls in the middle of the failure, so 3 to 9 must come back from storage
        // and still go ahead of 10.
        Restart();
        Log(10);
        Wait(0.2);
        Behave([](auto&) { return yes; });
        LogEach(11, 12);
        // Comparing the whole list checks three things at once: nothing is missing, nothing is
        // accepted twice and the order holds.
        EXPECT_EQ(TakeAccepted(), (Numbers{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12}));
        EXPECT_EQ(WaitingCount(), 0u);
    }
    EXPECT_EQ(Myapi::Outbox::givenUp, 0);
}

TEST_P(OutboxTest, TheGamesOwnLogTakesAnySuccessForAYes) {
    for (auto& [name, reply] : noYes) {
        Behave([&](auto&) { return reply; });
        LogEach(1, 3);
        EXPECT_EQ(WaitingCount(), IsOwnLog() ? 0u : 3u) << name;
        // The own log is done with event 1 after one post. For the maker's log the count must
        // differ from one, since the event stays waiting and is tried again.
        EXPECT_EQ(PostsOf(1) == 1, IsOwnLog()) << name;
        Behave([](auto&) { return yes; });
        // With the server willing again, event 4 lets the waiting ones leave, so the next reply
        // starts with an empty log.
        LogEach(4, 4);
        ForgetPosts();
    }
}

TEST_P(OutboxTest, EventsThatTheServerCannotTakeHoldUpNoOthers) {
    for (auto& [name, failure] : AllFailures()) {
        SCOPED_TRACE(name);
        Behave([&](const Numbers& events) {
            // One bad event spoils its whole request. The own log, which sends many together, has
            // to separate 3 to 6 from their neighbours to get the others through.
            const bool isBad = std::ranges::any_of(events, [](int event) { return event >= 3 && event <= 6; });
            return isBad ? failure : yes;
        });
        // Being offline lets twelve events gather, so good and bad ones meet in the same requests.
        Http::SimulateReachability(Reachability::None);
        LogEach(1, 12);
        Http::SimulateReachability({});
        LogEach(13, 16);
        EXPECT_EQ(TakeAccepted(), (Numbers{1, 2, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16}));
        EXPECT_EQ(WaitingCount(), 4u);
        Behave([](auto&) { return yes; });
        // The wall clock goes back a day while an hour really passes. The retry must still come
        // due, so it cannot hang on the wall clock.
        MoveClock(-day);
        device.Step(3600);
        LogEach(17, 17);
        const bool wasRefused =
            std::ranges::count(AllRefusals(), std::string_view(name), &Failures::value_type::first) == 1;
        // Refused events have lost their place and follow the new one. Events held up by server
        // trouble keep theirs and go first.
        EXPECT_EQ(TakeAccepted(), (wasRefused ? Numbers{17, 3, 4, 5, 6} : Numbers{3, 4, 5, 6, 17}));
    }
}

TEST_P(OutboxTest, ALongRowOfRefusedEventsDelaysNoneBehindIt) {
    Behave([](const Numbers& events) {
        return std::ranges::any_of(events, [](int event) { return event <= 300; }) ? Reply{.status = 400} : yes;
    });
    Http::SimulateReachability(Reachability::None);
    for (int event = 1; event <= 305; ++event) Log(event);
    Http::SimulateReachability({});
    Log(306);
    Wait(20);
    Numbers accepted = TakeAccepted();
    // Only arrival within the wait matters here, so the order is taken out of the comparison.
    std::ranges::sort(accepted);
    EXPECT_EQ(accepted, (Numbers{301, 302, 303, 304, 305, 306}));
}

TEST_P(OutboxTest, ARefusedEventIsGivenUpAfterAFewTriesAndDays) {
    Behave([](const Numbers& events) { return std::ranges::count(events, 1) ? Reply{.status = 400} : yes; });
    LogEach(1, 30);
    EXPECT_LE(PostsOf(1), 6) << "not with every event";
    EXPECT_EQ(WaitingCount(), 1u);
    // The new runs give the event more tries. It still has to wait afterwards, because tries
    // without age are not enough to give it up.
    for (int run = 0; run < 4; ++run) {
        Restart();
        LogEach(31, 31);
    }
    EXPECT_EQ(WaitingCount(), 1u);
    EXPECT_EQ(Myapi::Outbox::givenUp, 0);
    EXPECT_LE(PostsOf(1), 14);
    // Now the event is old enough, but it goes only when it is next asked about. Moving the wall
    // clock does not bring that moment nearer; the 12000 seconds stepped below do.
    MoveClock(3.1 * day);
    LogEach(32, 33);
    EXPECT_EQ(WaitingCount(), 1u) << "not yet asked again";
    device.Step(12000);
    LogEach(34, 34);
    EXPECT_EQ(WaitingCount(), 0u);
    EXPECT_EQ(Myapi::Outbox::givenUp, 1);
}

TEST_P(OutboxTest, WhatWasRefusedForDaysIsNotTakenUpAgain) {
    Behave([](const Numbers& events) { return std::ranges::count(events, 1) ? Reply{.status = 400} : yes; });
    LogEach(1, 2);
    for (int run = 0; run < 4; ++run) {
        Restart();
        LogEach(3, 3);
    }
    MoveClock(3.1 * day);
    // Here the old event is dropped as the new run loads it, without one more request.
    Restart();
    EXPECT_EQ(WaitingCount(), 0u);
    EXPECT_EQ(Myapi::Outbox::givenUp, 1);
}

TEST_P(OutboxTest, WhatABusyServerPutsOffIsNeverGivenUp) {
    for (auto& [name, trouble] : troubles) {
        SCOPED_TRACE(name);
        Behave([&](const Numbers& events) { return std::ranges::count(events, 1) ? trouble : yes; });
        LogEach(1, 2);
        // Eight rounds three hours apart give event 1 more tries than a refused event is allowed.
        // The restart at the sixth checks that a stored event is still known as put off, not
        // refused.
        for (int hour = 0; hour < 8; ++hour) {
            if (hour == 5) Restart();
            device.Step(3 * 3600);
            LogEach(3, 3);
        }
        Behave([](auto&) { return yes; });
        // Throws away event 2 and the repeated 3s, so that the last check sees only what arrives
        // after the trouble.
        TakeAccepted();
        device.Step(3 * 3600);
        LogEach(4, 4);
        EXPECT_EQ(TakeAccepted(), (Numbers{1, 4}));
    }
    EXPECT_EQ(Myapi::Outbox::givenUp, 0);
}

TEST_P(OutboxTest, AServerThatAnswersOnlyEverySecondRequestGetsAllInOrder) {
    // The flag flips before it is read, so the first request fails, the second succeeds and so on.
    // The state lives in the copy that the server holds.
    Behave([isOdd = false](auto&) mutable { return (isOdd = !isOdd) ? Reply{.status = 500} : yes; });
    LogEach(1, 8);
    Behave([](auto&) { return yes; });
    LogEach(9, 9);
    EXPECT_EQ(TakeAccepted(), (Numbers{1, 2, 3, 4, 5, 6, 7, 8, 9}));
}

}  // namespace
