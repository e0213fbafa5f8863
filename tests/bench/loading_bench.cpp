// From the book through every level, by the loading popup: the longest frame on the way, and the memory.
#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "app/startup.h"
#include "core/davir_game_ctrl.h"
#include "core/player/level_folders.h"
#include "engine/base/files.h"
#include "engine/graphics/painter.h"
#include "engine/platform/settings_store.h"
#include "engine/screen/display.h"

namespace {

constexpr double allowedFrameRatio = 6, allowedMemoryRatio = 1.6;

double ResidentMegabytes() {
    long size = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> size >> resident;
    return double(resident) * 4096 / 1e6;
}

struct Walk {
    Painter painter;
    Bitmap pixels;
    double peak = 0;

    /// Milliseconds until the frame's pixels are there: without a graphics card they are painted when they are read.
    double Frame() {
        const auto begin = std::chrono::steady_clock::now();
        Startup::Step();
        if (display.Draw(painter)) {
            painter.Read(pixels);
            painter.End();
        }
        peak = std::max(peak, ResidentMegabytes());
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
    }
    double SteadyFrame() {
        std::vector<double> times;
        for (int i = 0; i < 15; ++i) times.push_back(Frame());
        std::ranges::sort(times);
        return times[times.size() / 2];
    }
    /// The longest frame from the tap on the card to the first half second of play.
    double Enter(const LevelFolders::Card& card) {
        DavirGameCtrl::Instance->After(
            0, [&] { DavirGameCtrl::Instance->LoadNewLevel(card.level); });  // inside a frame, as a tap is
        double longest = Frame();
        while (UICtrl::Instance->IsOpen(PopupState::Loading)) longest = std::max(longest, Frame());
        for (int i = 0; i < 30; ++i) longest = std::max(longest, Frame());
        return longest;
    }
};

void WalkThroughLevels(benchmark::State& state) {
    Startup::Prepare({.dataFolders = {"data", "build/made"}});
    Startup::LaunchToMenu();
    Walk walk;
    walk.painter.AllowLateTextures(true);
    walk.SteadyFrame();
    const double book = ResidentMegabytes();
    double worstRatio = 0;
    for (auto _ : state)
        for (auto& card : LevelFolders::ReadCards()) {
            double longest = walk.Enter(card);
            const double steady = walk.SteadyFrame();
            // A busy machine holds a frame up now and then. What the game causes comes back.
            if (longest > allowedFrameRatio * steady) longest = std::min(longest, walk.Enter(card));
            worstRatio = std::max(worstRatio, longest / steady);
            std::printf("%-24s longest frame %4.0f ms, steady %3.0f ms, %4.0f MB, peak %4.0f\n", card.folder.c_str(),
                        longest, steady, ResidentMegabytes(), walk.peak);
        }
    state.counters["longest_by_steady"] = worstRatio;
    state.counters["book_MB"] = book;
    state.counters["peak_by_book"] = walk.peak / book;
    Startup::Shutdown();
    std::printf("book %.0f MB, peak %.0f MB\n", book, walk.peak);
    if (worstRatio > allowedFrameRatio) state.SkipWithError("a frame on the way into a level is too long");
    if (walk.peak / book > allowedMemoryRatio) state.SkipWithError("the levels take too much memory");
}
BENCHMARK(WalkThroughLevels)->Iterations(1)->Unit(benchmark::kMillisecond);

/// A book with every card open, of as many levels as the argument says: the time until it is drawn, and its memory.
void OpenBook(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        Startup::Prepare({.dataFolders = {"data", "build/made"}});
        Startup::LoadGameAlone();
        settings.SetInt("first_launch_game", 1);
        DavirGameCtrl::isTest = true;
        auto& catalogue = *DavirGameCtrl::Instance->DataController;
        catalogue.levelStorys.data.clear();
        catalogue.levels.data.clear();
        std::vector<std::string> pictures = Files::List("art/cards");
        for (int id = 1; id <= state.range(); ++id)
            catalogue.levels.data.push_back(
                {.Id = id, .linkSprite = std::filesystem::path(pictures[size_t(id) % pictures.size()]).stem()});
        Walk walk;
        walk.Frame();
        state.ResumeTiming();
        UICtrl::Instance->ShowScreen(ScreenState::MainMenuBook);
        walk.Frame();
        state.PauseTiming();
        state.counters["MB"] = ResidentMegabytes();
        DavirGameCtrl::isTest = false;
        Startup::Shutdown();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenBook)->Arg(17)->Arg(114)->Iterations(8)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
