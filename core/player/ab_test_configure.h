// Values that remote configuration may change for a group of players.
#pragma once

#include <map>
#include <string>

#include "engine/platform/settings_store.h"

namespace ABTestConfigure {

inline Setting<int> RewardHintPoints{"cf_reward_hint_points", 1};
inline Setting<int> RewardRequireVideos{"cf_reward_require_videos", 4};
inline Setting<bool> EnableReloadButton{"cf_enable_reload_button", true};
inline Setting<std::string> CF_001{"cf_001", ""};

struct Config {
    std::string configOffLevel;               // ids that the menu leaves out
    std::map<int, float> configTimeOfLevels;  // ids that get a time limit of so many seconds
};
/// Parsed from the stored text; a text that does not parse keeps the previous value.
const Config& Config_001();

}  // namespace ABTestConfigure
