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

/// The sounds that code asks for by name: those of a folder, such as the current level's, before the shared ones.
struct AudioContainerSO {
    std::string folder;
    Sound::Clip GetClip(std::string_view clipName) const { return Sound::Find(clipName, folder); }
    FIELDS(AudioContainerSO, folder)
};

class AudioCtrl : public Component {
  public:
    /// The first one, made when it is asked for before the scene has one. Later ones destroy themselves.
    static AudioCtrl& Instance();
    /// Whether sounds are now on; for whoever has a source of its own.
    static inline Event<bool> actionSound;

    // 1 is on
    static inline Setting<int> MusicSetting{"music_setting", 1};
    static inline Setting<int> SoundSetting{"sound_setting", 1};

    AudioContainerSO commonSound, musics;

    // With music switched off the tune runs on unheard.
    void PlayMusic(std::string_view clipName, float volume, bool isLoop);
    void PlayMusic(Sound::Clip clip, float volume, bool isLoop);
    void ResumeMusic() { musicPlayer.Play(); }
    void StopMusic() { musicPlayer.Stop(); }

    // One-shots overlap. They are refused while sounds are off; the delay is in game time.
    void PlayOneShot(Sound::Clip clip, float volume = 1, float delay = 0);
    void PlayOneShot(std::string_view clipName, float volume = 1, float delay = 0);
    void PlayUIOneShot(std::string_view clipName, float volume = 1, float delay = 0);
    void StopSound() { soundPlayer.Stop(); }
    /// Those that still wait for their delay.
    void CancelDelayedSounds();

    /// A clip loops once at a time, with sounds off unheard.
    void PlaySoundWithLoop(Sound::Clip clip, float volume);
    void StopSoundLoop(Sound::Clip clip);
    void StopAllLoopingSounds() { loopingSounds.clear(); }

    /// All but the interface's.
    void StopAll();

    void EnableMusic(bool status);
    void EnableSound(bool status);
    /// Brings what is switched on back to full volume, and the music to its beginning.
    void resetAudio();

    void Awake() override;
    void OnPause(bool paused) override { Sound::SetPaused("the app is in the background", paused); }

    FIELDS(AudioCtrl, commonSound, musics)

  private:
    static inline Ref<AudioCtrl> current;

    void PlayOn(Sound::Source& player, Sound::Clip clip, float volume, float delay, const char* delayName);

    Sound::Source soundPlayer, musicPlayer, uiSoundPlayer;
    Sound::Clip memMusicPlay;  // the looping tune, if one was started last
    std::vector<std::pair<Sound::Clip, std::unique_ptr<Sound::Source>>> loopingSounds;
};
