#include "engine/base/call_queue.h"

#include <string>

#include "engine/base/log.h"

void CallQueue::Add(std::function<void()> call) {
    std::lock_guard held(lock);
    calls.push_back(std::move(call));
}

// The lock is free while a call runs: it may wait for a thread that is just adding another.
void CallQueue::Run() {
    while (auto call = TakeOldest()) {
        try {
            call();
        } catch (const std::exception& error) {
            LogError(std::string("queued call: ") + error.what());
        }
    }
}

std::function<void()> CallQueue::TakeOldest() {
    std::lock_guard held(lock);
    if (calls.empty()) return {};
    auto oldest = std::move(calls.front());
    calls.pop_front();
    return oldest;
}
