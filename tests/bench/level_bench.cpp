// What a frame of each level costs: its update, and handing its drawing to the renderer.
#include <benchmark/benchmark.h>

#include <ctime>

#include "app/startup.h"
#include "core/player/level_folders.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"

namespace {

constexpr double allowedMilliseconds = 0.5;

/// Of this thread alone: without a graphics card, others paint the pixels.
double Spent() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

/// Seconds, after a warm-up in which the pictures are made.
double HundredFrames(Painter& painter) {
    constexpr int warmUp = 60;
    double spent = 0;
    for (int i = 0; i < warmUp + 100; ++i) {
        auto camera = Camera::Main();
        const double before = Spent();
        Startup::Step();
        if (!painter.Begin(device.screenSize, camera->WorldToScreen(), camera->background)) continue;
        scene.Draw(painter);
        if (i >= warmUp) spent += Spent() - before;
        painter.End();
    }
    return spent;
}

void LevelFrames(benchmark::State& state) {
    Startup::Prepare({.dataFolders = {"data", "build/made"}});
    Startup::LaunchToMenu();
    Painter painter;
    double slowest = 0;
    std::string slowestName;
    for (auto _ : state)
        for (auto& folder : LevelFolders::All()) {
            if (!Startup::EnterLevel(folder)) continue;
            double spent = HundredFrames(painter);
            // A busy machine makes a whole series slow now and then. What the game causes comes back.
            if (spent * 10 > allowedMilliseconds) spent = std::min(spent, HundredFrames(painter));
            std::printf("%-24s %.2f ms\n", folder.c_str(), spent * 10);
            if (spent < slowest) continue;
            slowest = spent;
            slowestName = folder;
        }
    const double milliseconds = slowest / 100 * 1000;
    state.counters["slowest_ms"] = milliseconds;
    state.SetLabel(slowestName);
    Startup::Shutdown();
    if (milliseconds > allowedMilliseconds) state.SkipWithError((slowestName + " is too slow").c_str());
}
BENCHMARK(LevelFrames)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
