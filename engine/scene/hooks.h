// Calls a component's hook: what that throws is logged with the object's path, and ends this call only.
#pragma once

#include "engine/scene/component.h"

template <class... Arguments>
void CallHook(Component& component, void (Component::*hook)(Arguments...), std::type_identity_t<Arguments>... values) {
    try {
        (component.*hook)(values...);
    } catch (...) {
        component.OnException(std::current_exception());
    }
}
