/*
 * Turns a tagged text into placed lines, glyphs and pictures. ShapedText's constructor does the
 * costly work in a fixed order: strip the tags, find the breaks, settle the direction, cut runs,
 * shape them, sum up the widths. BreakLines and Place only read those results, so FitText can try
 * many sizes on one shaped text. Widths are divided by the font size before they go in as limits,
 * and Place multiplies by it again. Indices into the text count UTF-16 units after the tags are
 * gone.
 */
#include <hb.h>
#include <unicode/brkiter.h>
#include <unicode/normalizer2.h>
#include <unicode/ubidi.h>
#include <unicode/unistr.h>

#include <map>
#include <memory>
#include <optional>

#include "engine/base/numbers.h"
#include "engine/text/text.h"
#include "engine/text/text_fonts.h"

namespace {

// Everything up to the placing of lines is measured in parts of the style's size, so that a text is shaped once and
// then tried at many sizes.

constexpr char16_t pictureGap = 0xFFFC;
// In parts of the letters' size: at 40 pixels a picture is 46 wide and high, hangs 8.8 below the
// baseline and has 2 free on each side.
constexpr float pictureSize = 1.15f, pictureBelowBaseline = 0.22f, pictureMargin = 0.05f;

// ---- Tags

struct Look {
    Color color;
    bool bold;
    float scale;
    bool operator==(const Look&) const = default;
};

std::optional<Color> ReadColor(std::string_view text) {
    constexpr std::pair<std::string_view, Color> names[] = {
        {"red", {1, 0, 0, 1}}, {"yellow", {1, 0.92f, 0.016f, 1}}, {"cyan", {0, 1, 1, 1}}};
    for (auto& [name, color] : names)
        if (text == name) return color;
    return ParseColor(text);
}

// The text without its tags. Each of its UTF-16 units has a look.
struct PlainText {
    PlainText(std::string_view tagged, const TextStyle& style)
        : styleSize(style.size), open{{style.color, style.bold, 1}} {
        const auto read = icu::UnicodeString::fromUTF8({tagged.data(), int32_t(tagged.size())});
        UErrorCode error = U_ZERO_ERROR;
        // Composing joins a letter and its accent into one unit where Unicode has one, so the
        // break rules that look at single units see the whole letter.
        const auto composed = icu::Normalizer2::getNFCInstance(error)->normalize(read, error);
        for (int i = 0; i < composed.length(); ++i) {
            const int close = composed[i] == '<' ? composed.indexOf(u'>', i) : -1;
            std::string tag;
            if (close > 0) composed.tempSubStringBetween(i + 1, close).toUTF8String(tag);
            // A '<' without a '>' after it, or around something that TakeTag refuses, is shown as
            // it is. A gap sign in the input is dropped because PlaceRun looks up a picture for
            // every gap, and this one would have none.
            if (close > 0 && TakeTag(tag))
                i = close;
            else if (composed[i] != '\r' && composed[i] != pictureGap)  // which pasted texts may hold
                Append(composed[i] == '\t' ? u' ' : composed[i]);
        }
    }

    icu::UnicodeString units;
    std::vector<Look> looks;
    std::map<int, std::string> pictures;  // by the unit that keeps their gap

  private:
    void Append(char16_t unit) {
        units.append(unit);
        looks.push_back(open.back());
    }

    // False for anything that is no tag and has to be shown.
    bool TakeTag(std::string_view tag) {
        // Without '=' the whole tag is the name and the value is empty.
        const size_t equals = std::min(tag.find('='), tag.size());
        std::string name(tag.substr(0, equals));
        for (char& letter : name) letter = char(std::tolower(static_cast<unsigned char>(letter)));
        std::string_view value = tag.substr(std::min(equals + 1, tag.size()));
        if (value.size() > 1 && value.starts_with('"') && value.ends_with('"'))
            value = value.substr(1, value.size() - 2);

        Look look = open.back();
        if (name == "/color" || name == "/b" || name == "/size") {
            // A closing tag ends the newest open look, whatever its name. The style's own look at
            // the bottom stays, so back() is always there, and a closing tag too many just
            // disappears.
            if (open.size() > 1) open.pop_back();
            return true;
        }
        if (name == "sprite" && !value.empty()) {
            // The length before Append is the index that the gap is about to get.
            pictures[units.length()] = value;
            Append(pictureGap);
            return true;
        }
        if (name == "b" && value.empty()) {
            look.bold = true;
        } else if (name == "color") {
            const auto color = ReadColor(value);
            if (!color) return false;
            look.color = *color;
        } else if (name == "size") {
            const auto size = ParseNumber<float>(value);
            if (!size || *size <= 0) return false;
            constexpr float largest = 3;  // times the text's own: a larger one would cover what stands around it
            // In a text of size 40, <size=28> gives 0.7, while <size=200> would give 5 and is cut
            // to 3.
            look.scale = std::min(largest, *size / styleSize);
        } else {
            return false;
        }
        open.push_back(look);
        return true;
    }

    float styleSize;
    std::vector<Look> open;
};

// ---- Places where a line may end

enum BreakKind : uint8_t { NoBreak, BetweenLetters, BetweenSyllables, InsidePhrase, BetweenWords, EndOfLine };

// Kept because the dictionaries take time to load.
icu::BreakIterator& Breaker(bool lines, const std::string& language) {
    static std::map<std::pair<bool, std::string>, std::unique_ptr<icu::BreakIterator>> breakers;
    auto& breaker = breakers[{lines, language}];
    if (breaker) return *breaker;
    UErrorCode error = U_ZERO_ERROR;
    const auto locale = icu::Locale::forLanguageTag(language, error);
    // ICU calls do nothing when handed an earlier failure, so one from the language tag must not
    // reach the next call.
    error = U_ZERO_ERROR;
    breaker.reset(lines ? icu::BreakIterator::createLineInstance(locale, error)
                        : icu::BreakIterator::createCharacterInstance(locale, error));
    return *breaker;
}

template <class Visit>
void VisitBreaks(bool lines, const std::string& language, const icu::UnicodeString& text, Visit visit) {
    auto& breaker = Breaker(lines, language);
    // The breaker is shared and remembers this text and its position, so `visit` must not start
    // another walk over the same one.
    breaker.setText(text);
    // The first place is 0, so visitors look at the unit before the text. ICU's operator[] answers
    // 0xFFFF for an index outside it, which matches none of their tests.
    for (int place = breaker.first(); place != icu::BreakIterator::DONE; place = breaker.next()) visit(place);
}

// The rules allow a break between any two Korean syllables; readers like whole words better.
bool PartsKoreanWord(UChar32 before, UChar32 after) { return u_isalnum(before) && u_isalnum(after); }

// Japanese has no blanks. A phrase ends in the syllables of a particle or a verb, before the next word's own signs; the
// dictionary alone would also part conjugated verbs.
bool PartsJapanesePhrase(UChar32 before, UChar32 after) {
    const auto isSyllable = [](UChar32 c) {
        return u_hasBinaryProperty(c, UCHAR_ALPHABETIC) && c >= 0x3041 && c < 0x30A0;
    };
    // Before a syllable the line may not end after a letter or a closing bracket, so 猫が stays
    // whole. Before other signs it may end after a syllable, as in 私は|猫, but not inside 東京.
    if (isSyllable(after)) return u_isalnum(before) || u_charType(before) == U_END_PUNCTUATION;
    return u_isalnum(before) && !isSyllable(before);
}

// In Russian a word of one letter, such as "к", stays beside the word after it, a word with a hyphen stays whole, and
// no line begins with a dash.
bool PartsRussianPhrase(const icu::UnicodeString& text, int place) {
    const auto isLetter = [&](int at) { return at >= 0 && u_isalpha(text[at]); };
    // In "кто-то" the place after the hyphen has letters on both sides and is kept together.
    if (text[place - 1] == u'-') return isLetter(place - 2) && isLetter(place);
    if (text[place - 1] != u' ') return false;
    // In "к дому" the place after the blank has a letter two units back and none three back, so
    // "к" is a word of one letter.
    return text[place] == u'\u2014' || (isLetter(place - 2) && !isLetter(place - 3));
}

// Thai has blanks only between phrases, beside numbers, and before the sign that repeats a word.
BreakKind ThaiBreak(const icu::UnicodeString& text, int place) {
    constexpr char16_t repeat = 0x0E46;
    if (text[place] == repeat) return BetweenLetters;
    // A blank with a digit on either side does not end a phrase; that place, like one between two
    // words without a blank, is only InsidePhrase.
    const bool endsPhrase = u_isWhitespace(text[place - 1]) && !u_isdigit(text[place - 2]) && !u_isdigit(text[place]);
    return endsPhrase ? BetweenWords : InsidePhrase;
}

std::vector<BreakKind> FindBreaks(const icu::UnicodeString& text, const std::string& language) {
    // breaks[i] tells of the place before unit i, and one more entry stands for the end. Three
    // passes refine it: borders of letters, places where a line may end, and then those that part
    // no word. The kinds are ordered from worst to best, and the comparisons further down depend
    // on that order.
    std::vector<BreakKind> breaks(size_t(text.length()) + 1);
    VisitBreaks(false, language, text, [&](int place) { breaks[place] = BetweenLetters; });
    // The breaker's own status calls every word before a line's end a hard break where a dictionary parts them.
    VisitBreaks(true, language, text,
                [&](int place) { breaks[place] = text[place - 1] == '\n' ? EndOfLine : BetweenSyllables; });
    const bool isJapanese = language == "ja", isKorean = language == "ko";
    const bool isRussian = language == "ru", isThai = language == "th";
    // Raises a syllable break to a better kind. Places that the phrase breaker does not visit, or
    // that would part a word, stay BetweenSyllables and are used only when nothing better fits.
    VisitBreaks(true, isJapanese ? "ja-u-lw-phrase" : language, text, [&](int place) {
        if (breaks[place] != BetweenSyllables) return;
        // Steps by whole characters, since one outside the basic plane takes two units.
        const UChar32 before = text.char32At(text.moveIndex32(place, -1)), after = text.char32At(place);
        const bool partsWord = (isKorean && PartsKoreanWord(before, after)) ||
                               (isJapanese && PartsJapanesePhrase(before, after)) ||
                               (isRussian && PartsRussianPhrase(text, place));
        if (!partsWord) breaks[place] = isThai ? ThaiBreak(text, place) : BetweenWords;
    });
    // In this order, so that an empty text, whose only entry is both first and last, ends up with
    // EndOfLine.
    breaks[0] = NoBreak;
    breaks.back() = EndOfLine;
    return breaks;
}

// ---- Shapes

struct Shape {
    uint32_t number;
    int unit;
    float advance;
    Vector2 offset;  // y up
};

// Neighbouring units with one font, script and direction. Its shapes stand in the order in which they are seen.
struct Run {
    int start, end;
    const FontFace* font;
    hb_script_t script;
    bool toLeft;
    float scale;
    bool isPicture;
    std::vector<Shape> shapes;

    // Colour is not compared: a run may hold several, and PlaceRun looks up each glyph's own by
    // its unit.
    bool Continues(const Run& o) const {
        return font == o.font && script == o.script && toLeft == o.toLeft && scale == o.scale && !isPicture &&
               !o.isPicture;
    }
};

bool NeedsNoShape(char32_t character) {
    // Signs that show nothing, such as a zero-width joiner, must not send a letter to another font
    // just because its own lacks them.
    return u_iscntrl(character) || u_hasBinaryProperty(character, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}

const FontFace* ChooseFont(const std::vector<const FontFace*>& chain, const std::u32string& letter, bool isShared,
                           const FontFace* previous) {
    const auto hasAll = [&](const FontFace* font) {
        return std::all_of(letter.begin(), letter.end(), [&](char32_t c) { return NeedsNoShape(c) || font->Has(c); });
    };
    // Digits, blanks and punctuation stay in the font of the letters before them. Otherwise the
    // first font with the whole letter wins, then the first with at least its base character, and
    // at last the chain's first. The chain must not be empty.
    if (isShared && previous && hasAll(previous)) return previous;
    for (auto* font : chain)
        if (hasAll(font)) return font;
    for (auto* font : chain)
        if (font->Has(letter[0])) return font;
    return chain[0];
}

struct LineRange {
    int start, end;
};

struct Lines {
    std::vector<LineRange> ranges;
    float widest = 0;
    // The worst kind of break that ends any of the lines; it starts at the best kind so that
    // std::min can lower it.
    BreakKind weakest = EndOfLine;
    int partedPhrases = 0;
};

class ShapedText {
  public:
    ShapedText(std::string_view tagged, const TextStyle& style)
        : style(style), plain(tagged, style), breaks(FindBreaks(plain.units, style.language)) {
        // The first letter with a direction decides, and left to right if there is none. In a
        // language read from the right, a single such letter is enough to start the whole text
        // there, even when a Latin word comes first.
        OrderFrom(UBIDI_DEFAULT_LTR);
        const bool hasLettersToLeft = ubidi_getDirection(bidi.get()) != UBIDI_LTR;
        if (ReadsFromRight(style.language) && hasLettersToLeft) OrderFrom(1);
        CutIntoRuns();
        for (auto& run : runs) ShapeRun(run);
        MeasureUnits();
    }

    Lines BreakLines(float limit) const { return BreakLines(Whole(), limit, false); }

    // Lines under each other look calm when they are about equally long, and read well when phrases stay whole.
    Lines BreakEvenly(float limit) const {
        const Lines lines = BreakLines(limit);
        // Only centred texts of several lines are evened out; the rest keep the greedy lines.
        if (style.align != TextAlign::Center || lines.ranges.size() < 2) return lines;
        const Lines phrases = BreakLines(Whole(), limit, true);
        // Whole phrases must not cost an extra line, so here they give way to the plain breaks.
        if (phrases.ranges.size() > lines.ranges.size()) return MakeEven(lines, Whole(), false);

        Lines even = MakeEven(phrases, Whole(), true);
        // Done if no phrase had to be parted, or if even words were.
        if (!even.partedPhrases || even.weakest == BetweenLetters) return even;
        std::vector<LineRange> ranges;
        for (auto line = even.ranges.begin(); line != even.ranges.end(); ++line) {
            // Joins the lines of one parted phrase and evens them out by themselves. Lines that
            // end InsidePhrase, BetweenWords, EndOfLine make one group of two and one of one. The
            // last line ends at EndOfLine, which stops the inner loop.
            LineRange phrase = *line;
            while (breaks[line->end] == InsidePhrase) phrase.end = (++line)->end;
            const Lines part = MakeEven(BreakLines(phrase, even.widest, true), phrase, true);
            ranges.insert(ranges.end(), part.ranges.begin(), part.ranges.end());
        }
        even.ranges = std::move(ranges);
        return even;
    }

    // Spacing applies only between lines: three lines at 1.2 are 1 + 2 * 1.2 = 3.4 line heights.
    float Height(size_t lines) const { return LineHeight() * (1 + (float(lines) - 1) * style.lineSpacing); }

    TextLayout Place(const Lines& lines, float size) const {
        TextLayout layout;
        layout.fontSize = size;
        // An empty text has no ranges but keeps the height of one line.
        layout.size = Vector2{lines.widest, Height(std::max<size_t>(lines.ranges.size(), 1))} * size;
        layout.startsRight = StartsRight();
        layout.letters = letters.back();
        layout.outlineColor = style.outlineColor;
        layout.outlineWidth = style.outlineWidth;
        float top = 0;
        for (auto& range : lines.ranges) {
            PlaceLine(range, top, layout);
            top += LineHeight() * style.lineSpacing * size;
        }
        return layout;
    }

  private:
    void OrderFrom(UBiDiLevel level) {
        UErrorCode error = U_ZERO_ERROR;
        // ICU keeps a pointer to the units and does not copy them, so `plain` must not change from
        // here on.
        ubidi_setPara(bidi.get(), plain.units.getBuffer(), plain.units.length(), level, nullptr, &error);
    }
    /// A number stands where the language's texts do; an English text among Arabic ones does not.
    bool StartsRight() const {
        // In Arabic, "12" has no letters and starts at the right, while "OK" starts at the left.
        const bool hasLetters = ubidi_getBaseDirection(plain.units.getBuffer(), plain.units.length()) != UBIDI_NEUTRAL;
        return hasLetters ? ubidi_getParaLevel(bidi.get()) & 1 : ReadsFromRight(style.language);
    }

    // 1. Runs: letter by letter, since marks stay with their letter.
    void CutIntoRuns() {
        const auto& text = plain.units;
        const auto levels = Levels();
        // Maps each unit to the number of its grapheme cluster; the extra entry at the end holds
        // their count, which Place reports.
        letters.assign(size_t(text.length()) + 1, 0);
        int letter = 0;
        for (int start = 0, end; start < text.length(); start = end, ++letter) {
            // Ends at the latest at the text's end, whose entry is never NoBreak.
            for (end = start + 1; !breaks[end];) ++end;
            std::fill(letters.begin() + start, letters.begin() + end, letter);
            AddLetter(start, end, levels[start] & 1);
        }
        letters.back() = letter;
        // What stands before the first real letter belongs to it.
        for (size_t i = runs.size(); i-- > 1;)
            if (runs[i - 1].script == HB_SCRIPT_COMMON) runs[i - 1].script = runs[i].script;
    }

    std::vector<UBiDiLevel> Levels() const {
        UErrorCode error = U_ZERO_ERROR;
        const UBiDiLevel* levels = plain.units.isEmpty() ? nullptr : ubidi_getLevels(bidi.get(), &error);
        return levels ? std::vector(levels, levels + plain.units.length()) : std::vector<UBiDiLevel>();
    }

    void AddLetter(int start, int end, bool toLeft) {
        const Look& look = plain.looks[start];
        std::u32string characters;
        for (int i = start; i < end; i = plain.units.moveIndex32(i, 1)) characters += char32_t(plain.units.char32At(i));

        hb_script_t script = hb_unicode_script(hb_unicode_funcs_get_default(), characters[0]);
        const bool isShared =
            script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED || script == HB_SCRIPT_UNKNOWN;
        const Run* previous = runs.empty() || runs.back().isPicture ? nullptr : &runs.back();
        // A shared character takes the script of the run before it, so that a blank or comma does
        // not cut the run. After a picture, or at the start, it stays common for now.
        if (isShared) script = previous ? previous->script : HB_SCRIPT_COMMON;

        const auto& chain = FontChain(style.language, look.bold);
        if (chain.empty()) return;
        // Unit start - 1 is the last of the previous run, so this compares weights before that
        // run's font may be kept.
        const bool sameWeight = previous && plain.looks[start - 1].bold == look.bold;
        const FontFace* font = ChooseFont(chain, characters, isShared, sameWeight ? previous->font : nullptr);
        Run run{start, end, font, script, toLeft, look.scale, characters[0] == pictureGap, {}};
        if (!runs.empty() && runs.back().Continues(run))
            runs.back().end = end;
        else
            runs.push_back(std::move(run));
    }

    // 2. Shapes. The text around the run goes along, so that Arabic letters join across colours and weights.
    void ShapeRun(Run& run) {
        if (run.isPicture) {
            // One shape stands for the picture: 1.15 plus two margins of 0.05 makes it 1.25 wide,
            // times the look's scale.
            run.shapes = {{0, run.start, (pictureSize + 2 * pictureMargin) * run.scale, {}}};
            return;
        }
        hb_buffer_clear_contents(buffer.get());
        // The whole text goes in with an offset and a length, so the clusters that come back are
        // indices into the whole text and not into the run.
        hb_buffer_add_utf16(buffer.get(), reinterpret_cast<const uint16_t*>(plain.units.getBuffer()),
                            plain.units.length(), unsigned(run.start), run.end - run.start);
        hb_buffer_set_direction(buffer.get(), run.toLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_set_script(buffer.get(), run.script);
        hb_buffer_set_language(buffer.get(), hb_language_from_string(style.language.c_str(), -1));
        hb_shape(run.font->shape, buffer.get(), nullptr, 0);

        unsigned count = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer.get(), &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer.get(), &count);
        const float unit = run.scale / 1000;
        for (unsigned i = 0; i < count; ++i) {
            // A line break takes up a unit but must neither be drawn nor add width.
            if (plain.units[int(infos[i].cluster)] == '\n') continue;
            run.shapes.push_back({infos[i].codepoint, int(infos[i].cluster), float(places[i].x_advance) * unit,
                                  Vector2{float(places[i].x_offset), float(places[i].y_offset)} * unit});
        }
    }

    void MeasureUnits() {
        widthBefore.assign(size_t(plain.units.length()) + 1, 0);
        // Each advance goes into the entry after its unit, and then the entries are summed:
        // advances of 0.5 and 0.6 give 0, 0.5, 1.1. The width of any range is then one
        // subtraction, whichever way it reads. A unit without a shape of its own, as inside a
        // ligature, adds nothing.
        for (auto& run : runs)
            for (auto& shape : run.shapes) widthBefore[size_t(shape.unit) + 1] += shape.advance;
        for (size_t i = 1; i < widthBefore.size(); ++i) widthBefore[i] += widthBefore[i - 1];
    }

    // 3. Lines: the last fitting place of the best kind. A place inside a phrase counts as good as its end, unless
    // lines shall end at phrases.
    int EndOfLineFrom(int start, int last, float limit, bool atPhrases) const {
        const auto kind = [&](int end) {
            return breaks[end] == InsidePhrase && !atPhrases ? BetweenWords : breaks[end];
        };
        // 0 means that no place was found yet; its kind is NoBreak, so any place beats it.
        int best = 0;
        for (int end = start + 1; end <= last; ++end) {
            if (breaks[end] == NoBreak) continue;
            // Without `best` the first place is taken even if it is too wide. A line therefore
            // always gets at least one letter and BreakLines always moves on.
            if (best && Width(start, end) > limit) break;
            // A better kind wins over a later place, and among equals the later one wins: a line
            // rather ends early between words than late between syllables.
            if (kind(end) >= kind(best)) best = end;
            if (breaks[end] == EndOfLine) break;
        }
        return best;
    }

    LineRange Whole() const { return {0, plain.units.length()}; }

    Lines BreakLines(LineRange text, float limit, bool atPhrases) const {
        Lines lines;
        // Every range starts where the one before ended, so no unit is lost. An empty text gives
        // no lines, and a line break at the very end opens no further one.
        for (int start = text.start; start < text.end;) {
            const int end = EndOfLineFrom(start, text.end, limit, atPhrases);
            lines.weakest = std::min(lines.weakest, breaks[end]);
            lines.partedPhrases += breaks[end] == InsidePhrase;
            lines.widest = std::max(lines.widest, Width(start, end));
            lines.ranges.push_back({start, end});
            start = end;
        }
        return lines;
    }

    /// As narrow as these lines can get without becoming more or worse.
    Lines MakeEven(Lines lines, LineRange text, bool atPhrases) const {
        // Halves the span between a width taken as too narrow and one known to do. From a widest
        // line of 8 it tries 6; if that fails 7, and if that works 6.5. Seven steps come within
        // 1/256 of the widest line.
        float tooNarrow = lines.widest / 2, wide = lines.widest;
        for (int step = 0; step < 7; ++step) {
            const float middle = (tooNarrow + wide) / 2;
            Lines narrower = BreakLines(text, middle, atPhrases);
            // The width is checked too, because a piece without any break in it can stick out
            // beyond the limit.
            const bool asGood = narrower.ranges.size() == lines.ranges.size() && narrower.weakest >= lines.weakest &&
                                narrower.widest <= middle &&
                                (!atPhrases || narrower.partedPhrases <= lines.partedPhrases);
            (asGood ? wide : tooNarrow) = middle;
            if (asGood) lines = std::move(narrower);
        }
        return lines;
    }

    int WithoutBlanks(int start, int end) const {
        while (end > start && u_isWhitespace(plain.units[end - 1])) --end;
        return end;
    }
    // Blanks at the end do not count, so they neither push a word to the next line nor shift a
    // centred one.
    float Width(int start, int end) const { return widthBefore[WithoutBlanks(start, end)] - widthBefore[start]; }

    const FontFace* FirstFont() const {
        const auto& chain = FontChain(style.language, style.bold);
        return chain.empty() ? nullptr : chain[0];
    }
    float Ascent() const { return Extents().ascender / 1000.f; }
    // The descender is negative, so subtracting adds it: 1069 and -293 make 1.362. Without a font
    // both are 0.
    float LineHeight() const { return (Extents().ascender - Extents().descender) / 1000.f; }
    hb_font_extents_t Extents() const {
        hb_font_extents_t extents{};
        if (auto* font = FirstFont()) hb_font_get_h_extents(font->shape, &extents);
        return extents;
    }

    // 4. Places, from the left, in the order in which the line is seen.
    void PlaceLine(LineRange range, float top, TextLayout& layout) const {
        const int end = WithoutBlanks(range.start, range.end);
        const float size = layout.fontSize, width = Width(range.start, end) * size;
        // Start is the right side in a text that starts there, and End is in all others. With 10
        // pixels of room, centred lines begin at 5 and these at 10.
        const bool atRight = style.align == (layout.startsRight ? TextAlign::Start : TextAlign::End);
        const float room = layout.size.x - width;
        const float left = style.align == TextAlign::Center ? room / 2 : atRight ? room : 0;
        std::string text;
        plain.units.tempSubStringBetween(range.start, end).toUTF8String(text);
        layout.lines.push_back({text, {{left, top}, {left + width, top + LineHeight() * size}}, top + Ascent() * size});
        // A blank line keeps its entry in `lines`, but ubidi_setLine accepts no empty range.
        if (end == range.start) return;

        Vector2 pen{left, layout.lines.back().baseline};
        UErrorCode error = U_ZERO_ERROR;
        const std::unique_ptr<UBiDi, decltype(&ubidi_close)> line(ubidi_open(), ubidi_close);
        // The order is worked out for each line anew, because what is seen where depends on where
        // the line begins and ends.
        ubidi_setLine(bidi.get(), range.start, end, line.get(), &error);
        for (int i = 0, count = ubidi_countRuns(line.get(), &error); i < count; ++i) {
            int start = 0, length = 0;
            const bool toLeft = ubidi_getVisualRun(line.get(), i, &start, &length) == UBIDI_RTL;
            // ICU counts from the start of the line, the runs from the start of the text.
            start += range.start;
            // The pen moves from left to right while the runs are in reading order, so a piece
            // that reads to the left takes them backwards.
            for (size_t n = 0; n < runs.size(); ++n)
                PlaceRun(runs[toLeft ? runs.size() - 1 - n : n], {start, start + length}, pen, layout);
        }
    }

    void PlaceRun(const Run& run, LineRange within, Vector2& pen, TextLayout& layout) const {
        const float size = layout.fontSize;
        for (auto& shape : run.shapes) {
            // A run can reach over several lines or pieces; only the shapes within this one are
            // placed.
            if (shape.unit < within.start || shape.unit >= within.end) continue;
            const int letter = letters[shape.unit];
            if (run.isPicture) {
                const float side = pictureSize * run.scale * size;
                // The lower left corner, since y points down: the picture reaches from there up by
                // its side.
                const Vector2 corner = pen + Vector2{pictureMargin, pictureBelowBaseline} * run.scale * size;
                layout.pictures.push_back(
                    {plain.pictures.at(run.start), {corner - Vector2{0, side}, corner + Vector2{side, 0}}, letter});
            } else {
                const Vector2 place = pen + Vector2{shape.offset.x, -shape.offset.y} * size;
                // PlaceLine has already added the current line, so it is the last one; DrawText
                // finds the baseline by this index.
                layout.glyphs.push_back({run.font, shape.number, size * run.scale, place, plain.looks[shape.unit].color,
                                         letter, int(layout.lines.size()) - 1});
            }
            // The pen belongs to the caller, so the next run goes on where this one stops.
            pen.x += shape.advance * size;
        }
    }

    // Only a reference, so the style has to outlive this object. The members are initialised in
    // this order, and `breaks` needs `plain` to be ready.
    const TextStyle& style;
    PlainText plain;
    std::vector<BreakKind> breaks;  // before each unit, and at the end
    std::unique_ptr<UBiDi, decltype(&ubidi_close)> bidi{ubidi_open(), ubidi_close};
    std::unique_ptr<hb_buffer_t, decltype(&hb_buffer_destroy)> buffer{hb_buffer_create(), hb_buffer_destroy};
    std::vector<Run> runs;  // in reading order
    std::vector<int> letters;
    std::vector<float> widthBefore;
};

}  // namespace

bool ReadsFromRight(std::string_view language) { return language == "ar"; }

TextLayout LayOutText(std::string_view text, const TextStyle& style, float maxWidth) {
    const ShapedText shaped(text, style);
    // An unlimited width stays infinite after the division, so lines then end only at line breaks.
    return shaped.Place(shaped.BreakEvenly(maxWidth / style.size), style.size);
}

TextLayout FitText(std::string_view text, const TextStyle& style, Vector2 box, float smallestSize) {
    const ShapedText shaped(text, style);
    const auto fits = [&](float size) {
        const Lines lines = shaped.BreakLines(box.x / size);
        // A size at which some word has to be parted between letters does not count as fitting,
        // even if the box would hold the lines.
        return lines.weakest != BetweenLetters && lines.widest * size <= box.x &&
               shaped.Height(lines.ranges.size()) * size <= box.y;
    };
    float size = style.size;
    if (!fits(size)) {
        float tooLarge = size;
        // The lower bound is taken untested, so a text too long even for it comes back larger than
        // the box. It never exceeds the style's own size.
        size = std::min(smallestSize, style.size);
        // Stops within half a percent of the style's size, 0.2 pixels at 40. `size` is then the
        // largest that was seen to fit, or the lower bound.
        while (tooLarge - size > style.size / 200) {
            const float middle = (size + tooLarge) / 2;
            (fits(middle) ? size : tooLarge) = middle;
        }
    }
    return shaped.Place(shaped.BreakEvenly(box.x / size), size);
}

TextLayout TextLayout::Scaled(float by) const {
    const auto scale = [by](Rect& place) { place = {place.min * by, place.max * by}; };
    // Nothing is broken or shaped again: only lengths and places are multiplied, while letter and
    // line numbers stay valid.
    TextLayout scaled = *this;
    scaled.size *= by;
    scaled.fontSize *= by;
    scaled.outlineWidth *= by;
    for (auto& line : scaled.lines) {
        scale(line.place);
        line.baseline *= by;
    }
    for (auto& glyph : scaled.glyphs) {
        glyph.size *= by;
        glyph.place *= by;
    }
    for (auto& picture : scaled.pictures) scale(picture.place);
    return scaled;
}
