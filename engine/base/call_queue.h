// Work handed from other threads to the one that runs the queue.
#pragma once

#include <deque>
#include <functional>
#include <mutex>

class CallQueue {
  public:
    /// From any thread.
    void Add(std::function<void()> call);
    /// Runs what waits, oldest first, and what is added meanwhile. A call that throws is logged; the rest go on.
    void Run();

  private:
    std::function<void()> TakeOldest();

    std::mutex lock;
    std::deque<std::function<void()>> calls;
};
