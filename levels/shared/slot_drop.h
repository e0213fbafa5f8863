// Whatever fits the drop fills the next slot of a SlotRow, and the hero moves there.
#pragma once

#include "core/characters/anim_hander.h"
#include "core/items/slot_row.h"
#include "core/items/step_items.h"

/// Its DragDoneActions start twice, so they must be safe to repeat.
class SlotDrag : public Item::ItemDrag {
  public:
    std::shared_ptr<Art> itemSprite;  // fills the slot

    /// Makes its current position the one that resets return to.
    void ResetPos() { ResetOriginalPosition(); }

    FIELDS(SlotDrag, itemSprite)
    OPERATIONS(SlotDrag, ResetPos)
};

class Level56_Drag : public SlotDrag {};
class Level60_Drag : public SlotDrag {};

/// Drives the SlotRow on the same object. What the scene writes there holds; the rest comes from here.
class SlotDrop : public Item::DropOf<SlotDrag, Item::ItemDrop> {
  public:
    std::vector<Ref<ArtRenderer>> items;  // the slots, in filling order

    void Initialize(Level& owner) override;
    /// Does nothing when all slots are filled.
    Task AddItem(std::shared_ptr<Art> itemSprite);

    FIELDS(SlotDrop, items)

  protected:
    void Use(SlotDrag& thing) override;

    Vector2 figureOffset;  // from a slot to where the figure stops

    /// The object that moves from slot to slot.
    virtual Ref<Object> Figure() const { return object; }
    virtual void OnDeparture() {}
    virtual void OnArrival(bool /*isLastSlot*/) {}

  private:
    Ref<SlotRow> row;
};
