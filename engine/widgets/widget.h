// What the player touches in the interface is a Widget: as large as its box, and only where it can be seen.
#pragma once

#include "engine/graphics/renderer.h"
#include "engine/platform/input.h"

class Widget : public Control {
  public:
    bool Contains(Vector2 place) const override;
    /// Unless a group around it lets presses through.
    bool IsUsable() const override;

  protected:
    /// Its box, or else what its picture covers; around its object's place.
    Rect Area() const;
};

/// Swallows every press that reaches it: the ground of a popup, the dark behind it.
class Veil : public Widget {};

/// Everything below fades and answers together.
class CanvasGroup : public Component, public Surround {
  public:
    float alpha = 1;
    bool interactable = true;          // its buttons
    bool blocksRays = true;            // everything that can be touched
    bool ignoresParentGroups = false;  // for those two

    void SetAlpha(float to) { alpha = to; }
    Color Tint() const override { return {1, 1, 1, alpha}; }

    /// Whether all groups around an object have this switched on.
    static bool Allow(const Object& object, bool CanvasGroup::*what);

    FIELDS(CanvasGroup, alpha, interactable, blocksRays, ignoresParentGroups)
    OPERATIONS(CanvasGroup, SetAlpha)
};
