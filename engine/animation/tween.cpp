#include "engine/animation/tween.h"

#include <algorithm>
#include <optional>

#include "engine/base/log.h"
#include "engine/graphics/renderer.h"

Tweens tweens;

float Eased(Ease ease, float t) {
    auto power = [](float base, int n) {
        float value = base;
        while (--n) value *= base;
        return value;
    };
    // Every family is told by its "in" half; "out" is that backwards, "in-out" one after the other.
    auto shaped = [&](auto in, int kind) {
        if (kind == 0) return in(t);
        if (kind == 1) return 1 - in(1 - t);
        return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
    };
    auto kindFrom = [&](Ease first) { return int(ease) - int(first); };
    auto polynomial = [&](int n, Ease first) { return shaped([&](float x) { return power(x, n); }, kindFrom(first)); };

    switch (ease) {
        case Ease::Linear:
            return t;
        case Ease::InQuad:
            return t * t;
        case Ease::OutQuad:
            return 1 - (1 - t) * (1 - t);
        case Ease::InOutQuad:
            return t < 0.5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t);
        case Ease::InSine:
        case Ease::OutSine:
        case Ease::InOutSine:
            return shaped([](float x) { return 1 - std::cos(x * Pi / 2); }, kindFrom(Ease::InSine));
        case Ease::InCubic:
        case Ease::OutCubic:
        case Ease::InOutCubic:
            return polynomial(3, Ease::InCubic);
        case Ease::InQuart:
        case Ease::OutQuart:
        case Ease::InOutQuart:
            return polynomial(4, Ease::InQuart);
        case Ease::InQuint:
        case Ease::OutQuint:
        case Ease::InOutQuint:
            return polynomial(5, Ease::InQuint);
        case Ease::InExpo:
        case Ease::OutExpo:
        case Ease::InOutExpo:
            return shaped([](float x) { return x <= 0   ? 0
                                               : x >= 1 ? 1
                                                        : std::exp2(10 * x - 10); },
                          kindFrom(Ease::InExpo));
        case Ease::InCirc:
        case Ease::OutCirc:
        case Ease::InOutCirc:
            return shaped([](float x) { return 1 - std::sqrt(std::max(0.f, 1 - x * x)); }, kindFrom(Ease::InCirc));
        case Ease::InBack:
        case Ease::OutBack:
        case Ease::InOutBack:
            return shaped([](float x) { return x * x * (2.70158f * x - 1.70158f); }, kindFrom(Ease::InBack));
        case Ease::InElastic:
        case Ease::OutElastic:
        case Ease::InOutElastic:
            return shaped(
                [](float x) {
                    if (x <= 0 || x >= 1) return std::clamp(x, 0.f, 1.f);
                    return -std::exp2(10 * x - 10) * std::sin((10 * x - 10.75f) * 2 * Pi / 3);
                },
                kindFrom(Ease::InElastic));
        case Ease::InBounce:
        case Ease::OutBounce:
        case Ease::InOutBounce:
            return shaped(
                [](float x) {
                    x = 1 - x;
                    float bounce = 7.5625f;
                    if (x < 1 / 2.75f) return 1 - bounce * x * x;
                    float middle = x < 2 / 2.75f ? 1.5f : x < 2.5f / 2.75f ? 2.25f : 2.625f;
                    float floor = x < 2 / 2.75f ? 0.75f : x < 2.5f / 2.75f ? 0.9375f : 0.984375f;
                    x -= middle / 2.75f;
                    return 1 - (bounce * x * x + floor);
                },
                kindFrom(Ease::InBounce));
    }
    return t;
}

struct Tween::State {
    Ref<const Trackable> target;
    std::string property;
    std::function<void(float)> apply;  // the eased part; takes its start value on the first call
    float seconds = 0, passed = 0, delay = 0;
    int loops = 1;
    LoopKind loopKind = LoopKind::Restart;
    ::Ease ease = ::Ease::OutQuad;
    std::function<void()> onStep, onDone;
    Ref<const Trackable> doneOwner;
    bool hasOwner = false, isOver = false;

    void Set(float passedNow) {
        float round = seconds > 0 ? passedNow / seconds : float(loops < 0 ? 1 : loops);
        int full = int(round);
        if (loops >= 0 && full >= loops) full = std::max(0, loops - 1);
        float part = std::clamp(round - float(full), 0.f, 1.f);
        if (loopKind == LoopKind::BackAndForth && full % 2) part = 1 - part;
        float value = Eased(ease, part);
        if (loopKind == LoopKind::Incremental) value += float(full);
        apply(value);
        if (onStep) onStep();
    }
    void Finish() {
        isOver = true;
        if (onDone && (!hasOwner || doneOwner)) std::exchange(onDone, {})();
    }
};

Tween& Tween::Ease(::Ease ease) { return state->ease = ease, *this; }
Tween& Tween::Delay(float seconds) { return state->delay = seconds, *this; }
Tween& Tween::Loops(int count, LoopKind kind) { return state->loops = count, state->loopKind = kind, *this; }
Tween& Tween::OnStep(std::function<void()> call) { return state->onStep = std::move(call), *this; }
Tween& Tween::OnDone(const Trackable* owner, std::function<void()> call) {
    state->doneOwner = owner;
    state->hasOwner = owner != nullptr;
    state->onDone = std::move(call);
    return *this;
}
bool Tween::IsRunning() const { return state && !state->isOver; }
void Tween::Stop() {
    if (state) state->isOver = true;
}
void Tween::Complete() {
    if (!IsRunning() || !state->target) return;
    state->isOver = true;  // before the last step: that may start a new one on the same property
    state->Set(state->seconds * float(std::max(1, state->loops)));
    state->Finish();
}

Tween Tweens::Add(const Trackable& target, std::string_view property, float seconds, std::function<void(float)> apply) {
    for (auto& old : running)
        if (old->target == &target && old->property == property) old->isOver = true;
    auto state = std::make_shared<Tween::State>();
    state->target = &target;
    state->property = property;
    state->seconds = seconds;
    state->apply = std::move(apply);
    running.push_back(state);
    Tween tween;
    tween.state = state;
    return tween;
}

void Tweens::Advance(float seconds) {
    if (seconds <= 0) return;
    for (size_t i = 0, count = running.size(); i < count && i < running.size(); ++i) {
        auto tween = running[i];
        if (!tween->target) tween->isOver = true;
        if (tween->isOver) continue;
        float step = seconds;
        if (tween->delay > 0) {
            tween->delay -= step;
            if (tween->delay > 0) continue;
            step = -tween->delay;
        }
        tween->passed += step;
        bool isLast = tween->loops >= 0 && tween->passed >= tween->seconds * float(tween->loops) - 1e-5f;
        try {
            tween->Set(isLast ? tween->seconds * float(tween->loops) : tween->passed);
            if (isLast && !tween->isOver) tween->Finish();
        } catch (const std::exception& exception) {
            LogError(std::string("a tween: ") + exception.what());
            tween->isOver = true;
        }
    }
    std::erase_if(running, [](auto& tween) { return tween->isOver; });
}

void Tweens::Stop(const Trackable& target) {
    for (auto& tween : running)
        if (tween->target == &target) tween->isOver = true;
}
void StopTweens(const Trackable& target) { tweens.Stop(target); }

/// The start value is read when the tween begins to move, after its delay.
template <class Value, class Get, class Set>
static Tween Glide(const Trackable& target, std::string_view property, Value to, float seconds, Get get, Set set) {
    return tweens.Add(target, property, seconds, [to, get, set, from = std::optional<Value>()](float part) mutable {
        if (!from) from = get();
        set(part == 1 ? to : Mix(*from, to, part));
    });
}

Tween MoveTo(Object& object, Vector2 place, float seconds) {
    return Glide(
        object, "place", place, seconds, [&] { return object.Position(); }, [&](Vector2 p) { object.SetPosition(p); });
}
Tween MoveLocalTo(Object& object, Vector2 place, float seconds) {
    return Glide(
        object, "place", place, seconds, [&] { return object.LocalPosition(); },
        [&](Vector2 p) { object.SetLocalPosition(p); });
}
Tween MoveXTo(Object& object, float x, float seconds) {
    return Glide(
        object, "x", x, seconds, [&] { return object.Position().x; },
        [&](float value) {
            object.SetPosition({value, object.Position().y});
        });
}
Tween MoveYTo(Object& object, float y, float seconds) {
    return Glide(
        object, "y", y, seconds, [&] { return object.Position().y; },
        [&](float value) {
            object.SetPosition({object.Position().x, value});
        });
}
Tween MoveLocalXTo(Object& object, float x, float seconds) {
    return Glide(
        object, "x", x, seconds, [&] { return object.LocalPosition().x; },
        [&](float value) {
            object.SetLocalPosition({value, object.LocalPosition().y});
        });
}
Tween MoveLocalYTo(Object& object, float y, float seconds) {
    return Glide(
        object, "y", y, seconds, [&] { return object.LocalPosition().y; },
        [&](float value) {
            object.SetLocalPosition({object.LocalPosition().x, value});
        });
}

Tween MoveAlong(Object& object, std::vector<Vector2> places, float seconds) {
    return tweens.Add(object, "place", seconds, [&object, places, isBegun = false](float part) mutable {
        if (!std::exchange(isBegun, true)) places.insert(places.begin(), object.Position());
        float length = 0;
        for (size_t i = 1; i < places.size(); ++i) length += Distance(places[i - 1], places[i]);
        float left = length * part;
        for (size_t i = 1; i < places.size(); ++i) {
            float leg = Distance(places[i - 1], places[i]);
            bool isLast = i + 1 == places.size();
            if (left <= leg || isLast)
                return object.SetPosition(Mix(places[i - 1], places[i], leg > 0 ? std::min(1.f, left / leg) : 1));
            left -= leg;
        }
    });
}

Tween JumpTo(Object& object, Vector2 place, float height, int hops, float seconds) {
    return tweens
        .Add(object, "place", seconds,
             [&object, place, height, hops = float(std::max(1, hops)),
              from = std::optional<Vector2>()](float part) mutable {
                 if (!from) from = object.Position();
                 float hop = part * hops - std::floor(part * hops);
                 float lift = part >= 1 ? 0 : height * 4 * hop * (1 - hop);
                 object.SetPosition(Mix(*from, place, part) + Vector2{0, lift});
             })
        .Ease(Ease::Linear);
}

Tween ScaleTo(Object& object, Vector2 scale, float seconds) {
    return Glide(
        object, "scale", scale, seconds, [&] { return object.LocalScale(); },
        [&](Vector2 value) { object.SetLocalScale(value); });
}

Tween TurnTo(Object& object, float localAngle, float seconds) {
    return tweens.Add(object, "angle", seconds,
                      [&object, localAngle, from = std::optional<float>()](float part) mutable {
                          if (!from) from = object.LocalAngle();
                          float way = std::remainder(localAngle - *from, 360.f);
                          object.SetLocalAngle(part == 1 ? localAngle : *from + way * part);
                      });
}
Tween TurnBy(Object& object, float degrees, float seconds) {
    return tweens.Add(object, "angle", seconds, [&object, degrees, from = std::optional<float>()](float part) mutable {
        if (!from) from = object.LocalAngle();
        object.SetLocalAngle(*from + degrees * part);
    });
}
Tween TurnAnglesTo(Object& object, Vector3 to, float seconds) {
    return tweens.Add(object, "angle", seconds, [&object, to, from = std::optional<Vector3>()](float part) mutable {
        if (!from) from = object.LocalAngles();
        object.SetLocalAngles({Mix(from->x, to.x, part), Mix(from->y, to.y, part), Mix(from->z, to.z, part)});
    });
}

/// Swings that die away, the same each time: a play must be repeatable.
static Vector2 Swing(float part, int swings) {
    float phase = part * float(swings) * Pi, fading = 1 - part;
    return {std::sin(phase) * fading, std::sin(phase * 1.37f + 1) * fading * (part > 0 && part < 1 ? 1.f : 0.f)};
}
Tween ShakePlace(Object& object, float strength, float seconds, int swings) {
    return tweens
        .Add(object, "place", seconds,
             [&object, strength, swings, from = std::optional<Vector2>()](float part) mutable {
                 if (!from) from = object.LocalPosition();
                 object.SetLocalPosition(part >= 1 ? *from : *from + Swing(part, swings) * strength);
             })
        .Ease(Ease::Linear);
}
Tween ShakeAngle(Object& object, float degrees, float seconds, int swings) {
    return tweens
        .Add(object, "angle", seconds,
             [&object, degrees, swings, from = std::optional<float>()](float part) mutable {
                 if (!from) from = object.LocalAngle();
                 object.SetLocalAngle(part >= 1 ? *from : *from + Swing(part, swings).x * degrees);
             })
        .Ease(Ease::Linear);
}

Tween ColorTo(Renderer& renderer, Color color, float seconds) {
    return Glide(
        renderer, "color", color, seconds, [&] { return renderer.GetColor(); },
        [&](Color value) { renderer.SetColor(value); });
}
Tween FadeTo(Renderer& renderer, float alpha, float seconds) {
    return Glide(
        renderer, "alpha", alpha, seconds, [&] { return renderer.Alpha(); },
        [&](float value) { renderer.SetAlpha(value); });
}

Tween Change(const Trackable& target, std::string_view property, float from, float to, float seconds,
             std::function<void(float)> set) {
    return tweens.Add(target, property, seconds,
                      [from, to, set = std::move(set)](float part) { set(part == 1 ? to : Mix(from, to, part)); });
}
