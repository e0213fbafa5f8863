// The puzzle of a level on one page: what the player can do, in which state, and what then. A move is written as in a
// play; its lines begin with what has to hold, and the first that does counts.
//
//     acts:
//       Sips: [Girl.Play: drink, AddPoint]
//     moves:
//       drag Cup to Girl:
//         Girl.awake: {hint: hint_2, takes: Sips}
//         else: [Say: [Girl, sleepy]]  # the cup goes back
//       tap Bell: {hint: hint_1, then: [Girl.Become: awake]}
//
// They are laid out as items: a target for each line, which is there as long as its state is.
#pragma once

#include "core/acting/condition.h"

namespace Acting {

/// `acts:` Named lists of steps: `{Cheer: [Girl.Play: cheer]}` is short for `{object: Cheer, steps: [..]}`. The level's
/// own lists, such as `winActions`, can stand there, too.
class Acts : public Component {
  public:
    static Data LayOut(const Object& place, const Data& lists);
};

/// `moves:`
class Moves : public Component {
  public:
    static Data LayOut(const Object& place, const Data& moves);
};

}  // namespace Acting
