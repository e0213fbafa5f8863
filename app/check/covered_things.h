// Whether the player can see what there is to touch when a level begins.
#pragma once

class Data;

/// Runs the current level through its opening comic or scene, until it takes input and its toast has slid in. Returns
/// false when no level is left by then.
bool PlayOpening();

/// Reports each thing to touch in the current level that the toast or the controls hide by more than half. Views that
/// pan, zoom or scroll are exempt, and so are the bars' cells. `source` is the level's file, for the line numbers.
void CheckCoveredThings(const Data& source);
