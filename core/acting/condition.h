// What has to hold for a hint, and for the step `If:`
//
//     components: [Item::ItemTap: {hint: hint_3, hintIf: {shown: Lamp, notDone: [Key, Cheer]}}]
#pragma once

#include <vector>

#include "engine/scene/description.h"

namespace Acting {

/// What conditions may name: an item that was used, a named list that has begun, a checkpoint.
class Doable {
  public:
    virtual ~Doable() = default;
    virtual bool IsDone() const = 0;
};

/// All that it names must hold.
class Condition {
  public:
    std::vector<Ref<Object>> shown, hidden;
    std::vector<Ref<Object>> done, notDone;
    int points = 0;  // at least so many are counted

    /// `piece` is any part of the level.
    bool Holds(const Object& piece) const;
    bool IsEmpty() const;
    /// Reports what nobody can do.
    void Validate(const Data& where) const;

    FIELDS(Condition, shown, hidden, done, notDone, points)
};

}  // namespace Acting
