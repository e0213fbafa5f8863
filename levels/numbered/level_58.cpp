// Level/Level58
#include "core/level/staged_level.h"
#include "levels/shared/slot_drop.h"

// Runs a seven-step level that checks after each point whether a single step remains, and only
// then enables one collider, so the item behind it is held for last.
class Level_58 : public StagedLevel {
  public:
    Ref<Collider> lastItemCollider;  // off until one step is left

    Level_58() { levelLength = 7; }

    FIELDS(Level_58, lastItemCollider)
    REQUIRED(Level_58, lastItemCollider)

  protected:
    void OnPoint() override {
        if (IsOneLeft()) lastItemCollider->SetEnabled(true);
    }
};
COMPONENT(Level_58, StagedLevel)

class Level58_GirlDrop : public SlotDrop {
  public:
    Level58_GirlDrop() { figureOffset = {0, -2.2f}; }
};
COMPONENT(Level58_GirlDrop, SlotDrop)
