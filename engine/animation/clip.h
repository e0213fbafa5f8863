// Clips: keyed places, turns, sizes, alphas and pictures of an object and of what hangs below it.
//
//     knock:
//       time: 0.6
//       once: true                     # otherwise it flows from its end into its beginning
//       0: {angle: 0}
//       0.2: {angle: -40, Spark: {shown: true, scale: [1.5, 1.5]}, event: bang}
//       0.6: {angle: 0, at: [0, 0.3], picture: broken-vase, call: {Say: ouch}}
//
// Places and angles count from where the object stands, scales from the size it has: a clip fits any object.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/curve.h"
#include "engine/scene/description.h"

struct Clip {
    enum Value { X, Y, Turn, ScaleX, ScaleY, Alpha };
    struct Part {
        std::string child;  // empty: the object itself
        Value value;
        auto operator<=>(const Part&) const = default;
    };
    struct Moment {
        float time;
        std::string child, operation;  // without an operation it is an event
        Data argument;
    };

    float length = 1;
    bool once = false;
    std::vector<std::pair<Part, Curve>> moves;
    std::vector<Moment> moments;

    void Read(Reader& reader, const Data& data);
    /// Seconds since the start as a place in the clip.
    float Local(float time) const;
    /// Does what is due from one moment up to another.
    void Pass(float from, float to, Object& object, const std::function<void(const std::string& event)>& onEvent) const;
};

/// Clips by name, in authored order. A clip is written in place, or is the name of one in clips.yaml:
/// `clips: {appear: land, ..}`, or `clips: land` for a single one.
class Clips {
  public:
    void Read(Reader& reader, const Data& data);
    void Add(std::string name, std::shared_ptr<const Clip> clip) { all.emplace_back(std::move(name), std::move(clip)); }
    /// The first one for an empty name; none when it is unknown.
    std::shared_ptr<const Clip> Find(std::string_view name) const;
    std::vector<std::string> Names() const;

  private:
    void ReadOne(Reader& reader, const std::string& name, const Data& data);

    std::vector<std::pair<std::string, std::shared_ptr<const Clip>>> all;
};

/// What some clips make of an object, and how much of that is done already: others may move it at the same time.
class ClipPose {
  public:
    ~ClipPose();
    /// Calls `move` while all clips' offsets, turns and scales are taken back, and then puts them on top again: this is
    /// how tweens and clips on one object add up.
    static void Beneath(const std::function<void()>& move);

    /// Over what was mixed before: from nothing at 0 to all at 1.
    void Mix(const Clip& clip, float time, float part);
    void Apply(Object& object);
    /// Takes back what clips did.
    void Undo(Object& object);

  private:
    struct Done {
        Ref<Object> target;
        float value = 0;
        float rest = 1;                  // of scales: what the value multiplies
        std::optional<float> suspended;  // the value, during Beneath
    };
    static void Change(Done& done, Clip::Value value, float to);

    std::map<Clip::Part, float> wanted;
    std::map<Clip::Part, Done> done;
};

/// Plays one clip at a time: `ClipPlayer: {clips: {knock: {..}}, plays: true}`.
class ClipPlayer : public Component {
  public:
    Clips clips;
    bool plays = false;  // the first one, whenever the object appears
    float speed = 1;

    /// By name, or the first one. An unknown name is logged and changes nothing.
    void Play(std::string name);
    void PlayDefault() { Play(""); }
    /// Puts the object back.
    void Stop();
    bool IsPlaying() const { return playing && (!playing->once || time < playing->length); }

    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void LateUpdate() override;

    FIELDS(ClipPlayer, clips, plays, speed)
    OPERATIONS(ClipPlayer, Play, PlayDefault, Stop)

  private:
    std::shared_ptr<const Clip> playing;
    float time = 0;
    ClipPose pose;
};
