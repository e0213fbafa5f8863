// References that data may leave out, and components that an object may lack.
#pragma once

#include <vector>

#include "engine/scene/description.h"

/// The object's component of this class, added if it has none.
template <class T>
T& GetOrAdd(Object& object) {
    auto found = object.Get<T>();
    return found ? *found : object.Add<T>();
}

inline void SetShown(const Ref<Object>& thing, bool isShown) {
    if (thing) thing->SetShown(isShown);
}
/// Switches a collider or another component.
template <class T>
void Switch(const Ref<T>& component, bool on) {
    if (component) component->SetEnabled(on);
}
template <class T>
void SwitchAll(const std::vector<Ref<T>>& components, bool on) {
    for (auto& component : components) Switch(component, on);
}

/// The reference if it is set; otherwise the host, or its component of this type.
template <class T>
class Own {
  public:
    T* Of(const Object& host) const {
        if (isNamed) return named.Get();
        if constexpr (std::is_same_v<T, Object>)
            return const_cast<Object*>(&host);
        else
            return host.Get<T>();
    }

    void Read(Reader& reader, const Data& data) {
        isNamed = data.kind != Data::None;
        ReadValue(reader, data, named);
    }
    void CopyFrom(const Own& from, const Copies& copies) {
        isNamed = from.isNamed;
        CopyValue(copies, from.named, named);
    }

  private:
    Ref<T> named;
    bool isNamed = false;
};
