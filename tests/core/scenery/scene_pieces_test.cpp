// What moves by itself, comes from a pool, is read from a pad or kept in a file.
#include <fstream>

#include "core/items/item_prototype.h"
#include "core/player/save_system.h"
#include "core/scenery/cam_ctrl.h"
#include "core/scenery/object_pool.h"
#include "core/scenery/scene_motions.h"
#include "core/touch/touch_pad.h"
#include "engine/platform/device.h"
#include "engine/screen/display.h"
#include "levels/narrative/narrative_pieces.h"
#include "tests/support/kit_stage.h"

namespace {

class ScenePiecesTest : public KitStage {
  protected:
    // The text goes between the brackets of Cup's component list, so several pieces can be given
    // with commas between them. The other objects are there to be named by the pieces. Hat starts
    // hidden, so a case that finds it shown proves that the piece has shown it.
    Object& Load(const std::string& pieces) {
        return Build(R"(
object: Stage
children:
  - {object: Left, at: [-2, 1]}
  - {object: Right, at: [2, 3]}
  - {object: Tile1, picture: {art: cup, width: 10}}
  - {object: Tile2, picture: {art: cup, width: 10}}
  - {object: Tile3, picture: {art: cup, width: 10}}
  - {object: Hat, picture: hat, hidden: true}
  - {object: Cup, at: [1, 1], picture: cup, collider: {size: 1}, components: [)" +
                     pieces + "]}");
    }
};

TEST_F(KitStage, TheViewSpansAPictureAndKeepsItsHeightWhereThatIsAsked) {
    auto& rig = Camera::Main()->object->Add<CamCtrl>();
    rig.mainCamera = Camera::Main();
    // The size is 2.8 times height by width: 2000 gives 5.6 and 1650 gives 4.62. With keepsHeight
    // it does not fall below 2.8 * 16 / 9 = 4.978, which lifts 1650 but leaves 2000 alone. At 1600
    // the picture is shown smaller: 2.8 * 1.6 = 4.48, times 1.4, is 6.272, above that floor either
    // way.
    const struct {
        Vector2 screen;
        bool keepsHeight;
        float size;
    } cases[] = {{{1000, 2000}, false, 5.6f},  {{1000, 2000}, true, 5.6f},    {{1000, 1650}, false, 4.62f},
                 {{1000, 1650}, true, 4.978f}, {{1000, 1600}, false, 6.272f}, {{1000, 1600}, true, 6.272f}};
    for (auto& one : cases) {
        device.screenSize = one.screen;
        rig.keepsHeight = one.keepsHeight;
        rig.ResizeCamera(2.8f);
        EXPECT_NEAR(rig.sizeDefault, one.size, 0.001f) << one.screen.y;
    }
}

TEST_F(KitStage, AZoomThatIsUnderWayFollowsAResize) {
    auto& rig = Camera::Main()->object->Add<CamCtrl>();
    rig.mainCamera = Camera::Main();
    display.SetWindowSize({1000, 2000});
    rig.ResizeCamera(2.8f);
    // The goal is handed over as a plain number, 5.6 / 2 = 2.8. Half way through, the window
    // shrinks to 1800, where the default is 2.8 * 1.8 = 5.04, so the zoom has to end at 2.52. If
    // it kept its old goal, it would end at 2.8.
    rig.MoveSize(rig.sizeDefault / 2, 1, Ease::Linear);
    Pass(0.5f);
    display.SetWindowSize({1000, 1800});  // a banner has come
    Pass(0.6f);
    EXPECT_NEAR(rig.mainCamera->Size(), rig.sizeDefault / 2, 0.001f);
}

// Some of the numbers: RotateAroundZ starts 3 to the right of Left, and a quarter turn takes it 3
// above, to (-2, 4). Tile1 goes 4 * 3 = 12 to the left, from -10 to -22, and is set on by three
// widths of 10, to 8. MovingObjectTimer keeps to the axis it is told: with horizontal alone, y
// stays at the start's 1.
TEST_F(ScenePiecesTest, MoveByThemselves) {
    struct {
        const char* piece;
        const char* look;
        const char *first, *later;  // at the beginning, and after
        float seconds;
    } const cases[] = {
        {"ChangePositionLoop: {changeAxisValues: {TargetAxis: X, Start: 0, End: 2, Duration: 1}}", "Cup.at", "0.0 1.0",
         "1.0 1.0", 1.5f},
        {"ChangeScaleLoop: {changeAxisValues: {TargetAxis: X, Start: 1, End: 3, Duration: 1}}", "Cup.scale", "1.0 1.0",
         "2.0 1.0", 0.5f},
        {"ChangeRotationLoop: {changeAxisValues: {TargetAxis: Z, Start: 0, End: 90, Duration: 1}}", "Cup.angle", "0",
         "45", 0.5f},
        {"ChangeRotationAfter: {firstAngle: [0, 0, 10], secondAngle: [0, 0, 20], waitTime: 1}", "Cup.angle", "10", "20",
         1.5f},
        {"RotateObjectTimer: {startAngle: 10, endAngle: 20}", "Cup.angle", "10", "10", 2.5f},
        {"RotateAroundZ: {target: Left, rotationSpeed: 90}", "Cup.at", "1.0 1.0", "-2.0 4.0", 1},
        {"MovingObjectTimer: {start: Left, end: Right, horizontal: true}", "Cup.at", "-2.0 1.0", "0.0 1.0", 0.5f},
        {"MovingObjectTimer: {start: Left, end: Right, vertical: true, oneTimeOnly: true}", "Cup.at", "-2.0 1.0",
         "-2.0 3.0", 3},
        {"Leaf: {target: Right, fallDuration: 1, driftStrength: 0}", "Cup.at", "1.0 1.0", "2.0 3.0", 1.5f},
        {"ParallaxBackgroundScrolling: {bg1: Tile1, bg2: Tile2, bg3: Tile3, parallaxSpeed: 4}", "Tile1.at", "-10.0 0.0",
         "8.0 0.0", 3},
        {"DisableCoilliderOnAwake: Cup", "Cup.touchable", "no", "no", 0},
        {"ChangeCharacter: {charAndriod: Hat}", "Hat.shown", "yes", "yes", 0},
        {"ChangeVersion: {itemPlot: Hat}", "Hat.shown", "yes", "yes", 0},
        {"SwipeWing: {swipeRightOpen: Hat}", "Hat.shown", "no", "no", 0},
    };
    for (auto& test : cases) {
        // Each piece is also loaded bare, with its text cut off at the colon. Nothing is looked at
        // then; it has to get through its frames with none of its references set.
        for (bool isWired : {true, false}) {
            std::string piece = test.piece;
            SCOPED_TRACE(piece);
            auto& stage = Load(isWired ? piece : piece.substr(0, piece.find(':')));
            // A frame of no length lets the pieces begin without moving them on, so "first" is the
            // true starting state.
            scene.Frame(0);
            if (isWired) EXPECT_EQ(Look(test.look), test.first);
            Pass(test.seconds);
            if (isWired) EXPECT_EQ(Look(test.look), test.later);
            stage.Destroy();
            Pass(0.1f);
        }
    }
}

// The operations are called by name with parsed data, as a scene would do it. ReduceZEndValue
// takes 30 off the end of 90, and after 0.02 + 0.98 = 1 second the turn stands at its new end, 60.
// Hat, hidden by hand in between, is shown again by Setup.
TEST_F(ScenePiecesTest, AreTakenFurtherByASceneThatCallsThem) {
    Load(
        "ChangeRotationLoop: {changeAxisValues: {TargetAxis: Z, Start: 0, End: 90, Duration: 1}}, ChangeVersion: "
        "{itemMax: Hat}");
    Pass(0.02f);
    Thing("Hat").Hide();
    for (auto [operation, value] : {std::pair{"ReduceZEndValue", "30"}, {"Setup", "[]"}})
        EXPECT_TRUE(CallOperation(Thing("Cup"), operation, Data::Parse(value, "test.yaml")));
    Pass(0.98f);
    EXPECT_EQ(Look("Cup.angle") + Look("Hat.shown"), "60yes");
}

TEST_F(ScenePiecesTest, ADoorOpensWhileAFreeThingIsDragged) {
    Load("MPTapWardrobeDoor: {doorOpen: Hat}");
    auto& door = *Thing("Cup").Get<MPTapWardrobeDoor>();
    // OnDrag is called on the class, not on an item, and the door hears of it: it can be touched
    // from the beginning of a drag until its end.
    ItemDragNormal::OnDrag(true);
    EXPECT_EQ(Look("Cup.touchable"), "yes");
    // Tapping goes to and fro: the first tap opens the door, the second closes it and marks it
    // complete, the third opens it and takes the mark away.
    for (bool isComplete : {false, true, false}) {
        door.TapOn();
        EXPECT_EQ(door.isComplete, isComplete);
        EXPECT_EQ(Thing("Hat").IsShown(), !isComplete);
    }
    ItemDragNormal::OnDrag(false);
    EXPECT_EQ(Look("Cup.touchable"), "no");
}

TEST_F(ScenePiecesTest, ThePrototypeFollowsThePointer) {
    Load("Proto::ItemDrag: {actionBase: Cup}, ActionCheckEndDragByPosition: {posTarget: Right, distanceComplete: 0.2}");
    // The piece measures the distance to Right while Cup is dragged there, and has to end below
    // distanceComplete. Cup stays touchable afterwards.
    Drag("Cup", "Right");
    EXPECT_LT(Thing("Cup").Get<ActionCheckEndDragByPosition>()->distanceTarget, 0.2f);
    EXPECT_EQ(Look("Cup.touchable"), "yes");
}

// Pools

class PoolTest : public ScenePiecesTest {
  protected:
    // The options land in the settings of the one prefab, Spark. The objects are found by name, so
    // a test that makes a second pool first destroys Pool and lets a frame pass.
    MyPool::SpawnPool& Make(const std::string& options) {
        Build(
            "{object: Pool, at: [5, 5], children: [{object: Spark, hidden: true}], components: "
            "[MyPool::SpawnPool: {prefabs: {prefab: Spark, " +
            options + "}}]}");
        return *Thing("Pool").Get<MyPool::SpawnPool>();
    }
};

TEST_F(PoolTest, WhatWasTakenBackIsUsedAgain) {
    auto& pool = Make("preloadAmount: 1");
    auto first = pool.Spawn("Spark", {1, 2});
    EXPECT_EQ(first->Position(), (Vector2{1, 2}));
    EXPECT_TRUE(first->IsShown());
    EXPECT_NE(pool.Spawn("Spark", {}), first);
    pool.DespawnAfter(*first, 0.5f);
    Pass(0.6f);
    EXPECT_FALSE(first->IsShown());
    // It was taken back by the timer already. Doing so again must not enter it twice, or two later
    // spawns could be given the same object.
    pool.Despawn(*first);
    EXPECT_EQ(pool.Spawn("Spark", {}), first);
    EXPECT_EQ(first->Position(), (Vector2{5, 5})) << "without a place it appears at the pool";

    EXPECT_EQ(pool.Spawn("Rain", {}), nullptr);
    EXPECT_EQ(TakeErrors(), "A Prefab with the name 'Rain' not found. \nPrefabs=[Spark]\n");

    // A Ref turns false once its object is gone, which is how the test sees that destroypool took
    // the spawned things along.
    const Ref<Object> spark = first;
    pool.destroypool();
    Pass(0.1f);
    EXPECT_FALSE(spark);
}

TEST_F(PoolTest, LimitsHold) {
    auto& strict = Make("limitInstances: true, limitAmount: 2");
    auto first = strict.Spawn("Spark", {}, &scene.Root().AddChild("Level"));
    strict.Spawn("Spark", {});
    EXPECT_EQ(strict.Spawn("Spark", {}), nullptr);
    // The first spark hangs under Level and dies with it, without a Despawn. The count of living
    // ones has to notice that at once: no frame passes before the next spawn.
    Thing("Level").Destroy();
    EXPECT_NE(strict.Spawn("Spark", {}), nullptr) << "one that died with its level leaves its place";
    EXPECT_NE(strict.Spawn("Spark", {}), first);
    Thing("Pool").Destroy();
    Pass(0.1f);

    auto& rolling = Make("limitInstances: true, limitAmount: 2, limitFIFO: true");
    auto oldest = rolling.Spawn("Spark", {});
    rolling.Spawn("Spark", {});
    // With limitFIFO a full pool does not refuse. It takes the one that has been out longest and
    // gives it out again.
    EXPECT_EQ(rolling.Spawn("Spark", {}), oldest);
    Thing("Pool").Destroy();
    Pass(0.1f);

    // Five are made ahead and cullAbove is 2. The look comes 1.2 seconds after the despawn, just
    // past cullDelay, and by then three are gone.
    auto& tidy = Make("preloadAmount: 5, preloadTime: true, cullDespawned: true, cullAbove: 2, cullDelay: 1");
    Pass(0.2f);
    EXPECT_EQ(tidy.prefabs[0].TotalCount(), 5);
    tidy.Despawn(*tidy.Spawn("Spark", {}));
    Pass(1.2f);
    EXPECT_EQ(tidy.prefabs[0].TotalCount(), 2);
}

// With a limit of 0 the pool is full and there is no oldest one to take either, so limitFIFO must
// not reach into an empty list.
TEST_F(PoolTest, AnEmptyPoolGivesNothing) {
    EXPECT_EQ(Make("limitInstances: true, limitAmount: 0, limitFIFO: true").Spawn("Spark", {}), nullptr);
}

// The pool that came last serves. Level leaves at the end of the frame, when Restarted is there
// already, so its leaving may remove its own entry but not the newest one. Once Restarted goes
// too, Game serves again.
TEST_F(PoolTest, ALevelsOwnPoolsServeUntilItLeaves) {
    auto make = [&](const std::string& name) {
        return Build("{object: " + name + ", components: [MyPool::SpawnPool, MyPool::PoolManager: {ListPool: [self]}]}")
            .Get<MyPool::SpawnPool>();
    };
    const auto game = make("Game");
    make("Level");
    Thing("Level").Destroy();  // at the end of the frame, as in a restart
    const auto next = make("Restarted");
    Pass(0.1f);
    EXPECT_EQ(MyPool::PoolManager::Pool(), next);
    Thing("Restarted").Destroy();
    Pass(0.1f);
    EXPECT_EQ(MyPool::PoolManager::Pool(), game);
}

// A pad and a file

TEST_F(ScenePiecesTest, ThePadGivesTheFingersDirection) {
    Load("TouchPad");
    // One step of the finger and one frame. The pad compares frames, so staying at the same place
    // gives no direction, and the way from (3, 1) to (3, -2) gives (0, -1): its length of 3 is not
    // kept.
    auto slide = [](Vector2 place) {
        input.Move(0, Camera::Main()->ToScreen(place));
        scene.Frame(Scene::fixedStep);
    };
    Press("Cup");
    slide({3, 1});
    EXPECT_EQ(TouchPad::direction, (Vector2{1, 0}));
    slide({3, 1});
    EXPECT_EQ(TouchPad::direction, Vector2()) << "a still finger has none";
    slide({3, -2});
    EXPECT_EQ(TouchPad::direction, (Vector2{0, -1}));
    Point(&Input::Release, {3, -2}, 2);
    EXPECT_EQ(TouchPad::direction, Vector2());
}

TEST_F(ScenePiecesTest, SavedTextsComeBack) {
    Files::SetHome(folder);
    EXPECT_EQ(SaveSystem::LoadGame("never"), "");
    for (std::string text : {std::string(), std::string("Chào, 世界"), std::string(100000, 'x')}) {
        SaveSystem::SaveFile("one", text);
        // The large save may still be running when the small one for the same name begins.
        // Whichever finishes first, the file must hold the text that was asked for last. Each way
        // of saving is read back by the other way of loading.
        auto older = SaveSystem::SaveFileAsync("two", std::string(3'000'000, 'x'));
        SaveSystem::SaveFileAsync("two", text).get();
        older.get();
        EXPECT_EQ(SaveSystem::LoadGame("two"), text);
        EXPECT_EQ(SaveSystem::LoadFileAsync("one").get(), text);
    }
    // The stream is a temporary and closes at the end of this statement, so the text is in the
    // file before it is read. A name never saved gives an empty text, but a file that cannot be
    // unpacked throws, in the asynchronous case from get().
    std::ofstream(SaveSystem::GetSavePath("one")) << "no gzip";
    EXPECT_THROW(SaveSystem::LoadGame("one"), std::runtime_error);
    EXPECT_THROW(SaveSystem::LoadFileAsync("one").get(), std::runtime_error);
    // The home folder is set for the whole program, so it is put back for the tests that follow.
    Files::SetHome(".");
}

}  // namespace
