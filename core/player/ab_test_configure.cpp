/*
 * Turns the stored JSON text into a Config and parses again only when that text has changed.
 * Callers share one static copy by reference, so what they hold changes with the next parse.
 */
#include "core/player/ab_test_configure.h"

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "sdk/foundation/json_decoder.h"

/// In seconds. Nobody can win in less, nor sees a longer clock run out.
static constexpr double shortestTime = 10, longestTime = 3600;

const ABTestConfigure::Config& ABTestConfigure::Config_001() {
    static Config held;
    static std::string parsed;
    std::string text = CF_001;
    if (text.empty() || text == parsed) return held;
    // Remembered before parsing, so a broken text is tried and given up once, not on each call.
    parsed = text;
    auto json = JsonDecoder::DecodeText(text);
    if (!json.IsObject()) return held;
    held = {};
    held.configOffLevel = json["configOffLevel"].Text();
    for (auto& [id, time] : json["configTimeOfLevels"].Entries()) {
        const auto level = ParseNumber<int>(id);
        const double seconds = time.Number();
        if (level && seconds >= shortestTime && seconds <= longestTime)
            held.configTimeOfLevels[*level] = float(seconds);
        else
            LogWarning(Format("\"cf_001\": level {0} gets no time limit of {1} s", id, seconds));
    }
    return held;
}
