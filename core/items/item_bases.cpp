/*
 * Matches dragged things to targets by number and carries out what follows a match. A drag opens
 * its target colliders when it begins and closes them when it ends; DropIn checks the number, then
 * Take ends the use of the thing and calls OnMatch last. The plain items build on this:
 * ItemDragBase vanishes when used, LooseDrag can stay where it was let go, and ItemSwipeBase plays
 * one reaction to a swipe.
 */
#include "core/items/item_bases.h"

#include "core/audio/audio_ctrl.h"
#include "core/level/own_level.h"
#include "core/touch/reach.h"
#include "engine/animation/tween.h"
#include "engine/scene/own.h"
#include "engine/scene/scene.h"

namespace Item {

void NumberedDrag::BeginDrag() {
    BaseDraggableObject::BeginDrag();
    BringToFront();
    OpenTargets(true);
    OnHeld(true);
}
void NumberedDrag::EndDrag() {
    BaseDraggableObject::EndDrag();
    OpenTargets(false);
}
void NumberedDrag::ResetDrag() {
    // Read before the base call, which may end the drag and so change the answer.
    const bool wasInHand = IsBeingDragged();
    BaseDraggableObject::ResetDrag();
    PutBack();
    if (wasInHand) OpenTargets(false);  // given back later, it must not close what is open for another thing
    OnHeld(false);
}

void NumberedDrag::OpenTargets(bool isOpen) { SwitchAll(Targets(), isOpen); }
// Unset references do not count: a list holding only those means it has no place.
bool NumberedDrag::HasPlace() const {
    return std::ranges::any_of(Targets(), [](auto& place) { return bool(place); });
}
// Colliders named by Targets decide alone. Only when none of them is set does the base rule apply.
bool NumberedDrag::Opens(const BaseDroppableObject& target) const {
    bool isSaid = false;
    for (auto& collider : Targets()) {
        if (collider && collider == target.Get<Collider>()) return true;
        isSaid |= bool(collider);
    }
    return !isSaid && BaseDraggableObject::Opens(target);
}

std::optional<int> NumberOf(const BaseDraggableObject& thing) {
    auto numbered = dynamic_cast<const NumberedDrag*>(&thing);
    // An empty result equals no id, so a thing without a number fits no numbered target, not even
    // one with id 0.
    return numbered ? std::optional(numbered->idTarget) : std::nullopt;
}

bool NumberedDrop::DropIn(BaseDraggableObject& dropped) {
    // Set even when the thing is then refused, and null for one that is not a NumberedDrag.
    itemDragBase = dynamic_cast<NumberedDrag*>(&dropped);
    return itemDragBase && Accepts(dropped) && Take(*itemDragBase);
}
bool NumberedDrop::Take(NumberedDrag& thing) {
    BaseDroppableObject::DropIn(thing);
    thing.ActionEnd();
    hint.SetIsPassed(true);
    finalMessage.Toast();
    OnMatch(thing);
    return true;
}

// Plain items

void ItemDragBase::Initialize(Level&) { Switch(box2D, false); }
void ItemDragBase::ActionEnd() {
    NumberedDrag::ActionEnd();
    finalMessage.Toast();
    Switch(box2D, false);
    Display().Hide();
}
void ItemDragBase::Destroy() { Display().Destroy(); }

void LooseDrag::BeginDrag() {
    ItemDragBase::BeginDrag();
    TakeOrigin();
    pulledTo = Origin();
    grip.reset();
}
void LooseDrag::SetPosition(Vector2 finger) {
    // Taken at the first move of a drag. With the origin at (5, 2) and the finger at (4, 2) the
    // grip is (1, 0), so a finger at (6, 3) pulls the thing to (7, 3) and it does not jump under
    // the finger.
    if (!grip) grip = Origin() - finger;
    pulledTo = finger + *grip;
    ItemDragBase::SetPosition(pulledTo);
}
bool LooseDrag::OnLetGo() {
    constexpr float longestTap = 0.3f;
    // A pull of more than 0.3 makes this place the new origin; a shorter one counts as a tap and
    // keeps the old origin.
    if (Distance(pulledTo, Origin()) > longestTap) TakeOrigin();
    return false;
}
void LooseDrag::Update() {
    if (!IsBeingDragged() && !locks.Hold() && OwnLevel::IsInputOn(*object)) StayInReach(Display());
}

bool ItemDropBase::Take(NumberedDrag& thing) {
    // Set before the base call, so that OnMatch already finds the target complete.
    isComplete = true;
    return NumberedDrop::Take(thing);
}

void ItemSwipeBase::SuccessSwipe() {
    BaseSwipeableObject::SuccessSwipe();
    hint.SetIsPassed(true);
    if (transformVisual) {
        // ChangePos without a posChange leaves the visual where it is.
        if (actionAfterSwipe == ActionAfterSwipe::ChangePos && posChange)
            MoveTo(*transformVisual, posChange->Position(), duration);
        if (actionAfterSwipe == ActionAfterSwipe::Hide) transformVisual->Hide();
        if (actionAfterSwipe == ActionAfterSwipe::Scale) ScaleTo(*transformVisual, scaleValue, duration);
    }
    AudioCtrl::Instance().PlayOneShot(SFXSwipe);
    SetTouchable(false);
}

}  // namespace Item

COMPONENT(Item::NumberedDrag, BaseDraggableObject)
COMPONENT(Item::NumberedDrop, BaseDroppableObject)
COMPONENT(Item::ItemDragBase, Item::NumberedDrag)
COMPONENT(Item::LooseDrag, Item::ItemDragBase)
COMPONENT(Item::ItemDropBase, Item::NumberedDrop)
COMPONENT(Item::ItemTapBase, BaseTappableObject)
COMPONENT(Item::ItemSwipeBase, BaseSwipeableObject)
