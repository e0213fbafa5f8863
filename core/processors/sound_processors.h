// Processors that play and stop sounds.
#pragma once

#include "core/acting/processor.h"
#include "engine/platform/sound.h"

namespace Processable {

class PlaySound : public DoOnlyProcessor {
  public:
    Sound::Clip clip;
    float timeDelay = 0;

    void Do() override;

    FIELDS(PlaySound, clip, timeDelay)
};

class PlaySoundProcessor : public DoOnlyProcessor {
  public:
    Sound::Clip audioClip;
    float volume = 1;
    bool loop = false;

    void Do() override { Play(audioClip); }
    // Calls the virtual Do, so on a PlayRandomSoundProcessor the same event picks a random clip.
    void PlaySoundAsAnimationEvent() { Do(); }
    // Only stores the value, which Play reads at its next start; a sound that is already running
    // isn't touched from here.
    void SetVolume(float to) { volume = to; }

    FIELDS(PlaySoundProcessor, audioClip, volume, loop)
    OPERATIONS(PlaySoundProcessor, PlaySoundAsAnimationEvent, SetVolume)

  protected:
    void Play(Sound::Clip clip) const;
};

// Replaces the choice of clip only. Starting it is still left to the base's Play, so volume and
// loop apply to the random clip as well.
class PlayRandomSoundProcessor : public PlaySoundProcessor {
  public:
    // With an empty list Do plays nothing.
    std::vector<Sound::Clip> audioClips;

    void Do() override;

    FIELDS(PlayRandomSoundProcessor, audioClips)
};

/// Plays a shared sound by name.
class PlaySharedSoundProcessor : public DoOnlyProcessor {
  public:
    std::string sharedSoundName;
    float volume = 1;

    void Do() override;

    FIELDS(PlaySharedSoundProcessor, sharedSoundName, volume)
};

/// Several, each after its own delay.
class PlayASpecialSoundProcessor : public DoOnlyProcessor {
  public:
    std::vector<Sound::Clip> sound;
    std::vector<float> delay;  // missing ones are 0
    float volume = 1;

    void Do() override;

    FIELDS(PlayASpecialSoundProcessor, sound, delay, volume)
};

/// Ends a loop.
class StopSoundProcessor : public DoOnlyProcessor {
  public:
    // Has to be the clip that the loop was started with, since it is all that StopSoundLoop is
    // given to find the loop by.
    Sound::Clip audioClip;

    void Do() override;

    FIELDS(StopSoundProcessor, audioClip)
};

}  // namespace Processable
