// Base of the interface's controls: a Widget takes presses inside its box, where it is not clipped.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/screen/input.h"

class Widget : public Control {
  public:
    bool Contains(Vector2 place) const override;
    /// Unless a group around it lets presses through.
    bool IsUsable() const override;
};

/// Swallows every press that reaches it, as a popup's background does.
class Veil : public Widget {};

/// Sets the interactivity of all its descendants, and fades them as one picture.
class CanvasGroup : public Component, public Surround {
  public:
    float alpha = 1;
    bool interactable = true;          // whether its buttons are usable
    bool blocksRays = true;            // whether it takes presses at all
    bool ignoresParentGroups = false;  // for those two

    void SetAlpha(float to) { alpha = to; }
    float Fade() const override { return alpha; }

    /// Whether all groups around an object have this switched on.
    static bool Allow(const Object& object, bool CanvasGroup::* what);

    FIELDS(CanvasGroup, alpha, interactable, blocksRays, ignoresParentGroups)
    OPERATIONS(CanvasGroup, SetAlpha)
};
