// The rules of story levels in scenes that ask for nothing more.
#include "core/level/staged_level.h"
#include "core/touch/interact_handler.h"
#include "tests/support/kit_stage.h"

namespace {

// Runs story levels in scenes with few settings and checks the timing, hints and endings that
// their classes bring along. The swimmer's fixture builds one level, initializes it, begins it and
// lets 0.1 seconds pass, in that order; the other tests play a scene of their own. A step or a
// choice starts a course of speech, movement and counting that goes on only while Pass runs, so
// most checks sit just before or just after a change.
class Swimmer : public KitStage {
  protected:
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
    // The argument names a step and is no amount, as AddPoint(6) below also counts one point. For
    // the first 2.9 seconds she speaks and stays where she is; the point comes between 3.9 and 4.1
    // seconds, when she has swum.
    level->AddPoint(1);
    Pass(2.9);
    EXPECT_EQ(Look("Shell.shown") + Look("Holder.at"), "yes0.0 0.0");
    EXPECT_FALSE(level->interactHandler->GetActive());
    Pass(1);
    EXPECT_EQ(level->currentPoint, 0);
    Pass(0.2);
    EXPECT_EQ(level->currentPoint, 1);
    // One of two points brings her half the way to the shore at 4, hence 2.0.
    EXPECT_EQ(Look("Shell.shown") + Look("Holder.at"), "no2.0 0.0");
    EXPECT_TRUE(level->interactHandler->GetActive());
    // Step 6 shows no shell, but it too moves her and gives the second point, which wins.
    level->AddPoint(6);
    Pass(0.1);
    EXPECT_EQ(Look("Shell.shown"), "no") << "with the lamp she holds nothing up";
    Pass(4.1);
    EXPECT_EQ(Look("Holder.at"), "4.0 0.0");
    EXPECT_EQ(level->Result(), LevelResult::Win);
}

TEST_F(Swimmer, ALossTakesHerDown) {
    level->Lose();
    Pass(1.6);
    EXPECT_EQ(Look("Holder.at"), "0.0 -4.0");
    // Besides going to girlLosePos, the holder shrinks to nothing within the 1.6 seconds.
    EXPECT_EQ(Thing("Holder").LocalScale(), Vector2());
}

using StoryDefaults = KitStage;

TEST_F(StoryDefaults, AConductorIsStartledAwakeBeforeSheCanBeTouched) {
    auto& level = Play(R"(
object: Level
components: [Velmora_Level5: {levelLength: 2, doorCollider: Door, girlAnim: Girl, startLevelChatBox: Says}]
children:
  - {object: Door, collider: {size: [1, 1], enabled: false}}
  - {object: Girl, character: {who: {animations: {idle: {}, buon_ngu: {}, hoang_hot: {}, thay_do_idle: {}}, skins: {hair/toc_xu: {}}}}}
  - {object: Says, hidden: true}
)");
    // The seconds are added to those before, so the looks are at 0.8, 1.0, 3.8 and 4.0. The digit
    // after the animation is 1 when the level takes touches, which happens only with the last one.
    const struct {
        float seconds;
        std::string seen;
    } course[] = {{0.8f, "buon_ngu 0"}, {0.2f, "hoang_hot 0"}, {2.8f, "hoang_hot 0"}, {0.2f, "thay_do_idle 1"}};
    for (auto& [seconds, seen] : course) {
        Pass(seconds);
        EXPECT_EQ(Look("Girl.plays") + Format(" {0}", int(level.interactHandler->GetActive())), seen);
    }
}

TEST_F(StoryDefaults, TheLastStageOfADoorWinsOnlyWithTheOthers) {
    auto& level = Play(R"(
object: Level
components: [Velmora_Level3: {levelLength: 2, bubbleChat: Says, girlDrag: Girl, girlHolder: Girl, lastGirlPos: End, lastStepBoxChatPos: End, doorAnim: Door}]
children:
  - {object: Says, hidden: true, components: [BubblesCtrl]}
  - {object: Girl, collider: {size: [1, 1]}, components: [Item::ItemDrag]}
  - {object: End, at: [1, 0]}
  - {object: Door, character: {who: {animations: {idle: {}, Door_1: {}, Door_2: {}}}}, components: [AnimHander]}
)");
    // The later stage is done first and gives one of the two points needed, so it must not win by
    // itself.
    level.AddPoint(2);
    Pass(1);
    EXPECT_EQ(level.Result(), LevelResult::None);
    level.AddPoint(1);
    Pass(1);
    EXPECT_EQ(level.Result(), LevelResult::Win);
}

TEST_F(StoryDefaults, AfterTheLastPairAFirefighterCanStillLoseAndSaysSo) {
    auto& level = Play(R"(
object: Level
components:
  - Velmora_Level8: {choices: Pairs, stepDesBubble: Says, lastItemTap: Gate, loseBubble: Oops}
children:
  - {object: Pairs, components: [ChoicePairs: {wearer: Girl, seconds: 0.5, pairs: [{left: Cap, right: Hat, isCorrectOnTheLeft: true}]}]}
  - {object: Girl}
  - {object: Cap, collider: {size: [1, 1]}}
  - {object: Hat, collider: {size: [1, 1]}}
  - {object: Says, hidden: true, components: [BubblesCtrl]}
  - {object: Gate, hidden: true}
  - {object: Oops, hidden: true}
)");
    // True picks the left side, which is the right one here. It is the only pair, so the gate
    // appears next.
    ASSERT_TRUE(CallOperation(*level.object, "ChooseItem", Data::Parse("true", "test.yaml")));
    Pass(2);
    EXPECT_EQ(Look("Gate.shown"), "yes");
    ASSERT_TRUE(level.GetHint());
    // The scene gives Gate no hint, so the key comes from the level.
    EXPECT_EQ(level.GetHint()->Key(), "hint_velmora_008_1");
    // Having finished the pairs does not shield the level from a loss: the gate is still to be
    // tapped.
    level.Lose();
    EXPECT_EQ(Look("Oops.shown"), "yes");
    EXPECT_EQ(level.Result(), LevelResult::Lose);
}

TEST_F(StoryDefaults, TheFifthPairAreJacketsThatAreWornOverTheRest) {
    // The last pair has its right choice on the right. False therefore brings trueJacket and the
    // gate, and true brings wrongJacket and no gate.
    for (std::string last : {"false", "true"}) {
        auto& level = Play(R"(
object: Level
components:
  - Velmora_Level8: {girlAnim: Girl, stepDesBubble: Says, lastItemTap: Gate, loseBubble: Oops, trueJacket: Yellow, wrongJacket: Pink,
                     leftItems: [A, A, A, A, A], rightItems: [B, B, B, B, B], isCorrectOnTheLeft: [true, true, true, true, false]}
children:
  - {object: Girl, character: {who: {animations: {idle: {}}}}, components: [AnimHander]}
  - {object: A, collider: {size: [1, 1]}}
  - {object: B, collider: {size: [1, 1]}}
  - {object: Yellow, hidden: true}
  - {object: Pink, hidden: true}
  - {object: Says, hidden: true, components: [BubblesCtrl]}
  - {object: Gate, hidden: true}
  - {object: Oops, hidden: true}
)");
        for (auto side : {std::string("true"), std::string("true"), std::string("true"), std::string("true"), last}) {
            // Checked before each of the five picks, so neither jacket may appear for the first
            // four pairs.
            EXPECT_EQ(Look("Yellow.shown") + Look("Pink.shown"), "nono");
            ASSERT_TRUE(CallOperation(*level.object, "ChooseItem", Data::Parse(side, "test.yaml")));
            Pass(3);
        }
        EXPECT_EQ(Look("Yellow.shown") + Look("Pink.shown") + Look("Gate.shown"),
                  last == "false" ? "yesnoyes" : "noyesno");
        level.object->Destroy();
        Pass(0.1f);
    }
}

TEST_F(StoryDefaults, WhoTellsTheTrollOffHearsHisLastWord) {
    auto& level = Play(R"(
object: Level
components: [Velmora_Level9: {levelLength: 2, bubblesMain: Hers, bubblesEnemy: His, endScene: End}]
children:
  - {object: Hers, hidden: true, components: [BubblesCtrl]}
  - {object: His, hidden: true, components: [BubblesCtrl]}
  - {object: End, hidden: true, box: {}, canvas: 15, components: [CutSceneController: {canvas: self}]}
)");
    ASSERT_TRUE(CallOperation(*level.object, "ActionLose", Data::Parse("careful", "test.yaml")));
    // The level is lost immediately, before anything is said. Her line is still up after 5.5
    // seconds, and his replaces it by 5.8.
    EXPECT_TRUE(level.IsLost());
    Pass(5.5f);
    EXPECT_EQ(Look("Hers.shown") + " " + Look("His.shown"), "yes no");
    Pass(0.3f);
    EXPECT_EQ(Look("Hers.shown") + " " + Look("His.shown"), "no yes");
}

}  // namespace
