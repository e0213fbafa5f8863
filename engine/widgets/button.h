// A button: its object shrinks under the finger, and it fires on release.
//
//     {object: Pause, box: {anchor: top-left, at: [34, -34], size: [116, 116]}, image: button-purple,
//      button: Hud.OpenPausePopup}
#pragma once

#include "engine/animation/clip.h"
#include "engine/base/event.h"
#include "engine/widgets/widget.h"

class Button : public Widget, public Surround {
  public:
    Calls onClick;    // authored
    Event<> clicked;  // for code; raised after onClick
    bool interactable = true;
    bool isExact = false;  // no enlarged touch area, for buttons that lie close together
    /// All that is on and below its object is tinted by one of these.
    Color normalColor, disabledColor = {0.78f, 0.78f, 0.78f, 0.5f};
    float pressedScale = 0.92f;

    void SetInteractable(bool to) { interactable = to; }
    /// Fires as if tapped, even when it is covered.
    void Click();
    /// While one answers its tap: what opens now was asked for.
    static bool IsAnswering() { return answering > 0; }

    /// At least a fingertip large, but never at a nearer button's cost.
    bool Contains(Vector2 place) const override;
    bool IsUsable() const override;
    Color Tint() const override { return interactable ? normalColor : disabledColor; }

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void OnPress(Vector2 place) override;
    void OnHold(Vector2 place) override;
    void OnRelease(Vector2 place) override;
    void OnCancel() override;

    FIELDS(Button, onClick, interactable, isExact, normalColor, disabledColor, pressedScale)
    OPERATIONS(Button, SetInteractable, Click)

  private:
    float DistanceTo(Vector2 place) const;

    static inline int answering = 0;

    int fingers = 0;  // that press it
    bool isUnderFinger = false;
    float pressed = 0;  // the press animation, from 0 to 1
    ClipPose shrunk;
};
