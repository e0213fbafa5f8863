#include "ui/gameplay/hand_tut.h"

#include "engine/graphics/picture.h"
#include "engine/scene/game_time.h"
#include "engine/screen/input.h"

void HandTut::ShowAt(const Object& place, const char* state) {
    isActiveHandTut = true;
    secondsAside = 0;
    moveTween.Stop();
    object->Show();
    carried->object->Hide();
    object->SetPosition(place.Position());
    animator->CrossFade(state, 0.1f);
}

void HandTut::ActiveHandMove(const Object& posStart, const Object& posEnd) {
    ShowAt(posStart, "Idle");
    Carry(posStart);
    // In the screen's own units: a camera that moves carries start and end along.
    const Vector2 end = object->Parent()->World().Inverse() * posEnd.Position();
    moveTween = MoveLocalTo(*object, end, 1.5f).Ease(Ease::InOutSine).Loops(-1);
}

void HandTut::Carry(const Object& thing) {
    auto picture = thing.Get<ArtRenderer>();
    if (!picture || !picture->art) return;
    carried->art = picture->art;
    carried->object->GetBox()->SetSize(picture->Bounds().Size() / object->WorldScale().y);
    carried->object->Show();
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
