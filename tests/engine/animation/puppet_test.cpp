/*
 * Plays small figures, written as text in the tests, through a Puppet and checks the bone angles,
 * attachments, colours and events that come out. The animation tests start or queue something,
 * call Advance with the seconds passed, and then read the pose. Those seconds add up within a
 * test, so the order of steps matters. The last test builds its own climber to check a limb's
 * reach.
 */
#include "engine/animation/puppet.h"

#include <gtest/gtest.h>

#include "engine/base/data.h"
#include "engine/base/log.h"
#include "tests/support/world.h"

namespace {

// An arm that turns, and a hat above it. Angles are easy to foresee: all moves are linear.
constexpr auto figure = R"(
pixels per unit: 1
mix: 0
bones:
  body: {}
  arm: {in: body, at: [10, 0]}
slots:
  - {slot: hat, in: body, width: 1, shows: cap}
  - {slot: glove, in: arm, width: 1}
skins:
  summer: {hat: straw, glove: none}
  winter: {hat: beanie, glove: mitten}
  party: {hat: crown}
animations:
  still: {arm: 0}
  raised: {arm: 40}
  lowered: {body: -10}
  mirrored: {arm: {scale: [-1, 1]}}
  swing: {time: 1, once: true, 0: {arm: 0, ease: linear}, 0.5: {event: half}, 1: {arm: 90}}
  bow: {time: 1, 0: {hat: none}, 0.5: {hat: cap}}
names: {raised: [up, Up]}
)";

class PuppetTest : public testing::Test {
  protected:
    // The angle includes the turn of the body: with the body at -10 and the arm at 40 it reads 30.
    float ArmAngle() const {
        Vector2 right = puppet.Place(puppet.Figure().FindBone("arm")).right;
        return Degrees(std::atan2(right.y, right.x));
    }
    std::string Shown(const std::string& slot) const { return std::string(puppet.Showing(slot)); }

    // The figure says mix: 0, so a Play without its own mix time switches at once.
    Puppet puppet{SkeletonData::Read(Data::Parse(figure, "figure.yaml"))};
};

TEST_F(PuppetTest, MixesFromOneAnimationToTheNext) {
    puppet.Play("raised", true);
    // The fourth argument is a mix of one second, so after half of it 20 is left of 40. The first
    // step, of zero, shows that starting a mix does not jump.
    puppet.Play("still", true, 0, 1);
    for (auto [after, angle] : {std::pair{0.f, 40.f}, {0.5f, 20.f}, {0.5f, 0.f}}) {
        puppet.Advance(after);
        EXPECT_NEAR(ArmAngle(), angle, 0.01f);
    }
    puppet.Play("raised", true);
    puppet.PlayEmpty(0, 1);
    puppet.Advance(0.5f);
    EXPECT_NEAR(ArmAngle(), 20, 0.01f);

    puppet.Play("still", true);
    puppet.Play("mirrored", true, 0, 1);
    // The readings fall at 0.45 and 0.9 seconds. A scale blended straight from 1 to -1 would be
    // 0.1 and -0.8 there.
    for (float right : {1.f, -1.f}) {  // it turns over at once, and is never thin
        puppet.Advance(0.45f);
        EXPECT_NEAR(puppet.Place(puppet.Figure().FindBone("arm")).right.x, right, 0.01f);
    }
}

TEST_F(PuppetTest, AOneShotHoldsItsLastPoseAndTellsItsEventsOnce) {
    std::vector<std::string> events;
    puppet.onEvent = [&](auto& event) { events.push_back(event); };
    puppet.Play("swing", false);
    for (auto [after, angle] : {std::pair{0.25f, 22.5f}, {0.25f, 45.f}, {0.5f, 90.f}, {7.f, 90.f}}) {
        puppet.Advance(after);
        EXPECT_NEAR(ArmAngle(), angle, 0.01f);
    }
    EXPECT_EQ(events, std::vector<std::string>{"half"});
    // The loop argument wins over once: true in the figure. After 2.75 seconds the third round is
    // at 0.75 * 90 = 67.5, and half was passed at 0.5, 1.5 and 2.5, which adds three events to the
    // first.
    puppet.Play("swing", true);
    puppet.Advance(2.75f);
    EXPECT_NEAR(ArmAngle(), 67.5f, 0.01f);
    EXPECT_EQ(events.size(), 4);
}

TEST_F(PuppetTest, QueuedAnimationsFollowInTheirTime) {
    puppet.Play("swing", false);
    puppet.Queue("raised", true, 0, 0);  // at the end
    puppet.QueueEmpty(0, 0, 2);          // two seconds after that began
    // Raised begins at 1 and the empty animation at 3; the readings at 0.5, 1.1, 2.9 and 3.1
    // seconds lie close around both changes.
    for (auto [after, angle] : {std::pair{0.5f, 45.f}, {0.6f, 40.f}, {1.8f, 40.f}, {0.2f, 0.f}}) {
        puppet.Advance(after);
        EXPECT_NEAR(ArmAngle(), angle, 0.01f);
    }
}

TEST_F(PuppetTest, HigherTracksRuleWhatTheyMoveAndAClearedOneLeavesItsPose) {
    puppet.Play("lowered", true, 0);
    puppet.Play("raised", true, 3);
    puppet.Advance(0);
    EXPECT_NEAR(ArmAngle(), 30, 0.01f);
    puppet.ClearTrack(3);
    puppet.Advance(1);
    EXPECT_NEAR(ArmAngle(), 30, 0.01f);
    // Still sets the arm to 0, and the body, no longer moved by lowered, returns to rest. If the
    // body stayed turned, this would read -10.
    puppet.Play("still", true, 0);
    puppet.Advance(0);
    EXPECT_NEAR(ArmAngle(), 0, 0.01f);
}

TEST_F(PuppetTest, MergedSkinsCoverEachOtherInTheirOrder) {
    // Skins cover each other slot by slot. Party has no glove, so winter's mitten shows through,
    // while summer's none counts as an entry and empties the slot. An unknown skin is counted in
    // the result and the others still apply.
    struct {
        std::vector<std::string> merged;
        std::string hat, glove;
        size_t unknown;
    } cases[] = {
        {{}, "cap", "", 0},
        {{"winter"}, "beanie", "mitten", 0},
        {{"winter", "party"}, "crown", "mitten", 0},
        {{"party", "winter"}, "beanie", "mitten", 0},
        {{"winter", "autumn", "summer"}, "straw", "", 1},
    };
    for (auto& test : cases) {
        EXPECT_EQ(puppet.SetSkins("CustomSkin", test.merged).size(), test.unknown);
        EXPECT_EQ(Shown("hat"), test.hat);
        EXPECT_EQ(Shown("glove"), test.glove);
    }
}

TEST_F(PuppetTest, WhatCodeSetsStaysUntilAnAnimationOrTheRestPoseChangesIt) {
    puppet.SetAttachment("hat", "crown");
    puppet.SetSlotAlpha("hat", 0.5f);
    puppet.Play("raised", true);
    puppet.Advance(1);
    EXPECT_EQ(Shown("hat"), "crown");
    puppet.Play("bow", true);
    puppet.Advance(0.1f);
    EXPECT_EQ(Shown("hat"), "");
    // Once bow gives way, the hat returns to the slot's own cap, not to the crown set by code. The
    // alpha stays, since neither animation touches it.
    puppet.Play("raised", true);
    puppet.Advance(0.1f);
    EXPECT_EQ(Shown("hat"), "cap");
    EXPECT_EQ(puppet.SlotColor("hat").a, 0.5f);
    puppet.RestSlots();
    EXPECT_EQ(puppet.SlotColor("hat").a, 1);
}

TEST_F(PuppetTest, APoseMayColourASlotAndWhatItNamesMustBeThere) {
    std::string coloured = figure;
    // The 15 is the exact length of the text searched for; change both together.
    coloured.replace(coloured.find("still: {arm: 0}"), 15,
                     "still: {arm: 0, hat: {color: '#FF0000', alpha: 0.5}, shoe: 3}");
    Puppet blushing(SkeletonData::Read(Data::Parse(coloured, "figure.yaml")));
    ExpectErrors({"shoe"});
    blushing.Play("still", true);
    blushing.Advance(1);
    EXPECT_EQ(blushing.SlotColor("hat"), (Color{1, 0, 0, 0.5f}));
}

TEST_F(PuppetTest, UnknownNamesChangeNothing) {
    puppet.Play("Up", true);
    puppet.SetSkin("party");
    puppet.Advance(0);
    EXPECT_FALSE(puppet.Play("raise", true));
    EXPECT_FALSE(puppet.SetSkin("autumn"));
    EXPECT_FALSE(puppet.SetAttachment("shoe", "boot"));
    EXPECT_FALSE(puppet.SetSlotAlpha("shoe", 0));
    puppet.Advance(1);
    EXPECT_NEAR(ArmAngle(), 40, 0.01f);
    EXPECT_EQ(Shown("hat"), "crown");
    // Up is another name for raised, and Playing gives back the name that was asked for.
    EXPECT_EQ(puppet.Playing(), "Up");
}

}  // namespace

// One pose has to fit short and long arms, also when the goal lies beyond them.
TEST(Puppet, ALimbReachesItsGoalInEveryBuildAndCanBeTheOrigin) {
    const std::string climber = R"(
pixels per unit: 1
mix: 0
bones:
  anchor: {}
  body: {in: anchor}
  head: {in: body, at: [0, 20]}
  arm: {pair: true, in: body, at: [5, 10], angle: 15}
  forearm: {pair: true, in: arm, at: [0, -8]}
  hand: {pair: true, in: forearm, at: [0, -8]}
  grip: {pair: true, in: hand, upright: true}
standing: {bone: body, feet: [body], anchor: anchor}
poses:
  long: {arm: {stretch: [1, 1.5]}}
  short: {arm: {stretch: [1, 0.3]}}
  broad: {body: {stretch: [2, 1]}}
animations:
  hang: {origin: hand, body: 0, hand: {to: [9, 2], of: head, bend: 1}}
)";
    // Seen from the body, the shoulder is at (5, 10) and the goal at (9, 22), about 12.6 apart. In
    // the short build the upper arm is 8 * 0.3 = 2.4, so with a forearm of 8 it spans at most
    // 10.4, yet the hand must arrive.
    for (std::string build : {"long", "short", "broad"}) {
        SCOPED_TRACE(build);
        Puppet puppet(SkeletonData::Read(Data::Parse(climber + "build: " + build, "climber.yaml")));
        puppet.Play("hang", true);
        puppet.Apply();
        auto place = [&](const char* bone) { return puppet.Place(puppet.Figure().FindBone(bone)); };
        EXPECT_NEAR(place("hand_r").origin.x, 9, 0.01f);
        EXPECT_NEAR(place("hand_l").origin.x, -9, 0.01f);
        EXPECT_NEAR(place("hand_l").origin.y, 0, 0.01f);
        // The hands are the origin at y 0 and their goal is 2 above the head, so the head hangs at
        // -2.
        EXPECT_NEAR(place("head").origin.y, -2, 0.01f);
        EXPECT_NEAR(place("grip_l").right.x, 1, 0.01f);
    }
}
