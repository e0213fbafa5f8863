// A wide room with two clues: one is tapped, the other put away.
#include "levels/narrative/level_find.h"

#include "core/items/normal_items.h"
#include "tests/support/kit_stage.h"

namespace {

// A small level on top of LevelFind that gives one point for each clue tapped and each thing put
// away. It counts its endings instead of playing them, so the tests can see when and how often
// Finish is called.
class Clues : public LevelFind {
  public:
    int timesTold = 0;

    void Initialize() override {
        LevelFind::Initialize();
        for (auto clue : object->GetAllBelow<ItemTapNormal>()) clue->actionTapOn.Add(this, [this] { AddPoint(); });
        for (auto place : object->GetAllBelow<ItemDropAreaNormal>()) place->OnDropped.Add(this, [this] { AddPoint(); });
    }
    // The base is not called, so the counter is all that happens here.
    void Finish() override { ++timesTold; }
};
COMPONENT(Clues, LevelFind)

class FindLevels : public KitStage {
  protected:
    FindLevels() {
        device.screenSize = {600, 1000};  // tablets do not pan
        auto& camera = *Camera::Main();
        auto& rig = camera.object->Add<CamCtrl>();
        rig.mainCamera = &camera;
        auto& root = Build(R"(
object: Level
components:
  - LevelConfiguration: {HasIntro: true}
  - LevelIntroHandle: {introTime: 2}
  - Clues: {levelLength: 2, targetCam: Wall, isMoveCamera: true, finalMessageLose: hm}
children:
  - {object: Wall, scale: [10, 1], picture: pot}
  - {object: Floor, at: [0, -3]}
  - {object: Glove, at: [-1, 2], collider: {size: [1, 1]}, components: [ItemTapNormal: {isKey: true, hint: careful}]}
  - {object: Letter, at: [-1, 0], collider: {size: [1, 1]}, components: [ItemDragNormal: {itemDrop: Drawer}]}
  - {object: Drawer, at: [2, 0], collider: {size: [1, 1]}, components: [ItemDropAreaNormal: {isKey: true, hint: hm}]}
  - {object: Shelf, at: [2, 2], collider: {size: [1, 1]}, components: [ItemDropAreaNormal: {isKey: true, hint: careful}]}
  - {object: Button, at: [3, 4], box: {size: [1, 1]}, components: [Veil]}
  - {object: Scarf, hidden: true, collider: {size: [1, 1]}, components: [ItemDragNormal: {itemDrop: Shelf}]}
)");
        level = root.Get<Clues>();
        level->Initialize();
        level->TryToBegin();
    }

    // Belongs to the scene built in the constructor and is not to be deleted here.
    Clues* level;
};

TEST_F(FindLevels, EverythingFoundWinsAndTheViewFollowsAnIdleFinger) {
    Tap("Glove");
    // No time has passed since the level began, so the introduction of 2 seconds is still running.
    EXPECT_EQ(level->currentPoint, 1) << "also while the introduction plays";
    // The Scarf that belongs on the Shelf is hidden, so the Shelf's hint is held back. Glove and
    // Shelf both say careful, so hm can only come from the Drawer.
    EXPECT_EQ(level->GetHint()->MultiLangKey, "hm") << "nothing is there yet that belongs on the shelf";
    Press("Floor");
    Point(&Input::Move, {-1, -3}, 2);
    // The finger went one unit to the left, from x 0 to -1, and the view moves one to the right.
    EXPECT_EQ(Look("Camera.at"), "1.0 0.0");
    Point(&Input::Move, {-9, -3}, 2);
    // The Wall ends at x 5 and the view stops at 2, which leaves 3 units for half of its width.
    EXPECT_EQ(Look("Camera.at"), "2.0 0.0") << "no further than the wall";
    Point(&Input::Release, {-9, -3}, 2);
    Press("Button");
    input.Press(1, {300, 200});
    Pass(0.1f);
    EXPECT_EQ(Look("Camera.at"), "2.0 0.0") << "a thumb on a button does not hold the view";
    // The Button and the second touch are still held, and must be let go before the next gesture.
    input.Cancel();
    Pass(0.1f);
    {
        // The lock lasts only until the closing brace, so it is gone when the Letter is really
        // dragged below.
        auto lock = InputLock::On({&Thing("Letter")});
        Swipe("Letter", {3, 3});
        EXPECT_EQ(Look("Camera.at"), "2.0 0.0") << "whoever pulls at a thing does not mean the view";
        Pass(1.1f);
    }
    Drag("Letter", "Drawer");
    EXPECT_EQ(Look("Camera.at"), "2.0 0.0") << "a busy finger moves no view";
    // The Glove gave the first point and the Letter the second, which reaches the levelLength of
    // 2.
    EXPECT_EQ(level->Result(), LevelResult::Win);
}

TEST_F(FindLevels, ADeclinedRevivalIsShownBeforeItIsToldOnce) {
    level->SetResult(LevelResult::Lose);
    level->TryToFinish();
    // The result is already set, so a clue found now no longer counts.
    Tap("Glove");
    EXPECT_EQ(level->currentPoint, 0);
    EXPECT_EQ(level->timesTold, 0) << "there is time for a last scene";
    Pass(9);
    EXPECT_EQ(level->timesTold, 1);
    EXPECT_EQ(level->GetFinalMessage().MultiLangKey, "hm");
}

}  // namespace
