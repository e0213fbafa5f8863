#include "core/acting/gesture.h"

#include "engine/scene/own.h"

namespace Acting {

namespace {
/// A class of its own keeps it apart from the object's authored player.
class Gesture : public ClipPlayer {};
}  // namespace

float PlayGesture(Object& object, std::shared_ptr<const Clip> clip) {
    if (!clip) return 0;
    auto& player = GetOrAdd<Gesture>(object);
    player.clips = {};
    player.clips.Add("gesture", clip);
    if (object.IsActive()) player.PlayDefault();
    return clip->length;
}

float PlayGesture(Object& object, const std::string& name) {
    Reader reader{&object, object.Folder()};
    Clips clips;
    clips.Read(reader, {.kind = Data::Text, .text = name});
    return PlayGesture(object, clips.Find(name));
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
