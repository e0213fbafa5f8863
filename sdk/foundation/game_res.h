// The player's level counters and balances, as the SDK keeps them. Each is addressed by its type or by a free name;
// a type stands for its lower-case name.
#pragma once

#include <functional>
#include <string>
#include <string_view>

enum class Level_type { Common, Normal, Troll };
enum class RES_type { GOLD, CRYSTAL, HEART, Hint, Answer };

namespace GameRes {

/// An empty name is the common counter.
int GetLevel(std::string_view name);
void SetLevel(std::string_view name, int value);
/// Every level that is won raises the common counter too.
void IncreaseLevel(std::string_view name);

int GetLevel(Level_type type);
void SetLevel(Level_type type, int value);
void IncreaseLevel(Level_type type);
inline int LevelCommon() { return GetLevel(Level_type::Common); }
/// Raises the Normal counter to the level that an earlier version of the game stored.
void transLevelOld2New();

/// A balance that was never stored takes the default, and keeps it unless it is 0.
int getRes(std::string_view name, int defaultva);
/// Whether the balance allows it; spending is negative.
bool isAddRes(std::string_view name, int value);

struct BalanceChange {
    std::string name;
    int value, before, after;
    std::string reason;
};
/// The event log sets this; sdk/analytics/played_level.cpp.
inline constinit void (*logChange)(const BalanceChange&) = [](const BalanceChange&) {};

using ChangedBalance = std::function<void(int before, int after)>;
/// False when the balance did not suffice: it is empty then. With a delay in game time the answer is always true, and
/// the callback reports the change.
bool AddRes(std::string_view name, int value, std::string_view desUpdate, bool isLog, float delayTime = 0,
            ChangedBalance cbAddRes = {});

/// Such as "gold".
const char* NameOf(RES_type type);
inline int getRes(RES_type type, int defaultva) { return getRes(NameOf(type), defaultva); }
inline bool isAddRes(RES_type type, int value) { return isAddRes(NameOf(type), value); }
inline bool AddRes(RES_type type, int value, std::string_view desUpdate, bool isLog, float delayTime = 0,
                   ChangedBalance cbAddRes = {}) {
    return AddRes(NameOf(type), value, desUpdate, isLog, delayTime, std::move(cbAddRes));
}

}  // namespace GameRes
