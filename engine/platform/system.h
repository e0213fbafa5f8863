// What the operating system knows and does, for the SDK and its stand-ins.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "engine/base/event.h"

namespace System {

/// Raised when the system warns that memory is short.
inline Event<> OnLowMemory;

struct Locale {
    std::string language, country;  // such as "vi" and "VN"; each may be empty
};
Locale UserLocale();

int FreeMemoryMegabytes();
/// Of this process's heap, in bytes.
struct HeapUse {
    int64_t allocated, reserved;
};
HeapUse Heap();
/// The size of a block that `new` returned.
size_t AllocationBytes(const void* block);
/// In degrees Celsius; nullopt without a battery that reports it.
std::optional<float> BatteryTemperature();

/// Hands an address to the desktop's opener, as one argument and without a shell. The caller checks its scheme.
bool OpenWithDesktop(const std::string& address);

/// Makes the call in a copy of this process, which ends with it: nothing that it does is felt here. Returns what the
/// call has returned, or nullopt when the copy broke down. Workers stay behind, so it suits a few seconds of play.
/// With `lastWords`, nothing is seen of what the copy writes to the standard error: it stands there after a breakdown.
std::optional<std::string> InCopy(const std::function<std::string()>& call, std::string* lastWords = nullptr);

}  // namespace System
