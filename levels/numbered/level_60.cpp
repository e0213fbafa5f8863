// Level/Level60
#include "core/level/staged_level.h"
#include "engine/animation/tween.h"
#include "levels/shared/slot_drop.h"

class Level_60 : public StagedLevel {};
COMPONENT(Level_60, StagedLevel)

class Level60_GirlDrop : public SlotDrop {
  public:
    Ref<AnimHander> girlAnim;

    Level60_GirlDrop() { figureOffset = {0, 1}; }

    FIELDS(Level60_GirlDrop, girlAnim)
    REQUIRED(Level60_GirlDrop, girlAnim)

  protected:
    void OnDeparture() override {
        girlAnim->SetAnim("di_bo", 0);
        girlAnim->SetSpeed(0.5f);
    }
    void OnArrival(bool isLastSlot) override {
        if (isLastSlot)
            StepAshore();
        else
            Stand();
    }

  private:
    void Stand() {
        girlAnim->SetAnim("idle", 0.2f);
        girlAnim->SetSpeed(1);
    }
    Task StepAshore() {
        co_await MoveTo(*object, object->Position() + Vector2{0.5f, 0.2f}, 1);
        Stand();
        girlAnim->SetActiveSlot("face_sad", false);
    }
};
COMPONENT(Level60_GirlDrop, SlotDrop)
