// Carries the ad plugins' reports from their threads to the main one, and is the ads' timer in real time.
#pragma once

#include <functional>

#include "engine/scene/component.h"

class AdsProcessCB : public Component {
  public:
    /// From any thread, also before an instance exists. Due actions run once a frame, in the order they were queued.
    /// The delay runs out while the time scale is 0 too.
    static void Enqueue(std::function<void()> action, float seconds = 0);
    /// From the main thread: the action is dropped if its owner is destroyed first.
    static void Enqueue(const Trackable* owner, std::function<void()> action, float seconds = 0);

    /// The first one to wake; for the main thread.
    inline static Ref<AdsProcessCB> Instance;
    static bool Exists() { return bool(Instance); }

    void Awake() override;
    void Update() override;
};
