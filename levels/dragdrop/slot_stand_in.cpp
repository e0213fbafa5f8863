// A target in the scene that passes a dropped thing on to its slot in the ItemBar, so that the player may also give it
// straight to whoever wants it. Open its collider only for those things, with their `box2D`.
#include "core/items/item_bases.h"
#include "core/views/gameplay_screen.h"

namespace DragDrop {

/// The empty slot that takes this thing, or nullptr.
static Item::ItemDropBase* SlotFor(const BaseDraggableObject& dropped) {
    auto number = Item::NumberOf(dropped);
    auto screen = GameplayScreen::Current();
    if (!number || !screen) return nullptr;
    for (auto slot : screen->object->GetAllBelow<Item::ItemDropBase>(false))
        if (slot->CheckPass(*number)) return slot;
    return nullptr;
}

class SlotStandIn : public BaseDroppableObject {
  public:
    bool Accepts(const BaseDraggableObject& dropped) const override { return SlotFor(dropped) != nullptr; }
    bool DropIn(BaseDraggableObject& dropped) override { return SlotFor(dropped)->DropIn(dropped); }
};

}  // namespace DragDrop

COMPONENT(DragDrop::SlotStandIn, BaseDroppableObject)
