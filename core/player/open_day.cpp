/*
 * Begin stores the start time and sets the flag that opens the levels. SecondsLeft measures from
 * that time and clears the flag once 24 hours have passed. No timer runs here, so the day ends
 * when SecondsLeft is asked.
 */
#include "core/player/open_day.h"

#include <algorithm>

#include "sdk/foundation/player_prefs_util.h"
#include "sdk/foundation/sdk_util.h"

static Setting<std::string> begun{"last_time_unlock_all_level", ""};
/// While the clock stands before that, since when it does: a start with a wrong clock takes no time away.
static Setting<std::string> begunAgain{"open_day_begun_again", ""};

static int64_t MillisecondsSince(const Setting<std::string>& date) {
    return SdkUtil::CurrentTimeMilis() - SdkUtil::ReadTimeText(date).value_or(0);
}

void OpenDay::Begin() {
    PlayerPrefsUtil::unlock_all_level = true;
    begun = SdkUtil::LocalTimeText();
}

int OpenDay::SecondsLeft() {
    constexpr int64_t day = 24 * 60 * 60 * 1000;
    if (!PlayerPrefsUtil::unlock_all_level) return 0;
    int64_t past = MillisecondsSince(begun);
    if (past >= 0) {
        begunAgain = std::string();
    } else {
        if (begunAgain.Get().empty() || MillisecondsSince(begunAgain) < 0) begunAgain = SdkUtil::LocalTimeText();
        past = MillisecondsSince(begunAgain);
    }
    if (past >= day) PlayerPrefsUtil::unlock_all_level = false;
    // Counting at least 1 ms as past keeps the first answer at 86399, so a countdown starts at
    // 23:59:59 and not at 24:00:00.
    return past >= day ? 0 : int((day - std::max<int64_t>(past, 1)) / 1000);
}
