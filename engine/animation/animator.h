// A state machine over clips:
//
//     Animator:
//       clips: {still: {}, fly: {time: 1, 0: {at: [0, 0]}, 0.5: {at: [0, 0.3]}}, land: {once: true, ..}}
//       states:
//         still: {}                         # where it starts
//         fly: {while: Fly, speed: Speed}   # as long as this parameter is true; its speed is another one
//         land: {then: still, behaviours: [EmptyCallBack]}
//
// Without `states`, every clip is a state. When shown again, it restarts with its parameters cleared.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/clip.h"
#include "engine/base/event.h"

class Animator;

/// Notified when a state that names it is entered.
class StateBehaviour : public Component {
  public:
    virtual void OnStateEnter(Animator& animator) = 0;
};

struct AnimatorState {
    std::string name;
    std::shared_ptr<const Clip> clip;
    std::string next;       // entered after one loop
    std::string condition;  // the parameter that keeps it active
    std::string speedParameter;
    float speed = 1;
    int layer = 0;
    std::vector<std::shared_ptr<StateBehaviour>> behaviours;
};

/// States as authored, before their clips are resolved.
struct AnimatorStates {
    Data written;
    void Read(Reader&, const Data& data) { written = data; }
};

class Animator : public Component {
  public:
    Clips clips;
    AnimatorStates states;
    float speed = 1;
    float fade = 0.1f;           // seconds between states that change by themselves
    Event<std::string> onEvent;  // of the clips
    Event<Vector2> onMoved;      // how far the clips moved the object itself in this frame

    void SetBool(std::string parameter, bool value) { SetFloat(std::move(parameter), value ? 1.f : 0.f); }
    void SetFloat(std::string parameter, float value) { parameters[std::move(parameter)] = value; }
    bool GetBool(std::string_view parameter) const { return GetFloat(parameter) != 0; }
    float GetFloat(std::string_view parameter) const;

    // An unknown state is logged and changes nothing.

    void Play(std::string state) { PlayFrom(state, 0); }
    /// Starts at a normalized time, from 0 to 1.
    void PlayFrom(std::string_view state, float part);
    /// The duration is a fraction of the running clip's length. States of other layers are ignored; -1 means any layer.
    void CrossFade(std::string_view state, float normalizedDuration, int layer = -1);

    std::string_view Current(int layer = 0) const;
    /// Loops since the state was entered, with the fraction of the current one.
    float NormalizedTime(int layer = 0) const;
    /// -1 when there is none of this name.
    int FindLayer(std::string_view name) const;

    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

    /// For the data check: reports a state that it does not have.
    void ValidateState(std::string_view state, const Data& where) const;
    void ValidateCall(std::string_view operation, const Data& arguments) const;
    FIELDS(Animator, clips, states, speed, fade)
    static constexpr bool answersLast = true;  // its handle has the same calls, and more
    OPERATIONS(Animator, Play, SetBool, SetFloat)

  private:
    struct Layer {
        std::string name;
        const AnimatorState *state = nullptr, *before = nullptr;
        float time = 0, timeBefore = 0;
        float faded = 0, fade = 0;  // seconds
        ClipPose pose;
    };

    std::vector<std::string> StateNames() const;
    void Prepare();
    const AnimatorState* Find(std::string_view state, int layer = -1) const;
    void Enter(const AnimatorState& state, float fadeSeconds, float time = 0);
    void ChangeByItself(int layer);
    void Advance(Layer& layer);
    float SpeedOf(const AnimatorState& state) const;

    bool isPrepared = false;
    std::vector<AnimatorState> all;
    std::vector<Layer> layers;
    std::map<std::string, float, std::less<>> parameters;
};
