/*
 * Tests how work is handed over between threads and to handlers, and that one call which waits or
 * throws does not hold up the others. Queue and worker take their time from the global device, so
 * tests that depend on delays first choose its stepped or its real clock. The last tests cover
 * events, the log listener and the checks that keep scene objects on the main thread.
 */
#include <gtest/gtest.h>

#include <future>
#include <thread>

#include "engine/base/event.h"
#include "engine/base/log.h"
#include "engine/base/thread_pool.h"
#include "engine/platform/call_queue.h"
#include "engine/platform/device.h"
#include "engine/platform/settings_store.h"
#include "engine/platform/worker.h"
#include "engine/scene/scene.h"
#include "tests/support/world.h"

TEST(CallQueue, RunsCallsInOrderPastEmptyAndBrokenOnesAndLetsThemAddMore) {
    CallQueue queue;
    std::string order;
    queue.Add([&] {
        order += 'a';
        // A call may wait for a thread that itself hands something over.
        std::thread([&] { queue.Add([&] { order += 'c'; }); }).join();
    });
    // Calling an empty std::function would throw, so the queue has to pass over it.
    queue.Add({});
    queue.Add([&] {
        order += 'b';
        throw 7;
    });
    // One Run also takes in what is added meanwhile: c arrives during the first call, behind b. If
    // the queue were locked while a call runs, the thread's Add would wait for the lock and the
    // join for the thread, forever.
    queue.Run();
    EXPECT_EQ(order, "abc");
    ExpectErrors({"queued call: an unknown exception"});
}

TEST(CallQueue, ADelayedCallHoldsBackNoOtherAndDueOnesKeepTheirOrder) {
    device.UseSteppedClock(0);
    CallQueue queue;
    std::string order;
    queue.Add([&] { order += 'a'; }, 2);
    // This is due before the first call but was added after it. After 119 steps the clock shows
    // about 1.983 and neither is due; the next step makes both due, and they run in the order of
    // adding.
    queue.Add([&] { order += 'b'; }, 1.995);
    queue.Add([&] { order += 'c'; });
    for (int frame = 0; frame < 119; ++frame) device.Step(1 / 60.0);
    queue.Run();
    EXPECT_EQ(order, "c");
    device.Step(1 / 60.0);
    queue.Run();
    EXPECT_EQ(order, "cab");
}

TEST(Worker, ASteppedFrameWaitsForTheWorkThatIsDueAndNoOther) {
    device.UseSteppedClock(0);
    Worker worker;
    std::string done;
    worker.Post([&] { done += "late"; }, 1);
    worker.Post([&] {
        // The sleep makes the work outlast a frame that does not wait for it.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        done += IsMainThread() ? "main " : "slow ";
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(40));
    EXPECT_EQ(done, "") << "work runs only while a frame waits";
    scene.Frame(0);
    EXPECT_EQ(done, "slow ");
    device.Step(1);
    scene.Frame(1);
    EXPECT_EQ(done, "slow late");
}

TEST(Worker, OnTheRealClockItNeedsNoFrame) {
    device.UseRealClock();
    // Declared before the worker and so destroyed after it: the posted call still refers to it.
    std::promise<double> ranAt;
    Worker worker;
    const double postedAt = device.Now();
    // Due after 1000 seconds. The worker's end must neither wait for this call nor run it.
    worker.Post([] { FAIL() << "dropped with the worker"; }, 1000);
    worker.Post([&] { ranAt.set_value(device.Now()); }, 0.03);
    EXPECT_GE(ranAt.get_future().get() - postedAt, 0.029);
}

TEST(ThreadPool, AJobThatWaitsHoldsBackNoOther) {
    std::promise<void> hasBegun, isFree;
    ThreadPool pool;
    auto waiting = pool.Run([&] {
        hasBegun.set_value();
        // The limit turns a hang into a failure: if the second job had to wait for this one, the
        // result would be a timeout instead of ready.
        return isFree.get_future().wait_for(std::chrono::seconds(5));
    });
    // The first job must be occupying its thread before the second is handed in.
    hasBegun.get_future().wait();
    pool.Run([&] { isFree.set_value(); });
    EXPECT_EQ(waiting.get(), std::future_status::ready);
}

TEST(Event, AHandlerThatThrowsDoesNotSilenceTheNext) {
    Trackable subscriber;
    Event<> event;
    bool isCalled = false;
    event.Add(&subscriber, [] { throw std::runtime_error("a broken handler"); });
    event.Add(&subscriber, [&] { isCalled = true; });
    event();
    EXPECT_TRUE(isCalled);
    ExpectErrors({"a broken handler"});
}

TEST(Log, AListenerMayLogAndIsNotCalledForItsOwnLines) {
    int lines = 0;
    ListenToLog([&](LogLevel, std::string_view) {
        ++lines;
        LogDebug("from the listener");
    });
    LogDebug("one");
    LogDebug("two");
    // The listener refers to a local variable, so it has to be removed before the test returns.
    ListenToLog({});
    EXPECT_EQ(lines, 2);
}

#ifndef NDEBUG
TEST(MainThread, OtherThreadsAreStoppedWithAMessage) {
    // In this style each death test starts the program anew instead of only forking it, which is
    // the sounder way where threads are involved.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    Trackable target;
    Ref<Trackable> reference = &target;
    Event<> event;
    auto elsewhere = [](std::function<void()> call) { std::thread(call).join(); };
    EXPECT_DEATH(elsewhere([&] { reference.Get(); }), "A reference is used outside");
    EXPECT_DEATH(elsewhere([&] { event(); }), "An event is used outside");
    EXPECT_DEATH(elsewhere([] { settings.GetInt("key"); }), "A setting is used outside");
    EXPECT_DEATH(elsewhere([] { Waiter().After(1, [] {}); }), "A wait is used outside");
    EXPECT_DEATH(elsewhere([] { scene.Root(); }), "The scene is used outside");
}
#endif
