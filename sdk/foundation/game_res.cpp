/*
 * Keeps level counters and balances as integers in the settings store, under keys built from their
 * names. The overloads that take a type look up its name and go on as the named ones do. Balance
 * changes go through ChangeNow, either at once or later from the main thread's queue, and it
 * stores, reports and logs them in that order.
 */
#include "sdk/foundation/game_res.h"

#include <algorithm>
#include <limits>

#include "engine/platform/settings_store.h"
#include "sdk/foundation/main_thread_dispatcher.h"

namespace GameRes {
namespace {
// Both arrays are indexed by the enum's value, so their order must match the enums. The names are
// part of the stored keys: changing one loses the values saved under it.
constexpr const char* levelNames[] = {"", "normal", "troll"};
constexpr const char* resourceNames[] = {"gold", "crystal", "heart", "hint", "answer"};

std::string LevelKey(std::string_view name) { return "game_res_lv_" + std::string(name.empty() ? "cm" : name); }
std::string BalanceKey(std::string_view name) { return "game_res_" + std::string(name); }

bool ChangeNow(const std::string& name, int value, const std::string& reason, bool isLog,
               const ChangedBalance& changed) {
    int before = getRes(name, 0);
    // Added in 64 bits and capped, so a large gain cannot wrap around. With 5 in stock, a change
    // of -8 gives -3: 0 is stored, the callback and the log get -3, and the result is false.
    int after = int(std::min<int64_t>(int64_t(before) + value, std::numeric_limits<int>::max()));
    settings.SetInt(BalanceKey(name), std::max(after, 0));
    if (changed) changed(before, after);
    if (isLog) logChange({name, value, before, after, reason});
    return after >= 0;
}
}  // namespace

const char* NameOf(RES_type type) { return resourceNames[int(type)]; }

int GetLevel(std::string_view name) { return settings.GetInt(LevelKey(name), 1); }
void SetLevel(std::string_view name, int value) { settings.SetInt(LevelKey(name), value); }

void IncreaseLevel(std::string_view name) {
    for (std::string_view counter : {std::string_view(), name}) {
        const std::string key = LevelKey(counter);
        Setting<int>{key.c_str(), 1} += 1;
        // An empty name is the common counter itself, which must rise only once.
        if (name.empty()) break;
    }
}

int GetLevel(Level_type type) { return GetLevel(levelNames[int(type)]); }
void SetLevel(Level_type type, int value) { SetLevel(levelNames[int(type)], value); }
void IncreaseLevel(Level_type type) { IncreaseLevel(levelNames[int(type)]); }

void transLevelOld2New() {
    const int old = settings.GetInt("game_res_level", 1);
    // Only ever raises the counter, so calling this again does no harm.
    if (old > GetLevel(Level_type::Normal)) SetLevel(Level_type::Normal, old);
}

int getRes(std::string_view name, int defaultva) {
    std::string key = BalanceKey(name);
    // The first default other than 0 sticks: later calls with another default get the stored
    // value. A default of 0 stores nothing and leaves that open.
    if (!settings.Has(key) && defaultva != 0) settings.SetInt(key, defaultva);
    return settings.GetInt(key);
}

bool isAddRes(std::string_view name, int value) { return int64_t(getRes(name, 0)) + value >= 0; }

bool AddRes(std::string_view name, int value, std::string_view desUpdate, bool isLog, float delayTime,
            ChangedBalance cbAddRes) {
    // Copied, because the delayed action may run after the caller's text is gone.
    std::string resource(name), reason(desUpdate);
    if (delayTime <= 0) return ChangeNow(resource, value, reason, isLog, {});
    MainThreadDispatcher::Enqueue([=] { ChangeNow(resource, value, reason, isLog, cbAddRes); }, delayTime);
    return true;
}

}  // namespace GameRes
