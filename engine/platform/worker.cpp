/*
 * Runs posted calls on one thread for each worker. `lock` guards the flags, and the one condition
 * `changed` carries every signal between the threads: new call, frame waiting, call finished,
 * stop. On the stepped clock the thread sleeps until FinishDue raises isFrameWaiting, and the main
 * thread sleeps until Loop lowers it; otherwise the thread sleeps until the next call is due.
 */
#include "engine/platform/worker.h"

#include <chrono>
#include <vector>

#include "engine/base/main_thread.h"
#include "engine/platform/device.h"

namespace {
std::vector<Worker*>& AllWorkers() {
    static std::vector<Worker*> all;
    return all;
}
}  // namespace

Worker::Worker() {
    AssertMainThread("A worker");
    AllWorkers().push_back(this);
}

void Worker::FinishAllDue() {
    if (!device.IsStepped()) return;
    for (auto worker : AllWorkers()) worker->FinishDue();
}

void Worker::LeaveAll() { AllWorkers().clear(); }

Worker::~Worker() {
    std::erase(AllWorkers(), this);
    queue.Clear();
    {
        std::lock_guard held(lock);
        // Set under the lock, so that Loop cannot miss it between its test and its wait.
        isStopping = true;
    }
    changed.notify_all();
    if (thread.joinable()) thread.join();
}

void Worker::Post(std::function<void()> call, double delaySeconds) {
    std::lock_guard held(lock);
    if (isStopping) return;
    queue.Add(std::move(call), delaySeconds);
    if (!thread.joinable()) thread = std::thread([this] { Loop(); });
    changed.notify_all();
}

// Must not be called from one of the worker's own calls: isBusy would stay true and the wait would
// never end.
void Worker::Clear() {
    queue.Clear();
    {
        std::unique_lock held(lock);
        changed.wait(held, [&] { return !isBusy; });
    }
    queue.Clear();  // what the running call has posted
}

bool Worker::HasDue() const {
    auto next = queue.NextDue();
    return next && *next <= device.Now();
}

// The lock is held from the test to the wait, so the thread cannot answer before this side
// listens.
void Worker::FinishDue() {
    std::unique_lock held(lock);
    if (!HasDue()) return;
    isFrameWaiting = true;
    changed.notify_all();
    changed.wait(held, [&] { return !isFrameWaiting; });
}

void Worker::Loop() {
    std::unique_lock held(lock);
    while (!isStopping) {
        // Remembered from before the run: a frame that begins to wait during it needs a run of its
        // own and must not be released by this one.
        const bool isForFrame = isFrameWaiting;
        const auto next = device.IsStepped() ? std::nullopt : queue.NextDue();
        if (isForFrame || (next && *next <= device.Now())) {
            isBusy = true;
            // Released so that a running call can itself Post.
            held.unlock();
            queue.Run();
            held.lock();
            isBusy = false;
            if (isForFrame) isFrameWaiting = false;
            changed.notify_all();
        } else if (next) {
            changed.wait_for(held, std::chrono::duration<double>(*next - device.Now()));
        } else {
            changed.wait(held);
        }
    }
}
