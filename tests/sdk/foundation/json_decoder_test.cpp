/*
 * Pins down what the decoder accepts and what it refuses. Text becomes a tree of JsonValue, read
 * by key or index, with a fallback for whatever is missing or of another type. The decoder is
 * lenient with commas, numbers and trailing text, but a structural error makes the whole result
 * null and leaves a message with its line.
 */
#include "sdk/foundation/json_decoder.h"

#include <gtest/gtest.h>

TEST(JsonDecoder, ReadsValuesByKeyAndIndex) {
    auto ads = JsonDecoder::DecodeText(R"({"default": {"levels": [3, 7.5, -1.5e3], "on": true, "note": null}})");
    auto& rule = ads["default"];
    EXPECT_EQ(rule["levels"][0].Int(), 3);
    EXPECT_EQ(rule["levels"][1].Number(), 7.5);
    EXPECT_EQ(rule["levels"][2].Number(), -1500);
    EXPECT_TRUE(rule["on"].Bool());
    EXPECT_TRUE(rule["note"].IsNull());
    // A missing key gives an empty value that can be asked further, so a long path needs no checks
    // and ends in the fallback. A value of the wrong type does the same: true isn't read as a
    // number.
    EXPECT_EQ(rule["missing"]["deeper"][4].Text("none"), "none");
    EXPECT_EQ(rule["on"].Int(8), 8);
}

// The repeated "z" keeps its first place but takes its last value, which leaves two entries.
TEST(JsonDecoder, KeepsTheOrderOfTheTextAndTheLastOfARepeatedKey) {
    auto value = JsonDecoder::DecodeText(R"({"z": 1, "a": 2, "z": 3})");
    ASSERT_EQ(value.Entries().size(), 2u);
    EXPECT_EQ(value.Entries()[0].first, "z");
    EXPECT_EQ(value["z"].Int(), 3);
}

TEST(JsonDecoder, ForgivesCommasNumbersAndWhatFollows) {
    // Adds up array items and object entries alike, so one helper serves both kinds.
    auto sum = [](std::string_view text) {
        auto value = JsonDecoder::DecodeText(text);
        double total = 0;
        for (auto& item : value.Items()) total += item.Number();
        for (auto& [key, item] : value.Entries()) total += item.Number();
        return total;
    };
    EXPECT_EQ(sum("[1,,2,]"), 3);
    EXPECT_EQ(sum("[,1 2 3]"), 6);
    EXPECT_EQ(sum(R"({"a": 1 "b": 2,,})"), 3);
    EXPECT_EQ(sum("[4] and then {"), 4);
    // A malformed number and one too large for a double both count as 0 without spoiling the
    // array, so 5 remains. As an int, 9e99 is held to the largest value instead.
    EXPECT_EQ(sum("[1.2.3, 5, 1e999]"), 5);
    EXPECT_EQ(JsonDecoder::DecodeText("9e99").Int(), 2147483647);
}

TEST(JsonDecoder, ReadsEscapesAsUtf8) {
    auto read = [](std::string_view text) { return JsonDecoder::DecodeText(text).Text("(no text)"); };
    EXPECT_EQ(read(R"("a\"\\\/\n\tb")"), "a\"\\/\n\tb");
    // An unknown escape is dropped together with its character. In the next case that character
    // has two bytes in UTF-8, and both must go.
    EXPECT_EQ(read(R"("\qx")"), "x");
    EXPECT_EQ(read(R"("\éx")"), "x");
    EXPECT_EQ(read(R"("\u0041\u00e9\u20AC\uD83D\uDE00")"), "Aé€😀");
    EXPECT_EQ(read(R"("\uD83D!\uDE00")"), "\uFFFD!\uFFFD") << "half a pair";
    EXPECT_EQ(read(R"("\uD83D\u0041")"), "\uFFFDA");
    EXPECT_EQ(read('"' + std::string(10000, 'x') + '"'), std::string(10000, 'x'));
}

TEST(JsonDecoder, GivesNothingForWhatIsNoJson) {
    struct Case {
        std::string text, error;
    };
    // Lines count from 1 and a line break raises the count. The million brackets must end in an
    // error of their own instead of exhausting the stack.
    for (auto& [text, error] : {
             Case{"tru", "Error: 'Unable to parse value' at line 1"},
             Case{"[1,\n tru]", "Error: 'Invalid token' at line 2"},
             Case{"{\"a\" 1}", "Error: 'Invalid token; expected ':'' at line 1"},
             Case{"{\"a\": [1, {\"b\": \"open}]}", "Error: 'Lexical error ocurred' at line 1"},
             Case{"\"\\u12", "Error: 'Lexical error ocurred' at line 1"},
             Case{"{1: 2}", "Error: 'Invalid token' at line 1"},
             Case{"", "Error: 'Unable to parse value' at line 1"},
             Case{std::string(1000000, '['), "Error: 'Nested too deeply' at line 1"},
         }) {
        JsonDecoder decoder;
        EXPECT_TRUE(decoder.Decode(text).IsNull()) << text.substr(0, 50);
        EXPECT_EQ(decoder.errorMessage, error);
    }
}
