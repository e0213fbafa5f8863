#include "sdk/ads/rules/player_time.h"

#include "engine/platform/settings_store.h"
#include "sdk/foundation/startup/sdk_manager.h"

PlayerTime PlayerTime::Now() {
    const SDKManager* sdk = SDKManager::Instance.Get();
    if (!sdk) return {};
    return {sdk->counSessionGame, sdk->activeDay,        sdk->flagNewDay,
            sdk->timeEnterGame,   sdk->timeEnterSession, settings.GetInt("mem_tot_tim_gpla")};
}
