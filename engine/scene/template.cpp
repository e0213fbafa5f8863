/*
 * Builds object trees from parsed data and copies live ones. Build lets Fill walk the data, which
 * makes objects and components and queues each component's data in pending; LayOut may extend
 * both, and only then is the queue read. Functions left through OnceAllIsRead run next and
 * validation last, so both see finished fields. Clone is split the same way: CopyTree notes each
 * pair in copies, and CopyFields needs that map complete. Instantiate and Clone hand the tree to
 * its parent only once it is finished.
 */
#include "engine/scene/template.h"

#include <algorithm>
#include <deque>
#include <filesystem>
#include <map>
#include <set>

#include "engine/base/files.h"
#include "engine/scene/description.h"

namespace {

std::vector<std::function<void()>>* afterwards = nullptr;  // of the tree that is being built

/// First all objects and components are made, then the fields are read: they may refer to each other in any order.
class Builder {
  public:
    explicit Builder(bool validates) : validates(validates) {}

    std::unique_ptr<Object> Build(const Data& data, const std::string& folder) {
        auto object = std::make_unique<Object>();
        object->SetFolder(folder);
        Fill(*object, data, folder);
        // By index and against the current size, since what is laid out may bring components that
        // lay out more.
        for (size_t i = 0; i < pending.size(); ++i) LayOut(pending[i]);
        std::vector<std::function<void()>> own;
        // The list of an enclosing build is kept aside and put back below, so a build started
        // while fields are read runs its own functions at its own end.
        auto outer = std::exchange(afterwards, &own);
        // An included file is queued before the data that includes it, so for a field that both
        // write the later one wins: with idTarget 1 in the file and 2 beside `from`, the component
        // is read twice and ends with 2.
        for (auto& [component, fields, from] : pending) {
            if (ClassDescription::Of(*component)->layOut) continue;  // its data is in what it has laid out
            Reader reader{component->object, from, validates ? &validations : nullptr};
            ReadComponent(reader, *fields, *component);
            // Whoever asks for a place meanwhile has everything laid out, also what is still to be read.
            if (component->object->GetBox()) component->object->Rearrange();
        }
        // Each function is moved out before it runs, because an addition may reallocate the list
        // under it.
        for (size_t i = 0; i < own.size(); ++i) std::exchange(own[i], nullptr)();  // it may add more
        afterwards = outer;
        if (validates) Validate(*object);
        return object;
    }

  private:
    struct Pending {
        Component* component;
        const Data* fields;
        std::string folder;
    };
    std::vector<Pending> pending;

    void Validate(const Object& root) {
        root.Visit(true, [&](const Object& object) {
            for (auto& component : object.Components()) ValidateComponent(*component);
        });
        for (auto& validation : validations) validation();
    }

    void ValidateComponent(const Component& component) {
        auto place = places.find(&component);
        if (place == places.end()) return;  // added by code
        auto own = ClassDescription::Of(component);
        // own->name stays the name of the component's actual class while the loop climbs to its
        // bases.
        for (auto description = own; description; description = description->Base())
            if (description->validate) description->validate(component, own->name, *place->second);
    }

    void Fill(Object& object, const Data& data, const std::string& folder) {
        // An include comes first wherever `from` stands in the map; the names beside it are then
        // applied in written order and override it.
        if (auto from = data.Find("from")) Include(object, *from, folder);
        Reader reader{&object, folder};
        for (size_t i = 0; i < data.names.size(); ++i) FillOne(object, reader, data.names[i], data.items[i]);
    }

    /// Adds or changes what a component's data stands for.
    void LayOut(Pending from) {
        // The entry is taken by value because Fill adds to pending, which may move its elements.
        auto layOut = ClassDescription::Of(*from.component)->layOut;
        if (!layOut) return;
        Object& place = *from.component->object;
        // pending and places keep pointers into this data, so it must outlive the call; a deque
        // leaves earlier elements in place when it grows.
        for (auto& one : laidOut.emplace_back(layOut(place, *from.fields)).items) {
            auto changed = one.Find("change");
            // With `change`, the item edits an object that is already there and is dropped if that
            // is not found; without it, the item becomes a new child.
            auto known = changed ? Reader{&place, from.folder}.FindObject(*changed) : nullptr;
            if (changed && !known) continue;
            isChanging = known;
            Fill(known ? *known : place.AddChild({}), one, from.folder);
            isChanging = false;
        }
    }

    void Include(Object& object, const Data& from, const std::string& folder) {
        // Looked up beside the including file first, then as written: in the folder props,
        // ring.yaml means props/ring.yaml if that exists and ring.yaml otherwise.
        auto path = Files::Find(folder + "/" + from.text) ? folder + "/" + from.text : from.text;
        path = std::filesystem::path(path).lexically_normal().generic_string();
        // The list holds just the files now being read, so two children may include the same file;
        // one met again within itself is refused, which ends the recursion.
        if (std::ranges::count(including, path)) return Reader::Problem(from, "'" + from.text + "' includes itself");
        if (!Files::Find(path)) return Reader::Problem(from, "there is no '" + from.text + "'");
        auto& origin = Data::Load(path);
        if (origin.kind != Data::Map) return Reader::Problem(from, "'" + from.text + "' describes no object");
        std::string originFolder = path.substr(0, path.rfind('/'));
        including.push_back(path);
        Fill(object, origin, originFolder);
        including.pop_back();
        object.SetFolder(originFolder);
        // Marked only after the file was filled in: its own repeated classes and names make
        // separate components and children, while the data around `from` changes what it finds.
        object.Visit(true, [&](const Object& one) { included.insert(&one); });
    }

    void FillOne(Object& object, Reader& reader, const std::string& name, const Data& value) {
        if (name == "from" || (name == "change" && isChanging)) return;
        if (name == "object") return ReadValue(reader, value, object.name);
        if (name == "tag") return ReadValue(reader, value, object.tag);
        if (name == "at" && value.kind != Data::List) return Reader::Problem(value, "two numbers are expected: [x, y]");
        if (name == "at") return Set<Vector2>(reader, value, [&](Vector2 at) { object.SetLocalPosition(at); });
        if (name == "scale") return Set<Vector2>(reader, value, [&](Vector2 scale) { object.SetLocalScale(scale); });
        if (name == "angle") return Set<float>(reader, value, [&](float angle) { object.SetLocalAngle(angle); });
        if (name == "hidden") return Set<bool>(reader, value, [&](bool hidden) { object.SetShown(!hidden); });
        if (name == "children") {
            for (auto& child : value.items) FillChild(object, child, reader.folder);
            return;
        }
        if (name == "components") {
            for (auto& item : value.items) {
                // A plain name has no fields, so nothing is queued or read for it. In a map such
                // as Item::ItemDrag: {idTarget: 1}, the name is the class and the value its
                // fields.
                if (item.kind == Data::Text) AddComponent(object, item, item.text, nullptr, reader.folder);
                for (size_t i = 0; i < item.names.size(); ++i)
                    AddComponent(object, item.items[i], item.names[i], &item.items[i], reader.folder);
            }
            return;
        }
        // Short forms come after the fixed names, so they cannot replace one. The value serves as
        // the fields: `picture: ring-buoy` queues the text itself.
        if (auto description = ClassDescription::FindShort(name))
            return Add(object, *description, value, &value, reader.folder);
        Nearest nearest(name);
        nearest.Among(std::initializer_list<std::string_view>{"object", "from", "tag", "at", "scale", "angle", "hidden",
                                                              "children", "components"});
        for (auto& [known, description] : ClassDescription::All()) nearest.Offer(description.shortForm);
        Reader::Problem(value, "an object has no '" + name + "'" + nearest.Question());
    }

    template <class T, class Function>
    void Set(Reader& reader, const Data& data, const Function& set) {
        T value{};
        ReadValue(reader, data, value);
        set(value);
    }

    void FillChild(Object& parent, const Data& data, const std::string& folder) {
        if (data.kind != Data::Map)
            return Reader::Problem(data, "a child is a map that begins with its name: `object: Name`");
        // A child is matched by name only if it came from an include; otherwise an equal name
        // still gives a second child.
        auto known = parent.Find(data["object"].text);
        Fill(included.contains(known) ? *known : parent.AddChild({}), data, folder);
    }

    void AddComponent(Object& object, const Data& where, const std::string& className, const Data* fields,
                      const std::string& folder) {
        auto description = ClassDescription::Find(className, where);
        if (description && description->create) return Add(object, *description, where, fields, folder);
        bool isAmbiguous = ClassDescription::FindAll(className).size() > 1;  // reported by Find
        if (isAmbiguous) return;
        Nearest nearest(className);
        for (auto& [known, one] : ClassDescription::All())
            if (one.create) nearest.Offer(known);
        Reader::Problem(where, "there is no component '" + className + "'" + nearest.Question());
    }

    /// What an included object already has is changed, not doubled.
    void Add(Object& object, const ClassDescription& description, const Data& where, const Data* fields,
             const std::string& folder) {
        Component* component = nullptr;
        // There is no break, so with several components of the class the last one is changed.
        for (auto& own : object.Components()) {
            const bool isKnown = isChanging || included.contains(&object);
            if (isKnown && ClassDescription::Of(*own) == &description) component = own.get();
        }
        if (!component) component = &object.Add(description.create(), description.hooks);
        if (fields) pending.push_back({component, fields, folder});
        if (validates) places[component] = &where;
    }

    const bool validates;
    std::vector<std::function<void()>> validations;
    std::map<const Component*, const Data*> places;  // where each was last written
    std::vector<std::string> including;              // the chain of `from:` files that are being read
    std::set<const Object*> included;
    std::deque<Data> laidOut;
    bool isChanging = false;  // an object that was laid out by hand
};

void CopyTree(const Object& from, Object& to, Copies& copies) {
    to.name = from.name;
    to.tag = from.tag;
    to.SetFolder(from.Folder());
    to.CopyTransform(from);
    to.SetShown(from.IsShown());
    copies[&from] = &to;
    for (auto& component : from.Components()) {
        auto description = ClassDescription::Of(*component);
        if (!description) continue;  // made by code for this object alone
        auto& copy = to.Add(description->create(), description->hooks);
        copy.SetEnabled(component->IsEnabled());
        copies[component.get()] = &copy;
    }
    // A dying child is left out with everything below it, so none of that has an entry in copies.
    for (auto& child : from.Children())
        if (!child->IsDying()) CopyTree(*child, to.AddChild({}), copies);
}

void CopyFields(const Object& from, const Copies& copies) {
    from.Visit(true, [&](const Object& object) {
        for (auto& component : object.Components()) {
            auto copy = copies.find(component.get());
            if (copy == copies.end()) continue;
            // Each class describes its own fields, so the bases are walked too. The cast holds
            // because CopyTree pairs a component with a component.
            for (auto description = ClassDescription::Of(*component); description; description = description->Base())
                for (auto& field : description->fields)
                    field.Copy(*component, static_cast<Component&>(*copy->second), copies);
        }
    });
}
}  // namespace

std::unique_ptr<Object> BuildObject(const Data& data, std::string_view dataFolder) {
    return Builder(false).Build(data, std::string(dataFolder));
}

void OnceAllIsRead(std::function<void()> what) {
    if (afterwards)
        afterwards->push_back(std::move(what));
    else
        what();
}

std::unique_ptr<Object> BuildAndValidate(const Data& data, std::string_view dataFolder) {
    return Builder(true).Build(data, std::string(dataFolder));
}

Object* Instantiate(std::string_view dataPath, Object& parent) {
    auto& data = Data::Load(dataPath);
    if (data.kind != Data::Map) return nullptr;
    return &parent.Adopt(BuildObject(data, dataPath.substr(0, dataPath.rfind('/'))));
}

Object& Clone(const Object& original, Object& parent) {
    auto copy = std::make_unique<Object>();
    Copies copies;
    CopyTree(original, *copy, copies);
    CopyFields(original, copies);
    // Adopted last, so CopyTree cannot run into the copy when parent lies inside the original.
    return parent.Adopt(std::move(copy));
}
