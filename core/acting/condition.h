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

/// What has to hold, in words: `Snail.home and not Key or shown Lamp`. A name alone is done. `else` always holds.
class Condition {
  public:
    /// `piece` is any part of the level.
    bool Holds(const Object& piece) const;
    bool IsEmpty() const { return ways.empty(); }
    /// Reports what nobody can do.
    void Validate(const Data& where) const;

    void Read(Reader& reader, const Data& data);
    FIELDS(Condition, ways)

  private:
    struct Fact {
        bool isNot = false;
        enum { Done, Shown, State, Points } kind = Done;
        Ref<Object> thing;
        Ref<States> states;
        std::string state;
        int points = 0;  // at least so many are counted

        bool Holds(const Object& piece) const;
        void CopyFrom(const Fact& from, const Copies& copies);
    };
    std::vector<std::vector<Fact>> ways;  // all of one must hold

    static Fact ReadFact(Reader& reader, const Data& where, std::string_view words);
};

/// A name alone is that of a list: `Cheer` is `[Do: Cheer]`.
Data InSteps(const Data& written);

}  // namespace Acting
