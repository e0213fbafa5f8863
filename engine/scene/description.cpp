/*
 * Keeps a registry of classes and uses it to turn parsed data into component fields and bound
 * calls. Registration fills one map during static initialization; lookups then go by name, type or
 * short form and climb from a class to its bases. ReadComponent matches names to described fields
 * and tries old_names.yaml for those it does not know. Calls::Read splits a written call into
 * object, class and operation, and BindOperation makes of it something that can be run and copied.
 * Bad data is logged through Reader::Problem, and reading goes on.
 */
#include "engine/scene/description.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <set>

#include "engine/base/files.h"
#include "engine/base/numbers.h"
#include "engine/platform/sound.h"

// Classes

std::map<std::string, ClassDescription, std::less<>>& ClassDescription::All() {
    // Inside a function, so that it exists for whichever source file registers first; the order
    // between them is not fixed. Map entries never move, so pointers to descriptions stay valid as
    // others are added.
    static std::map<std::string, ClassDescription, std::less<>> all;
    return all;
}

/// Runs during static initialization, where the log may not exist yet.
[[noreturn]] static void RefuseSecond(const char* what, const char* name) {
    std::fprintf(stderr, "error: the %s '%s' is registered twice; rename one of the two\n", what, name);
    std::_Exit(EXIT_FAILURE);
}

ClassDescription& ClassDescription::Register(const char* name) {
    auto& description = All()[name];
    // The type decides, not the entry: GiveShortForm may have created the entry earlier, still
    // without a type.
    if (description.type) RefuseSecond("class", name);
    description.name = name;
    return description;
}

void ClassDescription::AddField(const Field& field) { fields.push_back(field); }
void ClassDescription::AddOperation(const Operation& operation) { operations.push_back(operation); }

// May run before or after the class itself registers, as either one creates the entry. A short
// form must be unique among all classes.
bool GiveShortForm(const char* className, const char* shortForm, const char* mainField) {
    if (ClassDescription::FindShort(shortForm)) RefuseSecond("short form", shortForm);
    auto& description = ClassDescription::All()[className];
    description.shortForm = shortForm;
    description.mainField = mainField;
    return true;
}

// An exact full name wins alone. Otherwise every class of that name in some namespace counts:
// `Button` finds `Menu::Button` and `Shop::Button`, but not `BigButton`.
std::vector<const ClassDescription*> ClassDescription::FindAll(std::string_view name) {
    if (auto found = All().find(name); found != All().end()) return {&found->second};
    const std::string ending = "::" + std::string(name);
    std::vector<const ClassDescription*> found;
    for (auto& [full, description] : All())
        if (full.ends_with(ending)) found.push_back(&description);
    return found;
}

// Null both for an unknown name and for an ambiguous one, without a message.
const ClassDescription* ClassDescription::Find(std::string_view name) {
    auto found = FindAll(name);
    return found.size() == 1 ? found[0] : nullptr;
}

// Reports only the ambiguous name. An unknown one gives null in silence, as the caller may have
// another reading for it.
const ClassDescription* ClassDescription::Find(std::string_view name, const Data& where) {
    auto found = FindAll(name);
    if (found.size() < 2) return found.empty() ? nullptr : found[0];
    std::string names;
    for (auto description : found) names += " " + description->name;
    Reader::Problem(where, "'" + std::string(name) + "' could be any of:" + names);
    return nullptr;
}

// The cache goes by address, while the search compares with ==, since one type may have several
// type_info objects. A failed search is remembered too, so classes must be registered before they
// are first asked for. Each entry needs its type by then.
const ClassDescription* ClassDescription::Find(const std::type_info& type) {
    static std::unordered_map<const std::type_info*, const ClassDescription*> known;
    if (auto found = known.find(&type); found != known.end()) return found->second;
    for (auto& [name, description] : All())
        if (*description.type == type) return known[&type] = &description;
    return known[&type] = nullptr;
}

const ClassDescription* ClassDescription::FindShort(std::string_view shortForm) {
    for (auto& [name, description] : All())
        if (description.shortForm == shortForm) return &description;
    return nullptr;
}

// The nearest class decides, and in it a named main field goes before the first field. A class
// with fields of its own thus hides the main field that its base names.
std::string_view ClassDescription::MainField() const {
    for (auto description = this; description; description = description->Base()) {
        if (!description->mainField.empty()) return description->mainField;
        if (!description->fields.empty()) return description->fields[0].name;
    }
    return {};
}

// A class counts as its own kind. Addresses suffice, because each class has one description in the
// registry.
bool ClassDescription::IsA(const ClassDescription& base) const {
    for (auto description = this; description; description = description->Base())
        if (description == &base) return true;
    return false;
}

// The class comes before its bases, so a field that it describes again hides the base's field of
// that name.
const ClassDescription::Field* ClassDescription::FindField(std::string_view field) const {
    for (auto description = this; description; description = description->Base())
        for (auto& own : description->fields)
            if (own.name == field) return &own;
    return nullptr;
}

std::vector<std::string_view> ClassDescription::FieldNames() const {
    std::vector<std::string_view> names;
    for (auto description = this; description; description = description->Base())
        for (auto& own : description->fields) names.push_back(own.name);
    return names;
}

std::vector<std::string_view> ClassDescription::OperationNames() const {
    std::vector<std::string_view> names;
    for (auto description = this; description; description = description->Base())
        for (auto& own : description->operations) names.push_back(own.name);
    return names;
}

// Here too the class's own operation hides one of the same name in a base.
const ClassDescription::Operation* ClassDescription::FindOperation(std::string_view operation) const {
    for (auto description = this; description; description = description->Base())
        for (auto& own : description->operations)
            if (own.name == operation) return &own;
    return nullptr;
}

// Plain values

static std::string Written(const Data& data) {
    return data.kind == Data::List ? "a list" : data.kind == Data::Map ? "a map" : "'" + data.text + "'";
}

// A value that cannot be read stays as it was, so the default from the class survives a mistake in
// the data. Whole numbers, truth values, vectors, edges and colours keep to this as well.
template <class T>
static void ReadNumber(const Data& data, T& value, std::optional<double> read) {
    if (read)
        value = T(*read);
    else
        Reader::Problem(data, Written(data) + " is no number");
}
void ReadValue(Reader&, const Data& data, float& value) { ReadNumber(data, value, data.Number()); }
void ReadValue(Reader&, const Data& data, int& value) {
    if (auto read = data.Int())
        value = *read;
    else
        Reader::Problem(data, Written(data) + " is no whole number");
}
void ReadValue(Reader&, const Data& data, bool& value) {
    if (auto read = data.Bool())
        value = *read;
    else
        Reader::Problem(data, Written(data) + " is neither true nor false");
}
// Unlike the numbers, this one is set even after a problem.
void ReadValue(Reader&, const Data& data, std::string& value) {
    if (data.kind == Data::List || data.kind == Data::Map) Reader::Problem(data, "a text is expected");
    value = data.text;
}

// Makes one list of both forms, a lone number and a list. An item that is no number is reported
// and dropped, so the result may be shorter than the data.
static std::vector<float> ReadNumbers(const Data& data) {
    std::vector<float> numbers;
    if (auto single = data.Number()) numbers.push_back(float(*single));
    for (auto& item : data.items)
        if (auto number = item.Number())
            numbers.push_back(float(*number));
        else
            Reader::Problem(item, Written(item) + " is no number");
    return numbers;
}
void ReadValue(Reader&, const Data& data, Vector2& value) {
    auto numbers = ReadNumbers(data);
    // A lone 2 stands for (2, 2). The test for a text keeps lists out: [2] is refused, and so is
    // [2, x], of which one number is left.
    if (data.kind == Data::Text && numbers.size() == 1) numbers.push_back(numbers[0]);
    if (numbers.size() != 2) return Reader::Problem(data, "two numbers are expected: [x, y]");
    value = {numbers[0], numbers[1]};
}
void ReadValue(Reader&, const Data& data, Vector3& value) {
    auto numbers = ReadNumbers(data);
    // [3, 4] is read as (3, 4, 0).
    if (numbers.size() == 2) numbers.push_back(0);
    if (numbers.size() != 3) return Reader::Problem(data, "three numbers are expected: [x, y, z]");
    value = {numbers[0], numbers[1], numbers[2]};
}

/// One for all sides, [left and right, top and bottom], or [left, top, right, bottom].
void ReadValue(Reader&, const Data& data, Edges& value) {
    auto n = ReadNumbers(data);
    // One number passes through both steps: 8 becomes [8, 8] and then 8 on all four sides. [10, 4]
    // becomes left 10, top 4, right 10, bottom 4. The braces copy the numbers before `n` is
    // replaced.
    if (n.size() == 1) n.push_back(n[0]);
    if (n.size() == 2) n = {n[0], n[1], n[0], n[1]};
    if (n.size() != 4) return Reader::Problem(data, "four numbers are expected: [left, top, right, bottom]");
    value = {n[0], n[1], n[2], n[3]};
}

/// "#RRGGBB", "#RRGGBBAA", or [r, g, b, a] in parts of one.
void ReadValue(Reader&, const Data& data, Color& value) {
    static const std::map<std::string, Color, std::less<>> named{
        {"white", {1, 1, 1, 1}}, {"black", {0, 0, 0, 1}}, {"clear", {1, 1, 1, 0}}};
    // Names are tried first. "clear" is white without alpha, not black.
    if (auto known = named.find(data.text); known != named.end()) {
        value = known->second;
        return;
    }
    if (data.kind == Data::List) {
        auto parts = ReadNumbers(data);
        // Without a fourth part the colour is opaque: [1, 0.5, 0] gets alpha 1. A list of any
        // other length goes on to the reading as text.
        if (parts.size() == 3) parts.push_back(1);
        if (parts.size() == 4) {
            value = {parts[0], parts[1], parts[2], parts[3]};
            return;
        }
    }
    if (auto color = ParseColor(data.text))
        value = *color;
    else
        Reader::Problem(
            data, Written(data) + " is no colour, such as \"#F8312F\"" + Nearest(data.text).Among(named).Question());
}

/// Here, because the platform knows no scenes.
void Sound::Clip::Read(Reader& reader, const Data& data) {
    *this = Find(data.text, reader.folder);
    // An absent value leaves an empty clip without a message. For a name that is not found, likely
    // ones are gathered from the data's own folder, `sounds` and `music`.
    if (data.kind == Data::None || *this) return;
    Nearest nearest(data.text);
    for (std::string_view home :
         {std::string_view(reader.folder), std::string_view("sounds"), std::string_view("music")})
        nearest.AmongFiles(home, {".ogg", ".wav"});
    Reader::Problem(data, "there is no sound '" + data.text + "'" + nearest.Question());
}

// References

void Reader::Problem(const Data& data, const std::string& text) { LogError(data.Where() + ": " + text); }
void Reader::Missing(const Data& data, std::string_view name, std::string_view field) {
    Problem(data, std::string(name) + " needs '" + std::string(field) + "'");
}

static void RefuseField(const Data& data, std::string_view owner, std::string_view name,
                        const std::vector<std::string_view>& known) {
    Reader::Problem(
        data, std::string(owner) + " has no field '" + std::string(name) + "'" + Nearest(name).Among(known).Question());
}

/// What is read in its place: empty for nothing, nullptr for a name that never was one.
static const std::string* OldField(std::string_view owner, std::string_view name) {
    // Where the file does not exist, no name counts as old, and each unknown field is refused.
    constexpr std::string_view path = "old_names.yaml";
    auto field = Files::Find(path) ? Data::Load(path)[owner].Find(name) : nullptr;
    return field ? &field->text : nullptr;
}

/// The data check names it once, however many scenes have it.
static void PassOver(const Reader& reader, const Data& data, std::string_view owner, std::string_view name) {
    static std::set<std::string> named;
    const std::string field = std::string(owner) + "." + std::string(name);
    // The set is touched only during a data check; a normal reading neither logs nor uses up the
    // one message.
    if (reader.validations && named.insert(field).second) LogWarning(data.Where() + ": nothing reads " + field);
}

void Reader::UnknownField(const Data& data, std::string_view record, std::string_view name,
                          const std::vector<std::string_view>& known) const {
    // A record's old name is passed over even when the file gives it a new one. Only ReadOldField,
    // for components, follows the new name.
    if (OldField(record, name))
        PassOver(*this, data, record, name);
    else
        RefuseField(data, record, name, known);
}

Object* Reader::FindObject(const Data& data) const { return FindObject(data, data.text); }

// Looks below the place first, then below its parent, and so on to the root, so the closest match
// wins: an `Icon` under the place is taken although its parent has others elsewhere. Two matches
// at the same stage end the search with a message instead of widening it. Without a place, every
// path but "self" is reported as missing.
Object* Reader::FindObject(const Data& where, std::string_view path) const {
    if (path == "self") return place;
    for (auto around = place; around; around = around->Parent()) {
        std::vector<const Object*> found;
        around->Visit(true, [&](const Object& object) {
            if (object.IsCalled(path)) found.push_back(&object);
        });
        if (found.size() == 1) return const_cast<Object*>(found[0]);
        if (found.empty()) continue;
        std::string paths;
        for (auto object : found) paths += " " + object->Path();
        Problem(where, "'" + std::string(path) + "' could be any of:" + paths);
        return nullptr;
    }
    Nearest nearest(path);
    // The suggestion draws on the names of the whole tree, not only of the part around the place.
    if (place) place->Root().Visit(true, [&](const Object& object) { nearest.Offer(object.name); });
    Problem(where, "there is no object '" + std::string(path) + "'" + nearest.Question());
    return nullptr;
}

// `Door.Animator` names the object `Door` and narrows the choice to components of that class or
// derived from it; TakeClass shortens the path accordingly. Where several fit, the first in the
// object's order is taken.
Component* Reader::FindComponent(const Data& data, bool (*fits)(Component&)) const {
    std::string_view path = data.text;
    auto kind = TakeClass(data, path);
    auto object = FindObject(data, path);
    if (!object) return nullptr;
    for (auto& component : object->Components())
        if (fits(*component) && (!kind || ClassDescription::Of(*component)->IsA(*kind))) return component.get();
    Problem(data, "'" + data.text + "' has no component that fits here");
    return nullptr;
}

// A target outside the copied tree is not in the map and stays itself: a copy refers to its own
// parts, but shares what lies around it.
Trackable* CopyOf(const Copies& copies, Trackable* target) {
    auto copied = copies.find(target);
    return copied == copies.end() ? target : copied->second;
}

// Cuts off what follows the last dot only if it names one class. `Lamp.2` stays whole when no
// class is called `2`, so objects may have dots in their names.
const ClassDescription* Reader::TakeClass(const Data& where, std::string_view& path) {
    auto dot = path.rfind('.');
    auto kind = dot == path.npos ? nullptr : ClassDescription::Find(path.substr(dot + 1), where);
    if (kind) path = path.substr(0, dot);
    return kind;
}

/// Of this class, on the same object; it is added where there is none.
static Component* Beside(Component& component, std::string_view className) {
    // The class must match exactly: a component of a derived class does not count, and another is
    // added beside it.
    auto description = ClassDescription::Find(className);
    for (auto& other : component.object->Components())
        if (ClassDescription::Of(*other) == description) return other.get();
    const bool canBeMade = description && description->create;
    return canBeMade ? &component.object->Add(description->create(), description->hooks) : nullptr;
}

static void ReadOldField(Reader& reader, const Data& value, Component& component, std::string_view name) {
    auto& description = *ClassDescription::Of(component);
    const std::string* now = nullptr;
    // An old name may be listed under the class, under any of its bases, or under "Component" for
    // all; the nearest entry wins.
    for (auto owner = &description; owner && !now; owner = owner->Base()) now = OldField(owner->name, name);
    if (!now) now = OldField("Component", name);
    if (!now) return RefuseField(value, description.name, name, description.FieldNames());
    if (now->empty()) return PassOver(reader, value, description.name, name);
    // Elsewhere a field is written out although it was left empty.
    const bool isLeftOut = value.kind == Data::None || (value.kind == Data::Text && value.text.empty());
    // Before Beside, so that an empty value does not add a component to the object.
    if (isLeftOut) return;

    // The new name is either `field` or `Class.field`; the second form moves the value to another
    // component of the same object. Without a dot, npos + 1 wraps to 0, so the substr below yields
    // the whole name.
    const auto dot = now->find('.');
    auto holder = dot == now->npos ? &component : Beside(component, now->substr(0, dot));
    // Looked up as a current field, so renames do not chain: an entry must give today's name, not
    // another old one.
    auto field = holder ? ClassDescription::Of(*holder)->FindField(now->substr(dot + 1)) : nullptr;
    if (!field) return RefuseField(value, description.name, *now, description.FieldNames());
    field->Read(*holder, reader, value);
}

void ReadComponent(Reader& reader, const Data& data, Component& component) {
    auto& description = *ClassDescription::Of(component);
    auto read = [&](std::string_view name, const Data& value) {
        if (name == "enabled") {
            // An unreadable value is reported and leaves the component enabled.
            bool isEnabled = true;
            ReadValue(reader, value, isEnabled);
            return component.SetEnabled(isEnabled);
        }
        if (auto field = description.FindField(name))
            field->Read(component, reader, value);
        else
            ReadOldField(reader, value, component, name);
    };
    // With no data, every field keeps its default. Anything but a map goes whole to the main
    // field, so `Class: 5` does the same as a map with that field alone.
    if (data.kind == Data::None) return;
    if (data.kind != Data::Map) return read(description.MainField(), data);
    // In the order of the data, so of a name and its old form, the later one wins.
    for (size_t i = 0; i < data.names.size(); ++i) read(data.names[i], data.items[i]);
}

// Calls

namespace {
class FunctionCall : public BoundCall {
  public:
    explicit FunctionCall(std::function<void()> function) : function(std::move(function)) {}
    void Run() const override { function(); }
    // The copies are not looked at: whatever the function has captured stays the original, even in
    // a copied tree.
    std::shared_ptr<const BoundCall> Copy(const Copies&) const override {
        return std::make_shared<FunctionCall>(function);
    }

  private:
    std::function<void()> function;
};

template <class... Arguments>
std::shared_ptr<const BoundCall> BindOwn(Reader& reader, Object& object, void (Object::*method)(Arguments...),
                                         const Data& data) {
    auto bound = std::make_shared<BoundMethod<Object, void, Arguments...>>(&object, method);
    // Arguments are read when the call is bound, so mistakes in them show at loading and not at
    // the first run.
    bound->ReadArguments(reader, data);
    return bound;
}
}  // namespace

std::shared_ptr<const BoundCall> BindOperation(Reader& reader, Object& object, std::string_view operation,
                                               const Data& data, const ClassDescription* kind) {
    Component* target = nullptr;
    const ClassDescription* description = nullptr;
    const ClassDescription::Operation* found = nullptr;
    for (auto& component : object.Components()) {
        auto own = ClassDescription::Of(*component);
        auto answered = own && (!kind || own->IsA(*kind)) ? own->FindOperation(operation) : nullptr;
        // A class that answers last gives way to any other. If it comes second it is skipped here;
        // if it came first it is replaced below. Of two such classes the first is kept, and two
        // ordinary ones are an error, since the data does not say which is meant.
        if (!answered || (found && own->answersLast)) continue;
        if (found && !description->answersLast) {
            Reader::Problem(data, "two components of " + object.Path() + " answer '" + std::string(operation) +
                                      "'; say which, as in `" + object.name + "." + own->name + "." +
                                      std::string(operation) + "`");
            return nullptr;
        }
        target = component.get();
        description = own;
        found = answered;
    }
    // With a class named, the object's own operations are out of reach: `Door.Animator.Hide` must
    // be answered by the Animator.
    if (!found && !kind) {  // what every object answers, unless a component knows better
        if (operation == "Show") return BindOwn(reader, object, &Object::Show, data);
        if (operation == "Hide") return BindOwn(reader, object, &Object::Hide, data);
        if (operation == "SetShown") return BindOwn(reader, object, &Object::SetShown, data);
        if (operation == "Destroy") return BindOwn(reader, object, &Object::Destroy, data);
    }
    if (!found) return nullptr;
    // The check is put off until whoever holds the list runs it. It has its own copy of the data,
    // but only a pointer to the component, which must still exist then.
    if (reader.validations && description->validateCall)
        reader.validations->push_back([=] { description->validateCall(*target, found->name, data); });
    return found->bind(*target, found->method, reader, data);
}

// Binds and runs at once, with the object as the place from which paths in the arguments are
// searched. False when nothing was bound.
bool CallOperation(Object& object, std::string_view operation, const Data& arguments) {
    Reader reader{&object, object.Folder()};
    auto bound = BindOperation(reader, object, operation, arguments);
    if (bound) bound->Run();
    return bound != nullptr;
}

// The copy shares ownership, so a call that is removed meanwhile still runs, and one that is added
// waits for the next time.
void Calls::operator()() const {
    auto running = calls;  // a call may change this list
    for (auto& call : running) call->Run();
}

void Calls::Add(std::function<void()> call) {
    // An empty function is left out, since running it would throw.
    if (call) calls.push_back(std::make_shared<FunctionCall>(std::move(call)));
}

// Appends to what is there. A text is one call without arguments, a map gives each call its value
// as arguments, and a list may mix both, nested too, in order.
void Calls::Read(Reader& reader, const Data& data) {
    if (data.kind == Data::List) {
        for (auto& item : data.items) Read(reader, item);
        return;
    }
    auto add = [&](const Data& where, const std::string& call, const Data& arguments) {
        auto dot = call.rfind('.');
        std::string_view path = std::string_view(call).substr(0, dot);
        // A class is looked for only with two dots or more. `Door.Animator.Play` is Play on the
        // Animator of `Door`; in `Door.Open` the part before the dot can only be an object.
        const auto kind = dot != call.npos && path.find('.') != path.npos ? Reader::TakeClass(where, path) : nullptr;
        // Without a dot the call is a step and goes to the root of the tree, so the reader needs a
        // place here.
        auto object = dot == call.npos ? &reader.place->Root() : reader.FindObject(where, path);
        // FindObject has already told why.
        if (!object) return;
        auto operation = dot == call.npos ? call : call.substr(dot + 1);
        if (auto bound = BindOperation(reader, *object, operation, arguments, kind)) return calls.push_back(bound);
        Nearest nearest(operation);
        for (auto& component : object->Components())
            if (auto own = ClassDescription::Of(*component)) nearest.Among(own->OperationNames());
        if (dot == call.npos && reader.offerSteps) reader.offerSteps(nearest);
        Reader::Problem(where,
                        "'" + operation + "' is no step, and no call of '" + object->Path() + "'" + nearest.Question());
    };
    if (data.kind == Data::Text) add(data, data.text, {});
    for (size_t i = 0; i < data.names.size(); ++i) add(data.items[i], data.names[i], data.items[i]);
}

// Replaces the list, with each call turned to the copied objects. `from` must be another list, as
// this one is emptied first.
void Calls::CopyFrom(const Calls& from, const Copies& copies) {
    calls.clear();
    for (auto& call : from.calls) calls.push_back(call->Copy(copies));
}
