// Finds what keeps silent in a level, for `./dev check LEVEL`.
//
// While the level's plays walk through it, whatever comes into sight is tapped, and whatever can be taken up is offered
// to everybody there, each time in a copy of the game. So the play goes on untouched, and the copy shows what the touch
// alone has changed.
#pragma once

#include <string>

/// Prints what is silent, and each ending that takes too long to its card. True when there is nothing. `folder` is the
/// level's, such as "Level/Level52". Call it after Startup::Prepare, with the stepped clock and an empty scene, which
/// it leaves empty.
bool CheckSilence(const std::string& folder);
