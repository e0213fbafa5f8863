// Acts: the steps that stage a scene, one line each. They stand in any step list and in any processor tree.
//
//     - Fly: [Cup, Shelf]                       # values fill the fields in their order
//     - Walk: [Girl, Door, pose: run]           # any field can be named
//     - Turn: {what: Lid, to: 40, wait: false}
//
// docs/kit.md lists them all. A new one is a class on Act with FIELDS, and a line ACT(Class) in its .cpp file.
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
    virtual void Check(Reader& /*reader*/, const Data& /*where*/) {}
};

struct ActKind {
    std::shared_ptr<Act> (*read)(Reader&, const Data&);
    std::shared_ptr<Act> (*copy)(const Act&, const Copies&);
};
/// By the name that data uses.
std::map<std::string, ActKind, std::less<>>& ActKinds();

/// Turns `[Cup, Shelf, time: 1]` into `{what: Cup, to: Shelf, time: 1}`, and reports missing and surplus values.
Data NameValues(const Data& written, const std::vector<std::string_view>& fields, size_t required, bool takesList);

template <class T>
std::shared_ptr<Act> ReadAct(Reader& reader, const Data& written) {
    std::vector<std::string_view> fields;
    auto collect = [&](std::string_view name, auto) { fields.push_back(name); };
    T::VisitFields(collect, std::type_identity<T>{});
    auto act = std::make_shared<T>();
    act->stage = &reader.place->Root();
    ReadFields(reader, NameValues(written, fields, T::required, T::takesList), *act);
    act->Check(reader, written);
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
