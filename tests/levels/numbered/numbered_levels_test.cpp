// What numbered levels count, hear and refuse.
#include "core/items/pressable.h"
#include "core/level/staged_level.h"
#include "core/touch/interact_handler.h"
#include "tests/support/kit_stage.h"

namespace {

// Adds a record of the last toast to the stage, so that a test can tell a silent step from one
// that speaks.
class NumberedLevels : public KitStage {
  protected:
    // The listener is added after the level has begun and a tenth of a second has passed, so a
    // toast shown at the start is not recorded. The root object must carry a StagedLevel, because
    // the result of Get is used without a check.
    StagedLevel& Play(const std::string& yaml) {
        toast.clear();
        auto& level = *Build(yaml).Get<StagedLevel>();
        level.Initialize();
        level.TryToBegin();
        Pass(0.1);
        level.ShowToast.Add(screen, [this](const std::string& key, float) { toast = key; });
        return level;
    }
    // Reading empties the record. A second call therefore answers "" unless another toast has come
    // since, and of several toasts the last one is kept.
    std::string Toast() { return std::exchange(toast, ""); }
    // Goes through the operation by name, as a scene would, with the step given as YAML text. A
    // failed assertion leaves this helper but not the test that called it.
    static void AddPoint(StagedLevel& level, const std::string& step) {
        ASSERT_TRUE(CallOperation(*level.object, "AddPoint", Data::Parse(step, "test.yaml")));
    }

  private:
    std::string toast;
};

// A levelLength of 3 fits the three steps added to each baby, so the step that ends the crying
// also wins.
TEST_F(NumberedLevels, ABabysNoisesEndWithTheirSteps) {
    // For level 82 the water stops at step 4 and the crying at step 12, and for level 84 the snow
    // stops at step 1 and the crying at step 10.
    const struct {
        std::string id, noise, endOfNoise, endOfCrying;
    } babies[] = {{"82", "water", "4", "12"}, {"84", "snow", "1", "10"}};
    for (auto& [id, noise, endOfNoise, endOfCrying] : babies) {
        auto& level =
            Play(Format("object: Level\n"
                        "components: [Level_{0}: {levelLength: 3, babyCrySound: pop, {1}Sound: splash}]",
                        id, noise));
        AddPoint(level, "0");
        EXPECT_EQ(Toast(), "") << "a step without a number says nothing";
        EXPECT_EQ(Look("sounds"), "pop splash");
        AddPoint(level, endOfNoise);
        // The key is made of the level's number and the step, such as sub_des_082_4. Reading the
        // toast before this step has emptied the record, so the key must be new.
        EXPECT_EQ(Toast(), Format("sub_des_0{0}_{1}", id, endOfNoise));
        EXPECT_EQ(Look("sounds"), "pop");
        AddPoint(level, endOfCrying);
        EXPECT_EQ(Look("sounds"), "");
        EXPECT_EQ(level.Result(), LevelResult::Win);
        level.object->Destroy();
        Pass(0.1);
    }
}

// The Baby is laid down twice, with one of its two needs met and then with both.
TEST_F(NumberedLevels, ABabyStaysAwakeUntilItHasAllItNeeds) {
    Play(R"(
object: Level
components: [Level_84: {levelLength: 2}]
children:
  - {object: Baby, at: [-2, 0], collider: {size: [1, 1]}, components: [Item::ItemDrag: {idTarget: 1}]}
  - {object: Bed, at: [2, 0], collider: {size: [1, 1]}, components: [Level84_BabyDrop: {id: 1}]}
)");
    // Returns what was said about this try alone, since Toast forgets what it hands out.
    auto lay = [&] {
        Drag("Baby", "Bed");
        return Toast();
    };
    CallOperation(Thing("Bed"), "HaveBed");
    EXPECT_EQ(lay(), "sub_des_084_11") << "the bed alone does not help";
    CallOperation(Thing("Bed"), "WearCloth");
    // The Baby was sent back after the refusal, so the second try starts from the same place as
    // the first.
    EXPECT_EQ(Look("Baby.at"), "-2.0 0.0");
    // Silence means that it was accepted this time, which the hidden Baby confirms.
    EXPECT_EQ(lay(), "");
    EXPECT_EQ(Look("Baby.shown"), "no");
}

// The same four points win or lose depending on whether the Girl is shown when the last one comes.
// The {0} in her hidden field is therefore the opposite of isAboard.
TEST_F(NumberedLevels, TheFourthHelpTakesHerAlongOrLosesForGood) {
    for (bool isAboard : {true, false}) {
        auto& level = Play(Format(R"(
object: Level
components: [Level_83: {levelLength: 4, finalGirl: Girl, animator: Balloon}]
children:
  - {object: Girl, hidden: {0}}
  - {object: Balloon, components: [Animator: {clips: {still: {}, up: {}}, states: {still: {}, up: {while: play}}}]}
)",
                                  isAboard ? "false" : "true"));
        for (int i = 0; i < 4; ++i) CallOperation(*level.object, "AddPoint");
        // The result stands before any time has passed. The Balloon follows about a second later,
        // between 0.9 and 1.2 seconds, and rises only after a win.
        EXPECT_EQ(level.Result(), isAboard ? LevelResult::Win : LevelResult::Lose);
        EXPECT_EQ(level.currentPoint, 4) << "the help that loses is counted, too";
        Pass(0.9);
        EXPECT_EQ(Look("Balloon.state"), "still");
        Pass(0.3);
        EXPECT_EQ(Look("Balloon.state"), isAboard ? "up" : "still");
        level.object->Destroy();
        Pass(0.1);
    }
}

// The Pot goes through three stages: it waits for one ingredient (totalItemInPot 1), then for the
// Spoon, and then for the stirring, after which FullPot can be picked up. The Spoon's target 99
// fits no id in the scene, so it is known by its type.
TEST_F(NumberedLevels, ThePotIsStirredOnItselfAndInTurns) {
    auto& level = Play(R"(
object: Level
components: [Level33: {}]
children:
  - {object: Cook, components: [AnimHander: {}]}
  - object: Pot
    collider: {size: [2, 2]}
    components:
      - Level33_PotDrop:
          {totalItemInPot: 1, stirThreshold: 4, spoon: Stick, spoonDrag: Spoon, potDrag: FullPot, girlAnim: Cook,
           clotheAnim: Cook, egg: Yolk, chili: Yolk, cheese: Yolk, leaf: Yolk, mushroom: Yolk}
    children: [{object: Yolk, hidden: true, picture: cup}, {object: Stick, hidden: true, at: [-0.5, 0]}]
  - {object: FullPot, collider: {size: [2, 2], enabled: false}, components: [Level33_Drag: {}]}
  - {object: Spoon, at: [-3, 2], collider: {size: [1, 1]}, components: [Level33_Drag: {type: Spoon, idTarget: 99}]}
  - {object: Cheese, at: [3, 2], collider: {size: [1, 1]}, components: [Level33_Drag: {type: Cheese}]}
  - {object: Aside, at: [0, -3]}
)");
    // Presses at the given object, goes three units to the right and back twice, and lets go where
    // it began. The place is read once after the press, so the path does not follow an object that
    // moves.
    auto stir = [&](std::string_view from) {
        Press(from);
        const Vector2 place = Thing(from).Position();
        for (int i = 0; i < 2; ++i) {
            Point(&Input::Move, place + Vector2{3, 0}, 2);
            Point(&Input::Move, place, 2);
        }
        Point(&Input::Release, place, 2);
    };
    Drag("Spoon", "Pot");
    EXPECT_EQ(Look("Spoon.at"), "-3.0 2.0") << "it waits for what is to be stirred";
    Drag("Cheese", "Pot");
    // The Cheese needs about a second to settle before the Spoon is brought again.
    Pass(1.1);
    Drag("Spoon", "Pot");
    // One point is for the Cheese and one for the Spoon. The Spoon's first, refused try added
    // nothing.
    EXPECT_EQ(level.currentPoint, 2);
    EXPECT_TRUE(level.IsHintInHand()) << "nothing else can be done now";

    // Aside lies at y -3, while the Pot's collider reaches from -1 to 1. The same movement outside
    // the Pot does not move the Stick.
    stir("Aside");
    EXPECT_EQ(Look("Stick.at"), "-0.5 0.0");
    level.Pause();
    stir("Pot");
    EXPECT_EQ(Look("Stick.shown"), "yes") << "nobody stirs under a popup";
    level.Resume();
    stir("Pot");
    // The stirring under the pause must not have been counted, or the Stick would have been gone
    // before this. Twice out and back now reaches the threshold of 4, hides the Stick and opens
    // the collider of FullPot.
    EXPECT_EQ(Look("Stick.shown"), "no");
    // The finger went out to x 3, yet the Stick ends a tenth of a unit from where it began.
    EXPECT_EQ(Look("Stick.at"), "-0.6 0.0") << "it keeps to the pot";
    EXPECT_EQ(Look("FullPot.touchable"), "yes");
}

// Saving the checkpoint on the Song starts the ending: the Kiss first, then the outro with Awake,
// and last the signal through SetPauseTime.
TEST_F(NumberedLevels, ASurpriseTakesItsTime) {
    auto& level = *Build(R"(
object: Level
components:
  - LevelConfiguration: {HasOutro: true, HasTutorial: true}
  - PuzzleLevel_51: {winProcessor: [ShowGameObjectProcessor: Kiss]}
  - LevelOutroHandle_51: {outroTime: 1, winOutroProcessor: [ShowGameObjectProcessor: Awake]}
children:
  - {object: Kiss, hidden: true}
  - {object: Awake, hidden: true}
  - {object: Hand, hidden: true}
  - {object: Tutorial, components: [RootProcessor: [ShowGameObjectProcessor: Hand]]}
  - {object: Song, components: [SaveCheckpointProcessor]}
)")
                       .Get<Level>();
    level.Initialize();
    level.TryToBegin();
    Pass(3.1f);
    EXPECT_EQ(Look("Hand.shown"), "yes") << "also for who has played other levels";

    CallOperation(Thing("Song"), "Do");
    bool isTold = false;
    // Holds the latest value of the signal. It is connected after the call to Do, which is soon
    // enough because the signal comes seconds later.
    level.SetPauseTime.Add(screen, [&](bool isPaused) { isTold = isPaused; });
    auto seen = [&] { return Look("Kiss.shown") + " " + Look("Awake.shown") + (isTold ? " told" : ""); };
    const struct {
        float seconds;
        std::string seen;
    } course[] = {{0.9f, "no no"}, {0.2f, "yes no"}, {1, "yes yes"}, {1.8f, "yes yes"}, {0.2f, "yes yes told"}};
    // The waits add up to 0.9, 1.1, 2.1, 3.9 and 4.1 seconds. The Kiss thus comes at about one
    // second, Awake follows after the outroTime of 1, and the pause is told at about four.
    for (auto& moment : course) {
        Pass(moment.seconds);
        EXPECT_EQ(seen(), moment.seen);
    }
}

/// The scene of level 40 has the other watcher, a figure with a light.
TEST_F(NumberedLevels, ASharkCatchesWhoeverABirdBetraysUntilSomebodyBeatsIt) {
    for (bool isTrap : {true, false}) {
        auto& level = Play(R"(
object: Level
components: [Level40: {levelLength: 1}]
children:
  - {object: Girl, at: [3, 0], components: [AnimHander: {}]}
  - {object: Bird, hidden: true, components: [AnimHander: {}]}
  - {object: Shark, at: [0, 2], components: [AnimHander: {}]}
  - {object: BeatenShark, hidden: true, at: [0, 1], components: [AnimHander: {}]}
  - {object: WoodMan, hidden: true, at: [4, 4], components: [AnimHander: {}]}
  - {object: BesideIt, at: [1, 2]}
  - {object: Fright, hidden: true}
  - {object: Claws, hidden: true}
  - {object: Stars, hidden: true}
  - {object: Field}
  - {object: Slot, hidden: true, at: [-2, 0], picture: {}}
  - {object: Goal, at: [-2, -1]}
  - object: Go
    hidden: true
    at: [2, -3]
    picture: {}
    collider: {size: [1, 1]}
    components: [Level40_GoButton: {girlAnim: Girl, targetPos: Goal, winGirlTransform: Goal, wallDrop: Wall}]
  - {object: Brick, at: [-4, -3], collider: {size: [1, 1]}, components: [Level40_Drag: {idTarget: 1}]}
  - {object: Seeds, at: [-2, -3], collider: {size: [1, 1]}, components: [Level40_Drag: {idTarget: 1, isLoseItem: true}]}
  - object: Wall
    at: [-2, 3]
    collider: {size: [1, 1]}
    components:
      - Level40_WallDrop: {id: 1, wallSprites: Slot, girlAnim: Girl, birdAnim: Bird, contentObject: Field, button: Go,
                           sharkAnim: Shark, sharkLoseAnim: BeatenShark, woodManAnim: WoodMan, woodManEndPos: BesideIt,
                           sharkFxLose: Fright, loseFx: Claws, fxStun: Stars}
)");
        Drag(isTrap ? "Seeds" : "Brick", "Wall");
        Pass(4);
        if (isTrap) {
            // The Bird has come down half a unit below the Slot, which is at -2, 0.
            EXPECT_EQ(Look("Bird.at") + " " + Look("Fright.shown") + " " + Look("Claws.at"), "-2.0 -0.5 yes -0.5 1.0");
            EXPECT_EQ(level.Result(), LevelResult::Lose);
        } else {
            // The Girl has walked from x 3 to one unit right of the Slot, and the Go button can
            // now be used.
            EXPECT_EQ(Look("Girl.at") + " " + Look("Field.at"), "-1.0 0.0 2.1 0.0");
            EXPECT_FALSE(Thing("Go").Get<Pressable>()->MoveNow().thing) << "no hand can show how long it is held";
            // There is no release after this press, so the button is held for the whole of the
            // following wait.
            Press("Go");
            Pass(3);
            EXPECT_EQ(Look("Girl.at") + " " + Look("Shark.shown") + " " + Look("WoodMan.at"), "-2.0 -1.0 no 1.0 2.0");
            // The Girl is at her Goal and the WoodMan beside the Shark, but the win waits for the
            // blow. A level that finished here would cut off the rest of the scene.
            EXPECT_FALSE(level.IsCompleted());
            Pass(2);
            // The beaten Shark has risen from y 1 to 1.5, and the scale of -1 in y turns it upside
            // down.
            EXPECT_EQ(Look("BeatenShark.at") + " " + Look("BeatenShark.scale") + " " + Look("Stars.shown"),
                      "0.0 1.5 1.0 -1.0 yes");
            EXPECT_EQ(level.Result(), LevelResult::Win);
        }
        level.object->Destroy();
        Pass(0.1);
    }
}

// Both wrong things have the target id of the one they are given to, so the loss comes from what
// they are and not from where they were dropped. In the ladder scene isLoseItem marks it, and in
// the other the type UnGoodFish.
TEST_F(NumberedLevels, OneMistakeLoses) {
    const char* ladder = R"(
object: Level
components: [Level30: {}]
children:
  - {object: Boy, at: [-4, 4], components: [AnimHander: {}]}
  - {object: Rung, hidden: true, at: [3, 1], picture: {}}
  - {object: Who, at: [3, 0], collider: {size: [1, 1]}, components: [AnimHander: {}, Level30_GirlHolder: {id: 1, girlAnimHander: Who, boyAnimHander: Boy, stairSprites: Rung}]}
  - {object: What, at: [-3, 0], collider: {size: [1, 1]}, components: [Level30_Drag: {idTarget: 1, isLoseItem: true, subDes: careful}]}
)";
    const char* frozenFish = R"(
object: Level
components: [Level37: {catDrag: Carried}]
children:
  - {object: Carried, at: [-4, 4], collider: {size: [1, 1]}, components: [AnimHander: {}, Level37_Drag: {idTarget: 7, type: Cat}]}
  - {object: Who, at: [3, 0], collider: {size: [1, 1]}, components: [Level37_CatDrop: {id: 1, catDrag: Carried, catAnimHander: Carried, brush: Brush}]}
  - {object: Brush, hidden: true}
  - {object: What, at: [-3, 0], collider: {size: [1, 1]}, components: [Level37_Drag: {idTarget: 1, type: UnGoodFish}]}
)";
    // Both scenes call the giver's thing What and the receiver Who, which lets one gesture serve
    // for them. A failure prints the scene's text to tell them apart.
    for (auto scene : {ladder, frozenFish}) {
        auto& level = Play(scene);
        Drag("What", "Who");
        Pass(2);
        EXPECT_TRUE(level.IsLost()) << scene;
        level.object->Destroy();
        Pass(0.1);
    }
}

// Neither picture is swiped. The Shoes have trueIndex 1 and still show their first picture, so
// they are the ones that are wrong.
TEST_F(NumberedLevels, ABlotMarksWhatIsWrongInThePortrait) {
    const char* const portrait = R"(
object: Level
components:
  - LevelConfiguration: {Time: 1}
  - Level_88: {finalMessageLose: careful, level88_swipes: [Hat, Shoes], tut: Sketch, buttonCheck: Bell, blot: Blot}
children:
  - {object: Sketch, picture: cup}
  - {object: Bell}
  - {object: Blot}
  - {object: Left, picture: cup}
  - {object: Middle, picture: cup}
  - {object: Right, picture: cup}
  - {object: Hat, at: [0, 3], collider: {size: [1, 1]}, components: [level88_Swipe: {left: Left, center: Middle, right: Right, sprites: [cup, pot]}]}
  - {object: Shoes, at: [0, -2], collider: {size: [1, 1]}, components: [level88_Swipe: {left: Left, center: Middle, right: Right, sprites: [cup, pot], trueIndex: 1}]}
)";
    auto& level = Play(portrait);
    CallOperation(*level.object, "ButtonCheck");
    EXPECT_TRUE(level.IsLost());
    // The Blot has moved to the place of the Shoes, not to the Hat at 0, 3.
    EXPECT_EQ(Look("Blot.at"), "0.0 -2.0");
    EXPECT_TRUE(level.GetFinalMessage().IsSet());
    // The second round plays the same text, so the first scene must go before its names are used
    // again.
    level.object->Destroy();

    auto& late = Play(portrait);
    // Three seconds exceed the Time of 1. The level is then lost without a ButtonCheck, and the
    // final message stays unset because it belongs to a judged portrait.
    Pass(3);
    late.SetResult(LevelResult::Lose);
    late.TryToFinish();
    EXPECT_TRUE(late.IsLostByClock());
    EXPECT_FALSE(late.GetFinalMessage().IsSet()) << "nobody has judged it";
}

// The Racket and the Gown both have target 1, the id of the Girl. The Gown's move leads to her,
// but the Racket gives an empty move, so the hand does not betray the answer.
TEST_F(NumberedLevels, TheHandShowsHowACradleIsRockedButNotWhoWantsTheRacket) {
    Play(R"(
object: Level
components: [Level28: {lastItemDrag: Racket, mosquitoController: Guests, girlHolder: Girl, lastBlanket: Racket}]
children:
  - {object: Guests, components: [MosquitoController: {mosquitos: [Guests], mosquitoSpray: Guests}]}
  - {object: Cradle, at: [-2, 3], collider: {size: [1, 1]}, components: [Level82_Rocker: {cradle: Cradle}]}
  - {object: Racket, at: [-2, 0], collider: {size: [1, 1]}, components: [Level28_Drag: {idTarget: 1}]}
  - {object: Gown, at: [-2, -3], collider: {size: [1, 1]}, components: [Level28_Drag: {type: Clothe, idTarget: 1}]}
  - object: Girl
    at: [2, 0]
    collider: {size: [1, 1]}
    components: [AnimHander, Level28_GirlHolder: {id: 1, animHander: Girl, blanket: Guests, blanketNew: Guests, spiderWeb: Guests}]
)");
    auto &cradle = Thing("Cradle"), &gown = Thing("Gown");
    // The move begins and ends at the Cradle itself, with an offset of one unit to the right. The
    // extra parentheses keep the commas inside the braces from splitting the arguments of the
    // macro.
    EXPECT_EQ(cradle.Get<Pressable>()->MoveNow(), (HandMove{&cradle, &cradle, {1, 0}}));
    EXPECT_EQ(gown.Get<BaseDraggableObject>()->MoveNow(), (HandMove{&gown, &Thing("Girl")}));
    EXPECT_EQ(Thing("Racket").Get<BaseDraggableObject>()->MoveNow(), HandMove());
}

// The point comes last, well after the Grandmother is seen. With a levelLength of 1 an earlier
// point would end the level while the wolf is still running.
TEST_F(NumberedLevels, AWolfTastesAndRunsBeforeGrandmotherIsFree) {
    auto& level = Play(R"(
object: Level
components: [Level33: {levelLength: 1}]
children:
  - {object: Wolf, components: [AnimHander: {}]}
  - {object: Runner, hidden: true, components: [AnimHander: {}]}
  - {object: Soup, hidden: true, components: [AnimHander: {}]}
  - {object: Grandmother, hidden: true, picture: {}}
  - {object: Bowl, hidden: true}
  - {object: Door, at: [3, 0], collider: {size: [1, 1]}, components: [Level33_WolfDrop: {id: 1, potAnim: Soup, wolfAnim: Wolf, wolfRunAnim: Runner, grandmother: Grandmother}]}
  - {object: Pot, at: [-3, 0], collider: {size: [1, 1]}, components: [Level33_Drag: {idTarget: 1, type: Pot, oldContent: Bowl}]}
)");
    Drag("Pot", "Door");
    const struct {
        float seconds;
        std::string seen;
    } course[] = {{1.5f, "no 0"}, {0.4f, "yes 0"}, {1.6f, "yes 0"}, {0.4f, "yes 1"}};
    // The waits add up to 1.5, 1.9, 3.5 and 3.9 seconds. The Grandmother appears between the first
    // two moments, and the point is counted between the last two.
    for (auto& [seconds, seen] : course) {
        Pass(seconds);
        EXPECT_EQ(Look("Grandmother.shown") + Format(" {0}", level.currentPoint), seen);
    }
}

}  // namespace
