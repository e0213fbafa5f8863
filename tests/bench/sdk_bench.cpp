// What the SDK costs a player who does nothing, and what it adds to the start.
#include <benchmark/benchmark.h>

#include "app/startup.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/startup/sdk_manager.h"

namespace {

void Prepare() { Startup::Prepare({.dataFolders = {"data", "build/made"}}); }

/// A whole frame of a scene that holds only the SDK; 20 microseconds are allowed.
void IdleSdk(benchmark::State& state) {
    Prepare();
    SDKManager::showsSplash = false;
    Instantiate("sdk.yaml", scene.Root());
    Startup::Step(40 * 60);
    for (auto _ : state) Startup::Step();
    Startup::Shutdown();
}
BENCHMARK(IdleSdk)->Unit(benchmark::kMicrosecond);

/// The same for the coordinator with all its adapters, with its preloads done and a banner up.
void IdleAds(benchmark::State& state) {
    Startup::Prepare({.dataFolders = {"data", "build/made"}, .ads = Startup::Ads::All});
    Instantiate("ads.yaml", scene.Root());
    AdsHelper::Instance->showBanner({.placement = "main_menu"});
    Startup::Step(40 * 60);
    for (auto _ : state) Startup::Step();
    Startup::Shutdown();
}
BENCHMARK(IdleAds)->Unit(benchmark::kMicrosecond);

/// From no data loaded to the book, without the splash and without drawing.
void StartToBook(benchmark::State& state, bool hasSdk) {
    for (auto _ : state) {
        Prepare();
        settings.SetInt("first_launch_game", 1);
        if (hasSdk) {
            Startup::LaunchToMenu();
        } else {
            Instantiate("ads.yaml", scene.Root());  // the game cannot do without them
            Instantiate("scenes/game.yaml", scene.Root());
            Startup::Step();
            SDKManager::CBFinishShowLanAge(0);
        }
        Startup::Step();
        Startup::Shutdown();
    }
}
BENCHMARK_CAPTURE(StartToBook, without_sdk, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(StartToBook, with_sdk, true)->Unit(benchmark::kMillisecond);

}  // namespace
