/*
 * Builds a small room with a girl and a balloon tied to her hand bone, and checks how a Skeleton
 * works within a scene. Bone and object must agree after a frame, whichever of them leads. Other
 * tests swap the girl's data or change what her slots show through her Puppet.
 */
#include "engine/animation/skeleton.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/scene/scene.h"
#include "engine/scene/template.h"
#include "tests/support/world.h"

namespace {

class SkeletonTest : public testing::Test {
  protected:
    void TearDown() override { ResetWorld(); }

    // The order of these members matters: girl and balloon are looked up in the room, so it must
    // be built first.
    Object& room = scene.Root().Adopt(BuildObject(Data::Parse(R"(
object: Room
children:
  - object: Girl
    at: [10, 0]
    character:
      animation: raised
      who:
        pixels per unit: 1
        bones: {body: {}, hand: {in: body, at: [2, 0]}}
        slots: [{slot: face, in: body, width: 2}, {slot: hat, in: body, width: 2}]
        slot names: {mu: hat}
        looks: {face_sad: {shown: {face: tear}, hidden: {face: smile}}}
        animations: {raised: {body: 90}}
  - object: Balloon
    components: [BoneFollower: {skeleton: Girl, bone: hand}]
)",
                                                              "test.yaml"),
                                                  ""));
    Skeleton& girl = *room.Find("Girl")->Get<Skeleton>();
    Object& balloon = *room.Find("Balloon");
};

TEST_F(SkeletonTest, AnObjectFollowsABoneOrLeadsIt) {
    auto expect = [&](Vector2 place) {
        scene.Frame(0.1);
        EXPECT_NEAR(balloon.Position().x, place.x, 0.001f);
        EXPECT_NEAR(balloon.Position().y, place.y, 0.001f);
        EXPECT_NEAR(girl.BonePlace(1).origin.x, place.x, 0.001f);
        EXPECT_NEAR(girl.BonePlace(1).origin.y, place.y, 0.001f);
    };
    // The body is turned by 90, so the hand's (2, 0) becomes (0, 2), and the girl at (10, 0) has
    // it at (10, 2).
    expect({10, 2});
    girl.Flip(true);
    girl.object->SetPosition({5, 1});
    expect({5, 3});
    // From here the balloon leads, and the bone goes where the object was put.
    balloon.Get<BoneFollower>()->SetMode(BoneFollower::Mode::Override);
    balloon.SetPosition({-3, 4});
    expect({-3, 4});
}

TEST_F(SkeletonTest, WhoBecomesAnotherHasItsBodyAndAnimations) {
    girl.Become(SkeletonData::Read(Data::Parse(R"(
pixels per unit: 1
bones: {body: {}, hand: {in: body, at: [3, 0]}}
animations: {raised: {body: 90}}
)",
                                               "tall.yaml")));
    // Read before any frame: the hand lies 3 to the side of the girl at 10, so the new body starts
    // at rest and not in the old raised pose.
    EXPECT_NEAR(girl.BonePlace(1).origin.x, 13, 0.001f);
    EXPECT_TRUE(girl.Body().Play("raised", true));
    scene.Frame(1);
    EXPECT_NEAR(girl.BonePlace(1).origin.y, 3, 0.001f);
}

TEST_F(SkeletonTest, SlotsThatAreLooksChangeWhatIsWorn) {
    Puppet& body = girl.Body();
    // No slot is called face_sad; it is a look, and its alpha chooses between the attachments
    // listed as shown and hidden.
    for (auto [alpha, face] : {std::pair{1.f, "tear"}, {0.f, "smile"}}) {
        EXPECT_TRUE(body.SetSlotAlpha("face_sad", alpha));
        EXPECT_EQ(body.Showing("face"), face);
    }
    // Slot names map mu to hat, so what is set under one name is read under the other.
    EXPECT_TRUE(body.SetAttachment("mu", "crown"));
    EXPECT_EQ(body.Showing("hat"), "crown");
}

}  // namespace
