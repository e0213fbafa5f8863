#include "ui/gameplay/hand_tut.h"

#include "engine/scene/game_time.h"
#include "engine/screen/input.h"

void HandTut::ShowAt(const Object& place, const char* state) {
    isActiveHandTut = true;
    secondsAside = 0;
    moveTween.Stop();
    object->Show();
    object->SetPosition(place.Position());
    animator->CrossFade(state, 0.1f);
}

void HandTut::ActiveHandMove(const Object& posStart, const Object& posEnd) {
    ShowAt(posStart, "Idle");
    // In the screen's own units: a camera that moves carries start and end along.
    const Vector2 end = object->Parent()->World().Inverse() * posEnd.Position();
    moveTween = MoveLocalTo(*object, end, 1.5f).Ease(Ease::InOutSine).Loops(-1);
}

void HandTut::ActiveHandTap(const Object& place) { ShowAt(place, "Tap"); }

void HandTut::Update() {
    constexpr float patience = 4;
    secondsAside = input.IsHeld() ? patience : secondsAside - gameTime.delta;
    group->SetAlpha(secondsAside > 0 ? 0 : 1);
}

void HandTut::Deactive() {
    isActiveHandTut = false;
    moveTween.Stop();
    object->Hide();
}

COMPONENT(HandTut, Component)
