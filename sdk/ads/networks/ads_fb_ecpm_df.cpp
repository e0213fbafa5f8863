/*
 * Gives the earnings estimate of a country from a fixed table, by walking it from the start until
 * a code matches.
 */
#include "sdk/ads/networks/ads_fb_ecpm_df.h"

#include <algorithm>
#include <cctype>

namespace {
struct CountryEcpm {
    std::string_view country;
    float ecpm;
};
// Codes must be in lower case here, since only the caller's code is converted. An entry of 0.00 is
// a real answer: "sy" gives 0 and not the fallback.
constexpr CountryEcpm ecpms[] = {
    {"in", 0.81f},  {"id", 1.28f},  {"mx", 5.04f},  {"tr", 3.81f},  {"br", 4.53f},  {"iq", 0.82f},  {"us", 29.91f},
    {"ar", 3.73f},  {"th", 4.21f},  {"ph", 2.19f},  {"dz", 0.75f},  {"bd", 0.63f},  {"pk", 0.83f},  {"co", 2.71f},
    {"pe", 3.14f},  {"cl", 5.97f},  {"eg", 0.76f},  {"kz", 4.12f},  {"ps", 3.19f},  {"my", 4.11f},  {"sa", 5.48f},
    {"ve", 1.06f},  {"uz", 2.55f},  {"gt", 2.07f},  {"ro", 15.81f}, {"ua", 4.20f},  {"pl", 11.65f}, {"vn", 2.26f},
    {"ec", 2.12f},  {"az", 3.22f},  {"za", 6.01f},  {"it", 11.92f}, {"sy", 0.00f},  {"la", 0.71f},  {"jo", 1.59f},
    {"lb", 1.35f},  {"tn", 1.00f},  {"kh", 1.29f},  {"es", 12.92f}, {"do", 2.11f},  {"ma", 0.88f},  {"ge", 7.27f},
    {"hn", 1.77f},  {"il", 11.87f}, {"fr", 18.72f}, {"gr", 18.10f}, {"de", 45.24f}, {"by", 4.51f},  {"bo", 1.34f},
    {"cr", 5.17f},  {"mm", 2.27f},  {"rs", 5.32f},  {"hu", 19.63f}, {"sk", 24.41f}, {"ir", 0.00f},  {"cz", 28.72f},
    {"py", 2.44f},  {"ni", 1.49f},  {"sv", 2.49f},  {"pt", 14.79f}, {"pa", 5.08f},  {"bg", 13.83f}, {"om", 6.35f},
    {"uy", 5.66f},  {"ae", 8.52f},  {"ly", 0.71f},  {"am", 9.21f},  {"ke", 1.30f},  {"be", 39.29f}, {"ba", 5.62f},
    {"jp", 9.70f},  {"gb", 32.96f}, {"mn", 1.07f},  {"kr", 24.32f}, {"hr", 23.42f}, {"md", 6.77f},  {"tw", 11.22f},
    {"nl", 28.75f}, {"kg", 3.10f},  {"al", 8.87f},  {"ca", 31.94f}, {"lt", 23.81f}, {"lk", 1.41f},  {"hk", 21.39f},
    {"at", 28.03f}, {"kw", 6.74f},  {"au", 35.52f}, {"nz", 24.27f}, {"jm", 4.26f},  {"xk", 4.79f},  {"lv", 32.32f},
    {"mk", 5.81f},  {"qa", 5.42f},  {"sr", 2.56f},  {"si", 30.39f}, {"et", 0.93f},  {"cy", 27.26f}, {"pf", 6.93f},
    {"ru", 0.00f},  {"se", 35.73f}, {"tt", 4.37f},  {"re", 8.43f},  {"bh", 9.45f},  {"ie", 28.88f}, {"me", 8.05f},
    {"fi", 54.34f}, {"ch", 52.45f}, {"pr", 13.03f}, {"ng", 2.16f},  {"ga", 1.18f},  {"no", 61.94f}, {"dk", 54.08f},
    {"af", 0.65f},  {"mu", 5.01f},  {"ci", 0.95f},  {"gf", 0.81f},  {"cn", 0.81f},  {"bz", 2.60f},  {"bf", 0.75f},
    {"sg", 16.22f},
};
}  // namespace

// The whole code has to match: "US" gives 29.91, while "usa" and an empty code give the fallback
// of 0.8.
float AdsFbEcpmDF::getDefault(std::string_view countryCode) {
    // The parameter is unsigned because std::tolower is undefined for negative values other than
    // EOF, which a plain char can hold.
    const auto lower = [](unsigned char letter) { return char(std::tolower(letter)); };
    // The lowering is the projection of the second range, so it applies to countryCode alone and
    // makes no copy of it.
    for (auto& entry : ecpms)
        if (std::ranges::equal(entry.country, countryCode, {}, {}, lower)) return entry.ecpm;
    return 0.8f;
}
