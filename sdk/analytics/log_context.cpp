#include "sdk/analytics/log_context.h"

#include <algorithm>
#include <chrono>

#include "engine/base/format.h"
#include "engine/platform/settings_store.h"

namespace LogContext {

int NextSequenceId() {
    constexpr int last = 2147483646, mostSinceCopy = 100000;
    int id = std::max(1, settings.GetInt("logsequenceid", 1));
    if (settings.Has(SettingsStore::beganAsCopy)) {
        settings.Delete(SettingsStore::beganAsCopy);
        id = id > last - mostSinceCopy ? 1 : id + mostSinceCopy;
    }
    settings.SetInt("logsequenceid", id >= last ? 1 : id + 1);
    return id;
}

std::string Weekday(int64_t unixMilliseconds) {
    using namespace std::chrono;
    constexpr const char* names[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};
    const unsigned day = weekday(sys_days(floor<days>(milliseconds(unixMilliseconds)))).c_encoding();
    return Format("{0} - {1}", day + 1, names[day]);
}

}  // namespace LogContext
