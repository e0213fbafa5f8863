// Base of a scene service of which there is one: `class Shop : public Singleton<Shop>`.
#pragma once

#include "engine/base/log.h"
#include "engine/scene/scene.h"

template <class T>
class Singleton : public Component {
  public:
    /// The one that woke last, or else the first in the scene, hidden ones too. Without any: an error and nullptr.
    static T* Instance() {
        if (!instance) instance = scene.Find<T>();
        if (!instance) LogError("Instance doesn't exist");
        return instance.Get();
    }

    void Awake() override { instance = Get<T>(); }

  private:
    inline static Ref<T> instance;
};
