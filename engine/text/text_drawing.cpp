/*
 * Draws laid-out glyphs into a bitmap with FreeType, and measures the pixels they cover with
 * HarfBuzz. DrawText collects glyphs of one colour in an Ink mask as large as the bitmap; Print
 * paints the mask and empties it for the next colour. Outlines pass through the mask first, then
 * the letters in the layout's order.
 */
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_STROKER_H
#include <hb.h>

#include <algorithm>
#include <cmath>
#include <memory>

#include "engine/text/text.h"
#include "engine/text/text_fonts.h"

namespace {

using Glyph = std::unique_ptr<FT_GlyphRec_, decltype(&FT_Done_Glyph)>;

// In 64ths of a pixel, y up.
FT_Vector Exactly(Vector2 place) { return {std::lround(place.x * 64), std::lround(-place.y * 64)}; }

// The size belongs to the shared face, so it is set again for each glyph. At 72 dpi a point is a
// pixel: size 40 becomes 2560. If any step fails the result is empty.
Glyph LoadShape(const TextGlyph& glyph) {
    const FT_Face face = glyph.font->outline;
    const auto size = FT_F26Dot6(std::lround(glyph.size * 64));
    FT_Glyph loaded = nullptr;
    // Unhinted, so that letters keep their shape and distance at every size.
    const bool isLoaded = !FT_Set_Char_Size(face, size, size, 72, 72) &&
                          !FT_Load_Glyph(face, glyph.number, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) &&
                          !FT_Get_Glyph(face->glyph, &loaded);
    return {isLoaded ? loaded : nullptr, FT_Done_Glyph};
}

void Thicken(Glyph& glyph, float width) {
    FT_Stroker stroker = nullptr;
    if (FT_Stroker_New(glyph->library, &stroker)) return;
    // The width is the pen's radius, so the stroke reaches that far to either side of the contour.
    FT_Stroker_Set(stroker, std::lround(width * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph thick = glyph.get();
    // With 0 FreeType leaves the old glyph to its owner; reset frees it and takes the new one. On
    // failure the plain shape stays.
    if (!FT_Glyph_Stroke(&thick, stroker, 0)) glyph.reset(thick);
    FT_Stroker_Done(stroker);
}

void Blend(uint8_t* pixel, Color color, float coverage) {
    // Full coverage replaces the pixel; half coverage on an opaque one mixes both equally. On an
    // empty pixel `below` is 0, so the colour goes in unmixed. The return below keeps `alpha` from
    // being 0 in the division.
    const float above = color.a * coverage, below = float(pixel[3]) / 255 * (1 - above), alpha = above + below;
    if (above <= 0) return;
    const float parts[] = {color.r, color.g, color.b};
    for (int i = 0; i < 3; ++i)
        pixel[i] = uint8_t(std::lround((parts[i] * 255 * above + float(pixel[i]) * below) / alpha));
    pixel[3] = uint8_t(std::lround(alpha * 255));
}

// Letters of one colour are joined before they meet the picture: where they overlap no edge shows.
class Ink {
  public:
    Ink(int width, int height) : width(width), height(height), coverage(size_t(width) * height) {}

    void Add(const TextGlyph& glyph, Vector2 topLeft, float outline) {
        Glyph shape = LoadShape(glyph);
        if (!shape) return;
        if (outline > 0) Thicken(shape, outline);

        // Splits the place into a whole pixel and a rest that FreeType renders with: x = 10.25
        // gives pixel 10 and a rest of 16/64.
        const Vector2 place = topLeft + glyph.place, pixel = {std::floor(place.x), std::floor(place.y)};
        FT_Vector rest = Exactly(place - pixel);
        FT_Glyph drawn = shape.get();
        if (FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, &rest, 0)) return;
        // The 0 above keeps `shape` alive, so the bitmap is a second glyph with its own owner.
        const Glyph owned(drawn, FT_Done_Glyph);
        const auto* ink = reinterpret_cast<FT_BitmapGlyph>(drawn);
        Join(ink->bitmap, int(pixel.x) + ink->left, int(pixel.y) - ink->top);
    }

    void Print(Color color, Bitmap& onto) {
        for (size_t i = 0; i < coverage.size(); ++i)
            if (coverage[i]) Blend(&onto.bytes[i * 4], color, float(coverage[i]) / 255);
        std::fill(coverage.begin(), coverage.end(), 0);
    }

  private:
    void Join(const FT_Bitmap& ink, int left, int top) {
        // Cuts off what lies outside the mask: ink at left = -3 starts with its column 3. Ink
        // wholly outside gives an empty range.
        const int firstRow = std::max(0, -top), rows = std::min(int(ink.rows), height - top);
        const int firstColumn = std::max(0, -left), columns = std::min(int(ink.width), width - left);
        for (int y = firstRow; y < rows; ++y)
            for (int x = firstColumn; x < columns; ++x) {
                uint8_t& joined = coverage[size_t(top + y) * width + left + x];
                // The larger value and not the sum, so overlapping letters neither overflow nor
                // darken each other's edges.
                joined = std::max(joined, ink.buffer[y * ink.pitch + x]);
            }
    }

    int width, height;
    std::vector<uint8_t> coverage;
};

}  // namespace

Rect InkOf(const TextLayout& layout) {
    Rect ink{{AnyWidth, AnyWidth}, {-AnyWidth, -AnyWidth}};
    for (auto& glyph : layout.glyphs) {
        hb_glyph_extents_t extents;
        // Blanks have no extent and would otherwise pull the bounds to their place.
        if (!hb_font_get_glyph_extents(glyph.font->shape, glyph.number, &extents) || !extents.width) continue;
        // HarfBuzz measures y up in thousandths, hence the minus: a bearing of 700 at size 40 is
        // 28 pixels above the baseline.
        const Vector2 corner = Vector2{float(extents.x_bearing), float(-extents.y_bearing)} * glyph.size / 1000;
        const Vector2 size = Vector2{float(extents.width), float(-extents.height)} * glyph.size / 1000;
        ink.Include(glyph.place + corner);
        ink.Include(glyph.place + corner + size);
    }
    if (ink.min.x > ink.max.x) return {};
    // The extra pixel also covers DrawText's shift of the baseline, which is at most half a pixel.
    const float around = layout.outlineWidth + 1;
    return {{std::floor(ink.min.x - around), std::floor(ink.min.y - around)},
            {std::ceil(ink.max.x + around), std::ceil(ink.max.y + around)}};
}

void DrawText(const TextLayout& layout, Vector2 topLeft, Bitmap& onto) {
    Ink ink(onto.width, onto.height);
    const auto add = [&](const TextGlyph& glyph, float outline) {
        // A baseline between two rows of pixels would blur every letter on it.
        const float baseline = topLeft.y + layout.lines[size_t(glyph.line)].baseline;
        // A baseline at 30.4 moves all glyphs of its line by -0.4.
        ink.Add(glyph, topLeft + Vector2{0, std::round(baseline) - baseline}, outline);
    };
    // All outlines first: none may cover a neighbour's letter.
    if (layout.outlineWidth > 0) {
        for (auto& glyph : layout.glyphs) add(glyph, layout.outlineWidth);
        ink.Print(layout.outlineColor, onto);
    }
    for (size_t i = 0; i < layout.glyphs.size(); ++i) {
        const TextGlyph& glyph = layout.glyphs[i];
        // A change of colour ends the batch, which is printed in the colour of the glyph before.
        if (i > 0 && glyph.color != layout.glyphs[i - 1].color) ink.Print(layout.glyphs[i - 1].color, onto);
        add(glyph, 0);
    }
    if (!layout.glyphs.empty()) ink.Print(layout.glyphs.back().color, onto);
}
