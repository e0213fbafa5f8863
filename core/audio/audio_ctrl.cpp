/*
 * Plays music, one-shots and interface sounds through three fixed sources, and gives each looping
 * clip a source of its own. One-shots pass through PlayOn, which applies the sound switch and the
 * delay. Music and loops start even while switched off, at volume 0, so that switching on needs
 * only a change of volume.
 */
#include "core/audio/audio_ctrl.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/scene/scene.h"
#include "sdk/foundation/mutil_language.h"

COMPONENT(AudioCtrl, Component)

namespace {
// Delayed calls are filed under these names so that the two kinds can be cancelled apart: StopAll
// drops only the first.
constexpr const char* delayedSound = "delayed sound";
constexpr const char* delayedUISound = "delayed interface sound";
}  // namespace

AudioCtrl& AudioCtrl::Instance() {
    // Relies on Awake setting `current` during Add, as it is dereferenced right after.
    if (!current) scene.Root().AddChild("AudioCtrl").Add<AudioCtrl>();
    return *current;
}

void AudioCtrl::Awake() {
    // A duplicate leaves before it subscribes to the language or starts the music again.
    if (current) return object->Destroy();
    current = this;

    auto& texts = MutilLanguage::Instance();
    Sound::SetLanguage(texts.LanguageCode());
    texts.OnLanguageChanged.Add(this, [&texts] { Sound::SetLanguage(texts.LanguageCode()); });
    PlayMusic("BG1", 0.9f, true);
}

void AudioCtrl::PlayMusic(std::string_view clipName, float volume, bool isLoop) {
    PlayMusic(musics.GetClip(clipName), volume, isLoop);
}

void AudioCtrl::PlayMusic(Sound::Clip clip, float volume, bool isLoop) {
    if (!clip) return;
    musicPlayer.clip = clip;
    musicPlayer.loop = isLoop;
    // A tune played once clears the memory, so resetAudio does not bring back an older loop.
    memMusicPlay = isLoop ? clip : Sound::Clip();
    musicPlayer.volume = MusicSetting == 1 ? volume : 0;
    musicPlayer.Play();
}

void AudioCtrl::PlayOneShot(Sound::Clip clip, float volume, float delay) {
    PlayOn(soundPlayer, clip, volume, delay, delayedSound);
}

void AudioCtrl::PlayOneShot(std::string_view clipName, float volume, float delay) {
    PlayOneShot(commonSound.GetClip(clipName), volume, delay);
}

void AudioCtrl::PlayUIOneShot(std::string_view clipName, float volume, float delay) {
    PlayOn(uiSoundPlayer, commonSound.GetClip(clipName), volume, delay, delayedUISound);
}

void AudioCtrl::PlayOn(Sound::Source& player, Sound::Clip clip, float volume, float delay, const char* delayName) {
    // The switch is tested when the sound is asked for, not when its delay ends.
    if (SoundSetting != 1 || !clip) return;
    if (delay == 0) return player.PlayOneShot(clip, volume);
    // The captured reference outlasts the call because callers pass member sources, not locals.
    After(delayName, delay, [&player, clip, volume] { player.PlayOneShot(clip, volume); });
}

void AudioCtrl::CancelDelayedSounds() {
    CancelCalls(delayedSound);
    CancelCalls(delayedUISound);
}

void AudioCtrl::PlaySoundWithLoop(Sound::Clip clip, float volume) {
    auto isSame = [&](auto& looping) { return looping.first == clip; };
    if (!clip || std::any_of(loopingSounds.begin(), loopingSounds.end(), isSame)) return;
    auto source = std::make_unique<Sound::Source>();
    source->clip = clip;
    source->loop = true;
    source->volume = SoundSetting == 1 ? volume : 0;
    source->Play();
    loopingSounds.emplace_back(clip, std::move(source));
}

void AudioCtrl::StopSoundLoop(Sound::Clip clip) {
    // Erasing the entry destroys its source, which is what ends the loop.
    if (!std::erase_if(loopingSounds, [&](auto& looping) { return looping.first == clip; }))
        LogWarning(Format("No looping sound found for '{0}'.", clip.Name()));
}

void AudioCtrl::StopAll() {
    StopMusic();
    StopSound();
    CancelCalls(delayedSound);
    StopAllLoopingSounds();
}

void AudioCtrl::EnableMusic(bool status) {
    MusicSetting = status;
    musicPlayer.volume = status;
}

void AudioCtrl::EnableSound(bool status) {
    SoundSetting = status;
    for (auto& [clip, source] : loopingSounds) source->volume = status;
    actionSound(status);
}

void AudioCtrl::resetAudio() {
    if (MusicSetting != 0) {
        // Set here as well, because PlayMusic returns without touching the volume when no looping
        // tune is remembered.
        musicPlayer.volume = float(MusicSetting);
        PlayMusic(memMusicPlay, float(MusicSetting), true);
    }
    if (SoundSetting != 0) soundPlayer.volume = uiSoundPlayer.volume = float(SoundSetting);
}
