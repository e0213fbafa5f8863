/*
 * Drives the animation components from outside, on a puppet with bones, slots and skins and on
 * plain objects with an Animator. Scenes are built from text and advanced in small fixed frames;
 * the results are read from bone angles, positions, the names of running clips and logged
 * messages. The puppet is created anew for each test as a member of the fixture, and the world is
 * reset after it.
 */
#include <gtest/gtest.h>

#include "core/characters/anim_hander.h"
#include "core/characters/animator_handle.h"
#include "core/characters/spine_animation_handle.h"
#include "engine/base/log.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "tests/support/world.h"

namespace {

class AnimationHandlesTest : public testing::Test {
  protected:
    void TearDown() override { ResetWorld(); }
    Object& Build(const char* yaml) { return scene.Root().Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), "")); }
    static void Play(float seconds) {
        // Time goes in frames of 0.05. The margin of 0.001 keeps a rounding remainder from adding
        // one more frame.
        for (float left = seconds; left > 0.001f; left -= 0.05f) scene.Frame(0.05);
    }

    // With a mix of 0, clips take over without blending, so the body's angle tells at once which
    // one is running: 10 for idle, 50 for jump, 0 for none. The members below are initialised from
    // this object and must stay declared after it.
    Object& boy = Build(R"(
object: Boy
character:
  order: 7
  animation: ''
  who:
    mix: 0
    bones: {body: {}}
    slots: [{slot: hat, in: body, width: 1}, {slot: coat, in: body, width: 1}]
    skins: {summer: {hat: straw}, winter: {hat: beanie, coat: fur}}
    animations: {idle: {time: 1, body: 10}, jump: {time: 0.5, body: 50}}
components: [AnimHander, SpineAnimationHandle]
)");
    Puppet& body = boy.Get<Skeleton>()->Body();
    SpineAnimationHandle& handle = *boy.Get<SpineAnimationHandle>();
    float Angle() const { return Degrees(std::atan2(body.Place(0).right.y, body.Place(0).right.x)); }
};

TEST_F(AnimationHandlesTest, AnOrderOfZeroOrLessIsTheFirstOne) {
    auto& hander = *boy.Get<AnimHander>();
    // The 7 is the order given in the character's own description; 0 and -5 return to it, even
    // after 20 or 3 has been set.
    for (auto [asked, order] : {std::pair{20, 20}, {0, 7}, {3, 3}, {-5, 7}}) {
        hander.SetLayer(asked);
        EXPECT_EQ(boy.Get<Skeleton>()->Order(), order);
    }
}

TEST_F(AnimationHandlesTest, ALoopIsNotRestartedAndAOneShotEndsAsItWasAskedTo) {
    handle.PlayAnimation("idle", 0, 1);
    handle.AddAnimation("jump", 1, true, 0.3f);
    handle.PlayAnimation("idle", 0, 1);  // a restart would drop what is queued
    Play(0.4f);
    EXPECT_EQ(body.Playing(1), "jump");

    struct {
        bool isLastState;
        float angle;
    } cases[] = {{false, 0}, {true, 50}};
    // The jump lasts 0.5 seconds: at 0.3 the body stands at 50 in both rounds, at 0.6 the clip is
    // over and the body either drops to 0 or keeps its last pose.
    for (auto& test : cases) {
        handle.PlayAnimation("jump", 0, 1, false, test.isLastState);
        Play(0.3f);
        EXPECT_NEAR(Angle(), 50, 0.1f);
        Play(0.3f);
        EXPECT_NEAR(Angle(), test.angle, 0.1f);
    }
    handle.PlayAnimation("jump", 0, 1);
    EXPECT_TRUE(body.IsLooping(1));
}

TEST_F(AnimationHandlesTest, SkinsMergeInOrderAndMissingOnesAreTold) {
    int warnings = 0;
    ListenToLog([&](LogLevel level, std::string_view text) {
        warnings += level == LogLevel::Warning && text == "Sorrimasen! I can not find any skin with name >spring<";
    });
    // Later skins win: the hat comes from summer, while the coat, which summer lacks, stays that
    // of winter. The unknown name in between is passed over with a warning.
    handle.SetSkins({"winter", "spring", "summer"});
    // The listener holds a reference to the local counter, so it has to go before the test ends.
    ListenToLog({});
    EXPECT_EQ(warnings, 1);
    EXPECT_EQ(body.GetSkin().name, "CustomSkin");
    EXPECT_EQ(body.Showing("hat"), "straw");
    EXPECT_EQ(body.Showing("coat"), "fur");
    const int errors = LoggedErrors();
    // A single unknown skin is an error, not a warning, and leaves the merged skin in place.
    handle.SetSkin("spring");
    EXPECT_EQ(LoggedErrors(), errors + 1);
    TakeErrors();
    EXPECT_EQ(body.GetSkin().name, "CustomSkin");
}

TEST_F(AnimationHandlesTest, AFigureDarkensFromWhereItIs) {
    handle.SetValueColor(1);
    Play(0.1f);
    float dark = handle.GetValueColor();
    handle.SetValueColor(0);
    // The new target must not make the value jump; it goes back to 0 from the darkness already
    // reached.
    EXPECT_EQ(handle.GetValueColor(), dark);
    Play(0.4f);
    EXPECT_EQ(handle.GetValueColor(), 0);
}

TEST_F(AnimationHandlesTest, StatesFollowTheirParametersAndTellTheirEnd) {
    Object& bird = Build(R"(
object: Bird
at: [1, 0]
components:
  - AnimatorHandle
  - Animator:
      fade: 0
      clips:
        fly: {time: 1, 0: {at: [0, 2]}, 0.5: {event: flap}}
        hit: {time: 0.2, once: true, 0: {angle: 30}}
      states:
        still: {behaviours: [EmptyCallBack]}
        fly: {while: Fly}
        hit: {then: still}
)");
    auto& handle = *bird.Get<AnimatorHandle>();
    std::string told;
    handle.OnEventAnimation.Add(&bird, [&](const std::string& event) { told += event + " "; });

    handle.SetBool("Fly", true);
    Play(0.6f);
    EXPECT_EQ(bird.LocalPosition(), (Vector2{1, 2}));
    // A clip's offset is added to the object's place, not written over it. Moved to (5, 2) in
    // flight, the bird loses the offset of 2 when the flight ends and stands at (5, 0).
    bird.SetLocalPosition({5, 2});  // carried while it flies
    handle.SetBool("Fly", false);
    Play(0.1f);
    EXPECT_EQ(bird.LocalPosition(), (Vector2{5, 0}));
    handle.PlayAnimation("hit", 0);
    Play(0.1f);
    EXPECT_NEAR(bird.Angle(), 30, 0.01f);
    Play(0.2f);
    EXPECT_NEAR(bird.Angle(), 0, 0.01f);
    // The flap comes at 0.5 seconds of flight; each EmptyState marks a return to `still`, first
    // from `fly`, then from `hit`.
    EXPECT_EQ(told, "flap EmptyState EmptyState ");

    handle.SetBool("Fly", true);
    Play(0.1f);
    // Hiding and showing starts the animator over, in its first state and with its parameters
    // cleared.
    bird.Hide();
    bird.Show();
    EXPECT_EQ(handle.animator()->Current(), "still");
    EXPECT_FALSE(handle.GetBool("Fly"));
}

TEST_F(AnimationHandlesTest, TracksAreEmptiedAndTheirEventsHeardUntilNobodyListens) {
    int calls = 0;
    handle.AddEventListener(&boy, [&](const std::string&) { ++calls; });
    boy.Get<Skeleton>()->onEvent("step");
    handle.RemoveEventListener(&boy);
    boy.Get<Skeleton>()->onEvent("step");
    EXPECT_EQ(calls, 1);

    handle.PlayAnimation("idle", 0, 1);
    handle.SetTimeScale(0.1f);
    handle.AddEmptyAnimation(1, 0, 0.2f);
    Play(1);
    // At a tenth of the speed one second counts as 0.1, which is short of the delay of 0.2.
    EXPECT_EQ(body.Playing(1), "idle") << "time passes slowly";
    handle.SetTimeScale(1);
    Play(1);
    EXPECT_EQ(body.Playing(1), "");
    // The plus turns each lambda into a plain function pointer, giving both the same type so that
    // they fit in one list.
    for (auto empty : {+[](SpineAnimationHandle& one) { one.ClearTrack(1); },
                       +[](SpineAnimationHandle& one) { one.ResetAnimator(); }}) {
        handle.PlayAnimation("idle", 0, 1);
        Play(0.1f);
        empty(handle);
        EXPECT_EQ(body.Playing(1), "");
    }
    boy.Add<SortingGroup>();
    handle.SetSortingLayer("UI");
    EXPECT_EQ(boy.Get<SortingGroup>()->Layer(), Renderer::LayerNamed("UI"));
}

TEST_F(AnimationHandlesTest, CodeAndScenesPlayStatesOfAnyLayerAtAnySpeed) {
    Object& mill = Build(R"(
object: Mill
components:
  - AnimatorHandle
  - Animator:
      fade: 0
      clips: {turn: {time: 1, 0: {angle: 0}, 1: {angle: 90}}, flag: {}, Hit: {}}
      states: {still: {}, turn: {speed: Wind}, Hit: {}, rest: {layer: Top}, flag: {layer: Top}}
)");
    auto& handle = *mill.Get<AnimatorHandle>();
    auto& animator = *handle.animator();
    auto call = [&](const char* operation, const char* arguments) {
        EXPECT_TRUE(CallOperation(mill, operation, Data::Parse(arguments, "test.yaml"))) << operation;
    };
    EXPECT_EQ(handle.GetLayer("Top"), 1);
    EXPECT_EQ(handle.GetLayer("Cellar"), -1);
    // The same calls are made first in code and then by name with arguments from text, as a scene
    // makes them; both ways have to pick the same overloads, with the layer given by name or by
    // number.
    for (bool isScene : {false, true}) {
        isScene ? call("PlayAnimation", "[flag, 0, Top, true, true]")
                : handle.PlayAnimation("flag", 0, std::string("Top"), true, true);
        EXPECT_EQ(animator.Current(1), "flag");
        EXPECT_TRUE(handle.GetBool("IsInteracting") && handle.GetBool("IsApplyRootMotion"));
        isScene ? call("PlayAnimation", "[rest, 0, 1, false, 2]") : handle.PlayAnimation("rest", 0, 1, false, 2.f);
        EXPECT_EQ(animator.Current(1), "rest");
        EXPECT_EQ(animator.speed, 2);
        EXPECT_FALSE(handle.GetBool("IsInteracting"));
        isScene ? call("SetFloat", "[Wind, 0.5, 1]") : handle.SetFloat("Wind", 0.5f, 1);
        EXPECT_EQ(animator.speed, 1);
        handle.PlayAnimation("turn", 0);
        Play(0.5f);
        // Wind at 0.5 halves the speed of `turn`, so half a second covers a quarter of the clip.
        // The tolerance allows for whole frames.
        EXPECT_NEAR(animator.NormalizedTime(), 0.25f, 0.06f);
        handle.PlayStunAnimation(0, 0, true, 3);
        EXPECT_EQ(animator.Current(), "Hit");
        EXPECT_EQ(animator.GetFloat("StunTime"), 3);
    }
}

}  // namespace
