/*
 * Runs jobs on threads that are added one per job up to the limit and sleep while there is no
 * work.
 */
#include "engine/base/thread_pool.h"

ThreadPool::~ThreadPool() {
    {
        // Set under the lock, or a worker about to sleep could miss the wake-up.
        std::lock_guard lock(mutex);
        isEnding = true;
    }
    wake.notify_all();
    for (auto& thread : threads) thread.join();
}

void ThreadPool::Add(std::function<void()> job) {
    std::lock_guard lock(mutex);
    jobs.push_back(std::move(job));
    if (threads.size() < mostThreads) threads.emplace_back([this] { Work(); });
    wake.notify_one();
}

void ThreadPool::Work() {
    std::unique_lock lock(mutex);
    while (true) {
        wake.wait(lock, [this] { return isEnding || !jobs.empty(); });
        if (isEnding) return;
        auto job = std::move(jobs.back());
        jobs.pop_back();
        lock.unlock();
        job();
        // What the job holds is destroyed before the lock is taken again, so the other threads
        // need not wait for it.
        job = nullptr;
        lock.lock();
    }
}
