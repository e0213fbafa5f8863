/*
 * Changes the case of UTF-8 text with ICU: the text is read into UTF-16, mapped by the rules of
 * the language, and written back.
 */
#include "engine/base/text_case.h"

#include <unicode/locid.h>
#include <unicode/stringoptions.h>
#include <unicode/unistr.h>

namespace {

icu::UnicodeString Read(std::string_view text) {
    return icu::UnicodeString::fromUTF8({text.data(), int32_t(text.size())});
}
icu::Locale LocaleOf(std::string_view language) { return icu::Locale(std::string(language).c_str()); }
std::string Write(const icu::UnicodeString& text) {
    std::string written;
    return text.toUTF8String(written);
}

}  // namespace

std::string UpperCase(std::string_view text, std::string_view language) {
    return Write(Read(text).toUpper(LocaleOf(language)));
}
std::string LowerCase(std::string_view text, std::string_view language) {
    return Write(Read(text).toLower(LocaleOf(language)));
}
std::string CapitalizeFirst(std::string_view text, std::string_view language) {
    // Without the first flag each word would get a capital, without the second the rest would be
    // lowered: "new GAME" becomes "New GAME".
    constexpr uint32_t firstOnly = U_TITLECASE_WHOLE_STRING | U_TITLECASE_NO_LOWERCASE;
    return Write(Read(text).toTitle(nullptr, LocaleOf(language), firstOnly));
}
