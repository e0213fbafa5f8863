/*
 * Adds clips to an object at run time through two private players, fetched or created when needed:
 * one for gestures, one for hops, so that a new gesture displaces only the last gesture. A clip
 * found by name and one built from curves both end in PlayOn. Poses go another way: they play on a
 * track of the skeleton's own body, with a tween as their timer.
 */
#include "core/acting/gesture.h"

#include "engine/scene/own.h"

namespace Acting {

namespace {
// Classes of their own keep them apart from the object's authored player.
class Gesture : public ClipPlayer {};
class Hopping : public ClipPlayer {};

template <class Player>
void PlayOn(Object& object, std::shared_ptr<const Clip> clip) {
    auto& player = GetOrAdd<Player>(object);
    player.clips = {};
    player.clips.Add("gesture", std::move(clip));
    if (object.IsActive()) player.PlayDefault();
}
}  // namespace

float PlayGesture(Object& object, std::shared_ptr<const Clip> clip) {
    if (!clip) return 0;
    PlayOn<Gesture>(object, clip);
    return clip->length;
}

float PlayGesture(Object& object, const std::string& name) {
    Reader reader{&object, object.Folder()};
    Clips clips;
    clips.Read(reader, {.kind = Data::Text, .text = name});
    return PlayGesture(object, clips.Find(name));
}

void PlayHop(Object& object, float height, int hops, float seconds) {
    // Brings the world's upward direction into the parent's coordinates, so that a hop under a
    // turned or scaled parent still goes straight up by the given height.
    const Vector2 up = object.Parent()->World().Inverse().Direction({0, height});
    auto clip = std::make_shared<Clip>();
    clip->length = seconds;
    clip->once = true;
    for (auto [value, way] : {std::pair(Clip::X, up.x), std::pair(Clip::Y, up.y)}) {
        Curve curve;
        // Two hops in one second give keys at 0, 0.25, 0.5, 0.75 and 1: odd ones at the top, even
        // ones on the ground.
        for (int half = 0; half <= 2 * hops; ++half) {
            const bool isAtTop = half % 2 != 0;
            const float time = seconds * float(half) / float(2 * hops);
            curve.Set({time, isAtTop ? way : 0, isAtTop ? KeyEase::In : KeyEase::Out});
        }
        curve.Finish(seconds, true);
        clip->moves.push_back({{"", value}, curve});
    }
    PlayOn<Hopping>(object, clip);
}

Tween PlayPose(Skeleton& who, const std::string& pose, float seconds) {
    constexpr int track = 5;  // above those that levels use
    constexpr float mix = 0.15f;
    if (!who.Body().Play(pose, true, track, mix)) return {};
    // A tween as the timer: a newer pose replaces it, and is not ended by this one.
    auto timer = Change(who, "pose", 0, 1, seconds, [](float) {});
    timer.OnDone(&who, [figure = Ref<Skeleton>(&who)] { figure->Body().PlayEmpty(track, mix); });
    return timer;
}

}  // namespace Acting
