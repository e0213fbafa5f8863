// Reflection for authored data: a class's fields, and the operations that step lists, buttons and events can call.
//
//     class Door : public Component {
//       public:
//         Ref<Object> key;
//         float seconds = 0;
//         std::vector<ActionForStep> openActions;
//         void Open(int times);
//         FIELDS(Door, key, seconds, openActions)
//         REQUIRED(Door, key)                    // optional: the data check refuses a door without a key
//         OPERATIONS(Door, Open)
//     };
//     COMPONENT(Door, Component)                 // in the .cpp file: class and base
//     SHORT_FORM(Door, "door", key)              // optional: `door: Key` in place of `components: [Door: ..]`
//
// A plain record in a field has FIELDS too and needs nothing more. Enumerations (with a fixed underlying type) are
// written by name or number. A reference is written as the name of an object, looked up from its own place outwards.
//
// A class can stand for objects that its data describes in a shorter form. Before any field is read, it returns them as
// a file would write them: `object: Name` is added below the component's own object, and `change: Name` changes one
// that is there already.
//
//     static Data LayOut(const Object& place, const Data& fields);
//
// data/old_names.yaml leads from a field's old name to its present one.
//
// The data check also calls these two, where a class or a record has them, once the whole scene has been read. They
// report with Reader::Problem:
//
//     void Validate(const Data& fields) const;
//     void ValidateCall(std::string_view operation, const Data& arguments) const;
#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <typeinfo>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/data.h"
#include "engine/base/log.h"
#include "engine/base/nearest.h"
#include "engine/scene/object.h"

class ClassDescription;

/// Reads the fields of one tree of objects.
class Reader {
  public:
    Object* place = nullptr;  // the object whose fields are read; names are resolved from here outwards
    std::string folder;       // data folder of the file: its own pictures and sounds lie there
    /// Set by the data check only: collects what can be judged once every object's fields have been read.
    std::vector<std::function<void()>>* validations = nullptr;
    /// What else could be meant where a call is read, for the message about a mistyped one.
    void (*offerSteps)(Nearest&) = nullptr;

    static void Problem(const Data& data, const std::string& text);
    /// Something of this name lacks a field.
    static void Missing(const Data& data, std::string_view name, std::string_view field);
    /// A record has no such field, or has it no longer.
    void UnknownField(const Data& data, std::string_view record, std::string_view name,
                      const std::vector<std::string_view>& known) const;
    /// By name or "Parent/Name", the nearest to `place`; an unknown or ambiguous name is an error.
    Object* FindObject(const Data& data) const;
    Object* FindObject(const Data& where, std::string_view path) const;
    /// The first that fits on an object; "Object.Class" names one of several.
    template <class T>
    T* FindComponent(const Data& data) const {
        return dynamic_cast<T*>(FindComponent(data, [](Component& one) { return dynamic_cast<T*>(&one) != nullptr; }));
    }

    /// Takes the class out of "Object.Class"; nullptr where none is named.
    static const ClassDescription* TakeClass(const Data& where, std::string_view& path);

  private:
    Component* FindComponent(const Data& data, bool (*fits)(Component&)) const;
};

/// Maps what was copied to its copies.
using Copies = std::unordered_map<const Trackable*, Trackable*>;

// Reading and copying of values. Any type can have its own `void Read(Reader&, const Data&)`.

void ReadValue(Reader& reader, const Data& data, int& value);
void ReadValue(Reader& reader, const Data& data, float& value);
void ReadValue(Reader& reader, const Data& data, bool& value);
void ReadValue(Reader& reader, const Data& data, std::string& value);
void ReadValue(Reader& reader, const Data& data, Vector2& value);
void ReadValue(Reader& reader, const Data& data, Vector3& value);
void ReadValue(Reader& reader, const Data& data, Color& value);
void ReadValue(Reader& reader, const Data& data, Edges& value);

template <class T>
concept ReadsItself = requires(T& value, Reader& reader, const Data& data) { value.Read(reader, data); };
struct NoVisitor {
    void operator()(std::string_view, auto) {}
};
template <class T>
concept HasFields = requires(NoVisitor& visitor) { T::VisitFields(visitor, std::type_identity<T>{}); };
template <class T>
concept HasOperations = requires(NoVisitor& visitor) { T::VisitOperations(visitor, std::type_identity<T>{}); };

template <class T>
concept HasRequired = requires(NoVisitor& visitor) { T::VisitRequired(visitor, std::type_identity<T>{}); };
/// Declared by T itself, not inherited.
template <class T>
concept HasValidate = std::is_same_v<decltype(&T::Validate), void (T::*)(const Data&) const>;

/// Whether data has filled a required field: a reference or picture, a text, or a list without gaps.
template <class T>
bool IsFilled(const T& value) {
    if constexpr (requires { bool(value); })
        return bool(value);
    else if constexpr (requires { bool(value[0].Get()); })
        return !value.empty() && std::ranges::all_of(value, [](auto& item) { return bool(item); });
    else
        return !value.empty();
}

/// Reports the REQUIRED fields that are empty, then calls Validate.
template <class T>
void ValidateValue(const T& value, std::string_view name, const Data& fields) {
    if constexpr (HasRequired<T>) {
        auto check = [&](std::string_view field, auto member) {
            if (!IsFilled(value.*member)) Reader::Missing(fields, name, field);
        };
        T::VisitRequired(check, std::type_identity<T>{});
    }
    if constexpr (HasValidate<T>) value.Validate(fields);
}

/// The name of an enumeration's value; empty where it has none.
template <class E, E value>
constexpr std::string_view ValueName() {
    std::string_view text = __PRETTY_FUNCTION__;  // "... [E = Side, value = Side::Left]", a number where there is none
    text = text.substr(text.rfind("value = ") + 8);
    text.remove_suffix(1);
    if (text.front() == '(' || text.front() == '-' || (text.front() >= '0' && text.front() <= '9')) return {};
    auto colon = text.rfind(':');
    return colon == text.npos ? text : text.substr(colon + 1);
}
/// Of the values from -1 to 63.
template <class E>
const std::array<std::string_view, 65>& ValueNames() {
    static const auto names = []<int... i>(std::integer_sequence<int, i...>) {
        return std::array<std::string_view, 65>{ValueName<E, static_cast<E>(i - 1)>()...};
    }(std::make_integer_sequence<int, 65>{});
    return names;
}

template <class T>
void ReadValue(Reader& reader, const Data& data, Ref<T>& value);
template <class T>
void ReadValue(Reader& reader, const Data& data, std::vector<T>& value);
template <class T>
void ReadValue(Reader& reader, const Data& data, std::optional<T>& value);

template <class T>
    requires(std::is_enum_v<T>)
void ReadValue(Reader&, const Data& data, T& value) {
    if (auto number = data.Int()) {
        value = static_cast<T>(*number);
        return;
    }
    auto& names = ValueNames<T>();
    for (size_t i = 0; i < names.size(); ++i)
        if (!data.text.empty() && names[i] == data.text) {
            value = static_cast<T>(int(i) - 1);
            return;
        }
    std::string known;
    for (auto name : names)
        if (!name.empty()) known += " " + std::string(name);
    Reader::Problem(data, "'" + data.text + "' is none of:" + known);
}

template <class T>
    requires ReadsItself<T>
void ReadValue(Reader& reader, const Data& data, T& value) {
    value.Read(reader, data);
}

/// Without its namespace.
template <class T>
constexpr std::string_view RecordName() {
    std::string_view text = __PRETTY_FUNCTION__;  // "... [T = Item::Case]"
    text.remove_suffix(1);
    return text.substr(text.find_last_of(" :") + 1);
}

template <class T>
std::vector<std::string_view> FieldNames() {
    std::vector<std::string_view> names;
    auto collect = [&](std::string_view name, auto) { names.push_back(name); };
    T::VisitFields(collect, std::type_identity<T>{});
    return names;
}

/// A record: a map of its fields; a plain value or a list fills its first field.
template <class T>
void ReadFields(Reader& reader, const Data& data, T& value) {
    bool isFirst = true;
    std::vector<bool> used(data.names.size());
    auto read = [&](std::string_view name, auto field) {
        if (data.kind != Data::Map) {
            if (std::exchange(isFirst, false) && data.kind != Data::None) ReadValue(reader, data, value.*field);
            return;
        }
        for (size_t i = 0; i < data.names.size(); ++i)
            if (data.names[i] == name) {
                ReadValue(reader, data.items[i], value.*field);
                used[i] = true;
            }
    };
    T::VisitFields(read, std::type_identity<T>{});
    for (size_t i = 0; i < used.size(); ++i)
        if (!used[i]) reader.UnknownField(data.items[i], RecordName<T>(), data.names[i], FieldNames<T>());
    if constexpr (HasRequired<T> || HasValidate<T>)
        if (reader.validations)
            reader.validations->push_back([value, data] { ValidateValue(value, "this entry", data); });
}
template <class T>
    requires(HasFields<T> && !ReadsItself<T>)
void ReadValue(Reader& reader, const Data& data, T& value) {
    ReadFields(reader, data, value);
}

template <class T>
void ReadValue(Reader& reader, const Data& data, std::vector<T>& value) {
    value.clear();
    if (data.kind == Data::None) return;
    if (data.kind != Data::List) return ReadValue(reader, data, value.emplace_back());
    value.resize(data.items.size());
    for (size_t i = 0; i < value.size(); ++i) ReadValue(reader, data.items[i], value[i]);
}
inline void ReadValue(Reader& reader, const Data& data, std::vector<bool>& value) {
    value.clear();
    for (auto& item : data.items) {
        bool one = false;
        ReadValue(reader, item, one);
        value.push_back(one);
    }
}

template <class T>
void ReadValue(Reader& reader, const Data& data, std::optional<T>& value) {
    if (data.kind == Data::None)
        value.reset();
    else
        ReadValue(reader, data, value.emplace());
}

template <class T>
void ReadValue(Reader& reader, const Data& data, Ref<T>& value) {
    value = nullptr;
    if (data.kind == Data::None) return;
    if constexpr (std::is_same_v<T, Object>)
        value = reader.FindObject(data);
    else
        value = reader.FindComponent<T>(data);
}

// References into a copied tree are remapped to the copy; others are kept.

template <class T>
void CopyValue(const Copies& copies, const T& from, T& to) {
    if constexpr (requires { to.CopyFrom(from, copies); }) {
        to.CopyFrom(from, copies);
    } else if constexpr (HasFields<T>) {
        to = from;
        auto copy = [&](std::string_view, auto field) { CopyValue(copies, from.*field, to.*field); };
        T::VisitFields(copy, std::type_identity<T>{});
    } else {
        to = from;
    }
}
Trackable* CopyOf(const Copies& copies, Trackable* target);
template <class T>
void CopyValue(const Copies& copies, const Ref<T>& from, Ref<T>& to) {
    to = static_cast<T*>(CopyOf(copies, from.Get()));
}
template <class T>
void CopyValue(const Copies& copies, const std::vector<T>& from, std::vector<T>& to) {
    to.resize(from.size());
    for (size_t i = 0; i < from.size(); ++i) CopyValue(copies, from[i], to[i]);
}
inline void CopyValue(const Copies&, const std::vector<bool>& from, std::vector<bool>& to) { to = from; }

// Operations that data calls

/// One operation bound to its component and its arguments.
class BoundCall {
  public:
    virtual ~BoundCall() = default;
    virtual void Run() const = 0;
    virtual std::shared_ptr<const BoundCall> Copy(const Copies& copies) const = 0;
};

template <class T>
inline constexpr bool isOptional = false;
template <class T>
inline constexpr bool isOptional<std::optional<T>> = true;

/// `Owner` is Component for most operations of components: one class for all with the same arguments.
template <class Owner, class Result, class... Arguments>
class BoundMethod : public BoundCall {
  public:
    using Method = Result (Owner::*)(Arguments...);
    BoundMethod(Owner* target, Method method) : target(target), method(method) {}

    void ReadArguments(Reader& reader, const Data& data) {
        constexpr size_t count = sizeof...(Arguments);
        size_t given = data.kind == Data::None ? 0 : data.kind == Data::List && count != 1 ? data.items.size() : 1;
        constexpr size_t needed = (size_t(0) + ... + size_t(!isOptional<std::decay_t<Arguments>>));
        if (given < needed || given > count)
            return Reader::Problem(data, std::to_string(count) + " values are expected, not " + std::to_string(given));
        if (given == 0) return;
        if constexpr (count == 1)
            ReadValue(reader, data, std::get<0>(arguments));
        else
            [&]<size_t... i>(std::index_sequence<i...>) {
                (ReadValue(reader, data.items[i], std::get<i>(arguments)), ...);
            }(std::make_index_sequence<count>{});
    }

    void Run() const override {
        auto called = target.Get();
        if (!called) return;
        auto values = arguments;  // the call may change or destroy what holds it
        std::apply([&](auto&... value) { (void)(called->*method)(value...); }, values);
    }
    std::shared_ptr<const BoundCall> Copy(const Copies& copies) const override {
        auto copy = std::make_shared<BoundMethod>(nullptr, method);
        CopyValue(copies, target, copy->target);
        [&]<size_t... i>(std::index_sequence<i...>) {
            (CopyValue(copies, std::get<i>(arguments), std::get<i>(copy->arguments)), ...);
        }(std::index_sequence_for<Arguments...>{});
        return copy;
    }

  private:
    Ref<Owner> target;
    Method method;
    std::tuple<std::decay_t<Arguments>...> arguments;
};

/// Calls bound in data, run in order: `[Door.Open: 2, Bell.Hide]`. Code may add its own.
class Calls {
  public:
    void operator()() const;
    bool IsEmpty() const { return calls.empty(); }
    void Add(std::function<void()> call);
    void Clear() { calls.clear(); }

    void Read(Reader& reader, const Data& data);
    void CopyFrom(const Calls& from, const Copies& copies);

  private:
    std::vector<std::shared_ptr<const BoundCall>> calls;
};

// Classes

class ClassDescription {
    /// Members of any type and class.
    using AnyMember = char Component::*;
    using AnyMethod = void (Component::*)();

  public:
    // What reads and copies a field knows its type only, not its class: most types are those of many fields.
    struct Field {
        std::string_view name;
        AnyMember member;
        void* (*find)(const Component& owner, AnyMember member);
        void (*read)(void* value, Reader& reader, const Data& data);
        void (*copy)(const void* from, void* to, const Copies& copies);

        void Read(Component& to, Reader& reader, const Data& data) const { read(find(to, member), reader, data); }
        void Copy(const Component& from, Component& to, const Copies& copies) const {
            copy(find(from, member), find(to, member), copies);
        }
    };
    struct Operation {
        std::string_view name;
        AnyMethod method;
        std::shared_ptr<BoundCall> (*bind)(Component& target, AnyMethod method, Reader& reader, const Data& arguments);
    };

    std::string name;
    const std::type_info* type = nullptr;
    const std::type_info* baseType = nullptr;
    std::string shortForm, mainField;
    std::unique_ptr<Component> (*create)() = nullptr;  // null for abstract classes
    void (*validate)(const Component&, std::string_view className, const Data& fields) = nullptr;  // without bases
    void (*validateCall)(const Component&, std::string_view operation, const Data& arguments) = nullptr;
    Data (*layOut)(const Object& place, const Data& fields) = nullptr;
    bool answersLast = false;  // where another component of its object answers a call, too
    unsigned hooks = 0;
    std::vector<Field> fields;
    std::vector<Operation> operations;

    bool IsA(const ClassDescription& base) const;
    /// Filled by a plain value: that of the short form, or else the first.
    std::string_view MainField() const;
    /// Its own and those of its bases.
    const Field* FindField(std::string_view name) const;
    const Operation* FindOperation(std::string_view name) const;
    /// Its own and those of its bases.
    std::vector<std::string_view> FieldNames() const;
    std::vector<std::string_view> OperationNames() const;
    const ClassDescription* Base() const { return Find(*baseType); }

    /// The class of this full name, or else all that have it as their name without namespace.
    static std::vector<const ClassDescription*> FindAll(std::string_view name);
    /// nullptr unless exactly one class answers to the name.
    static const ClassDescription* Find(std::string_view name);
    /// The same for a name written in data: an ambiguous one is reported with all its candidates.
    static const ClassDescription* Find(std::string_view name, const Data& where);
    static const ClassDescription* Find(const std::type_info& type);
    static const ClassDescription* Of(const Component& component) { return Find(typeid(component)); }
    static const ClassDescription* FindShort(std::string_view shortForm);
    static std::map<std::string, ClassDescription, std::less<>>& All();
    /// Ends the program when the name is taken: the linker may have given both classes the same code.
    static ClassDescription& Register(const char* name);

    /// The member may be a base's.
    template <class T, class Value>
    void AddField(std::string_view field, Value T::* member) {
        AddField(
            {field, reinterpret_cast<AnyMember>(member), FindMember<T, Value>, ReadMember<Value>, CopyMember<Value>});
    }
    template <class T, class Owner, class Result, class... Arguments>
    void AddOperation(std::string_view operation, Result (Owner::*method)(Arguments...)) {
        using Target = std::conditional_t<std::is_base_of_v<Component, Owner>, Component, T>;
        auto known = static_cast<Result (Target::*)(Arguments...)>(method);
        AddOperation({operation, reinterpret_cast<AnyMethod>(known), BindMethod<Target, Result, Arguments...>});
    }

  private:
    void AddField(const Field& field);
    void AddOperation(const Operation& operation);

    template <class T, class Value>
    static void* FindMember(const Component& owner, AnyMember member) {
        return const_cast<Value*>(&(static_cast<const T&>(owner).*reinterpret_cast<Value T::*>(member)));
    }
    template <class Value>
    static void ReadMember(void* value, Reader& reader, const Data& data) {
        ReadValue(reader, data, *static_cast<Value*>(value));
    }
    template <class Value>
    static void CopyMember(const void* from, void* to, const Copies& copies) {
        CopyValue(copies, *static_cast<const Value*>(from), *static_cast<Value*>(to));
    }
    template <class Target, class Result, class... Arguments>
    static std::shared_ptr<BoundCall> BindMethod(Component& target, AnyMethod method, Reader& reader,
                                                 const Data& data) {
        using Known = BoundMethod<Target, Result, Arguments...>;
        auto known = reinterpret_cast<typename Known::Method>(method);
        auto bound = std::make_shared<Known>(static_cast<Target*>(&target), known);
        bound->ReadArguments(reader, data);
        return bound;
    }
};

/// A map of its fields; a plain value or a list fills the main field, or else the first.
void ReadComponent(Reader& reader, const Data& data, Component& component);

/// Binds an operation of one of the object's components, or of the object itself: Show, Hide, Destroy, ...
/// `kind` is the class that is asked, where several have it.
std::shared_ptr<const BoundCall> BindOperation(Reader& reader, Object& object, std::string_view operation,
                                               const Data& arguments, const ClassDescription* kind = nullptr);
/// Calls an operation by name, as animation events and messages do. False when there is none.
bool CallOperation(Object& object, std::string_view operation, const Data& arguments = {});

template <class T, class Base>
bool DescribeClass(const char* name) {
    auto& description = ClassDescription::Register(name);
    description.type = &typeid(T);
    description.baseType = &typeid(Base);
    if constexpr (!std::is_abstract_v<T>) {
        description.create = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
        description.hooks = HooksOf<T>();
    }
    if constexpr (HasRequired<T> || HasValidate<T>)
        description.validate = [](const Component& component, std::string_view className, const Data& fields) {
            ValidateValue(static_cast<const T&>(component), className, fields);
        };
    if constexpr (requires(const T& target, const Data& data) { target.ValidateCall("", data); })
        description.validateCall = [](const Component& target, std::string_view operation, const Data& arguments) {
            static_cast<const T&>(target).ValidateCall(operation, arguments);
        };
    if constexpr (requires(const Object& place, const Data& data) { T::LayOut(place, data); })
        description.layOut = T::LayOut;
    if constexpr (requires { T::answersLast; }) description.answersLast = T::answersLast;
    if constexpr (HasFields<T>) {
        auto add = [&]<class Owner, class Value>(std::string_view field, Value Owner::* member) {
            description.AddField<T, Value>(field, member);
        };
        T::VisitFields(add, std::type_identity<T>{});
    }
    if constexpr (HasOperations<T>) {
        auto add = [&](std::string_view operation, auto method) { description.AddOperation<T>(operation, method); };
        T::VisitOperations(add, std::type_identity<T>{});
    }
    return true;
}
/// Ends the program when another class has this short form.
bool GiveShortForm(const char* className, const char* shortForm, const char* mainField);

// One macro call for each name in a list

#define LIST_AGAIN_() LIST_STEP_
#define LIST_PARENS_ ()
#define LIST_STEP_(macro, first, ...) macro(first) __VA_OPT__(LIST_AGAIN_ LIST_PARENS_(macro, __VA_ARGS__))
#define LIST_EXPAND1_(...) __VA_ARGS__
#define LIST_EXPAND2_(...) LIST_EXPAND1_(LIST_EXPAND1_(LIST_EXPAND1_(LIST_EXPAND1_(__VA_ARGS__))))
#define LIST_EXPAND3_(...) LIST_EXPAND2_(LIST_EXPAND2_(LIST_EXPAND2_(LIST_EXPAND2_(__VA_ARGS__))))
#define LIST_EXPAND4_(...) LIST_EXPAND3_(LIST_EXPAND3_(LIST_EXPAND3_(LIST_EXPAND3_(__VA_ARGS__))))
#define FOR_EACH_NAME(macro, ...) __VA_OPT__(LIST_EXPAND4_(LIST_STEP_(macro, __VA_ARGS__)))

#define VISIT_MEMBER_(member) visitor(#member, &Self_::member);
#define FIELDS(Class, ...)                                                 \
    template <class Visitor>                                               \
    static void VisitFields(Visitor& visitor, std::type_identity<Class>) { \
        using Self_ = Class;                                               \
        FOR_EACH_NAME(VISIT_MEMBER_, __VA_ARGS__)                          \
    }
/// Stands in a class: ValidateValue finds only public members, and `public:` does not compile anywhere else.
#define REQUIRED(Class, ...)                                                 \
  public:                                                                    \
    template <class Visitor>                                                 \
    static void VisitRequired(Visitor& visitor, std::type_identity<Class>) { \
        using Self_ = Class;                                                 \
        FOR_EACH_NAME(VISIT_MEMBER_, __VA_ARGS__)                            \
    }
#define OPERATIONS(Class, ...)                                                 \
    template <class Visitor>                                                   \
    static void VisitOperations(Visitor& visitor, std::type_identity<Class>) { \
        using Self_ = Class;                                                   \
        FOR_EACH_NAME(VISIT_MEMBER_, __VA_ARGS__)                              \
    }

#define JOIN2_(a, b) a##b
#define JOIN_(a, b) JOIN2_(a, b)
#define COMPONENT(Class, Base)                     \
    static_assert(std::is_base_of_v<Base, Class>); \
    [[maybe_unused]] static const bool JOIN_(described_, __COUNTER__) = DescribeClass<Class, Base>(#Class);
#define SHORT_FORM(Class, shortForm, mainField) \
    [[maybe_unused]] static const bool JOIN_(described_, __COUNTER__) = GiveShortForm(#Class, shortForm, #mainField);
