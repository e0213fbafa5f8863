// What the SDK knows of the game: one function, which the game hands it.
#pragma once

#include <string_view>

/// -1 stands for unknown.
struct GameState {
    int level = -1;                        // its place in the book
    int mode = -1;                         // 0 in a story level, else 1
    std::string_view playType = "Home";    // how the level was entered: "Home", "Next" or "Replay"
    std::string_view levelEvent = "none";  // "easter_event", "fantasy" or "none"
    int hints = 0, stars = 0;
    int levelsUnlocked = -1, storyLevelsUnlocked = -1;
};

/// Called for every logged record, also before the game's scene is loaded.
inline constinit GameState (*ReadGameState)() = [] { return GameState(); };
