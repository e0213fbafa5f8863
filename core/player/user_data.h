// What the player has reached: unlocked levels and stars for each mode, points, language and skins. All of it is
// stored.
#pragma once

#include <string>
#include <vector>

#include "core/game_types.h"
#include "engine/base/event.h"
#include "engine/platform/settings_store.h"

struct SelectableLanguage;

class UserData {
  public:
    // Points
    static int HintPoints() { return hintPoints; }
    static void SetHintPoints(int points);
    static void AddHintPoints(int change);
    static inline Setting<int> QuestionPoints{"user_questi_points", 1};
    static inline Setting<int> WatchedAdVideosStreak{"user_watched_ad_videos_streak", 1};
    static inline Event<int> OnChangeUserHintPoints;
    static inline Event<int> OnChangeUserStars;

    // Language and skin
    static inline Setting<int> SelectedSupportedLanguage{"user_selected_supported_language", 0};
    static inline Setting<bool> HasSetFirstLanguage{"user_has_set_first_language", false};
    static inline const SelectableLanguage* SelectedLanguage = nullptr;
    static inline Setting<int> SelectedSkin{"user_selected_skin", 0};

    // Levels. Stars never go down; 0 means unlocked and not yet won.
    static inline bool isTest = false;  // developer switch: every level counts as unlocked
    static void UpdateLevelProgress(int id, int stars, GameModeState mode);
    static void UpdateLevelProgresStorys(int id, int stars);
    static void UnlockEventLevel(EventType event, int id, int stars = 0);
    static bool IsUnlockedLevel(int id, GameModeState mode);
    static bool IsUnlockedLevelStory(int id);
    static bool IsCompletedLevel(int id, GameModeState mode) { return GetLevelStarCount(id, mode) > 2; }
    static bool IsCompletedLevelStory(int id) { return GetLevelStoryStarCount(id) > 2; }
    static bool IsPassedLevel(int id) { return GetLevelStarCount(id, GameModeState::Normal) > 0; }
    static bool IsPassedLevelStory(int id) { return GetLevelStoryStarCount(id) > 0; }
    static int GetLevelStarCount(int id, GameModeState mode);
    static int GetLevelStoryStarCount(int id);
    static int GetEventLevelStarCount(EventType event, int id);
    static int GetLevelFantasyStarCount(int id) { return GetLevelStarCount(id, GameModeState::Fantasy); }
    static const std::vector<int>& UnlockedLevels();
    static const std::vector<int>& UnlockedLevelStorys();
    /// Of a seasonal event.
    static const std::vector<int>& LoadUnlockedLevels(EventType event);
    /// True the first time. `ending` is any name that no other ending has.
    static bool SeeEnding(const std::string& ending);

    // Help that was paid for stays free until its level is won. Its name begins with the level's folder.
    static bool WasTold(const std::string& help);
    static bool WasAnyTold();
    static void NoteTold(const std::string& help);
    static void ForgetTold(const std::string& levelFolder);

    /// Once at the start; later wins do not change it.
    static void LoadUserStars();
    static int TotalStars() { return totalStars; }
    /// Of all levels, whichever card leads to them.
    static int GetTotalStar();

    // Skins: one progress value each
    /// From the store, which gets a 0 for each skin that it does not know yet.
    static std::vector<int> LoadSkinsProgress(int totalSkins);
    static void TryLoadSkinsProgress(int totalSkins) { skinsProgress = LoadSkinsProgress(totalSkins); }
    static const std::vector<int>& CachedSkinsProgress() { return skinsProgress; }
    static void SaveUserSkinsProcess(int index, int value);

    /// Drops the cached lists, so that they are read from the store again.
    static void Forget();

  private:
    static inline Setting<int> hintPoints{"user_hint_points", 3};
    static inline int totalStars = 0;
    static inline std::vector<int> skinsProgress;
};
