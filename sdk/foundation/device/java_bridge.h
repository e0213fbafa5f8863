// The way to the phone's Java plugins: classes, objects and methods by name, with typed arguments.
//
//     Java::CallStatic("voruri.plugin.util.GameUtil", "vibrate", Java::Activity(), 100, 200);
//     auto proxy = JavaObject::Proxy("some.Listener").Define("onLoaded", [](std::string unit, JavaText network) {});
//     auto plugin = Java::New("some.Plugin", Java::Activity(), proxy);
//     bool isShown = plugin.Call<bool>("show", "placement", 0.5f);
//
// Whatever answers under a class name is registered with Java::DefineClass: a stand-in here, a JNI call on a phone.
// The game calls from the main thread. Proxies are called on the plugin's thread, and must only enqueue.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/event.h"

class Component;
class JavaValue;
using JavaArguments = std::vector<JavaValue>;
/// A Java text that may be null.
using JavaText = std::optional<std::string>;

/// A missing class or method, a wrong number or type of arguments, or an exception on the Java side.
struct JavaError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// A shared handle on a Java object, on a class's static members, or on a callback proxy. Empty by default (null).
class JavaObject {
  public:
    using Method = std::function<JavaValue(const JavaArguments&)>;
    using AnyMethod = std::function<JavaValue(const std::string& method, const JavaArguments&)>;

    JavaObject() = default;
    /// An object without methods yet; for stand-ins.
    explicit JavaObject(std::string className);
    /// Our side of a Java interface, to be passed to a plugin.
    static JavaObject Proxy(std::string interfaceName);

    explicit operator bool() const { return state != nullptr; }
    bool operator==(const JavaObject&) const = default;
    const std::string& ClassName() const;

    /// Throws JavaError.
    template <class Result = void, class... Arguments>
    Result Call(const std::string& method, const Arguments&... arguments) const;
    JavaValue Invoke(const std::string& method, const JavaArguments& arguments) const;

    /// Adds a method with the lambda's parameter and result types. Define all before the object is handed out.
    template <class Function>
    JavaObject& Define(std::string method, Function function) {
        return DefineUntyped(std::move(method), Typed(std::function(std::move(function))));
    }
    JavaObject& DefineUntyped(std::string method, Method function);
    /// Answers every method that has no definition of its own: for table-driven plugins and proxies.
    JavaObject& DefineOthers(AnyMethod function);

  private:
    template <class Result, class... Parameters>
    static Method Typed(std::function<Result(Parameters...)> function);

    struct State;
    std::shared_ptr<State> state;
};

/// An argument or result: null, boolean, int, long (int64_t), float, double, String or an object. Types never convert.
class JavaValue {
  public:
    JavaValue() = default;
    JavaValue(std::nullopt_t) {}
    template <class Number>
        requires std::is_arithmetic_v<Number>
    JavaValue(Number number) : value(std::in_place_type<Number>, number) {}
    JavaValue(std::string text) : value(std::move(text)) {}
    JavaValue(std::string_view text) : value(std::string(text)) {}
    JavaValue(const char* text) : value(std::string(text)) {}
    JavaValue(const JavaText& text) : JavaValue(text ? JavaValue(*text) : JavaValue()) {}
    JavaValue(JavaObject object) {
        if (object) value = std::move(object);
    }

    bool IsNull() const { return value.index() == 0; }
    bool operator==(const JavaValue&) const = default;
    /// Throws JavaError for another type. Null reads as nullopt for JavaText, and as an empty string or object.
    template <class T>
    T As() const;
    /// As in Java source: null, true, 3, 3L, 0.5f, 0.5, "text"; an object as its class name.
    std::string Text() const;

  private:
    [[noreturn]] void ThrowWrongType() const;

    std::variant<std::monostate, bool, int, int64_t, float, double, std::string, JavaObject> value;
};

/// One call from the game to a plugin.
struct JavaCall {
    const std::string &className, &method;
    const JavaArguments& arguments;

    /// Such as `vibrate(android.app.Activity, 100, 200)`.
    std::string Text() const;
};

namespace Java {

/// The name under which a class defines its constructor.
inline const std::string constructor = "<init>";

/// The application's current activity, which most plugin calls take first.
JavaObject Activity();
bool HasClass(std::string_view className);
/// The static members of a class. Throws JavaError when there is no such class.
JavaObject Class(std::string_view className);

template <class Result = void, class... Arguments>
Result CallStatic(std::string_view className, const std::string& method, const Arguments&... arguments) {
    return Class(className).Call<Result>(method, arguments...);
}
/// A class defines a static field as a method without arguments.
template <class T>
T GetStatic(std::string_view className, const std::string& field) {
    return CallStatic<T>(className, field);
}
template <class... Arguments>
JavaObject New(std::string_view className, const Arguments&... arguments) {
    return CallStatic<JavaObject>(className, constructor, arguments...);
}

/// Registers a class, replacing one of that name; Define its static members and its `constructor` on the result.
JavaObject DefineClass(std::string className);
void ForgetClasses();
/// Raised before every call to a class or object, but not to a proxy. Tests listen here.
inline Event<const JavaCall&> OnCall;

/// Lets plugins call this component by the name that its object has when the message is delivered.
void Receive(Component& receiver, std::string method, std::function<void(const std::string&)> handler);
/// From any thread; MainThreadDispatcher delivers it. A message that nobody receives is logged without its text.
void SendMessage(std::string objectName, std::string method, std::string text = {});

}  // namespace Java

template <class T>
T JavaValue::As() const {
    if constexpr (std::is_same_v<T, JavaValue>) {
        return *this;
    } else if constexpr (std::is_same_v<T, JavaText>) {
        return IsNull() ? JavaText() : As<std::string>();
    } else if constexpr (!std::is_void_v<T>) {
        if (auto found = std::get_if<T>(&value)) return *found;
        if (std::is_arithmetic_v<T> || !IsNull()) ThrowWrongType();
        return T();
    }
}

template <class Result, class... Arguments>
Result JavaObject::Call(const std::string& method, const Arguments&... arguments) const {
    return Invoke(method, JavaArguments{JavaValue(arguments)...}).template As<Result>();
}

template <class Result, class... Parameters>
JavaObject::Method JavaObject::Typed(std::function<Result(Parameters...)> function) {
    return [function = std::move(function)](const JavaArguments& arguments) {
        if (arguments.size() != sizeof...(Parameters)) throw JavaError("wrong number of arguments");
        auto call = [&]<size_t... index>(std::index_sequence<index...>) {
            return function(arguments[index].template As<std::decay_t<Parameters>>()...);
        };
        if constexpr (std::is_void_v<Result>) {
            call(std::index_sequence_for<Parameters...>());
            return JavaValue();
        } else {
            return JavaValue(call(std::index_sequence_for<Parameters...>()));
        }
    };
}
