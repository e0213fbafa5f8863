// An invisible control that turns a sliding finger into a direction.
#pragma once

#include "engine/base/event.h"
#include "engine/widgets/widget.h"

class TouchPad : public Widget {
  public:
    /// The unit direction of the movement since the last physics step, or zero.
    static inline Vector2 direction;
    static inline Event<> onPointerDown, onPointerUp;

    void ResetTouchPad() { direction = {}; }

    void OnPress(Vector2 place) override;
    void OnHold(Vector2 place) override;
    void OnRelease(Vector2 place) override;
    void OnCancel() override { OnRelease({}); }
    void Update() override { isHeard = false; }
    void FixedUpdate() override;

    OPERATIONS(TouchPad, ResetTouchPad)

  private:
    bool isDragging = false;
    bool isHeard = false;    // in this frame: a second finger does not count
    Vector2 finger, center;  // screen pixels; now and at the last step
};
