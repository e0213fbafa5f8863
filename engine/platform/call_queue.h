// Work handed from any thread to the one that runs the queue.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <optional>

class CallQueue {
  public:
    /// From any thread. The delay counts on the device's clock, so it also runs out while game time stands still.
    void Add(std::function<void()> call, double delaySeconds = 0);
    /// Runs the calls that are due, in the order they were added, including those added meanwhile without a delay.
    /// One that is not due holds back no other. An empty function is skipped; one that throws is logged.
    void Run();
    /// When the earliest call is due, in Device::Now's seconds; nullopt when the queue is empty.
    std::optional<double> NextDue() const;
    /// Drops all waiting calls.
    void Clear();

  private:
    struct Entry {
        std::function<void()> call;
        double dueAt;
    };
    std::function<void()> TakeDue(double now, uint64_t& position);

    mutable std::mutex lock;
    std::map<uint64_t, Entry> entries;  // by sequence number
    uint64_t nextNumber = 0;
};
