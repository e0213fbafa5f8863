#include "core/items/item_bases.h"

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/level/own_level.h"
#include "core/touch/reach.h"
#include "engine/animation/tween.h"
#include "engine/scene/scene.h"

namespace Item {

static void Switch(const Ref<Collider>& collider, bool on) {
    if (collider) collider->SetEnabled(on);
}

void ItemDragBase::Initialize(Level&) { Switch(box2D, false); }
void ItemDragBase::BeginDrag() {
    BaseDraggableObject::BeginDrag();
    BringToFront();
    Switch(box2D, true);
}
void ItemDragBase::EndDrag() {
    BaseDraggableObject::EndDrag();
    Switch(box2D, false);
}
void ItemDragBase::ResetDrag() {
    BaseDraggableObject::ResetDrag();
    PutBack();
    Switch(box2D, false);
}
void ItemDragBase::ActionEnd() {
    hint.SetIsPassed(true);
    finalMessage.Toast();
    Switch(box2D, false);
    Display().Hide();
}
void ItemDragBase::Destroy() {
    DavirGameCtrl::interactUp = 0;
    Display().Destroy();
}

void LooseDrag::BeginDrag() {
    ItemDragBase::BeginDrag();
    TakeOrigin();
    pickedUpAt = originPosition;
    grip.reset();
}
void LooseDrag::SetPosition(Vector2 finger) {
    if (!grip) grip = pickedUpAt - finger;
    ItemDragBase::SetPosition(finger + *grip);
}
void LooseDrag::ResetDrag() {
    if (wasOnlyTapped)
        originPosition = pickedUpAt;
    else if (!IsCancelled())
        TakeOrigin();
    ItemDragBase::ResetDrag();
}
void LooseDrag::Update() {
    if (!IsBeingDragged && gameTime.now >= busyUntil && OwnLevel::IsInputOn(*object)) StayInReach(Display());
}

void ItemDropBase::DropIn(BaseDraggableObject& dropped) {
    auto item = dynamic_cast<ItemDragBase*>(&dropped);
    if (!item) return dropped.ResetDrag();
    itemDragBase = item;
    if (!item->CheckMatchId(id)) return item->ResetDrag();
    BaseDroppableObject::DropIn(dropped);
    isComplete = true;
    item->ActionEnd();
    hint.SetIsPassed(true);
    finalMessage.Toast();
    OnMatch(*item);
}

void ItemSwipeBase::SuccessSwipe() {
    BaseSwipeableObject::SuccessSwipe();
    if (transformVisual) {
        if (actionAfterSwipe == ActionAfterSwipe::ChangePos && posChange)
            MoveTo(*transformVisual, posChange->Position(), duration);
        if (actionAfterSwipe == ActionAfterSwipe::Hide) transformVisual->Hide();
        if (actionAfterSwipe == ActionAfterSwipe::Scale) ScaleTo(*transformVisual, scaleValue, duration);
    }
    AudioCtrl::Instance().PlayOneShot(SFXSwipe);
    SetTouchable(false);
}

}  // namespace Item

COMPONENT(Item::ItemDragBase, BaseDraggableObject)
COMPONENT(Item::LooseDrag, Item::ItemDragBase)
COMPONENT(Item::ItemDropBase, BaseDroppableObject)
COMPONENT(Item::ItemTapBase, BaseTappableObject)
COMPONENT(Item::ItemSwipeBase, BaseSwipeableObject)
