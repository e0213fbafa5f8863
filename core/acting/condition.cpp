#include "core/acting/condition.h"

#include "core/scenery/stage.h"
#include "engine/base/nearest.h"

namespace Acting {

static bool IsSeen(const Ref<Object>& thing) { return thing && thing->IsActive(); }
static bool IsDone(const Ref<Object>& thing) {
    return !thing || std::ranges::any_of(thing->GetAll<Doable>(), &Doable::IsDone);  // or used up and destroyed
}

static bool IsIn(const StateOf& state) { return state.thing && state.thing->Is(state.name); }

void States::Check(const Data& where, const std::string& name) const {
    if (!std::ranges::count(names, name))
        Reader::Problem(where,
                        "'" + object->name + "' is never '" + name + "'" + Nearest(name).Among(names).Question());
}

void StateOf::Read(Reader& reader, const Data& data) {
    const size_t dot = data.text.rfind('.');
    auto object = reader.FindObject(data, std::string_view(data.text).substr(0, dot));
    thing = object ? object->Get<States>() : nullptr;
    if (dot != std::string::npos) name = data.text.substr(dot + 1);
    if (object && !thing) Reader::Problem(data, "'" + object->name + "' has no 'states'");
    if (thing && reader.validations) reader.validations->push_back([*this, data] { thing->Check(data, name); });
}
void StateOf::CopyFrom(const StateOf& from, const Copies& copies) {
    CopyValue(copies, from.thing, thing);
    name = from.name;
}

bool Condition::IsEmpty() const {
    return shown.empty() && hidden.empty() && done.empty() && notDone.empty() && is.empty() && isNot.empty() &&
           points == 0;
}

bool Condition::Holds(const Object& piece) const {
    auto stage = points > 0 ? piece.GetAbove<Stage>() : nullptr;
    return std::ranges::all_of(shown, IsSeen) && std::ranges::none_of(hidden, IsSeen) &&
           std::ranges::all_of(done, IsDone) && std::ranges::none_of(notDone, IsDone) &&
           std::ranges::all_of(is, IsIn) && std::ranges::none_of(isNot, IsIn) &&
           (points == 0 || (stage && stage->Points() >= points));
}

void Condition::Validate(const Data& where) const {
    for (auto list : {&done, &notDone})
        for (auto& thing : *list)
            if (thing && !thing->Get<Doable>())
                Reader::Problem(where, "'" + thing->name + "' is no item, named list or checkpoint");
}

}  // namespace Acting

COMPONENT(Acting::States, Component)
SHORT_FORM(Acting::States, "states", names)
