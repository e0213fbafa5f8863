/*
 * Changes places, scales, angles and colours gradually over time. A starter such as MoveTo gives
 * Tweens::Add a function that writes its property for a given part of the way, and gets back a
 * Tween that shares its state with the running list, so the chained setters still apply before the
 * first step. Tweens::Advance drives the list: State::Set turns the time passed into a loop and an
 * eased part, and calls that function. A target has one live tween per property name, because a
 * new one cancels the old. Ended states stay listed until the end of a pass, when coroutines that
 * wait for them are resumed.
 */
#include "engine/animation/tween.h"

#include <algorithm>
#include <optional>
#include <random>

#include "engine/animation/clip.h"
#include "engine/base/log.h"
#include "engine/graphics/renderer.h"

Tweens tweens;

// Maps the time part 0..1 to the part of the way. The result may leave that range: InBack gives
// about -0.09 at 0.5, so whoever applies it must bear values below 0 and above 1.
float Eased(Ease ease, float t) {
    // By repeated multiplication; n must be at least 1, since the loop stops when it counts down
    // to 0.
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
    // 0 is in, 1 out, 2 in-out. This relies on the enum listing the three of a family in that
    // order, one after the other.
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
            // The bare power of two would start at 2^-10 instead of 0, so the ends are pinned.
            return shaped([](float x) { return x <= 0   ? 0
                                               : x >= 1 ? 1
                                                        : std::exp2(10 * x - 10); },
                          kindFrom(Ease::InExpo));
        case Ease::InCirc:
        case Ease::OutCirc:
        case Ease::InOutCirc:
            // The max keeps rounding just past 1 from giving the root of a negative number.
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
                    // The formula is not exactly 0 at the start, so both ends are returned as they
                    // are.
                    if (x <= 0 || x >= 1) return std::clamp(x, 0.f, 1.f);
                    return -std::exp2(10 * x - 10) * std::sin((10 * x - 10.75f) * 2 * Pi / 3);
                },
                kindFrom(Ease::InElastic));
        case Ease::InBounce:
        case Ease::OutBounce:
        case Ease::InOutBounce:
            return shaped(
                [](float x) {
                    // The arcs below are those of the "out" half, so time and result are both
                    // turned round. For 0.5: the second arc, 7.5625 * (0.5 - 1.5 / 2.75)^2 + 0.75
                    // = 0.7656, which gives 0.2344.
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

namespace {

/// A callback that is skipped once its owner, if it has one, is destroyed.
struct OwnedCall {
    std::function<void()> call;
    Ref<const Trackable> owner;
    // Tells a call without an owner from one whose owner is gone; the reference is empty in both
    // cases.
    bool hasOwner = false;

    void operator()() const {
        if (call && (!hasOwner || owner)) call();
    }
};

}  // namespace

struct Tween::State {
    // Becomes empty when the target is destroyed; Advance then ends the tween without calling
    // anything.
    Ref<const Trackable> target;
    std::string property;
    std::function<void(float)> apply;  // the eased part; takes its start value on the first call
    float seconds = 0, passed = 0, delay = 0;
    // Below 0 it repeats without end.
    int loops = 1;
    LoopKind loopKind = LoopKind::Restart;
    ::Ease ease = ::Ease::OutQuad;
    // Degrees that a TurnBy still has to go, for the next TurnBy to take over; 0 for other tweens.
    float leftToTurn = 0;
    std::function<void()> onCancel;
    OwnedCall onLoop, onDone;
    int loopsReported = 0;
    // Set by finishing, cancelling or failing. The state stays in the list until Advance removes
    // it.
    bool isOver = false;
    std::shared_ptr<Run> awaited;  // made by the first co_await

    // Applies the value for this much time since the delay ended. The whole number of rounds is
    // the loop, the rest the part of it.
    void Set(float passedNow) {
        // Without a duration there is nothing to divide by, so all loops count as done, or one of
        // an endless tween.
        float round = seconds > 0 ? passedNow / seconds : float(loops < 0 ? 1 : loops);
        int full = int(round);
        // The very end belongs to the last loop at part 1, not to a further one at part 0. With 2
        // loops of 3 seconds, 6 seconds give round 2, full 1, part 1.
        if (loops >= 0 && full >= loops) full = std::max(0, loops - 1);
        float part = std::clamp(round - float(full), 0.f, 1.f);
        if (loopKind == LoopKind::BackAndForth && full % 2) part = 1 - part;
        float value = Eased(ease, part);
        // Each loop goes on where the last one ended: halfway through the second, a linear tween
        // applies 1.5.
        if (loopKind == LoopKind::Incremental) value += float(full);
        apply(value);
    }
    void ReportLoops(int finished) {
        // One long step can finish several loops, and each is reported. A callback may stop the
        // tween, which ends the reports.
        while (loopsReported < finished && !isOver) {
            ++loopsReported;
            onLoop();
        }
    }
    void Finish() {
        // Marked first, so that a callback that starts a tween on the same property does not
        // cancel this one as if it were still under way.
        isOver = true;
        std::exchange(onDone, {})();
    }
    // Leaves the property where it is, unless onCancel puts it back. onDone is not called, but
    // waiting coroutines are still resumed at the end of the next pass.
    void Cancel() {
        if (!std::exchange(isOver, true) && onCancel && target) onCancel();
    }
    void ResumeWaiters() {
        if (!awaited) return;
        awaited->ended = true;
        // The list is taken out first, so that a resumed coroutine cannot change it while it is
        // walked.
        for (auto& waiter : std::exchange(awaited->outers, {})) waiter->Resume();
    }
};

// The setters need a Tween that came from Add; IsRunning, Stop and Complete also accept an empty
// one.
Tween& Tween::Ease(::Ease ease) {
    state->ease = ease;
    return *this;
}
Tween& Tween::Delay(float seconds) {
    state->delay = seconds;
    return *this;
}
Tween& Tween::Loops(int count, LoopKind kind) {
    state->loops = count;
    state->loopKind = kind;
    return *this;
}
// Replaces an earlier callback. Without an owner it is called however long the tween lives.
Tween& Tween::OnLoop(const Trackable* owner, std::function<void()> call) {
    state->onLoop = {std::move(call), owner, owner != nullptr};
    return *this;
}
Tween& Tween::OnDone(const Trackable* owner, std::function<void()> call) {
    state->onDone = {std::move(call), owner, owner != nullptr};
    return *this;
}
bool Tween::IsRunning() const { return state && !state->isOver; }
void Tween::Stop() {
    if (state) state->Cancel();
}
// Every handle of one tween shares the same Run, so all waiters are resumed together. A tween that
// is over gives an empty handle.
Tween::operator Handle() const {
    if (!IsRunning()) return {};
    if (!state->awaited) state->awaited = std::make_shared<Run>(Run{nullptr, false});
    return {state->awaited};
}
// Jumps to the end, skipping any delay, and calls onDone but not onLoop. Waiters follow in the
// next Advance.
void Tween::Complete() {
    if (!IsRunning() || !state->target) return;
    state->isOver = true;  // before the last step: that may start a new one on the same property
    ClipPose::Beneath([&] { state->Set(state->seconds * float(std::max(1, state->loops))); });
    state->Finish();
}

Tween Tweens::Add(const Trackable& target, std::string_view property, float seconds, std::function<void(float)> apply) {
    // Cancelled states are marked, not erased, because Add may be called from a callback while
    // Advance walks the list. Names must match exactly: "x" does not cancel "place".
    for (auto& old : running)
        if (old->target == &target && old->property == property) old->Cancel();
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
    // The count is taken beforehand, so tweens that callbacks add wait for the next pass.
    for (size_t i = 0, count = running.size(); i < count && i < running.size(); ++i) {
        // A copy of the pointer, because a callback may add tweens and so move the list's storage.
        auto tween = running[i];
        if (!tween->target) tween->isOver = true;
        if (tween->isOver) continue;
        float step = seconds;
        if (tween->delay > 0) {
            tween->delay -= step;
            if (tween->delay > 0) continue;
            // The time left over from the delay is used at once: 0.1 of delay and a step of 0.25
            // move the tween by 0.15.
            step = -tween->delay;
        }
        tween->passed += step;
        // The tolerance catches sums of steps that end a hair short of the full time through
        // rounding.
        bool isLast = tween->loops >= 0 && tween->passed >= tween->seconds * float(tween->loops) - 1e-5f;
        try {
            // The last step uses the exact total, so that the part reaches 1 and the target value
            // is met.
            tween->Set(isLast ? tween->seconds * float(tween->loops) : tween->passed);
            // An endless tween without a duration reports no loops, since that would divide by 0.
            if (tween->onLoop.call && (isLast || tween->seconds > 0))
                tween->ReportLoops(isLast ? tween->loops : int(tween->passed / tween->seconds));
            // The setter or a loop callback may have stopped it already; then onDone must not
            // follow.
            if (isLast && !tween->isOver) tween->Finish();
        } catch (...) {
            // A tween that throws ends alone, without onDone; the others go on.
            LogException("a tween");
            tween->isOver = true;
        }
    }
    // Resumed after the pass, because a coroutine may start and stop tweens.
    std::vector<std::shared_ptr<Tween::State>> awaited;
    // Also gathers those cancelled since the last pass, so that nobody waits for them forever.
    std::erase_if(running, [&](auto& tween) {
        if (tween->isOver && tween->awaited) awaited.push_back(tween);
        return tween->isOver;
    });
    for (auto& tween : awaited) tween->ResumeWaiters();
}

void Tweens::Stop(const Trackable& target) {
    for (auto& tween : running)
        if (tween->target == &target) tween->Cancel();
}
void StopTweens(const Trackable& target) { tweens.Stop(target); }

bool Tweens::IsTravelling(const Object& object) const {
    return std::ranges::any_of(running, [&](auto& tween) {
        // The names used by the moves, paths and jumps here. A "place shake" does not count as
        // travelling; a move still in its delay does.
        const bool isOfPlace = tween->property == "place" || tween->property == "x" || tween->property == "y";
        return tween->target == &object && isOfPlace && !tween->isOver;
    });
}
bool IsTravelling(const Object& object) { return tweens.IsTravelling(object); }

float Tweens::LeftToTurn(const Object& object) const {
    // With several loops the rest of one loop would not be the rest of the turn, so those are
    // passed over.
    for (auto& tween : running)
        if (tween->target == &object && !tween->isOver && tween->loops == 1 && tween->leftToTurn != 0)
            return tween->leftToTurn;
    return 0;
}

/// The start value is read when the tween begins to move, after its delay.
template <class Value, class Get, class Set>
static Tween Glide(const Trackable& target, std::string_view property, Value to, float seconds, Get get, Set set) {
    // The start value stays in the closure, so every loop begins from the same one. At exactly 1
    // the target itself is set, free of rounding.
    return tweens.Add(target, property, seconds, [to, get, set, from = std::optional<Value>()](float part) mutable {
        if (!from) from = get();
        set(part == 1 ? to : Mix(*from, to, part));
    });
}

Tween MoveTo(Object& object, Vector2 place, float seconds) {
    // The lambdas hold a reference to the object itself, which outlives this call; a parameter
    // passed by value, such as `place`, must not be captured this way. The object's destruction
    // ends the tween before they are called again.
    return Glide(
        object, "place", place, seconds, [&] { return object.Position(); }, [&](Vector2 p) { object.SetPosition(p); });
}
// Shares the name "place" with MoveTo, so each replaces the other.
Tween MoveLocalTo(Object& object, Vector2 place, float seconds) {
    return Glide(
        object, "place", place, seconds, [&] { return object.LocalPosition(); },
        [&](Vector2 p) { object.SetLocalPosition(p); });
}
Tween MoveXTo(Object& object, float x, float seconds) {
    // The other coordinate is read anew at each step, so an "x" and a "y" tween can run together.
    return Glide(
        object, "x", x, seconds, [&] { return object.Position().x; },
        [&](float value) { object.SetPosition({value, object.Position().y}); });
}
Tween MoveYTo(Object& object, float y, float seconds) {
    return Glide(
        object, "y", y, seconds, [&] { return object.Position().y; },
        [&](float value) { object.SetPosition({object.Position().x, value}); });
}
Tween MoveLocalXTo(Object& object, float x, float seconds) {
    return Glide(
        object, "x", x, seconds, [&] { return object.LocalPosition().x; },
        [&](float value) { object.SetLocalPosition({value, object.LocalPosition().y}); });
}
Tween MoveLocalYTo(Object& object, float y, float seconds) {
    return Glide(
        object, "y", y, seconds, [&] { return object.LocalPosition().y; },
        [&](float value) { object.SetLocalPosition({object.LocalPosition().x, value}); });
}

/// The point at this part of a polyline's length.
static Vector2 PointAlong(const std::vector<Vector2>& places, float part) {
    // Needs at least one place. Through (0,0), (3,0), (3,4) at part 0.5, 3.5 of 7 are to go: 3 use
    // up the first leg, and 0.5 / 4 of the second gives (3,0.5).
    float length = 0;
    for (size_t i = 1; i < places.size(); ++i) length += Distance(places[i - 1], places[i]);
    float left = length * part;
    for (size_t i = 1; i < places.size() && part < 1; ++i) {
        float leg = Distance(places[i - 1], places[i]);
        // Legs without length are skipped, as they would divide by 0.
        if (leg > 0 && left <= leg) return Mix(places[i - 1], places[i], left / leg);
        left -= leg;
    }
    // Reached at part 1 and beyond, or when rounding leaves a little over.
    return places.back();
}

/// A Catmull-Rom spline through the points, as a polyline.
static std::vector<Vector2> Smoothed(std::vector<Vector2> points) {
    constexpr int resolution = 10;
    // Neighbours that are equal would make a piece of curve without length between them.
    points.erase(std::unique(points.begin(), points.end()), points.end());
    std::vector<Vector2> curve;
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        // The first and last points stand in for the neighbours that they lack.
        const Vector2 a = points[i ? i - 1 : 0], b = points[i], c = points[i + 1];
        const Vector2 d = points[std::min(i + 2, points.size() - 1)];
        // Each piece leaves out its end, which is the start of the next; the very last point is
        // added below. 3 points give 21.
        for (int step = 0; step < resolution; ++step) {
            const float t = float(step) / resolution;
            const Vector2 square = a * 2 - b * 5 + c * 4 - d, cube = (b - c) * 3 + d - a;
            curve.push_back(b + (c - a + (square + cube * t) * t) * (t / 2));
        }
    }
    curve.push_back(points.back());
    return curve;
}

static Tween FollowPath(Object& object, std::vector<Vector2> places, float seconds, bool isCurved) {
    return tweens.Add(object, "place", seconds, [&object, places, isCurved, isBegun = false](float part) mutable {
        // The path starts where the object is when it begins to move, after any delay. An empty
        // list thus leaves it in place.
        if (!std::exchange(isBegun, true)) {
            places.insert(places.begin(), object.Position());
            if (isCurved) places = Smoothed(places);
        }
        object.SetPosition(PointAlong(places, part));
    });
}
Tween MoveAlong(Object& object, std::vector<Vector2> places, float seconds) {
    return FollowPath(object, std::move(places), seconds, false);
}
Tween MoveAlongCurve(Object& object, std::vector<Vector2> places, float seconds) {
    return FollowPath(object, std::move(places), seconds, true);
}

Tween JumpTo(Object& object, Vector2 place, float height, int hops, float seconds) {
    return tweens
        .Add(object, "place", seconds,
             [&object, place, height, hops = float(std::max(1, hops)),
              from = std::optional<Vector2>()](float part) mutable {
                 if (!from) from = object.Position();
                 // The fraction within the current hop. With 2 hops and height 40, part 0.125
                 // gives 0.25 and a lift of 40 * 4 * 0.25 * 0.75 = 30; the top is at 0.5.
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
Tween ScaleXTo(Object& object, float x, float seconds) {
    return Glide(
        object, "scale x", x, seconds, [&] { return object.LocalScale().x; },
        [&](float value) { object.SetLocalScale({value, object.LocalScale().y}); });
}
Tween ScaleYTo(Object& object, float y, float seconds) {
    return Glide(
        object, "scale y", y, seconds, [&] { return object.LocalScale().y; },
        [&](float value) { object.SetLocalScale({object.LocalScale().x, value}); });
}

Tween TurnTo(Object& object, float localAngle, float seconds) {
    return tweens.Add(object, "angle", seconds,
                      [&object, localAngle, from = std::optional<float>()](float part) mutable {
                          if (!from) from = object.LocalAngle();
                          // The shorter way round, from -180 to 180. From 350 to 10 it is 20, so
                          // the angle runs up to 370 and is then set to 10.
                          float way = std::remainder(localAngle - *from, 360.f);
                          object.SetLocalAngle(part == 1 ? localAngle : *from + way * part);
                      });
}
Tween TurnBy(Object& object, float degrees, float seconds) {
    // Must come before Add, which cancels the earlier turn and with it what is left. Another 90
    // degrees with 45 still to go make 135.
    degrees += tweens.LeftToTurn(object);
    Tween tween = tweens.Add(object, "angle", seconds, {});
    float& left = tween.state->leftToTurn = degrees;
    // Set after Add because it writes into the state. The reference stays valid since the state
    // owns this function; holding the state's shared pointer here would keep it alive forever.
    tween.state->apply = [&object, &left, degrees, from = std::optional<float>()](float part) mutable {
        if (!from) from = object.LocalAngle();
        object.SetLocalAngle(*from + degrees * part);
        left = degrees * (1 - part);
    };
    return tween;
}
// Each axis goes straight from number to number, without TurnTo's search for the shorter way: 350
// to 10 turns back by 340.
Tween TurnAnglesTo(Object& object, Vector3 to, float seconds) {
    return tweens.Add(object, "angle", seconds, [&object, to, from = std::optional<Vector3>()](float part) mutable {
        if (!from) from = object.LocalAngles();
        object.SetLocalAngles({Mix(from->x, to.x, part), Mix(from->y, to.y, part), Mix(from->z, to.z, part)});
    });
}

namespace {

/// An offset on one number that others may write too: what they write becomes the new resting value.
struct ShakeOffset {
    float rest = 0;
    std::optional<float> written;

    float Add(float current, float offset) {
        constexpr float rounding = 1e-3f;  // of a clip that is taken off for the tweens, and put on again
        // A value other than the one last written came from somebody else and is the new rest.
        // With rest 10 and 13 written, finding 13 keeps 10, but finding 20 makes the rest 20.
        if (!written || std::abs(current - *written) > rounding) rest = current;
        return rest + offset;
    }
};

/// The turning points of a shake of strength 1, from rest to rest. Always the same, so that plays are repeatable.
std::vector<Vector2> SwingPoints(float seconds, int vibrato, float randomness, bool isOnOneAxis) {
    std::minstd_rand generator(7);
    // `vibrato` is swings per second; even the shortest shake gets two.
    const int swings = std::max(2, int(float(vibrato) * seconds));
    std::vector<Vector2> points(1);
    float direction = 0;
    for (int i = 0; i < swings; ++i) {
        // Up to `randomness` degrees to either side, in radians.
        const float stray = (float(generator() % 2001) / 1000 - 1) * randomness * Pi / 180;
        // Swings die down evenly: with 5 of them 1, 0.8, 0.6, 0.4, 0.2.
        const float reach = 1 - float(i) / float(swings);
        if (isOnOneAxis)
            points.push_back({(i % 2 ? -reach : reach) * std::cos(stray / 2), 0});
        else
            points.push_back(Vector2{std::cos(direction), std::sin(direction)} * reach);
        // The next swing goes to about the opposite side.
        direction += Pi + stray;
    }
    points.emplace_back();
    return points;
}

Tween Shake(Object& object, std::string_view property, float seconds, std::vector<Vector2> points,
            std::function<void(Vector2)> setOffset) {
    // Shared by the steps and onCancel, because it remembers the resting value. A separate copy
    // would take the shaken value for the rest.
    auto set = std::make_shared<decltype(setOffset)>(std::move(setOffset));
    auto tween = tweens.Add(object, property, seconds, [set, points = std::move(points)](float part) {
        const float along = std::clamp(part, 0.f, 1.f) * float(points.size() - 1);
        // Stays one short of the last point, so that from + 1 exists even at the end.
        const size_t from = std::min(size_t(along), points.size() - 2);
        (*set)(part >= 1 ? Vector2{}
                         : Mix(points[from], points[from + 1], Eased(Ease::InOutSine, along - float(from))));
    });
    // A shake that is stopped midway takes its offset off again.
    tween.state->onCancel = [set] { (*set)({}); };
    // Every swing is eased by itself above; easing the whole as well would crowd the swings at the
    // start.
    return tween.Ease(Ease::Linear);
}

}  // namespace

// Has its own property name, so it can run during a MoveTo, whose writes ShakeOffset takes as the
// new rest.
Tween ShakePlace(Object& object, float strength, float seconds, int vibrato, float randomness) {
    return Shake(object, "place shake", seconds, SwingPoints(seconds, vibrato, randomness, false),
                 [&object, strength, x = ShakeOffset(), y = ShakeOffset()](Vector2 offset) mutable {
                     const Vector2 at = object.LocalPosition();
                     object.SetLocalPosition({x.Add(at.x, offset.x * strength), y.Add(at.y, offset.y * strength)});
                     // Read back rather than kept from the sum, so that any rounding in the setter
                     // is not mistaken for somebody else's write.
                     x.written = object.LocalPosition().x;
                     y.written = object.LocalPosition().y;
                 });
}
Tween ShakeAngle(Object& object, float degrees, float seconds, int vibrato, float randomness) {
    return Shake(object, "angle shake", seconds, SwingPoints(seconds, vibrato, randomness, true),
                 [&object, degrees, angle = ShakeOffset()](Vector2 offset) mutable {
                     object.SetLocalAngle(angle.Add(object.LocalAngle(), offset.x * degrees));
                     angle.written = object.LocalAngle();
                 });
}

// "color" and "alpha" are separate names, so this and FadeTo do not cancel each other.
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

// For values without a starter of their own. The start is given, not read, and the caller's
// property name decides which earlier tween of the target is replaced.
Tween Change(const Trackable& target, std::string_view property, float from, float to, float seconds,
             std::function<void(float)> set) {
    return tweens.Add(target, property, seconds,
                      [from, to, set = std::move(set)](float part) { set(part == 1 ? to : Mix(from, to, part)); });
}
