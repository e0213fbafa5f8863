// Values that glide: in game time, tied to their target, the newest on a property wins.
//
//     MoveTo(ball, {2, 0}, 0.5).Ease(Ease::OutBack).Delay(0.2).OnDone(&level, [&] { level.AddPoint(1); });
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
    /// Below 0: for ever.
    Tween& Loops(int count, LoopKind kind = LoopKind::Restart);
    /// After every change of the value.
    Tween& OnStep(std::function<void()> call);
    /// After the exact end value is set; dropped when the owner is gone.
    Tween& OnDone(const Trackable* owner, std::function<void()> call);

    bool IsRunning() const;
    /// Leaves the value where it is and calls nothing.
    void Stop();
    /// Jumps to the end with its last step and OnDone.
    void Complete();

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
Tween JumpTo(Object& object, Vector2 place, float height, int hops, float seconds);
Tween ScaleTo(Object& object, Vector2 scale, float seconds);
/// The short way round.
Tween TurnTo(Object& object, float localAngle, float seconds);
/// By so many degrees, full turns too.
Tween TurnBy(Object& object, float degrees, float seconds);
Tween TurnAnglesTo(Object& object, Vector3 localAngles, float seconds);
Tween ShakePlace(Object& object, float strength, float seconds, int swings = 10);
Tween ShakeAngle(Object& object, float degrees, float seconds, int swings = 10);
Tween ColorTo(Renderer& renderer, Color color, float seconds);
Tween FadeTo(Renderer& renderer, float alpha, float seconds);
/// Any value of a target; `property` names it, so that the newest wins.
Tween Change(const Trackable& target, std::string_view property, float from, float to, float seconds,
             std::function<void(float)> set);

/// All of one target: an object, its renderer and a camera are targets of their own.
void StopTweens(const Trackable& target);

class Tweens {
  public:
    void Advance(float seconds);
    void Clear() { running.clear(); }
    size_t Count() const { return running.size(); }

    Tween Add(const Trackable& target, std::string_view property, float seconds, std::function<void(float)> apply);
    void Stop(const Trackable& target);

  private:
    std::vector<std::shared_ptr<Tween::State>> running;
};
extern Tweens tweens;
