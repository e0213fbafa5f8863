// Plain items, for levels whose reactions are written in code: something to drag, its target, something to tap or
// swipe. A target takes the item whose idTarget is its own id.
#pragma once

#include <optional>

#include "core/touch/interactable.h"
#include "engine/platform/sound.h"

namespace Item {

class ItemDragBase : public BaseDraggableObject {
  public:
    int idTarget = 0;
    Hint hint;
    FinalMessage finalMessage;  // shown when it is used
    Ref<Collider> box2D;        // on only while it is dragged

    void Initialize(Level& level) override;
    void BeginDrag() override;
    void EndDrag() override;
    void ResetDrag() override;
    /// Called after a successful drop.
    virtual void ActionEnd();

    bool CheckMatchId(int id) const { return id == idTarget; }
    int GetId() const { return idTarget; }
    void SetIdtarget(int id) { idTarget = id; }
    Hint* GetHint() override { return hint.OrNone(); }
    void Destroy();

    FIELDS(ItemDragBase, idTarget, hint, finalMessage, box2D)
    OPERATIONS(ItemDragBase, SetIdtarget)
};

/// Hangs from the finger where it was touched, and stays wherever it is let go, but never out of reach. After a tap, or
/// when the game cancels the drag, it goes back.
class LooseDrag : public ItemDragBase {
  public:
    void BeginDrag() override;
    void SetPosition(Vector2 finger) override;
    void ResetDrag() override;
    void Update() override;

  private:
    Vector2 pickedUpAt;
    std::optional<Vector2> grip;  // from the finger to its own place
};

class ItemDropBase : public BaseDroppableObject {
  public:
    int id = 0;
    Hint hint;
    FinalMessage finalMessage;
    Ref<ItemDragBase> itemDragBase;  // dropped here last

    void DropIn(BaseDraggableObject& dropped) override;
    /// For the targets that take one thing only.
    virtual bool CheckPass(int passed) const { return passed == id && !isComplete; }
    int GetId() const { return id; }
    Hint* GetHint() override { return hint.OrNone(); }

    FIELDS(ItemDropBase, id, hint, finalMessage)

  protected:
    /// Called when a matching item was dropped.
    virtual void OnMatch(ItemDragBase& /*item*/) {}
};

class ItemTapBase : public BaseTappableObject {
  public:
    Hint hint;

    void TapOn() override { hint.SetIsPassed(true); }
    Hint* GetHint() override { return hint.OrNone(); }

    FIELDS(ItemTapBase, hint)
};

enum class ActionAfterSwipe : int { ChangePos, Hide, Scale };

class ItemSwipeBase : public BaseSwipeableObject {
  public:
    Ref<Object> transformVisual;
    ActionAfterSwipe actionAfterSwipe = ActionAfterSwipe::ChangePos;
    Ref<Object> posChange;  // its destination
    Vector2 scaleValue;
    float duration = 0;
    Sound::Clip SFXSwipe;

    void SuccessSwipe() override;

    FIELDS(ItemSwipeBase, transformVisual, actionAfterSwipe, posChange, scaleValue, duration, SFXSwipe)
};

}  // namespace Item
