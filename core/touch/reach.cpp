/*
 * Measures a fingertip as a share of the view's height, and slides things back to where one can
 * take them.
 */
#include "core/touch/reach.h"

#include <algorithm>

#include "core/touch/interactable.h"
#include "core/views/gameplay_screen.h"
#include "engine/graphics/camera.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"

static bool IsInReach(Vector2 place, const Rect& view) {
    const Control* control = input.ControlAt(place);
    return view.Contains(place) && !(control && control->object->GetAbove<GameplayScreen>());
}

float FingerRadius() {
    constexpr float part = 0.035f;  // of the view's height: about 5 mm on a phone
    return Camera::Main() ? part * Camera::Main()->View().Size().y : 0;
}

std::vector<Vector2> Around(Vector2 place, float radius) {
    constexpr int directions = 8;
    std::vector<Vector2> points;
    // Two rings of eight points, 45 degrees apart: for a radius of 1, first those at 0.5, then
    // those at 1. The place itself is not among them.
    for (float part : {0.5f, 1.f})
        for (int i = 0; i < directions; ++i)
            points.push_back(place + Affine::Turned(360.f * float(i) / directions).Direction({radius * part, 0}));
    return points;
}

bool LiesOn(const Renderer* seen, const BaseInteractableObject& item) {
    return !seen || seen->object->IsInside(*item.object) || seen->Bounds().Contains(item.object->Position());
}

void StayInReach(Object& thing) {
    constexpr float speed = 0.8f;  // in heights of the view
    const Rect view = Camera::Main()->View();
    const Vector2 at = thing.Position();
    const float radius = FingerRadius();
    // The middle and the corners of a square around the fingertip; if one is out of reach, the
    // thing moves.
    const Vector2 offsets[] = {{0, 0}, {-radius, -radius}, {-radius, radius}, {radius, -radius}, {radius, radius}};
    if (std::ranges::all_of(offsets, [&](Vector2 offset) { return IsInReach(at + offset, view); })) return;
    const Vector2 way = (view.min + view.max) / 2 - at;
    const float step = speed * view.Size().y * gameTime.delta;
    // With a view 10 high at 60 frames a second, a step is about 0.13. Nearer than one step it
    // stays put, which avoids overshooting and a division by zero.
    if (way.Length() > step) thing.SetPosition(at + way * (step / way.Length()));
}
