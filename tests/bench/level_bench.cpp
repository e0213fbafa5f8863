// What a frame of each level costs: its update and the recording of its drawing, and all of it, with the pixels.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <ctime>
#include <functional>

#include "app/startup.h"
#include "core/player/level_folders.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/screen/display.h"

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

/// Measures what a level costs while nobody touches it, in pictures that fill the screen and stand still.
class Rest {
  public:
    double Cost() {
        constexpr int warmUp = 240, frames = 15;
        for (int i = 0; i < warmUp; ++i) {
            Startup::Step();
            if (i % 8 == 0) DrawLevel();
        }
        // By turns, so that what else the machine does falls on both.
        std::vector<double> costs;
        for (int i = 0; i < frames; ++i) {
            const double one = SpentByAll([&] { DrawPicture(); });
            costs.push_back(SpentByAll([&] { DrawLevel(); }) / one);
        }
        std::ranges::sort(costs);
        return costs[frames / 2];
    }

  private:
    /// Without a graphics card, most threads paint pixels.
    static double SpentByAll(const std::function<void()>& work) {
        const std::clock_t before = std::clock();
        work();
        return double(std::clock() - before);
    }
    void DrawLevel() {
        Startup::Step();
        if (display.Draw(painter)) Finish();
    }
    void DrawPicture() {
        const Vector2 size = display.WindowSize();
        if (!painter.Begin(size, {}, {})) return;
        Mesh mesh;
        mesh.AddQuad({{0, 0}, size});
        painter.Draw({.texture = &picture}, mesh);
        Finish();
    }
    /// The pixels are painted when they are read.
    void Finish() {
        painter.Read(pixels);
        painter.End();
    }

    Painter painter;
    Bitmap pixels;
    /// With something to see everywhere, so that all of it must be painted.
    Texture picture{[] {
        Bitmap bitmap(int(display.WindowSize().x), int(display.WindowSize().y));
        for (size_t i = 0; i < bitmap.bytes.size(); ++i) bitmap.bytes[i] = i % 4 == 3 ? 255 : uint8_t(i / 4);
        return bitmap;
    }};
};

void LevelsAtRest(benchmark::State& state) {
    constexpr double allowed = 2, allowedMiddle = 1.5;
    Startup::Prepare({.dataFolders = {"data", "build/made"}});
    Startup::LaunchToMenu();
    Rest rest;
    std::vector<std::pair<double, std::string>> levels;
    for (auto _ : state)
        for (auto& folder : LevelFolders::All()) {
            if (!Startup::EnterLevel(folder)) continue;
            double cost = rest.Cost();
            // As above: what the game causes comes back.
            if (cost > allowed) cost = std::min(cost, rest.Cost());
            std::printf("%-24s %.2f still pictures\n", folder.c_str(), cost);
            levels.push_back({cost, folder});
        }
    Startup::Shutdown();
    std::ranges::sort(levels, std::greater());
    const double middle = levels.at(levels.size() / 2).first;
    state.counters = {{"dearest", levels[0].first}, {"middle", middle}};
    std::string dearest = "dearest:";
    for (auto& [cost, folder] : std::span(levels).first(3)) dearest += " " + folder;
    state.SetLabel(dearest);
    if (levels[0].first > allowed || middle > allowedMiddle) state.SkipWithError((dearest + " cost too much").c_str());
}
BENCHMARK(LevelsAtRest)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
