/*
 * Maps between world units and screen pixels. Enabled cameras stand in one list, in the order of
 * enabling, and the static conversions use its first. Each mapping combines the object's position,
 * half the view's height and the pixel area from AreaOf.
 */
#include "engine/graphics/camera.h"

#include <algorithm>
#include <vector>

#include "engine/graphics/viewport.h"
#include "engine/platform/device.h"

// Not owned: a camera must be disabled before it is destroyed, or Main could return a dangling
// pointer.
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

Vector2 Camera::InWorld(Vector2 screen) { return Main() ? Main()->ToWorld(screen) : screen; }
Vector2 Camera::OnScreen(Vector2 world) { return Main() ? Main()->ToScreen(world) : world; }

// Of the whole screen, even when a Viewport narrows the camera's area.
float Camera::Aspect() { return device.screenSize.x / device.screenSize.y; }

/// The pixels that it draws into.
static Rect AreaOf(const Camera& camera) {
    auto viewport = camera.Get<Viewport>();
    if (!viewport) return {{0, 0}, device.screenSize};
    return {viewport->at * device.screenSize, (viewport->at + viewport->size) * device.screenSize};
}

Vector2 Camera::ToWorld(Vector2 screen) const {
    const Rect area = AreaOf(*this);
    // With size 5 and an area 600 pixels high, a pixel is 1/60 of a unit.
    return object->Position() + (screen - area.Center()) * (2 * size / area.Size().y);
}
Vector2 Camera::ToScreen(Vector2 world) const {
    const Rect area = AreaOf(*this);
    return (world - object->Position()) * (area.Size().y / (2 * size)) + area.Center();
}
Rect Camera::View() const {
    const Vector2 pixels = AreaOf(*this).Size();
    return Rect::Around(object->Position(), {2 * size * (pixels.x / pixels.y), 2 * size});
}

Affine Camera::WorldToScreen() const {
    const Rect area = AreaOf(*this);
    float scale = area.Size().y / (2 * size);
    // ToScreen multiplied out, so both must change together.
    return {{scale, 0}, {0, scale}, area.Center() - object->Position() * scale};
}

COMPONENT(Camera, Component)
COMPONENT(Viewport, Component)
