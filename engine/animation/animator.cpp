/*
 * Runs a state machine whose states each play a clip, on one or more layers. Prepare builds the
 * states and layers once; Enter starts a state on its layer, whether a caller or ChangeByItself
 * asks for it. LateUpdate first lets a layer change its state, then Advance moves its times on,
 * mixes the old and the new clip into the layer's pose, applies it and fires the clip's moments.
 * Layers point into the vector of states, so that must not grow after Prepare.
 */
#include "engine/animation/animator.h"

#include <algorithm>

#include "engine/scene/scene.h"

namespace {

std::shared_ptr<StateBehaviour> MakeBehaviour(const Data& data) {
    auto description = ClassDescription::Find(data.text);
    std::shared_ptr<Component> made = description && description->create ? description->create() : nullptr;
    auto behaviour = std::dynamic_pointer_cast<StateBehaviour>(made);
    if (!behaviour) Reader::Problem(data, "there is no behaviour '" + data.text + "'");
    return behaviour;
}

}  // namespace

/// Where none is authored, each clip is one.
std::vector<std::string> Animator::StateNames() const {
    return states.written.kind == Data::Map ? states.written.names : clips.Names();
}

void Animator::Prepare() {
    if (std::exchange(isPrepared, true)) return;
    auto& written = states.written;
    for (auto& name : StateNames()) {
        auto& data = written[name];
        AnimatorState state{.name = name, .next = data["then"].text, .condition = data["while"].text};
        state.clip = clips.Find(data.Has("clip") ? data["clip"].text : name);
        if (!state.clip) state.clip = std::make_shared<Clip>();  // a state of rest
        // A number is a fixed speed; other text names a parameter that SpeedOf reads anew each
        // frame.
        if (auto speed = data["speed"].Number())
            state.speed = float(*speed);
        else
            state.speedParameter = data["speed"].text;
        for (auto& behaviour : data["behaviours"].items)
            if (auto made = MakeBehaviour(behaviour)) state.behaviours.push_back(made);
        // Layers are numbered by first mention, and states that name the same one share it: body,
        // face, body gives 0, 1, 0.
        state.layer = FindLayer(data["layer"].text);
        if (state.layer < 0) {
            state.layer = int(layers.size());
            layers.push_back({.name = data["layer"].text});
        }
        all.push_back(std::move(state));
    }
}

const AnimatorState* Animator::Find(std::string_view name, int layer) const {
    auto found = std::ranges::find_if(
        all, [&](auto& state) { return state.name == name && (layer < 0 || state.layer == layer); });
    if (found != all.end()) return &*found;
    LogWarning(object->Path() + ": there is no state '" + std::string(name) + "'");
    return nullptr;
}

float Animator::GetFloat(std::string_view parameter) const {
    auto found = parameters.find(parameter);
    return found == parameters.end() ? 0 : found->second;
}

int Animator::FindLayer(std::string_view name) const {
    auto found = std::ranges::find(layers, name, &Layer::name);
    return found == layers.end() ? -1 : int(found - layers.begin());
}

std::string_view Animator::Current(int layer) const {
    return layer < 0 || layer >= int(layers.size()) || !layers[layer].state
               ? ""
               : std::string_view(layers[layer].state->name);
}

float Animator::NormalizedTime(int layer) const {
    if (Current(layer).empty()) return 0;
    auto& current = layers[layer];
    // Time runs on past the end, so 2.5 means halfway through the third loop. The lower bound
    // avoids dividing by a length of 0.
    return current.time / std::max(current.state->clip->length, 1e-6f);
}

void Animator::PlayFrom(std::string_view name, float part) {
    Prepare();
    if (auto state = Find(name)) Enter(*state, 0, part * state->clip->length);
}

void Animator::CrossFade(std::string_view name, float normalizedDuration, int layer) {
    Prepare();
    auto state = Find(name, layer);
    if (!state) return;
    auto running = layers[state->layer].state;
    // A fraction of 0.25 over a running clip of 2 seconds fades for 0.5 seconds; with nothing
    // running there is no fade.
    Enter(*state, running ? normalizedDuration * running->clip->length : 0);
}

void Animator::Enter(const AnimatorState& state, float fadeSeconds, float time) {
    auto& layer = layers[state.layer];
    layer.before = fadeSeconds > 0 ? layer.state : nullptr;
    layer.timeBefore = layer.time;
    layer.state = &state;
    layer.time = time;
    layer.faded = 0;
    layer.fade = fadeSeconds;
    // Called last, when the layer is complete, because a behaviour may itself enter another state.
    for (auto& behaviour : state.behaviours) behaviour->OnStateEnter(*this);
}

void Animator::OnEnable() {
    Prepare();
    // Every layer was made for a state, so the search finds one. A state that was entered before
    // this call stays.
    for (int layer = 0; layer < int(layers.size()); ++layer)
        if (!layers[layer].state) Enter(*std::ranges::find(all, layer, &AnimatorState::layer), 0);
}

void Animator::OnDisable() {
    parameters.clear();
    for (auto& layer : layers) {
        layer.pose.Undo(*object);
        layer.state = layer.before = nullptr;
    }
}

void Animator::LateUpdate() {
    // IsOn is asked before each layer too: events fired by Advance may hide the object, and
    // OnDisable leaves no state to advance.
    for (size_t i = 0; i < layers.size() && IsOn(); ++i) {
        ChangeByItself(int(i));
        if (IsOn()) Advance(layers[i]);  // a behaviour may have hidden it
    }
}

/// A true parameter calls its state, a false one sends it back to the first; a finished state passes on to its next.
void Animator::ChangeByItself(int layer) {
    auto state = layers[layer].state;
    auto isHeld = [&](const AnimatorState& one) { return !one.condition.empty() && GetBool(one.condition); };
    // The active state keeps its place while its own parameter is true: with Walk and Fly both
    // true, whichever is active stays. Otherwise the first held state in authored order takes
    // over.
    for (auto& one : all)
        if (one.layer == layer && isHeld(one) && &one != state && !isHeld(*state)) return Enter(one, fade);
    if (!state->condition.empty() && !isHeld(*state))
        return Enter(*std::ranges::find(all, layer, &AnimatorState::layer), fade);
    if (!state->next.empty() && NormalizedTime(layer) >= 1)
        if (auto next = Find(state->next)) Enter(*next, fade);
}

float Animator::SpeedOf(const AnimatorState& state) const {
    return speed * (state.speedParameter.empty() ? state.speed : GetFloat(state.speedParameter));
}

void Animator::Advance(Layer& layer) {
    auto& state = *layer.state;
    float from = layer.time;
    layer.time += gameTime.delta * SpeedOf(state);
    // The fade ignores the state's own speed, so a state standing still at speed 0 fades in as
    // well.
    layer.faded += gameTime.delta * speed;
    float part = layer.fade > 0 ? std::min(1.f, layer.faded / layer.fade) : 1;
    if (part >= 1) layer.before = nullptr;
    if (layer.before) {
        layer.timeBefore += gameTime.delta * SpeedOf(*layer.before);
        layer.pose.Mix(*layer.before->clip, layer.before->clip->Local(layer.timeBefore), 1);
    }
    // At part 0.25, an old X of 2 and a new one of 4 give 2 * 0.75 + 4 * 0.25 = 2.5.
    layer.pose.Mix(*state.clip, state.clip->Local(layer.time), part);
    Vector2 place = object->LocalPosition();
    layer.pose.Apply(*object);
    if (place != object->LocalPosition()) onMoved(object->LocalPosition() - place);
    state.clip->Pass(from, layer.time, *object, [this](const std::string& event) { onEvent(event); });
}

void Animator::ValidateState(std::string_view state, const Data& where) const {
    // Asks for the authored names, not the built states, so it works before Prepare.
    if (std::ranges::count(StateNames(), state) == 0)
        Reader::Problem(where, "'" + object->name + "' has no state '" + std::string(state) + "'");
}

void Animator::ValidateCall(std::string_view operation, const Data& arguments) const {
    if (operation == "Play") ValidateState(arguments.text, arguments);
}

COMPONENT(StateBehaviour, Component)
COMPONENT(Animator, Component)
