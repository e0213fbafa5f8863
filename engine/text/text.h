// Texts of any language, broken into lines, ordered, shaped and drawn. Needs no window; main thread only.
//
// Places are pixels from the top left corner, y down, as in a bitmap. Tags inside a text:
//   <color=#RRGGBB>...</color>  <b>...</b>  <size=28>...</size>
//   <sprite=3> or <sprite=heart> leaves a gap for a small picture
#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/bitmap.h"

bool ReadsFromRight(std::string_view language);

/// Start is the side where reading begins: the right one in Arabic.
enum class TextAlign { Start, Center, End };

struct TextStyle {
    float size = 40;  // pixels from one line to the next, nearly: a capital is 0.7 of it
    Color color;
    Color outlineColor = {0, 0, 0, 1};
    float outlineWidth = 0;
    TextAlign align = TextAlign::Center;
    bool bold = true;
    std::string language = "en";
    float lineSpacing = 1;

    bool operator==(const TextStyle&) const = default;
};

struct TextGlyph {
    const struct FontFace* font;
    uint32_t number;  // in its font
    float size;
    Vector2 place;  // on the baseline
    Color color;
    int letter, line;  // which of the text's it belongs to
};

struct TextPicture {
    std::string name;
    Rect place;
    int letter;
};

struct TextLine {
    std::string text;  // in reading order, without tags and without blanks at its end
    Rect place;
    float baseline;
};

struct TextLayout {
    Vector2 size;
    float fontSize = 0;  // smaller than asked for where the text had to shrink
    bool startsRight = false;
    int letters = 0;  // grapheme clusters
    Color outlineColor;
    float outlineWidth = 0;
    std::vector<TextLine> lines;
    std::vector<TextGlyph> glyphs;
    std::vector<TextPicture> pictures;

    /// The same lines, larger or smaller.
    TextLayout Scaled(float by) const;
};

constexpr float AnyWidth = std::numeric_limits<float>::infinity();

TextLayout LayOutText(std::string_view text, const TextStyle& style, float maxWidth = AnyWidth);
/// As large as the box allows without parting a word, between the smallest size and the style's own.
TextLayout FitText(std::string_view text, const TextStyle& style, Vector2 box, float smallestSize);

/// Whole pixels that the letters and their outlines cover: some reach beyond the layout's own size.
Rect InkOf(const TextLayout& layout);
void DrawText(const TextLayout& layout, Vector2 topLeft, Bitmap& onto);
