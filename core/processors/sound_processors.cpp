/*
 * Passes the settings of each sound processor on to the shared AudioCtrl, which does the playing.
 * No handle to a running sound is kept here: a loop is ended by giving StopSoundProcessor the clip
 * it was started with.
 */
#include "core/processors/sound_processors.h"

#include "core/audio/audio_ctrl.h"
#include "engine/base/random.h"

namespace Processable {

void PlaySound::Do() { AudioCtrl::Instance().PlayOneShot(clip, 1, timeDelay); }

void PlaySoundProcessor::Play(Sound::Clip clip) const {
    if (loop)
        AudioCtrl::Instance().PlaySoundWithLoop(clip, volume);
    else
        AudioCtrl::Instance().PlayOneShot(clip, volume);
}

void PlayRandomSoundProcessor::Do() {
    // The check for an empty list keeps the upper bound from becoming -1. Three clips give indices
    // from 0 to 2.
    if (!audioClips.empty()) Play(audioClips[size_t(RandomInt(0, int(audioClips.size()) - 1))]);
}

void PlaySharedSoundProcessor::Do() { AudioCtrl::Instance().PlayOneShot(sharedSoundName, volume); }

void PlayASpecialSoundProcessor::Do() {
    // All are handed over at once, so each delay counts from Do and not from the previous sound.
    // Three sounds with delays {0, 0.5} start at 0, 0.5 and 0, because the third has no entry.
    for (size_t i = 0; i < sound.size(); ++i)
        AudioCtrl::Instance().PlayOneShot(sound[i], volume, i < delay.size() ? delay[i] : 0);
}

void StopSoundProcessor::Do() { AudioCtrl::Instance().StopSoundLoop(audioClip); }

}  // namespace Processable

COMPONENT(Processable::PlaySound, Processable::Processor)
COMPONENT(Processable::PlaySoundProcessor, Processable::Processor)
COMPONENT(Processable::PlayRandomSoundProcessor, Processable::PlaySoundProcessor)
COMPONENT(Processable::PlaySharedSoundProcessor, Processable::Processor)
COMPONENT(Processable::PlayASpecialSoundProcessor, Processable::Processor)
COMPONENT(Processable::StopSoundProcessor, Processable::Processor)
