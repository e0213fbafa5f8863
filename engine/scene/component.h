// Base of all components. A class overrides the hooks that it needs; only those are called.
#pragma once

#include "engine/scene/waiting.h"

class Object;
class Collider;

class Component : public Waiter {
  public:
    Object* object = nullptr;  // its owner; set before Awake

    /// Once, when the object first becomes active, inside the call that instantiates or shows it.
    virtual void Awake() {}
    virtual void OnEnable() {}
    /// Before its first frame, after everything else of the same tree has woken.
    virtual void Start() {}
    virtual void Update() {}
    /// Every 0.02 s of game time.
    virtual void FixedUpdate() {}
    /// After Update, routines and tweens; for what depends on their results, such as skeletons.
    virtual void LateUpdate() {}
    virtual void OnDisable() {}
    /// At the end of the frame in which the object was destroyed.
    virtual void OnDestroy() {}

    virtual void OnPause(bool /*paused*/) {}
    virtual void OnFocus(bool /*focused*/) {}
    virtual void OnQuit() {}

    // Called on both objects when their colliders overlap and one of the two is a trigger

    virtual void OnTriggerEnter(Collider& /*other*/) {}
    /// At every physics step of the overlap, the first too, after that step's exits and enters.
    virtual void OnTriggerStay(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {}

    /// Called on both objects when their bodies begin to touch.
    virtual void OnCollisionEnter(Collider& /*other*/) {}

    /// Enables or disables this component alone.
    void SetEnabled(bool enabled);
    bool IsEnabled() const { return isEnabled; }
    /// Enabled on an active object.
    bool IsOn() const { return isOn; }

    template <class T>
    T* Get() const;

    bool CanRunRoutines() const override;
    void OnException(std::exception_ptr thrown) noexcept override;

    enum Hook : unsigned { UpdateHook = 1, FixedHook = 2, LateHook = 4, StartHook = 8 };

  private:
    friend class Object;
    friend class Scene;
    template <class T>
    friend constexpr unsigned HooksOf();

    void TurnOn();
    void TurnOff();

    unsigned hooks = 0;  // which of the frame's hooks its class overrides
    bool isEnabled = true, isOn = false, isAwake = false, isStarted = false;
};

template <class T>
constexpr unsigned HooksOf() {
    constexpr auto overrides = []<class Method>(Method) { return !std::is_same_v<Method, void (Component::*)()>; };
    return (overrides(&T::Update) ? Component::UpdateHook : 0u) |
           (overrides(&T::FixedUpdate) ? Component::FixedHook : 0u) |
           (overrides(&T::LateUpdate) ? Component::LateHook : 0u) | (overrides(&T::Start) ? Component::StartHook : 0u);
}
