/*
 * Runs the rules of three Halloween levels: guests arriving in turn, a pile taken from the top,
 * and an opening scene that holds back the player. Load starts each level, AddPoint stands in for
 * the player's successes, and Pass lets the resulting movements play before positions and
 * touchability are read.
 */
#include "core/items/step_items.h"
#include "core/level/staged_level.h"
#include "core/touch/interact_handler.h"
#include "tests/support/kit_stage.h"

namespace {

class HalloweenLevelTest : public KitStage {
  protected:
    StagedLevel& Load(const std::string& yaml) {
        auto& level = *Build(yaml).Get<StagedLevel>();
        level.Initialize();
        level.TryToBegin();
        return level;
    }
    // Joins the names of the touchable things in the order given, so an empty string means that
    // none can be touched.
    std::string Touchable(std::vector<std::string> things) {
        std::string all;
        for (auto& thing : things)
            if (Look(thing + ".touchable") == "yes") all += thing;
        return all;
    }
};

TEST_F(HalloweenLevelTest, GuestsComeInOneByOneHoweverFastThePlayerIs) {
    auto& level = Load(R"(
object: Level
components: [LevelConfiguration: {}, LevelHalloween8: {levelLength: 11, characterDrags: [A, B, C]}]
children:
  - {object: A, at: [-4.3, 1], collider: {size: [1, 1]}, components: [Item::ItemDrag: {}]}
  - {object: B, hidden: true, at: [-4.3, 1], collider: {size: [1, 1], enabled: false}, components: [Item::ItemDrag: {}]}
  - {object: C, hidden: true, at: [-4.3, 1], collider: {size: [1, 1], enabled: false}, components: [Item::ItemDrag: {}]}
)");
    // The scene puts B at x -4.3, but the level has moved it out to -9 to wait for its turn.
    EXPECT_EQ(Look("B.at"), "-9.0 1.0");
    level.AddPoint();
    Pass(0.3f);
    EXPECT_EQ(Touchable({"A", "B", "C"}), "A");
    // This point comes while B is still on its way in. B must finish its entrance and C must
    // follow, both within the next 0.6 seconds.
    level.AddPoint();
    Pass(0.6f);
    EXPECT_EQ(Touchable({"A", "B", "C"}), "ABC");
    EXPECT_EQ(Look("C.at"), "-4.3 1.0");
    Thing("C").SetPosition({});
    // ResetDrag must return C to the place where it arrived, not to -9 where it waited.
    Thing("C").Get<Item::ItemDrag>()->ResetDrag();
    EXPECT_EQ(Look("C.at"), "-4.3 1.0");
    level.AddPoint();  // nobody is left to come
}

TEST_F(HalloweenLevelTest, OnlyTheTopOfThePileCanBeTaken) {
    auto& level = Load(R"(
object: Level
components: [LevelConfiguration: {}, LevelHalloween3: {levelLength: 5, colliderDrags: [A, B, C]}]
children:
  - {object: A, collider: {size: [1, 1]}}
  - {object: B, collider: {size: [1, 1]}}
  - {object: C, collider: {size: [1, 1]}}
)");
    // The list is taken from its end: C, then B, then A. The fourth round adds a point with the
    // pile already empty, and a levelLength of 5 keeps four points from completing the level.
    for (auto top : {"C", "B", "A", ""}) {
        EXPECT_EQ(Touchable({"A", "B", "C"}), top);
        level.AddPoint();
    }
}

TEST_F(HalloweenLevelTest, TheWitchHasHerFunBeforeThePlayerMayTouchAnything) {
    auto& level = Load(R"(
object: Level
components:
  - LevelConfiguration: {}
  - LevelHalloween5: {levelLength: 3, cutScene: Flight, endMission: Potion, enemy: Witch, witch: pop, scream: splash}
children:
  - {object: Flight, hidden: true}
  - {object: Potion, hidden: true}
  - {object: Witch, at: [1, 0]}
)");
    EXPECT_EQ(Look("Flight.shown"), "yes");
    Pass(1.6f);
    EXPECT_EQ(Look("sounds"), "pop");
    Pass(2);
    // The earlier pop is no longer listed, so each reading shows only what was played since the
    // one before.
    EXPECT_EQ(Look("sounds"), "splash");
    // This makes 6.4 seconds since the start, with input still off. The next 0.2 seconds must
    // bring both the input and the start of the level.
    Pass(2.8f);
    EXPECT_FALSE(level.interactHandler->GetActive());
    EXPECT_FALSE(level.IsStarted());
    Pass(0.2f);
    EXPECT_TRUE(level.interactHandler->GetActive());
    EXPECT_TRUE(level.IsStarted());

    level.AddPoint();
    EXPECT_EQ(Look("Potion.shown"), "yes");
    level.AddPoint();
    // The third point reaches levelLength, and the Witch then moves 3.5 to the right, from x 1 to
    // 4.5.
    level.AddPoint();
    Pass(0.6f);
    EXPECT_EQ(Look("Witch.at"), "4.5 0.0");
    EXPECT_EQ(Look("sounds"), "pop");
}

}  // namespace
