/*
 * Fills the menus from the level cards, finds entries in them, and turns settings texts into
 * difficulties, badges and star prices. Awake fills the menus and Initialize the difficulty lists,
 * so lookups before them find nothing. Entries are found by linear search and returned as pointers
 * into the vectors, which hold only until such a vector grows.
 */
#include "core/player/data_ctrl.h"

#include <algorithm>
#include <limits>

#include "core/player/level_folders.h"
#include "engine/base/numbers.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/player_prefs_util.h"

// Catalogue

template <class List, class Member>
static auto Find(List& list, Member member, int wanted) -> decltype(&list[0]) {
    auto found = std::find_if(list.begin(), list.end(), [&](auto& entry) { return entry.*member == wanted; });
    return found == list.end() ? nullptr : &*found;
}

DataOfLevel* Levels::GetLevelByIndex(int index) { return Find(data, &DataOfLevel::Index, index); }
DataOfLevel* Levels::GetLevelById(int id) { return Find(data, &DataOfLevel::Id, id); }

void DataCtrl::Awake() {
    Instance = this;
    Reader reader{object, ""};
    ReadValue(reader, Data::Load("languages.yaml"), selectableLanguages);
    for (auto& [level, folder] : LevelFolders::ReadCards()) {
        if (level.draft) continue;
        auto& menu = MenuOf(level);
        // Drafts were skipped above, so they leave no gap in the numbers. Cards arrive ascending
        // by id: ids 3, 7 and 9 with 7 a draft get the places 1 and 2.
        level.Index = menu.GetTotalLevel() + 1;
        menu.data.push_back(std::move(level));
    }
}

Levels& DataCtrl::MenuOf(const DataOfLevel& level) {
    // Tested before the mode, since an event card may also name Story and still belongs to the
    // event's menu.
    if (level.isOfEvent) return levels_Event;
    return level.gameModeState == GameModeState::Story ? levelStorys : levels;
}

const SelectableLanguage* DataCtrl::GetSelectableLanguage(SupportedLanguage language) const {
    for (auto& offered : selectableLanguages)
        if (offered.language == language) return &offered;
    return nullptr;
}
const ThumbnailInfo* DataCtrl::thumbnailInfoById(int id) const { return Find(dataIcon, &ThumbnailInfo::id, id); }

void DataCtrl::AddCoin(int value, float delayTime, const std::string& where, Object* posSpawn) {
    const int before = GameRes::getRes(RES_type::GOLD, 0);
    // Summed in 64 bits, as two large ints could overflow before the clamp acts. With 5 coins and
    // a value of -8, OnAddCoin reports 0, not -3.
    const auto after = std::clamp<int64_t>(int64_t(before) + value, 0, std::numeric_limits<int>::max());
    OnAddCoin(before, int(after), delayTime, posSpawn);
    GameRes::AddRes(RES_type::GOLD, value, where, true);
}

COMPONENT(DataCtrl, Component)

// Difficulty

void DifficultyLevel::Initialize() {
    Instance = this;
    // Entries are appended below, so a second call would double them; the other lists are replaced
    // whole.
    levelInfos.clear();
    std::string difficulties = PlayerPrefsUtil::cf_difficulty_level;
    for (auto entry : Split(difficulties, ';')) {
        auto parts = Split(entry, ',');
        if (parts.size() != 2) continue;
        auto level = ParseNumber<int>(parts[0]), difficulty = ParseNumber<int>(parts[1]);
        if (level && difficulty) levelInfos.push_back({*level, *difficulty});
    }
    levelNew = ParseNumbers<int>(PlayerPrefsUtil::cf_level_new.Get());
    levelHot = ParseNumbers<int>(PlayerPrefsUtil::cf_level_hot.Get());
    levelSpecial = ParseNumbers<int>(PlayerPrefsUtil::cf_level_special.Get());
    CountStartUnlockLevelSpecial = ParseNumbers<int>(PlayerPrefsUtil::cf_star_level_special.Get());
}

int DifficultyLevel::idDifficultyLevel(int id) const {
    auto info = Find(levelInfos, &LevelInfo::level, id);
    return info ? info->difficulty : 0;
}

static bool Has(const std::vector<int>& ids, int id) { return std::find(ids.begin(), ids.end(), id) != ids.end(); }
bool DifficultyLevel::checkNewLevel(int id) const { return Has(levelNew, id); }
bool DifficultyLevel::checkHotLevel(int id) const { return Has(levelHot, id); }
bool DifficultyLevel::checkSpecialLevel(int id) const { return Has(levelSpecial, id); }

int DifficultyLevel::CountStarSpecial(int position, const DataOfLevel& level) const {
    bool isListed = position >= 0 && size_t(position) < CountStartUnlockLevelSpecial.size();
    // An unlisted level at place 5 costs 5 * 3 - 3 = 12 stars, and one at the first place nothing.
    return isListed ? CountStartUnlockLevelSpecial[size_t(position)] : level.Index * 3 - 3;
}

COMPONENT(DifficultyLevel, Component)
