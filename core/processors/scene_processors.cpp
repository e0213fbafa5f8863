/*
 * Carries out what processor trees do to scene objects: showing, enabling, moving and turning
 * them. The on/off processors supply a Switch, and several placing ones supply Wanted, which
 * computes the value to reach or returns nothing when there is none. Others override Do and act
 * directly. Angles go through AnglesOf, which mixes local x and y with a z that includes the turn
 * of the parents, so they must not be passed on as plain local angles.
 */
#include "core/processors/scene_processors.h"

#include "engine/scene/own.h"

namespace Processable {

// Shown and switched on

void ShowGameObjectProcessor::Switch(bool on) {
    if (auto shown = target.Of(Host())) shown->SetShown(on);
}
void EnableBehavioursProcessor::Switch(bool on) { SwitchAll(monoBehaviours, on); }
void EnableBehaviourProcessor::Switch(bool on) {
    if (monoBehaviour) monoBehaviour->SetEnabled(on);
}
// The flag means off, so it is inverted for SetEnabled: Switch(true) disables the collider.
void DisableColliderProcessor::Switch(bool off) {
    if (targetCollider) targetCollider->SetEnabled(!off);
}
void DisableCollidersProcessor::Switch(bool off) { SwitchAll(allColliders, !off); }

// Here too true means off: it stops the effect, and false plays it again.
void StopVFXProcessor::Switch(bool off) {
    if (!ps) return;
    if (off)
        ps->Stop();
    else
        ps->Play();
}

void DestroyBehaviourProcessor::Do() {
    // Removes only the component; the object that carried it stays.
    if (monoBehaviour) monoBehaviour->object->Remove(*monoBehaviour);
}

// Placement

Vector3 AnglesOf::Get(const Object& object) {
    Vector3 angles = object.LocalAngles();
    return {angles.x, angles.y, object.Angle()};
}
void AnglesOf::Set(Object& object, Vector3 angles) {
    // The z written here is only a placeholder. SetAngle must come second, or this 0 would replace
    // the angle it had set.
    object.SetLocalAngles({angles.x, angles.y, 0});
    object.SetAngle(angles.z);
}
Tween AnglesOf::Move(Object& object, Vector3 angles, float seconds) {
    // The tween works on local angles, so the parents' share is taken off z. With parents turned
    // by 30, a wanted 90 becomes a local 60.
    float turnOfParents = object.Angle() - object.LocalAngle();
    return TurnAnglesTo(object, {angles.x, angles.y, angles.z - turnOfParents}, seconds);
}

void ParentOf::Set(Object& object, const Ref<Object>& parent) {
    // An object must not be put under something inside itself, which would close a loop in the
    // tree. Without a parent it stays where it is.
    if (parent && !parent->IsInside(object)) object.SetParent(*parent);
}

void ResetPositionProcessor::Do() {
    if (target) target->SetLocalPosition({});
}

std::optional<Vector2> MoveObjectToPointProcessor::Wanted(Object&) const {
    // Without a point there is no wanted position. Otherwise it is read at the moment of asking,
    // so a point that has moved counts at its new place.
    if (!point) return {};
    return point->Position();
}

std::optional<Vector2> SetAxisPositionProcessor::Wanted(Object& object) const {
    return WithPart(object.LocalPosition(), axis, localValue);
}
void SetAxisPositionProcessor::Undo() {
    if (!target || !origin) return;
    // Puts back one axis only and leaves later movement along the other. If y was 5 at the origin
    // and the object is now at (7, 9), undoing axis y gives (7, 5).
    if (auto before = PartOf(*origin, axis)) target->SetLocalPosition(WithPart(target->LocalPosition(), axis, *before));
}

void RotateObjectAroundProcessor::Do() {
    Initialize();
    ChangeObjectProcessor::Do();
}
std::optional<Vector3> RotateObjectAroundProcessor::Wanted(Object& object) const {
    // The two other angles are those the object has now, unlike in SetRotateAxisAngleProcessor,
    // which takes them from origin.
    return WithPart(AnglesOf::Get(object), axis, angle);
}

void SetRotateAxisAngleProcessor::Do() {
    // Must be set before the base runs, because Wanted reads origin without a test. The angles are
    // those of the host, not of the object handed to Wanted.
    origin = AnglesOf::Get(Host());
    ChangeObjectProcessor::Do();
}
std::optional<Vector3> SetRotateAxisAngleProcessor::Wanted(Object&) const {
    return WithPart(*origin, axis, angleValue);
}

void LookAtPointProcessor::Do() {
    if (!target || !point) return;
    Vector2 past = target->Position() - point->Position();
    Vector3 angles = AnglesOf::Get(*target);
    auto distance = PartOf(past, axis);
    // Turns only a target that lies beyond the point on the chosen axis. With the target at x 5
    // and the point at x 3 the difference is 2, so 180 is added to the x angle; at x 1 it is -2
    // and nothing changes. Equal positions change nothing either.
    if (distance && *distance > 0) AnglesOf::Set(*target, WithPart(angles, axis, *PartOf(angles, axis) + 180));
}

void JumpProcessor::Do() {
    if (target && targetPoint) JumpTo(*target, targetPoint->Position(), jumpPower, numberOfJumps, duration);
}
void ShakeRotationProcessor::Do() {
    if (target) ShakeAngle(*target, strength, duration);
}

}  // namespace Processable

COMPONENT(Processable::ShowGameObjectProcessor, Processable::Processor)
COMPONENT(Processable::HideGameObjectProcessor, Processable::ShowGameObjectProcessor)
COMPONENT(Processable::EnableBehaviourProcessor, Processable::Processor)
COMPONENT(Processable::DisableBehaviourProcessor, Processable::EnableBehaviourProcessor)
COMPONENT(Processable::EnableBehavioursProcessor, Processable::Processor)
COMPONENT(Processable::DisableBehavioursProcessor, Processable::EnableBehavioursProcessor)
COMPONENT(Processable::StopVFXProcessor, Processable::Processor)
COMPONENT(Processable::DestroyBehaviourProcessor, Processable::Processor)
COMPONENT(Processable::DisableColliderProcessor, Processable::Processor)
COMPONENT(Processable::EnableColliderProcessor, Processable::DisableColliderProcessor)
COMPONENT(Processable::DisableCollidersProcessor, Processable::Processor)
COMPONENT(Processable::CopyPositionProcessor, Processable::Processor)
COMPONENT(Processable::CopyRotationProcessor, Processable::Processor)
COMPONENT(Processable::CopyLocalScaleProcessor, Processable::Processor)
COMPONENT(Processable::SetParentProcessor, Processable::Processor)
COMPONENT(Processable::ResetPositionProcessor, Processable::Processor)
COMPONENT(Processable::MoveObjectProcessor, Processable::Processor)
COMPONENT(Processable::MoveObjectToPointProcessor, Processable::Processor)
COMPONENT(Processable::SetAxisPositionProcessor, Processable::Processor)
COMPONENT(Processable::ScaleObjectProcessor, Processable::Processor)
COMPONENT(Processable::RotateObjectAroundProcessor, Processable::Processor)
COMPONENT(Processable::SetRotateAxisAngleProcessor, Processable::Processor)
COMPONENT(Processable::LookAtPointProcessor, Processable::Processor)
COMPONENT(Processable::JumpProcessor, Processable::Processor)
COMPONENT(Processable::ShakeRotationProcessor, Processable::Processor)
