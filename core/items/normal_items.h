// Items of the find-object stories. They are not matched by ids: a draggable enables the areas where it may go, and an
// area accepts whatever is dropped on it. They report to their level through events.
//
//     - object: Duster
//       collider: {}
//       components: [ItemDragNormal: {itemDrop: Shelf, isKey: true, hint: hint_2}]
//     - object: Shelf
//       collider: {}
//       components: [ItemDropAreaNormal]
#pragma once

#include "core/audio/sound_source.h"
#include "core/items/item_bases.h"
#include "engine/animation/tween.h"
#include "engine/base/event.h"
#include "engine/graphics/picture.h"
#include "engine/scene/own.h"

/// Only key items have a hint, and a step to be done.
template <class Kind>
class KeyItem : public Kind {
  public:
    bool isKey = false;

    Hint* GetHint() override { return isKey ? Kind::GetHint() : nullptr; }
    bool GetPassHint() const { return !isKey || this->hint.IsPassed; }
    virtual void ActionEnd() {
        if (isKey) this->PassHint();
    }
};

class ItemDropAreaNormal : public KeyItem<BaseDroppableObject> {
  public:
    int id = 0;  // for the level
    Event<> OnDropped;

    void Awake() override;
    bool DropIn(BaseDraggableObject& dropped) override;
    void SetActiveVisual(bool isActive);
    void SetColliderStatus(bool isEnabled);

    FIELDS(ItemDropAreaNormal, id, isKey)
    OPERATIONS(ItemDropAreaNormal, SetActiveVisual, SetColliderStatus)
};

class ItemDragNormal : public KeyItem<BaseDraggableObject> {
  public:
    /// Raised, for all unbound items together, when a drag begins (true) or ends.
    static inline Event<bool> OnDrag;

    int id = 0;  // for the level
    bool isSetTargetItemDrop = true;
    Ref<ItemDropAreaNormal> itemDrop;        // the one place where it may go; without isSetTargetItemDrop it is free
    bool isActiveItemDropAfterDrag = false;  // that area is shown only after the drop
    Sound::Clip SFXBeginDrag;
    Own<Collider> col;  // what SetCollider switches
    bool isDragSuccessfully = false;
    Event<> DragSuccess;

    void Awake() override;
    void BeginDrag() override;
    void EndDrag() override;
    void ResetDrag() override;
    void SetCollider(bool isEnabled);
    void SetSortingLayer(int order);
    bool Opens(const BaseDroppableObject& target) const override;

    FIELDS(ItemDragNormal, id, itemDrop, isSetTargetItemDrop, isActiveItemDropAfterDrag, isKey, SFXBeginDrag, col)
    OPERATIONS(ItemDragNormal, SetCollider, SetSortingLayer)

  private:
    ItemDropAreaNormal* Target() const { return isSetTargetItemDrop ? itemDrop.Get() : nullptr; }
};

/// The voices of one story, each with its subtitle.
class Level3_HandleVoice : public Component {
  public:
    std::vector<Sound::Clip> voices;

    /// The index counts from 1; any other value plays nothing.
    void PlayVoiceWithSubDes(int index);

    FIELDS(Level3_HandleVoice, voices)
    OPERATIONS(Level3_HandleVoice, PlayVoiceWithSubDes)
};

/// Swaps one object for another on a drop. Open while an unbound item is dragged, until it has accepted one.
class ItemDropAreaChangeObject : public ItemDropAreaNormal {
  public:
    Ref<Object> objBefore, objAfter;
    Sound::Clip SFXDrop;
    Ref<::Level3_HandleVoice> Level3_HandleVoice;
    int indexVoice = 0;  // from 1
    Event<> onDropped;   // after the change; OnDropped comes before it

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override { ItemDragNormal::OnDrag.Remove(this); }
    bool Accepts(const BaseDraggableObject& dropped) const override;
    bool DropIn(BaseDraggableObject& dropped) override;

    FIELDS(ItemDropAreaChangeObject, objBefore, objAfter, SFXDrop, Level3_HandleVoice, indexVoice)
};

class ItemTapNormal : public KeyItem<BaseTappableObject> {
  public:
    enum class ActionAfterTap : int { Flip, Hide, ChangePos, ActiveOtherObj, None };
    int id = 0;  // for the level
    ActionAfterTap actionAfterTap = ActionAfterTap::None;
    Vector2 posChange;  // local
    Ref<Object> objActive;
    bool isHideThisObjAfterTap = false, thisObjIsItemVisual = false;
    Ref<Picture> itemVisual;
    Sound::Clip SFX;
    Sound::Clip SFXVoice;  // for the level
    Ref<Object> visualTick;
    Event<> actionTapOn;

    void Awake() override;
    void TapOn() override;

    FIELDS(ItemTapNormal, id, actionAfterTap, posChange, objActive, isHideThisObjAfterTap, thisObjIsItemVisual,
           itemVisual, SFX, SFXVoice, isKey, visualTick)

  private:
    void Change();
};

class ItemTapChangeObject : public KeyItem<BaseTappableObject> {
  public:
    Ref<Object> objBefore, objAfter;
    Sound::Clip SFXDrop;
    Sound::Clip SFXVoice;  // for the level
    Event<> OnTapped;

    void Awake() override;
    void TapOn() override;

    FIELDS(ItemTapChangeObject, objBefore, objAfter, SFXDrop, SFXVoice, isKey)
};

class ItemSwipeNormal : public KeyItem<Item::ItemSwipeBase> {
  public:
    int id = 0;            // for the level
    Sound::Clip SFXVoice;  // for the level
    Ref<Object> visualTick;
    Event<> OnSwipeSuccessfully;

    void Awake() override;
    void SuccessSwipe() override;

    FIELDS(ItemSwipeNormal, id, SFXVoice, isKey, visualTick)
};

/// Flies into the progress bar when it is shown, and shrinks away there.
class ItemFlyToProgressBar : public Component {
  public:
    float movementDuration = 3;
    Ease animationCurve = Ease::Linear;  // its easing

    void Awake() override;
    void OnEnable() override { Fly(); }
    void OnDisable() override;

    FIELDS(ItemFlyToProgressBar, movementDuration, animationCurve)

  private:
    Routine Fly();

    Vector2 defaultPos, defaultScale;
};
