/*
 * Turns a country code into a language code and a language code into a country code, each by a
 * linear search through its own fixed table. Both compare in lower case, so callers may pass
 * either case. The fallbacks differ: an unknown country gives "default", while an unlisted
 * language comes back as its own code in lower case.
 */
#include "sdk/foundation/device/country_code_util.h"

#include <utility>

#include "engine/base/format.h"
#include "engine/base/log.h"

namespace CountryCodeUtil {
namespace {

using Row = std::pair<std::string_view, std::string_view>;

// Each country stands once.
constexpr Row countriesOfLanguages[] = {
    {"af", "ZA"},
    {"ar", "AE BH DZ EG IQ JO KW LB LY MA OM QA SA SY TN YE"},
    {"az", "AZ"},
    {"be", "BY"},
    {"bg", "BG"},
    {"bs", "BA"},
    {"cs", "CZ"},
    {"cy", "GB"},
    {"da", "DK"},
    {"de", "AT CH DE LI LU"},
    {"dv", "MV"},
    {"el", "GR"},
    {"en", "AU BZ CA CB IE JM NZ PH TT US ZW"},
    {"es", "AR BO CL CO CR DO EC ES GT HN MX NI PA PE PR PY SV UY VE"},
    {"et", "EE"},
    {"fa", "IR"},
    {"fi", "FI"},
    {"fo", "FO"},
    {"fr", "BE FR MC"},
    {"he", "IL"},
    {"hi", "IN"},
    {"hr", "HR"},
    {"hu", "HU"},
    {"hy", "AM"},
    {"id", "ID"},
    {"is", "IS"},
    {"it", "IT"},
    {"ja", "JP"},
    {"ka", "GE"},
    {"kk", "KZ"},
    {"ko", "KR"},
    {"ky", "KG"},
    {"lt", "LT"},
    {"lv", "LV"},
    {"mk", "MK"},
    {"mn", "MN"},
    {"ms", "BN MY"},
    {"mt", "MT"},
    {"nb", "NO"},
    {"nl", "NL"},
    {"pl", "PL"},
    {"pt", "BR PT"},
    {"ro", "RO"},
    {"ru", "RU"},
    {"se", "SE"},
    {"sk", "SK"},
    {"sl", "SI"},
    {"sq", "AL"},
    {"sr", "SP"},
    {"sw", "KE"},
    {"th", "TH"},
    {"tr", "TR"},
    {"uk", "UA"},
    {"ur", "PK"},
    {"uz", "UZ"},
    {"vi", "VN"},
    {"zh", "CN HK MO SG TW"},
};

// The keys must be in lower case, because they are compared with a lowered code: "zh-Hans" matches
// "zh-hans".
constexpr Row countryOfLanguage[] = {
    {"sq", "al"}, {"ar", "ae"}, {"fa", "af"}, {"ps", "af"}, {"vi", "vn"}, {"hy", "am"}, {"ca", "ad"}, {"zh-hans", "cn"},
};

std::string Lower(std::string_view code) {
    std::string lower(code);
    // Only A to Z change, whatever the locale; digits and hyphens stay.
    for (char& c : lower) c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
    return lower;
}

}  // namespace

std::string getLanguageCodeFromCountryCode(std::string_view countryCode) {
    std::string country = Lower(countryCode);
    for (auto [language, countries] : countriesOfLanguages) {
        // The length test matters because an empty text or a single letter would be found inside a
        // longer list. The spaces keep two letters from matching across neighbours: "ch" is found
        // in "AT CH DE LI LU" and gives "de".
        if (country.size() != 2 || Lower(countries).find(country) == std::string::npos) continue;
        LogDebug(Format("mysdk: getLanguageCodeFromCountryCode countryCode={0}, re={1}", countryCode, language));
        return std::string(language);
    }
    return "default";
}

std::string convertToCountryCode(std::string_view languageCode) {
    std::string code = Lower(languageCode);
    for (auto [language, country] : countryOfLanguage)
        if (language == code) return std::string(country);
    // "FR" is not in the table and comes back as "fr".
    return code;
}

}  // namespace CountryCodeUtil
