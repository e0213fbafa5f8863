// Items whose reactions are step lists in data: whole puzzles without a line of code.
//
//     components:
//       - Item::ItemDrag: {idTarget: 1, dropColliders: Lock, DragDoneActions: [PlayNormalSound: click, AddPoint]}
#pragma once

#include "core/acting/action_for_step.h"
#include "core/items/item_bases.h"
#include "core/touch/interactable.h"
#include "engine/animation/tween.h"

namespace Item {

class ItemDrag : public NumberedDrag {
  public:
    std::vector<Ref<Collider>> dropColliders;  // its targets: on only while it is dragged
    StepList BeginDragActions, ResetDragActions, DragDoneActions;
    /// When the game cancels the drag. Default: ResetDragActions, at once and without a sound or a word.
    StepList CancelDragActions;

    void BeginDrag() override;
    void OnCameBack() override;
    void OnCancelled() override;
    void ActionEnd() override;

    /// Only as its lists say.
    bool Opens(const BaseDroppableObject& target) const override {
        return !(dropColliders.empty() && BeginDragActions.empty()) && NumberedDrag::Opens(target);
    }
    void Validate(const Data& fields) const;
    void SetDisplayObject(Ref<Object> display) { displayObject = display; }
    /// Makes its current position the one that resets return to, unless it is only in the hand or on its way there.
    void ResetOriginalPosition() {
        if (!IsBeingDragged() && !IsTravelling(Display())) SetOriginPosition(object->Position());
    }
    void SetPassHint() { PassHint(); }

    FIELDS(ItemDrag, dropColliders, BeginDragActions, ResetDragActions, DragDoneActions, CancelDragActions)
    OPERATIONS(ItemDrag, ResetOriginalPosition, SetPassHint)

  protected:
    std::vector<Ref<Collider>> Targets() const override { return dropColliders; }
};

class ItemDrop : public NumberedDrop {
  public:
    bool isEnableCollider = false;  // against its name, closes its collider after a matching drop
    StepList DropInActions;
    Ref<Level> level;

    void Initialize(Level& owner) override;

    FIELDS(ItemDrop, isEnableCollider, DropInActions)

  protected:
    bool Take(NumberedDrag& thing) override;
    void OnMatch(NumberedDrag& thing) override;
};

/// The same; some scenes call it so.
class ItemDrop_87 : public ItemDrop {};

class ItemTap : public BaseTappableObject {
  public:
    bool disableColliderItself = false;
    StepList startActions, TapOnActions;

    void Begin() override;
    void TapOn() override;

    FIELDS(ItemTap, hint, disableColliderItself, startActions, TapOnActions)
    OPERATIONS(ItemTap, Begin, TapOn)
};

class ItemSwipe : public BaseSwipeableObject {
  public:
    StepList SwipeSuccessActions;

    void SuccessSwipe() override;

    FIELDS(ItemSwipe, hint, SwipeSuccessActions)
};

}  // namespace Item
