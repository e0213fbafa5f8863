// Times every gap and timeout of the ads within a run. It is not the date, which a player may set back.
#pragma once

#include <cstdint>

#include "engine/platform/device.h"

namespace AdClock {

/// In ms. It starts decades above 0, so that a time of 0 is long past.
inline int64_t Now() { return 1'500'000'000'000 + int64_t(device.Now() * 1000); }

}  // namespace AdClock
