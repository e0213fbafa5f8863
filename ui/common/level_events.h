// Events that are counted for the game as a whole and for each level.
#pragma once

#include "engine/base/format.h"
#include "sdk/analytics/fir_helper.h"

/// Both "skip_ingame" and "skip_ingame_lv007".
inline void LogWithLevel(const std::string& event, int levelId) {
    FIRhelper::logEvent(event);
    FIRhelper::logEvent(event + Format("_lv{0:000}", levelId));
}
