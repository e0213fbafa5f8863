// Hidden things, the marks that give them away, and the picture that fingers zoom.
#include "core/items/find_object_level.h"

#include "core/touch/zoom_map.h"
#include "tests/support/kit_stage.h"

namespace {

// The two things are finished in different ways, the cup by Found and the pot by PassStep and
// AddPoint, and both must count towards the win. Only the cup has a hint text. Play puts true or
// false in the place of {0}.
const char* const meadow = R"(
object: Meadow
components: [Level75: {showsList: {0}, finalMessageWin: {DemoValue: all found}}]
children:
  - object: Cup
    at: [-3, 0]
    picture: cup
    collider: {size: 1}
    components: [ShowTut: {isTut: true, tut: CupMark}, Item::ItemTap: {hint: {DemoValue: a cup}, TapOnActions: [Found: self]}]
    children: [{object: CupMark, hidden: true}]
  - object: Pot
    at: [3, 0]
    picture: pot
    collider: {size: 1}
    components: [ShowTut: {isTut: true, tut: PotMark}, Item::ItemTap: {TapOnActions: [self.PassStep, AddPoint]}]
    children: [{object: PotMark, hidden: true}]
)";

class FindObjectTest : public KitStage {
  protected:
    // Begins the level as a game would, initialized first, and lets a moment pass so that its
    // first message is on the screen. The reference is good until the level's object is destroyed.
    FindObjectLevel& Play(bool showsList) {
        auto& level = *Build(Format(meadow, showsList ? "true" : "false")).Get<FindObjectLevel>();
        level.Initialize();
        level.TryToBegin();
        Pass(0.1f);
        return level;
    }
    /// After the next frame, in which the level answers.
    std::string Marked() const {
        Pass(0.02f);
        return Look("CupMark.shown") + " " + Look("PotMark.shown");
    }
};

TEST_F(FindObjectTest, IsWonWhenEverythingIsFound) {
    for (bool showsList : {true, false}) {
        auto& level = Play(showsList);
        EXPECT_EQ(level.Mode(), GameModeState::FindObject);
        EXPECT_EQ(Look("screen"), showsList ? "find 2 art" : "");
        Tap("Cup");
        EXPECT_EQ(Look("screen"), showsList ? "collected 0" : "found");
        EXPECT_EQ(Look("Cup.shown"), "no");
        EXPECT_EQ(level.Result(), LevelResult::None);
        Tap("Pot");
        EXPECT_EQ(level.Result(), LevelResult::Win);
        EXPECT_EQ(level.GetFinalMessage().DemoValue, "all found");
        // The next round builds another meadow, and its Cup and Pot are looked up by name, so the
        // old ones have to be gone by then.
        level.object->Destroy();
        Pass(0.1f);
    }
}

TEST_F(FindObjectTest, HintsMarkTheFirstThingThatIsStillHidden) {
    auto& level = Play(false);
    EXPECT_FALSE(level.IsHintMarked());
    AskFor(&DavirGameCtrl::isShowTut, level);
    EXPECT_EQ(Marked(), "yes no");
    EXPECT_TRUE(level.IsHintMarked());
    AskFor(&DavirGameCtrl::isShowTut, level);
    EXPECT_EQ(Marked(), "yes no") << "no other before this one is found";
    EXPECT_EQ(level.GetHint()->DemoValue, "a cup");
    Tap("Cup");
    Thing("CupMark").Hide();
    EXPECT_FALSE(level.IsHintMarked());
    // The other request has to lead to the same kind of mark, now on the pot, because the cup is
    // found.
    AskFor(&DavirGameCtrl::isShowAnswer, level);
    EXPECT_EQ(Marked(), "no yes");
    // The pot was written without a hint text.
    EXPECT_EQ(level.GetHint(), nullptr);
}

TEST_F(FindObjectTest, ALevelCanTellOnlyHowManyThereAre) {
    auto& level = *Build(
                       "{object: Meadow, components: [Level76, FindList], children: [{object: Cup, components: "
                       "[ShowTut, Item::ItemTap]}]}")
                       .Get<FindObjectLevel>();
    level.Initialize();
    level.TryToBegin();
    Pass(0.1f);
    EXPECT_EQ(Look("screen"), "find 1");
}

// The screen shows 10 by 10 units on 1000 by 1000 pixels.
class ZoomMapTest : public KitStage {
  protected:
    // The map is a member with an initializer, so it is already built when this frame runs.
    ZoomMapTest() { Pass(0.02f); }

    static Vector2 OnScreen(Vector2 world) { return Camera::Main()->ToScreen(world); }
    /// Both fingers move along x, away from the middle or towards it.
    static void Pinch(Vector2 middle, float from, float to) {
        // The distances are measured from the middle, so 0.5 to 1.5 means fingers that go from 1
        // to 3 units apart. Time passes between press, move and release so that each is seen in a
        // frame of its own.
        input.Press(0, OnScreen(middle - Vector2{from, 0}));
        input.Press(1, OnScreen(middle + Vector2{from, 0}));
        Pass(0.04f);
        input.Move(0, OnScreen(middle - Vector2{to, 0}));
        input.Move(1, OnScreen(middle + Vector2{to, 0}));
        Pass(0.04f);
        input.Release(0, OnScreen(middle - Vector2{to, 0}));
        input.Release(1, OnScreen(middle + Vector2{to, 0}));
        Pass(0.06f);
    }
    // With the same place for both ends this is a tap.
    static void Move(Vector2 from, Vector2 to) {
        Point(&Input::Press, from, 2);
        Point(&Input::Move, to, 2);
        Point(&Input::Release, to, 3);
    }

    Object& map = Build(
        "{object: Map, at: [0, 1], picture: {art: cup, width: 6}, components: [ZoomMap: {minScale: 1, maxScale: 2, "
        "zoomSpeed: 0.3}]}");
};

TEST_F(ZoomMapTest, TwoFingersOnItZoomWhatLiesBetweenThem) {
    Pinch({4, 1}, 0.5f, 2);
    EXPECT_EQ(Look("Map.scale"), "1.0 1.0") << "one finger is beside it";
    // The fingers spread threefold, but the scale stops at 2. The point under their middle, (1,
    // 1), lay 1 to the right of the map's centre and now lies 2 to the right, so the centre has to
    // move to -1.
    Pinch({1, 1}, 0.5f, 1.5f);
    EXPECT_EQ(Look("Map.scale"), "2.0 2.0");
    EXPECT_EQ(Look("Map.at"), "-1.0 1.0");
    Pinch({0, 1}, 2, 0.5f);
    EXPECT_EQ(Look("Map.scale"), "1.0 1.0");
    EXPECT_EQ(Look("Map.at"), "0.0 1.0") << "at its smallest it is at rest";
}

TEST_F(ZoomMapTest, KeysZoomTheMiddleOfTheView) {
    // The order matters: x shrinks what z has enlarged. Three seconds are enough to reach either
    // limit.
    for (auto [key, scale] : {std::pair{"z", "2.0 2.0"}, {"x", "1.0 1.0"}}) {
        input.Key(key, true);
        Pass(3);
        input.Key(key, false);
        EXPECT_EQ(Look("Map.scale"), scale);
    }
}

TEST_F(ZoomMapTest, APinchTapsNothingThatLiesBeneathAFinger) {
    map.Hide();
    auto& level = Play(
        "{object: Level, components: [StagedLevel: {levelLength: 3}], children: [{object: Slope, at: [0, 1], "
        "picture: {art: cup, width: 6}, components: [ZoomMap: {minScale: 1, maxScale: 2, zoomSpeed: 0.3}]}, "
        "{object: Skier, at: [-0.5, 1], picture: {art: hat, width: 1}, onTap: [AddPoint]}]}");
    // The left finger starts exactly on the skier and moves only 0.1, so by itself it would look
    // like a tap.
    Pinch({0, 1}, 0.5f, 0.6f);
    EXPECT_EQ(level.currentPoint, 0);
    Move({-0.5f, 1}, {-0.5f, 1});
    EXPECT_EQ(level.currentPoint, 1);
}

TEST_F(ZoomMapTest, OneFingerMovesItAsFarAsItIsLarge) {
    Move({0, 1}, {2, 3});
    // At its smallest scale the map does not follow a finger. After the pinch to scale 2 it moves
    // by as much as the finger does, from (0, 1) to (1, 3).
    EXPECT_EQ(Look("Map.at"), "0.0 1.0");
    Pinch({0, 1}, 0.5f, 2);
    Move({0, 1}, {1, 3});
    EXPECT_EQ(Look("Map.at"), "1.0 3.0");
    // Four times 4 would carry the map 16 units to the right and down, but it has to stop at (5,
    // -5).
    for (int i = 0; i < 4; ++i) Move({0, 0}, {4, -4});
    EXPECT_EQ(Look("Map.at"), "5.0 -5.0");
}

TEST_F(ZoomMapTest, StaysWhereItIsWhenOneOfTwoFingersIsLifted) {
    Pinch({0, 1}, 0.5f, 2);
    input.Press(0, OnScreen({-2, 1}));
    Pass(0.04f);
    input.Press(1, OnScreen({2, 1}));
    Pass(0.04f);
    input.Release(0, OnScreen({-2, 1}));
    Pass(0.06f);
    // Lifting the first finger must not make the map jump to the one that remains. That finger
    // then drags it by its own movement, one unit up.
    EXPECT_EQ(Look("Map.at"), "0.0 1.0");
    input.Move(1, OnScreen({2, 2}));
    Pass(0.04f);
    EXPECT_EQ(Look("Map.at"), "0.0 2.0");
    input.Release(1, OnScreen({2, 2}));
    Pass(0.04f);
}

}  // namespace
