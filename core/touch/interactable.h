// Base classes of all that can be touched in a level. The touch dispatcher picks them by collider and calls their
// hooks.
#pragma once

#include <optional>

#include "core/game_types.h"
#include "core/touch/hint_source.h"
#include "core/touch/input_lock.h"
#include "engine/graphics/renderer.h"
#include "engine/physics/collider.h"
#include "engine/scene/description.h"

class Level;

namespace PosDrag {
/// How far above the finger a picture is shown while it is dragged: small ones would hide under it.
float CheckPosDrag(const Renderer* picture);
}  // namespace PosDrag

/// Whether the dispatcher takes its touches. It passes by an item that was given another tag.
bool IsInteractable(const Object& object);

class BaseInteractableObject : public Component, public HintSource, public Acting::Doable {
  public:
    InteractionType TypeOfInteraction = InteractionType::None;
    bool isComplete = false;  // its step is done
    bool wasUsed = false;     // it was tapped, swiped, dropped where it fits, or has taken a thing
    float posY = 0;           // lift above the finger
    InputLocks locks;

    void Awake() override;
    /// Called once by its level.
    virtual void Initialize(Level& /*level*/) {}
    /// When the level begins.
    virtual void Begin() {}
    /// Follows the finger softly.
    virtual void SetPosition(Vector2 position);
    /// Switches its collider, if it has one.
    void SetTouchable(bool isOn);
    bool IsDone() const override { return wasUsed || isComplete; }

    /// Whether it is there, neither locked nor busy.
    bool IsFree() const;
    /// Whether a finger could take it now: it is free, and in sight.
    bool IsInReach() const;

    void Watch() override;

    FIELDS(BaseInteractableObject, hint, hintIf, hand)

  protected:
    std::optional<bool> CanBeDone() const override { return IsInReach(); }
    /// What stays there can be used again and again.
    bool WasUndone() const override { return wasAway; }
    void BeTouchable(InteractionType type);
    void Follow(Object& followed, Vector2 position) const;

  private:
    bool wasAway = false;  // hidden or switched off, since its step was done
};

class BaseDroppableObject;

class BaseDraggableObject : public BaseInteractableObject {
  public:
    enum class State {
        Resting,  // in its place
        Dragged,
        Dropped,  // a target decides, is at work with it, or has given it back
        UsedUp,   // a target has taken it, and it is hidden
        Lying     // where it was let go: the target did not want it
    };
    Ref<Object> displayObject;  // the object that follows the finger; its own when null
    Ref<Object> usedOn;         // the target that has taken it last

    State GetState() const { return state; }
    bool IsBeingDragged() const { return state == State::Dragged; }

    void Awake() override;
    void SetPosition(Vector2 position) override;
    /// How far above the finger it meets its targets.
    virtual float Lift() const { return posY; }

    // The course of a drag. Both ends undo what BeginDrag did; reactions belong below.

    virtual void BeginDrag();
    /// A target is to take it.
    virtual void EndDrag();
    /// Back to its origin at once.
    virtual void ResetDrag();

    // Whose doing it was

    /// The player has let it go where nothing takes it. True when that was its step: it does not go back then.
    virtual bool OnLetGo() { return false; }
    /// The player's doing: nothing has taken it, and it has come back.
    virtual void OnCameBack() {}
    /// The game's doing, such as a pause, a time-out or an InputLock: it has come back, and nobody reacts.
    virtual void OnCancelled() {}
    /// It was only tapped, and has no answer to that.
    virtual void AskToBeDragged();

    // What a target does with it

    /// Takes it.
    void UseUp();
    /// Has used it, and puts it back where it was taken up, for the next time.
    void GiveBack();
    /// Does not want it: it stays where it was let go, and can be picked up there.
    void StayThere();

    /// Shows a used-up item where it was let go, with its collider off. Does nothing to any other.
    void Reappear();
    /// Back to the drawing order that it had before it was dragged.
    void PutBack();

    // Its origin, to which it returns. That moves along with whatever the thing lies in or is carried by.

    void SetOriginPosition(Vector2 position);
    /// Where it is now.
    void TakeOrigin();
    /// Where it was let go, if it has come back from there in this very frame: an answer that sends it on begins there.
    std::optional<Vector2> JustLetGoAt() const;
    Vector2 GetPosDisplayObject() const { return Display().Position(); }
    Object& Display() const { return displayObject ? *displayObject : *object; }

    /// Whether a drag of it opens this target, which is closed now.
    virtual bool Opens(const BaseDroppableObject& target) const;

    FIELDS(BaseDraggableObject, displayObject)

  protected:
    /// It has a place to go, too. Where nothing in the level takes it, that is not known.
    std::optional<bool> CanBeDone() const override;
    HandMove FindMove() const override;
    /// Whether it says where it belongs. That place may not take it yet.
    virtual bool HasPlace() const { return false; }
    bool WasUndone() const override { return true; }
    Vector2 Origin() const;
    /// In front of everything, until PutBack.
    void BringToFront();

  private:
    State state = State::Resting;
    Ref<Object> originParent;
    Vector2 originPosition;  // in there
    Vector2 letGoAt;
    double cameBackAt = -1;
    std::vector<std::pair<Ref<Renderer>, int>> ordersAtRest;
};

class BaseDroppableObject : public BaseInteractableObject {
  public:
    /// Takes a thing only where that is shown. Otherwise a finger on the target counts too, or up to the lift below it.
    bool isExact = false;
    /// Only this thing, whatever their numbers. Its collider is on while that is dragged.
    Ref<Object> takes;
    /// The thing to drag that it takes things for: dragged onto one that fits, that takes it in all the same.
    Ref<BaseDraggableObject> takesFor;

    void Awake() override;
    /// Does this thing fit, now? One that does not goes back, and its drag counts as ended elsewhere.
    virtual bool Accepts(const BaseDraggableObject& thing) const { return !takes || takes == thing.object; }
    /// Of the thing that it takes, if that is one.
    std::shared_ptr<Art> Sign() const override;
    /// Called when a thing that does not fit was let go here and has gone back.
    virtual void OnRefused(BaseDraggableObject& /*thing*/) {}
    /// Takes the thing and hides it. False for one that it does not take: that goes back, unless StayThere was called.
    virtual bool DropIn(BaseDraggableObject& dropped) {
        wasUsed = true;
        dropped.UseUp();
        return true;
    }

    /// Whether it would take this thing now.
    bool IsOpenFor(const BaseDraggableObject& thing) const;
    void LateUpdate() override;

    FIELDS(BaseDroppableObject, isExact, takes, takesFor)

  protected:
    std::optional<bool> CanBeDone() const override;
    HandMove FindMove() const override;
    bool WasUndone() const override { return false; }
};

class BaseTappableObject : public BaseInteractableObject {
  public:
    void Awake() override;
    virtual void TapOn() {}

  protected:
    HandMove FindMove() const override { return {object, nullptr}; }
};

class BaseSwipeableObject : public BaseInteractableObject {
  public:
    float MinimumSwipeDistance = 5;
    SwipeDirection swipeDirection = SwipeDirection::Up;
    Vector2 beginPosition, endPosition;
    bool IsBeingSwiped = false;

    void Awake() override;
    virtual void BeginSwipe(Vector2 position);
    virtual void EndSwipe(Vector2 position);
    virtual void ResetSwipe();
    virtual void SuccessSwipe();
    void SetSwipeDirection(SwipeDirection direction) { swipeDirection = direction; }

    /// Was only touched, or swiped another way: gives a little where it goes.
    void AskToBeSwiped();
    virtual bool IsCorrectSwipe() const;
    SwipeDirection CheckHorizontalSwipe() const;
    SwipeDirection CheckVerticalSwipe() const;

    FIELDS(BaseSwipeableObject, swipeDirection, MinimumSwipeDistance)

  protected:
    HandMove FindMove() const override;

  private:
    /// Of length 1, or none.
    Vector2 Way() const;
};
