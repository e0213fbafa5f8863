// What is dragged, and where it fits: a target takes the things whose idTarget is its id, of whatever class, from the
// hand or from the item bar. And the plain items, for levels whose reactions are written in code:
//
//     class Bath : public Item::ItemDropBase {
//       public:
//         bool Accepts(const BaseDraggableObject& thing) const override {
//             return isFull && ItemDropBase::Accepts(thing);  // what does not fit goes back by itself
//         }
//
//       protected:
//         void OnMatch(Item::NumberedDrag&) override { Splash(); }
//     };
#pragma once

#include <optional>

#include "core/touch/interactable.h"
#include "engine/platform/sound.h"

namespace Item {

class NumberedDrag : public BaseDraggableObject {
  public:
    int idTarget = 0;

    void BeginDrag() override;
    void EndDrag() override;
    void ResetDrag() override;
    /// Called by the target that has taken it.
    virtual void ActionEnd() { hint.SetIsPassed(true); }

    bool Opens(const BaseDroppableObject& target) const override;
    bool CheckMatchId(int id) const { return id == idTarget; }
    int GetId() const { return idTarget; }
    void SetIdtarget(int id) { idTarget = id; }

    FIELDS(NumberedDrag, idTarget)
    OPERATIONS(NumberedDrag, SetIdtarget)

  protected:
    /// The targets that are open only while it is dragged.
    virtual std::vector<Ref<Collider>> Targets() const { return {}; }
    bool HasPlace() const override;
    /// Switches these, and what else is open only then.
    virtual void OpenTargets(bool isOpen);
    /// It has left its place, or is back there: switches what is seen only then, such as a slot of its wearer.
    virtual void OnHeld(bool /*isHeld*/) {}
};

/// The idTarget of a thing; nothing for those that are not matched by number.
std::optional<int> NumberOf(const BaseDraggableObject& thing);

class NumberedDrop : public BaseDroppableObject {
  public:
    int id = 0;
    FinalMessage finalMessage;       // shown when it has taken a thing
    Ref<NumberedDrag> itemDragBase;  // dropped here last

    bool Accepts(const BaseDraggableObject& thing) const override {
        return takes ? takes == thing.object : NumberOf(thing) == id;
    }
    bool DropIn(BaseDraggableObject& dropped) final;
    int GetId() const { return id; }
    void SetId(int newId) { id = newId; }

    FIELDS(NumberedDrop, id, finalMessage)
    OPERATIONS(NumberedDrop, SetId)

  protected:
    /// Hides the thing and passes both hints. An override does something else with a thing that fits.
    virtual bool Take(NumberedDrag& thing);
    /// Called when it has taken a thing.
    virtual void OnMatch(NumberedDrag& /*thing*/) {}
};

// Plain items

class ItemDragBase : public NumberedDrag {
  public:
    FinalMessage finalMessage;  // shown when it is used
    Ref<Collider> box2D;        // on only while it is dragged

    void Initialize(Level& level) override;
    void ActionEnd() override;
    void Destroy();

    FIELDS(ItemDragBase, finalMessage, box2D)

  protected:
    std::vector<Ref<Collider>> Targets() const override { return {box2D}; }
};

/// Hangs from the finger where it was touched, and stays wherever it is let go, but never out of reach. After a tap, or
/// when the game cancels the drag, it goes back.
class LooseDrag : public ItemDragBase {
  public:
    void BeginDrag() override;
    void SetPosition(Vector2 finger) override;
    bool OnLetGo() override;
    void Update() override;

  private:
    Vector2 pulledTo;
    std::optional<Vector2> grip;  // from the finger to its own place
};

class ItemDropBase : public NumberedDrop {
  public:
    /// For the targets that take one thing only.
    virtual bool CheckPass(int passed) const { return passed == id && !isComplete; }

  protected:
    bool Take(NumberedDrag& thing) override;
};

/// A target of things that carry more than a number. It takes no others.
template <class Thing, class Base = ItemDropBase>
class DropOf : public Base {
  public:
    bool Accepts(const BaseDraggableObject& thing) const override {
        return dynamic_cast<const Thing*>(&thing) && Base::Accepts(thing);
    }

  protected:
    virtual void Use(Thing& /*thing*/) {}
    void OnMatch(NumberedDrag& thing) final {
        Base::OnMatch(thing);
        Use(static_cast<Thing&>(thing));
    }
};

class ItemTapBase : public BaseTappableObject {
  public:
    void TapOn() override { hint.SetIsPassed(true); }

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
