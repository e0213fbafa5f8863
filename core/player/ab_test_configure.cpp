#include "core/player/ab_test_configure.h"

#include "engine/base/numbers.h"
#include "sdk/foundation/json_decoder.h"

const ABTestConfigure::Config& ABTestConfigure::Config_001() {
    static Config held;
    static std::string parsed;
    std::string text = CF_001;
    if (text.empty() || text == parsed) return held;
    parsed = text;
    auto json = JsonDecoder::DecodeText(text);
    if (!json.IsObject()) return held;
    held = {};
    held.configOffLevel = json["configOffLevel"].Text();
    for (auto& [id, seconds] : json["configTimeOfLevels"].Entries())
        if (auto number = ParseNumber<int>(id); number && seconds.Number() > 0)
            held.configTimeOfLevels[*number] = float(seconds.Number());
    return held;
}
