// Acts: the steps of a scene, one line each. They stand in any step list and in any processor tree.
//
//     - ShowObject: Lamp
//     - Fly: [Cup, Shelf]                       # values fill the fields in their order
//     - Walk: [Girl, Door, pose: run]           # any field can be named
//     - Turn: {what: Lid, to: 40, wait: false}
//
// docs/kit.md lists them all. A new one is a class in a .cpp file of core/acts, a line there, and a case in
// tests/core/acting/acting_test.cpp:
//
//     /// Rings for a while.
//     class Ring : public Act {
//       public:
//         Ref<Bell> bell;
//         float time = 1;
//
//         Task Play(IsCancelled isCancelled) override {
//             if (!bell) co_return;
//             bell->Start();
//             co_await Pass(*this, time, isCancelled);
//             if (bell) bell->Stop();
//         }
//         FIELDS(Ring, bell, time, wait)
//     };
//     ACT(Ring)
//
// One that changes an object for some time derives from ObjectAct (core/acts/object_act.h), and one that sends a thing
// somewhere from Travel, beside it in travel_acts.cpp: they know what a thing in a hand or after a drop needs.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/scene/description.h"

namespace Acting {

/// True once the list was stopped, as a skipped cut-scene's is: what is under way jumps to its end.
using IsCancelled = std::function<bool()>;

/// Waits in game time; cut short by a cancelled list.
Task Pass(Waiter& owner, float seconds, IsCancelled isCancelled);

/// Belongs to its list: what it waits for ends when the list's component is destroyed.
class Act : public Waiter {
  public:
    /// How many of the first fields data must give.
    static constexpr size_t required = 1;
    /// A list in data is the first field as a whole.
    static constexpr bool takesList = false;

    bool wait = true;   // the list goes on when this step has ended, otherwise at once
    Ref<Object> stage;  // root of the file that it is written in: the level

    virtual Task Play(IsCancelled isCancelled) = 0;
    /// After its fields are read: reports what they lack.
    virtual void Check(const Data& /*where*/) {}
    /// For the data check, once the whole scene has been read: reports the names that nobody knows.
    virtual void CheckNames(const Data& /*where*/) const {}
    /// Of an act made of steps: whether the last of them has begun.
    virtual bool IsAtLastStep() const { return true; }
    /// Whether it only sounds or says something.
    virtual bool OnlyTells() const { return false; }
    /// Whether an ending need not wait for it any longer. A single act that its list does not wait for is an ornament.
    virtual bool IsTold(bool isPlaying) const { return !isPlaying || !wait; }
};

struct ActKind {
    std::shared_ptr<Act> (*read)(Reader&, const Data&);
    std::shared_ptr<Act> (*copy)(const Act&, const Copies&);
};
/// By the name that data uses.
std::map<std::string, ActKind, std::less<>>& ActKinds();
/// Of a step as data writes it: `Fly: [Cup, Shelf]`, or the bare name of an act that needs no values.
const ActKind* FindActKind(const Data& step);

/// Turns `[Cup, Shelf, time: 1]` into `{what: Cup, to: Shelf, time: 1}`, and reports missing and surplus values.
Data NameValues(const Data& written, const std::vector<std::string_view>& fields, size_t required, bool takesList);

template <class T>
std::shared_ptr<Act> ReadAct(Reader& reader, const Data& written) {
    auto act = std::make_shared<T>();
    act->stage = &reader.place->Root();
    ReadFields(reader, NameValues(written, FieldNames<T>(), T::required, T::takesList), *act);
    act->Check(written);
    if (reader.validations) reader.validations->push_back([act, written] { act->CheckNames(written); });
    return act;
}

template <class T>
std::shared_ptr<Act> CopyAct(const Act& original, const Copies& copies) {
    auto& from = static_cast<const T&>(original);
    auto act = std::make_shared<T>();
    auto copy = [&](std::string_view, auto field) { CopyValue(copies, from.*field, (*act).*field); };
    T::VisitFields(copy, std::type_identity<T>{});
    CopyValue(copies, from.stage, act->stage);
    return act;
}

}  // namespace Acting

#define ACT(Class)                                                \
    [[maybe_unused]] static const bool JOIN_(act_, __COUNTER__) = \
        Acting::ActKinds().emplace(#Class, Acting::ActKind{Acting::ReadAct<Class>, Acting::CopyAct<Class>}).second;
