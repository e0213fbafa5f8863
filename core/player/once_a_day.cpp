/*
 * Keeps a list of the dates on which something was taken, as numbers that end in the day of the
 * month. IsDue looks for today in it. Take adds today at the end and saves the list through Store.
 */
#include "core/player/once_a_day.h"

#include <algorithm>

#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"
#include "sdk/foundation/sdk_util.h"

static int Today() { return SdkUtil::DateNumber(device.LocalTime()); }

static std::string DatesKey(const char* key) { return std::string(key) + "_dates"; }

/// Earlier versions stored the dates under the key itself, or the day of the month alone.
std::vector<int> OnceADay::Taken() const {
    if (settings.Has(DatesKey(key))) return ParseNumbers<int>(settings.GetText(DatesKey(key)));
    if (settings.GetInt(key) == Today() % 100) return {Today()};
    return ParseNumbers<int>(settings.GetText(key));
}

void OnceADay::Store(std::vector<int> taken) const {
    constexpr size_t most = 60;
    if (taken.size() > most) taken.erase(taken.begin());
    settings.SetText(DatesKey(key), JoinNumbers(taken));
    settings.SetInt(key, taken.empty() ? 0 : taken.back() % 100);
}

bool OnceADay::IsDue() const {
    const auto taken = Taken();
    const bool isInFuture = !taken.empty() && taken.back() > Today();
    // Today becomes the newest date, so the one that lies ahead no longer counts as last: with
    // 20300105 stored last and 20250308 today, this call says no, and 20250309 is due.
    if (isInFuture) Take();  // without a gift
    return !isInFuture && std::ranges::count(taken, Today()) == 0;
}

void OnceADay::Take() const {
    auto taken = Taken();
    taken.push_back(Today());
    Store(std::move(taken));
}
