// A level's touch dispatcher: routes the first touch to the object under it, until it ends.
#pragma once

#include <map>
#include <memory>
#include <optional>

#include "core/touch/interactable.h"
#include "engine/physics/physics.h"
#include "engine/screen/input.h"

class InteractHandler;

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
    bool IsDropWaiting() const { return releasedAt || carriedSince; }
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

    InteractionType currInterType() const { return interactionType; }
    Vector2 GetScreenToWorldPosition(Vector2 screen) const;
    /// Whether a finger that was pressed there, and is here now, has only tapped. On the screen.
    bool IsTap(Vector2 position, Vector2 pressed) const;
    /// How far above the finger the dragged thing is held.
    float Lift() const { return lift; }
    /// For things that read the finger themselves.
    void SetLift(float above) { lift = above; }
    /// The topmost interactable at this point; the dragged object's own collider comes last.
    template <class Kind = BaseInteractableObject>
    Kind* Pick(Vector2 world, const Object* dragged = nullptr) const {
        auto hit = physics.Pick(world, dragged);
        return hit && IsInteractable(*hit->object) ? hit->Get<Kind>() : nullptr;
    }
    /// What a finger takes up, taps or swipes there.
    BaseInteractableObject* PickToTouch(Vector2 world) const;
    /// Passes the touch to the handler for this object's interaction type, as soon as nothing holds the object.
    void Engage(BaseInteractableObject& touched, Vector2 position);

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
    /// How a finger has left the thing that it had pressed.
    struct Release {
        Vector2 at;  // on the screen
        double when;
    };

    void StopTouch();
    void RememberPress(const Touch* first);
    void ForgetPress();
    bool CanTake(const BaseInteractableObject& awaited) const;
    void TakeAwaited(const Touch* first);
    void Carry(const Touch* next);
    void End(Vector2 position);

    InteractionType interactionType = InteractionType::None;
    std::map<InteractionType, std::unique_ptr<BaseInteractHandler>> interactHandlers;
    BaseInteractHandler* currentInteractHandler = nullptr;
    InputLocks locks;
    bool isActivated = false, isMouseDown = false;
    float lift = 0;
    Ref<BaseInteractableObject> touchedObject;  // pressed last
    Ref<BaseInteractableObject> awaitedObject;  // pressed while it was held; taken when it is free
    Vector2 pressedAt;                          // on the screen
    std::optional<Release> missed;              // the end of a tap or a drag that is played when it is free
    std::optional<double> carriedSince;         // such a drag is played now
    std::optional<Vector2> releasedAt;          // where a thing waits for the target below it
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
    /// Where the thing is held to something: from the finger up to where it is shown.
    std::vector<Vector2> DropPlaces(Vector2 finger) const;

    Ref<BaseDraggableObject> draggedObject;

  private:
    BaseDroppableObject* FindTarget(const std::vector<Vector2>& places) const;
    /// False when the target did not want the thing. `places` are empty when no other is to be dropped in its stead.
    bool Drop(BaseDraggableObject& dragged, BaseDroppableObject& target, const std::vector<Vector2>& places);
    /// False when it has gone back.
    bool LetGo(BaseDraggableObject& dragged, const std::vector<Vector2>& places);
    /// The same pair the other way round: a thing that lies there fits onto this one.
    bool DropTheOther(BaseDraggableObject& dragged, const std::vector<Vector2>& places);
    BaseDroppableObject* TakeUp(BaseDraggableObject& other, const BaseDraggableObject& lying) const;
    /// Moves the thing that waits over a busy target along with it.
    void RideAlong();

    Vector2 pressedAt;  // on the screen
    Ref<const BaseDroppableObject> waitsOver;
    Vector2 waitedAt, ridden;  // where that was in the last frame, and how far it has moved since the drop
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
