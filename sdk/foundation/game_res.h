// The player's level counters and balances, as the SDK keeps them.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/base/event.h"

enum class Level_type { Common, Normal, Troll };
enum class RES_type { GOLD, CRYSTAL, HEART, Hint, Answer };

namespace GameRes {

int GetLevel(Level_type type);
void SetLevel(Level_type type, int value);
/// Every level that is won raises the common counter too.
void IncreaseLevel(Level_type type);

/// A balance that was never stored takes the default, and keeps it unless it is 0.
int getRes(RES_type type, int defaultva);
/// Whether the balance allows it; spending is negative.
bool isAddRes(RES_type type, int value);

using ChangedBalance = std::function<void(int before, int after)>;
/// False when the balance did not suffice: it is empty then. With a delay in game time the answer is always true, and
/// the callback tells how it went.
bool AddRes(RES_type type, int value, std::string_view desUpdate, bool isLog, float delayTime = 0,
            ChangedBalance cbAddRes = {});

/// Such as "gold".
const char* NameOf(RES_type type);

struct Change {
    RES_type type;
    int value, before, after;
    std::string reason;
};
/// Raised for every change that is to be logged.
inline Event<const Change&> OnLoggedChange;

}  // namespace GameRes
