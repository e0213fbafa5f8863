// Whatever the settings hold of the event log's queue, a new line arrives behind it, whole, and the queue drains.
#include <cstdint>

#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"
#include "sdk/analytics/log_cache.h"
#include "sdk/foundation/json_decoder.h"

using namespace LogInGame;

static void ExpectToDrain(bool areLinesOurs) {
    const std::string newest = R"({"sequenceId":-7})";
    LogCache::Append(newest);
    std::string last;
    for (int batches = 0; LogCache::Size() > 0; ++batches) {
        if (batches > LogCache::capacity / LogCache::batchSize) __builtin_trap();
        const auto batch = LogCache::Oldest();
        for (auto line : Split(batch.body, '\n')) {
            if (line.empty() || (areLinesOurs && !JsonDecoder::DecodeText(line).IsObject())) __builtin_trap();
            last = line;
        }
        LogCache::Confirm(batch.end);
    }
    if (last != newest) __builtin_trap();
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string text(reinterpret_cast<const char*>(data), size);
    for (auto& queue : {text, R"([{"log":{"eventData":{"level":)" + text + R"(},"_ts":)" + text + "}}]",
                        R"([{"log":{"eventName":")" + text + "\"}}]"}) {
        settings.DeleteAll();
        settings.SetText("logs_cache", queue);
        LogCache::CarryOver();
        ExpectToDrain(true);
    }

    auto numbers = ParseNumbers<int>(text);
    numbers.resize(3);
    settings.SetInt("logs_cache_first", numbers[0]);
    settings.SetInt("logs_cache_size", numbers[1]);
    settings.SetText("logs_cache_0", text);
    if (numbers[2] > 0) LogCache::Remove(numbers[2]);
    ExpectToDrain(false);
    return 0;
}
