/*
 * Runs the figure on the rope: her cries for help, her slides, the camera that follows her and her
 * landing. A dropped item goes from ItemDrogLadderDown through AddRope to the level, which
 * lengthens the rope and calls MoveDown. When a slide ends in a completed level, die decides
 * whether Lose or Win is called, and that sequence comes back here through Fall or Complete.
 */
#include "levels/narrative/ladder_down/main_character.h"

#include "core/scenery/cam_ctrl.h"
#include "engine/base/random.h"
#include "levels/narrative/ladder_down/level_ladder_down.h"

namespace LadderDown {

static void MoveCameraTo(float y, float seconds) {
    if (auto camera = CamCtrl::Instance) camera->MoveCam({0, y}, seconds, Ease::Linear);
}

void MainCharacter::Initialize(LevelLadderDown& level) {
    levelLadder = &level;
    anim->SetAnim("Scare");
    if (auto itemDrog = Get<ItemDrogLadderDown>()) itemDrog->Initialize(*this);
    // Keeps Update silent until the level takes input and clears it.
    die = true;
    anim->object->Show();
    animEnd->object->Hide();
    curMoveCam = 0;
    SetTimeStartSound();
}

void MainCharacter::Update() {
    if (die || !levelLadder->IsStarted() || levelLadder->IsComplete() || levelLadder->IsPaused) return;
    curTimeHelpMe -= gameTime.delta;
    // A mean of 8 puts the next cry 6 to 10 seconds off.
    if (curTimeHelpMe <= 0) PlaySoundCharacter(RandomFloat(timeHelpMe - 2, timeHelpMe + 2), 0);
}

void MainCharacter::PlaySoundCharacter(float seconds, int index) {
    curTimeHelpMe = seconds;
    textSoundCtrl->PlayBubbles(index, true);
}

void MainCharacter::SetCam() {
    camHeight = posCamStart->Position().y;
    if (auto camera = CamCtrl::Instance) camera->SetPos({0, camHeight});
}

void MainCharacter::FollowCam() {
    // The item that finishes a floor is counted before its piece is added, so the distance is read a frame later.
    After(0, [this] {
        // Taking and clearing the sum counts each piece once: pieces worth -2 and -3 move the
        // camera by -5, and the next sum starts at 0.
        camHeight += std::exchange(curMoveCam, 0);
        MoveCameraTo(camHeight, 0.75f);
    });
}

void MainCharacter::AddRope(ItemDragLadderDown& item) {
    levelLadder->AddRope(item.ropeSprite, item.plusY, item.orderBelow);
    curMoveCam += item.valueMoveY;
}

void MainCharacter::MoveDown(Vector2 position, float seconds, std::function<void()> then) {
    TurnTo(*object, 0, seconds);  // reparenting has kept the angle of the last swing
    MoveLocalTo(*object, position, seconds).Ease(Ease::Linear).OnDone(this, [this, then] {
        if (then) then();
        if (!levelLadder->IsComplete()) return;
        if (die)
            levelLadder->Lose();
        else
            levelLadder->Win();
    });
}

void MainCharacter::Fall(Vector2 position) {
    MoveCameraTo(position.y, 1.15f);
    textSoundCtrl->PlayOneShot(1);
    anim->SetAnim("Fall");
    fingerObj->Hide();
    MoveDown(position, 1, [this] { Land(2, "Lose"); });
}

void MainCharacter::Complete(Vector2 position) {
    MoveCameraTo(position.y, 0.5f);
    MoveDown(position, 0.35f, [this] { Land(3, "Win"); });
}

void MainCharacter::Land(int sound, const std::string& animation) {
    textSoundCtrl->PlayOneShot(sound);
    anim->object->Hide();
    animEnd->object->Show();
    animEnd->SetAnim(animation, 0, false);
}

bool ItemDrogLadderDown::Accepts(const BaseDraggableObject& dropped) const {
    auto item = dynamic_cast<const ItemDragLadderDown*>(&dropped);
    // The cast gives null for another kind of draggable; items of floors not yet reached are
    // refused too.
    return item && item->active;
}

bool ItemDrogLadderDown::DropIn(BaseDraggableObject& dropped) {
    BaseDroppableObject::DropIn(dropped);
    // This cast is unchecked and needs an object that Accepts has let through.
    mainCharacter->AddRope(static_cast<ItemDragLadderDown&>(dropped));
    return true;
}

}  // namespace LadderDown

COMPONENT(LadderDown::MainCharacter, Component)
COMPONENT(LadderDown::ItemDrogLadderDown, BaseDroppableObject)
