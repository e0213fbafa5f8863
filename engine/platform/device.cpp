/*
 * Serves time from one of two sources: the machine's clocks, or a counter that moves only when
 * Step adds to it. On the counter, the date is `unixAtStart` plus the time stepped, so both
 * advance together.
 */
#include "engine/platform/device.h"

#include <SDL_cpuinfo.h>

#include <chrono>
#include <ctime>

Device device;

namespace {
double SecondsSinceStart() {
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}
}  // namespace

double Device::Now() const { return stepped ? steppedNow.load() : SecondsSinceStart(); }

int64_t Device::UnixMilliseconds() const {
    if (stepped) return unixAtStart + int64_t(steppedNow * 1000);
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
        .count();
}

DateTime Device::LocalTime() const {
    int64_t now = UnixMilliseconds();
    std::time_t seconds = now / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    return {local.tm_year + 1900, local.tm_mon + 1, local.tm_mday,  local.tm_hour,
            local.tm_min,         local.tm_sec,     int(now % 1000)};
}

void Device::UseSteppedClock(int64_t unixMillisecondsAtStart) {
    stepped = true;
    steppedNow = 0;
    unixAtStart = unixMillisecondsAtStart;
}

void Device::Step(double seconds) { steppedNow += seconds; }
// Solves the sum in UnixMilliseconds for `unixAtStart`: after 5 stepped seconds, setting 100000
// stores 95000, and 95000 + 5000 reads back as 100000.
void Device::SetWallClock(int64_t unixMilliseconds) { unixAtStart = unixMilliseconds - int64_t(steppedNow * 1000); }
int Device::MachineMemory() { return SDL_GetSystemRAM(); }
