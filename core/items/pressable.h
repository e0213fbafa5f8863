// The first finger, read beside the touch dispatcher: knobs, buttons to hold, a handset that works while input is off.
//
//     - {object: Go, picture: button, collider: Box, components: [Pressable: {PressActions: [Girl.Play: walk], ...}]}
//
//     class Knob : public Pressable {
//         void Held(Vector2 place) override { object->SetLocalAngle(place.x * 90); }
//     };
//
// All of them are deaf before the level has begun, while it is paused and once it is ending, and to presses that a
// button or a popup takes. They never take a press away from the dispatcher. Places are in the world;
// input.Pointer() has the same in pixels.
#pragma once

#include "core/acting/action_for_step.h"
#include "core/touch/hint_source.h"
#include "engine/graphics/renderer.h"
#include "engine/screen/input.h"

/// A press anywhere on the scene. Every Pressed is followed by one Released.
class PointerReader : public Control {
  public:
    bool needsInput = false;  // deaf too while the level's input is off: in the start delay and during reactions

    bool IsHeld() const { return isHeld; }
    /// Ends the hold as a pause would; the finger has to press again.
    void CancelHold();

    bool Contains(Vector2) const override { return true; }
    bool IsUsable() const override;
    void OnDisable() override;

    FIELDS(PointerReader, needsInput)
    OPERATIONS(PointerReader, CancelHold)

  protected:
    virtual void Pressed(Vector2 /*place*/) {}
    /// Every frame from that of the press on, wherever the finger has moved.
    virtual void Held(Vector2 /*place*/) {}
    /// Cancelled: not the player's doing, but a pause, an ending, a lost touch or the object being hidden.
    virtual void Released(Vector2 /*place*/, bool /*isCancelled*/) {}

  private:
    bool TakesPress() const final { return false; }
    void OnPress(Vector2 place) final;
    void OnHold(Vector2 place) final;
    void OnRelease(Vector2 place) final;
    void OnCancel() final;

    bool isHeld = false;
};

/// A press on the object's collider, where no other collider lies over it.
class Pressable : public PointerReader, public HintSource {
  public:
    bool disableColliderItself = false;  // at the press: it works once
    Item::StepList PressActions;
    Calls onHold;                   // every frame
    Item::StepList ReleaseActions;  // however the hold ends

    bool Contains(Vector2 place) const override;

    FIELDS(Pressable, hint, hintIf, disableColliderItself, PressActions, onHold, ReleaseActions)
    OPERATIONS(Pressable, PassHint)

  protected:
    HandMove FindMove() const override {
        return IsUsable() && !PressActions.empty() ? HandMove{object, nullptr} : HandMove();
    }
    void Pressed(Vector2 place) override;
    void Held(Vector2) override { onHold(); }
    void Released(Vector2 place, bool isCancelled) override;
};

/// Follows the finger and needs no target. Let go far enough from where it was, it stays there, its hint is passed and
/// it works no more; otherwise, and when the hold is cancelled, it goes back. To throw it away, give it a Falling:
///
///     components: [Falling, Pullable: {needsInput: true, PulledActions: [Sandbag.Fall, AddPoint]}]
class Pullable : public Pressable {
  public:
    float distance = 0.1f;
    Item::StepList PulledActions;

    /// As if it had been pulled far enough.
    void PullOut();

    FIELDS(Pullable, distance, PulledActions)
    OPERATIONS(Pullable, PullOut)

  protected:
    /// Called before PulledActions.
    virtual void OnPulled() {}
    HandMove FindMove() const override { return {object, object, {0, 1}}; }
    void Pressed(Vector2 place) override;
    void Held(Vector2 place) override;
    void Released(Vector2 place, bool isCancelled) override;

  private:
    Vector2 home;  // local
    Vector2 grip;  // from the finger to the object
    Ref<SortingGroup> inFront;
};
