// Lists in the settings and patterns in the text tables may come from outside: what does not parse is left out.
#include <cstddef>
#include <cstdint>

#include "engine/format.h"
#include "engine/numbers.h"
#include "engine/text_case.h"
#include "sdk/analytics/event_file.h"
#include "sdk/foundation/country_code_util.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    std::string_view text(reinterpret_cast<const char*>(data), size);
    for (float number : ParseNumbers<float>(text))
        if (ParseNumber<float>(NumberText(number)) != number) __builtin_trap();
    for (auto group : Split(text, '|')) ParseNumbers<int>(group, ';');
    EventFile::isMatchRules(12, text);
    CountryCodeUtil::getLanguageCodeFromCountryCode(text);
    Format(text, 12, -0.5, "three");
    for (auto language : {"en", "tr"}) CapitalizeFirst(LowerCase(text, language), language);
    return 0;
}
