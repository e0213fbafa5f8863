// What several levels do with a cup.
#pragma once

#include "engine/animation/tween.h"
#include "engine/platform/sound.h"

namespace DragDrop {

/// Shows the cup and tips it over; then the water is shown and heard, and `onPouring` is called.
void PourFrom(Object& cup, Object& water, Sound::Clip sound, std::function<void()> onPouring = {});

/// Rattles the cup while the view closes in on `centre`. Stop the returned tween to end the rattle.
Tween ZoomOnShakingCup(Object& cup, float zoom, Vector2 centre);

}  // namespace DragDrop
