/*
 * Gathers the machine's description from uname, /sys and /etc once per process, and fills id
 * patterns with random digits.
 */
#include "engine/platform/machine.h"

#include <sys/utsname.h>

#include <random>
#include <thread>

#include "engine/base/files.h"
#include "engine/base/numbers.h"

// A file that cannot be read gives the same empty text as an empty one.
static std::string SystemValue(const char* path) { return std::string(Trimmed(Files::Read(path).value_or(""))); }

static Machine ReadMachine() {
    utsname system{};
    uname(&system);
    const std::string product = SystemValue("/sys/devices/virtual/dmi/id/product_name");
    // The kernel tells kHz: 3600000 becomes 3600 MHz, and a missing or unreadable value 0.
    const auto kilohertz = ParseNumber<int>(SystemValue("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq"));
    return {.platform = system.sysname,
            .model = product.empty() ? "PC" : product,
            .name = system.nodename,
            .processorType = system.machine,
            .id = SystemValue("/etc/machine-id"),
            .processorCount = int(std::thread::hardware_concurrency()),
            .processorMegahertz = kilohertz.value_or(0) / 1000};
}

const Machine& Machine::This() {
    // Later changes, such as a new host name, are not seen.
    static const Machine machine = ReadMachine();
    return machine;
}

std::string UniqueId(std::string pattern) {
    std::random_device random;
    // Only a small x is replaced: "x-X" may become "a-X".
    for (char& letter : pattern)
        if (letter == 'x') letter = "0123456789abcdef"[random() % 16];
    return pattern;
}
