/*
 * Builds trees of processors from authored data. ReadProcessor judges by the shape of an entry and
 * its first word whether it is a step list, a kind of processor, a call, a reference to another
 * object or a nested list. Make then turns all but the references into components on a child
 * object, and ForEach carries an operation such as Do over a finished list.
 */
#include "core/acting/processor.h"

#include "core/acting/action_for_step.h"

namespace Processable {

/// A step list inside a tree. The tree does not wait for it.
class StepsProcessor : public DoOnlyProcessor {
  public:
    Item::StepList steps;

    void Do() override { Item::ActionForStepManager::DoAll(*this, steps); }

    FIELDS(StepsProcessor, steps)
};

void ForEach(const Processors& processors, void (Processor::*operation)()) {
    for (size_t i = 0; i < processors.size(); ++i)
        if (auto processor = processors[i].Get()) (processor->*operation)();
}

// What is written in place has an object of its own, so that calls such as `Door.Do` find only what stands on the door.
static const char* const inPlace = "(steps)";

// For a processor written in place, the object it sits on is only the helper child, so the host is
// the parent.
Object& Processor::Host() const { return object->name == inPlace ? *object->Parent() : *object; }

static Processor* Make(Reader& reader, const ClassDescription& description, const Data& fields) {
    // Processors written in place on one object share a single child, which the first of them
    // creates.
    auto steps = reader.place->Find(inPlace);
    if (!steps) steps = &reader.place->AddChild(inPlace);
    auto& made = steps->Add(description.create(), description.hooks);
    ReadComponent(reader, fields, made);
    return static_cast<Processor*>(&made);
}

static const ClassDescription* FindKind(std::string_view name) {
    auto description = ClassDescription::Find(name);
    // Climbs the base classes to make sure that the name is a processor. One without a create
    // function gives null, so the caller tries its other readings.
    for (auto base = description; base; base = base->Base())
        if (*base->type == typeid(Processor)) return description->create ? description : nullptr;
    return nullptr;
}

/// A processor of this kind whose one field is the data.
static Processor* Wrap(Reader& reader, std::string_view kind, const char* field, const Data& data) {
    return Make(reader, *FindKind(kind), Data{.kind = Data::Map, .names = {field}, .items = {data}});
}
static Processor* MakeCall(Reader& reader, const Data& data) {
    return Wrap(reader, "DoBoundActionProcessor", "action", data);
}

static bool IsCall(const Reader& reader, const std::string& text) {
    auto root = ClassDescription::Find(text.substr(text.rfind('.') + 1));
    // A dotted text whose last word names a class refers to a component, so it is left to `find`;
    // with any other last word it is a call.
    if (text.find('.') != text.npos) return !root;
    for (auto& component : reader.place->Root().Components())
        if (auto description = ClassDescription::Of(*component); description && description->FindOperation(text))
            return true;
    return false;
}

Processor* ReadProcessor(Reader& reader, const Data& data, const std::type_info& root,
                         Processor* (*find)(const Reader& reader, const Data& data)) {
    if (data.kind == Data::None) return nullptr;
    if (data.kind == Data::Map && Acting::FindActKind(data)) return Wrap(reader, "StepsProcessor", "steps", data);
    if (data.kind == Data::Text) {
        if (auto kind = FindKind(data.text)) return Make(reader, *kind, {});
        if (IsCall(reader, data.text)) return MakeCall(reader, data);
        return find(reader, data);
    }
    if (data.names.size() == 1) {
        if (auto kind = FindKind(data.names[0])) return Make(reader, *kind, data.items[0]);
        if (IsCall(reader, data.names[0])) return MakeCall(reader, data);
    }
    // What remains, such as a list or a map of several fields, is read as the root class.
    return Make(reader, *ClassDescription::Find(root), data);
}

}  // namespace Processable

COMPONENT(Processable::Processor, Component)
COMPONENT(Processable::StepsProcessor, Processable::Processor)
COMPONENT(Processable::RootProcessor, Processable::Processor)
COMPONENT(Processable::ProgressProcessor, Processable::Processor)
