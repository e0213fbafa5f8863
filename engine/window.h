// The game in a window: its events, its size and its frame rate.
#pragma once

#include <string>

#include "engine/base/geometry.h"

class Painter;

/// Opens the window, made smaller in proportion where the desktop has no room for that size, and fits `display` to it.
bool OpenWindow(Painter& painter, const std::string& title, Vector2 size);
/// Runs and draws frames, 60 a second at most and none while the application is paused, until the player closes it.
void RunWindow(Painter& painter);
/// Sets the screen's size in pixels; a window goes full screen at that size.
void SetResolution(Vector2 size);
/// Hands all events since the last call to `input`, `display` and `scene`. False when the player closes the game.
bool ReadWindowEvents();

/// Closes the game in order after this frame, as if the player had closed the window.
void RequestQuit();
/// For loops that have no window. True once for each request.
bool TakeQuitRequest();
