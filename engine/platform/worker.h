// Work on other threads that keeps step with the device's clock.
#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

#include "engine/platform/call_queue.h"

/// One thread that runs calls when they are due. On the stepped clock it runs them only while a frame waits for it,
/// so that a play gives the same result at any speed. Constructed and destroyed on the main thread.
class Worker {
  public:
    Worker();
    /// Waits for a running call; drops the others.
    ~Worker();

    /// From any thread; the call never runs inside Post. The thread starts with the first call.
    void Post(std::function<void()> call, double delaySeconds = 0);
    /// Drops the calls that have not begun, and waits for a running one.
    void Clear();

    /// Called by Scene::Frame. On the stepped clock it blocks until every worker has run the calls that are due.
    static void FinishAllDue();
    /// In a copy of the process, which has none of the threads: no frame waits for them any more.
    static void LeaveAll();

  private:
    void FinishDue();
    void Loop();
    bool HasDue() const;

    CallQueue queue;
    std::mutex lock;
    std::condition_variable changed;
    bool isFrameWaiting = false, isBusy = false, isStopping = false;
    std::thread thread;
};
