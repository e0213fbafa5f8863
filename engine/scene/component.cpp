/*
 * Switches components on and off and keeps the scene's hook lists in step. A component is on only
 * when it is enabled and awake; SetEnabled also asks for an active object. TurnOn enters it in the
 * list of each hook that its class overrides, and TurnOff takes it out again.
 */
#include "engine/scene/component.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/scene/hooks.h"
#include "engine/scene/scene.h"

void Component::SetEnabled(bool enabled) {
    isEnabled = enabled;
    if (!enabled) return TurnOff();
    if (object && object->isActive && isAwake) TurnOn();
}

void Component::TurnOn() {
    if (!isEnabled || isOn || !isAwake) return;
    isOn = true;
    if (hooks & UpdateHook) scene.updated.push_back(this);
    if (hooks & FixedHook) scene.fixed.push_back(this);
    if (hooks & LateHook) scene.late.push_back(this);
    if ((hooks & StartHook) && !isStarted) scene.toStart.push_back(this);
    // Comes last, with isOn and the lists already set, so that a hook which disables the component
    // finds everything TurnOff has to undo.
    CallHook(*this, &Component::OnEnable);
}

void Component::TurnOff() {
    if (!isOn) return;
    isOn = false;
    // Puts null in the place instead of erasing, so that other entries keep their positions while
    // a list is being walked. The search starts with the newest entries.
    auto leave = [&](Scene::Hooked& list) {
        auto found = std::find(list.rbegin(), list.rend(), this);
        if (found != list.rend()) *found = nullptr;
    };
    if (hooks & UpdateHook) leave(scene.updated);
    if (hooks & FixedHook) leave(scene.fixed);
    if (hooks & LateHook) leave(scene.late);
    // Once started, it no longer waits in toStart.
    if ((hooks & StartHook) && !isStarted) leave(scene.toStart);
    CallHook(*this, &Component::OnDisable);
}

bool Component::CanRunRoutines() const {
    if (object && object->isActive) return true;
    LogWarning((object ? object->Path() : std::string("?")) + ": a routine cannot start while its object is hidden");
    return false;
}

void Component::OnException(std::exception_ptr thrown) noexcept {
    // Thrown again inside the call, so that CallLogged meets it like any other exception, with the
    // object's path.
    CallLogged(object ? object->Path() : "?", [&] { std::rethrow_exception(thrown); });
}
