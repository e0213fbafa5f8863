// The rules of numbered levels and rooms in scenes that ask for nothing more.
#include "core/level/staged_level.h"
#include "core/touch/interact_handler.h"
#include "engine/widgets/label.h"
#include "tests/support/kit_stage.h"

namespace {

// The constructor writes the clip file before a test body runs, so it is already in the folder
// when a scene is played. Joined answers such as "yesno" below are two Look results set end to
// end, in the order in which they are asked.
class NumberedDefaults : public KitStage {
  protected:
    NumberedDefaults() { Files::Write(folder + "/clips.yaml", "land: {time: 0.1, 0.1: {at: [0, 0]}}"); }
};

// The Girl takes things with target 1, but firstItemId 2 makes her wait for the Coffee. The Coat
// is therefore offered twice with the same gesture, and what differs between the two tries is that
// the Coffee has come in between.
TEST_F(NumberedDefaults, ARefusalStaysUntilSheHasTheFirstThing) {
    Play(R"(
object: Level
components: [Level_57]
children:
  - {object: Refusal, components: [BubblesCtrl]}
  - {object: Girl, at: [2, 0], collider: {size: [1, 1]}, components: [Level57_GirlDrop: {id: 1, firstItemId: 2, bubblesCtrl: Refusal, contentBubble: hm}]}
  - {object: Coat, at: [-2, 0], collider: {size: [1, 1]}, components: [Item::ItemDrag: {idTarget: 1}]}
  - {object: Coffee, at: [-2, 2], collider: {size: [1, 1]}, components: [Item::ItemDrag: {idTarget: 2}]}
)");
    EXPECT_EQ(Look("Refusal.shown"), "no");
    Drag("Coat", "Girl");
    // The wait is long on purpose: a bubble that faded by itself would be gone after nine seconds,
    // and the next check would find "no" for Refusal. The second "yes" says that the refused Coat
    // is still in the scene.
    Pass(9);
    EXPECT_EQ(Look("Refusal.shown") + Look("Coat.shown"), "yesyes");
    Drag("Coffee", "Girl");
    // The Coffee takes the bubble away at once, with no time passed after the drop.
    EXPECT_EQ(Look("Refusal.shown"), "no");
    Drag("Coat", "Girl");
    EXPECT_EQ(Look("Coat.shown"), "no");
}

// A levelLength of 2 keeps the level open after the Ball, so that the Ring is refused because of
// the lock and not because the level is over.
TEST_F(NumberedDefaults, NothingElseCanBeDoneWhileSheIsUpForAir) {
    auto& level = Play(R"(
object: Level
components: [Level_65: {levelLength: 2}]
children:
  - {object: Girl, components: [AnimHander]}
  - {object: Down}
  - {object: Up, at: [0, 2]}
  - {object: Shell, hidden: true}
  - object: Sea
    at: [2, 0]
    collider: {size: [1, 1]}
    components:
      - Level65_GirlDrop: {id: 1, mainGirlTransform: Girl, girlInitPos: Down, girlUpPos: Up, girlAnim: Girl, kappaTransform: Down,
                           kappaInitPos: Down, kappaUpPos: Down, DropInActions: [Sea.Action: Shell]}
  - {object: Ball, at: [-2, 0], collider: {size: [1, 1]}, components: [Item::ItemDrag: {idTarget: 1}]}
  - {object: Ring, at: [-2, 2], collider: {size: [1, 1]}, components: [Item::ItemDrag: {idTarget: 1}]}
)");
    Drag("Ball", "Sea");
    // After 1.6 seconds the point is already counted while the lock still holds. A point is thus
    // no sign that the next thing can be taken.
    Pass(1.6f);
    EXPECT_EQ(level.currentPoint, 1);
    Press("Ring");
    // The Ring is pressed and pulled towards the middle. If the press had taken hold of it, it
    // would have left its place at -2, 2.
    Point(&Input::Move, {0, 0}, 5);
    EXPECT_EQ(Look("Ring.at"), "-2.0 2.0");
    Point(&Input::Release, {-2, 2}, 2);
    // By now more than four seconds have gone since the Ball was dropped (1.6 + 2.5), and the same
    // Ring that could not be moved is accepted.
    Pass(2.5f);
    Drag("Ring", "Sea");
    EXPECT_EQ(Look("Ring.shown"), "no");
}

// The Door is not swiped here, so the Oven is still closed when the Fish arrives, although the
// target id of the Fish fits.
TEST_F(NumberedDefaults, WhatIsLetGoAtAClosedMicrowaveStaysThere) {
    Play(R"(
object: Level
components: [Level37: {catDrag: Cat}]
children:
  - {object: Cat, at: [9, 9], collider: {size: [1, 1]}, components: [Level37_Drag: {type: Cat}]}
  - {object: Door, at: [9, 0], collider: {size: [1, 1]}, components: [Level37_Swipe]}
  - {object: Lamp, hidden: true}
  - {object: Oven, at: [2, 0], collider: {size: [1, 1]}, components: [Level37_FishDrop: {id: 1, open: Lamp, close: Lamp, lightObj: Lamp, oldFish: Lamp, newFish: Lamp, microwaveSwipe: Door}]}
  - {object: Fish, at: [-2, 0], collider: {size: [1, 1]}, components: [Level37_Drag: {idTarget: 1, type: UnGoodFish}]}
)");
    Drag("Fish", "Oven");
    // The Fish started at x -2 and the Oven is at x 2. An x above 1 means that it stayed where it
    // was let go and did not go back.
    EXPECT_GT(Thing("Fish").Position().x, 1);
    // The Lamp fills five fields of the Oven: open, close, lightObj, oldFish and newFish. If the
    // drop had left one of them shown, this single check would fail.
    EXPECT_EQ(Look("Lamp.shown"), "no");
}

// The Girl begins with her collider off and the Pot with its collider on. Holding the Scissors
// swaps the two, and letting go swaps them back.
TEST_F(NumberedDefaults, ScissorsCanBeDroppedOnHerAndNotIntoThePot) {
    Play(R"(
object: Level
components: [Level33]
children:
  - {object: Girl, at: [2, 0], collider: {size: [1, 1], enabled: false}}
  - {object: Pot, at: [2, 2], collider: {size: [1, 1]}}
  - {object: Scissors, at: [-2, 0], collider: {size: [1, 1]}, components: [Level33_Drag: {type: Scissors, girlCollider: Girl, potCollider: Pot}]}
)");
    // The Girl's answer comes first and the Pot's second, so "yesno" means that she can be touched
    // and the Pot cannot.
    auto open = [&] { return Look("Girl.touchable") + Look("Pot.touchable"); };
    Press("Scissors");
    Point(&Input::Move, {-2, 2}, 3);
    EXPECT_EQ(open(), "yesno");
    // The finger is lifted at -2, 2, away from both the Girl and the Pot. The colliders must
    // change back also when nobody takes the Scissors, or the Pot would stay closed for the things
    // that belong in it.
    Point(&Input::Release, {-2, 2}, 3);
    EXPECT_EQ(open(), "noyes");
}

// With isDisableCollider false the Curtain can still be touched after its first swipe. The
// levelLength of 9 leaves room for both points without ending the level.
TEST_F(NumberedDefaults, ASecondSwipeTurnsItBack) {
    auto& level = Play(R"(
object: Level
components: [StagedLevel: {levelLength: 9}]
children:
  - {object: Up}
  - {object: Down, hidden: true}
  - {object: Curtain, at: [-2, 0], collider: {size: [1, 1]}, components: [Level47_Swipe: {MinimumSwipeDistance: 1, isDisableCollider: false, hideObjs: Up, showObjs: Down}]}
)");
    for (auto seen : {"noyes", "yesno"}) {
        // The swipe is 2 long, above the MinimumSwipeDistance of 1. The first one hides Up and
        // shows Down, and the second one, made in the same direction, undoes that.
        Swipe("Curtain", {0, 2});
        EXPECT_EQ(Look("Up.shown") + Look("Down.shown"), seen);
    }
    // Turning it back counts as well: two swipes make two points, so a scene's length must allow
    // for them.
    EXPECT_EQ(level.currentPoint, 2);
}

// Levels 60 and 56 follow the same rule, so one scene text serves both, with the number put into
// the names of the level, drop and drag components. The other braces in the text belong to the
// YAML.
TEST_F(NumberedDefaults, TwoSlotsAreEnoughToCross) {
    for (auto number : {"60", "56"}) {
        auto& level = Play(Format(R"(
object: Level
components: [Level_{0}: {levelLength: 2}]
children:
  - object: Girl
    at: [2, 0]
    collider: {size: [1, 1]}
    character: {who: {bones: {body: {}}, slots: [{slot: face_sad, in: body, width: 1, shows: cup}], animations: {idle: {}, di_bo: {}, treo_cau_thang: {}, so_hai: {}}}}
    components: [AnimHander, Level{0}_GirlDrop: {id: 1, girlAnim: Girl, items: [Near, Far]}]
  - {object: Near, at: [2, 1], picture: cup}
  - {object: Far, at: [2, 2], picture: cup}
  - {object: Ball, at: [-2, 0], collider: {size: [1, 1]}, components: [Level{0}_Drag: {idTarget: 1, itemSprite: hat}]}
  - {object: Ring, at: [-2, 2], collider: {size: [1, 1]}, components: [Level{0}_Drag: {idTarget: 1, itemSprite: pot}]}
)",
                                  number));
        // The order matters: the Ball's hat goes into Near, the first of the items, and the Ring's
        // pot into Far, the second. Both begin with the picture cup, so "hatpot" also proves that
        // neither was left as it was.
        for (auto thing : {"Ball", "Ring"}) {
            Drag(thing, "Girl");
            Pass(3);
        }
        EXPECT_EQ(Look("Near.art") + Look("Far.art"), "hatpot");
        EXPECT_EQ(level.Result(), LevelResult::Win);
        // The next round builds objects with the same names, so this scene has to go before Look
        // and Drag are used again.
        level.object->Destroy();
        Pass(0.1f);
    }
}

// Two equal pairs are served, Apple on the left and Cake on the right. The Boy starts on the left
// and Fat, the Girl on the right with the default weight. What a figure plays afterwards tells
// which food it got.
TEST_F(NumberedDefaults, FoodIsEatenWhereItStopsAndCannotBeHurried) {
    auto& level = Play(R"(
object: Level
components:
  - Level_77: {characters: [Boy, Girl], hints: [careful, hm]}
  - TurnControl_77: {leftPos: [FarLeft, Left], rightPos: [FarRight, Right], lastTurnObject: Pie, centerDestination: Left,
                     oldPerson: Boy, boy: Boy, girl: Girl, foodPairs: [{foodA: Apple, foodB: Cake}, {foodA: Apple, foodB: Cake}]}
children:
  - {object: Strip, scale: [6, 1], picture: pot}
  - {object: FarLeft, at: [-4, 2]}
  - {object: Left, at: [-1, 2]}
  - {object: Right, at: [1, 2]}
  - {object: FarRight, at: [4, 2]}
  - {object: Pie, hidden: true}
  - object: Boy
    at: [-2, 0]
    character: {who: {animations: {idle: {}, Thin: {}, Basic: {}, Beo: {}}}}
    collider: {size: [1, 1]}
    components: [Character_77: {bound: Strip, posState: Left, weightState: Fat, anotherCharacter: Girl}]
  - object: Girl
    at: [2, 0]
    character: {who: {animations: {idle: {}, Thin: {}, Basic: {}, Beo: {}}}}
    collider: {size: [1, 1]}
    components: [Character_77: {bound: Strip, posState: Right, anotherCharacter: Boy}]
  - object: Food
    hidden: true
    children:
      - {object: Apple, components: [Food_77: {foodType: Healthy}]}
      - {object: Cake, components: [Food_77: {foodType: Unhealthy}]}
)");
    // The tap tries to hurry the food. It changes nothing: five seconds later the food is still on
    // show, and it is gone after the sixth.
    Tap("Apple");
    Pass(5);
    EXPECT_EQ(Look("Food.shown"), "yes");
    Pass(1);
    // The Apple is Healthy and brings the Boy down from Fat to Basic. The Cake is Unhealthy and
    // takes the Girl up to Beo.
    EXPECT_EQ(Look("Food.shown") + " " + Look("Boy.plays") + " " + Look("Girl.plays"), "no Basic Beo");
    Press("Girl");
    // The Girl is moved onto the Boy's place, and he goes to hers at x 2 while the finger is still
    // down, before the release.
    Point(&Input::Move, {-2, 0}, 2);
    EXPECT_EQ(Look("Boy.at"), "2.0 0.0") << "they have changed places";
    Point(&Input::Release, {-2, 0}, 2);
    // This is long enough for the second pair to arrive and be eaten. After the change of places
    // the Boy gets the Cake and goes from Basic to Beo, and the Girl gets the Apple and goes from
    // Beo to Basic.
    Pass(7.1f);
    EXPECT_EQ(Look("Boy.plays") + " " + Look("Girl.plays"), "Beo Basic");
    EXPECT_EQ(level.Result(), LevelResult::Lose) << "nobody has given the pie away";
}

// Nobody touches the Girl, so she stays in the middle while both pairs go by. Passing up the first
// pair must not bring a verdict.
TEST_F(NumberedDefaults, WhoTakesNothingFromTheLineIsJudgedAfterTheLastPair) {
    auto& level = Play(R"(
object: Level
components:
  - Level_81: {maxStep: 1, pt: Girl, bubblesCtrl: Says}
  - TurnControl_81: {leftPos: [FarLeft, Left], rightPos: [FarRight, Right], lastTurnObject: Soap, centerDestination: Left, character: Girl,
                     clothPairs: [{clothA: Hat, clothB: Boot}, {clothA: Hat, clothB: Boot}]}
children:
  - {object: Strip, scale: [6, 1], picture: pot}
  - {object: FarLeft, at: [-4, 2]}
  - {object: Left, at: [-1, 2]}
  - {object: Right, at: [1, 2]}
  - {object: FarRight, at: [4, 2]}
  - {object: Soap, hidden: true}
  - {object: Says, components: [BubblesCtrl]}
  - object: Girl
    character: {who: {animations: {idle: {}, tuc_gian: {}}}}
    collider: {size: [1, 1]}
    components: [AnimHander, Character_81: {bound: Strip, animHandle: Girl}]
  - object: Line
    hidden: true
    children: [{object: Hat, components: [Cloth_81]}, {object: Boot, components: [Cloth_81]}]
)");
    // Two pairs of six seconds with a second between them, as the dinner test counts them, end
    // after about 13. The checks at 12 and 15 seconds lie on either side of that.
    Pass(12);
    EXPECT_EQ(level.Result(), LevelResult::None);
    Pass(3);
    EXPECT_EQ(level.Result(), LevelResult::Lose);
}

// Each scene has one thing whose picture must be the one at idComplete before it counts. For the
// Wheel that is index 1 of cup, pot and hat, so pot is right. Its function then reports to the
// level, which moves on or wins.
TEST_F(NumberedDefaults, TwoScenesArePlayedInPeaceAndAtAnyPace) {
    auto& level = Play(R"(
object: Level
components: [Level79: {subwayPos: Scenes, tapDragHandlerScene1: [Wheel], tapDragHandlerScene2: [Seat], skeletonAnimation: Driver, idle: idle, like: idle, walk: idle}]
children:
  - {object: Driver, character: {who: {animations: {idle: {}}}}}
  - {object: Place}
  - object: Scenes
    children:
      - {object: Wheel, at: [-2, 0], picture: cup, components: [TapDragHandler: {sprites: [cup, pot, hat], idComplete: 1, posTarget: Place, function: [CheckCompleteState1]}]}
      - {object: Seat, at: [8, 0], picture: cup, components: [TapDragHandler: {sprites: [cup, pot], idComplete: 1, posTarget: Place, function: [CheckCompleteState2]}]}
)");
    // The Wheel's place is kept by value when the lambda is made, so the strokes stay around its
    // first position wherever it is later. One stroke goes a unit to the left and comes back,
    // which is two units of travel.
    const auto rub = [wheel = Thing("Wheel").Position()](int times) {
        Press("Wheel");
        for (; times > 0; --times)
            for (auto place : {wheel - Vector2{1, 0}, wheel}) Point(&Input::Move, place, 2);
        Point(&Input::Release, wheel, 2);
    };
    rub(1);
    EXPECT_EQ(Look("Wheel.art"), "cup") << "it was only carried off and back";
    // Three strokes in one press turn the picture on by one step, where a single stroke did not.
    rub(3);
    EXPECT_EQ(Look("Wheel.art"), "pot");
    // A tap also goes one step on and wraps at the end: pot, hat, cup, pot. The loop has to end on
    // pot, because the throw that follows counts with the right picture only.
    for (auto look : {"hat", "cup", "pot"}) {
        Tap("Wheel");
        EXPECT_EQ(Look("Wheel.art"), look);
    }
    Press("Wheel");
    for (auto event : {&Input::Move, &Input::Release}) Point(event, Thing("Place").Position(), 1);  // thrown there
    Pass(2.5f);
    EXPECT_LT(Thing("Scenes").Position().x, -6) << "on to the second scene";
    EXPECT_EQ(level.Result(), LevelResult::None);
    // The Seat still shows cup, which is index 0 and not its idComplete 1. The hint completes it
    // nevertheless, and the win is there with no time passed.
    EXPECT_TRUE(level.ShowTut());
    EXPECT_EQ(level.Result(), LevelResult::Win) << "a hint completes the last one, too";
}

// The flag is written into both playsOn and nearestFirst. Without it the guests leave in the order
// of the list, so First goes. With it Near goes, which lies 1 from the Fan while First lies about
// 5.8 from it.
TEST_F(NumberedDefaults, GuestsLeaveInTheirOrderAndOneAtATime) {
    for (bool isAuthored : {false, true}) {
        auto& level = Play(Format(R"(
object: Level
components: [Level28: {playsOn: {0}, lastItemDrag: Cream, mosquitoController: Guests, girlHolder: Girl, lastBlanket: Cream}]
children:
  - {object: Guests, components: [MosquitoController: {nearestFirst: {0}, mosquitos: [First, Near], mosquitoSpray: Cloud}]}
  - {object: Cloud, hidden: true}
  - {object: First, at: [3, 3]}
  - {object: Near, at: [-2, 1]}
  - {object: Cream, at: [4, -3], collider: {size: [1, 1]}, components: [Level28_Drag: {isFinalItemDrag: true, idTarget: 9}]}
  - object: Girl
    at: [2, 0]
    components: [AnimHander, Level28_GirlHolder: {id: 1, animHander: Girl, blanket: Cloud, blanketNew: Cloud, spiderWeb: Cloud}]
  - {object: Fan, at: [-2, 0], collider: {size: [1, 1]}, components: [Level28_tap: {isFan: true}]}
)",
                                  isAuthored ? "true" : "false"));
        Tap("Fan");
        Pass(0.5);
        // The comparison is itself a bool: First has kept its place exactly when isAuthored is
        // set. The next line says the reverse for Near, so one guest has moved and the other has
        // not.
        EXPECT_EQ(Look("First.at") == "3.0 3.0", isAuthored);
        EXPECT_EQ(Look("Near.at") == "-2.0 1.0", !isAuthored);
        // This tap comes half a second after the first one, while a guest is still on its way.
        // With playsOn it counts as a second point, and without it the count stays at 1.
        Tap("Fan");
        EXPECT_EQ(level.currentPoint, isAuthored ? 2 : 1) << "input is off until the first has gone";
        level.object->Destroy();
        Pass(0.1);
    }
}

// There is a single entry in contentItemDrags, so one point is the last animal.
TEST_F(NumberedDefaults, TheRoadMovesOnTwoSecondsAfterTheLastAnimal) {
    auto& level = Play(R"(
object: Level
components: [Level_71: {swipeOnSprite: Road, girlSkeletonAnimation: Girl, girlIdle: idle, girlWalk: walk, contentItemDrags: [{idTarget: 1, sprite: cup}]}]
children:
  - {object: Road, picture: {art: cup}, components: [SwipeOnSprite]}
  - {object: Girl, character: {who: {animations: {idle: {}, walk: {}}}}}
)");
    // The point is added directly, without a drag, so the two seconds are counted from this call.
    // The checks at 1.9 and 2.1 seconds enclose the moment at which the Girl changes from idle to
    // walk.
    level.AddPoint();
    Pass(1.9f);
    EXPECT_EQ(Look("Girl.plays"), "idle");
    Pass(0.2f);
    EXPECT_EQ(Look("Girl.plays"), "walk");
}

// Nobody swaps the containers, so both things fall where they were sent. One entry in
// itemComingInfo means that the verdict follows the first pair.
TEST_F(NumberedDefaults, WhatFellIntoTheWrongContainersStaysAndLosesAtTheEnd) {
    auto& level = Play(R"(
object: Level
components: [Level_85: {levelSwap: Game}]
children:
  - object: Game
    components:
      - LevelSwap:
          swapController: Containers
          leftItem: LeftSign
          rightItem: RightSign
          glassComing: Glass
          firstWait: 0
          speedComing: 1
          itemComingInfo: [{id: 0, spriteInfo: [{sprite: cup, whoGet: Right}, {sprite: hat, whoGet: Right}]}]  # so the left one is wrong
  - {object: Glass, scale: 0.1}
  - {object: LeftSign, at: [-2, 3], picture: {}, components: [ItemComing: LeftSign]}
  - {object: RightSign, at: [2, 3], picture: {}, components: [ItemComing: RightSign]}
  - {object: Containers, components: [SwapController: {leftObj: Left, rightObj: Right}]}
  - object: Left
    at: [-2, 0]
    components: [ObjFillItem: {itemFillInfo: [{id: 0, itemVisual: LeftSlot}]}]
    children: [{object: LeftSlot, hidden: true, picture: {art: cup}}]
  - object: Right
    at: [2, 0]
    components: [ObjFillItem: {objPos: Right, itemFillInfo: [{id: 0, itemVisual: RightSlot}]}]
    children: [{object: RightSlot, hidden: true, picture: {art: cup}}]
)");
    Pass(1.7f);
    // LeftSlot is a child of Left and has no offset of its own, so this place means that the wrong
    // thing lies in its container and was not thrown out.
    EXPECT_EQ(Look("LeftSlot.at"), "-2.0 0.0");
    EXPECT_TRUE(level.IsLost());
}

// Awake is shown for the length of the scene and input is off for just as long. Both must end
// together, or the player would be locked out after it or could act during it.
TEST_F(NumberedDefaults, AWakeUpLastsThreeSecondsAndTakesTenYears) {
    auto& level = Play(R"(
object: Level
components: [Level_69: {levelLength: 5, controlAni_69: Nap}]
children:
  - {object: Asleep, components: [AnimHander]}
  - {object: Awake, hidden: true}
  - {object: Bubble, components: [BubblesCtrl]}
  - {object: Dream, hidden: true, picture: {}, components: [ChangeSpriteAlphaProcessor]}
  - object: Nap
    components:
      - ControlAni_69: {mainBoySleep: Asleep, mainBoyAwake: Awake, boyAnimSleep: Asleep, girlAnim: Asleep, windowBoyAnim: Asleep, boyBubblesCtrl: Bubble,
                        girlBubblesCtrl: Bubble, windowBoyBubblesCtrl: Bubble, endGame: Dream, endGameProcessor: Dream, mainBoyContentBubbles: [hm, hm, hm], boyAudioClips: [pop, pop, pop]}
)");
    screen->heard.clear();
    level.AddPoint(2);
    Pass(2.9f);
    // The handler's state is turned into a number to be printed beside the answer: "yes 0" is
    // awake with input off, and "no 1" after 3.1 seconds is asleep again with input on.
    EXPECT_EQ(Look("Awake.shown") + " " + Format("{0}", int(level.interactHandler->GetActive())), "yes 0");
    Pass(0.2f);
    EXPECT_EQ(Look("Awake.shown") + " " + Format("{0}", int(level.interactHandler->GetActive())), "no 1");
}

// The level is a plain StagedLevel with no number, so the visit rests on the Office object alone.
// Its RootProcessor shows the Alarm, which makes the moment of entry visible.
TEST_F(NumberedDefaults, SomebodyFromTheOfficeLooksInWhateverTheLevel) {
    Play(R"(
object: Level
components: [StagedLevel: {levelLength: 2}]
children:
  - {object: From, at: [-2, 0]}
  - {object: To, at: [2, 0]}
  - {object: Walker, components: [MovingObjectTimer: {start: From, end: To}]}
  - {object: Comer, hidden: true, components: [MovingObjectTimer: {start: From, end: To}]}
  - {object: Shut, picture: {}}
  - {object: Open, hidden: true, picture: {}}
  - {object: Mess}
  - {object: Alarm, hidden: true}
  - object: Office
    components:
      - OfficeGirlController: {officeGirlPatrolling: Walker, officeGirlMoveToDoor: Comer, officeGirlRenderer: Open, closedDoor: Shut, openedDoor: Open, officeGirl: Open, checkingObject: Mess}
      - RootProcessor: [ShowGameObjectProcessor: Alarm]
)");
    // The test stops here if the operation fails. Otherwise the first check would pass for the
    // wrong reason, since the Alarm is hidden from the start.
    ASSERT_TRUE(CallOperation(Thing("Office"), "ConsiderEnteringTheRoom"));
    Pass(2.5f);
    EXPECT_EQ(Look("Alarm.shown"), "no") << "she knocks first";
    // Entry falls between 2.5 and 2.8 seconds after the call.
    Pass(0.3f);
    EXPECT_EQ(Look("Alarm.shown"), "yes");
}

// The label begins empty, so the text can come only from the slider. A full bar is written with
// two decimals, and it is there as soon as the scene has begun, before anything is used up.
TEST_F(NumberedDefaults, ASockTellsHowMuchOfItIsLeft) {
    Play(R"(
object: Level
components: [StagedLevel: {levelLength: 2}]
children:
  - {object: Bar, picture: {art: cup}, components: [Slider_74: {sliderUI: Bar, textValue: Left}]}
  - {object: Left, label: ""}
)");
    EXPECT_EQ(Thing("Left").Get<Label>()->text, "100.00%");
}

// The Comb has target 9 and the Streamer id 1, so it is the wrong thing for her. She takes it all
// the same.
TEST_F(NumberedDefaults, AStreamerWhoGetsTheWrongThingCallsHerFollowers) {
    auto& level = Play(R"(
object: Level
components:
  - Level_35: {levelLength: 5, itemDragBases: [Comb], mainCharacter: Hero, boxColliderCharacter: Hero, scissors: Comb, ListCharacterWin: Hero,
               moon: Moon, buildScape: House, floors: [Roof, First, First, First, First, First, First], listPosEndGame: [Moon, Moon, Moon, Moon]}
children:
  - {object: Roof, at: [0, 4], components: [Floor_35]}
  - {object: First, components: [Floor_35]}
  - {object: Moon}
  - {object: House}
  - {object: Anger, particles: {art: cup}}
  - {object: Hero, collider: {size: [1, 1]}, components: [AnimHander, MainCharacter_35: {animHander: Hero}]}
  - {object: Blades, picture: cup, components: [Scissor_35: {scissor: Blades, cutPlace: Moon, endPlace: Moon}]}
  - object: Streamer
    at: [2, 2]
    collider: {size: [1, 1]}
    components: [AnimHander, Streamer_35: {id: 1, streamerAnim: Streamer, scissor35: Blades, particleSystem: Anger}]
  - {object: Comb, at: [-2, 2], picture: cup, collider: {size: [1, 1]}, components: [ItemDrag_35: {idTarget: 9}]}
)");
    Pass(9);
    Drag("Comb", "Streamer");
    // A tenth of a second is enough for the Comb to vanish and the level to be lost. The loss does
    // not wait for the points of levelLength 5.
    Pass(0.1f);
    EXPECT_EQ(Look("Comb.shown"), "no");
    EXPECT_TRUE(level.IsLost());
}

}  // namespace
