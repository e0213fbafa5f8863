#pragma once

#include <string_view>

namespace AdsFbEcpmDF {
/// What a thousand of Facebook's full-screen natives earn in a country, in US dollars. The code may be in any case.
float getDefault(std::string_view countryCode);
}  // namespace AdsFbEcpmDF
