/*
 * Keeps the player's progress in the settings store, with a cache in front of the level lists and
 * the skins. The static methods pick a ProgressList by mode or event and pass the call on; a list
 * is read at first use, and Update writes it back whole. Help that was told is one text with a
 * name on each line. When the store is changed from elsewhere, Forget has to be called, or the
 * next Update writes the old cached list over the new one.
 */
#include "core/player/user_data.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <optional>
#include <sstream>
#include <utility>

#include "engine/base/numbers.h"

namespace {

/// Ids in the order they were unlocked, with their stars at the same positions.
class ProgressList {
  public:
    ProgressList(const char* idsKey, const char* starsKey, int unstoredStars = 0)
        : idsKey(idsKey), starsKey(starsKey), unstoredStars(unstoredStars) {}

    const std::vector<int>& Ids() { return Load().ids; }
    int Stars(int id) {
        auto at = Position(id);
        return at ? stars[*at] : 0;
    }
    bool Has(int id) { return Position(id).has_value(); }
    int Total() {
        Load();
        return std::accumulate(stars.begin(), stars.end(), 0);
    }
    // The better result stays, so a replay with 1 star after 3 leaves 3. A new id goes to the end
    // of both lists, which keeps their positions equal.
    void Update(int id, int newStars) {
        if (auto at = Position(id)) {
            stars[*at] = std::max(stars[*at], newStars);
        } else {
            ids.push_back(id);
            stars.push_back(newStars);
        }
        settings.SetText(idsKey, JoinNumbers(ids));
        settings.SetText(starsKey, JoinNumbers(stars));
    }
    void Forget() { isLoaded = false; }

  private:
    /// A bad id drops its pair.
    ProgressList& Load() {
        // The flag is read and set in one step, so the store is read once and then not again until
        // Forget clears it.
        if (std::exchange(isLoaded, true)) return *this;
        ids.clear();
        stars.clear();
        std::string storedIds = settings.GetText(idsKey), storedStars = settings.GetText(starsKey);
        auto idTexts = Split(storedIds, ','), starTexts = Split(storedStars, ',');
        // Both lists get the same length, so a missing star text is empty and surplus ones are cut
        // off: ids "4,x,7" with stars "2,3" give 4 with 2 stars and 7 with unstoredStars.
        starTexts.resize(idTexts.size());
        for (size_t i = 0; i < idTexts.size(); ++i) {
            auto id = ParseNumber<int>(idTexts[i]);
            if (!id) continue;
            ids.push_back(*id);
            stars.push_back(std::clamp(ParseNumber<int>(starTexts[i]).value_or(unstoredStars), 0, 3));
        }
        return *this;
    }
    std::optional<size_t> Position(int id) {
        auto found = std::find(Load().ids.begin(), ids.end(), id);
        return found == ids.end() ? std::nullopt : std::optional(size_t(found - ids.begin()));
    }

    const char *idsKey, *starsKey;
    const int unstoredStars;  // of a level that is listed without any, or with nonsense
    std::vector<int> ids, stars;
    bool isLoaded = false;
};

ProgressList normalLevels{"user_unlocked_levels", "user_stars_of_levels"};
ProgressList storyLevels{"user_unlocked_levels_story", "user_stars_of_level_storys"};
ProgressList otherLevels{"user_unlocked_fantasy_levels", "user_stars_of_fantasy_levels"};
// Events list what was won, and what a video has opened after a loss. Earlier versions stored no stars for it.
ProgressList easterLevels{"user_unlocked_levels_Easter", "user_stars_of_levels_Easter", 1};
ProgressList halloweenLevels{"user_unlocked_levels_Halloween", "user_stars_of_levels_Halloween", 1};
ProgressList* const allLists[] = {&normalLevels, &storyLevels, &otherLevels, &easterLevels, &halloweenLevels};

ProgressList& ListOf(GameModeState mode) { return mode == GameModeState::Normal ? normalLevels : otherLevels; }
ProgressList& ListOf(EventType event) {
    if (event == EventType::None) return normalLevels;
    return event == EventType::Easter ? easterLevels : halloweenLevels;
}
}  // namespace

void UserData::SetHintPoints(int points) {
    hintPoints = points;
    OnChangeUserHintPoints(points);
}

void UserData::AddHintPoints(int change) {
    hintPoints += change;
    OnChangeUserHintPoints(hintPoints);
}

void UserData::UpdateLevelProgress(int id, int stars, GameModeState mode) { ListOf(mode).Update(id, stars); }
void UserData::UnlockEventLevel(EventType event, int id, int stars) { ListOf(event).Update(id, stars); }
void UserData::UpdateLevelProgresStorys(int id, int stars) { storyLevels.Update(id, stars); }

bool UserData::IsUnlockedLevel(int id, GameModeState mode) {
    if (isTest) return true;
    if (mode == GameModeState::Fantasy) return otherLevels.Has(id);
    // A mode that is neither Normal nor Fantasy accepts a level from either list.
    return normalLevels.Has(id) || (mode != GameModeState::Normal && otherLevels.Has(id));
}
bool UserData::IsUnlockedLevelStory(int id) { return isTest || storyLevels.Has(id); }
int UserData::GetLevelStarCount(int id, GameModeState mode) { return ListOf(mode).Stars(id); }
int UserData::GetEventLevelStarCount(EventType event, int id) { return ListOf(event).Stars(id); }
int UserData::GetLevelStoryStarCount(int id) { return storyLevels.Stars(id); }
const std::vector<int>& UserData::UnlockedLevels() { return normalLevels.Ids(); }
const std::vector<int>& UserData::UnlockedLevelStorys() { return storyLevels.Ids(); }

const std::vector<int>& UserData::LoadUnlockedLevels(EventType event) { return ListOf(event).Ids(); }

bool UserData::SeeEnding(const std::string& ending) {
    const std::string key = "user_saw_" + ending;
    // Read before the 1 is written, so the answer tells of the time before this call.
    const bool isNew = settings.GetInt(key) == 0;
    settings.SetInt(key, 1);
    return isNew;
}

/// One a line.
static Setting<std::string> toldHelp{"user_told_help", ""};
static std::string Line(const std::string& help) { return help + "\n"; }

bool UserData::WasTold(const std::string& help) {
    // The line breaks on both sides make only a whole line match: with "12/lamp" noted, neither
    // "2/lamp" nor "12/la" is found. The one put in front of the text serves its first line.
    return ("\n" + toldHelp.Get()).find("\n" + Line(help)) != std::string::npos;
}
bool UserData::WasAnyTold() { return !toldHelp.Get().empty(); }
void UserData::NoteTold(const std::string& help) {
    if (!help.empty() && !WasTold(help)) toldHelp = toldHelp.Get() + Line(help);
}
// The slash after the folder keeps "level1" from also dropping the help of "level10".
void UserData::ForgetTold(const std::string& levelFolder) {
    std::string kept;
    std::istringstream lines(toldHelp);
    for (std::string help; std::getline(lines, help);)
        if (!help.starts_with(levelFolder + "/")) kept += Line(help);
    toldHelp = kept;
}

void UserData::LoadUserStars() { totalStars += GetTotalStar(); }
int UserData::GetTotalStar() { return normalLevels.Total() + storyLevels.Total(); }

std::vector<int> UserData::LoadSkinsProgress(int totalSkins) {
    auto progress = ParseNumbers<int>(settings.GetText("user_skins_progress"));
    // A list that is longer than asked for is returned whole, so progress of skins beyond
    // totalSkins is not lost.
    if (int(progress.size()) >= totalSkins) return progress;
    progress.resize(size_t(totalSkins));
    settings.SetText("user_skins_progress", JoinNumbers(progress));
    return progress;
}
void UserData::SaveUserSkinsProcess(int index, int value) {
    // The cache has to be filled by TryLoadSkinsProgress first: while it is empty, every index is
    // out of range and nothing is stored.
    if (index < 0 || size_t(index) >= skinsProgress.size()) return;
    skinsProgress[size_t(index)] = value;
    settings.SetText("user_skins_progress", JoinNumbers(skinsProgress));
}

void UserData::Forget() {
    // The lists only drop their flag here; the old ids stay in memory until the next access reads
    // the store.
    for (auto list : allLists) list->Forget();
    totalStars = 0;
    skinsProgress.clear();
}
