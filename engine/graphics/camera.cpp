#include "engine/graphics/camera.h"

#include <algorithm>
#include <vector>

#include "engine/platform/device.h"

static std::vector<Camera*> cameras;

void Camera::OnEnable() {
    cameras.push_back(this);
    TellFollowers(true);
}
void Camera::OnDisable() {
    std::erase(cameras, this);
    TellFollowers(false);
}

void Camera::TellFollowers(bool isLooking) {
    object->isFollowed = isLooking;
    Object::arePlacesStale = true;
}

void Camera::SetSize(float halfHeight) {
    size = halfHeight;
    Object::arePlacesStale = true;
}

Camera* Camera::Main() { return cameras.empty() ? nullptr : cameras.front(); }

float Camera::Aspect() { return device.screenSize.x / device.screenSize.y; }

Vector2 Camera::ToWorld(Vector2 screen) const {
    return object->Position() + (screen - device.screenSize / 2) * (2 * size / device.screenSize.y);
}
Vector2 Camera::ToScreen(Vector2 world) const {
    return (world - object->Position()) * (device.screenSize.y / (2 * size)) + device.screenSize / 2;
}
Rect Camera::View() const { return Rect::Around(object->Position(), {2 * size * Aspect(), 2 * size}); }

Affine Camera::WorldToScreen() const {
    float scale = device.screenSize.y / (2 * size);
    return {{scale, 0}, {0, scale}, device.screenSize / 2 - object->Position() * scale};
}

COMPONENT(Camera, Component)
