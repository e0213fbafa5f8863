// The fonts behind all texts, opened when first needed.
#pragma once

#include <string_view>
#include <vector>

struct hb_font_t;
struct FT_FaceRec_;

struct FontFace {
    hb_font_t* shape;  // measures in thousandths of the font's size
    FT_FaceRec_* outline;

    bool Has(char32_t character) const;
};

/// Fonts to try in turn for each letter. The first sets the lines' height for all.
const std::vector<const FontFace*>& FontChain(std::string_view language, bool bold);
