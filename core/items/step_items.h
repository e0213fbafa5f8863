// Items whose reactions are step lists in data: whole puzzles without a line of code.
//
//     components:
//       - Item::ItemDrag: {idTarget: 1, dropColliders: Lock, DragDoneActions: [PlayNormalSound: click, AddPoint]}
#pragma once

#include "core/acting/action_for_step.h"
#include "core/items/item_bases.h"
#include "core/touch/interactable.h"

namespace Item {

class ItemDrag : public NumberedDrag {
  public:
    std::vector<Ref<Collider>> dropColliders;  // its targets: on only while it is dragged
    StepList BeginDragActions, ResetDragActions, DragDoneActions;
    /// Undoes BeginDragActions when the game cancels the drag. Default: those ResetDragActions that only switch things.
    StepList CancelDragActions;

    void BeginDrag() override;
    void OnCameBack() override;
    void OnCancelled() override;
    void ActionEnd() override;

    void SetDisplayObject(Ref<Object> display) { displayObject = display; }
    /// Makes its current position the one that resets return to.
    void ResetOriginalPosition() { SetOriginPosition(object->Position()); }
    void SetPassHint() { hint.SetIsPassed(true); }
    /// For a thing that was put in the wrong place, and has to be used once more.
    void ReopenHint() { hint.SetIsPassed(false); }

    FIELDS(ItemDrag, dropColliders, BeginDragActions, ResetDragActions, DragDoneActions, CancelDragActions)
    OPERATIONS(ItemDrag, ResetOriginalPosition, SetPassHint, ReopenHint)

  protected:
    void OpenTargets(bool isOpen) override;
};

class ItemDrop : public NumberedDrop {
  public:
    bool isEnableCollider = false;  // against its name, closes its collider after a matching drop
    StepList DropInActions;
    Ref<Level> level;

    void Initialize(Level& owner) override;

    FIELDS(ItemDrop, isEnableCollider, DropInActions)

  protected:
    void Take(NumberedDrag& thing) override;
    void OnMatch(NumberedDrag& thing) override;
};

/// The same; some scenes call it so.
class ItemDrop_87 : public ItemDrop {};

class ItemTap : public BaseTappableObject {
  public:
    Hint hint;
    bool disableColliderItself = false;
    StepList startActions, TapOnActions;

    /// Called when the level begins.
    void Begin();
    void TapOn() override;
    Hint* GetHint() override { return hint.OrNone(); }

    FIELDS(ItemTap, hint, disableColliderItself, startActions, TapOnActions)
    OPERATIONS(ItemTap, Begin)
};

class ItemSwipe : public BaseSwipeableObject {
  public:
    Hint hint;
    StepList SwipeSuccessActions;

    void SuccessSwipe() override;
    Hint* GetHint() override { return hint.OrNone(); }

    FIELDS(ItemSwipe, hint, SwipeSuccessActions)
};

}  // namespace Item
