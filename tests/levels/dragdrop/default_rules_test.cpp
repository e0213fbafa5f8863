// The rules of the counted puzzles in scenes that ask for nothing more.
#include "core/level/level_drag_drop.h"
#include "engine/graphics/painter.h"
#include "tests/support/kit_stage.h"

namespace {

using DefaultRules = KitStage;

TEST_F(DefaultRules, TheSleeperLeavesWithoutHurry) {
    // With a length of 1, the single point that the Cat's attack brings is enough to finish the
    // level, so the whole ending can be watched from one call.
    auto& level = Play(R"(
object: Level
components:
  - TextSoundCtrl
  - DragDrop::Level_25: {levelLength: 1, textSoundCtrl: Level, girl: Girl, man: Man, door: Door, vfx: Poof, lightning: Flash, earthquake: Quake}
children:
  - object: Girl
    components: [AnimHander, TextSoundCtrl, DragDrop::Girl_25: {id: 1, anim: Girl, blanketOpen: Up, blanketClose: Down, posWin: Door, textSound: Girl}]
  - {object: Man, components: [AnimHander, DragDrop::Man_25: {animHander: Man}]}
  - {object: Up, hidden: true}
  - {object: Down}
  - {object: Door}
  - {object: Flash, hidden: true}
  - {object: Poof, hidden: true}
  - {object: Quake, components: [DragDrop::Earthquake_25: {objOn1: Up, objOn2: Down}]}
  - {object: Cat, collider: {}, components: [AnimHander, DragDrop::Cat_25: {animHander: Cat, posAtk: Girl, posEnd: Door}]}
)");
    // The attack is called by its name, as a scene would do it; the result tells whether the Cat
    // has such an operation.
    EXPECT_TRUE(CallOperation(Thing("Cat"), "Atk", {}));
    Pass(0.75f);
    EXPECT_EQ(level.currentPoint, 1);
    const struct {
        // Each wait counts from the one before, so the looks come 2.5, 2.7, 3.7, 5.5 and 5.7
        // seconds after the point. The answers stand for Door, Flash and Poof: the door goes
        // first, then the lightning comes, and the puff takes its place.
        float seconds;
        std::string seen;
    } course[] = {{2.5f, "yes no no"}, {0.2f, "no no no"}, {1, "no yes no"}, {1.8f, "no yes no"}, {0.2f, "no no yes"}};
    for (auto& [seconds, seen] : course) {
        Pass(seconds);
        EXPECT_EQ(Look("Door.shown") + " " + Look("Flash.shown") + " " + Look("Poof.shown"), seen);
    }
    EXPECT_EQ(Look("Girl.shown"), "no");
}

TEST_F(DefaultRules, ARightCallRingsOut) {
    // Nine steps are asked for so that none of the scene's own doing ends the level; the test
    // calls Win itself.
    auto& level = Play(R"(
object: Level
components: [DragDrop::Level34: {levelLength: 9, telephone: Phone, telephoneObj: Keys, manAnim: Man, girlAnim: Girl, oldManAnim: Man, gateClose: Shut, gateOpen: Open, callBG: Call, tutPage: Note}]
children:
  - {object: Phone, collider: {size: [1, 1]}, components: [Item::ItemTapBase]}
  - {object: Keys}
  - {object: Man, components: [AnimHander]}
  - {object: Girl, components: [AnimHander]}
  - {object: Shut}
  - {object: Open}
  - {object: Call}
  - {object: Note}
)");
    level.Win();
    // Two looks enclose the moment of change: at 4.4 seconds the keys are still there and the gate
    // is not open, at 4.8 it is the other way round.
    Pass(4.4f);
    EXPECT_EQ(Look("Keys.shown") + " " + Look("Open.shown"), "yes no");
    Pass(0.4f);
    EXPECT_EQ(Look("Keys.shown") + " " + Look("Open.shown"), "no yes");
}

TEST_F(DefaultRules, ABroomThrownOutLosesAndToolsFallUnlessTheyAreKept) {
    for (bool keepsTools : {false, true}) {
        // Format replaces the {0} and has to leave the other braces of the scene as they are.
        // Neither tool's target, 4, matches the id of Air, 9, so both are treated as thrown out
        // and not as put to use.
        auto& level = Play(Format(R"(
object: Level
components:
  - DragDrop::Level38: {keepsTools: {0}, finalMessageLose: {DemoValue: sunk}, drop_Throws: [Air], birdWin: Bird, bg_So: Bird, bg_So_Girl: Bird, bg_vui_ve: Bird, bg_angry: Bird, posBalloon: Bird, housewife: Bird, dog: Bird}
children:
  - {object: Bird, components: [AnimHander]}
  - {object: Air, at: [3, 0], collider: {size: [1, 1], enabled: false}, components: [DragDrop::Drop_lv_38: {id: 9, dropState: Throw, collider2D: Air}]}
  - {object: Broom, at: [-3, 0], collider: {size: [1, 1]}, components: [DragDrop::Drag_lv_38: {idTarget: 4, drag_State_38: broom, isThrow: true}]}
  - {object: Scissors, at: [-3, -3], collider: {size: [1, 1]}, components: [DragDrop::Drag_lv_38: {idTarget: 4, drag_State_38: scissors, isThrow: true, isUseThrow: true}]}
)",
                                  keepsTools ? "true" : "false"));
        Drag("Scissors", "Air");
        Pass(1.5f);
        // A kept tool is back at its own place after the throw; the other is still where it was
        // let go, at Air.
        EXPECT_EQ(Look("Scissors.at"), keepsTools ? "-3.0 -3.0" : "3.0 0.0") << "they would be falling";
        // The Scissors carry isUseThrow and may be thrown without ending the level. The Broom
        // lacks it, and throwing it loses.
        EXPECT_FALSE(level.IsEnding());
        Drag("Broom", "Air");
        Pass(0.2f);
        EXPECT_TRUE(level.IsLost());
        EXPECT_EQ(level.GetFinalMessage().DemoValue, "sunk");
        // The second round builds things of the same names, so the first level must be gone by
        // then.
        level.object->Destroy();
        Pass(0.1f);
    }
}

TEST_F(DefaultRules, OnlyTheCryingBabyCanBeTakenAndTheHandShowsWhoTakesIt) {
    for (bool picksAny : {false, true}) {
        // Stranger comes before Sitter in the list of drops, and First before Second among the
        // babies. Both orders matter to what is expected below.
        auto& level = Play(Format(R"(
object: Level
components:
  - DragDrop::Level_11: {picksAny: {0}, itemDragBabies: [First, Second], itemDrops: [Stranger, Sitter], vacuumingCtrl: Mother, mother_11: Mother, posStartTut: Mother, posEndTut: Mother}
children:
  - object: Mother
    components: [AnimHander, TextSoundCtrl, Item::ItemMovePath: {paths: [Mother]}, DragDrop::VacuumingCtrl: {itemMovePath: Mother}, DragDrop::Mother_11: {id: 7, animHander: Mother, textSoundCtrl: Mother}]
  - {object: First, at: [-3, 0], picture: {}, collider: {size: [1, 1]}, components: [AnimHander, DragDrop::ItemDragBaby: {animHander: First}]}
  - {object: Second, at: [-3, -3], picture: {}, collider: {size: [1, 1]}, components: [AnimHander, DragDrop::ItemDragBaby: {animHander: Second}]}
  - {object: Sitter, at: [3, 0], collider: {size: [1, 1]}, components: [Item::ItemDropBase]}
  - {object: Stranger, at: [3, 3], collider: {size: [1, 1]}, components: [AnimHander, DragDrop::Man_Lv11: {animHander: Stranger}]}
  - {object: Cheese, at: [-3, 3], collider: {size: [1, 1]}, components: [DragDrop::ItemDragCheese: {idTarget: 1}]}
  - {object: Hole, at: [3, -3], collider: {size: [1, 1]}, components: [Item::ItemDropBase: {id: 1}]}
)",
                                  picksAny ? "true" : "false"));
        Drag("Second", "Sitter");
        // The flag read as a number is the expected score: Second is not the baby whose turn it
        // is, so it counts 1 where any may be picked and 0 otherwise.
        EXPECT_EQ(level.currentPoint, int(picksAny));

        level.controller = DavirGameCtrl::Instance->LevelCtrl.Get();
        // The ids of both are 1, so the Cheese is a proper match for the Hole.
        Drag("Cheese", "Hole");
        Look("screen");
        Pass(10);
        // The hand passes over Stranger, although he is first in the list, and leads to Sitter.
        // Where any baby may be picked, no hand appears even after ten seconds.
        EXPECT_EQ(Look("screen"), picksAny ? "" : "hand First Sitter") << "the stranger would walk off with it";
        level.object->Destroy();
        Pass(0.1f);
    }
}

TEST_F(DefaultRules, ADeclinedRevivalShowsAnOutroOrTheLoss) {
    for (bool hasOutro : {true, false}) {
        // The two ways of losing leave different marks: the outro shows the Lamp and the lose
        // actions show the Cross. Just one of them may appear.
        auto& level = Play(Format(R"(
object: Level
components:
  - LevelConfiguration: {HasOutro: {0}, Time: 60, IsLimitedTime: true}
  - LevelOutroHandle: {outroTime: 1, loseOutroProcessor: [ShowGameObjectProcessor: Lamp]}
  - DragDrop::Level_12: {girl_12: Girl, blanketHolder: Holder, loseActions: [ShowObject: Cross]}
children:
  - {object: Girl, collider: {}, character: {who: {animations: {idle: {}}}}, components: [AnimHander, TextSoundCtrl, DragDrop::Girl_12: {animHander: Girl, textSoundCtrl: Girl}]}
  - {object: Holder, collider: {}, components: [DragDrop::BlanketHolder]}
  - {object: Lamp, hidden: true}
  - {object: Cross, hidden: true}
)",
                                  hasOutro ? "true" : "false"));
        // The countdown is put below zero and the loss is set before the level is asked to finish,
        // so no play is needed to get here.
        level.countdown = -2;
        level.SetResult(LevelResult::Lose);
        level.TryToFinish();
        Pass(0.1f);
        // The two answers are joined without a space: yesno means that the Lamp is shown and the
        // Cross is not.
        EXPECT_EQ(Look("Lamp.shown") + Look("Cross.shown"), hasOutro ? "yesno" : "noyes");
        level.object->Destroy();
        Pass(0.1f);
    }
}

TEST_F(DefaultRules, ASunflowerCountsNothingWhenNobodyIsLeftWhoFearsTheLight) {
    // The scene holds nobody but the Girl whom the level itself names. With a length of 1, a
    // single point counted by mistake would already end the level.
    auto& level = Play(R"(
object: Level
components: [Level_72: {levelLength: 1, animGirlHandle: Girl}]
children:
  - {object: Girl, components: [AnimHander]}
  - {object: Lamp, hidden: true}
  - object: Flower
    at: [3, 0]
    picture: cup
    collider: {size: [1, 1]}
    components:
      - ShowGameObjectProcessor: Lamp  # of another kind than what the fields below ask for
      - ChangeSpriteAlphaProcessor: {spriteRenderer: Flower}
      - ItemDropFlower_72: {fillWater: Lamp, sunFlowerBefore: Lamp, changeSpriteAlphaSunFlower: Flower, changeSpriteAlphaLight: Flower, undoChangeSpriteAlphaSunFlower: Flower}
  - {object: Water, at: [-3, 0], collider: {size: [1, 1]}, components: [ItemDrag_72: {idTarget: 6}]}
)");
    Drag("Water", "Flower");
    // The Water is gone, so the Flower did accept it; the missing point below is not due to a
    // refused drop.
    EXPECT_EQ(Look("Water.shown"), "no");
    // The wait leaves time for a point that would come late, after the Flower's changes.
    Pass(5);
    EXPECT_EQ(level.currentPoint, 0);
    EXPECT_FALSE(level.IsEnding());
}

TEST_F(DefaultRules, ABlendersOwnGlassFillsInTheColourOfEachIngredient) {
    // The Glass with its waters is a child of the Blender and is also what the level names as its
    // holder. Both waters start hidden and without a picture, so whatever they show later was put
    // there by an ingredient.
    auto& level = Play(R"(
object: Level
components:
  - TextSoundCtrl
  - DragDrop::Level_29: {levelLength: 3, textSoundCtrl: Level, waterHolder: Glass, shakeDetector_29: Shake, animGirl: Girl}
children:
  - {object: Girl, components: [AnimHander]}
  - {object: Shake, hidden: true, components: [DragDrop::ShakeDetector_29: {cup: Glass, result: Bottom}]}
  - object: Blender
    at: [3, 0]
    collider: {size: [1, 1]}
    components: [DragDrop::Blender_29: {id: 1, objOn: Switch}]
    children:
      - object: Glass
        components: [DragDrop::WaterHolder: {waters: [Bottom, Top], iconWaters: [cup, pot], iconWatersTop: [pot, hat], step: 1, girlAnim: Girl}]
        children:
          - {object: Bottom, hidden: true, picture: {}}
          - {object: Top, hidden: true, picture: {}}
      - {object: Switch, hidden: true}
  - {object: Berry, at: [-3, 0], collider: {size: [1, 1]}, components: [DragDrop::ItemDrag_29: {idTarget: 1, idxIconWater: 0, isProcess: true}]}
  - {object: Lemon, at: [-3, -3], collider: {size: [1, 1]}, components: [DragDrop::ItemDrag_29: {idTarget: 1, idxIconWater: 1, isProcess: true}]}
)");
    auto seen = [&] { return Look("Bottom.art") + " " + Look("Top.art") + " " + Look("Switch.shown"); };
    // Berry has index 0 and is the first to go in, so Bottom gets the first of iconWaters, cup.
    Drag("Berry", "Blender");
    EXPECT_EQ(seen(), "cup none no");
    // Lemon has index 1 and lands on top, where iconWatersTop counts: its second entry is hat,
    // while iconWaters would have given pot. The Switch goes on with the second ingredient.
    Drag("Lemon", "Blender");
    EXPECT_EQ(seen(), "cup hat yes");
    EXPECT_EQ(level.currentPoint, 2);
    // Two of three steps are done, and the shaking that now appears is the third.
    EXPECT_EQ(Look("Shake.shown"), "yes") << "one step is left";
}

TEST_F(DefaultRules, ABarbellTakesEveryLoadOnceItIsLifted) {
    // The loads have the targets 1, 2 and 3 but share one Bar, which has no id of its own in the
    // scene. Each of them names the collider that it belongs to.
    auto& level = Play(R"(
object: Level
components: [Level_50: {levelLength: 9, boyAni: Man}]
children:
  - {object: Man, character: {who: {animations: {idle: {}, nang_vat_bcam_idle: {}}}}}
  - {object: Body, at: [3, 0], collider: {size: [1, 1]}, components: [CharacterDropBody_50: {id: 0}]}
  - {object: Bar, at: [3, 3], collider: {size: [1, 1]}, components: [CharacterBarBell_50: {panState: On, wheelState: On, weightPlate: On, bucketState: On}]}
  - {object: Head, at: [3, -3], collider: {size: [1, 1]}, components: [CharacterDropHead_50: {catState: Asleep}]}
  - {object: On, hidden: true}
  - {object: Asleep, hidden: true}
  - {object: Barbell, at: [-3, 0], collider: {size: [1, 1]}, components: [ItemDrag_50: {idTarget: 0, listColliderTarget: Body}]}
  - {object: Pan, at: [-3, 3], collider: {size: [1, 1]}, components: [ItemDrag_50: {idTarget: 1, listColliderTarget: Bar}]}
  - {object: Wheel, at: [-3, -3], collider: {size: [1, 1]}, components: [ItemDrag_50: {idTarget: 2, listColliderTarget: Bar}]}
  - {object: Plate, at: [0, 3], collider: {size: [1, 1]}, components: [ItemDrag_50: {idTarget: 3, listColliderTarget: Bar}]}
  - {object: Cat, at: [0, -3], collider: {size: [1, 1]}, components: [ItemDrag_50: {idTarget: 7, listColliderTarget: Head}]}
)");
    // Before the Barbell is on the Body, a load counts nothing. The Pan must also remain usable,
    // as it is dragged again below.
    Drag("Pan", "Bar");
    EXPECT_EQ(level.currentPoint, 0);
    Drag("Barbell", "Body");
    // One point for the Barbell and one for each of the three loads make 4.
    for (auto load : {"Pan", "Wheel", "Plate"}) Drag(load, "Bar");
    EXPECT_EQ(level.currentPoint, 4);
    Drag("Cat", "Head");
    EXPECT_EQ(level.currentPoint, 5);
}

TEST_F(DefaultRules, WhatIsHiddenIsFoundWithinSixUnitsOfTheGlassThatTheHandBrings) {
    // The Lens stands at the origin with the Glass. Near, at 3.5, 3.5, is about 4.95 units away
    // from it, and Far, at 4.5, 4.5, about 6.36.
    auto& level = Play(R"(
object: Level
components:
  - DragDrop::Level45: {levelLength: 9, magnifyingGlassController: Glass, itemMagnifyingGlasses: Button, tap_Lv_45: [Near, Far], bgDark: Dark, Scene1: Room, Scene2: Hall, Scene3: Attic, ScareBG: Fright}
children:
  - {object: Room}
  - {object: Hall}
  - {object: Attic}
  - {object: Fright}
  - {object: Dark, picture: {}}
  - object: Glass
    children: [{object: Lens}, {object: Handle, collider: {size: [1, 1]}}]
    components: [DragDrop::MagnifyingGlassController: {collider1: Handle, posGlass: Lens}]
  - {object: Button, at: [-3, 0], collider: {size: [1, 1]}, components: [DragDrop::ItemMagnifyingGlass: Open]}
  - {object: Far, at: [4.5, 4.5], collider: {size: [1, 1]}, components: [DragDrop::ItemCompleteState, DragDrop::Tap_lv_45: {isHiddenItems: true, hint: hm}]}
  - {object: Near, at: [3.5, 3.5], collider: {size: [1, 1]}, components: [DragDrop::ItemCompleteState, DragDrop::Tap_lv_45: {isHiddenItems: true}]}
)");
    // A tap beyond the reach counts nothing, and it must leave Far to be found, since the hand
    // leads there later.
    Tap("Far");
    EXPECT_EQ(level.currentPoint, 0);
    Tap("Near");
    EXPECT_EQ(level.currentPoint, 1);

    // The hand has stages. As long as the glass is not taken out, it points at the Button, and it
    // does so once the hint has been told.
    Thing("Button").Show();
    Look("screen");
    level.GetHint()->wasTold = true;
    Pass(0.1f);
    EXPECT_EQ(Look("screen"), "hand Button");
    Tap("Button");
    Pass(0.1f);
    // With the glass out and Far beyond its reach, the hand shows the way from the Lens to Far.
    EXPECT_EQ(Look("screen"), "hand Lens Far");
    // From 1, 1 the distance to Far is about 4.95, less than six, so there is nothing left to
    // carry and the hand points at Far alone.
    Thing("Glass").SetPosition({1, 1});
    Pass(0.1f);
    EXPECT_EQ(Look("screen"), "hand Far");
}

TEST_F(DefaultRules, AGlassEnlargesWhatItShowsAndStopsAClockThatItLeaves) {
    // Notes where its object is and how large at the very moment of drawing, since the enlargement
    // cannot be seen from outside once the drawing is over. It paints nothing.
    struct Drawn : Renderer {
        std::string seen;
        void Draw(Painter&) override {
            const Vector2 at = object->Position();
            seen = Format("{0:0.0} {1:0.0} x{2:0.0}", at.x, at.y, object->WorldScale().x);
        }
    };
    Build(R"(
object: Room
children:
  - object: Hall
    children:
      - {object: Clock, at: [1, 2], collider: {size: [1, 1]}, components: [DragDrop::ItemClock: {hourHand: Hour, minuteHand: Minute}]}
      - {object: Hour}
      - {object: Minute}
  - {object: Lens, at: [0, 2], collider: {size: [1, 1], isTrigger: true}, components: [DragDrop::CheckCollider, DragDrop::MagnifiedView: {source: Hall, zoom: 3}]}
)");
    auto& clock = Thing("Clock").Add<Drawn>();
    Painter painter;
    // The view is drawn directly, without a frame begun on the painter, which is enough because
    // the Clock's renderer does not use it.
    Thing("Lens").Get<Renderer>()->Draw(painter);
    // Enlarging by 3 around the Lens at 0, 2 triples the distance of 1 to the Clock: x becomes 0 +
    // 3 * 1 = 3, and y stays 2.
    EXPECT_EQ(clock.seen, "3.0 2.0 x3.0") << "from its own middle";
    // The Hall is the real one and not a copy, so the place and size of the Clock have to be as
    // before after the drawing.
    EXPECT_EQ(Look("Clock.at") + ", " + Look("Clock.size"), "1.0 2.0, 1.0 1.0");

    // Tells whether the clock runs by comparing the minute hand before and after a tenth of a
    // second; each question therefore lets time go by.
    auto moves = [] {
        const float angle = Thing("Minute").Angle();
        Pass(0.1f);
        return Thing("Minute").Angle() != angle;
    };
    Pass(0.1f);
    // The clock runs before the Lens is moved onto it. Being outside is not what stops it, but
    // being left.
    EXPECT_TRUE(moves());
    // At x = 1 the Lens covers the Clock, at -3 it is four units away. The third round shows that
    // a stopped clock starts again.
    for (bool isOver : {true, false, true}) {
        Thing("Lens").SetPosition({isOver ? 1.f : -3.f, 2});
        Pass(0.1f);
        EXPECT_EQ(moves(), isOver);
    }
}

TEST_F(DefaultRules, WhoDrinksFizzesForTwoAndAHalfSeconds) {
    // Both possible guests start hidden, so the one that appears tells the outcome. Cup fills all
    // the fields for the drink, as this scene needs no separate things for them.
    auto& level = Play(R"(
object: Level
components:
  - TextSoundCtrl
  - DragDrop::Level_43: {levelLength: 1, textSoundCtrl: Level, cup: Cup, result: Cup, result1: Cup, itemDragResult: Cup, animPhD: Man, girlSexy: Flamingo, girlMan: Dodo, thermometerObj: Panel}
children:
  - {object: Cup, picture: {}}
  - {object: Man, components: [AnimHander]}
  - {object: Flamingo, hidden: true}
  - {object: Dodo, hidden: true}
  - {object: Panel}
)");
    level.Win();
    // The looks at 2.9 and 3.0 seconds enclose the moment at which the guest appears.
    Pass(2.9f);
    EXPECT_EQ(Look("Dodo.shown"), "no");
    Pass(0.1f);
    EXPECT_EQ(Look("Dodo.shown"), "yes");
    // Win starts the drinking but does not settle the result: without the right fruit, the Dodo
    // comes and the level is lost.
    EXPECT_TRUE(level.IsLost()) << "nobody has put in the right fruit";
}

TEST_F(DefaultRules, ASlappedCockroachStaysSo) {
    // No length is given, so the win has to come from the two cockroaches themselves. Both have
    // the id 1, which lets the one Slipper hit either.
    auto& level = Play(R"(
object: Level
components: [DragDrop::Level_22: {cockroach_22s: [First, Second], animMother: Mother, slipperTransform: Slipper}]
children:
  - {object: Mother, components: [AnimHander]}
  - {object: Slap}
  - {object: Puff, particles: {art: cup}}
  - {object: First, at: [3, 0], picture: cup, collider: {size: [1, 1]}, components: [DragDrop::Cockroach_22: {id: 1, hint: hm, animObj: Slap, smokeVFX: Puff, content: First}]}
  - {object: Second, at: [3, 3], picture: cup, collider: {size: [1, 1]}, components: [DragDrop::Cockroach_22: {id: 1, hint: careful, animObj: Slap, smokeVFX: Puff, content: Second}]}
  - {object: Slipper, at: [-3, 0], picture: cup, collider: {size: [1, 1]}, components: [DragDrop::ItemSlipper: {idTarget: 1}]}
)");
    for (auto cockroach : {"First", "Second"}) {
        // There must be something to hint at before each slap, also when one cockroach is already
        // done. ASSERT ends the test here if there is nothing.
        ASSERT_TRUE(level.GetHint());
        // The cockroach is shown by hand, so the test does not depend on when it would come out by
        // itself.
        Thing(cockroach).Show();
        Drag("Slipper", cockroach);
    }
    // A win after one slap each means that the first still counted when the second was hit.
    EXPECT_EQ(level.Result(), LevelResult::Win);
}

TEST_F(DefaultRules, AChangeIsTakenWhenHeHasLookedAwayAgain) {
    // The order of the list and that of the hints are opposed on purpose: Wig comes first but has
    // hint 2, Bow comes second and has hint 1. Three steps are asked for, so the two changes do
    // not end the level.
    auto& level = Play(R"(
object: Level
components: [Level_73: {levelLength: 3, itemDrags: [Wig, Bow], fxElectric: Zap, fxMakeOut: Zap, boyAniHandle: Boy, girlAniHandle: Boy, bubbleGameObject: Tool}]
children:
  - {object: Zap, hidden: true, particles: {art: cup}}
  - {object: Tool, hidden: true}
  - {object: Boy, components: [AnimHander]}
  - {object: Girl, at: [3, 0], collider: {size: [1, 1]}, components: [AnimHander, ItemDropGirl_73: {girlAniHandle: Girl, boyAniHandle: Boy, makeUpStuff: Tool, tapeYellowAni: Tool}]}
  - {object: Wig, at: [-3, 0], collider: {size: [1, 1]}, components: [Item::ItemDrag: {idTarget: 1, hint: {MultiLangKey: careful, Id: 2}}]}
  - {object: Bow, at: [-3, 3], collider: {size: [1, 1]}, components: [Item::ItemDrag: {idTarget: 2, hint: {MultiLangKey: hm, Id: 1}}]}
)");
    EXPECT_EQ(level.GetHint()->MultiLangKey, "hm") << "by their ids";
    Drag("Wig", "Girl");
    // The Bow comes right after the Wig, while the first change is still going on, so it is
    // refused and stays visible.
    Drag("Bow", "Girl");
    EXPECT_EQ(Look("Bow.shown"), "yes");
    Pass(1.8f);
    // After 1.8 seconds there is a point for the Wig and none for the refused Bow.
    EXPECT_EQ(level.currentPoint, 1);
    // The same Bow at the same place is now accepted, so the refusal was a matter of time and left
    // nothing blocked.
    Drag("Bow", "Girl");
    EXPECT_EQ(Look("Bow.shown"), "no");
}

}  // namespace
