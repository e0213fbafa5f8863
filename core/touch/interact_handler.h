// A level's touch dispatcher: routes the first touch to the object under it, until it ends.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>

#include "core/touch/interactable.h"
#include "engine/physics/physics.h"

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

    /// Requests input, which is enabled while nothing forbids it. Disabling it cancels a drag.
    virtual void Activate();
    virtual void Deactivate();
    bool GetActive() const { return isWanted && reasonsAgainst.empty(); }
    /// Disables input for a reason; Activate and Deactivate take effect again after Allow.
    void Forbid(const std::string& reason);
    void Allow(const std::string& reason);

    virtual void Refresh();
    virtual void RestoreCurrentInteract();
    virtual void ResetToNoneInteractHandler();

    InteractionType currInterType() const { return interactionType; }
    Vector2 GetScreenToWorldPosition(Vector2 screen) const;
    /// The topmost interactable at this point; the dragged object's own collider comes last.
    template <class Kind = BaseInteractableObject>
    Kind* Pick(Vector2 world, const Object* dragged = nullptr) const {
        auto hit = physics.Pick(world, dragged);
        return hit && IsInteractable(*hit->object) ? hit->Get<Kind>() : nullptr;
    }
    /// Passes the touch to the handler for this object's interaction type.
    void Engage(BaseInteractableObject& touched, Vector2 position);

    /// Remembers what the player has just used, and where.
    void NoteUse(const BaseInteractableObject& item, Vector2 place);
    /// For steps that no item stands for.
    void NoteUse(Vector2 place);
    /// Reward stars for a counted point, where the player earned it.
    void SparkleAtLastUse();

    OPERATIONS(InteractHandler, Activate, Deactivate)

  protected:
    virtual void HandleTouch();
    /// Registers the handler for an interaction type, replacing an earlier one.
    template <class T>
    void Register(InteractionType kind) {
        interactHandlers[kind] = std::make_unique<T>(*this);
    }

  private:
    void ChangeReasons(bool wasActive);

    InteractionType interactionType = InteractionType::None;
    std::map<InteractionType, std::unique_ptr<BaseInteractHandler>> interactHandlers;
    BaseInteractHandler* currentInteractHandler = nullptr;
    bool isWanted = false, isMouseDown = false;
    std::set<std::string> reasonsAgainst;
    Ref<BaseInteractableObject> lastUsed;
    std::optional<Vector2> lastUsePlace;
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

  private:
    /// `places` run from the finger up to where the thing is shown.
    BaseDroppableObject* FindTarget(const BaseDraggableObject& dragged, const std::vector<Vector2>& places) const;
    /// False when the target did not want the thing.
    bool Drop(BaseDraggableObject& dragged, BaseDroppableObject& target);

    Vector2 pressedAt;  // in the world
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
