// Whatever the settings hold of the event log's queue, a new line joins it, and a restart finds the same lines again.
#include <cstdint>

#include "engine/base/numbers.h"
#include "engine/platform/device.h"
#include "engine/platform/settings_store.h"
#include "sdk/analytics/log_cache.h"

using namespace LogInGame;

static void ExpectToHold() {
    LogCache cache;
    const size_t before = cache.WaitingCount();
    cache.Append(R"({"sequenceId":-7})");
    const size_t after = cache.WaitingCount();
    // A queue with room grows by one. A full one first gives up a tenth of its capacity: if that
    // were 1000, then 1000 waiting lines would become 901.
    if (after != before + 1 && after != before - LogCache::capacity / 10 + 1) __builtin_trap();
    // A new cache knows just what the settings hold, so equal counts show that the line was
    // stored.
    if (LogCache().WaitingCount() != after) __builtin_trap();
    cache.Remove(-7);
    if (LogCache().WaitingCount() != after - 1) __builtin_trap();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    device.UseSteppedClock(1798286400000);
    const std::string text(reinterpret_cast<const char*>(data), size);
    // The same text serves as the whole queue, as bare values inside a sound line, and as the name
    // of an event.
    for (auto& queue : {text, R"([{"log":{"eventData":{"level":)" + text + R"(},"_ts":)" + text + "}}]",
                        R"([{"log":{"eventName":")" + text + "\"}}]"}) {
        settings.DeleteAll();
        settings.SetText("logs_cache", queue);
        ExpectToHold();
    }

    auto numbers = ParseNumbers<int>(text);
    // Missing numbers become zero and surplus ones are cut, so both places can be read.
    numbers.resize(2);
    settings.SetInt("logs_cache_first", numbers[0]);
    settings.SetInt("logs_cache_size", numbers[1]);
    settings.SetText("logs_cache_0", text);
    ExpectToHold();
    return 0;
}
