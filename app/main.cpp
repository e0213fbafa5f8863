/*
 * Runs the game in one of four ways: trying a level's hints, checking the data, playing a script
 * without a window, or playing in a window. SetUp settles the data folders, the home and its lock
 * before Startup::Prepare, and only then is the way chosen. Afterwards everything is shut down in
 * one fixed order, whichever way was taken. The exit code is 0 for success and 1 for failure,
 * while refusals during the run end the program at once with 2.
 */
#include <cstdlib>
#include <filesystem>
#include <optional>
#include <random>

#include "app/check/check.h"
#include "app/options.h"
#include "app/play/astray.h"
#include "app/play/play.h"
#include "app/play/record.h"
#include "app/play/silence.h"
#include "app/startup.h"
#include "core/player/level_folders.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/platform/home_lock.h"
#include "engine/platform/sound.h"
#include "engine/platform/system.h"
#include "engine/scene/scene.h"
#include "engine/screen/display.h"
#include "engine/screen/screen.h"
#include "engine/window.h"

namespace {

/// Removed with all that it holds.
struct TemporaryFolder {
    // The random number gives each run a name of its own, so that runs side by side do not share a
    // home.
    std::string path =
        std::filesystem::temp_directory_path() / ("puzzle-book-" + std::to_string(std::random_device()()));
    ~TemporaryFolder() {
        std::error_code ignored;
        // The form with an error code is used because an exception that leaves a destructor would
        // end the program.
        std::filesystem::remove_all(path, ignored);
    }
};

class App {
  public:
    explicit App(Options options) : options(std::move(options)) {}

    int Run() {
        SetUp();
        // The first that applies wins, so hints go before a check and a check before a play. The
        // hint seconds are tested for being given, not for their value, so 0 also chooses hints.
        // The negation turns success into exit code 0.
        int result = options.hintSeconds  ? !TryHints()
                     : options.isCheck    ? !Check()
                     : options.isHeadless ? RunPlay()
                                          : RunInWindow();
        scene.Quit();
        Startup::Shutdown();
        Sound::Close();
        screen.painter.Close();
        return result;
    }

  private:
    void SetUp() {
        ShowDebugLog(options.isVerbose);
        Files::SetDataFolders(options.dataFolders);
        // This file stands for the whole data: without it the folders are taken to be wrong. The
        // folders must be set before this and before the level is looked up.
        if (!Files::Find("scenes/game.yaml"))
            RefuseToStart("the game's data was not found; give its folder with --data");
        if (!options.level.empty() && !LevelFolders::Find(options.level)) std::exit(2);  // it has said why
        // A scripted play begins as a new player unless it names one.
        const bool isTemporary = options.home.empty() && (options.isHeadless || options.isCheck || options.hintSeconds);
        const std::string home = isTemporary            ? temporaryHome.emplace().path
                                 : options.home.empty() ? UserFolder()
                                                        : options.home;
        // The lock is taken before Startup::Prepare is given the home, so a second game on the
        // same saves stops before it starts up there.
        if (homeLock.emplace(home).IsHeldByOther())
            RefuseToStart("the game is already running with the saves in " + home);
        // A check stores no settings even when --home names a folder. Time is real only in a
        // window; the other ways run on steps.
        Startup::Prepare({
            .dataFolders = options.dataFolders,
            .home = home,
            .storesSettings = !isTemporary && !options.isCheck,
            .screenSize = options.size,
            .isRealTime = !options.isHeadless && !options.isCheck && !options.hintSeconds,
            .seed = options.seed,
            .keepsEvents = options.keepsEvents,
            .services = options.services,
            .ads = options.ads.value_or(options.isHeadless || options.isCheck || options.hintSeconds
                                            ? Startup::Ads::Rewarded
                                            : Startup::Ads::All),
        });
    }

    static std::string UserFolder() {
        // An empty XDG_DATA_HOME counts as unset. Then HOME=/home/me gives
        // /home/me/.local/share/puzzle-book, and without HOME the path starts at the current
        // folder.
        if (auto data = std::getenv("XDG_DATA_HOME"); data && *data) return std::string(data) + "/puzzle-book";
        auto home = std::getenv("HOME");
        return std::string(home ? home : ".") + "/.local/share/puzzle-book";
    }

    void Open() {
        // A window without --level shows the splash by itself; a headless play or a named level
        // shows it only with --splash.
        bool showsSplash = options.showsSplash || (!options.isHeadless && options.level.empty());
        // An optional without a value compares as less than any value, so a headless play draws no
        // ads unless --ads asks for All or a kind that ranks above it.
        const bool drawsAds = !options.isHeadless || options.ads >= Startup::Ads::All;
        Startup::Launch({showsSplash, options.language, options.level, drawsAds});
    }

    static bool SavePicture(const std::string& path) {
        const auto picture = Screen::Capture();
        return picture && picture->SavePng(path);
    }

    /// One level is played too, unless its data has mistakes.
    bool Check() const {
        if (options.level.empty()) return CheckData();
        // The answer comes back from the copy as text, so the result is put into words. Whatever
        // is not "none" counts as mistakes.
        const auto mistakes = System::InCopy([&] { return std::string(CheckData(options.level) ? "none" : "some"); });
        // The level can be dereferenced because SetUp has already ended the program for a name
        // that is not found.
        if (mistakes == "none") return CheckSilence(*LevelFolders::Find(options.level));
        std::puts("What keeps silent is looked for when there are none.");
        return false;
    }

    bool TryHints() const {
        constexpr int tries = 10;
        return CheckHints({.folder = *LevelFolders::Find(options.level),
                           .seed = options.seed,
                           .tries = tries,
                           .seconds = *options.hintSeconds,
                           .script = options.script});
    }

    int RunPlay() {
        Open();
        // A repeat takes its touches from the record, so it returns before a Play or a new record
        // is made.
        if (!options.repeatFile.empty()) return Repeat();
        // Declared before the play, whose callback refers to it, so that it outlives the play.
        std::optional<Record> record;
        if (!options.recordFile.empty()) record.emplace();
        Play play({.script = options.script,
                   .file = options.playFile,
                   .filmFolder = options.filmFolder,
                   .savePicture = SavePicture,
                   .afterFrame = [&] {
                       if (record) record->AddFrame();
                   }});
        // The play must run before the errors are counted. An error logged by the game fails the
        // play even when all its steps succeeded.
        const bool hasPassed = play.Run() && !LoggedErrors();
        // Written after a failed play too, so the record shows how far it came.
        if (record && !Files::Write(options.recordFile, record->Text())) RefuseToStart("cannot write the record");
        return hasPassed ? 0 : 1;
    }

    int Repeat() const {
        auto text = Files::Read(options.repeatFile);
        if (!text) RefuseToStart("there is no record " + options.repeatFile);
        // The callback saves a picture only when --film gave a folder; without it the differences
        // are still told as text.
        const Differences differences = Record::Repeat(*text, options.script, [&](const std::string& name) {
            if (options.filmFolder.empty()) return;
            std::filesystem::create_directories(options.filmFolder);
            SavePicture(options.filmFolder + "/" + name + ".png");
        });
        std::fputs(differences.text.c_str(), stdout);
        return differences.frames || LoggedErrors() ? 1 : 0;
    }

    int RunInWindow() {
        if (!OpenWindow(screen.painter, "Puzzle Book", options.size)) return 1;
        // Asked for only here, so plays without a window keep the painter's default.
        screen.painter.AllowLateTextures(true);
        Sound::Open();
        Open();
        RunWindow(screen.painter);
        return 0;
    }

    Options options;
    std::optional<TemporaryFolder> temporaryHome;
    // Members are destroyed in reverse order, so the lock ends before the temporary home is
    // removed.
    std::optional<HomeLock> homeLock;
    Screen screen;
};
}  // namespace

int main(int count, char** words) { return App(Options::Parse(count, words)).Run(); }
