// A swimmer of two stretches, as the class has it without a scene's wishes.
#include "core/level/staged_level.h"
#include "core/touch/interact_handler.h"
#include "tests/support/kit_stage.h"

namespace {

class Swimmer : public KitStage {
  protected:
    // The constructor leaves the level begun with 0.1 s already played, so the times in the tests
    // count from that point on.
    Swimmer() {
        level = Build(R"(
object: Level
components:
  - Velmora_Level14:
      {levelLength: 2, girlHolder: Holder, girlEndPos: Shore, girlLosePos: Deep, girlAnim: Girl, showedItem: Shell}
children:
  - object: Holder
    children: [{object: Girl, character: {who: {animations: {idle: {}, swimming: {}, hit_khong_khi: {}, swimming_soi_den: {}}}}}]
  - {object: Shore, at: [4, 0]}
  - {object: Deep, at: [0, -4]}
  - {object: Shell, hidden: true}
)")
                    .Get<StagedLevel>();
        level->Initialize();
        level->TryToBegin();
        Pass(0.1);
    }

    Ref<StagedLevel> level;
};

TEST_F(Swimmer, AStepLastsItsLineAndItsWayWithoutInput) {
    // With levelLength 2 and Shore at x = 4, a step is worth 4 / 2 = 2 units. The checks fall 2.9,
    // 3.9 and 4.1 s after this call: the point counts and input returns only between the last two,
    // when she has arrived.
    level->AddPoint(1);
    Pass(2.9);
    EXPECT_EQ(Look("Shell.shown") + Look("Holder.at"), "yes0.0 0.0");
    EXPECT_FALSE(level->interactHandler->GetActive());
    Pass(1);
    EXPECT_EQ(level->currentPoint, 0);
    Pass(0.2);
    EXPECT_EQ(level->currentPoint, 1);
    EXPECT_EQ(Look("Shell.shown") + Look("Holder.at"), "no2.0 0.0");
    EXPECT_TRUE(level->interactHandler->GetActive());
    level->AddPoint(6);
    Pass(0.1);
    EXPECT_EQ(Look("Shell.shown"), "no") << "with the lamp she holds nothing up";
    Pass(4.1);
    EXPECT_EQ(Look("Holder.at"), "4.0 0.0");
    EXPECT_EQ(level->Result(), LevelResult::Win);
}

TEST_F(Swimmer, ALossTakesHerDown) {
    // The holder starts at 0 0 and must reach the place of Deep, 4 units below, within 1.6 s.
    level->Lose();
    Pass(1.6);
    EXPECT_EQ(Look("Holder.at"), "0.0 -4.0");
    EXPECT_EQ(Thing("Holder").LocalScale(), Vector2());
}

}  // namespace
