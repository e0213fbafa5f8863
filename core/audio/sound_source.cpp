/*
 * Follows the player's sound setting: the constructor reads it, then actionSound reports changes
 * as "on", the reverse of isMuted.
 */
#include "core/audio/sound_source.h"

#include "core/audio/audio_ctrl.h"

COMPONENT(SoundSource, Component)
SHORT_FORM(SoundSource, "sound", clip)

SoundSource::SoundSource() {
    isMuted = AudioCtrl::SoundSetting != 1;
    AudioCtrl::actionSound.Add(this, [this](bool isOn) { isMuted = !isOn; });
}

void SoundSource::OnEnable() {
    if (playOnAwake) Play();
}

void SoundSource::OnDisable() {
    if (loop) Stop();
}
