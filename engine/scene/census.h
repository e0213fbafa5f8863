// All components of a kind below an object, for who asks every frame: the tree is searched only after a change.
#pragma once

#include <vector>

#include "engine/scene/object.h"

template <class T>
class Census {
  public:
    /// Hidden ones too.
    const std::vector<T*>& Below(const Object& object) {
        if (top != &object || version != Object::TreeVersion()) all = object.GetAllBelow<T>();
        top = &object;
        version = Object::TreeVersion();
        return all;
    }

  private:
    const Object* top = nullptr;
    unsigned version = 0;
    std::vector<T*> all;
};
