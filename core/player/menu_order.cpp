/*
 * Puts the levels of one list into menu order and numbers them in `Index`. InOrder merges the
 * configured ids with the catalogue, Arrange drops what is switched off and writes the numbers,
 * and Next steps along them, so it needs an Arrange of that list first. StoryOpeners returns its
 * order without touching `Index`.
 */
#include "core/player/menu_order.h"

#include <algorithm>

#include "core/player/ab_test_configure.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "sdk/foundation/player_prefs_util.h"

/// Those with the configured ids, then the rest.
static std::vector<DataOfLevel*> InOrder(Levels& list, const std::string& configured) {
    std::vector<DataOfLevel*> levels;
    std::vector<int> unknown;  // a comma may be missing, or a later version of the game has them
    auto add = [&](DataOfLevel* level) {
        if (std::ranges::count(levels, level) == 0) levels.push_back(level);
    };
    for (int id : ParseNumbers<int>(configured)) {
        if (auto level = list.GetLevelById(id))
            add(level);
        else
            unknown.push_back(id);
    }
    if (!unknown.empty()) LogWarning("The order of the cards names levels that are not there: " + JoinNumbers(unknown));
    // Levels already placed by their id are skipped by add, so none appears twice: ids 1, 2, 3
    // with "3,1" configured give 3, 1, 2.
    for (auto& level : list.data) add(&level);
    return levels;
}

std::vector<DataOfLevel*> MenuOrder::Arrange(DataCtrl& catalogue, bool isStory) {
    Levels& list = isStory ? catalogue.levelStorys : catalogue.levels;
    auto levels = InOrder(list, isStory ? "" : PlayerPrefsUtil::cf_level.Get());
    const auto switchedOff = ParseNumbers<int>(isStory ? "" : ABTestConfigure::Config_001().configOffLevel);
    const auto isOff = [&](auto level) { return std::ranges::count(switchedOff, level->Id) > 0; };
    if (!std::ranges::all_of(levels, isOff)) std::erase_if(levels, isOff);  // a menu without a card leads nowhere
    // Cleared for the whole list first, since the loop below reaches only the levels that were
    // kept; one switched off since the last call would otherwise keep its old number.
    for (auto& level : list.data) level.Index = 0;
    for (size_t i = 0; i < levels.size(); ++i) levels[i]->Index = int(i) + 1;
    return levels;
}

std::vector<DataOfLevel*> MenuOrder::StoryOpeners(DataCtrl& catalogue) {
    return InOrder(catalogue.levelStorys, PlayerPrefsUtil::cf_level_ver3);
}

DataOfLevel* MenuOrder::Next(DataCtrl& catalogue, const DataOfLevel& level) {
    Levels& list = catalogue.MenuOf(level);
    auto listed = level.draft ? nullptr : list.GetLevelById(level.Id);
    return listed && listed->Index > 0 ? list.GetLevelByIndex(listed->Index + 1) : nullptr;
}
