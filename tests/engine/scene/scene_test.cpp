// Begin here: a scene built from data, played for some frames.
#include "engine/scene/scene.h"

#include <gtest/gtest.h>

#include "engine/animation/tween.h"
#include "engine/base/log.h"
#include "engine/physics/physics.h"
#include "engine/scene/description.h"
#include "engine/scene/template.h"
#include "tests/support/world.h"

namespace {

// Data can set only what FIELDS lists, so isLit is left out of it. Light changes its own state
// before it raises whenLit, so the calls made from there find the lamp already lit.
struct Lamp : Component {
    int watts = 0;
    bool isLit = false;
    Ref<Object> shade;
    Calls whenLit;
    void Light(int count) {
        watts += count;
        isLit = true;
        whenLit();
    }
    FIELDS(Lamp, watts, shade, whenLit)
    OPERATIONS(Lamp, Light)
};
COMPONENT(Lamp, Component)
SHORT_FORM(Lamp, "lamp", watts)

class SceneTest : public testing::Test {
  protected:
    void TearDown() override { ResetWorld(); }
    // The file name given here is the one that turns up in error messages, as in "test.yaml:1".
    Object& Build(const char* yaml) { return scene.Root().Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), "")); }
};

TEST_F(SceneTest, IsBuiltFromDataAndAnswersCalls) {
    Object& room = Build(R"(
object: Room
children:
  - object: Lamp
    at: [1, 2]
    components: [Lamp: {watts: 040, shade: Shade, whenLit: [Shade.Hide, Bell.Light: 5]}]
    children:
      - object: Shade
  - object: Bell
    lamp: 1
)");
    auto lamp = room.Find("Lamp")->Get<Lamp>();
    // A leading zero doesn't make a number octal: 040 is read as 40, not 32.
    EXPECT_EQ(lamp->watts, 40);
    EXPECT_EQ(lamp->shade, room.Find("Lamp/Shade"));
    EXPECT_EQ(room.Find("Lamp/Shade")->Position(), (Vector2{1, 2}));

    // One call sets off the chain from the data: 40 + 2 gives 42, then whenLit hides the Shade and
    // lights the Bell with 5, which brings its 1 to 6.
    EXPECT_TRUE(CallOperation(*room.Find("Lamp"), "Light", Data::Parse("2", "test.yaml")));
    EXPECT_EQ(lamp->watts, 42);
    EXPECT_FALSE(room.Find("Lamp/Shade")->IsShown());
    EXPECT_EQ(room.Find("Bell")->Get<Lamp>()->watts, 6);

    Object& copy = Clone(*room.Find("Lamp"), room);
    // A reference within the copied tree must point to the copy's own Shade, not to the
    // original's.
    EXPECT_EQ(copy.Get<Lamp>()->shade, copy.Find("Shade"));
    EXPECT_EQ(copy.Get<Lamp>()->watts, 42);
}

TEST_F(SceneTest, ACopyKeepsWhatCodeHasAddedToItsCalls) {
    Object& lamp = Build("{object: Lamp, lamp: 1}");
    int rings = 0;
    // This handler is added to the original only, so a ring from the copy proves that it was
    // carried over.
    lamp.Get<Lamp>()->whenLit.Add([&] { ++rings; });
    Clone(lamp, scene.Root()).Get<Lamp>()->Light(1);
    EXPECT_EQ(rings, 1);
}

TEST_F(SceneTest, WrongValuesAreNamedWithTheirPlace) {
    struct Case {
        const char *yaml, *problem;
    };
    for (auto& [yaml, problem] : {Case{"{lamp: {watts: much}}", "test.yaml:1: 'much' is no whole number"},
                                  {"{lamp: {watts: [1]}}", "a list is no whole number"},
                                  {"{label: {size: {a: 1}}}", "a map is no number"},
                                  {"{label: {bold: 3}}", "'3' is neither true nor false"}}) {
        // A wrong value is logged and building goes on, so each case collects its own error before
        // the next.
        BuildObject(Data::Parse(yaml, "test.yaml"), "");
        ExpectErrors({problem});
    }
    // Lamp is already registered by COMPONENT above. A second registration ends the process, which
    // is why this runs as a death test.
    EXPECT_EXIT(ClassDescription::Register("Lamp"), testing::ExitedWithCode(EXIT_FAILURE),
                "'Lamp' is registered twice");
}

TEST_F(SceneTest, ACallThatThrowsEndsAloneAndIsTold) {
    struct Clerk : Waiter {};
    Clerk clerk;
    int calls = 0;
    // Falls due before the counting call, which must still be made after the exception.
    clerk.After(0.01, [] { throw std::runtime_error("no ink"); });
    clerk.After(0.02, [&] { ++calls; });
    for (int i = 0; i < 3; ++i) scene.Frame(0.02);
    ExpectErrors({"no ink"});
    EXPECT_EQ(calls, 1);
}

TEST_F(SceneTest, TheCheckKnowsAnAnimatorsStates) {
    const char* yaml = R"(
object: Door
components:
  - Animator: {clips: {open: {time: 1, 0: {angle: 0}}}, states: {Open: {clip: open}}}
  - Lamp: {whenLit: [Door.Play: Open, Door.Play: Shut]}
)";
    // Nothing calls whenLit here: the wrong state is found by checking the data alone. Open is
    // defined and passes without an error.
    BuildAndValidate(Data::Parse(yaml, "test.yaml"), "");
    ExpectErrors({"'Door' has no state 'Shut'"});
}

TEST_F(SceneTest, WhatPassesATriggerIsNoticed) {
    struct Trap : Component {
        int inside = 0;
        void OnTriggerEnter(Collider&) override { ++inside; }
        void OnTriggerExit(Collider&) override { --inside; }
    };
    Object& room = Build(R"(
object: Room
children:
  - {object: Trap, collider: {shape: Box, size: [1, 1], isTrigger: true}}
  - {object: Ball, at: [3, 0], collider: {shape: Circle, size: [1, 1]}}
)");
    auto& trap = room.Find("Trap")->Add<Trap>();
    // The move takes 0.1 seconds and twelve frames make 0.2, so the ball has come to rest on the
    // trap. One entry without an exit leaves the count at 1.
    MoveTo(*room.Find("Ball"), {0, 0}, 0.1f);
    for (int i = 0; i < 12; ++i) scene.Frame(1 / 60.0);
    EXPECT_EQ(trap.inside, 1);
    EXPECT_EQ(physics.Pick({0, 0})->object->name, "Ball");
    EXPECT_EQ(physics.Pick({0, 0}, room.Find("Ball"))->object->name, "Trap");
    // Pick passes over the hidden ball at once, while the trap's exit is checked only after
    // another frame.
    room.Find("Ball")->Hide();
    EXPECT_EQ(physics.Pick({0, 0})->object->name, "Trap");
    scene.Frame(0.05);
    EXPECT_EQ(trap.inside, 0);
}

}  // namespace
