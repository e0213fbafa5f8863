// The offer that opens all levels for a day, but those of the story, which is played in order.
#pragma once

namespace OpenDay {

void Begin();
/// 0 once it is over.
int SecondsLeft();

}  // namespace OpenDay
