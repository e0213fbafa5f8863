#include "engine/platform/system.h"

#include <SDL.h>
#include <malloc.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "engine/base/files.h"
#include "engine/base/numbers.h"

namespace System {

Locale UserLocale() {
    std::unique_ptr<SDL_Locale, decltype(&SDL_free)> preferred(SDL_GetPreferredLocales(), SDL_free);
    if (!preferred || !preferred->language) return {};
    return {preferred->language, preferred->country ? preferred->country : ""};
}

int FreeMemoryMegabytes() { return int(int64_t(sysconf(_SC_AVPHYS_PAGES)) * sysconf(_SC_PAGESIZE) >> 20); }

HeapUse Heap() {
    const auto heap = mallinfo2();
    return {int64_t(heap.uordblks + heap.hblkhd), int64_t(heap.arena + heap.hblkhd)};
}

size_t AllocationBytes(const void* block) { return malloc_usable_size(const_cast<void*>(block)); }

std::optional<float> BatteryTemperature() {
    const auto tenths = ParseNumber<int>(Files::Read("/sys/class/power_supply/BAT0/temp").value_or(""));
    return tenths ? std::optional(float(*tenths) / 10) : std::nullopt;
}

bool OpenWithDesktop(const std::string& address) {
    std::string program = "xdg-open", argument = address;
    char* const arguments[] = {program.data(), argument.data(), nullptr};
    pid_t child = 0;
    if (posix_spawnp(&child, program.c_str(), nullptr, nullptr, arguments, environ) != 0) return false;
    std::thread([child] { waitpid(child, nullptr, 0); }).detach();  // it may last as long as the browser
    return true;
}

}  // namespace System
