/*
 * Lets items rearrange a scene from data: a drag switches colliders while it lasts, and a drop,
 * tap or swipe runs the shared React on its own object.
 */
#include "core/items/plain_items.h"

#include "core/audio/audio_ctrl.h"
#include "core/level/own_level.h"
#include "engine/scene/own.h"

namespace Item {

void PlainDrag::OpenTargets(bool isOpen) {
    ItemDragBase::OpenTargets(isOpen);
    if (isOpen)
        closed.Close(disableColliders);
    else
        closed.Restore();
}
void PlainDrag::ActionEnd() {
    ItemDragBase::ActionEnd();
    isComplete = true;
}

// Order decides when lists overlap: an object in both hideObjs and showObjs ends shown, and the
// item's own collider ends on if enableColliders names it.
void PlainReaction::React(Object& item) const {
    for (auto& clip : sound) AudioCtrl::Instance().PlayOneShot(clip);
    if (auto collider = isDisableCollider ? item.Get<Collider>() : nullptr) collider->Off();
    for (auto& hidden : hideObjs)
        if (hidden) hidden->Hide();
    for (auto& shown : showObjs)
        if (shown) shown->Show();
    SwitchAll(enableColliders, true);
    if (isAddPoint) OwnLevel::AddPoint(item);
}

void PlainReaction::ShowBefore() const {
    for (auto& hidden : hideObjs) SetShown(hidden, true);
    for (auto& shown : showObjs) SetShown(shown, false);
}

void PlainTap::TapOn() {
    ItemTapBase::TapOn();
    React(*object);
}

void PlainSwipe::SuccessSwipe() {
    BaseSwipeableObject::SuccessSwipe();
    // Passed before React, which may add the point.
    hint.SetIsPassed(true);
    React(*object);
}

}  // namespace Item

COMPONENT(Item::PlainDrag, Item::ItemDragBase)
COMPONENT(Item::PlainDrop, Item::ItemDropBase)
COMPONENT(Item::PlainTap, Item::ItemTapBase)
COMPONENT(Item::PlainSwipe, BaseSwipeableObject)
