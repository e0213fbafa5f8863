// Tweens that are awaited, curved, looped and shaken.
#include <gtest/gtest.h>

#include "engine/animation/clip.h"
#include "engine/animation/tween.h"
#include "engine/scene/scene.h"
#include "tests/support/world.h"

namespace {

// Counts the waits that came to their end: arrivals rises only when control returns to Walk after
// the awaited move, so a test reads from it whether, and how often, the waiter was resumed.
struct Walker : Component {
    int arrivals = 0;
    Task Walk(Ref<Object> legs) {
        co_await MoveTo(*legs, {1, 0}, 1);
        ++arrivals;
    }
};

class TweenMotion : public testing::Test {
  protected:
    // scene and tweens are globals that outlive the fixture, so each test has to hand the world
    // back before the next one begins.
    ~TweenMotion() override { ResetWorld(); }
    static void Pass(double seconds) {
        // Repeated subtraction of 0.02 leaves a tiny remainder, and the margin of 1e-6 keeps it
        // from costing an extra frame: 0.1 gives five frames. A time that is no multiple is
        // rounded up, so 0.05 gives three.
        for (; seconds > 1e-6; seconds -= 0.02) scene.Frame(0.02);
    }
    Object& thing = scene.Root().AddChild("Thing");
};

TEST_F(TweenMotion, AnAwaitedTweenResumesItsWaiterHoweverItEnds) {
    // The walk ends by running out its second half second, by being stopped, by another move
    // taking over the same object, or by that object's destruction. The new move lasts nine
    // seconds, so it cannot itself end during the check.
    const std::function<void(Object&)> endings[] = {
        [](Object&) { Pass(0.5); },
        [](Object& legs) { StopTweens(legs); },
        [](Object& legs) { MoveTo(legs, {}, 9); },
        [](Object& legs) { legs.Destroy(); },
    };
    for (auto& end : endings) {
        auto& walker = thing.Add<Walker>();
        auto& legs = thing.AddChild("Legs");
        walker.Walk(&legs);
        Pass(0.5);
        EXPECT_EQ(walker.arrivals, 0);
        end(legs);
        // Two frames are allowed for the resumption, so it need not happen inside the call that
        // ends the tween. The count must then be exactly one: no ending may resume the waiter
        // twice.
        Pass(0.04);
        EXPECT_EQ(walker.arrivals, 1);
    }
}

TEST_F(TweenMotion, ACompletedTweenEndsBeneathTheClip) {
    Curve raised;
    raised.Set({0, 1});
    raised.Finish(1, true);
    Clip clip;
    clip.moves = {{{"", Clip::Y}, raised}};
    ClipPose pose;
    pose.Mix(clip, 0, 1);
    pose.Apply(thing);
    // Complete ends the move at once, without a frame. The move sets the place beneath the clip,
    // and the clip's raise of 1 stays on top: (2, 0) is shown as (2, 1).
    MoveTo(thing, {2, 0}, 1).Complete();
    EXPECT_EQ(thing.Position(), (Vector2{2, 1}));

    Object& other = scene.Root().AddChild("Other");
    auto stopOther = [&] { MoveTo(other, {}, 1).Complete(); };
    // Both half-second moves fall due in the same frame. The callback of this one starts and
    // completes a third tween while that frame is under way, which must not disturb how thing's
    // own move ends.
    MoveTo(other, {1, 0}, 0.5).OnDone(&thing.Add<Walker>(), stopOther);
    MoveTo(thing, {3, 0}, 0.5);
    Pass(0.6);
    EXPECT_EQ(thing.Position(), (Vector2{3, 1})) << "also where another is completed at its end";
    // Taking the clip off lowers y by its 1 and lays bare where the tween itself has ended.
    pose.Undo(thing);
    EXPECT_EQ(thing.Position(), (Vector2{3, 0}));
}

TEST_F(TweenMotion, AWaiterMayBeDestroyedBeforeItsTween) {
    auto& owner = scene.Root().AddChild("Owner");
    // The task is kept so that it can still be asked once its owner is gone.
    auto walk = owner.Add<Walker>().Walk(&thing);
    owner.Destroy();
    // The tween moves thing, which lives on, so it runs its full second though the waiter has gone
    // with its owner.
    Pass(1.1);
    EXPECT_FALSE(walk.IsRunning());
    EXPECT_EQ(thing.Position(), (Vector2{1, 0}));
}

TEST_F(TweenMotion, ACurvePassesThroughItsPointsAndRoundsTheCorner) {
    MoveAlongCurve(thing, {{0, 0}, {1, 1}, {2, 0}}, 2).Ease(Ease::Linear);
    Pass(0.8);
    // On a straight leg x and y would be equal here. That y is ahead shows the path bulging
    // outwards before it rounds the corner.
    EXPECT_GT(thing.Position().y, thing.Position().x + 0.05f);
    Pass(0.2);
    // With linear easing, one second of two is half the way, which is the middle point.
    EXPECT_LT(Distance(thing.Position(), {1, 1}), 0.01f);
    Pass(1);
    EXPECT_EQ(thing.Position(), (Vector2{2, 0}));
}

TEST(Ease, RunsFromZeroToOneAndOutIsInBackwards) {
    // Steps of three rely on the order of the enum: each family lists its in, its out and its
    // symmetrical form, as kinds 0, 1 and 2. An entry put between them would pair the wrong
    // curves.
    for (int in = int(Ease::InCubic); in <= int(Ease::InBounce); in += 3) {
        const auto eased = [in](int kind, float part) { return Eased(Ease(in + kind), part); };
        for (int kind = 0; kind < 3; ++kind) {
            EXPECT_NEAR(eased(kind, 0), 0, 1e-5f) << in + kind;
            EXPECT_NEAR(eased(kind, 1), 1, 1e-5f) << in + kind;
        }
        for (float part : {0.2f, 0.7f}) {
            EXPECT_NEAR(eased(0, part), 1 - eased(1, 1 - part), 1e-5f) << in;
            EXPECT_NEAR(eased(2, part), 1 - eased(2, 1 - part), 1e-5f) << in;
        }
        // The mirror checks would also pass with in and out exchanged; this one tells them apart.
        EXPECT_LT(eased(0, 0.5f), 0.5f) << in << " begins slowly";
    }
}

TEST_F(TweenMotion, EachLoopIsReportedAndAxesScaleIndependently) {
    std::string calls;
    // The loops end at 0.5, 1 and 1.5 seconds. The last one is reported as a loop too, before the
    // call that says all is done.
    ScaleXTo(thing, 2, 0.5).Loops(3).OnLoop(&thing, [&] { calls += "knock "; }).OnDone(&thing, [&] {
        calls += "open";
    });
    ScaleYTo(thing, 0.5, 1);
    Pass(0.6);
    EXPECT_EQ(calls, "knock ");
    Pass(1);
    EXPECT_EQ(calls, "knock knock knock open");
    EXPECT_EQ(thing.LocalScale(), (Vector2{2, 0.5}));
}

TEST_F(TweenMotion, WhoIsSpunAgainOnTheWayStillLandsUpright) {
    for (int spin = 0; spin < 3; ++spin) {
        TurnBy(thing, 360, 0.5);
        Pass(0.2);
    }
    Pass(0.5);
    // Only the rest after whole turns counts, so 360 and 1080 are equally upright. Three spins
    // that each started from the angle they met and added 360 would land askew.
    EXPECT_NEAR(std::remainder(thing.LocalAngle(), 360.f), 0, 0.01f);
    TurnBy(thing, 90, 0.5);
    Pass(0.6);
    EXPECT_NEAR(std::remainder(thing.LocalAngle(), 360.f), 90, 0.01f);
}

TEST_F(TweenMotion, AShakeLeavesNothingBehind) {
    // The angle is not zero, so that a shake returning to zero instead of to its start would show.
    thing.SetLocalAngle(10);
    // Each restart meets an object that is already displaced. If a new shake took that for the
    // resting place, the errors would add up from round to round.
    for (int restart = 0; restart < 3; ++restart) {
        ShakeAngle(thing, 20, 1);
        ShakePlace(thing, 1, 1);
        Pass(0.1);
        EXPECT_GT(std::abs(thing.LocalAngle() - 10), 5);
        EXPECT_GT(Distance(thing.Position(), {}), 0.5f);
    }
    StopTweens(thing);
    EXPECT_EQ(thing.LocalAngle(), 10);
    EXPECT_EQ(thing.Position(), Vector2{});

    MoveYTo(thing, 5, 0.5);
    ShakePlace(thing, 1, 1);
    Pass(1.1);
    EXPECT_EQ(thing.Position(), (Vector2{0, 5})) << "it adds to a move";
}

TEST_F(TweenMotion, AShakeAddsToAClip) {
    Curve turn;
    // The clip swings between 0 and 3.3 every tenth of a second and ends on 0, so that once clip
    // and shake are over only the 10 set below may remain.
    for (int i = 0; i <= 10; ++i) turn.Set({float(i) / 10, i % 2 ? 3.3f : 0});
    turn.Finish(1, true);
    auto clip = std::make_shared<Clip>(Clip{.length = 1, .once = true, .moves = {{{"", Clip::Turn}, turn}}});
    auto& player = thing.Add<ClipPlayer>();
    player.clips.Add("", clip);
    player.PlayDefault();
    thing.SetLocalAngle(10);
    ShakeAngle(thing, 20, 1);
    Pass(1.1);
    EXPECT_NEAR(thing.LocalAngle(), 10, 0.01);
}

TEST_F(TweenMotion, WhateverOneThrowsEndsItAlone) {
    // An int is thrown, not a std::exception, so there is no message to quote and the error is
    // reported as unknown.
    Change(thing, "fuse", 0, 1, 1, [](float) { throw 1; });
    MoveTo(thing, {1, 0}, 0.5);
    Pass(0.1);
    EXPECT_EQ(tweens.Count(), 1u);
    Pass(0.5);
    EXPECT_EQ(thing.Position(), (Vector2{1, 0}));
    ExpectErrors({"a tween: an unknown exception"});
}

TEST_F(TweenMotion, VibratoIsSwingsPerSecond) {
    for (int vibrato : {4, 12}) {
        ShakePlace(thing, 1, 1, vibrato, 0);
        int swings = 0;
        // side is the sign opposite to the swing awaited: it starts at -1, so the first positive x
        // counts as a swing, then the first negative one, and so on. A continue still passes a
        // frame, since Pass stands in the loop's head.
        for (float side = -1; tweens.Count() > 0; Pass(0.02)) {
            EXPECT_NEAR(thing.Position().y, 0, 1e-4) << "no randomness, no straying";
            if (thing.Position().x * side >= 0) continue;
            side = -side;
            ++swings;
        }
        EXPECT_EQ(swings, vibrato);
    }
}

}  // namespace
