// Level/Level58
#include "core/level/staged_level.h"
#include "engine/animation/tween.h"
#include "levels/shared/slot_drop.h"

class Level_58 : public StagedLevel {
  public:
    Ref<Collider> lastItemCollider;  // off until one step is left

    Level_58() { levelLength = 7; }
    void Uncount() { TriggerUpdateProgress(--currentPoint, levelLength); }

    FIELDS(Level_58, lastItemCollider)
    REQUIRED(Level_58, lastItemCollider)

  protected:
    void OnPoint() override {
        if (IsOneLeft()) lastItemCollider->SetEnabled(true);
    }
};
COMPONENT(Level_58, StagedLevel)

/// The last thing on the line can be torn off, and its step with it.
class Level58_GirlDrop : public SlotDrop {
  public:
    Level58_GirlDrop() { figureOffset = {0, -2.2f}; }
    void Tear() {
        Get<SlotRow>()->EmptyLast();
        level->Uncount();
        MoveTo(*object, before, 1);
    }

    OPERATIONS(Level58_GirlDrop, Tear)

  protected:
    void Use(SlotDrag& thing) override {
        before = object->Position();
        SlotDrop::Use(thing);
    }

  private:
    LevelOf<Level_58> level{this};
    Vector2 before;  // where she hung one thing ago
};
COMPONENT(Level58_GirlDrop, SlotDrop)
