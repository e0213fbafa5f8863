#include "sdk/foundation/game_res.h"

#include <algorithm>
#include <limits>

#include "engine/platform/settings_store.h"
#include "sdk/analytics/log_event_api.h"
#include "sdk/foundation/main_thread_dispatcher.h"

namespace GameRes {
namespace {
constexpr const char* levelKeys[] = {"game_res_lv_cm", "game_res_lv_normal", "game_res_lv_troll"};
constexpr const char* resourceNames[] = {"gold", "crystal", "heart", "hint", "answer"};

std::string KeyOf(RES_type type) { return std::string("game_res_") + NameOf(type); }

bool ChangeNow(RES_type type, int value, const std::string& reason, bool isLog, const ChangedBalance& changed) {
    int before = getRes(type, 0);
    int after = int(std::min<int64_t>(int64_t(before) + value, std::numeric_limits<int>::max()));
    settings.SetInt(KeyOf(type), std::max(after, 0));
    if (changed) changed(before, after);
    if (isLog)
        Myapi::LogEventApi::Instance().logResource(GetLevel(Level_type::Common), value > 0 ? "source" : "sink",
                                                   NameOf(type), 1, NameOf(type), value, before, after, reason);
    if (isLog) OnLoggedChange({type, value, before, after, reason});
    return after >= 0;
}
}  // namespace

const char* NameOf(RES_type type) { return resourceNames[int(type)]; }

int GetLevel(Level_type type) { return settings.GetInt(levelKeys[int(type)], 1); }
void SetLevel(Level_type type, int value) { settings.SetInt(levelKeys[int(type)], value); }

void IncreaseLevel(Level_type type) {
    SetLevel(Level_type::Common, GetLevel(Level_type::Common) + 1);
    if (type != Level_type::Common) SetLevel(type, GetLevel(type) + 1);
}

int getRes(RES_type type, int defaultva) {
    std::string key = KeyOf(type);
    if (!settings.Has(key) && defaultva != 0) settings.SetInt(key, defaultva);
    return settings.GetInt(key);
}

bool isAddRes(RES_type type, int value) { return int64_t(getRes(type, 0)) + value >= 0; }

bool AddRes(RES_type type, int value, std::string_view desUpdate, bool isLog, float delayTime,
            ChangedBalance cbAddRes) {
    std::string reason(desUpdate);
    if (delayTime <= 0) return ChangeNow(type, value, reason, isLog, {});
    MainThreadDispatcher::Enqueue([=] { ChangeNow(type, value, reason, isLog, cbAddRes); }, delayTime);
    return true;
}

}  // namespace GameRes
