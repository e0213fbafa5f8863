// Tweens run in game time and are dropped with their target. The newest on a property replaces the others.
//
//     MoveTo(ball, {2, 0}, 0.5).Ease(Ease::OutBack).Delay(0.2).OnDone(&level, [&] { level.AddPoint(1); });
//     co_await JumpTo(frog, leaf.Position(), 1, 1, 0.6);    // in a Routine or a Task
#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/scene/object.h"

class Renderer;

enum class Ease : int {
    OutQuad,
    Linear,  // the first is the default
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
};
/// From 0 to 1, with overshoot where the ease has it.
float Eased(Ease ease, float part);

enum class LoopKind : int { Restart, BackAndForth, Incremental };

/// A handle; dropping it leaves the tween running.
class Tween {
  public:
    Tween& Ease(::Ease ease);
    Tween& Delay(float seconds);
    /// A negative count loops forever.
    Tween& Loops(int count, LoopKind kind = LoopKind::Restart);
    /// Called at the end of each loop, the last one too; dropped when the owner is destroyed.
    Tween& OnLoop(const Trackable* owner, std::function<void()> call);
    /// Called after the exact end value is set; dropped when the owner is destroyed.
    Tween& OnDone(const Trackable* owner, std::function<void()> call);

    bool IsRunning() const;
    /// Calls nothing and leaves the value where it is; only a shake takes its offset back.
    void Stop();
    /// Jumps to the end, calling OnDone.
    void Complete();
    /// For co_await. The coroutine resumes however the tween ends: finished, stopped, replaced or without its target.
    operator Handle() const;

    struct State;
    std::shared_ptr<State> state;
};

Tween MoveTo(Object& object, Vector2 place, float seconds);
Tween MoveLocalTo(Object& object, Vector2 place, float seconds);
/// One axis alone leaves the other to another tween.
Tween MoveXTo(Object& object, float x, float seconds);
Tween MoveYTo(Object& object, float y, float seconds);
Tween MoveLocalXTo(Object& object, float x, float seconds);
Tween MoveLocalYTo(Object& object, float y, float seconds);
/// Straight from point to point, at one speed; the points are read now.
Tween MoveAlong(Object& object, std::vector<Vector2> places, float seconds);
/// The same on a smooth (Catmull-Rom) curve from the object's position through the points.
Tween MoveAlongCurve(Object& object, std::vector<Vector2> places, float seconds);
Tween JumpTo(Object& object, Vector2 place, float height, int hops, float seconds);
Tween ScaleTo(Object& object, Vector2 scale, float seconds);
Tween ScaleXTo(Object& object, float x, float seconds);
Tween ScaleYTo(Object& object, float y, float seconds);
/// The short way round.
Tween TurnTo(Object& object, float localAngle, float seconds);
/// By so many degrees, full turns too, and by what another such turn still lacks: who is spun again lands upright.
Tween TurnBy(Object& object, float degrees, float seconds);
Tween TurnAnglesTo(Object& object, Vector3 localAngles, float seconds);
/// A shake fades out, and is an offset on top of whatever else moves the object: finished, stopped or restarted, it
/// leaves nothing behind. `vibrato` is swings per second; `randomness` (0 to 180 degrees) is how far a swing may stray
/// from going straight back.
Tween ShakePlace(Object& object, float strength, float seconds, int vibrato = 10, float randomness = 90);
Tween ShakeAngle(Object& object, float degrees, float seconds, int vibrato = 10, float randomness = 90);
Tween ColorTo(Renderer& renderer, Color color, float seconds);
Tween FadeTo(Renderer& renderer, float alpha, float seconds);
/// Tweens any value of a target; a newer tween with the same `property` replaces it.
Tween Change(const Trackable& target, std::string_view property, float from, float to, float seconds,
             std::function<void(float)> set);

/// Whether a tween is moving it to another place.
bool IsTravelling(const Object& object);

/// Stops all tweens of a target. An object and each of its components are separate targets.
void StopTweens(const Trackable& target);

class Tweens {
  public:
    void Advance(float seconds);
    void Clear() { running.clear(); }
    size_t Count() const { return running.size(); }

    Tween Add(const Trackable& target, std::string_view property, float seconds, std::function<void(float)> apply);
    void Stop(const Trackable& target);
    bool IsTravelling(const Object& object) const;
    /// Degrees that a running TurnBy still lacks.
    float LeftToTurn(const Object& object) const;

  private:
    std::vector<std::shared_ptr<Tween::State>> running;
};
extern Tweens tweens;
