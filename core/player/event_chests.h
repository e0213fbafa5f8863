// The chests along the event's road. Each is filled by its share of won levels.
#pragma once

#include <algorithm>
#include <string>

#include "engine/platform/settings_store.h"
#include "sdk/foundation/player_prefs_util.h"

namespace EventChests {

inline constexpr int count = 2, levelsEach = 5;

/// The level that fills it. Chests count from 0.
constexpr int LastLevel(int chest) { return levelsEach * (chest + 1); }
inline int Filled() { return std::clamp((PlayerPrefsUtil::levelEvent - 1) / levelsEach, 0, count); }

inline std::string Key(int chest) { return "Gift" + std::to_string(chest + 1); }
inline bool IsTaken(int chest) { return settings.GetInt(Key(chest)) == 1; }
inline void Take(int chest) { settings.SetInt(Key(chest), 1); }
/// The first that the player has not taken; `count` after the last.
inline int Next() {
    int chest = 0;
    while (chest < count && IsTaken(chest)) ++chest;
    return chest;
}

}  // namespace EventChests
