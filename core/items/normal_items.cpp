/*
 * Plays the drags, drops, taps and swipes of a level and tells it through events what happened. A
 * touch item's Awake sets the starting look; its success method raises an event and calls
 * ActionEnd, which passes the hint of key items alone. A bound drag opens its own area in
 * BeginDrag, while an unbound one raises the shared OnDrag, to which every enabled, unused
 * ItemDropAreaChangeObject listens. Apart from these, one component flies to the progress bar and
 * another plays voices with subtitles.
 */
#include "core/items/normal_items.h"

#include "core/audio/audio_ctrl.h"
#include "core/level/level.h"
#include "core/views/gameplay_screen.h"
#include "engine/scene/game_time.h"
#include "engine/scene/own.h"

static constexpr float tickAfter = 1;  // the eye is still on the thing itself

// Drag

void ItemDragNormal::Awake() {
    BaseDraggableObject::Awake();
    if (Target() && isActiveItemDropAfterDrag) itemDrop->SetActiveVisual(false);
}

void ItemDragNormal::BeginDrag() {
    BaseDraggableObject::BeginDrag();
    if (Target()) itemDrop->SetColliderStatus(true);
    // With isSetTargetItemDrop set but no itemDrop, neither Target() nor this event opens an area.
    if (!isSetTargetItemDrop) OnDrag(true);
    Hear(SFXBeginDrag);
    BringToFront();
}

// Handlers of DragSuccess run before this ActionEnd, and at the first success they still read
// isDragSuccessfully as false. A bound area is not closed here; its own DropIn does that.
void ItemDragNormal::EndDrag() {
    BaseDraggableObject::EndDrag();
    if (!isSetTargetItemDrop) OnDrag(false);
    if (Target() && isActiveItemDropAfterDrag) itemDrop->SetActiveVisual(true);
    DragSuccess();
    ActionEnd();
    isDragSuccessfully = true;
}

// Takes back what BeginDrag opened, so that no area stays touchable after the item has returned.
void ItemDragNormal::ResetDrag() {
    BaseDraggableObject::ResetDrag();
    if (Target()) itemDrop->SetColliderStatus(false);
    PutBack();
    OnDrag(false);
}

void ItemDragNormal::SetCollider(bool isEnabled) {
    if (auto collider = col.Of(*object)) collider->SetEnabled(isEnabled);
}

void ItemDragNormal::SetSortingLayer(int order) {
    if (auto picture = Display().Get<Renderer>()) picture->SetOrder(order);
}

bool ItemDragNormal::Opens(const BaseDroppableObject& target) const {
    return Target() ? Target() == &target : BaseDraggableObject::Opens(target);
}

// Drop

void ItemDropAreaNormal::Awake() {
    BaseDroppableObject::Awake();
    // Closed from the start: only a drag, or a call of SetColliderStatus from data, opens it.
    SetColliderStatus(false);
}
bool ItemDropAreaNormal::DropIn(BaseDraggableObject& dropped) {
    BaseDroppableObject::DropIn(dropped);
    OnDropped();
    SetColliderStatus(false);
    ActionEnd();
    return true;
}
void ItemDropAreaNormal::SetActiveVisual(bool isActive) {
    if (auto visual = Get<Renderer>()) visual->SetEnabled(isActive);
}
void ItemDropAreaNormal::SetColliderStatus(bool isEnabled) { SetTouchable(isEnabled); }

void ItemDropAreaChangeObject::Awake() {
    ItemDropAreaNormal::Awake();
    SetShown(objBefore, true);
    SetShown(objAfter, false);
}
void ItemDropAreaChangeObject::OnEnable() {
    // The event's bool goes straight to SetColliderStatus: true opens the area, false closes it.
    // OnDrag is static and outlives the level's objects, so each Add needs the Remove in
    // OnDisable.
    if (!wasUsed) ItemDragNormal::OnDrag.Add(this, &ItemDropAreaNormal::SetColliderStatus);
}
bool ItemDropAreaChangeObject::Accepts(const BaseDraggableObject& dropped) const {
    return dynamic_cast<const ItemDragNormal*>(&dropped) != nullptr;
}
bool ItemDropAreaChangeObject::DropIn(BaseDraggableObject& dropped) {
    // A bound item has had its success, in EndDrag, but changes nothing here.
    auto item = dynamic_cast<ItemDragNormal*>(&dropped);
    // Returning here leaves the area unused and still listening, so a later unbound item can
    // trigger the swap.
    if (!item || item->isSetTargetItemDrop) return false;
    ItemDropAreaNormal::DropIn(dropped);
    SetShown(objBefore, false);
    SetShown(objAfter, true);
    onDropped();
    Hear(SFXDrop);
    // The base DropIn has only switched the collider off; while still subscribed, the next unbound
    // drag would switch it on again.
    ItemDragNormal::OnDrag.Remove(this);
    if (Level3_HandleVoice) Level3_HandleVoice->PlayVoiceWithSubDes(indexVoice);
    return true;
}

void Level3_HandleVoice::PlayVoiceWithSubDes(int index) {
    // The test for less than 1 comes before the cast, which would turn a negative index into a
    // huge one. Index 2 plays voices[1] and shows sub_des_003_2; without a SoundSource the
    // subtitle still appears.
    if (index < 1 || size_t(index) > voices.size()) return;
    if (auto source = Get<SoundSource>()) {
        source->PlayAlone(voices[size_t(index) - 1]);
    }
    if (auto level = object->GetAbove<Level>()) level->ShowToastMessageById(Format("sub_des_003_{0}", index), 3);
}

// Tap

void ItemTapNormal::Awake() {
    BaseTappableObject::Awake();
    SetShown(objActive, false);
    SetShown(visualTick, false);
}

// Flip and ChangePos need itemVisual and do nothing without it. ActiveOtherObj shows objActive
// and, if isHideThisObjAfterTap is set, hides either this object or the one that carries
// itemVisual.
void ItemTapNormal::Change() {
    switch (actionAfterTap) {
        case ActionAfterTap::Flip:
            if (itemVisual) itemVisual->flipX = !itemVisual->flipX;
            break;
        case ActionAfterTap::Hide:
            object->Hide();
            break;
        case ActionAfterTap::ChangePos:
            if (itemVisual) itemVisual->object->SetLocalPosition(posChange);
            break;
        case ActionAfterTap::ActiveOtherObj:
            SetShown(objActive, true);
            if (!isHideThisObjAfterTap) break;
            if (thisObjIsItemVisual)
                object->Hide();
            else if (itemVisual)
                itemVisual->object->Hide();
            break;
        case ActionAfterTap::None:
            break;
    }
}

// Earlier sound is stopped before SFX starts. Touch goes off before the change, and isComplete is
// set last, so on the first tap handlers of actionTapOn still read it as false.
void ItemTapNormal::TapOn() {
    AudioCtrl::Instance().StopSound();
    Hear(SFX);
    SetTouchable(false);
    Change();
    actionTapOn();
    ActionEnd();
    isComplete = true;
    After(tickAfter, [this] { SetShown(visualTick, true); });
}

void ItemTapChangeObject::Awake() {
    BaseTappableObject::Awake();
    SetTouchable(true);
    SetShown(objBefore, true);
    SetShown(objAfter, false);
}
void ItemTapChangeObject::TapOn() {
    SetShown(objBefore, false);
    SetShown(objAfter, true);
    SetTouchable(false);
    // Set before OnTapped, so its handlers already find the item complete, unlike those of
    // ItemTapNormal.
    isComplete = true;
    OnTapped();
    Hear(SFXDrop);
    ActionEnd();
}

// Swipe

void ItemSwipeNormal::Awake() {
    ItemSwipeBase::Awake();
    SetShown(visualTick, false);
}
void ItemSwipeNormal::SuccessSwipe() {
    AudioCtrl::Instance().StopSound();
    ItemSwipeBase::SuccessSwipe();
    OnSwipeSuccessfully();
    ActionEnd();
    After(tickAfter, [this] { SetShown(visualTick, true); });
}

// Into the progress bar

void ItemFlyToProgressBar::Awake() {
    defaultPos = object->Position();
    defaultScale = object->LocalScale();
}
void ItemFlyToProgressBar::OnDisable() {
    // The shrinking tween must end before the scale is restored, or it would go on writing over
    // it. The next showing then starts from the same place and size.
    StopTweens(*object);
    object->SetPosition(defaultPos);
    object->SetLocalScale(defaultScale);
}

// Each frame mixes from the current place, not from the start, so the flight closes in faster than
// the curve alone suggests: with Linear and a duration of 3, the frame at 1.5 covers half of what
// is left. The target is read anew each time, so a moving bar is followed. Without a screen or bar
// the loop is skipped and the object shrinks where it is; a duration of 0 skips it too, before the
// division.
Routine ItemFlyToProgressBar::Fly() {
    constexpr float nearEnough = 0.25f;
    auto screen = GameplayScreen::Current();
    Ref<Object> target = screen ? screen->ProgressBarParent() : nullptr;
    for (float passed = 0; target && passed < movementDuration; passed += gameTime.delta) {
        float part = std::clamp(Eased(animationCurve, passed / movementDuration), 0.f, 1.f);
        object->SetPosition(Mix(object->Position(), target->Position(), part));
        if (Distance(object->Position(), target->Position()) <= nearEnough) {
            object->SetPosition(target->Position());
            break;
        }
        co_await NextFrame();
    }
    ScaleTo(*object, {0, 0}, movementDuration).Ease(Ease::OutQuart);
}

COMPONENT(ItemDropAreaNormal, BaseDroppableObject)
COMPONENT(ItemDragNormal, BaseDraggableObject)
COMPONENT(ItemDropAreaChangeObject, ItemDropAreaNormal)
COMPONENT(ItemTapNormal, BaseTappableObject)
COMPONENT(ItemTapChangeObject, BaseTappableObject)
COMPONENT(ItemSwipeNormal, Item::ItemSwipeBase)
COMPONENT(ItemFlyToProgressBar, Component)
COMPONENT(Level3_HandleVoice, Component)
