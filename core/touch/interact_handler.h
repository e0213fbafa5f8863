// A level's touch dispatcher: routes the first touch to the object under it, until it ends.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>

#include "core/touch/interactable.h"
#include "engine/physics/physics.h"
#include "engine/screen/input.h"

class InteractHandler;

/// One touch, from the press until all that it began is over. The finger may have gone long before.
struct TouchCourse {
    enum class State {
        None,      // nothing is pressed that can be touched
        Waiting,   // for its thing, which is held; also for a moment after the finger has gone
        Holding,   // the finger is on its thing
        Carrying,  // the finger had gone before the thing was free: its way is played now
        Hanging    // let go: a target that is busy has still to take the thing
    };
    State state = State::None;
    InteractionType type = InteractionType::None;  // of the handler that has it
    Ref<BaseInteractableObject> thing;
    Vector2 pressedAt, position;  // on the screen
    bool hasMoved = false, isFingerGone = false;
    double since = 0;          // when the finger went, or the thing began to be carried
    Ref<const Object> below;   // what it hangs over
    Vector2 belowAt, letGoAt;  // that, and the finger, in the last frame; in the world, which a resize leaves alone
};

/// A drag that nothing has taken: it may have opened the way for itself. In the world.
struct DragAttempt {
    Ref<BaseDraggableObject> thing;  // nothing where something else was touched: that may have lain over it
    std::vector<Ref<BaseDroppableObject>> hidden;  // targets; those that were there have had their say
    std::optional<Vector2> from;                   // nothing where the scene was held
    Vector2 to;
    std::optional<double> endedAt;
};

/// Handles a touch for one interaction type. Positions are screen pixels.
class BaseInteractHandler {
  public:
    explicit BaseInteractHandler(InteractHandler& owner) : interactHandler(owner) {}
    virtual ~BaseInteractHandler() = default;

    virtual void SetInteractObject(BaseInteractableObject&) {}
    virtual void HandleBeganPhase(Vector2 /*position*/) {}
    virtual void HandleMovedPhase(Vector2 /*position*/) {}
    virtual void HandleEndedPhase(Vector2 /*position*/) {}
    /// Drops the reference to its object, leaving that where it is.
    virtual void Refresh() {}
    /// Returns the touch to the dispatcher, which picks again.
    virtual void Cancel();
    /// Moves its object back, then cancels.
    virtual void Restore() {}

  protected:
    InteractHandler& interactHandler;
};

class InteractHandler : public Component {
  public:
    void Awake() override;
    void Update() override;
    void OnDisable() override;

    /// Play begins and ends. What holds input in between is an InputLock.
    virtual void Activate();
    virtual void Deactivate();
    /// Whether the scene takes touches.
    bool GetActive() const { return isActivated && !locks.Hold(); }
    /// Whether an InputLock holds the scene.
    bool IsHeld() const { return locks.Hold(); }
    /// Whether a drag is not over, although the finger has gone: the thing hangs over a target that is held, or is
    /// still carried there.
    bool IsDropWaiting() const;
    /// Called by InputLock::OnScene.
    void Hold(InputLock& lock);

    virtual void Refresh();
    virtual void RestoreCurrentInteract();
    virtual void ResetToNoneInteractHandler();
    /// Called when the game has ended a touch.
    virtual void OnForceRestore() {}
    /// nullptr when no such handler is registered.
    template <class T>
    T* FindInteractHandler() const {
        for (auto& [kind, handler] : interactHandlers)
            if (auto found = dynamic_cast<T*>(handler.get())) return found;
        return nullptr;
    }

    const TouchCourse& CurrentTouch() const { return touch; }
    InteractionType currInterType() const { return touch.type; }
    Vector2 GetScreenToWorldPosition(Vector2 screen) const;
    /// Whether a finger that was pressed there, and is here now, has only tapped. On the screen.
    bool IsTap(Vector2 position, Vector2 pressed) const;
    /// How far above the finger the dragged thing is held.
    float Lift() const { return lift; }
    /// For things that read the finger themselves.
    void SetLift(float above) { lift = above; }
    /// For a handler that leaves an ended touch as it is: the touch ends again in the next frame. Until then its thing
    /// moves along with the target.
    void HangOver(const Object& target);
    /// The topmost interactable at this point; the dragged object's own collider comes last.
    template <class Kind = BaseInteractableObject>
    Kind* Pick(Vector2 world, const Object* dragged = nullptr) const {
        auto hit = physics.Pick(world, dragged);
        return hit && IsInteractable(*hit->object) ? hit->Get<Kind>() : nullptr;
    }
    /// What a finger takes up, taps or swipes there. A fingertip is wide: where nothing else lies, it is also what lies
    /// just beside its middle.
    BaseInteractableObject* PickToTouch(Vector2 world) const;
    /// Whether the item's hint is still open. A near miss counts only then: hints name what leads on, not what loses.
    bool LeadsOn(BaseInteractableObject& item) const;
    /// Set by levels that an act can lose, where even a right step may come too early: the hint that is told now.
    std::function<const Hint*()> nextHint;
    /// Set where two fingers zoom: so long a press waits for a second one, with which it is no tap.
    float secondsForPinch = 0;
    /// Passes the touch to the handler for this object's interaction type, as soon as nothing holds the object.
    void Engage(BaseInteractableObject& touched, Vector2 position);

    /// A target has had it.
    void ForgetAttempt() { attempt = {}; }

    /// Remembers what the player has just used, and where.
    void NoteUse(const BaseInteractableObject& item, Vector2 place);
    /// For steps that no item stands for.
    void NoteUse(Vector2 place);
    /// Reward stars for a counted point, where the player earned it.
    void SparkleAtLastUse();

    OPERATIONS(InteractHandler, Activate, Deactivate)

  protected:
    virtual void HandleTouch(const Touch* first);
    /// Registers the handler for an interaction type, replacing an earlier one.
    template <class T>
    void Register(InteractionType kind) {
        interactHandlers[kind] = std::make_unique<T>(*this);
    }

  private:
    BaseInteractableObject* ItemAt(Vector2 world) const;
    BaseInteractHandler& CurrentHandler() const { return *interactHandlers.at(touch.type); }
    void StopTouch();
    void Remember(const Touch& finger);
    void TryAgain();
    void RideAlong();
    void Await(const Touch* finger);
    bool AnswersMeanwhile(const TouchCourse& waiting) const;
    /// Whether this press may still become a pinch.
    bool MayPinch(const Touch& finger);
    bool CanTake(const TouchCourse& waiting) const;
    void TakeAwaited();
    void Carry(const Touch* finger);
    void End(Vector2 position);

    std::map<InteractionType, std::unique_ptr<BaseInteractHandler>> interactHandlers;
    TouchCourse touch, next;  // the next one waits behind a thing that hangs
    struct Press {
        Vector2 position;
        double since;
    };
    std::optional<Press> undecided;
    DragAttempt attempt;
    InputLocks locks;
    bool isActivated = false;
    float lift = 0;
    Ref<BaseInteractableObject> lastUsed;
    std::optional<Vector2> lastUsePlace;
};

/// Holds the scene's input while its object is shown.
class HoldsInput : public Component {
  public:
    std::vector<Ref<Object>> of;  // only these, with all that is below them

    void OnEnable() override;
    void OnDisable() override { lock.End(); }

    FIELDS(HoldsInput, of)

  private:
    InputLock lock;
};

class NoneInteractHandler : public BaseInteractHandler {
  public:
    using BaseInteractHandler::BaseInteractHandler;
    void HandleBeganPhase(Vector2 position) override;
};

/// A tap acts on the press.
class TapInteractHandler : public BaseInteractHandler {
  public:
    using BaseInteractHandler::BaseInteractHandler;
    void SetInteractObject(BaseInteractableObject& touched) override;
    void HandleBeganPhase(Vector2 position) override;
    void Refresh() override { tappedObject = nullptr; }

  private:
    Ref<BaseTappableObject> tappedObject;
};

class DragInteractHandler : public BaseInteractHandler {
  public:
    using BaseInteractHandler::BaseInteractHandler;
    void SetInteractObject(BaseInteractableObject& touched) override;
    void HandleBeganPhase(Vector2 position) override;
    void HandleMovedPhase(Vector2 position) override;
    void HandleEndedPhase(Vector2 position) override;
    void Refresh() override { draggedObject = nullptr; }
    void Cancel() override;
    void Restore() override;

  protected:
    Ref<BaseDraggableObject> draggedObject;
};

class SwipeInteractHandler : public BaseInteractHandler {
  public:
    using BaseInteractHandler::BaseInteractHandler;
    void SetInteractObject(BaseInteractableObject& touched) override;
    void HandleBeganPhase(Vector2 position) override;
    void HandleEndedPhase(Vector2 position) override;
    void Refresh() override { swipeableObject = nullptr; }

  private:
    Ref<BaseSwipeableObject> swipeableObject;
};
