/*
 * Fills the gaps in its SlotRow's setup, then puts each used item into the next slot, with a
 * departure before the wait and an arrival after it.
 */
#include "levels/shared/slot_drop.h"

#include "engine/scene/own.h"

void SlotDrop::Initialize(Level& owner) {
    ItemDrop::Initialize(owner);
    row = &GetOrAdd<SlotRow>(*object);
    if (row->slots.empty()) row->slots = items;
    if (!row->figure) row->figure = Figure();
    if (row->offset == Vector2()) row->offset = figureOffset;
}

void SlotDrop::Use(SlotDrag& thing) {
    thing.ActionEnd();
    // Looked up before AddItem starts, since filling the row changes which slot is next.
    ArtRenderer* slot = row->NextSlot();
    AddItem(thing.itemSprite);
    if (slot) SlotRow::Glide(*slot->object, *thing.object);
}

Task SlotDrop::AddItem(std::shared_ptr<Art> itemSprite) {
    if (row->IsFull()) co_return;
    OnDeparture();
    co_await row->AddItem(std::move(itemSprite));
    // Asked again after the wait, so the item just added counts.
    OnArrival(row->IsFull());
}

COMPONENT(SlotDrag, Item::ItemDrag)
COMPONENT(Level56_Drag, SlotDrag)
COMPONENT(Level60_Drag, SlotDrag)
COMPONENT(SlotDrop, Item::ItemDrop)
