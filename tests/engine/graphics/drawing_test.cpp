/*
 * Draws small scenes, reads the pixels back and compares them at chosen points of the world. Most
 * tests go through ExpectFrame, which begins a frame on black, lets the test draw, reads the
 * result and ends the frame, in that order. The tests of ArtTest first write SVG files into a
 * folder of their own, find them by name through Art and mostly build objects from YAML that are
 * drawn with the scene. The packer is tested by itself, with no drawing.
 */
#include <SDL2/SDL.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <random>
#include <set>

#include "engine/animation/glowing_picture.h"
#include "engine/base/files.h"
#include "engine/base/log.h"
#include "engine/graphics/art.h"
#include "engine/graphics/packer.h"
#include "engine/graphics/painter.h"
#include "engine/graphics/particles.h"
#include "engine/graphics/picture.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/widgets/image.h"
#include "tests/support/world.h"

namespace {

const Vector2 Screen = {100, 200};
// The screen thus shows x from -5 to 5 and y from -10 to 10.
const Affine TenPixelsPerUnit = {{10, 0}, {0, 10}, Screen / 2};  // the world's origin is the screen's middle
const Color Black = {0, 0, 0}, White = {1, 1, 1}, Red = {1, 0, 0}, Green = {0, 1, 0}, Blue = {0, 0, 1};
const Rect Large = {{-4, -4}, {4, 4}};

Mesh Quad(Rect at, Color color = {}) {
    Mesh mesh;
    mesh.AddQuad(at, color);
    return mesh;
}

Bitmap Plain(int width, int height, Color color) {
    Bitmap bitmap(width, height);
    const float parts[] = {color.r, color.g, color.b, color.a};
    // The bytes of a pixel stand in the order red, green, blue, alpha, so i % 4 picks the channel.
    // The cast cuts off: 0.5 becomes 127.
    for (size_t i = 0; i < bitmap.bytes.size(); ++i) bitmap.bytes[i] = uint8_t(parts[i % 4] * 255);
    return bitmap;
}

struct Seen {
    Vector2 at;
    Color color;
};

/// Draws one frame on black and checks some of its points.
void ExpectFrame(const std::function<void(Painter&)>& draw, const std::vector<Seen>& points) {
    static Painter painter;
    // A failed assertion leaves only this function; the test that called it goes on.
    ASSERT_TRUE(painter.Begin(Screen, TenPixelsPerUnit, Black));
    draw(painter);
    const Bitmap frame = painter.Read();
    painter.End();
    for (auto& [at, color] : points) {
        const Vector2 onScreen = TenPixelsPerUnit * at;
        // Rows are counted from the top while y points up, hence the subtraction: (1, -1.5) lies
        // at 60, 85 from below and is read in row 115. Points must lie inside the screen, as y =
        // -10 would already ask for row 200 of 200.
        const uint8_t* pixel = frame.At(int(onScreen.x), int(Screen.y - onScreen.y));
        const float wanted[] = {color.r, color.g, color.b};
        // Alpha is not compared. The tolerance of 4 in 255 takes up the rounding of blended
        // colours.
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(pixel[i], wanted[i] * 255, 4) << "channel " << i << " at " << at.x << ", " << at.y;
    }
}

}  // namespace

TEST(Drawing, ShowsPicturesUprightOneOnTheOther) {
    Bitmap pixels = Plain(4, 4, Red);
    // The quad is four units high, so this row covers y from 1 to 2. Upside down, the magenta
    // would show at the bottom.
    for (int x = 0; x < 4; ++x) pixels.At(x, 0)[2] = 255;  // the top row is magenta
    Texture texture(pixels);
    ExpectFrame(
        [&](Painter& painter) {
            painter.Draw({.texture = &texture}, Quad({{-2, -2}, {2, 2}}));
            // Half green over red gives (0.5, 0.5, 0).
            painter.Draw({}, Quad({{-2, -2}, {0, -1}}, Green.WithAlpha(0.5f)));
            // Light is added to what lies beneath: blue on red gives magenta, where plain drawing
            // would leave blue.
            painter.Draw({.isLight = true}, Quad({{0, -2}, {2, -1}}, Blue));
        },
        {{{1, 1.8f}, {1, 0, 1}},
         {{1, 0}, Red},
         {{-1, -1.5f}, {0.5f, 0.5f, 0}},
         {{1, -1.5f}, {1, 0, 1}},
         {{4, 8}, Black}});
}

TEST(Drawing, JoinsWhatTheOrderAllows) {
    auto striped = [](int width, int height) {  // one colour would need no picture
        Bitmap bitmap = Plain(width, height, White);
        // Steps of eight bytes are two pixels, so every second pixel loses its red.
        for (size_t i = 0; i < bitmap.bytes.size(); i += 8) bitmap.bytes[i] = 0;
        return bitmap;
    };
    Texture small(striped(8, 8)), other(striped(8, 8)), background(striped(1500, 8));
    Painter painter;
    ASSERT_TRUE(painter.Begin(Screen, TenPixelsPerUnit, Black));
    painter.Draw({.texture = &background}, Quad({{-5, 0}, {5, 9}}));
    for (float x = -4; x < 4; ++x) painter.Draw({.texture = x < 0 ? &small : &other}, Quad({{x, 0}, {x + 1, 1}}));
    painter.Draw({.texture = &background}, Quad({{-5, -9}, {5, -8}}));  // apart from the small ones
    painter.End();
    // Three textures in two calls: the small ones are joined with each other, and the last
    // background quad goes with the first. It may be moved ahead of the small ones only because it
    // overlaps none of them.
    EXPECT_EQ(painter.DrawCalls(), 2);
}

TEST(Drawing, RevealsFromASideOrLikeAClock) {
    struct Case {
        Reveal reveal;
        float part;
        Vector2 shown, hidden;
    };
    // A quarter of the eight-unit square is two units, so Rightwards shows x from -4 to -2. The
    // clock starts at the top: 0.3 is 108 degrees and takes in (3, 3) at 45 but not (-3, -3) at
    // 225. 0.7 is 252 degrees, just enough for (-3, -1).
    for (auto& [reveal, part, shown, hidden] : std::vector<Case>{
             {Reveal::Rightwards, 0.25f, {-3, 0}, {-1, 0}},
             {Reveal::Leftwards, 0.25f, {3, 0}, {1, 0}},
             {Reveal::Upwards, 0.25f, {0, -3}, {0, -1}},
             {Reveal::Downwards, 0.25f, {0, 3}, {0, 1}},
             {Reveal::Clockwise, 0.3f, {3, 3}, {-3, -3}},
             {Reveal::Clockwise, 0.7f, {-3, -1}, {-1, 3}},
             {Reveal::CounterClockwise, 0.2f, {-2, 3}, {2, 3}},
         }) {
        Mesh mesh;
        mesh.AddRevealed(Large, reveal, part, Red);
        ExpectFrame([&](Painter& painter) { painter.Draw({}, mesh); }, {{shown, Red}, {hidden, Black}});
    }
}

TEST(Drawing, CutsToMasksAndClips) {
    ExpectFrame(
        [](Painter& painter) {
            painter.Draw({}, Quad({{-4, -8}, {4, 8}}, Blue));
            // What is drawn in here shapes the mask and does not appear itself. The mask has a gap
            // for x between -1 and 1, and its right part lets only half of a colour through, which
            // is why red over blue gives (0.5, 0, 0.5) at (2, 1).
            const int mask = painter.AddMask([&] {
                painter.Draw({}, Quad({{-4, 0}, {-1, 4}}));
                painter.Draw({}, Quad({{1, 0}, {4, 4}}, White.WithAlpha(0.5f)));
            });
            painter.BeginMask(mask, MaskSide::Inside);
            painter.Draw({}, Quad(Large, Red));
            painter.EndMask();
            // The same mask serves the other way round: green reaches the gap at (0, 3) but not
            // (-2, 3), where the mask is opaque.
            painter.BeginMask(mask, MaskSide::Outside);
            painter.Draw({}, Quad({{-4, 2}, {4, 4}}, Green));
            painter.EndMask();
            painter.PushClip({{-4, -8}, {0, -6}});
            // A clip within a clip leaves only what both allow, here x from -2 to 0 and y from -8
            // to -6. Each push needs its pop, or later drawing would stay cut.
            painter.PushClip({{-2, -9}, {4, -6}});
            painter.Draw({}, Quad({{-4, -8}, {4, -4}}, White));
            painter.PopClip();
            painter.PopClip();
        },
        {{{-2, 1}, Red},
         {{2, 1}, {0.5f, 0, 0.5f}},
         {{0, 1}, Blue},
         {{0, 3}, Green},
         {{-2, 3}, Red},
         {{0, -3}, Blue},
         {{-1, -7}, White},
         {{-3, -7}, Blue},
         {{1, -7}, Blue},
         {{-1, -5}, Blue}});
}

TEST(Drawing, TurnsAPictureIntoOneColour) {
    Texture half(Plain(8, 8, Red.WithAlpha(0.5f)));
    for (float phase : {0.5f, 1.0f}) {
        // The fill replaces the colour but keeps the picture's alpha of one half. At phase 0.5 the
        // paint is (0.5, 0.5, 0), which over black gives (0.25, 0.25, 0).
        const Color paint = Mix(Red, Green, phase);
        ExpectFrame(
            [&](Painter& painter) { painter.Draw({.texture = &half, .fill = Green, .fillPhase = phase}, Quad(Large)); },
            {{{0, 0}, Mix(Black, paint, 0.5f)}});
    }
}

TEST(Drawing, SvgsHaveExactlyTheSizeThatIsAskedFor) {
    const std::string svg =
        R"(<svg xmlns="http://www.w3.org/2000/svg" width="120" height="52"><rect width="9" height="9"/></svg>)";
    for (int width = 32; width < 400; ++width) {
        // The height seldom comes out whole: a width of 100 gives 43.3 and so 43. The bitmap must
        // match both numbers asked for, not be a pixel off through scaling by one side alone.
        const int height = int(std::lround(float(width) * 52 / 120));
        auto drawn = Bitmap::DrawSvg(svg, width, height);
        ASSERT_TRUE(drawn && drawn->width == width && drawn->height == height) << width;
    }
}

TEST(Drawing, KeepsPicturesWhenTheRendererIsOpenedAgain) {
    // The texture outlives the painters. The second painter has to make its own copy for the
    // device, as the first one's is gone.
    Texture texture(Plain(8, 8, Red));
    for (int round = 0; round < 2; ++round) {
        Painter painter;
        ASSERT_TRUE(painter.Begin(Screen, TenPixelsPerUnit, Black));
        painter.Draw({.texture = &texture}, Quad(Large));
        EXPECT_EQ(painter.Read().At(50, 100)[0], 255);
        painter.End();
    }
}

TEST(Drawing, BringsPicturesBackWhenTheDeviceHasLostThem) {
    Texture texture(Plain(8, 8, Red));
    for (int frame = 0; frame < 3; ++frame) {
        ExpectFrame([&](Painter& painter) { painter.Draw({.texture = &texture}, Quad(Large)); }, {{{0, 0}, Red}});
        SDL_Event lost{.type = SDL_RENDER_DEVICE_RESET};
        // Sent after the second frame, so the third is the one that has to bring the picture back.
        // SDL copies the event into its queue, so the local one may go.
        if (frame == 1) SDL_PushEvent(&lost);
    }
}

TEST(Drawing, SumsDifferWithWhatIsSeen) {
    Painter sketch;
    sketch.OnlySum();
    const auto sum = [&](Rect at, Color color) {
        // Begin has to start a new sum: the first check draws the same thing twice and expects the
        // same number.
        sketch.Begin(Screen, TenPixelsPerUnit, Black);
        sketch.Draw({}, Quad(at, color));
        return sketch.Sum();
    };
    EXPECT_EQ(sum(Large, Red), sum(Large, Red));
    EXPECT_NE(sum(Large, Red), sum(Large, Green));
    EXPECT_NE(sum(Large, Red), sum({{-4, -4}, {4, 3}}, Red));
}

TEST(Drawing, AStrokeHasRoundEndsAndADentPushesAside) {
    Object object("Stroke");
    auto& line = object.Add<Line>();
    line.points = {{-3, 0}, {0, 0}, {0, 3}};
    // The stroke reaches one unit to either side. Its round end at (-3, 0) covers (-3.7, 0) but
    // not (-3.9, 0.9), which is about 1.27 away and would be red with a square end.
    line.width = 2;
    line.color = Red;
    ExpectFrame([&](Painter& painter) { line.Draw(painter); }, {{{-2, 0.7f}, Red},
                                                                {{-2, 1.3f}, Black},
                                                                {{-3.7f, 0}, Red},
                                                                {{-3.9f, 0.9f}, Black},
                                                                {{0.7f, 2}, Red},
                                                                {{1.3f, 2}, Black}});

    Bitmap halves = Plain(64, 1, Red);
    // 64 pixels span eight units, so green begins at x = 0.5 and (0.7, 0) is green when nothing is
    // dented.
    for (int x = 36; x < 64; ++x) std::swap(halves.At(x, 0)[0], halves.At(x, 0)[1]);  // green
    Texture texture(halves);
    for (bool isDented : {false, true}) {
        Mesh mesh;
        // The dent pushes the picture outwards from its centre, so red from further in appears at
        // (0.7, 0). The other two points lie beyond its radius of 2 and must not change.
        mesh.AddDented(Large, {{0, 0}, 2, isDented ? 0.8f : 0}, White);
        ExpectFrame([&](Painter& painter) { painter.Draw({.texture = &texture}, mesh); },
                    {{{0.7f, 0}, isDented ? Red : Green}, {{0.7f, 3}, Green}, {{3, 0}, Green}});
    }
}

TEST(Packer, GivesRoomOnceAndTakesItBack) {
    Packer packer(256, 256);
    // A fixed seed makes each run take and free the same sizes, so a failure can be repeated.
    std::mt19937 random(1);
    std::vector<int> taken(256 * 256);
    std::vector<Packer::Slot> slots;
    auto mark = [&](const Packer::Slot& slot, int change) {
        // Counts the holders of each cell. After taking, a cell must stand at exactly 1, and 2
        // would mean that two slots overlap; after freeing it must be back at 0.
        for (int y = slot.y; y < slot.y + slot.height; ++y)
            for (int x = slot.x; x < slot.x + slot.width; ++x) ASSERT_EQ(taken.at(y * 256 + x) += change, change > 0);
    };
    for (int round = 0; round < 2000; ++round) {
        if (auto slot = packer.Take(1 + int(random() % 60), 1 + int(random() % 60))) {
            mark(*slot, 1);
            slots.push_back(*slot);
        } else {
            // When there is no room, a random slot is moved to the back and freed, so room comes
            // back in an order unlike that of taking.
            std::swap(slots[random() % slots.size()], slots.back());
            mark(slots.back(), -1);
            packer.Free(slots.back());
            slots.pop_back();
        }
    }
    for (auto& slot : slots) packer.Free(slot);
    // The full square fits only if the freed pieces have been joined into one again.
    EXPECT_TRUE(packer.Take(256, 256));
}

class ArtTest : public testing::Test {
  protected:
    void SetUp() override {
        Files::SetDataFolders({folder});
        // Art found by an earlier test could otherwise answer for a file of the same name.
        Art::ForgetUnused();
    }
    void TearDown() override { ResetWorld(); }
    /// Red in the left half of a hundred pixels.
    void WriteSvg(const std::string& path, const std::string& size) {
        // size goes into the tag as written, so a test can give width and height in any unit or
        // add a viewBox. The red square is 50 wide and leaves the rest transparent.
        Files::Write(folder + "/" + path, "<svg xmlns='http://www.w3.org/2000/svg' " + size +
                                              "><path d='M0 0h50v50h-50z' fill='red'/></svg>");
    }

    // The process id keeps test programs that run side by side out of each other's files.
    const std::string folder = testing::TempDir() + "art_test_" + std::to_string(getpid());
};

TEST_F(ArtTest, IsSeldomMadeAgainInASlowZoomThoughItIsShownTwice) {
    WriteSvg("art/leg.svg", "width='100' height='50'");
    auto art = Art::Find("leg");
    Painter painter;
    std::set<Texture*> made;
    // 200 widths from 100 to 199.5, each asked for twice as two legs of the same size would do. A
    // new texture for each width would make 200, where three are allowed.
    for (float width = 100; width < 200; width += 0.5f) {
        ASSERT_TRUE(painter.Begin({16, 16}, {}, Black));
        for (int leg = 0; leg < 2; ++leg) made.insert(&art->TextureFor(painter, {}, {width, width / 2}));
        painter.End();
    }
    EXPECT_LE(made.size(), 3u);
}

TEST_F(ArtTest, FindsTheNearestPictureOfAName) {
    WriteSvg("levels/Level1/sea.svg", "width='100' height='50'");
    WriteSvg("art/sea.svg", "width='200px' height='50px'");
    // A size in em says nothing about pixels, so the viewBox has to give it: 300 by 50 makes 3 by
    // 0.5 units, at 100 pixels to the unit.
    WriteSvg("art/things/cup.svg", "width='1em' height='1em' viewBox='0 0 300 50'");
    struct Case {
        const char *name, *folder;
        float width;
    };
    // The picture in the named folder comes first, then those under art. Level2 has no sea of its
    // own and so gets the wide one, and cup is found with or without its subfolder.
    for (auto& [name, folder, width] : std::vector<Case>{{"sea", "levels/Level1", 1},
                                                         {"sea", "levels/Level2", 2},
                                                         {"sea", "", 2},
                                                         {"cup", "levels/Level1", 3},
                                                         {"things/cup", "", 3}}) {
        auto art = Art::Find(name, folder);
        ASSERT_TRUE(art) << name;
        EXPECT_EQ(art->NaturalSize(), Vector2(width, 0.5f)) << name << " from " << folder;
    }
    EXPECT_FALSE(Art::Find("cups", "levels/Level1"));

    auto sea = Art::Find("sea", "levels/Level1");
    // The place is given in parts of the picture: 0.25 lies in the red half, 0.75 in the
    // transparent one.
    EXPECT_EQ(sea->AlphaAt({0.25f, 0.5f}), 1);
    EXPECT_EQ(sea->AlphaAt({0.75f, 0.5f}), 0);
}

TEST_F(ArtTest, AMaskWithoutAPictureIsARectangleAloneOrBesideAnother) {
    WriteSvg("room/flag.svg", "width='100' height='50'");
    // Both flags are 16 wide and centred on x = 4, so their red halves fill x from -4 to 4. Hole
    // spans x from -1 to 1 and y from -3 to 3: In may show only within it, Out only around it.
    auto data = Data::Parse(R"(
object: Room
children:
  - {object: In, at: [4, 2], picture: {art: flag, width: 16, height: 2, maskInteraction: VisibleInsideMask}}
  - {object: Out, at: [4, -3], picture: {art: flag, width: 16, height: 6, maskInteraction: VisibleOutsideMask}}
  - {object: Hole, mask: {width: 2, height: 6}}
  - {object: Other, at: [0, 7], mask: {width: 1, height: 1}}
)",
                            "room/room.yaml");
    Object& room = scene.Root().Adopt(BuildObject(data, "room"));
    // Other lies away from all the points checked, so a second mask must change nothing there.
    for (bool hasOther : {false, true}) {
        room.Find("Other")->SetShown(hasOther);
        ExpectFrame(
            [](Painter& painter) { scene.Draw(painter); },
            {{{0, 2}, Red}, {{2, 2}, Black}, {{0, -2}, Black}, {{-2, -2}, Red}, {{2, -2}, Red}, {{0, -5}, Red}});
    }
}

TEST_F(ArtTest, APartOfAFigureIsDrawnInItsOwnPlace) {
    WriteSvg("room/flag.svg", "width='100' height='50'");
    // The girl's order of -1 puts her behind the black wall. Hat draws her slot at order 1
    // instead, so the red half of that two-unit picture shows in front of it at (-0.5, 0).
    auto data = Data::Parse(R"(
object: Room
children:
  - {object: Wall, picture: {art: flag, width: 4, color: [0, 0, 0]}}
  - object: Girl
    character:
      order: -1
      who: {pixels per unit: 1, bones: {body: {}}, slots: [{slot: hat, in: body, width: 2, shows: flag}]}
  - {object: Hat, components: [SkeletonPart: {skeleton: Girl, slots: [hat], order: 1}]}
)",
                            "room/room.yaml");
    Object& room = scene.Root().Adopt(BuildObject(data, "room"));
    ExpectFrame([](Painter& painter) { scene.Draw(painter); }, {{{-0.5f, 0}, Red}, {{-1.5f, 0}, Black}});
    // With Hat hidden, nothing may draw the slot in front of the wall any more.
    room.Find("Hat")->Hide();
    ExpectFrame([](Painter& painter) { scene.Draw(painter); }, {{{-0.5f, 0}, Black}});
}

TEST_F(ArtTest, StandsInTheSceneAsAuthored) {
    WriteSvg("room/flag.svg", "width='100' height='50'");
    // Front covers Back despite its lower order, because the layer counts first. Flipped is
    // mirrored about its pivot before the turn by 90 degrees, so it lies to the right of x = 0 and
    // not to the left. The mask Hole uses the alpha of its picture: scaled to two units, it lets
    // Cut through only for x from -3 to -2.
    auto data = Data::Parse(R"(
object: Room
children:
  - {object: Front, at: [0, 2], picture: {art: flag, width: 4, layer: Above, order: -2, color: [0, 0, 0]}}
  - {object: Back, at: [0, 2], picture: {art: flag, width: 8}}
  - {object: Flipped, at: [0, -2], angle: 90, picture: {art: flag, height: 2, pivot: [0, 0], flipY: true}}
  - {object: Cut, at: [0, -6], picture: {art: flag, width: 8, maskInteraction: VisibleInsideMask}}
  - {object: Hole, at: [-2, -6], scale: 2, mask: {art: flag, width: 1, height: 1}}
)",
                            "room/room.yaml");
    Object& room = scene.Root().Adopt(BuildObject(data, "room"));
    ExpectFrame([](Painter& painter) { scene.Draw(painter); }, {{{-3, 2}, Red},
                                                                {{-1, 2}, Black},
                                                                {{1, 2}, Black},
                                                                {{1, -1}, Red},
                                                                {{1, 1}, Black},
                                                                {{-1, -1}, Black},
                                                                {{-2.5f, -6}, Red},
                                                                {{-1.5f, -6}, Black},
                                                                {{-3.5f, -6}, Black}});

    auto flipped = room.Find("Flipped")->Get<Picture>();
    // Only the height was given; the width follows from the picture, which is twice as wide as
    // high.
    EXPECT_EQ(flipped->Size(), Vector2(4, 2));
    const Rect bounds = flipped->Bounds();
    EXPECT_NEAR(Distance(bounds.min, {0, -2}) + Distance(bounds.max, {2, 2}), 0, 1e-5);

    // A name that is not found is reported and the art shown before is kept.
    flipped->SetArt("flog");
    ExpectErrors({"there is no picture 'flog'"});
    EXPECT_TRUE(flipped->art);

    auto& icon = room.AddChild("Icon").Add<Image>();
    icon.SetArt("flag");
    icon.SetArt("flog");
    ExpectErrors({"there is no picture 'flog'"});
    EXPECT_EQ(icon.art, flipped->art);

    auto& sparks = room.AddChild("Sparks").Add<Particles>();
    sparks.art = {flipped->art};
    // Without speed and spin the single particle stays upright at the origin. Its red half then
    // covers x from -2 to 0.
    sparks.speed = sparks.spin = {};
    sparks.size = {4, 4};
    sparks.burst = 1;
    sparks.Play();
    // Drawn by itself rather than with the scene, so that nothing else in the room shows.
    ExpectFrame([&](Painter& painter) { sparks.Draw(painter); }, {{{-1, 0}, Red}, {{-3, 0}, Black}});

    auto& ember = room.AddChild("Ember").Add<GlowingPicture>();
    ember.art = flipped->art;
    ember.width = 4;
    ember.color = {0.25f, 0.25f, 0.25f};
    // Glow adds to the colour in proportion: 0.25 becomes 0.375 at 0.5 and 0.75 at 2, so it is not
    // cut off at 1.
    for (float glow : {0.f, 0.5f, 2.f}) {
        ember.SetGlow(glow);
        ExpectFrame([&](Painter& painter) { ember.Draw(painter); }, {{{-1, 0}, {0.25f * (1 + glow), 0, 0}}});
    }
}
