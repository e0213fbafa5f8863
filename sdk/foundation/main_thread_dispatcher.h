// Runs on the main thread the callbacks that plugins make on their own threads.
#pragma once

#include <functional>

#include "engine/scene/component.h"

class MainThreadDispatcher : public Component {
  public:
    /// From any thread: runs in the next frame, or that much game time later. It waits where no dispatcher is there
    /// yet.
    static void Enqueue(std::function<void()> action, float seconds = 0);

    /// The first one to wake; for the main thread.
    inline static Ref<MainThreadDispatcher> Instance;
    static bool Exists() { return bool(Instance); }

    void Awake() override;
    void Update() override;
};
