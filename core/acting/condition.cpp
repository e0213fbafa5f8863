/*
 * Turns conditions written in words into alternatives, each a list of facts, and tells whether
 * they hold at the moment of asking. Reading splits at " or " first and at " and " within each
 * part, so `and` binds more tightly. Objects are looked up while reading; names of states are
 * checked later, through the reader's validations.
 */
#include "core/acting/condition.h"

#include "core/scenery/stage.h"
#include "engine/base/nearest.h"

namespace Acting {

void States::Check(const Data& where, const std::string& name) const {
    if (!std::ranges::count(names, name))
        Reader::Problem(where,
                        "'" + object->name + "' is never '" + name + "'" + Nearest(name).Among(names).Question());
}

// Leaves `isNot` aside; `Condition::Holds` applies it.
bool Condition::Fact::Holds(const Object& piece) const {
    switch (kind) {
        case Shown:
            return thing && thing->IsActive();
        case State:
            // A missing thing or component makes the plain fact false, and so its negation true.
            return states && states->Is(state);
        case Points: {
            auto stage = piece.GetAbove<Stage>();
            return stage && stage->Points() >= points;
        }
        case Done:
            break;
    }
    return !thing || std::ranges::any_of(thing->GetAll<Doable>(), &Doable::IsDone);  // or used up and destroyed
}

// The plain assignment comes first, since it would overwrite the two references that are then
// carried over through `copies`.
void Condition::Fact::CopyFrom(const Fact& from, const Copies& copies) {
    *this = from;
    CopyValue(copies, from.thing, thing);
    CopyValue(copies, from.states, states);
}

bool Condition::Holds(const Object& piece) const {
    // No ways at all always holds, and so does a way without facts, as `all_of` is true for an
    // empty list. This is how `else` works, alone or after an `or`.
    return ways.empty() || std::ranges::any_of(ways, [&](auto& facts) {
               return std::ranges::all_of(facts, [&](auto& fact) { return fact.Holds(piece) != fact.isNot; });
           });
}

void Condition::Validate(const Data& where) const {
    for (auto& facts : ways)
        for (auto& fact : facts)
            if (fact.kind == Fact::Done && fact.thing && !fact.thing->Get<Doable>())
                Reader::Problem(where, "'" + fact.thing->name + "' is no item, named list or checkpoint");
}

/// Takes what stands before the first of these words off the text.
static std::string_view Next(std::string_view& text, std::string_view word) {
    const std::string_view next = text.substr(0, text.find(word));
    // The last piece has no word after it: for `Key` and " or " that would be 3 + 4 characters,
    // and the limit takes off just the 3 there are. The text is empty then, which ends the
    // caller's loop.
    text.remove_prefix(std::min(text.size(), next.size() + word.size()));
    return next;
}

void Condition::Read(Reader& reader, const Data& data) {
    ways.clear();
    if (data.kind != Data::Text) return Reader::Problem(data, "words are expected, such as `shown Lamp and not Key`");
    if (data.text == "else") return;
    // `Snail.home and not Key or shown Lamp` gives two ways: the facts `Snail.home` and `not Key`,
    // then `shown Lamp` alone.
    for (std::string_view words = data.text; !words.empty();) {
        auto& facts = ways.emplace_back();
        for (std::string_view way = Next(words, " or "); !way.empty();)
            if (const auto fact = Next(way, " and "); fact != "else") facts.push_back(ReadFact(reader, data, fact));
    }
}

Condition::Fact Condition::ReadFact(Reader& reader, const Data& where, std::string_view words) {
    Fact fact;
    std::string_view name = words;
    auto take = [&](std::string_view first) {
        const bool isThere = name.starts_with(first);
        if (isThere) name.remove_prefix(first.size());
        return isThere;
    };
    // Must be taken off first, as the other forms follow it. `not hidden Lamp` sets `isNot` here,
    // and `hidden` turns it back, which leaves `shown Lamp`.
    fact.isNot = take("not ");
    if (name.ends_with(" points")) {
        fact.kind = Fact::Points;
        ReadValue(reader,
                  {.kind = Data::Text, .text = std::string(Next(name, " ")), .file = where.file, .line = where.line},
                  fact.points);
        return fact;
    }
    if (take("hidden ")) {
        fact.kind = Fact::Shown;
        fact.isNot = !fact.isNot;
    } else if (take("shown ")) {
        fact.kind = Fact::Shown;
    } else if (const size_t dot = name.rfind('.'); dot != name.npos) {
        fact.kind = Fact::State;
        fact.state = name.substr(dot + 1);
        name = name.substr(0, dot);
    }
    if (name.empty() || name.find(' ') != name.npos) {
        Reader::Problem(where, "'" + std::string(words) +
                                   "' is no condition, such as `Key`, `not shown Lamp`, `Lamp.lit` or `3 points`");
        return fact;
    }
    fact.thing = reader.FindObject(where, name);
    if (fact.kind != Fact::State || !fact.thing) return fact;
    fact.states = fact.thing->Get<States>();
    if (!fact.states) Reader::Problem(where, "'" + fact.thing->name + "' has no 'states'");
    // Compared with `names` when the validations run, not now. The call holds its own copies, as
    // `fact` is gone by then.
    if (fact.states && reader.validations)
        reader.validations->push_back(
            [states = fact.states, state = fact.state, where] { states->Check(where, state); });
    return fact;
}

// Anything but text comes back unchanged. File and line are passed on, so that problems are
// reported where the name was written.
Data InSteps(const Data& written) {
    if (written.kind != Data::Text) return written;
    const Data step{.kind = Data::Map, .names = {"Do"}, .items = {written}, .file = written.file, .line = written.line};
    return {.kind = Data::List, .items = {step}, .file = written.file, .line = written.line};
}

}  // namespace Acting

COMPONENT(Acting::States, Component)
SHORT_FORM(Acting::States, "states", names)
