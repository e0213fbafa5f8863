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
           points == 0 && either.empty();
}

bool Condition::Holds(const Object& piece) const {
    auto stage = points > 0 ? piece.GetAbove<Stage>() : nullptr;
    return std::ranges::all_of(shown, IsSeen) && std::ranges::none_of(hidden, IsSeen) &&
           std::ranges::all_of(done, IsDone) && std::ranges::none_of(notDone, IsDone) &&
           std::ranges::all_of(is, IsIn) && std::ranges::none_of(isNot, IsIn) &&
           (points == 0 || (stage && stage->Points() >= points)) &&
           (either.empty() || std::ranges::any_of(either, [&](auto& one) { return one.Holds(piece); }));
}

void Condition::Read(Reader& reader, const Data& data) {
    ReadFields(reader, data.kind == Data::Text ? InFields(data, data.text) : data, *this);
}

void Condition::Validate(const Data& where) const {
    for (auto list : {&done, &notDone})
        for (auto& thing : *list)
            if (thing && !thing->Get<Doable>())
                Reader::Problem(where, "'" + thing->name + "' is no item, named list or checkpoint");
}

Data InFields(const Data& where, std::string_view words) {
    Data fields{.kind = Data::Map, .file = where.file, .line = where.line};
    auto in = [&](std::string_view field) -> Data& {
        const size_t known = size_t(std::ranges::find(fields.names, field) - fields.names.begin());
        if (known == fields.names.size()) {
            fields.names.emplace_back(field);
            fields.items.push_back({.kind = Data::List, .file = where.file, .line = where.line});
        }
        return fields.items[known];
    };
    if (const size_t at = words.find(" or "); at != words.npos) {
        in("either").items = {InFields(where, words.substr(0, at)), InFields(where, words.substr(at + 4))};
        return fields;
    }
    auto take = [](std::string_view& from, std::string_view first) {
        const bool isThere = from.starts_with(first);
        if (isThere) from.remove_prefix(first.size());
        return isThere;
    };
    while (!words.empty() && words != "else") {
        const std::string_view written = words.substr(0, words.find(" and "));
        std::string_view word = written;
        words.remove_prefix(word.size());
        take(words, " and ");
        Data name{.kind = Data::Text, .file = where.file, .line = where.line};
        const bool isNot = take(word, "not "), isState = word.find('.') != word.npos;
        if (!isNot && word.ends_with(" points")) {
            name.text = word.substr(0, word.find(' '));
            in("points") = name;
            continue;
        }
        const char* field = take(word, "shown ")    ? (isNot ? "hidden" : "shown")
                            : take(word, "hidden ") ? (isNot ? "shown" : "hidden")
                            : isState               ? (isNot ? "isNot" : "is")
                                                    : (isNot ? "notDone" : "done");
        if (word.find(' ') != word.npos) {
            Reader::Problem(where, "'" + std::string(written) +
                                       "' is no condition, such as `Key`, `not shown Lamp`, `Lamp.lit` or `3 points`");
            continue;
        }
        name.text = word;
        in(field).items.push_back(name);
    }
    return fields;
}

Data InSteps(const Data& written) {
    if (written.kind != Data::Text) return written;
    const Data step{.kind = Data::Map, .names = {"Do"}, .items = {written}, .file = written.file, .line = written.line};
    return {.kind = Data::List, .items = {step}, .file = written.file, .line = written.line};
}

}  // namespace Acting

COMPONENT(Acting::States, Component)
SHORT_FORM(Acting::States, "states", names)
