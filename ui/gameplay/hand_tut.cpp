/*
 * Places the hand on a thing, where it taps or loops along a drag path with a copy of the picture.
 * ShowAt resets the state for both; Update then fades the hand out during touches.
 */
#include "ui/gameplay/hand_tut.h"

#include "engine/graphics/picture.h"
#include "engine/physics/collider.h"
#include "engine/scene/game_time.h"
#include "engine/screen/input.h"

/// Where a finger touches it: somebody stands at his feet.
static Vector2 MiddleOf(const Object& thing) {
    // Prefers the picture's middle, then the collider's, and only then the bare position.
    if (auto picture = thing.Get<ArtRenderer>()) return picture->Bounds().Center();
    auto collider = thing.Get<Collider>();
    return collider ? collider->Middle() : thing.Position();
}

void HandTut::ShowAt(Vector2 place, const char* state) {
    isActiveHandTut = true;
    secondsAside = 0;
    isOldTouch = input.IsHeld();
    moveTween.Stop();
    object->Show();
    carried->object->Hide();
    object->SetPosition(place);
    animator->CrossFade(state, 0.1f);
}

void HandTut::ActiveHandMove(const Object& posStart, const Object& posEnd, Vector2 beyond) {
    ShowAt(MiddleOf(posStart), "Idle");
    // Must follow ShowAt, which hides the carried picture.
    Carry(posStart);
    // In the screen's own units: a camera that moves carries start and end along.
    const Vector2 end = object->Parent()->World().Inverse() * (MiddleOf(posEnd) + beyond);
    moveTween = MoveLocalTo(*object, end, 1.5f).Ease(Ease::InOutSine).Loops(-1);
}

void HandTut::Carry(const Object& thing) {
    auto picture = thing.Get<ArtRenderer>();
    if (!picture || !picture->art) return;
    carried->art = picture->art;
    // Divided by the hand's own scale to match the original: a width of 2 at scale 0.5 needs 4.
    carried->object->GetBox()->SetSize(picture->Bounds().Size() / object->WorldScale().y);
    carried->object->Show();
}

void HandTut::ActiveHandTap(const Object& place) { ShowAt(MiddleOf(place), "Tap"); }

void HandTut::Update() {
    constexpr float patience = 4;
    isOldTouch &= input.IsHeld();
    // A new touch keeps the wait at 4 seconds, which run down after release. A touch already held
    // when the hand appeared is ignored until it ends.
    secondsAside = input.IsHeld() && !isOldTouch ? patience : secondsAside - gameTime.delta;
    // Only the alpha changes, because disabling the object would end the hand through OnDisable.
    group->SetAlpha(secondsAside > 0 ? 0 : 1);
}

void HandTut::Deactive() {
    isActiveHandTut = false;
    moveTween.Stop();
    object->Hide();
}

COMPONENT(HandTut, Component)
