#include "core/player/open_day.h"

#include <algorithm>

#include "sdk/foundation/player_prefs_util.h"
#include "sdk/foundation/sdk_util.h"

static Setting<std::string> begun{"last_time_unlock_all_level", ""};

void OpenDay::Begin() {
    PlayerPrefsUtil::unlock_all_level = true;
    begun = SdkUtil::LocalTimeText();
}

int OpenDay::SecondsLeft() {
    constexpr int64_t day = 24 * 60 * 60 * 1000;
    if (!PlayerPrefsUtil::unlock_all_level) return 0;
    const int64_t past = SdkUtil::CurrentTimeMilis() - SdkUtil::ReadTimeText(begun).value_or(0);
    if (past < 0) Begin();  // the clock was set back
    if (past >= day) PlayerPrefsUtil::unlock_all_level = false;
    return past >= day ? 0 : int((day - std::max<int64_t>(past, 1)) / 1000);
}
