/*
 * Reads clips from data into curves and timed moments, and lays them over scene objects as changes
 * from a state of rest. For each frame ClipPose::Mix gathers the wanted values and Apply passes on
 * the difference from those applied before, so that several poses and other movers add up.
 * ClipPlayer drives this for a single clip: Mix, Apply, then Pass, which fires the moments that
 * the frame has crossed.
 */
#include "engine/animation/clip.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/graphics/renderer.h"
#include "engine/scene/scene.h"

namespace {

/// Places count from 0, scales and alphas from 1.
float Rest(Clip::Value value) { return value >= Clip::ScaleX ? 1 : 0; }

class ClipReader {
  public:
    ClipReader(Clip& clip, Reader& reader) : clip(clip), reader(reader) {}

    void Read(const Data& data) {
        for (size_t i = 0; i < data.names.size(); ++i) {
            auto& entry = data.items[i];
            if (data.names[i] == "time") {
                ReadValue(reader, entry, clip.length);
            } else if (data.names[i] == "once") {
                ReadValue(reader, entry, clip.once);
            } else if (auto time = Data{.kind = Data::Text, .text = data.names[i]}.Number()) {
                last = std::max(last, float(*time));
                ReadFrame(float(*time), "", entry);
            } else {
                Reader::Problem(entry, "a clip has times, not '" + data.names[i] + "'");
            }
        }
        // Without a time, frames at 0 and 0.5 make a clip of 0.5 seconds; a lone frame at 0 leaves
        // the default length.
        if (!data.Has("time") && last > 0) clip.length = last;
        // Done last, because the time may be written after the frames.
        for (auto& [part, curve] : clip.moves) curve.Finish(clip.length, clip.once);
    }

  private:
    // Calls itself for a map under a name it does not know, taking that as a child: arm: {hand:
    // {angle: 30}} turns "arm/hand". Each map has its own ease; a child does not inherit it.
    void ReadFrame(float time, const std::string& child, const Data& data) {
        auto ease = data.Has("ease") ? ReadKeyEase(data["ease"]) : KeyEase::Smooth;
        auto number = [&](const Data& entry, Clip::Value value) {
            float read = 0;
            ReadValue(reader, entry, read);
            CurveOf({child, value}).Set({time, read, ease});
        };
        auto pair = [&](const Data& entry, Clip::Value value) {
            Vector2 read;
            ReadValue(reader, entry, read);
            CurveOf({child, value}).Set({time, read.x, ease});
            // Counts on Y following X in the enum, and ScaleY following ScaleX.
            CurveOf({child, Clip::Value(value + 1)}).Set({time, read.y, ease});
        };
        for (size_t i = 0; i < data.names.size(); ++i) {
            auto& name = data.names[i];
            auto& entry = data.items[i];
            if (name == "ease") continue;
            if (name == "at")
                pair(entry, Clip::X);
            else if (name == "scale")
                pair(entry, Clip::ScaleX);
            else if (name == "angle")
                number(entry, Clip::Turn);
            else if (name == "alpha")
                number(entry, Clip::Alpha);
            else if (name == "picture")
                clip.moments.push_back({time, child, "SetArt", entry});
            else if (name == "shown")
                clip.moments.push_back({time, child, "SetShown", entry});
            else if (name == "event")
                clip.moments.push_back({time, child, "", entry});
            else if (name == "call")
                ReadCalls(time, child, entry);
            else if (entry.kind == Data::Map)
                ReadFrame(time, child.empty() ? name : child + "/" + name, entry);
            else
                Reader::Problem(entry, "a clip cannot change '" + name + "'");
        }
    }
    void ReadCalls(float time, const std::string& child, const Data& data) {
        if (data.kind == Data::Text) clip.moments.push_back({time, child, data.text, {}});
        for (size_t i = 0; i < data.names.size(); ++i)
            clip.moments.push_back({time, child, data.names[i], data.items[i]});
    }

    // The reference is good only until the next new part is added, which may move the curves in
    // memory.
    Curve& CurveOf(const Clip::Part& part) {
        for (auto& [known, curve] : clip.moves)
            if (known == part) return curve;
        return clip.moves.emplace_back(part, Curve()).second;
    }

    Clip& clip;
    Reader& reader;
    float last = 0;
};

Object* FindPart(Object& object, const std::string& child) {
    if (child.empty()) return &object;
    auto found = object.Find(child);
    if (!found) found = object.FindBelow(child);
    if (!found) LogError(object.Path() + ": a clip moves '" + child + "', which is not there");
    return found;
}

}  // namespace

void Clip::Read(Reader& reader, const Data& data) { ClipReader(*this, reader).Read(data); }

// At time 5, a clip of 2 seconds stands at 2 when it plays once and at 1 when it loops. A length
// of 0 must not reach fmod.
float Clip::Local(float time) const { return once || length <= 0 ? std::min(time, length) : std::fmod(time, length); }

void Clip::Pass(float from, float to, Object& object,
                const std::function<void(const std::string& event)>& onEvent) const {
    bool repeats = !once && length > 0;
    // Fires moments from `from` up to but not including `to`, so one on the border between two
    // frames is not fired twice. In a loop of 1 second, going from 0.9 to 1.3 tries rounds 0 and
    // 1, and a moment at 0.25 fires as 1.25.
    for (float round = repeats ? std::floor(from / length) : 0; round * length < to; ++round) {
        for (auto& moment : moments) {
            float at = round * length + moment.time;
            if (at < from || at >= to) continue;
            if (moment.operation.empty())
                onEvent(moment.argument.text);
            else if (auto part = FindPart(object, moment.child))
                CallOperation(*part, moment.operation, moment.argument);
        }
        if (!repeats) return;
    }
}

void Clips::Read(Reader& reader, const Data& data) {
    all.clear();
    if (data.kind == Data::Text) return ReadOne(reader, data.text, data);
    for (size_t i = 0; i < data.names.size(); ++i) ReadOne(reader, data.names[i], data.items[i]);
}

void Clips::ReadOne(Reader& reader, const std::string& name, const Data& data) {
    // A text names a clip in clips.yaml; it is still added under the name given here.
    auto written = data.kind == Data::Text ? Data::Load("clips.yaml").Find(data.text) : &data;
    if (!written) return Reader::Problem(data, "there is no clip '" + data.text + "'");
    auto clip = std::make_shared<Clip>();
    clip->Read(reader, *written);
    Add(name, clip);
}

std::shared_ptr<const Clip> Clips::Find(std::string_view name) const {
    // An empty name matches at once, so it gives the first clip.
    auto found = std::ranges::find_if(all, [&](auto& clip) { return name.empty() || clip.first == name; });
    return found == all.end() ? nullptr : found->second;
}

std::vector<std::string> Clips::Names() const {
    std::vector<std::string> names;
    for (auto& [name, clip] : all) names.push_back(name);
    return names;
}

/// The poses that have changed something. Never destroyed: the scene may outlive other statics.
static auto& appliedPoses = *new std::vector<ClipPose*>;

// The list holds plain pointers, so a pose must leave it before it dies, and must not move in
// memory once applied.
ClipPose::~ClipPose() { std::erase(appliedPoses, this); }

void ClipPose::Beneath(const std::function<void()>& move) {
    static bool isBeneath = false;
    if (isBeneath) return move();  // the outer call puts the clips on top again, when all has moved
    isBeneath = true;
    // With a base X of 5 and a clip adding 2, the object stands at 7. It goes back to 5, the move
    // sets 8, and then the 2 return, giving 10.
    for (auto pose : appliedPoses)
        for (auto& [part, change] : pose->done) {
            // Alpha is set outright, not added to a base, so there is nothing beneath it to
            // uncover.
            if (part.value == Clip::Alpha) continue;
            change.suspended = change.value;
            Change(change, part.value, Rest(part.value));
        }
    CallLogged("a move beneath clips", move);
    for (auto pose : appliedPoses)
        for (auto& [part, change] : pose->done)
            if (auto value = std::exchange(change.suspended, {})) Change(change, part.value, *value);
    isBeneath = false;
}

void ClipPose::Mix(const Clip& clip, float time, float part) {
    // Draws what is gathered so far towards rest by the new clip's weight, even parts that this
    // clip does not move: a scale of 1.5 at part 0.5 becomes 1.25. At part 1 nothing of the
    // earlier clips remains.
    for (auto& [moved, value] : wanted) value = ::Mix(value, Rest(moved.value), part);
    for (auto& [moved, curve] : clip.moves) {
        auto [known, isNew] = wanted.emplace(moved, Rest(moved.value));
        known->second += (curve.At(time) - Rest(moved.value)) * part;
    }
}

void ClipPose::Apply(Object& object) {
    if (done.empty() && !wanted.empty() && !std::ranges::count(appliedPoses, this)) appliedPoses.push_back(this);
    for (auto& [part, value] : wanted)
        if (!done.contains(part)) {
            // Starts from rest, so the first Change adds the full amount. A target that was not
            // found is recorded too, or it would be searched for and logged at every frame.
            Done begun{.target = FindPart(object, part.child), .value = Rest(part.value)};
            if (begun.target && part.value == Clip::ScaleX) begun.rest = begun.target->LocalScale().x;
            if (begun.target && part.value == Clip::ScaleY) begun.rest = begun.target->LocalScale().y;
            done[part] = begun;
        }
    for (auto change = done.begin(); change != done.end();) {
        auto value = wanted.find(change->first);
        // A part that was not mixed for this frame returns to rest and is forgotten. Undo relies
        // on this by wanting nothing.
        bool isOver = value == wanted.end();
        Change(change->second, change->first.value, isOver ? Rest(change->first.value) : value->second);
        change = isOver ? done.erase(change) : std::next(change);
    }
    wanted.clear();
}

void ClipPose::Undo(Object& object) {
    wanted.clear();
    Apply(object);
}

void ClipPose::Change(Done& done, Clip::Value value, float to) {
    auto target = done.target.Get();
    float from = std::exchange(done.value, to);
    if (!target || from == to) return;
    // Place and angle get only the step from the last value, so moves made by others survive.
    Vector2 place = target->LocalPosition(), scale = target->LocalScale();
    // Somebody else may have scaled it since: that size is the new base.
    auto scaled = [&](float now) {
        // With rest 2 and from 1.5 a size of 3 is expected; finding 6 makes rest 4. A from of 0
        // tells nothing about the base.
        if (now != done.rest * from && from != 0) done.rest = now / from;
        return done.rest * to;
    };
    switch (value) {
        case Clip::X:
            return target->SetLocalPosition({place.x + to - from, place.y});
        case Clip::Y:
            return target->SetLocalPosition({place.x, place.y + to - from});
        case Clip::Turn:
            return target->SetLocalAngle(target->LocalAngle() + to - from);
        case Clip::ScaleX:
            return target->SetLocalScale({scaled(scale.x), scale.y});
        case Clip::ScaleY:
            return target->SetLocalScale({scale.x, scaled(scale.y)});
        case Clip::Alpha:
            if (auto renderer = target->Get<Renderer>()) renderer->SetAlpha(to);
    }
}

void ClipPlayer::Play(std::string name) {
    // An unknown name leaves the running clip as it is.
    auto clip = clips.Find(name);
    if (!clip) return LogError(object->Path() + ": there is no clip '" + name + "'");
    playing = clip;
    time = 0;
}

void ClipPlayer::Stop() {
    playing = nullptr;
    pose.Undo(*object);
}

void ClipPlayer::OnEnable() {
    if (plays) PlayDefault();
}

void ClipPlayer::LateUpdate() {
    if (!playing || object->IsDying()) return;
    // Held here because an operation fired by Pass may call Play or Stop, which replace playing.
    auto clip = playing;
    float from = time;
    time += gameTime.delta * speed;
    pose.Mix(*clip, clip->Local(time), 1);
    pose.Apply(*object);
    // Events are dropped here; only the operations take effect.
    clip->Pass(from, time, *object, [](auto&) {});
}

COMPONENT(ClipPlayer, Component)
