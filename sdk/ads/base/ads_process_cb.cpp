/*
 * Holds one queue for the ads' work, filled by Enqueue and run by Update.
 */
#include "sdk/ads/base/ads_process_cb.h"

#include "engine/platform/call_queue.h"
#include "engine/scene/description.h"

COMPONENT(AdsProcessCB, Component)

namespace {
CallQueue executionQueue;
}

void AdsProcessCB::Enqueue(std::function<void()> action, float seconds) {
    // Fractions of a millisecond are cut off, so 0.0004 s means no delay.
    const int milliseconds = int(seconds * 1000);
    executionQueue.Add(std::move(action), milliseconds / 1000.0);
}

void AdsProcessCB::Enqueue(const Trackable* owner, std::function<void()> action, float seconds) {
    auto unlessDestroyed = [owner = Ref<Trackable>(owner), action = std::move(action)] {
        // Checked when the action is due, not when it is queued.
        if (owner) action();
    };
    Enqueue(std::move(unlessDestroyed), seconds);
}

void AdsProcessCB::Awake() {
    if (!Instance) Instance = this;
}

void AdsProcessCB::Update() { executionQueue.Run(); }
