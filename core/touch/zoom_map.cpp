/*
 * Zooms and pans an object by keys, wheel and touches, once a frame. Zooming sets a uniform scale
 * and moves the object about a pivot, while a single finger shifts it by its way through the
 * world. Both paths end in the same clamp, which ties the allowed places to the current scale.
 */
#include "core/touch/zoom_map.h"

#include <algorithm>

#include "core/scenery/plain_frame.h"
#include "core/touch/interact_handler.h"
#include "engine/graphics/camera.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"

void ZoomMap::Start() {
    if (!spriteRenderer) spriteRenderer = Get<Renderer>();
    if (auto handler = object->GetAbove<InteractHandler>()) handler->secondsForPinch = 0.1f;
}

void ZoomMap::Update() {
    HandleZoomInput();
    HandleDragInput();
}

bool ZoomMap::IsTouchOnSprite(Vector2 screen) const {
    return spriteRenderer && spriteRenderer->Bounds().Contains(Camera::InWorld(screen));
}

// Zoom

void ZoomMap::HandleZoomInput() {
    int keys = input.IsKeyHeld("z") ? 1 : input.IsKeyHeld("x") ? -1 : 0;
    if (keys) Zoom(float(keys) * keyZoomSpeed * gameTime.delta, Middle());
    constexpr float zoomPerNotch = 0.25f;
    if (input.Wheel() != 0 && !input.ControlAt(input.PointerInWorld()))
        Zoom(input.Wheel() * zoomPerNotch, input.PointerInWorld());

    auto& touches = input.Touches();
    bool isPinch =
        touches.size() == 2 && std::all_of(touches.begin(), touches.end(), [this](auto& touch) {
            return touch.phase != Touch::Ended && touch.phase != Touch::Canceled && IsTouchOnSprite(touch.position);
        });
    if (!isPinch) return;
    auto &first = touches[0], &second = touches[1];
    // Taking away each finger's last movement gives the spread one frame earlier, so no pinch
    // state has to be kept.
    float before = Distance(first.position - first.moved, second.position - second.moved);
    float now = Distance(first.position, second.position);
    Zoom((now - before) * zoomSpeed * secondsOfPlainFrame, Camera::InWorld((first.position + second.position) * 0.5f));
}

Vector2 ZoomMap::Middle() const { return Camera::Main() ? Camera::Main()->View().Center() : Vector2(); }

void ZoomMap::Zoom(float increment, Vector2 pivot) {
    constexpr float smallest = 0.01f;  // from nothing there is no way back
    float before = object->LocalScale().x;
    // The lower bounds are applied last, so they win if the limits cross.
    float scale = std::max({smallest, minScale, std::min(before + increment, maxScale)});
    ScaleAbout(pivot, scale, before > 0 ? scale / before : 1);
}

void ZoomMap::ScaleAbout(Vector2 pivot, float scale, float ratio) {
    object->SetLocalScale({scale, scale});
    // With the pivot at x 2, the object at 0 and a ratio of 1.5, the object moves to -1: what lay
    // 2 from its origin now lies 3 away, still at 2. The clamp that follows may shift it.
    object->SetPosition(pivot - (pivot - object->Position()) * ratio);
    ClampLocalDrag();
}

// Move

void ZoomMap::HandleDragInput() {
    auto& touches = input.Touches();
    if (touches.size() != 1) {
        lastTouchPos.reset();
        // A drag survives a second finger, but its last place does not. The finger that stays
        // first records where it is, otherwise the picture would jump.
        isDragging = isDragging && !touches.empty();
        return;
    }
    auto& finger = touches.front();
    if (finger.phase == Touch::Began) isDragging = IsTouchOnSprite(finger.position);
    if (finger.phase == Touch::Ended || finger.phase == Touch::Canceled) isDragging = false;
    if (!isDragging) return;
    Vector2 now = Camera::InWorld(finger.position);
    if (lastTouchPos && finger.phase == Touch::Moved) ApplyDrag(now - *lastTouchPos);
    lastTouchPos = now;
}

void ZoomMap::ApplyDrag(Vector2 way) {
    object->SetPosition(object->Position() + way);
    ClampLocalDrag();
}

void ZoomMap::ClampLocalDrag() {
    float range = maxScale - minScale;
    // By default a scale of 1.75 gives 0.5, halfway from rest (0, 1) to the limits: x may run from
    // -2.5 to 2.5, y from -2 to 3. Equal scale limits give 0, which pins it at rest.
    float part = range != 0 ? std::clamp((object->LocalScale().x - minScale) / range, 0.f, 1.f) : 0;
    Vector2 rest = LocalPlaceAtRest();
    Vector2 lowest = Mix(rest, minDragLimit, part), highest = Mix(rest, maxDragLimit, part);
    Vector2 at = object->LocalPosition();
    object->SetLocalPosition(
        {std::max(lowest.x, std::min(at.x, highest.x)), std::max(lowest.y, std::min(at.y, highest.y))});
}

COMPONENT(ZoomMap, Component)
