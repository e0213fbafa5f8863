#include "levels/numbered/slot_drop.h"

#include "engine/scene/own.h"

void SlotDrop::Initialize(Level& owner) {
    ItemDrop::Initialize(owner);
    row = &GetOrAdd<SlotRow>(*object);
    row->slots = items;
    row->figure = Figure();
    row->offset = figureOffset;
}

void SlotDrop::DropIn(BaseDraggableObject& dragged) {
    auto item = dynamic_cast<SlotDrag*>(&dragged);
    if (!item || !item->CheckMatchId(id)) return dragged.ResetDrag();
    ItemDrop::DropIn(dragged);
    item->ActionEnd();
    ArtRenderer* slot = row->NextSlot();
    AddItem(item->itemSprite);
    if (slot) SlotRow::Glide(*slot->object, *item->object);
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
