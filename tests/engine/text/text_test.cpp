/*
 * Lays out short texts in many languages and compares the resulting lines, glyphs, pictures and
 * sizes with fixed expectations. LayOutText, or FitText where a box sets the limit, turns UTF-8
 * text and a TextStyle into a TextLayout; InkOf then measures that layout and DrawText paints it
 * into a Bitmap. The helpers bring a layout into a form that can be compared: its lines as
 * strings, or its letters sorted by where they stand. The last test draws all the sample sentences
 * into one picture and saves it.
 */
#include "engine/text/text.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// "Help her get ready! It starts to rain at 7:30 (3/7)." as each language writes it.
const struct {
    // The language goes into the style as well as into failure messages. The picture at the end
    // has three columns and rounds its rows down, so the number of sentences must stay a multiple
    // of three: 15 give 5 rows, while a 16th would be drawn below the picture's edge.
    const char *language, *text;
} sentences[] = {
    {"en", "Help her get ready! It starts to rain at 7:30 (3/7)."},
    {"vi", "Hãy giúp cô ấy chuẩn bị! Trời sẽ đổ mưa lúc 7:30 (3/7). Ướt hết mất!"},
    {"id", "Bantu dia bersiap-siap! Hujan akan turun pukul 7.30 (3/7)."},
    {"hi", "उसे तैयार होने में मदद करो! बारिश 7:30 बजे शुरू होगी (3/7)। क्या छाता ढूँढ़ सकते हो?"},
    {"fil", "Tulungan siyang maghanda! Uulan nang alas-7:30 (3/7). Nasaan ang piña?"},
    {"ru", "Помоги ей собраться! Дождь начнётся в 7:30 (3/7). Съешь ещё щи."},
    {"th", "ช่วยเธอเตรียมตัวให้พร้อม! ฝนจะเริ่มตกตอน 7:30 น. (3/7) ที่นี่มีผู้ใหญ่ น้ำ และปู่"},
    {"es", "¡Ayúdala a prepararse! Empezará a llover a las 7:30 (3/7). ¿Y el niño?"},
    {"pt", "Ajude-a a se preparar! Vai começar a chover às 7:30 (3/7). Atenção, coração!"},
    {"tr", "Hazırlanmasına yardım et! Yağmur 7:30'da başlıyor (3/7). İyi şanslar, ığ!"},
    {"ja", "彼女の準備を手伝ってあげよう！「7時30分」に雨が降り始めるよ…（3/7）パーティーへ！"},
    {"ko", "그녀가 준비하도록 도와주세요! 7시 30분에 비가 오기 시작해요 (3/7). 괜찮아요?"},
    {"ar", "ساعدها على الاستعداد! سيبدأ المطر الساعة 7:30 (3/7). هل معك مظلة؟ لا، السلام عليكم."},
    {"fr", "Aide-la à se préparer ! Il va pleuvoir à 7 h 30 (3/7). Où est l’œuf ? Ça, là !"},
    {"de", "Hilf ihr, sich fertig zu machen! Um 7:30 Uhr regnet es (3/7). Größe, Öl, Übermut!"},
};

std::vector<std::string> LinesOf(const TextLayout& layout) {
    std::vector<std::string> lines;
    for (auto& line : layout.lines) lines.push_back(line.text);
    return lines;
}

// The letters from left to right, for texts whose letters have one shape each.
std::u32string AsSeen(const std::u32string& text, const TextLayout& layout) {
    // Sorts a copy, so the layout keeps its own order. Each glyph's letter is an index into the
    // text by code point, which fits here only because these texts hold no tags.
    auto glyphs = layout.glyphs;
    std::sort(glyphs.begin(), glyphs.end(), [](auto& a, auto& b) { return a.place.x < b.place.x; });
    std::u32string seen;
    for (auto& glyph : glyphs) seen += text[glyph.letter];
    return seen;
}

// Writes one or two bytes per letter, which covers code points below 0x800 and so the Latin and
// Arabic used here. For example U+062F becomes 0xC0 | 0x18 = 0xD8 and 0x80 | 0x2F = 0xAF. Letters
// from 0x800 on would need a third byte.
std::string Utf8(const std::u32string& text) {
    std::string bytes;
    for (char32_t c : text)
        if (c < 0x80)
            bytes += char(c);
        else
            bytes += {char(0xC0 | c >> 6), char(0x80 | (c & 0x3F))};
    return bytes;
}

}  // namespace

TEST(Text, BreaksLinesWhereReadersExpectIt) {
    // The cases pin down that spaces at a break vanish, an empty line stays a line, and a word is
    // split only when it is wider than a line by itself. French keeps its space and question mark
    // with the word before, and a short Russian preposition moves down to the word it belongs to.
    const struct {
        const char* language;
        float width;  // in letters' sizes
        const char* text;
        std::vector<std::string> lines;
    } cases[] = {
        {"en", 6, "Get her  ready\n\nnow", {"Get her", "ready", "", "now"}},
        {"en", 4, "a unbelievably", {"a", "unbelie", "vably"}},
        {"fr", 5, "Où est ? Là !", {"Où est ?", "Là !"}},
        {"ru", 4.5f, "Пойди к нему", {"Пойди", "к нему"}},
        {"ja", 6, "彼女の準備を手伝ってあげよう！", {"彼女の準備を", "手伝ってあげ", "よう！"}},
        {"ja", 8, "「カギ」を使ってください。", {"「カギ」を", "使ってください。"}},
        {"ko", 5, "우산을 찾아 주세요", {"우산을 찾아", "주세요"}},
        {"zh", 4, "请帮她找到雨伞。", {"请帮她找", "到雨伞。"}},
        {"th", 5, "ช่วยเธอเตรียมตัว", {"ช่วยเธอ", "เตรียมตัว"}},
        {"th", 9, "ใจดีและขี้ลืม\nหัวใจ", {"ใจดีและขี้ลืม", "หัวใจ"}},
        {"hi", 3, "छाता ढूँढ़ो", {"छाता", "ढूँढ़ो"}},
    };
    for (auto& [language, width, text, lines] : cases) {
        // Widths count letter sizes, so 6 becomes 6 * 20 = 120 pixels.
        const TextStyle style{.size = 20, .align = TextAlign::Start, .language = language};
        EXPECT_EQ(LinesOf(LayOutText(text, style, width * 20)), lines) << language;
    }
}

TEST(Text, MakesCenteredLinesAboutEquallyLong) {
    const char* text = "She wants to go out in the rain now";
    TextStyle style{.size = 20, .align = TextAlign::Start};
    // The same text and width twice, with only the alignment changed: Start fills the first line
    // as far as it goes and leaves "now" alone, while Center moves the break to even out both
    // lines.
    const auto filled = LayOutText(text, style, 320);
    style.align = TextAlign::Center;
    const auto even = LayOutText(text, style, 320);
    EXPECT_EQ(LinesOf(filled), (std::vector<std::string>{"She wants to go out in the rain", "now"}));
    EXPECT_EQ(LinesOf(even), (std::vector<std::string>{"She wants to go", "out in the rain now"}));
    EXPECT_NEAR(even.lines[1].place.Center().x, even.size.x / 2, 0.01f);

    style.language = "ru";  // not at the cost of a word
    // A break at the hyphen would give 8 and 9 letters, more even than the 10 and 6 expected here,
    // but it would tear the word apart.
    EXPECT_EQ(LinesOf(LayOutText("Наконец-то тепло!", style, 160)), (std::vector<std::string>{"Наконец-то", "тепло!"}));
}

TEST(Text, KeepsThaiPhrasesWholeInCenteredLines) {
    const auto linesOf = [](const char* text, float width) {
        return LinesOf(LayOutText(text, {.size = 20, .language = "th"}, width * 20));
    };
    using Texts = std::vector<std::string>;
    EXPECT_EQ(linesOf("ระวัง! นั่นไม่ใช่เถาวัลย์", 8), (Texts{"ระวัง!", "นั่นไม่ใช่เถาวัลย์"}));
    // The repeat mark ๆ follows a space but belongs to the word before it, so that space must not
    // become the break.
    EXPECT_EQ(linesOf("สะอึกแบบอุ่น ๆ เยี่ยมเลย", 7), (Texts{"สะอึกแบบอุ่น ๆ", "เยี่ยมเลย"}));
}

TEST(Text, OrdersArabicFromTheRight) {
    const struct {
        const char* language;
        // Both are in memory order: text as it is typed, seen as the letters stand from left to
        // right. Brackets in seen are the text's own letters, so the closing one comes first from
        // the left in a passage that runs from the right.
        std::u32string text, seen;
    } cases[] = {
        {"ar", U"دار 12", U"12 راد"},
        {"ar", U"(دار) ok 7:30!", U"!ok 7:30 )راد("},
        {"en", U"ok دار 12 ok", U"ok 12 راد ok"},
        {"ar", U"ok!", U"ok!"},
        {"ar", U"+1", U"+1"},
    };
    for (auto& [language, text, seen] : cases)
        EXPECT_EQ(Utf8(AsSeen(text, LayOutText(Utf8(text), {.language = language}))), Utf8(seen));
    // Digits have no direction of their own, so the language decides. Latin letters do have one,
    // which is why "ok!" above keeps its order even in Arabic.
    EXPECT_TRUE(LayOutText("12", {.language = "ar"}).startsRight);
}

TEST(Text, KeepsLettersJoinedAcrossColours) {
    for (auto [plain, coloured] :
         {std::pair{"مظلة", "مظ<color=#FF0000>لة</color>"}, {"क्षत्रिय", "क्ष<color=#FF0000>त्रिय</color>"}}) {
        // A colour tag inside a word must not cut it into separately shaped pieces. If it did, the
        // letters at the seam would take their unjoined forms and the glyph numbers or places
        // would differ.
        const auto one = LayOutText(plain, {}), two = LayOutText(coloured, {});
        ASSERT_EQ(one.glyphs.size(), two.glyphs.size());
        int red = 0;
        for (size_t i = 0; i < one.glyphs.size(); ++i) {
            EXPECT_EQ(one.glyphs[i].number, two.glyphs[i].number);
            EXPECT_EQ(one.glyphs[i].place, two.glyphs[i].place);
            red += two.glyphs[i].color == Color{1, 0, 0, 1};
        }
        // Some but not all glyphs are red, so the colour really begins within the word.
        EXPECT_GT(red, 0);
        EXPECT_LT(red, int(two.glyphs.size()));
    }
}

TEST(Text, FindsEveryLetterSomewhereAndKeepsOneBaseline) {
    for (const char* language : {"en", "th", "ar", "hi", "ja", "ko", "default"})
        for (bool bold : {true, false}) {
            const auto layout =
                LayOutText("กข (3/7) [x] دار कम 雨 비 ₫ ★ ✓ ♥ → €", {.bold = bold, .language = language});
            // Number 0 is a font's glyph for a missing letter. The text has no line break and no
            // width is given, so one baseline means the same y for all, whatever script a glyph
            // belongs to.
            for (auto& glyph : layout.glyphs) {
                EXPECT_NE(glyph.number, 0u) << language;
                EXPECT_EQ(glyph.place.y, layout.glyphs[0].place.y);
            }
        }
}

TEST(Text, ShrinksToFitItsBox) {
    const TextStyle style{.size = 60};
    const Vector2 box{300, 100};
    for (const char* text :
         {"Unbelievably", "Get her ready for the rain before it starts", "雨の日のお出かけの準備をしよう！"}) {
        // The last argument is the smallest size allowed.
        const auto layout = FitText(text, style, box, 10);
        EXPECT_LT(layout.fontSize, 60);
        EXPECT_GT(layout.fontSize, 20);
        EXPECT_LE(layout.size.x, box.x);
        EXPECT_LE(layout.size.y, box.y);
    }
    // A single word is made smaller until it fits on one line rather than being split over two.
    EXPECT_EQ(FitText("Unbelievably", style, box, 10).lines.size(), 1u);
    // Text that already fits keeps the style's size and isn't enlarged to fill the box.
    EXPECT_EQ(FitText("Hi", style, box, 10).fontSize, 60);
    // The lower limit wins over the box: the size stops at 15 even though the text still doesn't
    // fit.
    EXPECT_EQ(FitText("far too much for so small a box", style, {20, 20}, 15).fontSize, 15);
}

TEST(Text, LeavesGapsForPictures) {
    const auto layout = LayOutText("Look <sprite=3><sprite=heart>!", {.size = 50, .align = TextAlign::Start});
    ASSERT_EQ(layout.pictures.size(), 2u);
    EXPECT_EQ(layout.pictures[0].name, "3");
    EXPECT_EQ(layout.pictures[1].name, "heart");
    // Glyph 3 is the k of "Look", and the last glyph is the exclamation mark, so both gaps must
    // lie between them without touching each other.
    EXPECT_GT(layout.pictures[0].place.min.x, layout.glyphs[3].place.x);
    EXPECT_FALSE(layout.pictures[0].place.Overlaps(layout.pictures[1].place));
    EXPECT_GE(layout.glyphs.back().place.x, layout.pictures[1].place.max.x);
    EXPECT_GE(layout.pictures[0].place.min.y, 0);
    EXPECT_LE(layout.pictures[0].place.max.y, layout.size.y);
}

TEST(Text, ShowsWhatIsNoTag) {
    // Unknown names, bad values and unclosed brackets all come out letter for letter, as the
    // player typed them.
    for (const char* text : {"a < b > c", "<", "<>", "<color=grey!>", "<color=#12345>", "<i>", "1 <size=-1>", "\"<b\""})
        EXPECT_EQ(LinesOf(LayOutText(text, {})), std::vector<std::string>{text});
    // Tag names work in capitals too, and a closing tag with no opening one disappears.
    EXPECT_EQ(LinesOf(LayOutText("<COLOR=#FF0000><B>x</B></COLOR></b>", {})), std::vector<std::string>{"x"});
}

TEST(Text, ATagMakesLettersThreeTimesAsLargeAtMost) {
    // 9999 is cut to 3 * 20 = 60.
    EXPECT_EQ(LayOutText("a<size=9999>b</size>", {.size = 20}).glyphs.back().size, 60);
}

TEST(Text, SurvivesAnything) {
    // Among these are bytes that aren't valid UTF-8 (0xFF, and a lead byte with nothing after it),
    // a joiner and an accent with no letter to sit on, a switch of direction, the last code point
    // there is, and a huge size.
    for (const char* text : {"", " ", "\n", "\n\n", "\xFF\xC3", "\u200D", "\u0301", "a\u202Eb", "\U0010FFFF",
                             "</color></b>", "<sprite=>", "\uFFFC", "<size=1e9>\u0301"})
        for (float width : {0.f, 1.f, 100.f}) {
            Bitmap picture(50, 50);
            const auto layout = LayOutText(text, {.outlineWidth = 2}, width);
            // Starts outside the picture, so drawing has to cut at the edges too.
            DrawText(layout, {-10, -10}, picture);
            // Even an empty text has the height of a line.
            EXPECT_GT(layout.size.y, 0);
            EXPECT_LT(InkOf(layout).Size().y, Bitmap::longestSide);
        }
}

TEST(Text, InkHoldsAllThatIsDrawn) {
    const TextStyle style{.size = 60, .outlineWidth = 4, .language = "th"};
    const auto layout = LayOutText("jปี้ฎ Ấ j", style);
    const Rect ink = InkOf(layout);
    // Draws into a picture just as large as the ink plus a border, shifted so that the ink's
    // corner lies at the border's inner corner, and adds up the alpha bytes. If InkOf were too
    // small, drawing without a border would lose some of the sum that a border of 20 keeps. The
    // border is a whole number, so letters fall on pixels alike both times.
    const auto drawn = [&](float around) {
        Bitmap picture(int(ink.Size().x + 2 * around), int(ink.Size().y + 2 * around));
        DrawText(layout, Vector2{around, around} - ink.min, picture);
        long sum = 0;
        for (size_t i = 3; i < picture.bytes.size(); i += 4) sum += picture.bytes[i];
        return sum;
    };
    EXPECT_EQ(drawn(0), drawn(20));
    EXPECT_GT(drawn(0), 0);
}

// The picture is there to be looked at: languages.png in the folder for temporary files.
TEST(Text, WritesEveryLanguage) {
    constexpr int columns = 3, width = 480, height = 300, margin = 20;
    Bitmap picture(columns * width, int(std::size(sentences)) / columns * height);
    // Fills the background pixel by pixel. The list of four bytes lives until the end of the
    // statement, long enough to be copied.
    for (size_t i = 0; i < picture.bytes.size(); i += 4)
        std::copy_n(std::initializer_list<uint8_t>{72, 61, 139, 255}.begin(), 4, &picture.bytes[i]);

    for (int i = 0; i < int(std::size(sentences)); ++i) {
        TextStyle style{.size = 38, .align = TextAlign::Start, .language = sentences[i].language};
        if (i % 2) style.outlineWidth = 3;
        const TextLayout layout = LayOutText(sentences[i].text, style, width - 2 * margin);
        for (auto& glyph : layout.glyphs) EXPECT_NE(glyph.number, 0u) << "no letter in " << style.language;
        EXPECT_LE(layout.size.x, width - 2 * margin);
        // Text that starts at the right is pushed to the right margin: with a width of 300 it
        // begins at 480 - 20 - 300 = 160.
        const float left = layout.startsRight ? width - margin - layout.size.x : margin;
        // Sentence 12, the Arabic one, lands in column 12 % 3 = 0 and row 12 / 3 = 4, so its top
        // is at 4 * 300 + 20 = 1220.
        DrawText(layout, {float(i % columns * width) + left, float(i / columns * height + margin)}, picture);
    }
    EXPECT_TRUE(picture.SavePng(testing::TempDir() + "languages.png"));
}
