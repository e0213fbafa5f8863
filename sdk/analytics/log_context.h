// What the records of both event logs share.
#pragma once

#include <cstdint>
#include <string>

#include "engine/platform/device.h"

namespace LogContext {

constexpr int64_t millisecondsPerDay = 86400000;

/// Counts from 1 per install, and wraps to 1. Settings that began as their copy leave out what may have been used
/// since: a server drops an id that it knows.
int NextSequenceId();
/// Of the UTC date: "1 - Sunday" to "7 - Saturday".
std::string Weekday(int64_t unixMilliseconds);

}  // namespace LogContext
