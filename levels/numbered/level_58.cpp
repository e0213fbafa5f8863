// Level/Level58
#include "core/level/staged_level.h"
#include "engine/animation/tween.h"
#include "levels/shared/slot_drop.h"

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

/// The last thing on the line can be torn off. Whatever comes next takes its place, and counts no step.
class Level58_GirlDrop : public SlotDrop {
  public:
    Level58_GirlDrop() { figureOffset = {0, -2.2f}; }
    void Tear();

    OPERATIONS(Level58_GirlDrop, Tear)

  protected:
    void Use(SlotDrag& thing) override;

  private:
    Task ReturnTo(Vector2 place);

    Ref<ArtRenderer> torn;
};

void Level58_GirlDrop::Tear() {
    for (auto& link : items)
        if (link->object->IsActive()) torn = link;
    if (torn) torn->object->Hide();
}

void Level58_GirlDrop::Use(SlotDrag& thing) {
    if (!torn) return SlotDrop::Use(thing);
    const Ref<ArtRenderer> link = std::exchange(torn, nullptr);
    ReturnTo(link->object->Position() + figureOffset);
    link->art = thing.itemSprite;
    link->object->Show();
    SlotRow::Glide(*link->object, *thing.object);
}

Task Level58_GirlDrop::ReturnTo(Vector2 place) {
    const InputLock lock = InputLock::OnScene(*object);
    co_await MoveTo(*object, place, 1);
}
COMPONENT(Level58_GirlDrop, SlotDrop)
