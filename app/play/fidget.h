// Random fingers in a level: the `fidget` step of a play.
#pragma once

#include <functional>

/// Taps, holds, swipes and drags at random, mostly from one touchable thing to another and often before the last
/// reaction is over, until the time has passed or a popup opens. It keeps off the HUD's buttons. `wait` runs the
/// game's frames for so many seconds. Throws if the level stops taking input for good or its time stands still.
void Fidget(double seconds, unsigned seed, const std::function<void(double)>& wait);
