// Reads and stores a level's progress, whichever list holds it.
#pragma once

#include <algorithm>
#include <map>
#include <string>

#include "core/player/data_ctrl.h"
#include "core/player/level_folders.h"
#include "core/player/menu_order.h"
#include "core/player/user_data.h"
#include "engine/base/numbers.h"
#include "sdk/foundation/player_prefs_util.h"

namespace LevelProgress {

inline bool IsStory(const DataOfLevel& level) { return level.gameModeState == GameModeState::Story; }
/// Won, or opened by a video after a loss.
inline bool IsInEventList(const DataOfLevel& level) {
    const auto& ids = UserData::LoadUnlockedLevels(EventType::Halloween);
    return std::ranges::find(ids, level.Id) != ids.end();
}
inline bool IsUnlocked(const DataOfLevel& level) {
    if (level.isOfEvent) return UserData::isTest || IsInEventList(level);
    return IsStory(level) ? UserData::IsUnlockedLevelStory(level.Id)
                          : UserData::IsUnlockedLevel(level.Id, level.gameModeState);
}
inline int Stars(const DataOfLevel& level) {
    if (level.isOfEvent) return UserData::GetEventLevelStarCount(EventType::Halloween, level.Id);
    return IsStory(level) ? UserData::GetLevelStoryStarCount(level.Id)
                          : UserData::GetLevelStarCount(level.Id, level.gameModeState);
}
inline bool IsCompleted(const DataOfLevel& level) { return Stars(level) > 2; }
/// Unlocks it too; stars never go down.
inline void Update(const DataOfLevel& level, int stars) {
    if (level.isOfEvent)
        UserData::UnlockEventLevel(EventType::Halloween, level.Id, stars);
    else if (IsStory(level))
        UserData::UpdateLevelProgresStorys(level.Id, stars);
    else
        UserData::UpdateLevelProgress(level.Id, stars, level.gameModeState);
}

/// Skipped, and not won since: its ending is still to be seen.
inline std::string SkippedKey(const DataOfLevel& level) { return "skipped_" + LevelFolders::CardPicture(level, false); }
inline bool IsOnlySkipped(const DataOfLevel& level) { return settings.GetInt(SkippedKey(level)) == 1; }
/// For the level after one that was won. Those that open by stars wait for these.
inline void OpenNext(const DataOfLevel& level) {
    if (!level.MustUnlockByStars) Update(level, 0);
}

/// Seconds by level id, from "52:60, 84:70".
inline std::map<int, float> ReadTimes(std::string_view text) {
    std::map<int, float> times;
    for (auto entry : Split(text, ',')) {
        auto parts = Split(entry, ':');
        if (parts.size() != 2) continue;
        auto id = ParseNumber<int>(parts[0]);
        auto seconds = ParseNumber<float>(parts[1]);
        if (id && seconds) times.emplace(*id, *seconds);
    }
    return times;
}

/// Of a seasonal event, whose levels open one after the other.
enum class EventLevel { Locked, Open, Done };
inline std::string EventKey(int id) { return "EventLevel" + std::to_string(id); }
inline void PassEventLevel(int id) {
    settings.SetInt(EventKey(id), int(EventLevel::Done));
    if (PlayerPrefsUtil::levelEvent == id) PlayerPrefsUtil::levelEvent = id + 1;
}

/// Stores a win, or a skip, and opens what comes next.
inline void Pass(const DataOfLevel& level, int stars, bool isSkipped) {
    if (!isSkipped)
        settings.Delete(SkippedKey(level));
    else if (Stars(level) == 0)
        settings.SetInt(SkippedKey(level), 1);
    Update(level, stars);
    if (level.isOfEvent) return PassEventLevel(level.Id);
    if (auto next = MenuOrder::Next(*DataCtrl::Instance, level)) OpenNext(*next);
    constexpr int lastOpener = 9;  // the first stories also open the next id, wherever it stands
    if (IsStory(level) && level.Id <= lastOpener) UserData::UpdateLevelProgresStorys(level.Id + 1, 0);
}

}  // namespace LevelProgress
