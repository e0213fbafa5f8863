// Items whose reactions are step lists in data: whole puzzles without a line of code.
//
//     components:
//       - Item::ItemDrag: {idTarget: 1, dropColliders: Lock, DragDoneActions: [PlayNormalSound: click, AddPoint]}
#pragma once

#include "core/acting/action_for_step.h"
#include "core/items/item_bases.h"
#include "core/touch/interactable.h"

namespace Item {

class ItemDrag : public BaseDraggableObject {
  public:
    int idTarget = 0;
    Hint hint;
    std::vector<Ref<Collider>> dropColliders;  // its targets: on only while it is dragged
    StepList BeginDragActions, ResetDragActions, DragDoneActions;
    /// Undoes BeginDragActions when the game cancels the drag. Default: those ResetDragActions that only switch things.
    StepList CancelDragActions;

    void BeginDrag() override;
    void EndDrag() override;
    void ResetDrag() override;
    /// Called after a successful drop.
    virtual void ActionEnd();

    bool CheckMatchId(int id) const { return id == idTarget; }
    int GetId() const { return idTarget; }
    void SetIdtarget(int id) { idTarget = id; }
    void SetDisplayObject(Ref<Object> display) { displayObject = display; }
    /// Makes its current position the one that resets return to.
    void ResetOriginalPosition() { SetOriginPosition(object->Position()); }
    void SetPassHint() { hint.SetIsPassed(true); }
    Hint* GetHint() override { return hint.OrNone(); }

    FIELDS(ItemDrag, idTarget, hint, dropColliders, BeginDragActions, ResetDragActions, DragDoneActions,
           CancelDragActions)
    OPERATIONS(ItemDrag, SetIdtarget, ResetOriginalPosition, SetPassHint)

  private:
    void SwitchTargets(bool on);
};

class ItemDrop : public BaseDroppableObject {
  public:
    int id = 0;
    Hint hint;
    bool isEnableCollider = false;  // disables its collider after a matching drop
    StepList DropInActions;
    Ref<Level> level;

    void Initialize(Level& owner) override;
    void DropIn(BaseDraggableObject& dropped) override;
    void SetId(int newId) { id = newId; }
    Hint* GetHint() override { return hint.OrNone(); }

    FIELDS(ItemDrop, id, hint, isEnableCollider, DropInActions)
    OPERATIONS(ItemDrop, SetId)

  protected:
    /// Hides the item, passes the hint, and runs the item's own list and then this target's.
    void Accept(BaseDraggableObject& dropped, const std::function<void()>& actionEnd);
};

/// An ItemDrop that accepts plain draggables.
class ItemDrop_87 : public ItemDrop {
  public:
    void DropIn(BaseDraggableObject& dropped) override;
};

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
