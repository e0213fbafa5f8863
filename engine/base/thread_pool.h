// A pool of threads for work that touches nothing but its own values. The threads start with the first jobs.
#pragma once

#include <condition_variable>
#include <functional>
#include <future>
#include <mutex>
#include <thread>
#include <vector>

class ThreadPool {
  public:
    ThreadPool() = default;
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

    std::mutex mutex;
    std::condition_variable wake;
    std::vector<std::function<void()>> jobs;
    std::vector<std::thread> threads;
    bool isEnding = false;
};
