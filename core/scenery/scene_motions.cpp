/*
 * Moves, turns and scales objects on their own, frame by frame, and shows or hides some parts of a
 * scene. Motions with an end add gameTime.delta to a timer, make a part from 0 to 1 of it with
 * Fraction and mix two ends by that part; steady ones multiply a speed by the delta, and the two
 * Turn routines jump and wait. ChangeLoop runs the swing for its subclasses, which say what vector
 * it begins from and where the result goes.
 */
#include "core/scenery/scene_motions.h"

#include "core/audio/audio_ctrl.h"
#include "engine/graphics/camera.h"
#include "engine/scene/own.h"
#include "engine/scene/scene.h"
#include "sdk/foundation/player_prefs_util.h"

// A duration of zero or less counts as over and gives 1, so nothing is divided by zero.
static float Fraction(float timer, float duration) { return duration > 0 ? std::clamp(timer / duration, 0.f, 1.f) : 1; }

// Swinging values

void ChangeAxisValue::SetStart() { isGoingToEnd = true; }

// The value is worked out before the direction flips, so the frame that reaches Duration shows the
// end itself. With Start 0, End 0.2 and Duration 1, a timer of 0.25 gives 0.05 on the way out and
// 0.15 on the way back.
void ChangeAxisValue::UpdateCurrent() {
    float part = Fraction(Timer, Duration);
    Current = isGoingToEnd ? Mix(Start, End, part) : Mix(End, Start, part);
    if (Timer < Duration) return;
    Timer = 0;
    isGoingToEnd = !isGoingToEnd;
}

void ChangeLoop::Start() {
    auto moved = target.Of(*object);
    if (!moved) return;
    // Read once: Apply writes the whole vector on each frame, so an axis without a value is put
    // back to what it was here.
    base = Base(*moved);
    for (auto& value : changeAxisValues) {
        value.SetStart();
        value.SetTimer(0);
    }
    Apply();
}
void ChangeLoop::Update() {
    for (auto& value : changeAxisValues) value.SetTimer(value.Timer + gameTime.delta);
    Apply();
}
void ChangeLoop::Apply() {
    for (auto& value : changeAxisValues) {
        value.UpdateCurrent();
        value.SetCurrentValue(base);
    }
    if (auto moved = target.Of(*object)) Set(*moved, base);
}

Vector3 ChangePositionLoop::Base(const Object& moved) const {
    return {moved.LocalPosition().x, moved.LocalPosition().y, 0};
}
Vector3 ChangeScaleLoop::Base(const Object& moved) const { return {moved.LocalScale().x, moved.LocalScale().y, 1}; }
// The timer is kept, so a swing under way shifts at once: halfway from 0 to 30 is 15, and after a
// reduction by 10 it is 10.
void ChangeRotationLoop::ReduceZEndValue(float value) {
    for (auto& one : changeAxisValues)
        if (one.TargetAxis == Axis::Z) one.ReduceEndValue(value);
}

// Turning

Routine ChangeRotationAfter::Turn() {
    if (auto turned = target.Of(*object)) turned->SetLocalAngles(firstAngle);
    for (;;) {
        co_await Seconds(waitTime);
        if (auto turned = target.Of(*object)) turned->SetLocalAngles(rotatingToSecond ? secondAngle : firstAngle);
        // The flag is a field and outlives the routine, so a later Turn shows firstAngle and then
        // makes the jump that was due.
        rotatingToSecond = !rotatingToSecond;
    }
}

Routine RotateObjectTimer::Turn() {
    for (bool isAtEnd = false;; isAtEnd = !isAtEnd) {
        if (auto turned = target.Of(*object))
            turned->SetLocalAngles(WithPart(Vector3(), axis, isAtEnd ? endAngle : startAngle));
        co_await Seconds(duration);
    }
}

void RotateAroundZ::Update() {
    if (!target) return;
    float degrees = rotationSpeed * gameTime.delta;
    Vector2 center = target->Position();
    object->SetPosition(center + Affine::Turned(degrees).Direction(object->Position() - center));
    object->SetLocalAngle(object->LocalAngle() + degrees);
}

// Moving

void MovingObjectTimer::OnEnable() {
    if (restartOnEnable) Restart(false);
}
void MovingObjectTimer::Restart(bool fromEnd) {
    isGoingToEndPoint = !fromEnd;
    timer = 0;
    auto& from = fromEnd ? end : start;
    if (auto moved = target.Of(*object); moved && from) moved->SetPosition(from->Position());
}
void MovingObjectTimer::Update() {
    auto moved = target.Of(*object);
    if (!moved || !start || !end) return;
    timer = std::min(timer + gameTime.delta, duration);
    Vector2 from = start->Position(), to = end->Position(), now = moved->Position();
    if (!isGoingToEndPoint) std::swap(from, to);
    Vector2 place = Mix(from, to, Fraction(timer, duration));
    moved->SetPosition({horizontal ? place.x : now.x, vertical ? place.y : now.y});
    // With oneTimeOnly the timer stays full: the object is held at the end on each frame, and
    // OnChangeDirection is not raised.
    if (timer < duration || oneTimeOnly) return;
    timer = 0;
    isGoingToEndPoint = !isGoingToEndPoint;
    OnChangeDirection();
}

void Leaf::Update() {
    if (!target || elapsedTime >= fallDuration) return;
    elapsedTime += gameTime.delta;
    Vector2 place = Mix(startPosition, target->Position(), Fraction(elapsedTime, fallDuration));
    float drift = std::sin(float(gameTime.now)) * driftStrength * gameTime.delta;
    object->SetPosition(place + Vector2{drift, 0});
    object->SetLocalAngle(object->LocalAngle() + rotationSpeed * gameTime.delta);
}

void ParallaxBackgroundScrolling::Start() {
    auto picture = bg2 ? bg2->Get<Renderer>() : nullptr;
    // Without a picture bgWidth stays 0, and Update scrolls the tiles without moving one to the
    // back.
    if (!picture) return;
    bgWidth = picture->Bounds().Size().x;
    Vector2 middle = bg2->Position(), step{bgWidth, 0};
    if (bg1) bg1->SetPosition(middle - step);
    if (bg3) bg3->SetPosition(middle + step);
    MirrorNeighbours();
}
void ParallaxBackgroundScrolling::MirrorNeighbours() {
    for (auto& neighbour : {bg1, bg3})
        if (neighbour) neighbour->SetLocalScale({-bg2->LocalScale().x, 1});
}
void ParallaxBackgroundScrolling::Update() {
    if (!bg1 || !bg2 || !bg3) return;
    for (auto& tile : {bg1, bg2, bg3}) tile->SetPosition(tile->Position() - Vector2{parallaxSpeed * gameTime.delta, 0});
    // Waits until the middle tile is one width left of world zero. With a width of 10 the tiles
    // are then at -20, -10 and 0; the first goes to 10, and the swaps make the old middle the left
    // one and the old right the middle.
    if (bgWidth <= 0 || bg2->Position().x > -bgWidth) return;
    bg1->SetPosition(bg3->Position() + Vector2{bgWidth, 0});
    std::swap(bg1, bg2);
    std::swap(bg2, bg3);
    MirrorNeighbours();
}

// Switches

void DisableCoilliderOnAwake::Awake() {
    if (targetCollider) targetCollider->SetEnabled(false);
}

void ChangeCharacter::Start() {
    SetShown(charIos, false);
    SetShown(charAndriod, true);
}

// itemPlot is not among those hidden here, so Start hides it beforehand; otherwise it could stay
// visible beside VietNamTime.
void ChangeVersion::Choose(const Ref<Object>& otherwise) {
    for (auto& thing : {itemMax, itemIron, itemIos, shadownSmall, shadownBig, VietNamTime}) SetShown(thing, false);
    if (PlayerPrefsUtil::cf_viet_nam_time == 1 && VietNamTime) {
        SetShown(VietNamTime, true);
        SetShown(shadownBig, true);
    } else {
        SetShown(shadownSmall, true);
        SetShown(otherwise, true);
    }
}
void ChangeVersion::Start() {
    SetShown(itemPlot, false);
    Choose(itemPlot);
}
void ChangeVersion::Setup() { Choose(itemMax); }

void LeaningDream::LateUpdate() {
    constexpr float furthest = 0.8f, halfWidth = 0.75f;
    const Rect view = Camera::Main()->View();
    // Taken from the parent and home, not from the present place, so that one frame's lean does
    // not feed the next. If the view ends at 5, a dream at 5 moves by -0.75; one at 6 would need
    // -1.75 and gets -0.8.
    const float at = object->Parent()->Position().x + home;
    const float inside = std::clamp(at, view.min.x + halfWidth, view.max.x - halfWidth);
    object->SetLocalPosition({home + std::clamp(inside - at, -furthest, furthest), object->LocalPosition().y});
}

COMPONENT(ChangeLoop, Component)
COMPONENT(ChangePositionLoop, ChangeLoop)
COMPONENT(ChangeScaleLoop, ChangeLoop)
COMPONENT(ChangeRotationLoop, ChangeLoop)
COMPONENT(ChangeRotationAfter, Component)
COMPONENT(RotateObjectTimer, Component)
COMPONENT(RotateAroundZ, Component)
COMPONENT(MovingObjectTimer, Component)
COMPONENT(Leaf, Component)
COMPONENT(ParallaxBackgroundScrolling, Component)
COMPONENT(LeaningDream, Component)
COMPONENT(DisableCoilliderOnAwake, Component)
COMPONENT(ChangeCharacter, Component)
COMPONENT(ChangeVersion, Component)

// Parts of scenes from elsewhere that have nothing to do here
class Auto : public Component {};
class PartsRendererCustomMaterials : public Component {};
COMPONENT(Auto, Component)
COMPONENT(PartsRendererCustomMaterials, Component)
