// The interface: boxes find their places, and fingers do what a player expects.
#include <gtest/gtest.h>

#include "engine/animation/tween.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/painter.h"
#include "engine/graphics/picture.h"
#include "engine/physics/physics.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/widgets/button.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/label.h"
#include "engine/widgets/layout_group.h"
#include "engine/widgets/scroll_view.h"
#include "tests/support/world.h"

namespace {

// Gives each test a scene with one camera on a 1080 by 1920 screen. Scene, device, input and
// physics are shared by the whole program, so TearDown resets the world to keep one test from
// leaking into the next.
class InterfaceTest : public testing::Test {
  protected:
    void SetUp() override {
        UseScreen({1080, 1920});
        scene.Root().AddChild("Camera").Add<Camera>().SetSize(5);
    }
    void TearDown() override { ResetWorld(); }

    // Makes the whole screen safe. A test that wants unsafe edges has to set safeArea after this,
    // as SetUp has already called it.
    static void UseScreen(Vector2 size) {
        device.screenSize = size;
        device.safeArea = {{}, size};
    }
    // The scene's root takes over the object, so the reference holds until the object is destroyed
    // or the world is reset.
    static Object& Build(const std::string& yaml) {
        return scene.Root().Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), ""));
    }
    /// In design pixels from the canvas's middle.
    static Rect OnCanvas(Object& object) {
        // Takes the box's corners into the world and back into the canvas, so neither camera nor
        // canvas scale shows in the result. Two corners are enough only while nothing is turned,
        // and the object must stand below a canvas.
        const Affine inner = object.GetAbove<Canvas>()->object->World().Inverse() * object.World();
        const Rect area = object.GetBox()->Area();
        return {inner * area.min, inner * area.max};
    }
    // The distance away is in screen pixels, with y growing upwards. On the 1080 by 1920 screen
    // these are as large as the canvas's design pixels.
    static Vector2 ScreenPlace(const Object& object, Vector2 away = {}) {
        return Camera::Main()->ToScreen(object.Position()) + away;
    }
    static void Frames(int count) {
        while (count--) scene.Frame(1 / 60.0);
    }
    // The finger stays down for two frames, and one more frame after the release lets the
    // interface answer before the test looks.
    static void Tap(Vector2 place) {
        input.Press(0, place);
        Frames(2);
        input.Release(0, place);
        Frames(1);
    }
    // Moves in ten equal steps with a frame after each, so 200 pixels go by at 20 a frame. The
    // finger stays down at the end; a test that wants it lifted must call Release itself.
    static void Drag(Vector2 from, Vector2 to) {
        input.Press(0, from);
        Frames(1);
        for (int i = 1; i <= 10; ++i) {
            input.Move(0, Mix(from, to, float(i) / 10));
            Frames(1);
        }
    }
};

/// Asks for its place while the scene is still being read, as step lists do.
class Surveyor : public Component {
  public:
    struct Spot {
        Vector2 at;
        // Ignores the value in the file and asks the object being read for its position, which
        // forces places to be worked out while later objects are still missing.
        void Read(Reader& reader, const Data&) { at = reader.place->Position(); }
    };
    Spot spot;

    FIELDS(Surveyor, spot)
};
// Makes the type known by name, so that the YAML in a test below can list it among its components.
COMPONENT(Surveyor, Component)

void ExpectNear(const Rect& is, const Rect& wanted, const std::string& about) {
    // A failure is reported here and not in the calling test, so the text in about is what tells
    // the cases apart.
    EXPECT_NEAR(is.min.x, wanted.min.x, 0.1f) << about;
    EXPECT_NEAR(is.min.y, wanted.min.y, 0.1f) << about;
    EXPECT_NEAR(is.max.x, wanted.max.x, 0.1f) << about;
    EXPECT_NEAR(is.max.y, wanted.max.y, 0.1f) << about;
}

// Places

TEST_F(InterfaceTest, BoxesStandWhereTheirAnchorsSay) {
    // Leaves 60 pixels unsafe at the bottom and 1920 - 1820 = 100 at the top, so "safe" reaches
    // from -960 + 60 = -900 to 960 - 100 = 860.
    device.safeArea = {{0, 60}, {1080, 1820}};
    // A box hangs by the corner or edge its anchor names: top-left at [40, -30] puts its top left
    // corner at (-540 + 40, 960 - 30) = (-500, 930). A pivot of its own doesn't shift it. Four
    // margins are left, top, right, bottom; two are the sides and then top and bottom. A zero in
    // largest sets no limit, so [300, 50] is cut to 200 wide and raised to 80 high.
    const std::pair<const char*, Rect> cases[] = {
        {"{size: [100, 50]}", {{-50, -25}, {50, 25}}},
        {"{anchor: top-left, at: [40, -30], size: [100, 50]}", {{-500, 880}, {-400, 930}}},
        {"{anchor: bottom-right, size: [100, 50]}", {{440, -960}, {540, -910}}},
        {"{anchor: left, at: [10, 5], size: [100, 50], pivot: [0, 0]}", {{-530, -20}, {-430, 30}}},
        {"fill", {{-540, -960}, {540, 960}}},
        {"{anchor: fill, margin: [10, 20, 30, 40]}", {{-530, -920}, {510, 940}}},
        {"{anchor: fill-top, margin: [20, 0], size: [0, 160]}", {{-520, 800}, {520, 960}}},
        {"{anchor: fill-left, size: [90, 0]}", {{-540, -960}, {-450, 960}}},
        {"safe", {{-540, -900}, {540, 860}}},
        {"{anchor: safe-top, size: [0, 100]}", {{-540, 760}, {540, 860}}},
        {"{size: [300, 50], largest: [200, 0], smallest: [0, 80]}", {{-100, -40}, {100, 40}}},
    };
    Object& canvas = Build("{object: Hud, canvas: 1}");
    for (auto& [box, wanted] : cases) {
        auto added = BuildObject(Data::Parse(std::string("{object: Part, box: ") + box + "}", "test.yaml"), "");
        ExpectNear(OnCanvas(canvas.Adopt(std::move(added))), wanted, box);
    }
}

TEST_F(InterfaceTest, WhatMovesABoxMovesItForGood) {
    Object& canvas = Build(R"(
object: Hud
canvas: 1
children:
  - object: Panel
    box: {anchor: bottom, size: [400, 200]}
    children: [{object: Star, box: {anchor: top-right, at: [-10, -10], size: [20, 20]}}]
)");
    Object& star = *canvas.Find("Panel/Star");
    // Moving the object by hand is written back into the box: -10 - 30 = -40. Otherwise the next
    // layout would put the star back where it was.
    star.SetLocalPosition(star.LocalPosition() + Vector2{-30, 0});
    EXPECT_EQ(star.GetBox()->At(), (Vector2{-40, -10}));
    // The panel now spans -300 to 300 and its top is at -760, so the star's top right corner goes
    // to (300 - 40, -760 - 10) = (260, -770).
    canvas.Find("Panel")->GetBox()->SetSize({600, 200});
    ExpectNear(OnCanvas(star), {{240, -790}, {260, -770}}, "keeps to the corner");

    const Vector2 before = star.Position();
    // A new parent means new anchors, yet the star has to stay where it is seen.
    star.SetParent(canvas);
    EXPECT_LT(Distance(star.Position(), before), 0.001f);
    Object& copy = Clone(*canvas.Find("Panel"), canvas);
    EXPECT_EQ(copy.Position(), canvas.Find("Panel")->Position());
}

TEST_F(InterfaceTest, CanvasesFollowTheCamera) {
    // The cell is 100 high and stands on the bottom edge, so its middle is 50 design pixels above
    // it on each of the screens.
    Object& cell = *Build(R"(
object: Hud
canvas: 1
children: [{object: Cell, box: {anchor: bottom, size: [200, 100]}, collider: {size: [200, 100]}}]
)")
                        .Find("Cell");
    Camera& camera = *Camera::Main();
    for (Vector2 screen : {Vector2{1080, 1920}, Vector2{1080, 2520}, Vector2{1536, 2048}}) {
        UseScreen(screen);
        Frames(1);
        // The camera moves after the frame has run, and no other frame follows before the checks.
        // The canvas has to catch up as soon as a place is asked for.
        camera.object->SetPosition({3, -7});
        camera.SetSize(2.5f);
        // The smaller of the two ratios applies: 2048 / 1920 is about 1.07, while 1536 / 1080 is
        // about 1.42. The 2520 high screen is fitted by its width, so its scale stays 1.
        const float pixel = screen.x == 1536 ? 2048 / 1920.f : 1;  // tablets fit the height
        const Vector2 expected = {screen.x / 2, 50 * pixel};
        EXPECT_LT(Distance(ScreenPlace(cell), expected), 0.01f);
        // In the same frame, and up to its edge.
        EXPECT_EQ(physics.Pick(camera.ToWorld(expected + Vector2{98 * pixel, 0})), cell.Get<Collider>());
        // The cell is 200 wide, so its edge is 100 from the middle: 98 still hits and 102 misses.
        EXPECT_EQ(physics.Pick(camera.ToWorld(expected + Vector2{102 * pixel, 0})), nullptr);
        camera.object->SetPosition({});
        camera.SetSize(8);
        // Picks before asking for any position, so physics by itself must notice that the camera
        // has moved again.
        EXPECT_EQ(physics.Pick(camera.ToWorld(expected + Vector2{98 * pixel, 0})), cell.Get<Collider>());
    }
}

TEST_F(InterfaceTest, LayoutsLineUpWhatIsShown) {
    struct Case {
        std::string layout, children;
        // In canvas pixels, one for each child in order. A hidden child keeps an empty entry so
        // that the numbers still match.
        std::vector<Rect> wanted;
    };
    const std::string three =
        "{object: A, box: {size: [100, 40]}}, {object: B, box: {size: [60, 60]}}, "
        "{object: C, box: {size: [40, 40]}}";
    // The group spans -200 to 200 and -100 to 100. Three children in a row need 100 + 10 + 60 + 10
    // + 40 = 220, so a centred row starts at -110. A hidden child takes neither room nor spacing:
    // the filling one gets 400 - 90 - 10 = 300. In the grid a child keeps its size in the middle
    // of its cell, even where it is higher than the cell, and a last row that isn't full is
    // centred.
    const Case cases[] = {
        {"row: {spacing: 10}", three, {{{-110, -20}, {-10, 20}}, {{0, -30}, {60, 30}}, {{70, -20}, {110, 20}}}},
        {"row: {spacing: 10, align: top-left, padding: [5, 7]}",
         three,
         {{{-195, 53}, {-95, 93}}, {{-85, 33}, {-25, 93}}, {{-15, 53}, {25, 93}}}},
        {"column: {spacing: 10, align: top}",
         three,
         {{{-50, 60}, {50, 100}}, {{-30, -10}, {30, 50}}, {{-20, -60}, {20, -20}}}},
        {"row: {spacing: 10}",
         "{object: A, box: fill}, {object: B, hidden: true, box: {size: [60, 60]}}, {object: C, box: {size: [90, 40]}}",
         {{{-200, -100}, {100, 100}}, {}, {{110, -20}, {200, 20}}}},
        {"grid: {columns: 2, cell: [100, 50], spacing: 10}",
         three,
         {{{-105, 10}, {-5, 50}}, {{25, 0}, {85, 60}}, {{-20, -50}, {20, -10}}}},
    };
    for (auto& [layout, children, wanted] : cases) {
        Object& canvas = Build("{object: Hud, canvas: 1, children: [{object: Group, box: {size: [400, 200]}, " +
                               layout + ", children: [" + children + "]}]}");
        for (size_t i = 0; i < wanted.size(); ++i)
            if (auto& part = *canvas.Children()[0]->Children()[i]; part.IsShown())
                ExpectNear(OnCanvas(part), wanted[i], layout + " " + part.name);
        canvas.Destroy();
    }
}

TEST_F(InterfaceTest, PanelsGrowWithWhatTheyHold) {
    Object& panel = *Build(R"(
object: Hud
canvas: 1
children:
  - object: Panel
    box: {anchor: top}
    column: {spacing: 10, padding: 20}
    children:
      - {object: A, box: {size: [100, 40]}}
      - {object: B, box: {anchor: fill-top, size: [0, 30]}}
)")
                         .Find("Panel");
    // The panel has no size of its own: 100 + 2 * 20 = 140 wide and 20 + 40 + 10 + 30 + 20 = 120
    // high, hanging from the top at 960. The child that fills adds its height but no width.
    ExpectNear(OnCanvas(panel), {{-70, 840}, {70, 960}}, "two");
    ExpectNear(OnCanvas(*panel.Find("B")), {{-50, 860}, {50, 890}}, "fills the column");
    // No frame runs before the next check, so the layout must leave out a child as soon as it is
    // marked to go. What remains is 2 * 20 = 40 wide and 20 + 30 + 20 = 70 high.
    panel.Find("A")->Destroy();
    ExpectNear(OnCanvas(panel), {{-20, 890}, {20, 960}}, "one is about to go");

    // Has no canvas above it, so its box is measured in the scene: 100 + 2 * 50 = 200 at a scale
    // of 0.01 makes 2 units, from (1, 2) to (3, 4). The collider takes its size from the box, and
    // the picks below lie just inside and just outside.
    Object& bubble = Build(R"(
object: Bubble
at: [1, 2]
scale: 0.01
box: {pivot: [0, 0]}
row: {padding: 50}
collider: Box
children: [{object: Text, box: {size: [100, 100]}}]
)");
    EXPECT_EQ(physics.Pick({2.9f, 3.9f}), bubble.Get<Collider>()) << "stands in the scene just as well";
    EXPECT_EQ(physics.Pick({0.9f, 3.9f}), nullptr);
}

TEST_F(InterfaceTest, BoxesAreLaidOutAnewWhenAPlaceWasAskedForBeforeTheyWereRead) {
    // Asks comes first in the list, so the position is worked out before Bubble and Tail have been
    // read. What was laid out then must not be kept once they arrive.
    Object& scenery = Build(R"(
object: Scenery
children:
  - {object: Asks, components: [Surveyor: {spot: here}]}
  - object: Bubble
    box: {size: [200, 100]}
    children: [{object: Tail, box: {anchor: bottom-left, size: [54, 57]}}]
)");
    EXPECT_EQ(scenery.Find("Bubble/Tail")->GetBox()->Size(), (Vector2{54, 57}));
}

TEST_F(InterfaceTest, AChangeDeepInsideMovesAllThatItWouldHaveMovedFromTheBeginning) {
    // SIZE is a gap filled in later, and the capital PANEL in the surroundings below is another.
    // The object's name Panel isn't mistaken for it, as the search minds capitals.
    const std::string panel =
        "column: {padding: 10}, children: [{object: Deep, box: {size: SIZE}}, {object: Wide, box: fill-top}]";
    // The deep change has to travel through different parents: one of fixed size, a row, a column,
    // and a grid that is as high as what it holds.
    for (std::string around : {
             "box: {size: [500, 300]}, children: [{object: Panel, box: top, PANEL}]",
             "box: fill, row: 5, children: [{object: Panel, box: {size: [0, 90]}, PANEL}, {object: Next, box: {size: "
             "[40, 40]}}]",
             "box: fill-top, column: 5, children: [{object: Panel, box: fill, PANEL}, {object: Next, box: {size: [40, "
             "40]}}]",
             "box: {size: [500, 0]}, grid: 2, children: [{object: Panel, box: fill, PANEL}, {object: Next, box: {size: "
             "[40, 40]}}]",
         }) {
        around.replace(around.find("PANEL"), 5, panel);
        auto build = [&](const std::string& size) -> Object& {
            std::string yaml = "{object: Hud, canvas: 1, children: [{object: Around, " + around + "}]}";
            return Build(yaml.replace(yaml.find("SIZE"), 4, size));
        };
        // The same tree twice, once with the small box and once with the final one. After the
        // change both must look the same, so no numbers need to be worked out by hand.
        Object &changed = build("[100, 40]"), &fresh = build("[160, 70]");
        // Called only to have everything laid out with the old size. Without it the first layout
        // would happen after the change and prove nothing.
        OnCanvas(*changed.FindBelow("Deep"));
        changed.FindBelow("Deep")->GetBox()->SetSize({160, 70});
        // Next is missing from the first of the surroundings, so names that aren't found are
        // passed over.
        for (auto name : {"Around", "Panel", "Deep", "Wide", "Next"})
            if (auto part = fresh.FindBelow(name))
                ExpectNear(OnCanvas(*changed.FindBelow(name)), OnCanvas(*part), around + name);
        changed.Destroy();
        fresh.Destroy();
    }
}

TEST_F(InterfaceTest, TextsAndPicturesSizeThemselvesByTheirBoxes) {
    Object& hud = Build(R"(
object: Hud
canvas: 1
children:
  - {object: Bubble, box: {largest: [300, 0]}, label: {text: One line, size: 40}}
  - {object: Thing, box: {size: [100, 80]}, picture: {art: }}
)");
    const Rect line = OnCanvas(*hud.Find("Bubble"));
    EXPECT_LT(line.Size().x, 250);
    // A bubble without a size follows its text, but only up to 300 wide; from there on it grows in
    // height, to at least two lines.
    hud.Find("Bubble")->Get<Label>()->SetText("A text that is too long for one line of it");
    const Rect lines = OnCanvas(*hud.Find("Bubble"));
    EXPECT_GT(lines.Size().x, 200);
    EXPECT_LE(lines.Size().x, 300);
    EXPECT_GT(lines.Size().y, 2 * line.Size().y - 1);

    auto& picture = *hud.Find("Thing")->Get<Picture>();
    picture.art = Art::Make(Bitmap(30, 10));
    // The art keeps its shape within the 100 by 80 box: the smaller of 100 / 30 and 80 / 10
    // applies, which gives 100 by 33.3.
    EXPECT_EQ(picture.Size().x, 100);
    EXPECT_NEAR(picture.Size().y, 33.3f, 0.1f);
}

TEST_F(InterfaceTest, GroupsFadeListsCutAndFillsFill) {
    // A tenth of the usual screen, so one pixel of the frame covers ten design pixels and the
    // picture to read back stays small. It has to be set before the canvas is built and drawn.
    UseScreen({108, 192});
    Build(R"(
object: Hud
canvas: 1
children:
  - {object: Clock, box: {at: [0, 600], size: [200, 200]}, image: {fill: Clockwise, amount: 0.5}}
  - object: Faded
    box: {at: [0, 300], size: [200, 200]}
    components: [CanvasGroup: {alpha: 0.5}]
    children:
      - {object: Behind, box: fill, image: {}}
      - {object: Off, box: fill, image: {}, button: {interactable: false, disabledColor: [1, 0, 0, 1]}}
  - object: List
    box: {size: [400, 200]}
    scroll: {horizontal: true}
    children:
      - object: Cells
        box: left
        row: 0
        children:
          - {object: Cell, box: {size: [600, 100]}, image: {}}
          - {object: Lifted, box: {size: [100, 100]}, image: {order: 1}}
)");
    Frames(1);
    Painter painter;
    ASSERT_TRUE(painter.Begin(device.screenSize, Camera::Main()->WorldToScreen(), {0, 0, 0}));
    scene.Draw(painter);
    const Bitmap frame = painter.Read();
    painter.End();
    // The faded group must be put together first and faded as a whole, which leaves red at 255 / 2
    // and no green. Fading each image by itself would let the white one shine through, with about
    // 191 red and 64 green. The list shows -200 to 200, so the wide cell is cut at 250, although
    // it reaches to 400.
    const std::tuple<Vector2, int, int> points[] = {
        {{50, 600}, 255, 255}, {{-50, 600}, 0, 0},  // right half of the clock
        {{0, 300}, 128, 0},                         // half seen and red, without what it hides
        {{150, 0}, 255, 255},  {{250, 0}, 0, 0},    // inside and outside the list
        {{450, 0}, 255, 255},                       // lifted out of it
    };
    for (auto& [place, red, green] : points) {
        // The middle of the frame is (54, 96), and its rows count downwards while the canvas's y
        // grows upwards. The place (50, 600) is therefore read at column 59, row 36.
        const uint8_t* pixel = frame.At(int(54 + place.x / 10), int(96 - place.y / 10));
        EXPECT_NEAR(pixel[0], red, 2) << place.x << ", " << place.y;
        EXPECT_NEAR(pixel[1], green, 2) << place.x << ", " << place.y;
    }
}

// Scrolling

class ScrollTest : public InterfaceTest {
  protected:
    // Ten cells of 100 stand in a window of 400, so the content can move by 1000 - 400 = 600
    // pixels, and a scroll position of 1 means all of them.
    void SetUp() override {
        InterfaceTest::SetUp();
        std::string cells;
        for (int i = 0; i < 10; ++i)
            cells += "{object: Cell" + std::to_string(i) +
                     ", box: {size: [100, 100]}, button: {}, collider: {size: [100, 100]}},";
        Object& hud = Build(
            "{object: Hud, canvas: 1, children: [{object: Bar, box: {size: [400, 120]}, "
            "scroll: {horizontal: true}, children: [{object: Cells, box: center, row: 0, children: [" +
            cells + "]}]}]}");
        bar = hud.Find("Bar")->Get<ScrollView>();
    }
    // Looked up by name each time; an index outside 0 to 9 finds nothing and must not be used.
    Object& Cell(int i) { return *bar->object->Find("Cells/Cell" + std::to_string(i)); }

    ScrollView* bar = nullptr;
};

TEST_F(ScrollTest, ShowsThePartThatIsAskedFor) {
    EXPECT_EQ(bar->HorizontalPosition(), 0);
    ExpectNear(OnCanvas(Cell(0)), {{-200, -50}, {-100, 50}}, "start");
    // Cell 4 begins at -200 + 4 * 100 = 200, just beyond the window's right edge.
    EXPECT_EQ(physics.Pick(Cell(4).Position()), nullptr) << "outside the window nothing can be touched";

    // Half of 600 is 300, which brings cell 3 to the left edge and cell 4 into view.
    bar->SetHorizontalPosition(0.5f);
    ExpectNear(OnCanvas(Cell(3)), {{-200, -50}, {-100, 50}}, "middle");
    EXPECT_EQ(physics.Pick(Cell(4).Position()), Cell(4).Get<Collider>());
    bar->SetHorizontalPosition(1);
    // The two cells left need only 200 of the 400, so there is nothing to scroll and the position
    // of 1 no longer matters.
    for (int i = 0; i < 8; ++i) Cell(i).Hide();
    ExpectNear(OnCanvas(Cell(8)), {{-100, -50}, {0, 50}}, "few stand in the middle, as their anchor says");
}

TEST_F(ScrollTest, FollowsTheFingerAndGlidesOn) {
    int clicks = 0;
    // Counts clicks on all cells together, as the one under the finger changes while the list
    // moves.
    for (int i = 0; i < 10; ++i) Cell(i).Get<Button>()->clicked.Add(bar, [&] { ++clicks; });
    const Vector2 start = ScreenPlace(*bar->object, {100, 0});
    Tap(start);
    EXPECT_EQ(clicks, 1);

    TimeHold hold{"the test"};  // the interface moves while the game stands still
    // 200 of 600 pixels would be 0.333 if all of the movement counted. The bounds leave room for a
    // part at the start that is needed to tell a drag from a tap.
    Drag(start, start - Vector2{200, 0});
    const float held = bar->HorizontalPosition();
    EXPECT_GT(held, 0.2f);
    EXPECT_LT(held, 0.34f);
    input.Release(0, start - Vector2{200, 0});
    Frames(10);
    EXPECT_GT(bar->HorizontalPosition(), held);
    // Touches the list while it is still gliding, so this tap may only stop it. The count stays at
    // the one click from before.
    Tap(start);  // stops it
    EXPECT_EQ(clicks, 1) << "neither a drag nor the touch that ends its glide is a click";

    // Time for the list to come to rest, so that the next drag isn't mixed with what is left of
    // the glide.
    Frames(200);
    Drag(start, start + Vector2{900, 0});
    EXPECT_LT(bar->HorizontalPosition(), 0) << "gives way past its end";
    input.Release(0, start + Vector2{900, 0});
    // Once let go, the list has to come back from beyond its end, and to exactly 0.
    Frames(200);
    EXPECT_EQ(bar->HorizontalPosition(), 0);

    bar->SetHorizontal(false);
    Drag(start, start - Vector2{200, 0});
    EXPECT_EQ(bar->HorizontalPosition(), 0);
}

TEST_F(ScrollTest, FollowsTheNewestFingerAlone) {
    // The window reaches 200 to either side, so both fingers, at 150 and at -150, touch the list.
    const Vector2 start = ScreenPlace(*bar->object, {150, 0}), second = start - Vector2{300, 0};
    Drag(start, start - Vector2{100, 0});
    // The first finger stays down and still, so any movement after this would come from the second
    // one.
    Frames(60);
    const float held = bar->HorizontalPosition();
    input.Press(1, second);
    Frames(10);
    EXPECT_EQ(bar->HorizontalPosition(), held);
    // The older finger moves back by 100 pixels, which would shift the list if it were still
    // followed.
    input.Move(0, start);
    Frames(2);
    EXPECT_EQ(bar->HorizontalPosition(), held);
    // Lifting the newer finger neither hands the list back to the older one nor starts a glide.
    input.Release(1, second);
    Frames(100);
    EXPECT_EQ(bar->HorizontalPosition(), held);
}

// Fingers

class ButtonTest : public InterfaceTest {
  protected:
    // The two buttons reach from -50 to 50 and from 100 to 200, with a gap of 50 between them.
    // Dark covers the whole canvas once a test shows it.
    void SetUp() override {
        InterfaceTest::SetUp();
        hud = &Build(R"(
object: Hud
canvas: 1
components: [CanvasGroup]
children:
  - {object: Hint, box: {at: [0, 0], size: [100, 100]}, button: {}}
  - {object: Next, box: {at: [150, 0], size: [100, 100]}, button: {}}
  - {object: Dark, hidden: true, box: fill, components: [Veil]}
)");
        button = hud->Find("Hint")->Get<Button>();
        button->clicked.Add(button, [this] { ++clicks; });
        hud->Find("Next")->Get<Button>()->clicked.Add(button, [this] { ++nextClicks; });
        // Worked out once, which holds as long as no test here moves the camera or the button.
        middle = ScreenPlace(*button->object);
    }

    Object* hud = nullptr;
    Button* button = nullptr;
    Vector2 middle;
    int clicks = 0, nextClicks = 0;
};

TEST_F(ButtonTest, AnswersOnceForEachTapThatReachesIt) {
    struct Case {
        const char* about;
        std::function<void()> play;
        int clicks;
    };
    // A touch just outside still counts: 80 below the middle is 30 beyond the edge and answers,
    // while 100 below is 50 beyond and doesn't. At 80 to the right the first button is 30 away but
    // the second only 20, so the second gets the click.
    const Case cases[] = {
        {"a tap", [&] { Tap(middle); }, 1},
        {"a double tap", [&] { Tap(middle), Tap(middle); }, 2},
        {"a tap within one frame",
         [&] {
             // Both happen before any frame runs, so the click has to be seen in the frames after
             // play returns.
             input.Press(0, middle);
             input.Release(0, middle);
         },
         1},
        {"beside it, but within a finger's width", [&] { Tap(middle + Vector2{0, -80}); }, 1},
        {"too far away", [&] { Tap(middle + Vector2{0, -100}); }, 0},
        {"nearer to its neighbour", [&] { Tap(middle + Vector2{80, 0}); }, 0},
        {"dragged off",
         [&] {
             Drag(middle, middle + Vector2{0, 300});
             input.Release(0, middle + Vector2{0, 300});
         },
         0},
        {"two fingers at once",
         [&] {
             // Two fingers pressed and lifted together still make a single click.
             for (int finger : {0, 1}) input.Press(finger, middle);
             Frames(2);
             for (int finger : {0, 1}) input.Release(finger, middle);
         },
         1},
        {"the finger is lost",
         [&] {
             input.Press(0, middle);
             Frames(2);
             // The touch ends without a release, so there is no click, but the button must still
             // return to its normal size.
             input.Cancel();
         },
         0},
        {"hidden and shown again under the finger, then a tap",
         [&] {
             input.Press(0, middle);
             Frames(2);
             // Hiding drops the press for good. The release that follows doesn't count, and the
             // one click comes from the new tap.
             button->object->Hide();
             button->object->Show();
             input.Release(0, middle);
             Frames(1);
             Tap(middle);
         },
         1},
        {"unusable",
         [&] {
             button->SetInteractable(false);
             Tap(middle);
             button->SetInteractable(true);
         },
         0},
        {"its group does not answer",
         [&] {
             // The flag is set on the group above the button, whose own state stays usable.
             hud->Get<CanvasGroup>()->interactable = false;
             Tap(middle);
             hud->Get<CanvasGroup>()->interactable = true;
         },
         0},
        {"covered",
         [&] {
             hud->Find("Dark")->Show();
             Tap(middle);
             hud->Find("Dark")->Hide();
         },
         0},
        {"covered while the finger is down",
         [&] {
             input.Press(0, middle);
             Frames(2);
             hud->Find("Dark")->Show();
             // The button was free when pressed, but what lies on top at the release decides too.
             input.Release(0, middle);
             Frames(1);
             hud->Find("Dark")->Hide();
         },
         0},
    };
    // The cases share one button, so each has to undo what it changed before the next one starts.
    for (auto& one : cases) {
        clicks = 0;
        one.play();
        // Long enough for the button's press effect to end, as its scale must then be exactly 1
        // again.
        Frames(30);
        EXPECT_EQ(clicks, one.clicks) << one.about;
        EXPECT_EQ(button->object->LocalScale(), (Vector2{1, 1})) << one.about;
    }
    // Counted over all cases: the neighbour answers only to the one tap that was nearer to it.
    EXPECT_EQ(nextClicks, 1);
}

TEST_F(ButtonTest, PressedWhileItsSizeChangesItKeepsNothingOfThat) {
    Object& heart = hud->Adopt(BuildObject(Data::Parse(R"(
object: Heart
box: {at: [0, 500], size: [100, 100]}
button: {}
components:
  - ClipPlayer:
      plays: true
      clips: {hurt: {once: true, 0: {scale: [2, 2]}, 0.2: {event: nobody_listens}, 0.5: {scale: [1, 1]}}}
)",
                                                       "test.yaml"),
                                           ""));
    // Six frames are 0.1 s, so the press falls in the middle of a change of size that takes 0.5 s.
    // The finger then stays down for a whole second, until that change is long over. If the button
    // went back to the size it had when pressed, it would keep a value from halfway.
    auto hold = [&] {
        Frames(6);
        input.Press(0, ScreenPlace(heart));
        Frames(60);
        input.Release(0, ScreenPlace(heart));
        Frames(30);
    };
    hold();
    EXPECT_NEAR(heart.LocalScale().x, 1, 0.001f);
    // The same with a tween: the button has to end at the new size of 3 and not at the 1 it
    // started from.
    ScaleTo(heart, {3, 3}, 0.5f);
    hold();
    EXPECT_NEAR(heart.LocalScale().x, 3, 0.001f);
}

TEST_F(ButtonTest, KeepsItsPressFromTheScene) {
    input.Press(0, middle);
    Frames(1);
    // A press that a button has taken is kept out of the touches the scene gets to see, while
    // IsHeld still reports the finger.
    EXPECT_TRUE(input.Touches().empty());
    EXPECT_TRUE(input.IsHeld());
    input.Release(0, middle);
    Frames(1);
    // No button is near this place, so the touch is left for the scene.
    input.Press(0, middle + Vector2{0, 500});
    Frames(1);
    EXPECT_EQ(input.Touches().size(), 1u);
}

TEST_F(InterfaceTest, WhatIsDraggedCanBeDropped) {
    struct Piece : Widget {
        void OnHold(Vector2 place) override { object->SetPosition(place); }
        // Hides itself when let go, yet the slot must still be told which object was dropped.
        void OnRelease(Vector2) override { object->Hide(); }
    };
    struct Slot : Widget {
        Object* dropped = nullptr;
        // Keeps the dragged control's object, so the test can check that it was this very piece.
        void OnDrop(Control& dragged, Vector2) override { dropped = dragged.object; }
    };
    Object& hud = Build(R"(
object: Hud
canvas: 1
children:
  - {object: Slot, box: {at: [0, 300], size: [200, 200]}}
  - {object: Piece, box: {size: [100, 100]}}
)");
    auto& slot = hud.Find("Slot")->Add<Slot>();
    Object& piece = *hud.Find("Piece");
    piece.Add<Piece>();
    const Vector2 to = ScreenPlace(*slot.object);
    // The piece follows the finger, so at the end it lies between the finger and the slot. The
    // drop has to reach the slot beneath and not the piece itself.
    Drag(ScreenPlace(piece), to);
    input.Release(0, to);
    Frames(1);
    EXPECT_EQ(slot.dropped, &piece);
}

}  // namespace
