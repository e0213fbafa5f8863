// Values that a step list takes from its callers: `$thing` in its steps.
//
//     - {object: Wear, steps: [Fly: [$thing, Girl], HideObject: $thing, Girl.Wear: [hat, $look]]}
//
//     - Do: [Wear, thing: Cap, look: cap red]
//
// A name is one word in small letters. It stands for a whole value, even a list of steps, or for a part of a text:
// `$thing.Hide`, `$who.hand_r`, `$thingShadow`.
#pragma once

#include <string>
#include <vector>

#include "engine/base/data.h"

namespace Acting {

/// Without the sign, in the order in which they first stand there.
std::vector<std::string> NamesTaken(const Data& steps);
/// The steps with the values of this map in their places.
Data Give(const Data& steps, const Data& values);

}  // namespace Acting
