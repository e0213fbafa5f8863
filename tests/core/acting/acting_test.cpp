// Acts and answers, played on a small stage; and the lines that the documentation shows of them.
#include <regex>
#include <set>
#include <sstream>

#include "core/characters/speaker.h"
#include "core/level/staged_level.h"
#include "core/scenery/cam_ctrl.h"
#include "core/touch/interact_handler.h"
#include "core/touch/reactions.h"
#include "tests/support/kit_stage.h"

namespace {

// This is the character behind Girl in every scene that Load builds, and the reference test uses
// it too. At 100 pixels per unit, `hand_r` sits one unit to the right of the body. A walk to the
// left mirrors it: a Cup attached to the hand of a Girl who walks to (-2, -4) ends at (-3, -4).
// The clip names matter as well, since the walking cases expect `walk`, `run`, `idle` and `sit`.
const char* const figure =
    "{who: {bones: {body: {}, hand_r: {in: body, at: [100, 0]}}, pixels per unit: 100,"
    " slots: [{slot: coat, in: body, width: 100, shows: cup}],"
    " animations: {idle: {}, walk: {}, run: {}, sit: {}, shiver: {}, cheer: {}}}}";

// Most tests here follow one pattern: Load builds a scene from text, Perform runs the steps of
// Script, Pass moves time on, and Look reads one property back as text. Things are found by name,
// so a loop has to Unload one scene before it loads the next, or two Cups would answer to the same
// name.
class ActingTest : public KitStage {
  protected:
    // The files have to exist before a scene is built from them. `dust` is the effect that the
    // steps play, and `bubble` is the view behind the GirlBubble that the `Say` cases look at.
    ActingTest() {
        TakeGameMotions();
        Files::Write(folder + "/effects/dust.yaml", "{object: Dust, particles: {art: cup, rate: 5, life: 0.3}}");
        Files::Write(folder + "/views/pieces/bubble.yaml", "{object: Bubble, components: [BubblesCtrl]}");
    }

    /// `cup`, `pot` and `level` are further entries of these objects' maps.
    StagedLevel& Load(const std::string& steps, const std::string& cup = "", const std::string& pot = "",
                      const std::string& level = "") {
        // The expected numbers in the tests come from this layout: Cup at (-3, 0), Pot at (3, 0),
        // Hat at (0, 4), Girl at (0, -4), and Lamp hidden. The arguments are pasted in as text, so
        // an empty one leaves a comma before the closing brace, which the parser has to accept.
        // Changing a position here changes results in many tests.
        auto& stage = Build("{object: Stage, components: [StagedLevel: {levelLength: 9, " + level +
                            "}], children: ["
                            "{object: Script, steps: [" +
                            steps +
                            "]},"
                            "{object: Other, steps: [Delay: 0.5, HideObject: Hat]},"
                            "{object: Take, steps: [Fly: [$what, $to]]},"
                            "{object: Hat, at: [0, 4], picture: hat},"
                            "{object: Lamp, hidden: true, picture: hat},"
                            "{object: Girl, at: [0, -4], character: " +
                            figure +
                            "},"
                            "{object: Pot, at: [3, 0], picture: pot, collider: {size: 1}, states: [empty, full], " +
                            pot +
                            "},"
                            "{object: Cup, at: [-3, 0], picture: cup, collider: {size: 1}, " +
                            cup + "}]}");
        auto& loaded = *stage.Get<StagedLevel>();
        loaded.Initialize();
        loaded.interactHandler->Activate();
        // Whatever the screen recorded while the level was being set up is dropped, so that a test
        // sees just what its own steps and touches cause.
        screen->heard.clear();
        return loaded;
    }
    static void Perform() { Thing("Script").Get<Acting::NamedSteps>()->Perform(); }
    // After the destroy one short stretch of time runs, so that the next scene of a loop is not
    // built in the same frame that took the last one down.
    static void Unload() {
        Thing("Stage").Destroy();
        Pass(0.02f);
    }
};

// Every row is played in a fresh scene and looked at twice, once on the way and once after the
// end. The table also fixes less obvious rules. A second Hop started during the first still lands
// on the ground. Lamp, hidden by the scene, is shown by Scale, whereas Hat, hidden by a step,
// stays hidden through Scale, Turn and Hop and comes back only with Move.
TEST_F(ActingTest, EachActEndsAsItSays) {
    // InTurn stays on its last entry once it gets there: three rounds over a Delay and a Move by
    // one unit give Delay, Move, Move, so Cup goes from -3 to -1. A long Repeat is spread over
    // time: of 200 moves by 0.02 the first look finds 50 done, at -3 + 50 * 0.02 = -2, and the end
    // finds 200 done, at 1.
    const struct {
        // `look` names a thing and one property of it, or `sounds` for what is playing at that
        // moment. That is why the `pop` of a Hop is there after 0.1 seconds and gone at the end.
        const char *steps, *look;
        // Seconds between Perform and the first look. Zero looks straight after Perform, before
        // any further time has passed. The second look comes 3 seconds later, so a row has to be
        // over by `midway` + 3, unless it is meant to wait for ever, as `Until: shown Lamp` does.
        float midway;
        // Both are compared as text, positions with one decimal. For `Fly: [Cup, [Pot, 0, 1], 1,
        // 2]` the target is (3, 1); half way, x is 0 and y is 0.5 on the straight line plus the
        // arc's height of 2, which gives "0.0 2.5".
        const char *then, *atEnd;
    } cases[] = {
        {"Move: [Cup, Pot, 1, Linear]", "Cup.at", 0.5f, "0.0 0.0", "3.0 0.0"},
        {"Move: [Cup, by: [1, 1]]", "Cup.at", 0, "-3.0 0.0", "-2.0 1.0"},
        {"Fly: [Cup, [Pot, 0, 1], 1, 2]", "Cup.at", 0.5f, "0.0 2.5", "3.0 1.0"},
        {"Fly: [Cup, Pot, 0.5]", "Cup.scale", 0.6f, "1.1 0.9", "1.0 1.0"},
        {"Fly: [Lamp, Pot]", "Lamp.shown", 0, "yes", "yes"},
        {"Hop: Cup", "Cup.at", 0.15f, "-3.0 0.4", "-3.0 0.0"},
        {"Meanwhile: [Hop: Cup], Delay: 0.1, Hop: Cup", "Cup.at", 0, "-3.0 0.0", "-3.0 0.0"},
        {"Meanwhile: [Animate: [Cup, clip: {up: {time: 1, 0: {at: [0, 1]}}}]], Delay: 0.1, Hop: Cup", "Cup.at", 0,
         "-3.0 0.0", "-3.0 0.0"},
        {"Meanwhile: [Delay: 0.5, Hop: Cup], Move: [Cup, Pot, 1, Linear]", "Cup.at", 0.9f, "2.4 0.0", "3.0 0.0"},
        {"Meanwhile: [Hop: Cup], Delay: 0.1, Move: [Cup, by: [1, 0]]", "Cup.at", 0, "-3.0 0.0", "-2.0 0.0"},
        {"Attach: [Cup, Pot], Hop: Cup, Move: [Pot, Girl]", "Cup.at", 0, "-3.0 0.0", "0.0 -4.0"},
        {"Walk: [Girl, [2, -4]]", "Girl.plays", 0.5f, "walk", "idle"},
        {"Run: [Girl, [2, -4], then: sit]", "Girl.plays", 0.2f, "run", "sit"},
        {"Attach: [Cup, Girl.hand_r], Walk: [Girl, [-2, -4], 1]", "Cup.at", 0, "-3.0 0.0", "-3.0 -4.0"},
        {"Attach: [Cup, Pot], Fly: [Cup, Hat], Move: [Pot, Girl]", "Cup.at", 0, "-3.0 0.0", "0.0 4.0"},
        {"Move: [Cup, Pot, 0], Move: [Cup, home, 1, Linear]", "Cup.at", 0.5f, "0.0 0.0", "-3.0 0.0"},
        {"Attach: [Cup, Pot], Move: [Pot, Girl], Move: [Cup, [home, 0, 1]]", "Cup.at", 0, "-3.0 0.0", "-3.0 1.0"},
        {"Meanwhile: [PopIn: Pot], Delay: 0.05, Attach: [Cup, Pot]", "Cup.size", 0.5f, "1.0 1.0", "1.0 1.0"},
        {"Turn: [Cup, 90, 1, Linear]", "Cup.angle", 0.5f, "45", "90"},
        {"Scale: [Cup, 3, 1, Linear]", "Cup.scale", 0.5f, "2.0 2.0", "3.0 3.0"},
        {"Fade: [Cup, 0, 1]", "Cup.shown", 0.5f, "yes", "no"},
        {"Scale: [Lamp, 2]", "Lamp.shown", 0, "yes", "yes"},
        {"HideObject: Hat, Scale: [Hat, 2], Turn: [Hat, 9], Hop: Hat", "Hat.shown", 0, "no", "no"},
        {"HideObject: Hat, Move: [Hat, Pot]", "Hat.shown", 0, "yes", "yes"},
        {"PopOut: Cup, ShowObject: Cup", "Cup.scale", 0.08f, "1.1 1.1", "1.0 1.0"},
        {"Shake: Cup, Delay: 0.1, Shake: Cup", "Cup.angle", 0, "0", "0"},
        {"Swap: [Cup, hat]", "Cup.art", 0, "hat", "hat"},
        {"Order: [Cup, 7]", "Cup.order", 0, "7", "7"},
        {"Say: [Girl, hm, 1]", "GirlBubble.shown", 0.5f, "yes", "no"},
        // waiting
        {"Move: [Cup, Pot, 1], HideObject: Hat", "Hat.shown", 0.9f, "yes", "no"},
        {"Move: [Cup, Pot, 1, wait: false], HideObject: Hat", "Hat.shown", 0, "no", "no"},
        {"Together: [Delay: 1, [Delay: 0.6, Delay: 0.6]], HideObject: Hat", "Hat.shown", 1.1f, "yes", "no"},
        {"Together: [Move: [Cup, Pot, 1], Move: [Cup, Hat, 0.2]], HideObject: Hat", "Hat.shown", 0.5f, "yes", "no"},
        {"Meanwhile: [Delay: 1, HideObject: Hat], ShowObject: Lamp", "Lamp.shown", 0, "yes", "yes"},
        {"Do: Other, ShowObject: Lamp", "Lamp.shown", 0.4f, "no", "yes"},
        {"Repeat: [3, [Move: [Cup, by: [1, 0], time: 0.2]]]", "Cup.at", 0, "-3.0 0.0", "0.0 0.0"},
        {"Repeat: [200, [Move: [Cup, by: [0.02, 0], time: 0]]]", "Cup.at", 0, "-2.0 0.0", "1.0 0.0"},
        {"Until: shown Lamp, HideObject: Hat", "Hat.shown", 2, "yes", "yes"},
        {"Until: [shown Lamp, 1], HideObject: Hat", "Hat.shown", 0.9f, "yes", "no"},
        {"Meanwhile: [Delay: 1, ShowObject: Lamp], Until: shown Lamp, HideObject: Hat", "Hat.shown", 0.9f, "yes", "no"},
        {"Say: [Girl, hm, 1], UntilSaid: Cup, UntilSaid: Girl, HideObject: Hat", "Hat.shown", 0.9f, "yes", "no"},
        {"Say: [Girl, hm, 1], UntilSaid, HideObject: Hat", "Hat.shown", 0.9f, "yes", "no"},
        // choice
        {"Repeat: [3, [InTurn: [Delay: 1, Move: [Cup, by: [1, 0]]]]]", "Cup.at", 0.9f, "-3.0 0.0", "-1.0 0.0"},
        {"When: {shown Hat and hidden Lamp: [HideObject: Cup]}", "Cup.shown", 0, "no", "no"},
        {"When: {shown Hat and shown Lamp: [], else: [HideObject: Cup]}", "Cup.shown", 0, "no", "no"},
        {"When: {Other: [Win]}, Do: Other, When: {Other: [Cup.Hide]}", "Cup.shown", 0, "yes", "no"},
        {"When: {Pot.full: [Cup.Hide], not Other and shown Hat: [Delay: 1, Lamp.Show], else: [Cup.Hide]}, Cup.Hide",
         "Lamp.shown", 0.5f, "no", "yes"},
        {"Hop: [Cup, sound: pop], Delay: 2", "sounds", 0.1f, "pop", ""},
        {"When: {1 points: [Cup.Hide], not 1 points: [Delay: 1]}, AddPoint, When: {1 points: [Cup.Hide]}", "Cup.shown",
         0.5f, "yes", "no"},
        {"When: {Pot.empty: [Delay: 1, Pot.Become: full]}, When: {Pot.full and not Pot.empty: [Cup.Hide]}", "Cup.shown",
         0.5f, "yes", "no"},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.steps);
        Load(one.steps);
        Perform();
        Pass(one.midway);
        EXPECT_EQ(Look(one.look), one.then);
        Pass(3);
        EXPECT_EQ(Look(one.look), one.atEnd);
        Unload();
    }
}

// The acts started here last 9 seconds, so at 0.2 seconds they are still under way when the level
// goes. Effects, walks, nested lists, input locks and fades are mixed because each of them could
// leave a wait or a tween behind that would later touch destroyed things.
TEST_F(ActingTest, NothingOutlivesItsLevel) {
    // The count is taken before loading and compared with afterwards, so waits that belong to no
    // level do not disturb the result. Tweens are expected to drop to zero outright.
    const size_t waiting = waits.Count();
    Load("Effect: [dust, Pot, 9], Together: [Walk: [Girl, Hat, 9], Do: Other, WithoutInput: [Fade: [Cup, 0, 9]]]");
    Perform();
    Pass(0.2f);
    // Dust standing where Pot is proves that the acts really began; without this the counts below
    // could be right because nothing had happened.
    EXPECT_EQ(Look("Dust.at"), "3.0 0.0");
    Unload();
    Pass(0.02f);
    EXPECT_EQ(waits.Count(), waiting);
    EXPECT_EQ(tweens.Count(), 0u);
}

// Stopping completes the act that is under way and drops what follows it. Cup jumps to (3, 0)
// although its move had 9 seconds to go, and Hat stays visible because HideObject is not reached.
// The list sits inside Together, so the stop has to reach nested lists as well.
TEST_F(ActingTest, AStoppedListJumpsToTheEndOfItsActAndDoesNoMore) {
    Load("Together: [[Move: [Cup, Pot, 9], HideObject: Hat]]");
    Perform();
    Item::ActionForStepManager::StopAll(Thing("Script").Get<Acting::NamedSteps>()->steps);
    Pass(0.1f);
    EXPECT_EQ(Look("Cup.at"), "3.0 0.0");
    EXPECT_EQ(Look("Hat.shown"), "yes");
}

// `self` inside a copied list has to mean the copy. The move is nested in When and Together so
// that the deeper levels are checked too. The copy ends at Pot's (3, 0) plus (0, 1), while the
// original Cup keeps its place.
TEST_F(ActingTest, ACopyActsOnItsOwnObjects) {
    Load("", "steps: [When: {Pot.empty: [Together: [Move: [self, [Pot, 0, 1]]]]}]");
    auto& copy = Clone(Thing("Cup"), Thing("Stage"));
    copy.Get<Acting::NamedSteps>()->Perform();
    Pass(2);
    EXPECT_EQ(copy.Position(), (Vector2{3, 1}));
    EXPECT_EQ(Look("Cup.at"), "-3.0 0.0");
}

// A `$name` is filled in by the caller, even within a word: `La$lamp` with `mp` becomes Lamp. A
// list with a single open name takes a plain value for it, so `Do: [Send, self]` fills `$to`. A
// whole list can be handed over as well, as `then` shows.
TEST_F(ActingTest, AListTakesValuesFromItsCallers) {
    // Both callers of the same values share a list; what is read first does not matter.
    Load("Do: [Send, self], Do: [Send, to: Cup], When: {Send: [Hat.Hide]}",
         "steps: [Do: [Go, who: Girl, place: [0, 1], lamp: mp, then: [Delay: 1, Lamp.Hide]]]",
         "children: [{object: Go, steps: [Move: [$who, $place, 0], $who.Play: sit, La$lamp.Show, Together: [$then]]},"
         "{object: Send, steps: [InTurn: [[Move: [$to, [1, 0], 0]], [Move: [$to, [2, 0], 0]]]]}]");
    // The two calls of Send differ in their values, so each keeps its own InTurn count and both
    // things go to (1, 0). With a common count Cup would already be sent to (2, 0) here, which is
    // where the second Perform takes it.
    Perform();
    EXPECT_EQ(Look("Script.at"), "1.0 0.0");
    EXPECT_EQ(Look("Cup.at"), "1.0 0.0");
    EXPECT_EQ(Look("Hat.shown"), "no");
    Perform();
    EXPECT_EQ(Look("Cup.at"), "2.0 0.0");
    Thing("Cup").Get<Acting::NamedSteps>()->Perform();
    // Three looks are joined without a separator: Girl's place, her clip and whether Lamp is
    // shown. Lamp is still on because the list given as `then` waits one second before it hides
    // it.
    EXPECT_EQ(Look("Girl.at") + Look("Girl.plays") + Look("Lamp.shown"), "0.0 1.0sityes");
    Pass(1.1f);
    EXPECT_EQ(Look("Lamp.shown"), "no");
}

// OpenStep and CountStep are matched by the thing they name, not by the list they stand in. Once
// the step is open the level counts as ending, although no point has been given yet.
TEST_F(ActingTest, AStepOpenedInOneListCountsInAnother) {
    auto& level = Load("OpenStep: Pot", "steps: [CountStep: Pot]");
    // With a length of one, the single open step is all that the level still needs; the 9 set by
    // Load would leave it far from its end.
    level.levelLength = 1;
    Perform();
    EXPECT_TRUE(level.IsEnding());  // nothing else is left to do
    EXPECT_EQ(level.currentPoint, 0);
    // Counting twice must give one point, since the step was opened once.
    for (int i = 0; i < 2; ++i) Thing("Cup").Get<Acting::NamedSteps>()->Perform();
    EXPECT_EQ(level.currentPoint, 1);
}

// Each pair holds the entries for Cup and for Pot. The flight to Hat is hung on the dragged thing
// in some families and on the target in others, yet the result has to be the same.
TEST_F(ActingTest, ADroppedThingOfAnyFamilyTravelsOnAndCannotBeTakenAgain) {
    const std::pair<const char*, const char*> families[] = {
        {"components: [Item::ItemDrag: {DragDoneActions: [Fly: [Cup, Hat]]}]", "components: [Item::ItemDrop]"},
        {"onUse: [Fly: [self, Hat]], components: [Item::ItemDragBase]", "components: [Item::ItemDropBase]"},
        {"components: [DragDrop::ItemDrag_DragDrop]",
         "onUse: [Fly: [Cup, Hat]], components: [DragDrop::ItemDrop_DragDrop]"},
        {"onUse: [Fly: [self, Hat]], components: [ItemDragNormal: {itemDrop: Pot}]",
         "components: [ItemDropAreaNormal]"},
        {"components: [ProcessableDraggableObject]",
         "components: [ProcessableDroppableObject: {successProcessors: {Key: 0, doProcessors: [Fly: [Cup, Hat]]}}]"},
    };
    for (auto& [cup, pot] : families) {
        SCOPED_TRACE(cup);
        Load("", cup, pot);
        Drag("Cup", "Pot");
        Pass(2);
        // The joined text reads: at (0, 4), shown, not touchable, order 0. An order left over from
        // the drag or a Cup that can be picked up again would both show up here.
        EXPECT_EQ(Look("Cup.at") + Look("Cup.shown") + Look("Cup.touchable") + Look("Cup.order"), "0.0 4.0yesno0");
        Unload();
    }
}

// A press during the move must not start a drag. Once the second is over, the drop on Hat, which
// accepts nothing, sends Cup back to (-3, 2), where the step put it, and not to its first place at
// (-3, 0).
TEST_F(ActingTest, AThingThatAStepMovedGoesBackToItsNewPlace) {
    Load("Move: [Cup, [-3, 2], 1]", "components: [Item::ItemDrag]");
    Perform();
    Press("Cup");
    EXPECT_FALSE(Thing("Cup").Get<BaseDraggableObject>()->IsBeingDragged());
    Tap("Hat");
    Pass(1);
    Drag("Cup", "Hat");
    EXPECT_EQ(Look("Cup.at"), "-3.0 2.0");
}

// The step that resets the home runs while Cup hangs at the finger near (0, 4). If it took the
// current place as home, the release would leave Cup up there instead of at (-3, 0).
TEST_F(ActingTest, AThingInTheHandKeepsItsHomeWhenTheSceneResetsIt) {
    Load("Cup.ResetOriginalPosition", "components: [Item::ItemDrag]");
    Press("Cup");
    Point(&Input::Move, {0, 4}, 20);
    Perform();
    Point(&Input::Release, {0, 4}, 3);
    EXPECT_EQ(Look("Cup.at"), "-3.0 0.0");
}

// The result is read with no time passed after the cancel, so the whole list has to run within
// that one call. A Repeat of 99 is more than the 50 rounds that ordinary playing gets through at
// once, and HideObject behind it must still be reached. The sound in the list stays silent.
TEST_F(ActingTest, WhatACancelledDragTakesBackWaitsForNothing) {
    auto& level = Load("",
                       "components: [Item::ItemDrag: {ResetDragActions: [PlayMultilangSound: pop, Repeat: [99, "
                       "[ShowObject: Lamp]], HideObject: Hat]}]");
    Press("Cup");
    Point(&Input::Move, {0, 4}, 20);
    level.interactHandler->RestoreCurrentInteract();
    EXPECT_EQ(Look("Hat.shown") + Look("sounds"), "no");
}

// Cup's own lock answers first and hides that of Pot. With Cup's lock switched off by hand the
// drag gets as far as Pot, which then gives its reason. The Unlock step opens both, and the point
// comes only then.
TEST_F(ActingTest, ALockedThingSaysWhyUntilItIsUnlocked) {
    auto& level = Load("Unlock: [Cup, Pot]", "locked: hm, components: [Item::ItemDrag: {DragDoneActions: [AddPoint]}]",
                       "locked: careful, components: [Item::ItemDrop]");
    Drag("Cup", "Pot");
    EXPECT_EQ(Look("screen"), "toast hm");
    Thing("Cup").Get<Acting::Locked>()->SetEnabled(false);
    Pass(1);
    Drag("Cup", "Pot");
    EXPECT_EQ(Look("screen"), "toast careful");
    EXPECT_EQ(level.currentPoint, 0);
    Perform();
    Drag("Cup", "Pot");
    EXPECT_EQ(level.currentPoint, 1);
}

// A drop made under an input lock is settled when that lock ends, and the state of Locked at that
// time decides. In the second round Locked is still on during the drag and is switched off before
// the end, so the point is given and no toast appears.
TEST_F(ActingTest, AHeldThingIsAskedForItsLockWhenItIsFree) {
    for (bool isLocked : {true, false}) {
        SCOPED_TRACE(isLocked);
        auto& level = Load("", "locked: hm, components: [Item::ItemDrag: {DragDoneActions: [AddPoint]}]",
                           "components: [Item::ItemDrop]");
        // While this is held the drag draws no answer at all, not even the reason for the lock.
        auto lock = InputLock::On({&Thing("Cup")});
        Drag("Cup", "Pot");
        EXPECT_EQ(Look("screen"), "");
        Thing("Cup").Get<Acting::Locked>()->SetEnabled(isLocked);
        lock.End();
        Pass(0.5f);
        EXPECT_EQ(Look("screen"), isLocked ? "toast hm" : "");
        EXPECT_EQ(level.currentPoint, isLocked ? 0 : 1);
        Unload();
    }
}

// Pot answers although its collider is off. The second tap falls into the one-second Delay of the
// first answer and adds nothing. For Cup, a press and release on the spot counts as a tap, but a
// drag to Hat does not.
TEST_F(ActingTest, TapsAreAnsweredOnClosedTargetsAndOnThingsToDragButNotInAPause) {
    auto& level = Load("", "onTap: [AddPoint], components: [Item::ItemDrag]",
                       "onTap: [AddPoint, Delay: 1], components: [Item::ItemDrop]");
    Thing("Pot").Get<Collider>()->Off();
    Tap("Pot");
    Tap("Pot");
    EXPECT_EQ(level.currentPoint, 1);
    Press("Cup");
    Point(&Input::Release, {-3, 0}, 2);
    Drag("Cup", "Hat");
    EXPECT_EQ(level.currentPoint, 2);
    // Pot's first answer has to run out here; otherwise the last tap would be ignored because of
    // the Delay, and the test would say nothing about the pause.
    Pass(1);
    level.Pause();
    Tap("Pot");
    EXPECT_EQ(level.currentPoint, 2);
}

// Without a written answer a touched thing sways or stretches, and the test finds out which parts
// stay put meanwhile. A neighbour on top holds the upper edge too, a pivot at the top makes it
// hang, and `partOf` leaves no probed edge moving of its own accord.
TEST_F(ActingTest, WhatNobodyHasWrittenAnAnswerForMovesAsItStands) {
    // The three pictures are the same red square, so where their cases differ without further
    // entries, the difference comes from the name of the art alone.
    for (auto name : {"crate", "rope-end", "round-hill"})
        Files::Write(folder + "/art/" + name + ".svg",
                     R"(<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100">)"
                     R"(<rect width="100" height="100" fill="red"/></svg>)");
    const struct {
        const char *crate, *beside, *holds;
    } cases[] = {
        {"picture: crate", "picture: crate, at: [3, 0]", "foot"},
        {"picture: crate", "picture: crate, at: [0, 1]", "foot top"},  // on top of it
        {"picture: {art: crate, pivot: [0.5, 1]}", "", "top"},
        {"picture: rope-end", "", "top"},
        {"picture: round-hill", "", "foot top"},
        {"picture: crate, touched: Hangs", "", "top"},
        {"picture: crate, touched: {partOf: Beside}", "picture: crate, at: [3, 0]", "foot top sides"},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(std::string(one.crate) + " / " + one.beside);
        auto& stage = Build("{object: Stage, components: [StagedLevel], children: [{object: Crate, " +
                            std::string(one.crate) + "}, {object: Beside, " + one.beside + "}]}");
        stage.Get<StagedLevel>()->Initialize();
        stage.Get<InteractHandler>()->Activate();
        auto& crate = *Thing("Crate").Get<Picture>();
        const Rect rest = crate.LocalBounds();
        // Crate has no `at`, so at rest its world transform leaves points where they are. A point
        // that lands more than 0.01 away from itself has therefore moved.
        auto moved = [&](Vector2 point) { return Distance(Thing("Crate").World() * point, point) > 0.01f; };
        Point(&Input::Press, rest.Center(), 6);
        std::string holds;
        // The middle of the lower edge, of the upper edge and of the right edge are probed while
        // the press goes on. Edges that hold are listed in the fixed order foot, top, sides, which
        // the table has to follow.
        if (!moved({rest.Center().x, rest.min.y})) holds += "foot";
        if (!moved({rest.Center().x, rest.max.y})) holds += holds.empty() ? "top" : " top";
        if (!moved({rest.max.x, rest.Center().y})) holds += " sides";
        EXPECT_EQ(holds, one.holds);
        Point(&Input::Release, {}, 60);
        EXPECT_FALSE(moved(rest.max)) << "it comes to rest as it was";
        Unload();
    }
}

// The ids 1 and 2 do not match, so a drop on Pot is wrong. An answer that names the other thing,
// or its picture in small letters, beats `else`. If both sides have just an `else`, both are
// heard, the dragged thing's first. A lock on Pot yields to a `wrongDrop` that names Pot, but goes
// before `else` and before Pot's own `refuses`.
TEST_F(ActingTest, AWrongDropGetsTheMostSpecificAnswer) {
    const std::string hm = "[ShowTextMultilang: hm]", careful = "[ShowTextMultilang: careful]";
    const struct {
        std::string wrongDrop, refuses, target, heard, lock = "";
    } cases[] = {
        {"Pot: " + hm + ", else: " + careful, "else: " + careful, "Pot", "toast hm"},
        {"Hat: " + hm + ", else: " + careful, "", "Hat", "toast hm"},
        {"Pot: " + hm + ", else: " + careful, "", "Hat", "toast careful"},
        {"else: " + careful, "else: " + hm, "Pot", "toast careful, toast hm"},
        {"", "else: " + careful + ", Cup: " + hm, "Pot", "toast hm"},
        {"", "hat: " + careful + ", cup: " + hm, "Pot", "toast hm"},
        {"", "Hat: " + hm, "Pot", ""},
        {"Pot: " + hm, "", "Pot", "toast hm", "locked: careful, "},
        {"else: " + hm, "Cup: " + hm, "Pot", "toast careful", "locked: careful, "},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.wrongDrop + " / " + one.refuses);
        Load("", "wrongDrop: [" + one.wrongDrop + "], components: [Item::ItemDrag: {idTarget: 1}]",
             one.lock + "refuses: [" + one.refuses + "], components: [Item::ItemDrop: {id: 2}]");
        Drag("Cup", one.target);
        EXPECT_EQ(Look("screen"), one.heard);
        Unload();
    }
}

// What the refusal does decides where Cup starts from. A Move sets out from the finger at Pot, so
// x is still above zero just after the drop. A Hop has no destination, so Cup is back on the left
// side.
TEST_F(ActingTest, ARefusedThingTravelsOnFromTheFinger) {
    const std::pair<const char*, bool> cases[] = {{"Move: [Cup, Hat, 1, Linear]", true}, {"Hop: Cup", false}};
    for (auto& [steps, startsAtPot] : cases) {
        SCOPED_TRACE(steps);
        Load("", "components: [Item::ItemDrag: {idTarget: 1}]",
             "refuses: [Cup: [" + std::string(steps) + "]], components: [Item::ItemDrop: {id: 2}]");
        Drag("Cup", "Pot");
        EXPECT_EQ(Thing("Cup").Position().x > 0, startsAtPot);
        Unload();
    }
}

// The ending lasts 4 + 2 = 6 seconds. At 3.9 nothing is finished; at 4.2 the last act has begun
// and Finish has been called, yet IsActedOut holds back until the act is over, as seen at 6.2. The
// three forms prove that the last act is also found inside Together and WithoutInput.
TEST_F(ActingTest, TheResultsMarkComesWithTheLastActOfALongEndingAndItsPopupAfterThat) {
    struct Watched : StagedLevel {
        bool isFinished = false;
        void Finish() override { isFinished = true; }
    };
    for (auto steps : {"[Delay: 4, Move: [self, [0, 9], 2]]", "[Together: [[Delay: 4, Move: [self, [0, 9], 2]]]]",
                       "[WithoutInput: [Delay: 4, Move: [self, [0, 9], 2]]]"}) {
        SCOPED_TRACE(steps);
        // The level is put together by hand because Load would create a plain StagedLevel. It must
        // be called Stage, since Unload looks for that name, and its `winActions` are filled
        // before Initialize.
        auto& level = scene.Root().AddChild("Stage").Add<Watched>();
        Reader reader{level.object, ""};
        ReadValue(reader, Data::Parse(steps, "test.yaml"), level.winActions);
        level.Initialize();
        level.Win();
        Pass(3.9f);
        EXPECT_FALSE(level.isFinished);
        Pass(0.3f);
        EXPECT_TRUE(level.isFinished);
        EXPECT_FALSE(level.IsActedOut());
        Pass(2);
        EXPECT_TRUE(level.IsActedOut());
        Unload();
    }
}

// Nothing is performed here: a mistake has to be reported on loading, with the file in front. A
// lone value is accepted only by a list with one open name, so `Do: [Take, Cup]` still lacks
// `what`, while Other, which has no open names, refuses any value.
TEST_F(ActingTest, MistakesAreReportedWithTheirLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"Fly: Cup", "either 'to' or 'by'"},
        {"Fly: [Cup, Nowhere]", "no object 'Nowhere'"},
        {"Fly: [Cup, Pot, speed: 2]", "no field 'speed'"},
        {"Say: Girl", "needs 'text'"},
        {"Walk: [Cup, Pot]", "no character"},
        {"Attach: [Cup, Pot.hand_r]", "no bones"},
        {"Effect: [nonsense, Pot]", "no effect"},
        {"Animate: [Cup, nonsense]", "no clip"},
        {"Unlock: Cup", "no component that fits"},
        {"When: {Hat: []}", "is no item"},
        {"When: {Cup.full: []}", "has no 'states'"},
        {"Order: [Cup, 1, 2]", "too many values"},
        {"Do: [Other, Cup]", "takes no 'value'"},
        {"Do: Take", "needs 'what'"},
        {"Do: [Take, Cup]", "needs 'what'"},
        {"Do: [Take, what: Cup, to: Hat, by: Pot]", "takes no 'by'"},
        {"Do: [Take, what: Cup, to: Nowhere]", "no object 'Nowhere'"},
    };
    for (auto& [steps, mistake] : cases) {
        Load(steps);
        const std::string errors = TakeErrors();
        EXPECT_TRUE(errors.starts_with("test.yaml:") && errors.find(mistake) != errors.npos) << steps << ": " << errors;
        Unload();
    }
}

// The documentation is checked in both directions: each row of its tables has to load without an
// error, and every act the program knows has to be named in a row. The files written first are
// those that the examples refer to.
TEST_F(ActingTest, EveryLineOfTheReferenceLoadsAndEveryActIsInIt) {
    Files::Write(folder + "/art/cup-full.svg", Files::Read(folder + "/art/cup.svg").value());
    Files::Write(folder + "/art/soap.svg", Files::Read(folder + "/art/cup.svg").value());
    for (std::string sound : {"meow", "error"}) Files::Write(folder + "/sounds/" + sound + ".wav", Tone(1));
    Files::Write(folder + "/words/texts.yaml", "{too_heavy: a, careful: a, too_weak: a, not_now: a, no: a}");
    MutilLanguage::Instance().UseTextsOf("words");
    const std::string things = "{object: Girl, character: " + std::string(figure) +
                               "}, {object: Cheer, steps: []}, {object: Wear, steps: [PopIn: $thing]},"
                               " {object: Mill, components: [Animator: {clips: {turn: {}}}]}";
    auto castOf = [&](const std::string& line) {  // whatever else has a capital is one more thing
        std::string cast = things;
        // Only a capital followed by small letters up to the end of the word fits, so `UntilSaid`
        // is skipped. Act names such as `Move` do fit and merely become one more object in the
        // scene.
        const std::regex name("\\b[A-Z][a-z]+\\b");
        std::set<std::string> names(std::sregex_token_iterator(line.begin(), line.end(), name), {});
        for (auto& one : names)
            if (things.find("object: " + one) == things.npos)
                cast += ", {object: " + one + ", picture: cup, collider: {}, locked: {}, components: [Item::ItemTap]}";
        return cast;
    };

    const std::string text = Files::Read("docs/kit.md").value();
    const size_t answers = text.find("## Answers");
    std::set<std::string, std::less<>> named;
    // Rows are taken from the Steps heading up to the first heading after Answers. When no row is
    // left, find returns the largest possible value, which ends the loop.
    for (size_t at = text.find("\n| `", text.find("## Steps")); at < text.find("\n## ", answers);
         at = text.find("\n| `", at + 1)) {
        // The four characters skipped are the line break, the bar, the space and the backtick; the
        // entry runs to the next backtick.
        const std::string line = text.substr(at + 4, text.find('`', at + 4) - at - 4);
        named.insert(line.substr(0, line.find(':')));
        // Rows before the Answers heading are steps and need a list around them; later ones are
        // entries of the object itself.
        const std::string entry = at < answers ? "steps: [" + line + "]" : line;
        BuildObject(
            Data::Parse("{components: [StagedLevel], children: [" + castOf(line) + ", {" + entry + "}]}", "kit"), "");
        EXPECT_EQ(TakeErrors(), "") << line;
    }
    for (auto& [name, kind] : Acting::ActKinds()) EXPECT_TRUE(named.contains(name)) << name;
}

}  // namespace
