// Which language a country most likely reads.
#pragma once

#include <string>
#include <string_view>

namespace CountryCodeUtil {

/// "vi" for "VN" or "vn"; "default" for an unknown country.
std::string getLanguageCodeFromCountryCode(std::string_view countryCode);
/// The other way, for languages that are not called like their country: "vn" for "vi".
std::string convertToCountryCode(std::string_view languageCode);

}  // namespace CountryCodeUtil
