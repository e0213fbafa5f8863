/*
 * Turns a finger's slide into one shared unit direction: touch events store its place, and each
 * physics step compares that with the step before.
 */
#include "core/touch/touch_pad.h"

#include "engine/graphics/camera.h"
#include "engine/platform/device.h"

void TouchPad::OnPress(Vector2 place) {
    if (std::exchange(isDragging, true)) return;
    finger = center = Camera::OnScreen(place);
    onPointerDown();
}

void TouchPad::OnHold(Vector2 place) {
    if (!std::exchange(isHeard, true)) finger = Camera::OnScreen(place);
}

void TouchPad::OnRelease(Vector2) {
    isDragging = false;
    ResetTouchPad();
    onPointerUp();
}

void TouchPad::FixedUpdate() {
    constexpr float reach = 3000, stillness = 1e-5f;
    if (!isDragging) return;
    Vector2 delta = (finger - std::exchange(center, finger)) * (reach / (device.screenSize.x + device.screenSize.y));
    // The screen scaling affects only this stillness test, since the length is divided out next.
    float length = delta.Length();
    direction = length > stillness ? delta / length : Vector2();
}

COMPONENT(TouchPad, Widget)
