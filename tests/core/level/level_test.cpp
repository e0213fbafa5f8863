// A small level, played by touch without any screen around it.
#include "core/level/level.h"

#include <gtest/gtest.h>

#include "core/davir_game_ctrl.h"
#include "core/level/staged_level.h"
#include "core/touch/interact_handler.h"
#include "engine/graphics/camera.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"
#include "tests/support/world.h"

namespace {

// Builds small levels from YAML text, steps a clock by hand, feeds in touches and checks how a
// level begins, is won, is paused and ends. SetUp adds a camera before a test loads anything,
// because Drag and the touch tests turn world points into screen points through it. Frames moves
// the clock and the scene together, so a test has to call it before a press or a move can show its
// effect. Device, scene and input are shared between tests, so TearDown resets the world.
class LevelTest : public testing::Test {
  protected:
    void SetUp() override {
        device.UseSteppedClock(0);
        device.screenSize = {1080, 1920};
        scene.Root().AddChild("Camera").Add<Camera>();
    }
    void TearDown() override { ResetWorld(); }
    // The scene root adopts the built object, so the returned reference lasts no longer than that
    // object does. The top object of the text must carry a StagedLevel, because the result of Get
    // is dereferenced at once. Initialize has already run when a test gets the level, but the
    // level has not begun.
    StagedLevel& Load(const char* yaml) {
        auto& level = *scene.Root().Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), "")).Get<StagedLevel>();
        level.Initialize();
        return level;
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) {
            device.Step(1 / 60.0);
            scene.Frame(1 / 60.0);
        }
    }
    // Frames run between press, move and release so that the scene meets each as a state of its
    // own. The 20 after the move give the held item a third of a second to follow.
    static void Drag(Vector2 from, Vector2 to) {
        auto screen = [](Vector2 world) { return Camera::Main()->ToScreen(world); };
        input.Press(0, screen(from));
        Frames(2);
        input.Move(0, screen(to));
        Frames(20);
        input.Release(0, screen(to));
        Frames(2);
    }
};

// One point fills levelLength, so the single drop whose idTarget 1 meets id 1 wins the level.
const char* const lock = R"(
object: Lock
components: [StagedLevel: {levelLength: 1}]
children:
  - object: Key
    at: [-2, 0]
    collider: {size: [1, 1]}
    components: [Item::ItemDrag: {idTarget: 1, dropColliders: Door}]
  - object: Door
    at: [2, 0]
    collider: {size: [1, 1], enabled: false}
    components: [Item::ItemDrop: {id: 1, DropInActions: [HideObject: Door, AddPoint]}]
)";

TEST_F(LevelTest, IsWonByTheRightDrop) {
    auto& level = Load(lock);
    level.TryToBegin();
    Frames(3);
    // This point is three units above the line on which Key and Door lie, and their colliders are
    // one unit across, so the drop meets nothing.
    Drag({-2, 0}, {0, 3});
    EXPECT_EQ(level.object->Find("Key")->Position(), (Vector2{-2, 0})) << "dropped on nothing it goes back";
    EXPECT_EQ(level.Result(), LevelResult::None);

    // Pressing at (-2, 0) again works only because the failed drop sent the key back there.
    Drag({-2, 0}, {2, 0});
    EXPECT_FALSE(level.object->Find("Door")->IsShown());
    EXPECT_EQ(level.Result(), LevelResult::Win);
    EXPECT_FALSE(level.BeginEnding(LevelResult::Lose)) << "a level ends once";
}

TEST_F(LevelTest, InputComesOnOnlyWhenNothingForbidsIt) {
    auto& level = Load(lock);
    // Pause is called on both sides of TryToBegin, yet the single Resume below must turn input on:
    // pauses are not counted.
    level.Pause();
    level.TryToBegin();
    level.Pause();
    Frames(3);
    EXPECT_FALSE(level.interactHandler->GetActive()) << "the wish waits under the pause";
    level.Resume();
    EXPECT_TRUE(level.interactHandler->GetActive());
    bool isClockStill = false;
    // The listener is added after Resume, so a true here comes from BeginEnding and not from the
    // earlier pauses.
    level.SetPauseTime.Add(&level, [&](bool paused) { isClockStill = paused; });
    level.BeginEnding(LevelResult::Win);
    EXPECT_TRUE(isClockStill) << "no star is lost while the win is shown";
    level.Resume();
    EXPECT_TRUE(isClockStill);
    EXPECT_FALSE(level.interactHandler->GetActive()) << "an ending is not undone by a popup that closes";
}

TEST_F(LevelTest, WhatIsHeldGoesBackWhenTouchGoesOff) {
    auto& level = Load(lock);
    level.TryToBegin();
    Frames(3);
    input.Press(0, Camera::Main()->ToScreen({-2, 0}));
    Frames(2);
    input.Move(0, Camera::Main()->ToScreen({0, 3}));
    Frames(20);
    // No release is sent, so it is the win itself that has to let go of the key.
    level.Win();
    EXPECT_EQ(level.object->Find("Key")->Position(), (Vector2{-2, 0}));
    EXPECT_FALSE(level.object->Find("Door")->Get<Collider>()->IsEnabled());
}

TEST_F(LevelTest, DoesNotBeginUnderAPause) {
    auto& level = Load(R"(
object: Lock
components:
  - StagedLevel
  - LevelConfiguration: {HasIntro: true}
  - LevelIntroHandle: {introTime: 1}
)");
    level.TryToBegin();
    // Half of the one second intro runs, then a full second passes under the pause. Were the pause
    // ignored, 90 frames would have started the level. The 32 frames after Resume bring the
    // unpaused count to 62, just past the 60 needed.
    Frames(30);
    level.Pause();
    Frames(60);
    EXPECT_FALSE(level.IsStarted());
    level.Resume();
    Frames(32);
    EXPECT_TRUE(level.IsStarted());
}

TEST(HintSort, IsNaturalAndStrict) {
    struct Case {
        const char *before, *after;
    };
    // Comparing character by character would put step_10 before step_2, and an empty key first
    // instead of last. Each pair is also asked the other way round, since a sort needs an order in
    // which two hints never both come first.
    for (auto [before, after] : {Case{"step_2", "step_10"}, {"a1b", "a1b2"}, {"a", "b"}, {"z", ""}}) {
        Hint a, b;
        a.MultiLangKey = before;
        b.MultiLangKey = after;
        EXPECT_TRUE(HintSort::IsBefore(a, b)) << before << " " << after;
        EXPECT_FALSE(HintSort::IsBefore(b, a)) << before << " " << after;
    }
}

}  // namespace
