// What the window tells: fingers, keys, its size, and that it wants to close.
#pragma once

/// Hands all that happened since the last call to `input`, `device` and `scene`. False when the player closes the game.
bool ReadWindowEvents();

/// Closes the game in order after this frame, as if the player had closed the window.
void RequestQuit();
/// For loops that have no window. True once for each request.
bool TakeQuitRequest();
