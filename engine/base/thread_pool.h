// A pool of threads for work that touches nothing but its own values. The threads start with the first jobs.
#pragma once

#include <algorithm>
#include <condition_variable>
#include <functional>
#include <future>
#include <mutex>
#include <thread>
#include <vector>

class ThreadPool {
  public:
    /// Half the processors by default, so that the main thread and the renderer keep theirs.
    explicit ThreadPool(size_t mostThreads = std::max(2u, std::thread::hardware_concurrency() / 2))
        : mostThreads(mostThreads) {}
    /// Finishes the jobs that have begun and drops the others.
    ~ThreadPool();

    /// The newest job is taken first.
    template <class Function>
    auto Run(Function function) {
        auto job = std::make_shared<std::packaged_task<decltype(function())()>>(std::move(function));
        auto result = job->get_future();
        Add([job] { (*job)(); });
        return result;
    }

  private:
    void Add(std::function<void()> job);
    void Work();

    const size_t mostThreads;
    std::mutex mutex;
    std::condition_variable wake;
    std::vector<std::function<void()>> jobs;
    std::vector<std::thread> threads;
    bool isEnding = false;
};
