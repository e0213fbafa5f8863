// A sound with a clip for each language.
#pragma once

#include <vector>

#include "core/game_types.h"
#include "engine/platform/sound.h"
#include "engine/scene/description.h"

/// The first clip serves the languages that have none.
struct AudioMulti {
    struct SoundMulti {
        Sound::Clip sound;
        SupportedLanguage supportedLanguage = SupportedLanguage::English;
        FIELDS(SoundMulti, sound, supportedLanguage)
    };
    std::vector<SoundMulti> soundMultis;
    bool soundText = false;  // it carries speech

    Sound::Clip GetSoundMulti() const;

    FIELDS(AudioMulti, soundMultis, soundText)
};
