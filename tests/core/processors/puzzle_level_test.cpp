// Puzzles of processor trees, played by touch.
#include "core/processors/puzzle_level.h"

#include <set>

#include "core/level/level_controller.h"
#include "sdk/foundation/player_prefs_util.h"
#include "tests/support/kit_stage.h"

using namespace Processable;

namespace {

// The keys tie the things together: Lock takes Key 3 as a success and Key 4 as a fail, while 5 is
// what Chest checks for and what Bowl wants to be rubbed with. Lock holds the one
// SaveCheckpointProcessor, so a single right drop there wins and plays winProcessor, which shows
// Sun. The places lie far enough apart for a touch to meet one thing at a time.
const char* const cellar = R"(
object: Cellar
components:
  - PuzzleLevel: {winProcessor: [ShowGameObjectProcessor: Sun]}
  - LevelConfiguration: {HasTutorial: true}
children:
  - {object: Sun, hidden: true}
  - {object: Dust, hidden: true}
  - object: Switch
    at: [-4, 4]
    collider: {size: 1}
    components: [ProcessableTapInteractObject: [HideGameObjectProcessor: Switch]]
  - object: Curtain
    at: [0, 4]
    collider: {size: 1}
    components:
      - ProcessableSwipeObject: {swipeDirection: Right, rootProcessor: [HideGameObjectProcessor: Curtain]}
  - object: Blind
    at: [4, 3]
    collider: {size: 1}
    components: [ProcessableSwipeObject: {swipeDirection: Up, rootProcessor: [HideGameObjectProcessor: Blind]}]
  - object: Key
    at: [-4, 0]
    picture: cup
    collider: {size: 1}
    components: [ProcessableDraggableObject: {Key: 3, rootProcessor: [ShowGameObjectProcessor: Dust]}]
  - {object: Bomb, at: [-4, -2], collider: {size: 1}, components: [ProcessableDraggableObject: {Key: 4}]}
  - {object: Spoon, at: [-4, -4], collider: {size: 1}, components: [ProcessableDraggableObject: {Key: 5}]}
  - object: Lock
    at: [4, 0]
    collider: {size: 2}
    components:
      - ProcessableDroppableObject:
          successProcessors: {Key: 3, doProcessors: [SaveCheckpointProcessor, AssignHintProcessor: {HintInfo: {DemoValue: unlock}}]}
          failProcessors: {Key: 4, doProcessors: [NotifyLoseLevelProcessor]}
  - object: Chest
    at: [0, 0]
    collider: {size: 1}
    components: [ProcessableDroppableObject: {failProcessors: [CheckCompleteAllLoseProcessor: {Key: 5}]}]
  - object: Pane
    at: [0, -4]
    collider: {size: 2}
    components:
      - ProcessableRubbableObject: {requiredRubDistance: 60, completeProcessor: [HideGameObjectProcessor: Pane]}
  - object: Bowl
    at: [4, -4]
    collider: {size: 2}
    components:
      - ProcessableRubbableObject:
          HasIdToFill: true
          Id: 5
          requiredRubDistance: 20
          completeProcessor: [HideGameObjectProcessor: Bowl]
)";

// A new cellar is built for each test, since the test library makes a new fixture object each
// time. Things that one test uses up are there again for the next.
class PuzzleLevelTest : public KitStage {
  protected:
    // The member below is built before this body runs, so the level exists by now. It is
    // initialized, begun and given a moment of time, in this order, before a test touches it.
    PuzzleLevelTest() {
        level.Initialize();
        level.TryToBegin();
        Pass(0.1f);
    }
    PuzzleLevel& level = *Build(cellar).Get<PuzzleLevel>();
};

TEST_F(PuzzleLevelTest, ThingsAnswerTheFingerWithTheirTrees) {
    Tap("Switch");
    EXPECT_EQ(Look("Switch.shown"), "no");

    // A swipe is measured along its swipeDirection, sign included. Curtain wants Right: 1.9 is too
    // short, while (2.1, 3) counts as 2.1, though the finger went about 3.7. Blind wants Up, so
    // 2.1 downwards does nothing.
    Swipe("Curtain", {1.9f, 0});
    EXPECT_EQ(Look("Curtain.shown"), "yes");
    Swipe("Curtain", {2.1f, 3});
    EXPECT_EQ(Look("Curtain.shown"), "no") << "only the way along its direction counts";
    Swipe("Blind", {0, -2.1f});
    EXPECT_EQ(Look("Blind.shown"), "yes");
    Swipe("Blind", {0, 2.1f});
    EXPECT_EQ(Look("Blind.shown"), "no");

    // Pane needs 60. One stroke falls short and two are enough, so a stroke of 0.5 is worth at
    // least 30 and less than 60, and the sum has to outlast the lifting of the finger.
    Swipe("Pane", {0.5f, 0});
    EXPECT_EQ(Look("Pane.shown"), "yes");
    Swipe("Pane", {0.5f, 0});
    EXPECT_EQ(Look("Pane.shown"), "no") << "strokes add up";

    // Bowl needs just 20, which a stroke of 0.9 would pass at the rate seen on Pane. HasIdToFill
    // makes it wait for a tool whose Key equals its Id, here Spoon with 5.
    Swipe("Bowl", {0.9f, 0});
    EXPECT_EQ(Look("Bowl.shown"), "yes") << "a finger is no spoon";
    Press("Spoon");
    // The first move brings Spoon over Bowl, the next two rub 0.5 one way and 1 back.
    for (float x : {4.f, 4.5f, 3.5f}) Point(&Input::Move, {x, -4}, 2);
    EXPECT_EQ(Look("Bowl.shown"), "no");
    EXPECT_EQ(Look("Spoon.shown"), "no") << "it is used up";
    // The finger is still down here: a tool that is used up has to leave the drag by itself,
    // without a release.
    EXPECT_FALSE(Thing("Spoon").Get<ProcessableDraggableObject>()->IsBeingDragged());
}

// The same two strokes as on the usual screen must do. Counted in plain pixels, the same way
// across a screen with fewer of them would give less, and the player would have to rub longer.
TEST_F(PuzzleLevelTest, ASmallScreenNeedsNoMoreRubbing) {
    device.screenSize = {500, 500};
    Swipe("Pane", {0.5f, 0});
    EXPECT_EQ(Look("Pane.shown"), "yes");
    Swipe("Pane", {0.5f, 0});
    EXPECT_EQ(Look("Pane.shown"), "no");
}

// Chest has no success at all, and its check for Key 5 has no processors to run. So Spoon stays
// where it was let go, at Chest's place, and neither side is marked as used.
TEST_F(PuzzleLevelTest, WhatATargetDeclinesLiesThereUnused) {
    Drag("Spoon", "Chest");
    EXPECT_EQ(Look("Spoon.shown"), "yes");
    EXPECT_EQ(Look("Spoon.at"), "0.0 0.0");
    EXPECT_FALSE(Thing("Spoon").Get<ProcessableDraggableObject>()->wasUsed);
    EXPECT_FALSE(Thing("Chest").Get<ProcessableDroppableObject>()->wasUsed);
}

// The processor in Switch names the object it sits on. In a copy that reference has to lead to the
// copy; if it still pointed at the first one, tapping Copy would hide Switch.
TEST_F(PuzzleLevelTest, ACopyHasItsOwnTree) {
    auto& copy = Clone(Thing("Switch"), *level.object);
    copy.name = "Copy";
    copy.SetPosition({-4, 2});
    Tap("Copy");
    EXPECT_EQ(Look("Copy.shown"), "no");
    EXPECT_EQ(Look("Switch.shown"), "yes");
}

// Key runs its rootProcessor, which shows Dust, as soon as it is picked up. Let go over Chest,
// which has no answer for Key 3, the tree is undone and Key goes home. On Lock it fits, and what
// the tree did stays done.
TEST_F(PuzzleLevelTest, PickingUpIsUndoneUnlessTheThingFits) {
    Press("Key");
    EXPECT_EQ(Look("Dust.shown"), "yes");
    Point(&Input::Move, {0, 0}, 20);
    Point(&Input::Release, {0, 0}, 2);
    EXPECT_EQ(Look("Dust.shown"), "no");
    EXPECT_EQ(Look("Key.at"), "-4.0 0.0");

    Drag("Key", "Lock");
    EXPECT_EQ(Look("Dust.shown"), "yes");
    EXPECT_EQ(Look("Sun.shown"), "yes");
    EXPECT_EQ(level.Result(), LevelResult::Win);
    // AssignHintProcessor stands in the same list as the checkpoint, so the one drop passes its
    // hint too. With no open hint left, SuggestHint falls back on a passed one instead of giving
    // nothing.
    EXPECT_TRUE(level.GetHints().at(0)->IsPassed);
    EXPECT_EQ(level.SuggestHint(), level.GetHints().at(0)) << "there is no other";
}

TEST_F(PuzzleLevelTest, IsLostOnceAndThenNoLongerWon) {
    Drag("Bomb", "Lock");
    EXPECT_EQ(level.Result(), LevelResult::Lose);
    // In an open level this checkpoint would win, as the drop of Key shows. After a loss the
    // result has to stay and winProcessor must not run, so Sun remains hidden.
    Thing("Lock").GetBelow<SaveCheckpointProcessor>()->Do();
    EXPECT_EQ(level.Result(), LevelResult::Lose);
    EXPECT_EQ(Look("Sun.shown"), "no");
}

TEST_F(PuzzleLevelTest, EachOpenHintIsSuggestedOnceAndThenAnyOfThem) {
    struct {
        const char* key;
        bool isPassed, isCheckpoint;
    } const steps[] = {{"A", false, false}, {"B", true, false}, {"C", false, true}, {"D", false, false}};
    auto& other = Build("{object: Other}");
    for (auto& step : steps) {
        auto& hint = other.Add<AssignHintProcessor>().HintInfo;
        hint.MultiLangKey = step.key;
        // The Id is the character code of the letter, which is how SetPassedHintById('D') finds
        // its hint below.
        hint.Id = step.key[0];
        hint.IsPassed = step.isPassed;
        hint.IsCheckpointHint = step.isCheckpoint;
    }
    auto& hints = other.Add<PuzzleLevelHintsHandle>();
    hints.Initialize();
    auto next = [&] { return std::string(hints.GetHint()->MultiLangKey); };
    // A is open, B is passed and left out, C is open and a checkpoint, so D has to wait behind it.
    // The first round therefore gives A and C.
    EXPECT_EQ(next() + next(), "AC") << "nothing behind an open checkpoint";
    std::set<std::string> again;
    // Both have been suggested by now, so either may come. Forty draws make it next to impossible
    // that one of the two is left out by chance.
    for (int i = 0; i < 40; ++i) again.insert(next());
    EXPECT_EQ(again, (std::set<std::string>{"A", "C"}));
    // Indexes 0 and 2 are A and C. With the checkpoint passed the way to D is open.
    for (int i : {0, 2}) hints.SetPassedHint(i);
    EXPECT_EQ(next(), "D");
    hints.SetPassedHintById('D');
    EXPECT_NE(hints.GetHint(), nullptr) << "when all is done, any of them";
}

// The looks fall at 0.9, 1.1 and 1.6 seconds around a delay of 1. Before it the first voice sounds
// and touch is off; after it touch is on and the task is shown; then comes the second voice.
TEST_F(KitStage, APuzzleIsIntroducedBeforeItCanBeTouched) {
    PlayerPrefsUtil::cf_timeDelayPlayGame = 1;
    auto& level = *Build(R"(
object: Attic
components:
  - Processable::CollectItemLevel: {itemSprites: [cup, hat]}
  - PuzzleLevelVoiceHandle: {voices: [{VoiceId: Intro, clip: pop}, {VoiceId: SubIntro, clip: splash}]}
)")
                       .Get<PuzzleLevel>();
    level.Initialize();
    level.TryToBegin();
    screen->heard.clear();
    auto& touch = *level.Get<InteractHandler>();
    Pass(0.9f);
    EXPECT_EQ(Look("sounds"), "pop");
    EXPECT_FALSE(touch.GetActive());
    Pass(0.2f);
    EXPECT_TRUE(touch.GetActive());
    EXPECT_EQ(Look("screen"), "find 2 art");
    Pass(0.5f);
    EXPECT_EQ(Look("sounds"), "splash");
}

// Cards 3 and 4 are given the same configuration, and just the first of them gets its tutorial.
// The looks at 2.9 and 3.1 seconds place its beginning about 3 seconds into the level.
TEST_F(KitStage, OnlyTheFirstCardsHaveATutorial) {
    auto& controller = scene.Root().AddChild("Levels").Add<LevelController>();
    for (int card : {3, 4}) {
        auto& level = *Build(R"(
object: Attic
components: [PuzzleLevel, LevelConfiguration: {HasTutorial: true}]
children:
  - {object: Hand, hidden: true}
  - {object: Tutorial, components: [Processable::RootProcessor: [ShowGameObjectProcessor: Hand]]}
)")
                           .Get<PuzzleLevel>();
        level.controller = &controller;
        controller.level = card;
        level.Initialize();
        level.TryToBegin();
        Pass(2.9f);
        EXPECT_EQ(Look("Hand.shown"), "no");
        Pass(0.2f);
        EXPECT_EQ(Look("Hand.shown"), card == 3 ? "yes" : "no");
        // Both rounds use the same names, and a destroyed object goes at the end of the frame.
        // Without the pass the next look could find the old Hand.
        level.object->Destroy();
        Pass(0.1f);
    }
}

// Pot's check asks whether Lid is done. If it is, Spoon does no harm; if not, doProcessors lose
// the level. Last stays open in both rounds: without it Lid would be the whole set of checkpoints,
// and the result would be Win instead of None.
TEST_F(KitStage, WhatMayOnlyBeDoneAfterItsCheckpointsLosesBefore) {
    for (bool isReady : {true, false}) {
        auto& level = Play(R"(
object: Cellar
components: [PuzzleLevel]
children:
  - {object: Lid, components: [SaveCheckpointProcessor]}
  - {object: Last, components: [SaveCheckpointProcessor]}
  - {object: Spoon, at: [-4, 0], collider: {size: 1}, components: [ProcessableDraggableObject: {Key: 5}]}
  - object: Pot
    at: [4, 0]
    collider: {size: 1}
    components:
      - ProcessableDroppableObject: {failProcessors: [CheckCompleteAllLoseProcessor: {Key: 5, saveCheckpointProcessors: Lid, doProcessors: [NotifyLoseLevelProcessor]}]}
)");
        if (isReady) Thing("Lid").Get<SaveCheckpointProcessor>()->Do();
        Drag("Spoon", "Pot");
        EXPECT_EQ(level.Result(), isReady ? LevelResult::None : LevelResult::Lose);
        level.object->Destroy();
        Pass(0.1f);
    }
}

/// Some choose among them in their own way.
TEST_F(KitStage, TargetsTakeTheirSuccessesInTurn) {
    // The six successes show their own numbers, so "shown" tells which success ran, not which key
    // came. The first kind uses a success up: the second 0 shows nothing. The last kind goes down
    // the list whatever the key, so 5, 4, 3 give 0, 1, 2. A drop without a result leaves no gap,
    // which is why five drops can show four numbers.
    struct {
        const char *target, *keys, *shown;
    } const cases[] = {
        {"ProcessableDroppableObject", "0 0 1", "0 1"},
        {"ProcessableDroppableLv_2", "0 1 0 8 2", "0 1 2 5"},
        {"ProcessableDroppableTrashLv_2", "4 0 1 8 2", "0 3 4 5"},
        {"ProcessableDroppableSpecial", "5 4 3", "0 1 2"},
    };
    for (auto& test : cases) {
        SCOPED_TRACE(test.target);
        std::string yaml = "object: Target\ncomponents: [" + std::string(test.target) + ": {successProcessors: [";
        // For i = 2 this adds "{Key: 2, doProcessors: [SetProgressTextValueProcessor: 2]}, ". YAML
        // allows the last comma to stand before the closing bracket.
        for (int i = 0; i < 6; ++i)
            yaml += Format("{Key: {0}, doProcessors: [SetProgressTextValueProcessor: {0}]}, ", i);
        auto& target = *Build(yaml + "]}]").Get<ProcessableDroppableObject>();
        std::string shown;
        for (const char* key = test.keys; *key; ++key) {
            if (*key == ' ') continue;
            auto& dropped = scene.Root().AddChild("Dropped").Add<ProcessableDraggableObject>();
            // The character '8' becomes Key 8, which none of the six successes carries.
            dropped.Key = *key - '0';
            screen->heard.clear();
            target.DropIn(dropped);
            // If nothing was heard, no success ran. Otherwise the number stands at index 5 of the
            // text, and one digit is enough for 0 to 5.
            if (!screen->heard.empty()) shown += (shown.empty() ? "" : " ") + screen->heard.substr(5, 1);
        }
        EXPECT_EQ(shown, test.shown);
        target.object->Destroy();
        Pass(0.1f);
    }
}

}  // namespace
