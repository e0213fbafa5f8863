// Weak references: they become empty when their target is destroyed.
#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <typeinfo>

#include "engine/base/main_thread.h"

/// Base of all that a Ref can point to: objects, components, services.
class Trackable {
  public:
    Trackable() = default;
    Trackable(const Trackable&) = delete;
    Trackable& operator=(const Trackable&) = delete;
    virtual ~Trackable();

  private:
    template <class T>
    friend class Ref;
    /// What its references share.
    const std::shared_ptr<const Trackable*>& Self() const;
    mutable std::shared_ptr<const Trackable*> self;  // created by the first Ref
};

/// Throws std::logic_error with the name of the type.
[[noreturn]] void ThrowEmptyRef(const std::type_info& target);

template <class T>
class Ref {
  public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(const T* target) {
        if (target) held = static_cast<const Trackable*>(target)->Self();
    }
    template <class Derived>
        requires(std::is_convertible_v<Derived*, T*> && !std::is_same_v<Derived, T>)
    Ref(const Ref<Derived>& other) : Ref(other.Get()) {}

    T* Get() const {
        AssertMainThread("A reference");
        return held ? static_cast<T*>(const_cast<Trackable*>(*held)) : nullptr;
    }
    /// Throws when the reference is empty. The scene catches that, logs the object's path and goes on.
    T& operator*() const {
        T* target = Get();
        if (!target) ThrowEmptyRef(typeid(T));
        return *target;
    }
    T* operator->() const { return &**this; }
    explicit operator bool() const { return Get() != nullptr; }
    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

  private:
    std::shared_ptr<const Trackable*> held;
};
