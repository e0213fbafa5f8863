#include "engine/platform/call_queue.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/platform/device.h"

namespace {
constexpr double rounding = 1e-6;  // 120 steps of 1/60 s are not quite 2 s
}

void CallQueue::Add(std::function<void()> call, double delaySeconds) {
    if (!call) return;
    const double dueAt = delaySeconds > 0 ? device.Now() + delaySeconds - rounding : 0;
    std::lock_guard held(lock);
    entries.emplace(nextNumber++, Entry{std::move(call), dueAt});
}

// The lock is free while a call runs: it may wait for a thread that is just adding another.
void CallQueue::Run() {
    const double now = device.Now();
    uint64_t position = 0;
    while (auto call = TakeDue(now, position)) CallLogged("queued call", call);
}

std::function<void()> CallQueue::TakeDue(double now, uint64_t& position) {
    std::lock_guard held(lock);
    auto due = std::find_if(entries.lower_bound(position), entries.end(),
                            [&](auto& entry) { return entry.second.dueAt <= now; });
    if (due == entries.end()) return {};
    position = due->first;
    return std::move(entries.extract(due).mapped().call);
}

std::optional<double> CallQueue::NextDue() const {
    std::lock_guard held(lock);
    std::optional<double> earliest;
    for (auto& [number, entry] : entries) earliest = std::min(entry.dueAt, earliest.value_or(entry.dueAt));
    return earliest;
}

void CallQueue::Clear() {
    std::unique_lock held(lock);
    auto dropped = std::move(entries);
    entries.clear();
    held.unlock();  // a dropped call's captures may add another when they are destroyed
}
