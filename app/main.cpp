#include <algorithm>
#include <cstdlib>
#include <optional>
#include <stdexcept>

#include "app/check.h"
#include "app/options.h"
#include "app/play/play.h"
#include "core/davir_game_ctrl.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "engine/platform/settings_store.h"
#include "engine/platform/sound.h"
#include "engine/platform/window.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "sdk/ads/ads_simulator.h"
#include "sdk/analytics/event_file.h"

namespace {

/// Plays begin on the same day each time: 26 December 2026, noon.
constexpr int64_t playsBegin = 1798286400000;

class App {
  public:
    explicit App(Options options) : options(std::move(options)) {}

    int Run() {
        SetUp();
        if (options.isCheck) return CheckData() ? 0 : 1;
        int result = options.isHeadless ? RunPlay() : RunWindow();
        scene.Quit();
        scene.Clear();
        Sound::Close();
        painter.Close();
        return result;
    }

  private:
    void SetUp() {
        ShowDebugLog(options.isVerbose);
        Files::SetDataFolders(options.dataFolders);
        Files::SetHome(options.home.empty() ? UserFolder() : options.home);
        settings.UseDefaults("settings.yaml");
        // A scripted play begins as a new player unless it names one.
        if (!options.isHeadless || !options.home.empty()) settings.Open(Files::Home() + "/settings.db");
        device.screenSize = options.size;
        device.safeArea = {{0, 0}, options.size};
        if (options.seed || options.isHeadless) SeedRandom(options.seed);
        if (options.isHeadless) device.UseSteppedClock(playsBegin);
        Serve(&simulatedAds);
        if (options.keepsEvents) Serve(&eventFile.emplace(Files::Home() + "/events.jsonl"));
    }

    static std::string UserFolder() {
        if (auto data = std::getenv("XDG_DATA_HOME")) return std::string(data) + "/puzzle-book";
        auto home = std::getenv("HOME");
        return std::string(home ? home : ".") + "/.local/share/puzzle-book";
    }

    void Open() {
        Instantiate("sdk.yaml", scene.Root());
        Instantiate("scenes/game.yaml", scene.Root());
        if (!options.language.empty()) DavirGameCtrl::Instance->ChooseLanguage(options.language);
        if (!options.level.empty())
            DavirGameCtrl::Instance->After(
                0.1, [this] { DavirGameCtrl::Instance->LoadNewLevel(LevelAt(options.level), true); });
    }

    /// "LevelStory/Level14" and its like, whether or not the catalogue has it.
    static DataOfLevel LevelAt(const std::string& path) {
        DataOfLevel level;
        level.Id = std::atoi(path.c_str() + std::min(path.size(), path.find_last_not_of("0123456789") + 1));
        if (path.starts_with("LevelStory")) level.gameModeState = GameModeState::Story;
        if (path.starts_with("HomeDecor")) level.gameModeState = GameModeState::HomeDecor;
        DavirGameCtrl::isEventState = path.starts_with("EventHallowen");
        return level;
    }

    bool Draw() {
        auto camera = Camera::Main();
        if (!camera || !painter.Begin(device.screenSize, camera->WorldToScreen(), camera->background)) return false;
        scene.Draw(painter);
        return true;
    }

    bool SavePicture(const std::string& path) {
        if (!Draw()) return false;
        Bitmap picture = painter.Read();
        painter.End();
        return picture.SavePng(path);
    }

    int RunPlay() {
        Open();
        Play play({.script = options.script,
                   .file = options.playFile,
                   .filmFolder = options.filmFolder,
                   .savePicture = [this](const std::string& path) { return SavePicture(path); }});
        return play.Run() && !LoggedErrors() ? 0 : 1;
    }

    int RunWindow() {
        if (!painter.OpenWindow("Puzzle Book", options.size)) return 1;
        Sound::Open();
        Open();
        for (double last = device.Now(); ReadWindowEvents();) {
            double now = device.Now();
            scene.Frame(now - last);
            last = now;
            if (Draw()) painter.End();
        }
        return 0;
    }

    Options options;
    Painter painter;
    AdsSimulator simulatedAds;
    std::optional<EventFile> eventFile;
};
}  // namespace

int main(int count, char** words) { return App(Options::Parse(count, words)).Run(); }
