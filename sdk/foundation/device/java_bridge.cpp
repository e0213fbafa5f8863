/*
 * Answers Java calls by name from tables of C++ functions, and carries the plugins' messages back
 * to components. A static call finds its class in `classes`, and Invoke then picks the method from
 * the object's own table or its fallback. In the other direction SendMessage queues a message, and
 * Deliver hands it to the matching entries of `receivers` on the main thread. Neither table has a
 * lock, so both belong to the main thread; SendMessage touches neither.
 */
#include "sdk/foundation/device/java_bridge.h"

#include <map>

#include "engine/base/log.h"
#include "engine/base/main_thread.h"
#include "engine/base/numbers.h"
#include "engine/scene/object.h"
#include "sdk/foundation/main_thread_dispatcher.h"

// Shared by all copies of a handle, so a method defined through one copy answers through the
// others.
struct JavaObject::State {
    std::string className;
    bool isProxy = false;
    std::map<std::string, Method> methods;
    AnyMethod others;
};

JavaObject::JavaObject(std::string className) : state(std::make_shared<State>()) {
    state->className = std::move(className);
}

JavaObject JavaObject::Proxy(std::string interfaceName) {
    JavaObject proxy(std::move(interfaceName));
    proxy.state->isProxy = true;
    return proxy;
}

const std::string& JavaObject::ClassName() const {
    // Lets the error text name an empty handle, as in "null.show: there is no object". Static,
    // because a reference to it is returned.
    static const std::string null = "null";
    return state ? state->className : null;
}

JavaValue JavaObject::Invoke(const std::string& method, const JavaArguments& arguments) const {
    try {
        const auto target = state;  // the method may drop the last handle
        if (!target) throw JavaError("there is no object");
        // Raised before the lookup, so listeners also see calls that then fail. Proxies are left
        // out because plugins call them on their own thread.
        if (!target->isProxy) Java::OnCall({target->className, method, arguments});
        // A method's own definition wins; `others` is tried only when there is none.
        if (auto found = target->methods.find(method); found != target->methods.end()) return found->second(arguments);
        if (!target->others) throw JavaError("there is no such method");
        return target->others(method, arguments);
    } catch (const JavaError& error) {
        // Each level adds its name, so a failure inside a nested call reads like a path: "A.show:
        // B.onLoaded: wrong number of arguments".
        throw JavaError(ClassName() + "." + method + ": " + error.what());
    }
}

JavaObject& JavaObject::DefineUntyped(std::string method, Method function) {
    // One function per name: a second definition replaces the first, so there are no overloads.
    // The handle must not be empty.
    state->methods[std::move(method)] = std::move(function);
    return *this;
}

JavaObject& JavaObject::DefineOthers(AnyMethod function) {
    state->others = std::move(function);
    return *this;
}

std::string JavaValue::Text() const {
    struct Writer {
        std::string operator()(std::monostate) const { return "null"; }
        std::string operator()(bool flag) const { return flag ? "true" : "false"; }
        std::string operator()(int number) const { return NumberText(number); }
        std::string operator()(int64_t number) const { return NumberText(number) + "L"; }
        std::string operator()(float number) const { return NumberText(number) + "f"; }
        std::string operator()(double number) const {
            const std::string text = NumberText(number);
            // Keeps a whole double apart from an int: "3" becomes "3.0", while "0.5" has a point
            // already and stays.
            return text.find_first_not_of("-0123456789") == text.npos ? text + ".0" : text;
        }
        std::string operator()(const std::string& text) const { return '"' + text + '"'; }
        std::string operator()(const JavaObject& object) const { return object.ClassName(); }
    };
    return std::visit(Writer(), value);
}

// Names the type alone: the value may be a key or an id.
void JavaValue::ThrowWrongType() const {
    // Indexed by the variant's position, so the order must follow its list of types: index 3 is
    // int64_t, hence "long".
    constexpr const char* types[] = {"null", "boolean", "int", "long", "float", "double", "String", "object"};
    throw JavaError(std::string("a value of type ") + types[value.index()] + " is not expected here");
}

std::string JavaCall::Text() const {
    std::string list;
    for (auto& argument : arguments) list += (list.empty() ? "" : ", ") + argument.Text();
    return method + "(" + list + ")";
}

namespace Java {
namespace {
struct Receiver {
    Ref<Component> component;
    std::string method;
    std::function<void(const std::string&)> handler;
};
std::map<std::string, JavaObject, std::less<>> classes;
std::vector<Receiver> receivers;

void Deliver(const std::string& objectName, const std::string& method, const std::string& text) {
    bool isReceived = false;
    // Walks a copy, because a handler may call Receive, which changes the list. A component that
    // an earlier handler destroyed is still skipped, as each entry is tested on its turn.
    for (auto& receiver : std::vector(receivers)) {
        if (receiver.method != method || !receiver.component) continue;
        const Object& object = *receiver.component->object;
        if (object.name != objectName || object.IsDying()) continue;
        // No break here: every matching receiver gets the message, not just the first.
        isReceived = true;
        receiver.handler(text);
    }
    if (!isReceived) LogWarning("nobody receives the message " + objectName + "." + method);
}
}  // namespace

JavaObject Activity() {
    // One object for the whole run. Handles are equal when they share a state, so the activities
    // passed to different calls compare equal.
    static const JavaObject activity("android.app.Activity");
    return activity;
}

bool HasClass(std::string_view className) { return classes.contains(className); }

JavaObject Class(std::string_view className) {
    AssertMainThread("A Java class");
    auto found = classes.find(className);
    if (found == classes.end()) throw JavaError("there is no Java class " + std::string(className));
    // The returned handle keeps the class alive even if ForgetClasses runs during the call.
    return found->second;
}

// The result shares its state with the entry in the table, so methods defined on it belong to the
// registered class. Handles taken before a replacement keep the old methods.
JavaObject DefineClass(std::string className) { return classes[className] = JavaObject(className); }
void ForgetClasses() { classes.clear(); }

void Receive(Component& receiver, std::string method, std::function<void(const std::string&)> handler) {
    // Entries of destroyed components are cleared out here, so the list does not grow with each
    // new scene object.
    std::erase_if(receivers, [](auto& entry) { return !entry.component; });
    receivers.push_back({&receiver, std::move(method), std::move(handler)});
}

void SendMessage(std::string objectName, std::string method, std::string text) {
    // Captures copies of the texts, since the call runs later, after the parameters are gone.
    MainThreadDispatcher::Enqueue([=] { Deliver(objectName, method, text); });
}

}  // namespace Java
