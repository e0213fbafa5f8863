// Animation clips: keyed positions, angles, scales, alphas and pictures of an object and its descendants.
//
//     knock:
//       time: 0.6
//       once: true                     # otherwise it flows from its end into its beginning
//       0: {angle: 0}
//       0.2: {angle: -40, Spark: {shown: true, scale: [1.5, 1.5]}, event: bang}
//       0.6: {angle: 0, at: [0, 0.3], picture: broken-vase, call: {Say: ouch}}
//
// Keys are relative to the object's own transform, so that a clip fits any object.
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
    /// Maps seconds since the start to a time inside the clip.
    float Local(float time) const;
    /// Runs the calls and events between two times.
    void Pass(float from, float to, Object& object, const std::function<void(const std::string& event)>& onEvent) const;
};

/// Clips by name, in authored order. A clip is written in place, or is the name of one in clips.yaml:
/// `clips: {appear: land, ..}`, or `clips: land` for a single one.
class Clips {
  public:
    void Read(Reader& reader, const Data& data);
    void Add(std::string name, std::shared_ptr<const Clip> clip) { all.emplace_back(std::move(name), std::move(clip)); }
    /// The first clip for an empty name; nullptr for an unknown one.
    std::shared_ptr<const Clip> Find(std::string_view name) const;
    std::vector<std::string> Names() const;

  private:
    void ReadOne(Reader& reader, const std::string& name, const Data& data);

    std::vector<std::pair<std::string, std::shared_ptr<const Clip>>> all;
};

/// The blended offsets of some clips, applied as differences, so that tweens can move the object at the same time.
class ClipPose {
  public:
    ~ClipPose();
    /// Calls `move` while all clips' offsets, turns and scales are taken back, and then puts them on top again: this is
    /// how tweens and clips on one object add up.
    static void Beneath(const std::function<void()>& move);

    /// Blends over the previous result, with a weight from 0 to 1.
    void Mix(const Clip& clip, float time, float part);
    void Apply(Object& object);
    /// Removes the clips' offsets.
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
    bool plays = false;  // plays the first clip whenever the object is shown
    float speed = 1;

    /// By name, or the first one. An unknown name is logged and changes nothing.
    void Play(std::string name);
    void PlayDefault() { Play(""); }
    /// Stops and restores the object's pose.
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
