/*
 * Picks the clip in the player's language, or else the first; with soundText off, the language
 * does not matter.
 */
#include "core/audio/audio_multi.h"

#include "core/player/user_data.h"

Sound::Clip AudioMulti::GetSoundMulti() const {
    if (soundMultis.empty()) return {};
    auto language = SupportedLanguage(UserData::SelectedSupportedLanguage.Get());
    for (auto& multi : soundMultis)
        if (soundText && multi.supportedLanguage == language) return multi.sound;
    return soundMultis[0].sound;
}
