/*
 * Actions from other threads wait in one shared queue, which the first dispatcher to wake empties
 * in Update.
 */
#include "sdk/foundation/main_thread_dispatcher.h"

#include "engine/platform/call_queue.h"
#include "engine/scene/description.h"

COMPONENT(MainThreadDispatcher, Component)

namespace {
CallQueue executionQueue;
}

void MainThreadDispatcher::Enqueue(std::function<void()> action, float seconds) {
    if (seconds <= 0) return executionQueue.Add(std::move(action));
    // Goes through the queue even with a delay, so that Instance and After are touched only on the
    // main thread, when a dispatcher exists.
    executionQueue.Add([=] { Instance->After(seconds, action); });
}

void MainThreadDispatcher::Awake() {
    if (!Instance) Instance = this;
}

void MainThreadDispatcher::Update() {
    if (Instance == this) executionQueue.Run();
}
