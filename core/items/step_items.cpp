/*
 * Runs the action lists that a level's data gives its drags, drops, taps and swipes. Each override
 * calls its base where there is something to keep, passes the hint if that is its job, and then
 * starts its list. Validate checks the data for drags that no target would take.
 */
#include "core/items/step_items.h"

#include <algorithm>

#include "core/level/level.h"
#include "engine/scene/own.h"

namespace Item {

using ActionForStepManager::DoAll;

// Drag

void ItemDrag::Validate(const Data& fields) const {
    // A level's own classes may use the number in other ways. No id is negative.
    auto isOwn = [](const Component& item) { return !ClassDescription::Of(item)->name.starts_with("Item::"); };
    if (isOwn(*this) || !fields.Has("idTarget") || idTarget < 0) return;
    // With idTarget 3 and targets 1 and 2, the problem is reported, unless one of them is of a
    // level's own class.
    auto mayTake = [&](auto target) { return target->id == idTarget || isOwn(*target); };
    if (std::ranges::none_of(object->Root().GetAllBelow<NumberedDrop>(), mayTake))
        Reader::Problem(fields["idTarget"], "no target has this id; a thing that fits nowhere needs no idTarget");
}

void ItemDrag::BeginDrag() {
    NumberedDrag::BeginDrag();
    DoAll(*this, BeginDragActions);
}
void ItemDrag::OnCameBack() { DoAll(*this, ResetDragActions); }
void ItemDrag::OnCancelled() {
    // Without a list for cancelling, the reset list is handed to Skip rather than DoAll.
    if (CancelDragActions.empty()) return ActionForStepManager::Skip(*this, ResetDragActions);
    DoAll(*this, CancelDragActions);
}
void ItemDrag::ActionEnd() {
    NumberedDrag::ActionEnd();
    DoAll(*this, DragDoneActions);
}

// Drop

void ItemDrop::Initialize(Level& owner) { level = &owner; }

bool ItemDrop::Take(NumberedDrag& thing) {
    hint.SetIsPassed(true);  // before the thing's own list, which may count the step
    return NumberedDrop::Take(thing);
}
void ItemDrop::OnMatch(NumberedDrag&) {
    if (isEnableCollider) SetTouchable(false);
    DoAll(*this, DropInActions);
}

// Tap and swipe

void ItemTap::Begin() { DoAll(*this, startActions); }
void ItemTap::TapOn() {
    hint.SetIsPassed(true);
    // Switched off before the list starts, so a step in it can make the item touchable again.
    if (disableColliderItself) SetTouchable(false);
    DoAll(*this, TapOnActions);
}

void ItemSwipe::SuccessSwipe() {
    BaseSwipeableObject::SuccessSwipe();
    hint.SetIsPassed(true);
    DoAll(*this, SwipeSuccessActions);
}

}  // namespace Item

COMPONENT(Item::ItemDrag, Item::NumberedDrag)
COMPONENT(Item::ItemDrop, Item::NumberedDrop)
COMPONENT(Item::ItemDrop_87, Item::ItemDrop)
COMPONENT(Item::ItemTap, BaseTappableObject)
COMPONENT(Item::ItemSwipe, BaseSwipeableObject)
