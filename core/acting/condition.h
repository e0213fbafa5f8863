// What has to hold for a hint, and for the steps `When:` and `Until:`
//
//     components: [Item::ItemTap: {hint: hint_3, hintIf: shown Lamp and not Key and Snail.home}]
#pragma once

#include <string>
#include <vector>

#include "engine/scene/description.h"

namespace Acting {

/// What conditions may name: an item that was used, a named list that has begun, a checkpoint.
class Doable {
  public:
    virtual ~Doable() = default;
    virtual bool IsDone() const = 0;
};

/// `states: [home, climbing, fed]` What a thing can be, one at a time: the first, until a step such as
/// `Snail.Become: climbing`. So no state is left over when the next one comes.
class States : public Component {
  public:
    std::vector<std::string> names;

    void Become(const std::string& name) { now = name; }
    bool Is(const std::string& name) const { return name == (now.empty() && !names.empty() ? names.front() : now); }

    void Check(const Data& where, const std::string& name) const;
    void ValidateCall(std::string_view, const Data& arguments) const { Check(arguments, arguments.text); }
    FIELDS(States, names)
    REQUIRED(States, names)
    OPERATIONS(States, Become)

  private:
    std::string now;
};

/// `Snail.climbing`
struct StateOf {
    Ref<States> thing;
    std::string name;

    void Read(Reader& reader, const Data& data);
    void CopyFrom(const StateOf& from, const Copies& copies);
};

/// All that it names must hold.
class Condition {
  public:
    std::vector<Ref<Object>> shown, hidden;
    std::vector<Ref<Object>> done, notDone;
    std::vector<StateOf> is, isNot;
    int points = 0;                 // at least so many are counted
    std::vector<Condition> either;  // one of these

    /// `piece` is any part of the level.
    bool Holds(const Object& piece) const;
    bool IsEmpty() const;
    /// Reports what nobody can do.
    void Validate(const Data& where) const;

    /// Also in words, as below.
    void Read(Reader& reader, const Data& data);
    FIELDS(Condition, shown, hidden, done, notDone, is, isNot, points, either)
};

/// The fields of a condition that is written as words: `Snail.home and not Key or shown Lamp`. A name alone is done.
/// `else` always holds.
Data InFields(const Data& where, std::string_view words);
/// A name alone is that of a list: `Cheer` is `[Do: Cheer]`.
Data InSteps(const Data& written);

}  // namespace Acting
