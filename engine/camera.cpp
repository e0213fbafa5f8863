/*
 * Keeps the switched-on cameras in the order of their enabling, and converts between screen pixels
 * and world units around the camera's position.
 */
#include "engine/camera.h"

#include <algorithm>
#include <vector>

#include "engine/description.h"
#include "engine/device.h"

static std::vector<Camera*> cameras;

void Camera::OnEnable() { cameras.push_back(this); }
void Camera::OnDisable() { std::erase(cameras, this); }
Camera* Camera::Main() { return cameras.empty() ? nullptr : cameras.front(); }

float Camera::Aspect() { return device.screenSize.x / device.screenSize.y; }

Vector2 Camera::ToWorld(Vector2 screen) const {
    // The screen's height shows 2 * size units: with a size of 5 and 1000 pixels, a pixel is 0.01
    // units.
    return object->Position() + (screen - device.screenSize / 2) * (2 * size / device.screenSize.y);
}
Vector2 Camera::ToScreen(Vector2 world) const {
    return (world - object->Position()) * (device.screenSize.y / (2 * size)) + device.screenSize / 2;
}
Rect Camera::View() const { return Rect::Around(object->Position(), {2 * size * Aspect(), 2 * size}); }

Affine Camera::ToPicture() const {
    float scale = device.screenSize.y / (2 * size);
    Vector2 at = object->Position();
    // The second axis is negated, so y grows downwards in the picture; the shift puts the camera's
    // position in the middle.
    return {{scale, 0}, {0, -scale}, {device.screenSize.x / 2 - at.x * scale, device.screenSize.y / 2 + at.y * scale}};
}

COMPONENT(Camera, Component)
