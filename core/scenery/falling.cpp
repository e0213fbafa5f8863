#include "core/scenery/falling.h"

#include "engine/animation/tween.h"
#include "engine/physics/body.h"
#include "engine/physics/collider.h"

void Falling::Fall() {
    StopTweens(*object);
    for (auto collider : object->GetAllBelow<Collider>()) collider->Off();
    auto body = Get<Body>();
    if (!body) body = &object->Add<Body>();
    body->kind = Body::Kind::Free;
    body->gravityScale = gravityScale;
    After(seconds, [this] { object->Hide(); });
}

COMPONENT(Falling, Component)
