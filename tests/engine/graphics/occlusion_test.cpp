/*
 * Two quads, one over the other, go into an Occlusion with the front one first, and the parts it
 * returns for the back one are turned into a small map of tiles and compared with the expected
 * map. A second test paints random scenes twice from the same seed, once as whole meshes and once
 * triangle by triangle, and compares the pixels. The pictures are made from functions of x and y,
 * so it is known to the pixel where they are opaque.
 */
#include "engine/graphics/occlusion.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "engine/graphics/painter.h"

namespace {

constexpr int Side = 64;  // of the test pictures, in pixels

// The parts of a colour are cut off to whole bytes, not rounded: 0.5 becomes 127. They must lie
// within 0 and 1, since a larger value does not fit the byte.
Bitmap Drawn(const std::function<Color(int x, int y)>& color) {
    Bitmap bitmap(Side, Side);
    for (int y = 0; y < Side; ++y)
        for (int x = 0; x < Side; ++x) {
            const Color c = color(x, y);
            const float parts[] = {c.r, c.g, c.b, c.a};
            for (int i = 0; i < 4; ++i) bitmap.At(x, y)[i] = uint8_t(parts[i] * 255);
        }
    return bitmap;
}
// Squares of 3 pixels. At (4, 0) the sum is 1 + 0, which is odd and gives the first colour; at (4,
// 4) it is 2 and gives the second.
Color Checks(int x, int y) { return (x / 3 + y / 3) % 2 ? Color{1, 0.5f, 0} : Color{0, 0.5f, 1}; }
Bitmap Checked() { return Drawn(Checks); }
/// Transparent on the right.
Bitmap Half() {
    // Opaque up to column 35, so the edge falls inside the tile from 32 to 48 when the picture is
    // drawn 64 wide. That tile is neither wholly covered nor wholly empty.
    return Drawn([](int x, int y) { return x < Side / 2 + 4 ? Checks(x, y) : Color{0, 0, 0, 0}; });
}
Bitmap Disc() {
    return Drawn([](int x, int y) {
        // Opaque up to 24 pixels from the middle, where reach is 0.375 and 7 - 6 is 1, then fading
        // to nothing at 28 pixels.
        const float reach = Distance({float(x), float(y)}, {Side / 2, Side / 2}) / Side;
        return Color{0.2f, 0.8f, 0.3f, std::clamp(7 - reach * 16, 0.f, 1.f)};
    });
}
Sketch SketchOf(const Bitmap& bitmap) { return {bitmap.width, bitmap.height, bitmap.bytes}; }

Quad Upright(Rect at, const Sketch* sketch, bool isOpaque = true) {
    // The place maps the unit square onto the rectangle: its two axes are the width and the
    // height, its origin the corner at min.
    return {{{at.Size().x, 0}, {0, at.Size().y}, at.min}, {{0, 0}, {1, 1}}, sketch, isOpaque};
}

}  // namespace

// What is painted of a lower picture, in tiles of 16 pixels: # the picture, = a plain colour.
TEST(Occlusion, LeavesOutWhatIsTransparentOrCovered) {
    const Sketch checked = SketchOf(Checked()), half = SketchOf(Half());
    const Rect screen = {{0, 0}, {56, 48}};  // the last column is half a tile wide
    const Quad whole = Upright(screen, &checked), plain = Upright(screen, nullptr);
    struct Case {
        const char* what;
        Quad lower, upper;
        // With a clip of 32 by 40 the cover reaches only the first two columns and two rows. The
        // third row, from 32 to 48, is cut at 40 and is painted.
        Rect clip;  // of the upper one
        std::string painted;
    };
    // A tile is left out only if the cover fills it. A cover from 10 to 40 across fills just the
    // column from 16 to 32, as the next one ends at 48. The turned one is a diamond around (24,
    // 24) that reaches 40 to each side: the far corner of the first tile is 24 + 24 = 48 away, so
    // it is painted, while the tile to its right is at most 8 + 24 = 32 away and is left out.
    for (auto& [what, lower, upper, clip, painted] : std::vector<Case>{
             {"wholly covered", whole, whole, screen, ".... .... ...."},
             {"covered by a plain colour", whole, plain, screen, ".... .... ...."},
             {"seen through", whole, Upright(screen, &checked, false), screen, "#### #### ####"},
             {"covered in whole tiles", plain, Upright({{10, 10}, {40, 56}}, &checked), screen, "==== =.== =.=="},
             {"one large part is cheaper", whole, Upright({{10, 10}, {40, 56}}, &checked), screen, "#### #### ####"},
             {"not quite covered", whole, Upright({{17, 0}, {56, 48}}, &checked), screen, "##.. ##.. ##.."},
             {"covered through a clip", whole, whole, {{0, 0}, {32, 40}}, "..## ..## ####"},
             {"covered by half a picture", plain, Upright({{0, 0}, {64, 48}}, &half), screen, "..== ..== ..=="},
             {"half a picture", Upright({{0, 0}, {64, 48}}, &half), {}, screen, "###. ###. ###."},
             {"a flipped half", {{{-64, 0}, {0, 48}, {64, 0}}, {{0, 0}, {1, 1}}, &half}, {}, screen, ".### .### .###"},
             {"under a turned one",
              plain,
              {{{40, 40}, {-40, 40}, {24, -16}}, {{0, 0}, {1, 1}}, &checked, true},
              screen,
              "=.== .... =.=="},
         }) {
        Occlusion occlusion;
        occlusion.Begin(screen.max);
        std::vector<Occlusion::Part> parts;
        // The front quad goes in first, as a quad is cut by those added before it. An upper one
        // whose place has no area is skipped, which leaves the lower one alone.
        if (upper.place.Determinant() != 0) occlusion.Add(upper, clip, parts);
        // Without this the parts of the upper quad would be taken for parts of the lower one.
        parts.clear();
        occlusion.Add(lower, screen, parts);
        std::string seen;
        for (float y = 8; y < 48; y += 16) {
            if (!seen.empty()) seen += ' ';
            // Sampled 4 pixels into each tile, not in its middle: the last column spans only 48 to
            // 56, and 56 would lie on the edge of the screen.
            for (float x = 4; x < 56; x += 16) {
                auto part = std::ranges::find_if(parts, [&](auto& one) { return one.area.Contains({x, y}); });
                seen += part == parts.end() ? '.' : part->plain ? '=' : '#';
            }
        }
        EXPECT_EQ(seen, painted) << what;
    }
}

// The same scene in single triangles, of which the painter leaves out none and takes none for a cover.
TEST(Occlusion, AWildSceneLooksAsIfEverythingWerePainted) {
    const Vector2 size = {400, 600};
    Texture pictures[] = {Texture(Checked()), Texture(Half()), Texture(Disc()),
                          Texture(Drawn([](int, int) { return Color{0.7f, 0.2f, 0.5f}; }))};
    Painter painter;
    // Both runs must draw the same random numbers in the same order, so isWhole is looked at only
    // after a shape has used up all of its own.
    auto draw = [&](unsigned seed, bool isWhole) {
        std::mt19937 random(seed);
        auto any = [&](float from, float to) { return std::uniform_real_distribution(from, to)(random); };
        // True once in so many times: one(4) holds when the number drawn is below 0.25.
        auto one = [&](int of) { return any(0, 1) * float(of) < 1; };
        auto drawOne = [&] {
            const float side = one(4) ? any(300, 900) : any(20, 250);
            const Rect at = Rect::Around({}, {side, side * any(0.5f, 2)});
            const bool isTurned = one(2);
            const Affine place =
                Affine::Turned(isTurned ? any(0, 360) : 0, {one(3) ? -1.f : 1.f, 1}, {any(0, size.x), any(0, size.y)});
            const Color color = {any(0.5f, 1), 1, any(0.5f, 1), one(3) ? any(0, 1) : 1};
            Mesh mesh;
            if (isTurned)
                mesh.AddSoftQuad(at, color, 1);
            else if (one(4))
                mesh.AddRevealed(at, Reveal(random() % 7), float(random() % 9) / 8, color);
            else if (one(3))
                mesh.AddFrame(at, {Side, Side}, {20, 10, 5, 30}, color);
            else
                mesh.AddQuad(at, color);
            Texture* texture = one(6) ? nullptr : &pictures[random() % std::size(pictures)];
            const Paint paint{texture, one(8), {0, 0.5f, 1}, one(6) ? any(0, 1) : 0};
            if (isWhole) return painter.Draw(paint, mesh, place);
            for (size_t i = 0; i < mesh.indices.size(); i += 3)
                painter.Draw(paint, mesh.corners, std::span(mesh.indices).subspan(i, 3), place);
        };
        EXPECT_TRUE(painter.Begin(size, {}, {0.2f, 0.3f, 0.4f}));
        const int mask = painter.AddMask(drawOne);
        for (int i = 0; i < 40; ++i) {
            const bool isClipped = one(4), isMasked = one(6);
            // Clip and mask are nested: what was begun last is ended first, and each is ended only
            // if it was begun.
            if (isClipped) painter.PushClip(Rect::Around({any(0, size.x), any(0, size.y)}, {any(50, 500), 300}));
            if (isMasked) painter.BeginMask(mask, one(2) ? MaskSide::Inside : MaskSide::Outside);
            drawOne();
            if (isMasked) painter.EndMask();
            if (isClipped) painter.PopClip();
        }
        Bitmap frame = painter.Read();
        painter.End();
        return frame;
    };
    for (unsigned seed = 0; seed < 30; ++seed) {
        const Bitmap seen = draw(seed, true), wanted = draw(seed, false);
        int different = 0;
        // The bytes become ints before the subtraction, so a negative difference does not wrap. Up
        // to 4 steps are allowed for rounding.
        for (size_t i = 0; i < seen.bytes.size(); ++i) different += std::abs(seen.bytes[i] - wanted.bytes[i]) > 4;
        EXPECT_EQ(different, 0) << "seed " << seed;
    }
}
