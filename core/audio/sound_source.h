// A thing's own sound: `sound: rain` on an object, or a player for code to use. It obeys the player's sound switch.
#pragma once

#include "engine/platform/sound.h"
#include "engine/scene/component.h"
#include "engine/scene/description.h"

class SoundSource : public Component, public Sound::Source {
  public:
    /// Plays whenever its object is shown.
    bool playOnAwake = false;

    SoundSource();

    void OnEnable() override;
    /// Stops a loop; a one-shot plays to its end.
    void OnDisable() override;

    FIELDS(SoundSource, clip, loop, volume, playOnAwake)
    OPERATIONS(SoundSource, Play, PlayOneShot, Stop)
};
