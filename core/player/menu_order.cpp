#include "core/player/menu_order.h"

#include <algorithm>

#include "core/player/ab_test_configure.h"
#include "engine/base/numbers.h"
#include "sdk/foundation/player_prefs_util.h"

std::vector<DataOfLevel*> MenuOrder::Arrange(DataCtrl& catalogue, bool isStory) {
    Levels& list = isStory ? catalogue.levelStorys : catalogue.levels;
    const std::string configured = isStory ? PlayerPrefsUtil::cf_level_ver3.Get() : PlayerPrefsUtil::cf_level.Get();
    const auto switchedOff = ParseNumbers<int>(isStory ? "" : ABTestConfigure::Config_001().configOffLevel);

    std::vector<DataOfLevel*> levels;
    for (auto& level : list.data) level.Index = 0;
    auto add = [&](DataOfLevel* level) {
        if (!level || level->Index != 0 || std::ranges::count(switchedOff, level->Id) > 0) return;
        levels.push_back(level);
        level->Index = int(levels.size());
    };
    for (int id : ParseNumbers<int>(configured)) add(list.GetLevelById(id));
    for (auto& level : list.data) add(&level);
    return levels;
}

DataOfLevel* MenuOrder::Next(DataCtrl& catalogue, const DataOfLevel& level, bool isOfEvent) {
    Levels& list = catalogue.MenuOf(level, isOfEvent);
    auto listed = level.draft ? nullptr : list.GetLevelById(level.Id);
    return listed && listed->Index > 0 ? list.GetLevelByIndex(listed->Index + 1) : nullptr;
}
