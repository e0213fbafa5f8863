// Things with a body fall, hit and pass each other.
#include "engine/physics/body.h"

#include <gtest/gtest.h>

#include "engine/physics/collider.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "tests/support/world.h"

namespace {

// Each test builds its objects from YAML below the root of the shared scene, steps time by hand
// and looks at where things ended up.
class BodyTest : public testing::Test {
  protected:
    void TearDown() override { ResetWorld(); }

    static Object& Build(const std::string& yaml) {
        return scene.Root().Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), ""));
    }
    // Runs whole fixed steps, 50 to the second. The 0.5 rounds to the nearest count, since a
    // product just below a whole number would otherwise lose a frame.
    static void Wait(double seconds) {
        for (int frame = 0; frame < int(seconds * 50 + 0.5); ++frame) scene.Frame(Scene::fixedStep);
    }
};

// Counts what its object touches, solid things and triggers apart. A fragile one destroys its
// object from inside the callback.
struct Ears : Component {
    int hits = 0, passes = 0;
    bool isFragile = false;
    void OnCollisionEnter(Collider&) override { ++hits; }
    void OnTriggerEnter(Collider&) override {
        ++passes;
        if (isFragile) object->Destroy();
    }
};

// Its radius is 0.5, so it comes to rest half a unit above whatever holds it.
const char* const ball = "{object: Ball, at: [0, 3], collider: {shape: Circle, size: [1, 1]}, body: {bounce: 0.5}}";

TEST_F(BodyTest, ThingsFallOntoWhatHasABody) {
    struct Case {
        const char* what;
        const char* below;
        // The first floor is 1 high around 0, so its top is at 0.5 and the ball rests at 1. At
        // half the scale the top is at 0.25 and the ball rests at 0.75.
        float rest;  // height of the ball in the end
    };
    for (auto [what, below, rest] :
         {Case{"a floor", "{object: Floor, collider: {size: [9, 1]}, body: Fixed}", 1},
          {"a hill of many corners",
           "{object: Hill, collider: {shape: Polygon, points: [[-3, -4], [-4, -3], [-4.4, -2], [-4.5, -1], [-4, 0], "
           "[4, 0], [4.5, -1], [4.4, -2], [4, -3], [3, -4]]}, body: Fixed}",
           0.5f},
          {"a floor made smaller", "{object: Floor, scale: [1, 0.5], collider: {size: [9, 1]}, body: Fixed}", 0.75f}}) {
        SCOPED_TRACE(what);
        auto& floor = Build(below);
        auto& ears = Build(ball).Add<Ears>();
        auto& body = *ears.Get<Body>();
        // Still in free fall: half a second of gravity gives about 4.9, and the ball has dropped
        // only 1.2 of the 2 or more units below it.
        Wait(0.5);
        EXPECT_NEAR(body.velocity.y, -4.9f, 0.2f);
        Wait(0.3);
        EXPECT_GT(body.velocity.y, 0) << "it bounces";
        Wait(5);
        EXPECT_NEAR(ears.object->Position().y, rest, 0.03f);
        // One hit for the landing and at least one more after the bounce.
        EXPECT_GE(ears.hits, 2);
        floor.Hide();
        Wait(0.5);
        EXPECT_LT(ears.object->Position().y, rest - 1) << "nothing holds it any more";
        // The next case needs an empty scene, or its ball would meet the things of this one.
        scene.Clear();
    }
}

TEST_F(BodyTest, NothingStopsThemButSolidBodies) {
    // Each of these lacks something: a body, a collider, any height worth the name, any area, or
    // solidity. In 2 seconds a free ball falls nearly 20 units, so -5 is passed with ease.
    for (auto below : {"{object: NoBody, collider: {size: [9, 1]}}", "{object: NoCollider, body: Fixed}",
                       "{object: Flat, scale: [1, 0], collider: {size: [9, 1]}, body: Fixed}",
                       "{object: Thin, collider: {size: [9, 0.0001]}, body: Fixed}",
                       "{object: Point, collider: {shape: Polygon, points: [[0, 0], [0, 0], [0, 0]]}, body: Fixed}",
                       "{object: Trigger, collider: {size: [9, 1], isTrigger: true}, body: Fixed}"}) {
        Build(below);
        auto& falling = Build(ball);
        Wait(2);
        EXPECT_LT(falling.Position().y, -5) << below;
        scene.Clear();
    }
}

TEST_F(BodyTest, ForcesMoveThem) {
    auto& body = *Build("{object: Raft, body: {gravityScale: 0, mass: 2}}").Get<Body>();
    for (int step = 0; step < 50; ++step) {
        // A force counts for one step and is added again before each. 4 on a mass of 2 for a
        // second gives a speed of 2.
        body.AddForce({4, 0});
        Wait(Scene::fixedStep);
    }
    EXPECT_NEAR(body.velocity.x, 2, 0.01f);
    // An impulse changes the speed at once, divided by the mass: -4 / 2 takes x from 2 to 0, and 2
    // / 2 gives y a speed of 1.
    body.AddImpulse({-4, 2});
    EXPECT_NEAR(body.velocity.x, 0, 0.01f);
    Wait(1);
    EXPECT_NEAR(body.object->Position().y, 1, 0.01f);
    body.MovePosition({0, 2});
    Wait(2 * Scene::fixedStep);
    EXPECT_NEAR(Distance(body.object->Position(), {0, 2}), 0, 0.05f);
    // The jump itself must leave no speed behind. The body keeps the 1 it had, which is also why
    // its position is compared loosely.
    EXPECT_NEAR(body.velocity.y, 1, 0.01f);
}

TEST_F(BodyTest, WhatIsDestroyedOnTheWayPassesNothingElse) {
    auto& ears = Build(ball).Add<Ears>();
    ears.isFragile = true;
    Build("{object: Left, collider: {size: [9, 1], isTrigger: true}}");
    Build("{object: Right, collider: {size: [9, 1], isTrigger: true}}");
    int passes = 0;
    // The count is read only while the ball exists. It stays 0 if the ball is gone by the end of
    // the frame in which it met a trigger; a ball that lived on would show 1.
    for (Ref<Ears> falling = &ears; falling; scene.Frame(0.1)) passes = falling->passes;
    EXPECT_EQ(passes, 0);
}

TEST_F(BodyTest, TwoTriggersMeetOnce) {
    auto& left = Build("{object: Left, collider: {size: [1, 1], isTrigger: true}}").Add<Ears>();
    auto& right = Build("{object: Right, collider: {size: [1, 1], isTrigger: true}}").Add<Ears>();
    // They overlap for all 5 frames, yet the start of the contact is reported once to each.
    Wait(0.1);
    EXPECT_EQ(left.passes, 1);
    EXPECT_EQ(right.passes, 1);
}

TEST_F(BodyTest, TheSameFallEndsAtTheSamePlace) {
    auto fall = [] {
        // Five columns of pegs in four rows: number 7 stands at x = 0, y = -1.
        for (int i = 0; i < 20; ++i)
            Build("{object: Peg, at: [" + std::to_string(i % 5 - 2) + ", " + std::to_string(-i / 5) +
                  "], collider: {shape: Circle, size: [0.3, 0.3]}, body: Fixed}");
        auto& falling = Build(ball);
        // Slightly beside the middle peg, so that the ball is pushed to one side.
        falling.SetPosition({0.01f, 2});
        Wait(3);
        const Vector2 place = falling.Position();
        scene.Clear();
        return place;
    };
    const Vector2 first = fall();
    // Compared exactly, without a tolerance. The last check makes sure that the pegs did turn the
    // ball aside, as a straight fall would prove little.
    EXPECT_EQ(fall(), first);
    EXPECT_NE(first.x, 0.01f);
}

}  // namespace
