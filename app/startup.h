// Start-up, the same for the game, its tools, benchmarks and tests.
//
//     Startup::Prepare({.dataFolders = {"data", "build/made"}});
//     Startup::Launch({.level = "Level/Level52"});
//     Startup::Step(60);
//     Startup::Shutdown();
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"

namespace Startup {

/// The ads that the simulated plugin serves. With None there is no plugin at all; Faulty serves all kinds, badly.
enum class Ads { None, Rewarded, All, Faulty };

/// What the game runs on. The defaults are those of a repeatable run that stores nothing.
struct Environment {
    std::vector<std::string> dataFolders;
    std::string home;             // of caches and logs; unchanged when empty
    bool storesSettings = false;  // in `home`; otherwise they are kept in memory
    Vector2 screenSize = {1080, 1920};
    bool isRealTime = false;       // otherwise only Step moves the clock, from the same date in every run
    std::optional<unsigned> seed;  // without one, a stepped run uses 0
    bool keepsEvents = false;      // writes analytics events to events.jsonl in `home`
    int framesPerSecond = 60;      // of Step
    std::string services;          // a file on disk in place of data/services.yaml
    Ads ads = Ads::Rewarded;
};
/// Sets up files, settings, device and stand-in services. The scene stays empty.
void Prepare(const Environment& environment);

struct Entry {
    /// The one switch for all that comes between the start and the game: the splash, and what the SDK asks on first
    /// open.
    bool showsSplash = false;
    std::string language;  // such as "de"; otherwise the player's own
    /// Entered as soon as the menu stands, in place of a new player's first story. See EnterLevel.
    std::string level;
    /// Otherwise nothing is seen of an ad, and a full-screen one pays and closes by itself.
    bool drawsAds = false;
};
/// Loads the SDK and the game. The game starts on the SDK's signal, some frames later.
void Launch(const Entry& entry = {});
/// Launches without the splash and steps to the menu, as a player who has been here before.
void LaunchToMenu();
/// The game's scene and the ads without the rest of the SDK, and so without its start signal: no screen opens. For
/// tests of single views.
void LoadGameAlone();

/// Enters a level as its card does, but without lock and loading popup; drafts too. The name is a folder below
/// levels/, or its end: "Level52". Logs an error and returns false when there is no such level.
bool EnterLevel(std::string_view name);

/// Of a frame on the stepped clock.
inline double frameSeconds = 1 / 60.0;
/// Runs frames on it.
void Step(int frames = 1);

/// Empties the scene.
void Shutdown();

}  // namespace Startup
