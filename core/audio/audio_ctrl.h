// The game's sound service: music, effects and voices, the interface's own sounds, loops, and the player's two
// switches.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/event.h"
#include "engine/platform/settings_store.h"
#include "engine/platform/sound.h"
#include "engine/scene/component.h"
#include "engine/scene/description.h"

/// Finds sounds by name: first in a folder, such as the current level's, then among the shared ones.
struct AudioContainerSO {
    std::string folder;
    Sound::Clip GetClip(std::string_view clipName) const { return Sound::Find(clipName, folder); }
    FIELDS(AudioContainerSO, folder)
};

class AudioCtrl : public Component {
  public:
    /// The singleton; created on first use when the scene has none. Duplicates destroy themselves.
    static AudioCtrl& Instance();
    /// Raised with the new state of the sound switch, for components that own a source.
    static inline Event<bool> actionSound;

    // 1 is on
    static inline Setting<int> MusicSetting{"music_setting", 1};
    static inline Setting<int> SoundSetting{"sound_setting", 1};

    AudioContainerSO commonSound, musics;

    // With music switched off, the track keeps playing at volume 0.
    void PlayMusic(std::string_view clipName, float volume, bool isLoop);
    void PlayMusic(Sound::Clip clip, float volume, bool isLoop);
    void ResumeMusic() { musicPlayer.Play(); }
    void StopMusic() { musicPlayer.Stop(); }

    // One-shots overlap. They are refused while sounds are off; the delay is in game time.
    void PlayOneShot(Sound::Clip clip, float volume = 1, float delay = 0);
    void PlayOneShot(std::string_view clipName, float volume = 1, float delay = 0);
    void PlayUIOneShot(std::string_view clipName, float volume = 1, float delay = 0);
    void StopSound() { soundPlayer.Stop(); }
    /// Cancels the one-shots whose delay has not passed.
    void CancelDelayedSounds();

    /// A clip loops at most once at a time; muted while sounds are off.
    void PlaySoundWithLoop(Sound::Clip clip, float volume);
    void StopSoundLoop(Sound::Clip clip);
    void StopAllLoopingSounds() { loopingSounds.clear(); }

    /// Stops everything except the interface's sounds.
    void StopAll();

    void EnableMusic(bool status);
    void EnableSound(bool status);
    /// Restores full volume where the switches allow it, and restarts the music.
    void resetAudio();

    void Awake() override;

    FIELDS(AudioCtrl, commonSound, musics)

  private:
    static inline Ref<AudioCtrl> current;

    void PlayOn(Sound::Source& player, Sound::Clip clip, float volume, float delay, const char* delayName);

    Sound::Source soundPlayer, musicPlayer, uiSoundPlayer;
    Sound::Clip memMusicPlay;  // the looping tune, if one was started last
    std::vector<std::pair<Sound::Clip, std::unique_ptr<Sound::Source>>> loopingSounds;
};

/// Short for AudioCtrl's PlayOneShot, for levels with many sounds.
inline void Hear(Sound::Clip clip, float volume = 1, float delay = 0) {
    AudioCtrl::Instance().PlayOneShot(clip, volume, delay);
}
