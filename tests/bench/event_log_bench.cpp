// What logging an event costs with an empty queue and with a thousand events waiting.
#include <benchmark/benchmark.h>

#include <ctime>
#include <filesystem>

#include "app/startup.h"
#include "engine/platform/settings_store.h"
#include "sdk/analytics/log_event_manager.h"
#include "sdk/analytics/log_tracker.h"

namespace {
using namespace LogInGame;

constexpr double allowedMilliseconds = 0.2, allowedRatio = 2;

double ThreadMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

/// Milliseconds for one event.
struct Cost {
    double call = 0, write = 0;  // the write to disk follows at the end of the frame
    double Sum() const { return call + write; }
};

/// With at least so many waiting, and at most a tenth of a thousand more.
Cost CostOfAnEvent(size_t waiting) {
    constexpr int events = 100;
    while (LogEventManager::Instance->cache->WaitingCount() < waiting) LogTracker::LogStep("waiting");
    Cost cost;
    for (int i = 0; i < events; ++i) {
        settings.Flush();
        const double before = ThreadMilliseconds();
        LogTracker::LogStep("measured");
        const double between = ThreadMilliseconds();
        settings.Flush();
        cost.call += (between - before) / events;
        cost.write += (ThreadMilliseconds() - between) / events;
    }
    return cost;
}

void LogAnEvent(benchmark::State& state) {
    const auto home = std::filesystem::temp_directory_path() / "event_log_bench";
    std::filesystem::remove_all(home);
    Startup::Prepare({.dataFolders = {"data", "build/made"}, .home = home, .storesSettings = true});
    Startup::LaunchToMenu();
    Startup::Step(180);
    Cost withNone, withThousand;
    for (auto _ : state) {
        withNone = CostOfAnEvent(0);
        withThousand = CostOfAnEvent(1000);
        state.SetIterationTime(withThousand.Sum() / 1000);
    }
    state.counters = {{"call ms, 0", withNone.call},
                      {"write ms, 0", withNone.write},
                      {"call ms, 1000", withThousand.call},
                      {"write ms, 1000", withThousand.write}};
    if (withThousand.Sum() > std::min(allowedMilliseconds, withNone.Sum() * allowedRatio)) state.SetLabel("TOO SLOW");
    Startup::Shutdown();
    settings.Open(std::filesystem::temp_directory_path() / "after.db");
    std::filesystem::remove_all(home);
}
BENCHMARK(LogAnEvent)->UseManualTime()->Iterations(1)->Unit(benchmark::kMicrosecond);

}  // namespace
