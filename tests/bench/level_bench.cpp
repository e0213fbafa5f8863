// What a frame of each level costs: its update, and handing its drawing to the renderer.
#include <benchmark/benchmark.h>

#include <ctime>

#include "core/davir_game_ctrl.h"
#include "engine/base/files.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"

namespace {

constexpr double allowedMilliseconds = 2;

/// Of this thread alone: without a graphics card, others paint the pixels.
double Spent() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

void Frame() {
    device.Step(1 / 60.0);
    scene.Frame(1 / 60.0);
}

void Load(const DataOfLevel& level, bool isOfEvent) {
    auto& controller = *DavirGameCtrl::Instance->LevelCtrl;
    DavirGameCtrl::Instance->UIController->ShowScreen(ScreenState::GamePlay);
    auto begin = [&](bool isLoaded) {
        if (isLoaded) controller.Begin();
    };
    if (isOfEvent)
        controller.LoadNewLevelEvent(level, begin, false);
    else if (level.gameModeState == GameModeState::Story)
        controller.LoadNewLevelStory(level, begin, false);
    else
        controller.LoadNewLevel(level, begin, false);
}

void LevelFrames(benchmark::State& state) {
    Files::SetDataFolders({"data", "build/made"});
    device.UseSteppedClock(0);
    device.screenSize = {1080, 1920};
    Instantiate("scenes/game.yaml", scene.Root());
    Frame();
    auto& catalogue = *DavirGameCtrl::Instance->DataController;
    Painter painter;
    double slowest = 0;
    std::string slowestName;
    auto measure = [&](const Levels& levels, bool isOfEvent) {
        for (auto& level : levels.data) {
            Load(level, isOfEvent);
            double spent = 0;
            for (int i = 0; i < 160; ++i) {
                auto camera = Camera::Main();
                const double before = Spent();
                Frame();
                if (!painter.Begin(device.screenSize, camera->WorldToScreen(), camera->background)) continue;
                scene.Draw(painter);
                if (i >= 60) spent += Spent() - before;  // pictures are made at first
                painter.End();
            }
            std::printf("%-24s %.2f ms\n", LevelController::PathOf(level, isOfEvent).c_str(), spent * 10);
            if (spent < slowest) continue;
            slowest = spent;
            slowestName = LevelController::PathOf(level, isOfEvent);
        }
    };
    for (auto _ : state) {
        measure(catalogue.levels, false);
        measure(catalogue.levelStorys, false);
        measure(catalogue.levels_Event, true);
    }
    const double milliseconds = slowest / 100 * 1000;
    state.counters["slowest_ms"] = milliseconds;
    state.SetLabel(slowestName);
    scene.Clear();
    if (milliseconds > allowedMilliseconds) state.SkipWithError((slowestName + " is too slow").c_str());
}
BENCHMARK(LevelFrames)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
