/*
 * Follows one finger through press, hold and release, and turns these into action lists.
 * PointerReader filters the calls and keeps isHeld; Pressable limits the press to a collider, and
 * Pullable moves the object and decides at the release whether it stays. A subclass that overrides
 * Pressed, Held or Released has to call its base to keep the lists running.
 */
#include "core/items/pressable.h"

#include "core/level/own_level.h"
#include "engine/graphics/renderer.h"
#include "engine/physics/collider.h"
#include "engine/physics/physics.h"

using Item::ActionForStepManager::DoAll;

// A control is called for every finger; input's own pointer state tells the first from the others.

bool PointerReader::IsUsable() const {
    return needsInput ? OwnLevel::IsInputOn(*object) : OwnLevel::IsPlaying(*object);
}

void PointerReader::OnPress(Vector2 place) {
    // A second finger fails here, as its place differs from the pointer's.
    if (isHeld || !input.IsPressed() || place != input.PointerInWorld() || input.ControlAt(place)) return;
    isHeld = true;
    Pressed(place);
}

void PointerReader::OnHold(Vector2 place) {
    if (!IsUsable()) CancelHold();
    if (isHeld && place == input.PointerInWorld()) Held(place);
}

void PointerReader::OnRelease(Vector2 place) {
    // isHeld is cleared before Released runs, so a CancelHold from within its actions cannot raise
    // a second one.
    if (input.IsReleased() && std::exchange(isHeld, false)) Released(place, !IsUsable());
}

void PointerReader::OnCancel() { CancelHold(); }

void PointerReader::CancelHold() {
    if (std::exchange(isHeld, false)) Released(input.PointerInWorld(), true);
}

void PointerReader::OnDisable() {
    Control::OnDisable();
    if (!object->IsDying()) CancelHold();
}

// On a collider

bool Pressable::Contains(Vector2 place) const {
    auto hit = physics.Pick(place);
    return hit && hit->object == object;
}

void Pressable::Pressed(Vector2) {
    if (auto collider = disableColliderItself ? Get<Collider>() : nullptr) collider->Off();
    DoAll(*this, PressActions);
}

void Pressable::Released(Vector2, bool) { DoAll(*this, ReleaseActions); }

// Pulled

void Pullable::Pressed(Vector2 place) {
    constexpr int draggedOrder = 100;
    home = object->LocalPosition();
    // Keeps the object from jumping to the finger: object at x 2, finger at 2.5 gives -0.5, so a
    // finger at 4 puts it at 3.5.
    grip = object->Position() - place;
    if (!Get<SortingGroup>()) {
        inFront = &object->Add<SortingGroup>();
        inFront->SetOrder(draggedOrder);
    }
    Pressable::Pressed(place);
}

void Pullable::Held(Vector2 place) {
    object->SetPosition(place + grip);
    Pressable::Held(place);
}

void Pullable::Released(Vector2 place, bool isCancelled) {
    Pressable::Released(place, isCancelled);
    // home is local and goes through the parent's transform, so the distance holds even if the
    // parent has moved.
    if (isCancelled || Distance(object->Position(), object->Parent()->World() * home) < distance) {
        object->SetLocalPosition(home);
        if (inFront) object->Remove(*std::exchange(inFront, nullptr));
        return;
    }
    PullOut();
}

void Pullable::PullOut() {
    if (auto collider = Get<Collider>()) collider->Off();
    PassHint();
    OnPulled();
    DoAll(*this, PulledActions);
}

COMPONENT(PointerReader, Component)
COMPONENT(Pressable, PointerReader)
COMPONENT(Pullable, Pressable)
