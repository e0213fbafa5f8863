/*
 * Judges a text label by what it puts on the screen and by the sizes it reports. The label is
 * drawn into a frame of known scale, the frame is read back as pixels, and the lit pixels are
 * turned into a rectangle in world units, so that expectations can be written in the units of the
 * label's own fields. Every test works on a label added to the scene's root for it and resets the
 * world when it ends, while one painter serves all the pictures.
 */
#include "engine/widgets/label.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "tests/support/world.h"

namespace {

constexpr Vector2 Screen = {300, 200};
constexpr float PixelsPerUnit = 100;

// The frame has to be read between Begin and End. With 100 pixels to the unit and the origin in
// the middle, it shows x from -1.5 to 1.5 and y from -1 to 1.
Bitmap Picture(Label& label) {
    static Painter painter;
    EXPECT_TRUE(painter.Begin(Screen, {{PixelsPerUnit, 0}, {0, PixelsPerUnit}, Screen / 2}, {0, 0, 0}));
    label.Draw(painter);
    Bitmap frame = painter.Read();
    painter.End();
    return frame;
}

// Where something brighter than the black ground is seen; world units.
Rect Seen(const Bitmap& frame) {
    // It starts inside out, so that the first lit pixel sets all four sides. If nothing is lit,
    // min stays at 9, which the last test uses to recognise an empty picture.
    Rect seen{{9, 9}, {-9, -9}};
    // Pixels are measured at their centres, and rows count downwards while y grows upwards: column
    // 150 gives x = 0.005, row 0 gives y = 0.995.
    for (int y = 0; y < frame.height; ++y)
        for (int x = 0; x < frame.width; ++x)
            if (frame.At(x, y)[0] > 100)
                seen.Include(Vector2{x + 0.5f - Screen.x / 2, Screen.y / 2 - y - 0.5f} / PixelsPerUnit);
    return seen;
}

class LabelTest : public testing::Test {
  protected:
    Label& label = scene.Root().AddChild("Sign").Add<Label>();
    ~LabelTest() override { ResetWorld(); }
};

}  // namespace

TEST_F(LabelTest, StandsInItsBoxAsAligned) {
    label.text = "HI";
    label.size = 0.5f;
    const Rect middle = Seen(Picture(label));
    EXPECT_NEAR(middle.Center().x, 0, 0.02f);
    EXPECT_NEAR(middle.Center().y, 0, 0.03f);
    EXPECT_NEAR(middle.Size().y, 0.35f, 0.02f);

    // A box of 2.6 by 1.6 around the origin has its right side at 1.3 and its top at 0.8.
    label.box = {2.6f, 1.6f};
    label.align = TextAlign::End;
    label.verticalAlign = VerticalAlign::Top;
    const Rect corner = Seen(Picture(label));
    EXPECT_NEAR(corner.max.x, 1.3f, 0.07f);
    EXPECT_NEAR(corner.max.y, 0.8f, 0.2f);
    EXPECT_EQ(label.LocalBounds(), Rect::Around({}, label.box));

    label.box = {};
    label.pivot = {0, 0};
    EXPECT_EQ(label.LocalBounds(), (Rect{{0, 0}, label.TextSize()}));
}

TEST_F(LabelTest, ShrinksNoMoreThanItsBoxAsks) {
    label.text = "Put on the red boots first, then take the umbrella";
    label.size = 0.3f;
    label.smallestSize = 0.05f;
    label.box = {2.6f, 0.8f};
    EXPECT_GT(label.ShownSize(), 0.19f);
    EXPECT_LE(label.TextSize().y, 0.8f);
    EXPECT_LE(label.TextSize().x, 2.6f);
}

TEST_F(LabelTest, NeedsTheSameRoomEmptyAndEmptied) {
    label.size = 40;
    const Vector2 empty = label.NeededSize(0);
    label.text = "a";
    // Measuring with a letter in between would expose a layout that outlives its text.
    label.NeededSize(0);
    label.text.clear();
    EXPECT_EQ(label.NeededSize(0), empty);
}

TEST_F(LabelTest, CompactTextsAreBrokenIntoShortLines) {
    label.size = 30;
    label.compact = true;
    const float line = label.NeededSize(0).y;
    for (auto [text, lines] : {std::pair{"Me too!", 1},
                               {"Only nine bedrooms!", 2},
                               {"Hard as a nut! And my only hammer is my shoe.", 3},
                               {"Unverwechselbar", 1}}) {
        label.text = text;
        EXPECT_NEAR(label.NeededSize(280).y, float(lines) * line, 2) << text;
    }
}

TEST_F(LabelTest, IsSharpWhereverItStands) {
    device.UseSteppedClock(0);
    label.text = "llll";
    label.size = 0.4f;
    // Between pixels it shows the very same ones, moved.
    const auto pixelsAt = [&](Vector2 place) {
        // Sorting drops the places of the bytes and keeps their values. The moves below are 0.4
        // and 12.34 pixels wide, so a label drawn between pixels would give other greys.
        label.object->SetPosition(place);
        auto pixels = Picture(label).bytes;
        std::sort(pixels.begin(), pixels.end());
        return pixels;
    };
    const auto pixels = pixelsAt({});
    EXPECT_EQ(pixelsAt({0.004f, 0.003f}), pixels);
    EXPECT_EQ(pixelsAt({0.1234f, -0.5678f}), pixels);

    // Larger on the screen it is drawn anew, not stretched: grey edges stay one pixel wide.
    label.object->SetPosition({});
    label.object->SetLocalScale({2, 2});
    device.Step(1);
    const Bitmap large = Picture(label);
    int grey = 0, edges = 0;
    // Row 100 cuts through four letters with two sides each, hence eight edges. Blurring would
    // give more grey pixels than edges.
    for (int x = 1; x < large.width; ++x) {
        const int now = large.At(x, 100)[0], before = large.At(x - 1, 100)[0];
        grey += now > 8 && now < 247;
        edges += (now >= 128) != (before >= 128);
    }
    EXPECT_EQ(edges, 8);
    EXPECT_LE(grey, edges);
}

TEST_F(LabelTest, FollowsEveryChange) {
    label.text = "one";
    const auto one = Picture(label);
    label.text = "two";
    EXPECT_NE(Picture(label).bytes, one.bytes);
    label.text = "one";
    EXPECT_EQ(Picture(label).bytes, one.bytes);
    label.shownLetters = 2;
    // The right side moves in while the left stays, so hidden letters still keep their room in the
    // line.
    EXPECT_LT(Seen(Picture(label)).max.x, Seen(one).max.x);
    EXPECT_EQ(Seen(Picture(label)).min.x, Seen(one).min.x);
    label.SetAlpha(0);
    EXPECT_GT(Seen(Picture(label)).min.x, 8);
}
