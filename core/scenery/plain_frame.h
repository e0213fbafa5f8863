// Some scenes give speeds for each frame, or for the time that one takes. They mean sixty frames a second; however many
// a phone draws, things move as far and grow as fast.
#pragma once

constexpr float secondsOfPlainFrame = 1 / 60.f;
