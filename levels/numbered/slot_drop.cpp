/*
 * Puts the art of a dropped item into a SlotRow on the same object, set up from this drop's own
 * slots and figure.
 */
#include "levels/numbered/slot_drop.h"

#include "engine/scene/own.h"

void SlotDrop::Initialize(Level& owner) {
    ItemDrop::Initialize(owner);
    row = &GetOrAdd<SlotRow>(*object);
    row->slots = items;
    row->figure = Figure();
    row->offset = figureOffset;
}

void SlotDrop::Use(SlotDrag& thing) {
    thing.ActionEnd();
    // Fetched before AddItem, which can change which slot is next.
    ArtRenderer* slot = row->NextSlot();
    AddItem(thing.itemSprite);
    if (slot) SlotRow::Glide(*slot->object, *thing.object);
}

Task SlotDrop::AddItem(std::shared_ptr<Art> itemSprite) {
    if (row->IsFull()) co_return;
    OnDeparture();
    co_await row->AddItem(std::move(itemSprite));
    OnArrival(row->IsFull());
}

COMPONENT(SlotDrag, Item::ItemDrag)
COMPONENT(Level56_Drag, SlotDrag)
COMPONENT(Level60_Drag, SlotDrag)
COMPONENT(SlotDrop, Item::ItemDrop)
