/*
 * Runs Format and the case functions through tables of input and expected text. Format fills
 * numbered places, optionally by a number form after the colon, and leaves alone what it cannot
 * read as a place. The case functions take the language along with the text, because the same
 * letter may change differently.
 */
#include "engine/base/format.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/base/text_case.h"

TEST(Format, FillsPlaces) {
    EXPECT_EQ(Format("{0} ({1}/{2})", "Stars", 3, 7), "Stars (3/7)");
    EXPECT_EQ(Format("x{0}", 5u), "x5");
    EXPECT_EQ(Format("{1} {0} {1}", "a", std::string("b")), "b a b");
    // A float is written with the digits it needs as a float; widened to double first, 0.1f would
    // show as 0.10000000149.
    EXPECT_EQ(Format("{0} {1}", 0.1f, -2.5), "0.1 -2.5");
    // What has been filled in is not searched for places again.
    EXPECT_EQ(Format("{0}", "{0}{1}"), "{0}{1}");
}

TEST(Format, WritesNumbersInTheFormOfTheirPlace) {
    // Halves are rounded by their decimal digits: 2.675 gives 2.68 although the double lies
    // slightly below it. A carry may add a digit or a group, as 999.5 becomes 1,000, and a value
    // rounded to zero loses its minus.
    const struct {
        const char* form;
        double value;
        const char* text;
    } cases[] = {
        {"{0:000}", 7, "007"},         {"{0:000}", 1234, "1234"},
        {"{0:0000}", -7, "-0007"},     {"{0:N0}", 1234567, "1,234,567"},
        {"{0:N0}", 999.5, "1,000"},    {"{0:N0}", -100, "-100"},
        {"{0:0.00}", 3.14159, "3.14"}, {"{0:0.00}", 2.675, "2.68"},
        {"{0:0.00}", 9.999, "10.00"},  {"{0:0.00}", -0.001, "0.00"},
        {"{0:0.}", 59.5, "60"},        {"{0:F1}", 36.64, "36.6"},
        {"{0:F2}", 12, "12.00"},       {"{0:d2}", 5, "05"},
        {"{0:00}", 0, "00"},           {"{0:0.00%}", 0.12345, "12.35%"},
        {"{0:0%}", 1, "100%"},         {"{0:0.00%}", 0.001, "0.10%"},
        {"{0:0.000}", 1e-7, "0.000"},
    };
    for (auto& [form, value, text] : cases) EXPECT_EQ(Format(form, value), text) << form << " " << value;
    // The smallest int64 has no positive counterpart in its type, so its digits cannot be had by
    // simply negating it.
    EXPECT_EQ(Format("{0:N0}", std::numeric_limits<int64_t>::min()), "-9,223,372,036,854,775,808");
}

TEST(Format, LeavesWhatIsNoPlaceAsItStands) {
    // Only one value is passed, so {1} has nothing to stand for and stays as well.
    for (const char* text : {"{", "}", "{}", "{1}", "{-1}", "{ 0}", "{0", "{x}", "{0:q}", "{0:N999}",
                             "{99999999999999999999}", "%s %n %d", "{0:0x}"})
        EXPECT_EQ(Format(text, 5), text);
    EXPECT_EQ(Format("{{0}}", 5), "{5}");
    EXPECT_EQ(Format("{a {0}", 5), "{a 5");
}

TEST(TextCase, FollowsTheLanguage) {
    // Turkish pairs i with İ and ı with I. The ß becomes two letters, so a result can be longer
    // than its text. CapitalizeFirst passes over opening punctuation but stops at a digit, and
    // leaves the letters after the first as they are.
    const struct {
        std::string (*change)(std::string_view, std::string_view);
        const char *language, *text, *changed;
    } cases[] = {
        {UpperCase, "en", "exit", "EXIT"},
        {UpperCase, "tr", "ısı izin", "ISI İZİN"},
        {LowerCase, "tr", "ISI İZİN", "ısı izin"},
        {UpperCase, "vi", "đường phố ướt", "ĐƯỜNG PHỐ ƯỚT"},
        {UpperCase, "de", "straße", "STRASSE"},
        {CapitalizeFirst, "vi", "ấm áp", "Ấm áp"},
        {CapitalizeFirst, "tr", "istanbul", "İstanbul"},
        {CapitalizeFirst, "en", "hELLO wORLD", "HELLO wORLD"},
        {CapitalizeFirst, "es", "¿qué pasa?", "¿Qué pasa?"},
        {CapitalizeFirst, "en", "3 apples", "3 apples"},
        {CapitalizeFirst, "ru", "привет", "Привет"},
        {CapitalizeFirst, "th", "สวัสดี", "สวัสดี"},
        {CapitalizeFirst, "en", "", ""},
    };
    for (auto& [change, language, text, changed] : cases) EXPECT_EQ(change(text, language), changed);
}
