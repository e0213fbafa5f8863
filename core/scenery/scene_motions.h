// Things that move by themselves from the start of their scene: they swing, turn, fall, pass by.
//
//     - ChangePositionLoop: {changeAxisValues: {TargetAxis: Y, Start: 0, End: 0.2, Duration: 1}}
//     - MovingObjectTimer: {start: Left, end: Right, horizontal: true, duration: 5}
//
// Each moves `target`, or its own object when that is null.
#pragma once

#include <vector>

#include "core/scenery/axis.h"
#include "engine/base/event.h"
#include "engine/graphics/picture.h"
#include "engine/physics/collider.h"
#include "engine/platform/sound.h"
#include "engine/scene/own.h"

/// A number that swings between two ends at one speed.
class ChangeAxisValue {
  public:
    Axis TargetAxis = Axis::None;
    float Start = 0, End = 0, Duration = 1;
    float Current = 0, Timer = 0;

    void SetStart();
    void SetTimer(float seconds) { Timer = std::clamp(seconds, 0.f, Duration); }
    void UpdateCurrent();
    void SetCurrentValue(Vector3& vector) const { vector = WithPart(vector, TargetAxis, Current); }
    void ReduceEndValue(float value) { End -= value; }

    FIELDS(ChangeAxisValue, TargetAxis, Start, End, Duration)

  private:
    bool isGoingToEnd = true;
};

/// Base of the three ping-pong motions; axes without a value are left alone.
class ChangeLoop : public Component {
  public:
    std::vector<ChangeAxisValue> changeAxisValues;
    Own<Object> target;

    void Start() override;
    void Update() override;

    FIELDS(ChangeLoop, changeAxisValues, target)

  protected:
    virtual Vector3 Base(const Object& moved) const = 0;
    virtual void Set(Object& moved, Vector3 value) = 0;

  private:
    void Apply();

    Vector3 base;
};
class ChangePositionLoop : public ChangeLoop {
    Vector3 Base(const Object& moved) const override;
    void Set(Object& moved, Vector3 value) override { moved.SetLocalPosition({value.x, value.y}); }
};
class ChangeScaleLoop : public ChangeLoop {
    Vector3 Base(const Object& moved) const override;
    void Set(Object& moved, Vector3 value) override { moved.SetLocalScale({value.x, value.y}); }
};
class ChangeRotationLoop : public ChangeLoop {
  public:
    Vector3 eulerAngle;

    void ReduceZEndValue(float value);

    FIELDS(ChangeRotationLoop, eulerAngle)
    OPERATIONS(ChangeRotationLoop, ReduceZEndValue)

  protected:
    Vector3 Base(const Object&) const override { return eulerAngle; }
    void Set(Object& moved, Vector3 value) override { moved.SetLocalAngles(value); }
};

/// Jumps between two angles.
class ChangeRotationAfter : public Component {
  public:
    Own<Object> target;
    Vector3 firstAngle, secondAngle;
    float waitTime = 2;
    bool rotatingToSecond = true;

    void OnEnable() override { Turn(); }

    FIELDS(ChangeRotationAfter, target, firstAngle, secondAngle, waitTime, rotatingToSecond)

  private:
    Routine Turn();
};

/// Alternates between two angles about one axis.
class RotateObjectTimer : public Component {
  public:
    Own<Object> target;
    Axis axis = Axis::Z;
    float startAngle = 0, endAngle = 0;
    float duration = 1;

    void OnEnable() override { Turn(); }

    FIELDS(RotateObjectTimer, target, axis, startAngle, endAngle, duration)

  private:
    Routine Turn();
};

/// Circles round something.
class RotateAroundZ : public Component {
  public:
    Ref<Object> target;
    float rotationSpeed = 50;  // degrees a second

    void Update() override;
    void SetRotationSpeed(float value) { rotationSpeed = value; }
    void ReduceSpeed(float value) { rotationSpeed -= value; }

    FIELDS(RotateAroundZ, target, rotationSpeed)
    OPERATIONS(RotateAroundZ, SetRotationSpeed, ReduceSpeed)
};

/// Shuttles between two places.
class MovingObjectTimer : public Component {
  public:
    Own<Object> target;
    Ref<Object> start, end;
    bool horizontal = false, vertical = false;
    float duration = 1;
    bool restartOnEnable = false;
    bool oneTimeOnly = false;
    Event<> OnChangeDirection;

    void Start() override { Restart(false); }
    void OnEnable() override;
    void Update() override;
    void Restart(bool fromEnd);

    FIELDS(MovingObjectTimer, target, start, end, horizontal, vertical, duration, restartOnEnable, oneTimeOnly)
    OPERATIONS(MovingObjectTimer, Restart)

  private:
    bool isGoingToEndPoint = true;
    float timer = 0;
};

/// Sails down to its target.
class Leaf : public Component {
  public:
    Ref<Object> target;
    float fallDuration = 2;
    float driftStrength = 1;
    float rotationSpeed = 30;  // degrees a second

    void Start() override { startPosition = object->Position(); }
    void Update() override;

    FIELDS(Leaf, target, fallDuration, driftStrength, rotationSpeed)

  private:
    Vector2 startPosition;
    float elapsedTime = 0;
};

/// An endless background of three tiles that scroll left; neighbours are mirrored, so that their edges match.
class ParallaxBackgroundScrolling : public Component {
  public:
    Ref<Object> bg1, bg2, bg3;  // left, middle, right
    float parallaxSpeed = 1;    // world units a second

    void Start() override;
    void Update() override;

    FIELDS(ParallaxBackgroundScrolling, bg1, bg2, bg3, parallaxSpeed)

  private:
    void MirrorNeighbours();

    float bgWidth = 0;
};

/// A dream that leans into the view while whoever has it is still there.
class LeaningDream : public Component {
  public:
    void Awake() override { home = object->LocalPosition().x; }
    void LateUpdate() override;

  private:
    float home = 0;
};

class DisableCoilliderOnAwake : public Component {
  public:
    Ref<Collider> targetCollider;

    void Awake() override;

    FIELDS(DisableCoilliderOnAwake, targetCollider)
};

/// Which of two characters a scene shows on this device.
class ChangeCharacter : public Component {
  public:
    Ref<Object> charAndriod, charIos;

    void Start() override;

    FIELDS(ChangeCharacter, charAndriod, charIos)
};

/// Which of two arrangements a scene shows, as the remote settings say.
class ChangeVersion : public Component {
  public:
    Ref<Object> itemMax, itemPlot, itemIron, itemIos, VietNamTime, shadownSmall, shadownBig;

    void Start() override;
    void Setup();

    FIELDS(ChangeVersion, itemMax, itemPlot, itemIron, itemIos, VietNamTime, shadownSmall, shadownBig)
    OPERATIONS(ChangeVersion, Setup)

  private:
    void Choose(const Ref<Object>& otherwise);
};
