// Calls into a component: what that throws is logged with the object's path, and ends this call only.
#pragma once

#include <concepts>

#include "engine/scene/component.h"

template <std::invocable Function>
void CallHook(Component& component, const Function& call) {
    try {
        call();
    } catch (...) {
        component.OnException(std::current_exception());
    }
}
template <class... Arguments>
void CallHook(Component& component, void (Component::*hook)(Arguments...), std::type_identity_t<Arguments>... values) {
    CallHook(component, [&] { (component.*hook)(values...); });
}
