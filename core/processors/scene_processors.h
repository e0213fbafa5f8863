// Processors that show, switch, move, turn and scale the things of a scene.
#pragma once

#include "core/processors/change_processor.h"
#include "core/scenery/axis.h"
#include "engine/graphics/particles.h"
#include "engine/physics/collider.h"

namespace Processable {

// Shown and switched on

/// Sets a flag; Undo sets the opposite.
class SwitchProcessor : public Processor {
  public:
    // Nothing is recorded at setup, because Undo sends a fixed false and not the state found
    // before Do. A target that was already on before Do is therefore switched off by Undo.
    void Initialize() override {}
    void Do() override { Switch(true); }
    void Undo() override { Switch(false); }

  protected:
    // Do passes true and Undo passes false. What true stands for is up to the subclass: the
    // parameter is named on in those that enable and off in those that disable or stop.
    virtual void Switch(bool on) = 0;
};

class ShowGameObjectProcessor : public SwitchProcessor {
  public:
    Own<Object> target;
    FIELDS(ShowGameObjectProcessor, target)

  protected:
    void Switch(bool on) override;
};

class EnableBehavioursProcessor : public SwitchProcessor {
  public:
    std::vector<Ref<Component>> monoBehaviours;
    FIELDS(EnableBehavioursProcessor, monoBehaviours)

  protected:
    void Switch(bool on) override;
};

class EnableBehaviourProcessor : public SwitchProcessor {
  public:
    Ref<Component> monoBehaviour;
    FIELDS(EnableBehaviourProcessor, monoBehaviour)

  protected:
    void Switch(bool on) override;
};

class DisableColliderProcessor : public SwitchProcessor {
  public:
    Ref<Collider> targetCollider;
    FIELDS(DisableColliderProcessor, targetCollider)

  protected:
    // Do arrives here as true, read as off, so this class needs no inversion of its own.
    // EnableColliderProcessor reaches the same method with the value flipped.
    void Switch(bool off) override;
};

class DisableCollidersProcessor : public SwitchProcessor {
  public:
    std::vector<Ref<Collider>> allColliders;
    FIELDS(DisableCollidersProcessor, allColliders)

  protected:
    void Switch(bool off) override;
};

/// The same processor with the opposite value.
template <class Opposite>
class Reversed : public Opposite {
  protected:
    // The qualified name calls Opposite's version directly. A plain Switch call would be
    // dispatched back to this override and recurse without end. Do thus reaches Opposite with
    // false, and Undo with true.
    void Switch(bool on) override { Opposite::Switch(!on); }
};
using HideGameObjectProcessor = Reversed<ShowGameObjectProcessor>;
using DisableBehaviourProcessor = Reversed<EnableBehaviourProcessor>;
using DisableBehavioursProcessor = Reversed<EnableBehavioursProcessor>;

// Do sends true, Reversed flips it, and DisableColliderProcessor receives off = false; Undo ends
// there with off = true.
class EnableColliderProcessor : public Reversed<DisableColliderProcessor> {
  public:
    bool isEnableColliderOnSetupInitialized = false;

    // Unlike the plain switches, this one already acts at setup. With the default false the call
    // passes through Reversed and arrives as off = true, the same state that Undo gives; with true
    // the setup matches Do.
    void Initialize() override { Switch(isEnableColliderOnSetupInitialized); }

    FIELDS(EnableColliderProcessor, isEnableColliderOnSetupInitialized)
};

class StopVFXProcessor : public SwitchProcessor {
  public:
    Ref<Particles> ps;
    FIELDS(StopVFXProcessor, ps)

  protected:
    // True, coming from Do, means stop here, and false from Undo means the reverse.
    void Switch(bool off) override;
};

// Based on DoOnlyProcessor and not on SwitchProcessor, since a destroyed component can't be
// brought back by sending the opposite flag.
class DestroyBehaviourProcessor : public DoOnlyProcessor {
  public:
    Ref<Component> monoBehaviour;

    void Do() override;

    FIELDS(DestroyBehaviourProcessor, monoBehaviour)
};

// What they change

struct PlaceOf {
    using Target = Object;
    using Value = Vector2;
    // Get, Set and Move all work in world space, so a value read by Get can be handed back to Set
    // unchanged. A property that mixed spaces would put the object in the wrong place as soon as
    // its parent is away from the world's origin.
    static Value Get(const Target& object) { return object.Position(); }
    static void Set(Target& object, Value place) { object.SetPosition(place); }
    static Tween Move(Target& object, Value place, float seconds) { return MoveTo(object, place, seconds); }
};
// Offers the same functions as PlaceOf, but relative to the parent: the value stays valid while
// the parent itself moves.
struct LocalPlaceOf {
    using Target = Object;
    using Value = Vector2;
    static Value Get(const Target& object) { return object.LocalPosition(); }
    static void Set(Target& object, Value place) { object.SetLocalPosition(place); }
    static Tween Move(Target& object, Value place, float seconds) { return MoveLocalTo(object, place, seconds); }
};
struct ScaleOf {
    using Target = Object;
    using Value = Vector2;
    static Value Get(const Target& object) { return object.LocalScale(); }
    static void Set(Target& object, Value scale) { object.SetLocalScale(scale); }
    static Tween Move(Target& object, Value scale, float seconds) { return ScaleTo(object, scale, seconds); }
};
/// In the world.
struct AnglesOf {
    using Target = Object;
    using Value = Vector3;
    // Angles come as a Vector3, although places and scales here are Vector2, so that Axis can
    // choose X, Y or Z with PartOf.
    static Value Get(const Target& object);
    static void Set(Target& object, Value angles);
    /// Through the full difference, not the short way round.
    static Tween Move(Target& object, Value angles, float seconds);
};
// There is nothing halfway between two parents, so this property has no Move and can only be set
// at once.
struct ParentOf {
    using Target = Object;
    using Value = Ref<Object>;
    static Value Get(const Target& object) { return object.Parent(); }
    static void Set(Target& object, const Value& parent);
};

// Joins a property to the object named in target. A subclass then has to supply Wanted, and
// overrides Seconds and Easing where the change should take time.
template <class Property>
class ChangeObjectProcessor : public ChangeProcessor<Property> {
  public:
    Ref<Object> target;

  protected:
    Object* Changed() const override { return target.Get(); }
};

// One template serves position, rotation and scale, because everything specific to them sits in
// Property.
template <class Property>
class CopyProcessor : public ChangeObjectProcessor<Property> {
  public:
    Ref<Object> source;
    FIELDS(CopyProcessor, target, source)

  protected:
    std::optional<typename Property::Value> Wanted(Object&) const override {
        // Without a source there is no value to copy, and the empty optional says so instead of
        // dereferencing an empty Ref.
        if (!source) return {};
        // The source is read at the time of the call, so this is where it stands now and not where
        // it stood at setup. A source at world position (3, 1) makes CopyPositionProcessor want
        // (3, 1), whatever the two parents are.
        return Property::Get(*source);
    }
};
using CopyPositionProcessor = CopyProcessor<PlaceOf>;
using CopyRotationProcessor = CopyProcessor<AnglesOf>;
using CopyLocalScaleProcessor = CopyProcessor<ScaleOf>;

class SetParentProcessor : public ChangeObjectProcessor<ParentOf> {
  public:
    Ref<Object> newParent;
    FIELDS(SetParentProcessor, target, newParent)

  protected:
    // An empty newParent still gives an optional that holds a value, namely an empty Ref. That
    // differs from CopyProcessor, which returns no value at all when its source is missing.
    std::optional<Ref<Object>> Wanted(Object&) const override { return newParent; }
};

/// Moves the object to its parent's position; Undo does the same.
class ResetPositionProcessor : public Processor {
  public:
    Ref<Object> target;

    void Initialize() override {}
    void Do() override;
    void Undo() override { Do(); }

    FIELDS(ResetPositionProcessor, target)
};

// Works in the parent's space, so the offsets follow the parent's own turn and scale.
class MoveObjectProcessor : public ChangeObjectProcessor<LocalPlaceOf> {
  public:
    float moveLocalX = 0, moveLocalY = 0;  // away from where it was
    float duration = 0;
    FIELDS(MoveObjectProcessor, target, moveLocalX, moveLocalY, duration)

  protected:
    // The offset is added to origin, not to the current position, so repeated calls don't add up:
    // from an origin of (1, 2), offsets of 3 and 0 give (4, 2) each time. The origin must be
    // filled before this is called, as it is dereferenced here.
    std::optional<Vector2> Wanted(Object&) const override { return *origin + Vector2{moveLocalX, moveLocalY}; }
    float Seconds() const override { return duration; }
    ::Ease Easing() const override { return Ease::Linear; }
    bool TakesTimeBack() const override { return true; }
};

// Works in world space, unlike MoveObjectProcessor, so the point and the target may hang under
// different parents.
class MoveObjectToPointProcessor : public ChangeObjectProcessor<PlaceOf> {
  public:
    Ref<Object> point;
    float duration = 0;
    Ease ease = {};
    FIELDS(MoveObjectToPointProcessor, target, point, duration, ease)

  protected:
    std::optional<Vector2> Wanted(Object&) const override;
    float Seconds() const override { return duration; }
    ::Ease Easing() const override { return ease; }
};

class SetAxisPositionProcessor : public ChangeObjectProcessor<LocalPlaceOf> {
  public:
    // For a Vector2, PartOf finds a coordinate only for X and Y. With None, the default, or Z it
    // returns null, and WithPart then hands the vector back unchanged.
    Axis axis = Axis::None;
    float localValue = 0;

    /// The other axis stays where it is now.
    void Undo() override;

    FIELDS(SetAxisPositionProcessor, target, axis, localValue)

  protected:
    std::optional<Vector2> Wanted(Object& object) const override;
};

class ScaleObjectProcessor : public ChangeObjectProcessor<ScaleOf> {
  public:
    // A final local scale, not a factor: an object at scale 2 with the default {1, 1} goes to 1
    // and doesn't stay at 2.
    Vector2 targetScale = {1, 1};
    float timeToScale = 0;
    Ease esaing = {};
    FIELDS(ScaleObjectProcessor, target, targetScale, timeToScale, esaing)

  protected:
    std::optional<Vector2> Wanted(Object&) const override { return targetScale; }
    float Seconds() const override { return timeToScale; }
    ::Ease Easing() const override { return esaing; }
};

/// One angle changes, the others stay.
class RotateObjectAroundProcessor : public ChangeObjectProcessor<AnglesOf> {
  public:
    float angle = 0;
    // Z turns a flat picture within its own plane, while X and Y tilt it out of that plane.
    Axis axis = Axis::Z;
    // Returned by Seconds, so this is how long the turn takes and not a wait before it.
    float timer = 0;

    void Do() override;

    FIELDS(RotateObjectAroundProcessor, target, angle, axis, timer)

  protected:
    std::optional<Vector3> Wanted(Object& object) const override;
    float Seconds() const override { return timer; }
    ::Ease Easing() const override { return Ease::Linear; }
};

/// The angles of its own object, with one of them replaced, are given to the target.
class SetRotateAxisAngleProcessor : public ChangeObjectProcessor<AnglesOf> {
  public:
    Axis axis = Axis::Z;
    float angleValue = 0;

    // Replaces the setup of ChangeProcessor with nothing, so no work is done before the first Do.
    void Initialize() override {}
    void Do() override;

    FIELDS(SetRotateAxisAngleProcessor, target, axis, angleValue)

  protected:
    std::optional<Vector3> Wanted(Object& object) const override;
};

/// Flips the target when it has passed the point.
class LookAtPointProcessor : public DoOnlyProcessor {
  public:
    Ref<Object> target, point;
    Axis axis = Axis::X;

    void Do() override;

    FIELDS(LookAtPointProcessor, target, point, axis)
};

class JumpProcessor : public DoOnlyProcessor {
  public:
    Ref<Object> target, targetPoint;
    float jumpPower = 1;  // height
    int numberOfJumps = 1;
    float duration = 0;

    void Do() override;

    FIELDS(JumpProcessor, target, targetPoint, jumpPower, numberOfJumps, duration)
};

class ShakeRotationProcessor : public DoOnlyProcessor {
  public:
    Ref<Object> target;
    float duration = 0, strength = 0;

    void Do() override;

    FIELDS(ShakeRotationProcessor, target, duration, strength)
};

}  // namespace Processable
