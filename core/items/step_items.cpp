#include "core/items/step_items.h"

#include "core/level/level.h"
#include "engine/scene/own.h"

namespace Item {

using ActionForStepManager::DoAll;

// Drag

void ItemDrag::SwitchTargets(bool on) { SwitchAll(dropColliders, on); }

void ItemDrag::BeginDrag() {
    BaseDraggableObject::BeginDrag();
    SwitchTargets(true);
    BringToFront();
    DoAll(*this, BeginDragActions);
}
void ItemDrag::EndDrag() {
    BaseDraggableObject::EndDrag();
    SwitchTargets(false);
}
void ItemDrag::ResetDrag() {
    BaseDraggableObject::ResetDrag();
    SwitchTargets(false);
    PutBack();
    if (!IsCancelled()) {
        DoAll(*this, ResetDragActions);
    } else if (!CancelDragActions.empty()) {
        DoAll(*this, CancelDragActions);
    } else if (!BeginDragActions.empty()) {
        for (auto& step : ResetDragActions)
            if (step.OnlySwitches()) step.Do();
    }
}
void ItemDrag::ActionEnd() {
    hint.SetIsPassed(true);
    DoAll(*this, DragDoneActions);
}

// Drop

void ItemDrop::Initialize(Level& owner) { level = &owner; }

void ItemDrop::Accept(BaseDraggableObject& dropped, const std::function<void()>& actionEnd) {
    BaseDroppableObject::DropIn(dropped);
    hint.SetIsPassed(true);
    actionEnd();
    if (isEnableCollider) SetTouchable(false);
    DoAll(*this, DropInActions);
}

void ItemDrop::DropIn(BaseDraggableObject& dropped) {
    auto item = dynamic_cast<ItemDrag*>(&dropped);
    if (!item || !item->CheckMatchId(id)) return dropped.ResetDrag();
    Accept(dropped, [&] { item->ActionEnd(); });
}

void ItemDrop_87::DropIn(BaseDraggableObject& dropped) {
    auto item = dynamic_cast<ItemDragBase*>(&dropped);
    if (!item || !item->CheckMatchId(id)) return dropped.ResetDrag();
    Accept(dropped, [&] { item->ActionEnd(); });
}

// Tap and swipe

void ItemTap::Begin() { DoAll(*this, startActions); }
void ItemTap::TapOn() {
    hint.SetIsPassed(true);
    if (disableColliderItself) SetTouchable(false);
    DoAll(*this, TapOnActions);
}

void ItemSwipe::SuccessSwipe() {
    BaseSwipeableObject::SuccessSwipe();
    hint.SetIsPassed(true);
    DoAll(*this, SwipeSuccessActions);
}

}  // namespace Item

COMPONENT(Item::ItemDrag, BaseDraggableObject)
COMPONENT(Item::ItemDrop, BaseDroppableObject)
COMPONENT(Item::ItemDrop_87, Item::ItemDrop)
COMPONENT(Item::ItemTap, BaseTappableObject)
COMPONENT(Item::ItemSwipe, BaseSwipeableObject)
