// The rules of the stories in which things are found, in scenes that ask for nothing more.
#include "core/characters/bubbles_ctrl.h"
#include "core/level/staged_level.h"
#include "tests/support/kit_stage.h"

namespace {

using NarrativeDefaults = KitStage;

// The Socks go to the Girl, and the Rod and the Hook to the Pest. Together they make up the
// progressMax of 3, so the order of the drags decides which fall is the last one.
TEST_F(NarrativeDefaults, ThePestIsDownAtOnceAndBeatenFourSecondsAfterTheLastThing) {
    auto& level = Play(R"(
object: Level
components: [Murderer::MurdererLevel: {killer: Pest, girl: Girl, itemsDragKiller: [Rod, Hook], itemsDragGirl: Socks, progressMax: 3}]
children:
  - {object: Oil, picture: cup}
  - {object: Puff, particles: {art: cup}}
  - object: Girl
    character: {who: {animations: {idle: {}, Idle: {}, Fall: {}}, skins: {Normal: {}, Quan_tat: {}}}}
    components: [SpineAnimationHandle, Murderer::MDGirlController: {anim: Girl, dirtyOilObj: Oil, fartVFX: Puff, dropArea: Lap}]
  - {object: Lap, at: [2, -2], collider: {size: [1, 1]}, components: [Murderer::MDDropAreaGirl]}
  - {object: Socks, at: [-2, -2], collider: {size: [1, 1]}, components: [Murderer::MDItemDrag: {id: 4, itemDrop: Lap}]}
  - {object: Leaves, at: [4, -4]}
  - {object: Effect}
  - {object: Hand, picture: cup}
  - {object: Up}
  - {object: Down}
  - {object: Wig}
  - object: Pest
    character: {who: {animations: {idle: {}, Idle: {}, Fall: {}}}}
    components:
      - SpineAnimationHandle
      - Murderer::MDKillerController: {anim: Pest, posAppearAfterFall: Leaves, posFall: Leaves, finger: Hand, beeEff: Effect, stundEff: Effect,
                                       smellEff: Effect, root_1: Up, root_2: Down, hairIdle: Wig, hairFall: Wig, dropArea: Target}
  - {object: Target, at: [2, 2], collider: {size: [1, 1]}, components: [Murderer::MDDropAreaKiller]}
  - {object: Rod, at: [-2, 2], collider: {size: [1, 1]}, components: [Murderer::MDItemDrag: {id: 3, itemDrop: Target}]}
  - {object: Hook, at: [-2, 0], collider: {size: [1, 1]}, components: [Murderer::MDItemDrag: {id: 3, itemDrop: Target}]}
)");
    Drag("Socks", "Lap");
    // The changed skin is there as soon as the Socks land and is gone again within a second.
    EXPECT_EQ(Look("Girl.skin"), "Quan_tat");
    Pass(1);
    EXPECT_EQ(Look("Girl.skin"), "Normal");
    Pass(2);
    Drag("Rod", "Target");
    // The Rod is only the second of three things, so this fall is not final and the Pest returns
    // to the origin where it started.
    Pass(2.6f);
    EXPECT_EQ(Look("Pest.at"), "0.0 0.0") << "he is up again";
    Drag("Hook", "Target");
    // The Hook is the third thing. The level already counts as completed here, although the Pest
    // is still to be seen lying at the Leaves, which serve as its posFall.
    EXPECT_TRUE(level.IsCompleted()) << "the four seconds have begun";
    EXPECT_EQ(Look("Pest.at") + " " + Look("Pest.shown"), "4.0 -4.0 yes");
    // The Pest disappears a while after its last fall, so a check made right after the drag would
    // still find it shown.
    Pass(2.1f);
    EXPECT_EQ(Look("Pest.shown"), "no");
}

TEST_F(NarrativeDefaults, AHauntedCabinetOpensTheWayItsSceneSaysOrElseToTheRight) {
    // Each row holds the direction written in the scene, then whether a swipe to the left and one
    // to the right should open the cabinet. None gives the same answers as Right. Only the first
    // row spells out the tuple, which fixes the type for the others.
    for (auto [direction, opensLeft, opensRight] :
         {std::tuple("None", false, true), {"Right", false, true}, {"Left", true, false}}) {
        // The first piece must be a std::string, because direction is a plain character pointer
        // and two of those cannot be added.
        auto& scene = Build(
            std::string(
                "{object: Room, children: [{object: Ghost, components: [AnimHander, FindGhost::GhostCtrl: {animGhost: "
                "Ghost, posMove: Ghost}]}, {object: Cabinet, collider: {size: 1}, components: "
                "[FindGhost::ItemSwipeCabinet: {ghostCtrl: Ghost, swipeDirection: ") +
            direction + "}]}]}");
        auto& cabinet = *scene.GetBelow<BaseSwipeableObject>();
        // Both swipes go to the same cabinet, left first. With Left the answer must turn from true
        // to false, so IsCorrectSwipe has to speak of the latest swipe and not remember an earlier
        // success.
        for (auto [way, opens] : {std::pair(-6, opensLeft), {6, opensRight}}) {
            cabinet.BeginSwipe({});
            cabinet.EndSwipe({float(way), 0});
            EXPECT_EQ(cabinet.IsCorrectSwipe(), opens) << direction << way;
        }
        // The next round builds a Room with the same names, so the old one is destroyed and given
        // a moment to go first.
        scene.Destroy();
        Pass(0.1f);
    }
}

TEST_F(NarrativeDefaults, AHauntedHouseCountsWhatItsSceneReports) {
    auto& level = Play(R"(
object: Level
components:
  - FindGhost::LevelFind_Ghost: {girl: Girl, itemSwipeBlanket: Blanket, itemSwipeWooden: Board, dieObj: Dead, contentOld: Dark, contentNew: Bright,
                                 textSoundCtrl: Girl, lightRoom: Shade, countPass: 2}
children:
  - {object: Girl, components: [AnimHander, TextSoundCtrl, FindGhost::Girl_FindGhost: {animGirl: Girl, textSoundCtrl: Girl}]}
  - {object: Ghost, components: [AnimHander, FindGhost::GhostCtrl: {animGhost: Ghost, posMove: Dead}]}
  - {object: Cellar, components: [FindGhost::GhostGround]}
  - {object: Blanket, collider: {}, components: [FindGhost::ItemSwipeBlanket: {blanketShortObj: Dark, blanketLongObj: Bright}]}
  - {object: Board, collider: {}, components: [FindGhost::ItemSwipeWooden: {woodObj: Dark, ghostUnderGroundObj: Cellar, ghostCtrl: Ghost}]}
  - {object: Dead}
  - {object: Dark}
  - {object: Bright}
  - {object: Shade, picture: cup}
)");
    // The operation is called by its name, the way a scene would do it. With a countPass of 2 the
    // first call leaves the level open and the second completes it, although nothing in the house
    // was touched.
    EXPECT_TRUE(CallOperation(*level.object, "AddPass", {}));
    EXPECT_FALSE(level.IsCompleted());
    EXPECT_TRUE(CallOperation(*level.object, "AddPass", {}));
    EXPECT_TRUE(level.IsCompleted());
}

TEST_F(NarrativeDefaults, ACurtainIsDrawnTheWayItsSceneSaysOrWithNoneAnyWay) {
    // Here None accepts the swipe to the left as well as the one upwards, while Left refuses the
    // one upwards.
    for (auto [direction, opensLeft, opensUp] : {std::tuple("None", true, true), {"Left", true, false}}) {
        auto& scene =
            Build(std::string("{object: Room, components: [MurderEvidenceLevel::MESwipeCurtain: {swipeDirection: ") +
                  direction + "}]}");
        auto& curtain = *scene.Get<BaseSwipeableObject>();
        // The third swipe is only one unit long and must fail in both rounds, even with None,
        // where its direction alone would be accepted. It comes after the successful ones, so it
        // also shows that a short swipe clears their result.
        for (auto [way, opens] : {std::pair(Vector2{-6, 0}, opensLeft), {{0, 6}, opensUp}, {{0, 1}, false}}) {
            curtain.BeginSwipe({});
            curtain.EndSwipe(way);
            EXPECT_EQ(curtain.IsCorrectSwipe(), opens) << direction << way.x;
        }
        scene.Destroy();
        Pass(0.1f);
    }
}

TEST_F(NarrativeDefaults, AMaskThatLetsNobodySleepComesBackAndIsNoHintAnyMore) {
    auto& level = Play(R"(
object: Level
components: [FindWork::LevelFindWork_Cake: {resultObjs: Cake, ingredientObjs: Flour, tingVfx: Ting, girlDrop: Girl, motherDrop: Mother}]
children:
  - {object: Cake}
  - {object: Flour}
  - {object: Ting, particles: {art: cup}}
  - object: Girl
    at: [2, 2]
    collider: {size: [1, 1]}
    components: [AnimHander, TextSoundCtrl, FindWork::GirlDrop: {id: 1, textSound: Girl, animGirl: Girl, sleepMaskObj: Worn, posBubble: Girl}]
  - {object: Worn}
  - {object: Pools, components: [MyPool::PoolManager: {ListPool: Pools}, MyPool::SpawnPool: {prefabs: [{prefab: Bubbles}]}]}
  - {object: Bubbles, hidden: true, components: [BubblesCtrl]}
  - object: Mother
    components: [AnimHander, TextSoundCtrl, FindWork::MotherDrop: {id: 2, textSound: Mother, animMother: Mother, heartTrail: Ting, noteMusicVfx: Ting}]
  - {object: Mask, at: [-2, 2], collider: {size: [1, 1]}, components: [FindWork::ItemSleepMask: {idTarget: 1, isSleep: false, hint: careful}]}
)");
    // The hint must exist before the Mask is used, otherwise the check on IsPassed below would
    // prove little. It is an ASSERT because the test goes on to use the list of hints.
    ASSERT_TRUE(level.GetHint());
    // The Mask fits the Girl, as its idTarget and her id are both 1, but its isSleep is false. It
    // therefore returns to its place and stays visible, and the level is not lost by it.
    Drag("Mask", "Girl");
    Pass(1);
    EXPECT_EQ(Look("Mask.at") + " " + Look("Mask.shown"), "-2.0 2.0 yes");
    EXPECT_FALSE(level.IsLost());
    // The hint is used up by the attempt itself, even though the Mask is back where it was.
    EXPECT_TRUE(level.GetHints()[0]->IsPassed);
    // The arguments are the message and how long the bubble stays, here 2 seconds.
    EXPECT_TRUE(CallOperation(Thing("Girl"), "PlayBubble", Data::Parse("[careful, 2]", "call")));
    // The first round finds one bubble below the Girl and then waits 2.1 seconds. The second round
    // must find none, as the 2 seconds are over.
    for (bool isShown : {true, false}) {
        EXPECT_EQ(Thing("Girl").GetAllBelow<BubblesCtrl>(false).size(), size_t(isShown));
        Pass(2.1f);
    }
    // Losing has to be asked for by name here, since the Mask alone did not cause it.
    EXPECT_TRUE(CallOperation(*level.object, "SetLose", {}));
    EXPECT_TRUE(level.IsLost());
}

TEST_F(NarrativeDefaults, AnyFreeThingPoorlyDressesTheBoyOrOpensTheDoor) {
    // Rags and Key carry the ids 7 and 8 and have isSetTargetItemDrop off, so neither is bound to
    // a place. Both are listed in allPayBills, and the level is won when both have been used.
    auto& level = Play(R"(
object: Level
components: [MakePoorLevel::MakePoorLevel: {allPayBills: [Rags, Key], doorDropArea: Door, woman: Woman, boy: Boy}]
children:
  - {object: Woman, components: [Animator: {clips: {womanCheckMap: {}, womanLeaves: {}}}, AnimatorHandle, MakePoorLevel::MPWomenController: {animator: Woman, animatorHandle: Woman}]}
  - {object: Face}
  - {object: Tuft}
  - object: Boy
    at: [2, 2]
    picture: hat
    collider: {size: [1, 1]}
    components:
      - MakePoorLevel::MPDropAreaBoy: {richVisual: cup, poorVisual: pot, hairObj: Tuft}
      - MakePoorLevel::MPBoyController: {pHappy: Face, pCry: Face, rCry: Face}
  - {object: Door, at: [2, -2], collider: {size: [1, 1]}, components: [AnimatorHandle, MakePoorLevel::MPDropAreaDoor: {animatorHandle: Door}]}
  - {object: Rags, at: [-2, 2], collider: {size: [1, 1]}, components: [ItemDragNormal: {id: 7, isSetTargetItemDrop: false}]}
  - {object: Key, at: [-2, -2], collider: {size: [1, 1]}, components: [ItemDragNormal: {id: 8, isSetTargetItemDrop: false}]}
)");
    // The scene gives the Boy a hat as his picture, so the cup shows that richVisual was put on
    // him when the level started.
    EXPECT_EQ(Look("Boy.art"), "cup");
    Drag("Rags", "Boy");
    EXPECT_EQ(Look("Boy.art"), "pot");
    Drag("Key", "Door");
    // The Rags alone only changed the Boy's look. The Key on the Door is the second and last of
    // the two bills and brings the win.
    EXPECT_EQ(level.Result(), LevelResult::Win);
}

}  // namespace
