// The figure at the end of the rope, and the drop target that she carries.
#pragma once

#include "core/characters/anim_hander.h"
#include "levels/narrative/ladder_down/floor.h"

namespace LadderDown {

class MainCharacter : public Component {
  public:
    Ref<AnimHander> anim, animEnd;  // hanging, landed
    Ref<Object> posCamStart;
    Ref<TextSoundCtrl> textSoundCtrl;
    Ref<Object> fingerObj;  // the hand in front of the rope
    float timeHelpMe = 8;   // mean pause between cries for help

    bool die = true;  // silent; in a completed level: she falls

    void Initialize(LevelLadderDown& level);
    void Update() override;

    void SetCam();
    /// Moves the camera by what the pieces since the last call add up to.
    void FollowCam();
    void AddRope(ItemDragLadderDown& item);
    /// To a local position. The first move that ends in a completed level starts its ending.
    void MoveDown(Vector2 position, float seconds, std::function<void()> then = {});
    void Fall(Vector2 position);
    void Complete(Vector2 position);
    void SetPos(float y) { object->SetLocalPosition({object->LocalPosition().x, y}); }

    void AnimWinIdle() { animEnd->SetAnim("Win_Idle"); }
    void PlaySoundScream() { textSoundCtrl->PlayBubbles(1, true); }
    /// Shows a bubble, and puts the next cry for help off by so many seconds.
    void PlaySoundCharacter(float seconds, int index);
    void SetTimeStartSound() { curTimeHelpMe = 0.25f; }

    FIELDS(MainCharacter, anim, animEnd, posCamStart, textSoundCtrl, fingerObj, timeHelpMe)
    REQUIRED(MainCharacter, anim, animEnd, posCamStart, textSoundCtrl, fingerObj)
    OPERATIONS(MainCharacter, PlaySoundCharacter)

  private:
    void Land(int sound, const std::string& animation);

    Ref<LevelLadderDown> levelLadder;
    float camHeight = 0;   // at the current floor
    float curMoveCam = 0;  // how far the camera has yet to follow
    float curTimeHelpMe = 0;
};

class ItemDrogLadderDown : public BaseDroppableObject {
  public:
    void Initialize(MainCharacter& character) { mainCharacter = &character; }
    using BaseDroppableObject::Initialize;
    bool Accepts(const BaseDraggableObject& dropped) const override;
    bool DropIn(BaseDraggableObject& dropped) override;

  private:
    Ref<MainCharacter> mainCharacter;
};

}  // namespace LadderDown
