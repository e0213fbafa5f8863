/*
 * Gathers the player's session counters and the stored level time into one snapshot, taken afresh
 * at each call.
 */
#include "sdk/ads/rules/player_time.h"

#include "engine/platform/settings_store.h"
#include "sdk/foundation/play_sessions.h"

PlayerTime PlayerTime::Now() {
    const PlaySessions* played = PlaySessions::Instance.Get();
    if (!played) return {};
    return {played->counSessionGame, played->activeDay, played->timeEnterGame, played->timeEnterSession,
            settings.GetInt("mem_tot_tim_gpla")};
}
