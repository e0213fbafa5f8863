/*
 * Divides the screen into square tiles and finds, quad by quad, which of them still need painting.
 * A sketch boils a picture down once to small cells, so that asking what a tile shows of it
 * touches no pixels. Begin empties the tiles; quads then come from the topmost down, because a
 * tile that one of them covers is skipped for those that follow. What is left of a quad is
 * gathered into rectangles. The tiles also hold a layer number, which does not depend on the
 * cover.
 */
#include "engine/graphics/occlusion.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

constexpr float TileSide = 16;  // in pixels

/// The upright rectangle around a transformed one.
Rect Around(const Affine& by, const Rect& rect) {
    // A corner lies half of each axis away from the middle, so adding absolute values finds the
    // farthest one. A unit square turned by 45 degrees has axes of about {0.7, 0.7} and {-0.7,
    // 0.7}, which gives a reach of 0.7 both ways.
    const Vector2 middle = by * rect.Center(), half = rect.Size() / 2;
    const Vector2 reach = {std::abs(by.right.x) * half.x + std::abs(by.up.x) * half.y,
                           std::abs(by.right.y) * half.x + std::abs(by.up.y) * half.y};
    return {middle - reach, middle + reach};
}

}  // namespace

// Columns are rounded up: a width of 10 gives (10 + 3) / 4 = 3, and the last column's cells are
// only 2 pixels wide.
Sketch::Sketch(int width, int height, const std::vector<uint8_t>& pixels)
    : width(width), height(height), columns((width + CellSide - 1) / CellSide) {
    auto at = [&](int x, int y) { return &pixels[(size_t(y) * size_t(width) + size_t(x)) * 4]; };
    for (int top = 0; top < height; top += CellSide)
        for (int left = 0; left < width; left += CellSide) {
            const int right = std::min(width, left + CellSide), bottom = std::min(height, top + CellSide);
            const uint8_t* first = at(left, top);
            bool isPlain = true, isSolid = true;
            for (int y = top; y < bottom; ++y)
                for (const uint8_t *pixel = at(left, y), *end = pixel + (right - left) * 4; pixel != end; pixel += 4) {
                    isPlain &= std::memcmp(pixel, first, 4) == 0;
                    isSolid &= pixel[3] == 255;
                }
            // Cells go in row by row, as In indexes them. An opaque cell of one colour keeps that
            // colour, and its alpha tells that it is solid.
            cells.push_back(isPlain ? Pixel{first[0], first[1], first[2], first[3]} : isSolid ? MixedSolid : Mixed);
        }
}

Sketch::Look Sketch::In(const Rect& part) const {
    if (cells.empty()) return {};
    constexpr float blur = 0.5f;  // in pixels: smooth scaling mixes neighbours
    // Clamping comes first, so a part that reaches past the picture, if only by the blur, still
    // falls in an edge cell.
    auto cell = [](float pixel, int pixels) { return int(std::clamp(pixel, 0.0f, float(pixels - 1))) / CellSide; };
    const int left = cell(part.min.x * float(width) - blur, width);
    const int right = cell(part.max.x * float(width) + blur, width);
    // Parts count y upwards but cells go from the top, so max.y gives the first row.
    const int top = cell((1 - part.max.y) * float(height) - blur, height);
    const int bottom = cell((1 - part.min.y) * float(height) + blur, height);
    const Pixel first = cells[size_t(top * columns + left)];
    bool isPlain = first != Mixed && first != MixedSolid, isSolid = true;
    for (int row = top; row <= bottom && (isPlain || isSolid); ++row)
        for (int column = left; column <= right; ++column) {
            const auto one = std::bit_cast<uint32_t>(cells[size_t(row * columns + column)]);
            isPlain &= one == std::bit_cast<uint32_t>(first);
            // The marker's own alpha is 0, so it needs a separate test.
            isSolid &= (one >> 24 == 255) | (one == std::bit_cast<uint32_t>(MixedSolid));
        }
    return {isPlain ? std::optional(first) : std::nullopt, isSolid};
}

void Occlusion::Begin(Vector2 size) {
    screen = size;
    columns = int(std::ceil(size.x / TileSide));
    rows = int(std::ceil(size.y / TileSide));
    tiles.assign(size_t(columns * rows), {});
}

Occlusion::Span Occlusion::TilesIn(const Rect& area) const {
    auto tile = [](float pixel, int count) { return std::clamp(int(pixel / TileSide), 0, count); };
    // The end is exclusive and rounded up: 32 gives 47.99 / 16, so it stops before tile 2, while
    // 32.5 gives 48.49 / 16 and takes that tile in.
    return {tile(area.min.x, columns), tile(area.min.y, rows), tile(area.max.x + TileSide - 0.01f, columns),
            tile(area.max.y + TileSide - 0.01f, rows)};
}

Rect Occlusion::AreaOf(const Span& span) const {
    return Common({Vector2{float(span.left), float(span.top)} * TileSide,
                   Vector2{float(span.right), float(span.bottom)} * TileSide},
                  {{0, 0}, screen});
}

// An area that touches no tile counts as covered.
bool Occlusion::Covers(const Rect& area) const {
    const Span span = TilesIn(area);
    for (int row = span.top; row < span.bottom; ++row)
        for (int column = span.left; column < span.right; ++column)
            if (!tiles[size_t(row * columns + column)].isCovered) return false;
    return true;
}

size_t Occlusion::LayerUnder(const Rect& area) const {
    const Span span = TilesIn(area);
    size_t last = 0;
    for (int row = span.top; row < span.bottom; ++row)
        for (int column = span.left; column < span.right; ++column)
            last = std::max(last, tiles[size_t(row * columns + column)].layer);
    return last;
}

// Replaces the old layer even by a lower one, so callers must pass at least what LayerUnder gives
// for this area.
void Occlusion::Put(const Rect& area, size_t layer) {
    const Span span = TilesIn(area);
    for (int row = span.top; row < span.bottom; ++row)
        for (int column = span.left; column < span.right; ++column) tiles[size_t(row * columns + column)].layer = layer;
}

void Occlusion::Add(const Quad& quad, const Rect& clip, std::vector<Part>& parts) {
    constexpr Rect unit = {{0, 0}, {1, 1}};
    constexpr Vector2 toMiddle = {0.25f, 0.25f};  // pixels are painted by their middles
    const Vector2 margin = quad.hasFadedEdge ? Vector2{1, 1} : -toMiddle;
    const Affine toUnit = quad.place.Inverse();
    const Vector2 reach = Around(toUnit, Rect::Around({}, Vector2{TileSide, TileSide} + margin * 2)).Size() / 2;
    const Rect bounds = Around(quad.place, unit);
    const Span span = TilesIn(Common({bounds.min - margin, bounds.max + margin}, clip));
    if (span.left >= span.right || span.top >= span.bottom) return;
    shown.assign(size_t((span.right - span.left) * (span.bottom - span.top)), {});
    // Steps along in the loop's header, so that a tile left by `continue` stays Nothing and the
    // next one still gets its own entry.
    auto here = shown.begin();
    for (int row = span.top; row < span.bottom; ++row)
        for (int column = span.left; column < span.right; ++column, ++here) {
            Tile& tile = tiles[size_t(row * columns + column)];
            if (tile.isCovered) continue;
            const Vector2 middle = toUnit * (Vector2{float(column) + 0.5f, float(row) + 0.5f} * TileSide);
            const Rect part = {middle - reach, middle + reach};
            if (!part.Overlaps(unit)) continue;
            // Without a picture it is opaque white, which leaves the corners' colours as they are
            // when multiplied in.
            Sketch::Look look{Pixel{255, 255, 255, 255}, true};
            if (quad.sketch) {
                const Rect inside = Common(part, unit);
                const Vector2 size = quad.texture.Size();
                look = quad.sketch->In({quad.texture.min + inside.min * size, quad.texture.min + inside.max * size});
            }
            if (look.plain == Pixel{}) continue;
            *here = {Shown::Something, look.plain};
            if (!look.isSolid || !quad.isOpaque) continue;
            const Rect area = AreaOf({column, row, column + 1, row + 1});
            // The quad's edge may cut up to a quarter pixel into the tile: for one from 16 to 32,
            // 16.25 to 31.75 is tested, and the outermost pixel middles are at 16.5 and 31.5.
            tile.isCovered =
                Contains(clip, area) && Contains(unit, Around(toUnit, {area.min + toMiddle, area.max - toMiddle}));
        }
    Join(span, clip, parts);
}

/// Few large parts are painted faster than many small ones.
void Occlusion::Join(const Span& span, const Rect& clip, std::vector<Part>& parts) {
    auto at = [&](int column, int row) -> Shown& {
        return shown[size_t((row - span.top) * (span.right - span.left) + column - span.left)];
    };
    for (int row = span.top; row < span.bottom; ++row)
        for (int column = span.left; column < span.right; ++column) {
            const Shown first = at(column, row);
            if (first.what != Shown::Something) continue;
            // A picture may go on where it need not be painted; a plain colour may not.
            auto goesOn = [&](const Span& next) {
                if (next.right > span.right || next.bottom > span.bottom) return false;
                int same = 0, all = 0;
                for (int y = next.top; y < next.bottom; ++y)
                    for (int x = next.left; x < next.right; ++x, ++all) {
                        // Keeps the parts apart, or see-through pixels would be blended twice.
                        if (at(x, y).what == Shown::Taken) return false;
                        same += at(x, y) == first;
                    }
                // With several colours, three fifths of the added strip must match: 3 tiles of 5
                // will do, 2 will not.
                return first.plain ? same == all : same * 5 >= all * 3;
            };
            // Grows to the right in a single row first, then downwards by strips of that full
            // width.
            Span part{column, row, column + 1, row + 1};
            while (goesOn({part.right, part.top, part.right + 1, part.bottom})) ++part.right;
            while (goesOn({part.left, part.bottom, part.right, part.bottom + 1})) ++part.bottom;
            for (int y = part.top; y < part.bottom; ++y)
                for (int x = part.left; x < part.right; ++x) at(x, y).what = Shown::Taken;
            parts.push_back({Common(AreaOf(part), clip), first.plain});
        }
}
