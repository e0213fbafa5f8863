#include <algorithm>
#include <cstdlib>
#include <optional>
#include <stdexcept>

#include "app/check.h"
#include "app/options.h"
#include "app/play/play.h"
#include "app/startup.h"
#include "core/davir_game_ctrl.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "engine/platform/settings_store.h"
#include "engine/platform/sound.h"
#include "engine/platform/window.h"
#include "engine/scene/scene.h"

namespace {

class App {
  public:
    explicit App(Options options) : options(std::move(options)) {}

    int Run() {
        SetUp();
        if (options.isCheck) return CheckData() ? 0 : 1;
        int result = options.isHeadless ? RunPlay() : RunWindow();
        scene.Quit();
        Startup::Shutdown();
        Sound::Close();
        painter.Close();
        return result;
    }

  private:
    void SetUp() {
        ShowDebugLog(options.isVerbose);
        Startup::Prepare({
            .dataFolders = options.dataFolders,
            .home = options.home.empty() ? UserFolder() : options.home,
            // A scripted play begins as a new player unless it names one.
            .storesSettings = !(options.isHeadless || options.isCheck) || !options.home.empty(),
            .screenSize = options.size,
            .isRealTime = !options.isHeadless && !options.isCheck,
            .seed = options.seed ? std::optional(options.seed) : std::nullopt,
            .keepsEvents = options.keepsEvents,
            .services = options.services,
        });
    }

    static std::string UserFolder() {
        if (auto data = std::getenv("XDG_DATA_HOME")) return std::string(data) + "/puzzle-book";
        auto home = std::getenv("HOME");
        return std::string(home ? home : ".") + "/.local/share/puzzle-book";
    }

    void Open() {
        bool showsSplash = options.showsSplash || (!options.isHeadless && options.level.empty());
        Startup::Launch({showsSplash, options.language, options.level});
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
};
}  // namespace

int main(int count, char** words) { return App(Options::Parse(count, words)).Run(); }
