/*
 * Turns an object into a freely falling body and hides it after a set time.
 */
#include "core/scenery/falling.h"

#include "engine/animation/tween.h"
#include "engine/physics/body.h"
#include "engine/physics/collider.h"
#include "engine/scene/own.h"

void Falling::Fall() {
    // A running tween would keep setting the position against the fall.
    StopTweens(*object);
    for (auto collider : object->GetAllBelow<Collider>()) collider->Off();
    auto& body = GetOrAdd<Body>(*object);
    body.kind = Body::Kind::Free;
    body.gravityScale = gravityScale;
    After(seconds, [this] { object->Hide(); });
}

COMPONENT(Falling, Component)
