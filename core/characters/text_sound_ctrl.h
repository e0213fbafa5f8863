// A character's voice lines, with speech bubbles, and its other sounds.
#pragma once

#include <vector>

#include "core/characters/delay_action.h"

class TextSoundCtrl : public Component {
  public:
    std::vector<AudioMulti> audioMultiOthers;
    std::vector<ContentSoundTextBubble> contentSoundTextBubbles;
    Ref<SoundSource> audioSource;  // a new line interrupts the last; when null, AudioCtrl plays the lines
    Ref<Object> target;            // where its bubbles appear

    // An index that is not in its list does nothing.

    void PlayOneShot(int index) { PlayOneShot(Other(index)); }
    void PlayOneShot(Sound::Clip clip);
    void StopSound();
    void PlayLoop(int index, float volume) { PlayLoop(Other(index), volume); }
    void PlayLoop(Sound::Clip clip, float volume = 1);
    void StopSoundLoop(int index);
    /// Replaces the previous bubble.
    void PlayBubbles(int index, bool isRight);
    /// Plays the line without a bubble.
    void PlaySoundBubbles(int index);

    // Seconds: levels time their next step by them.
    float GetTimeSoundBubbles(int index) const { return Line(index).Length(); }
    float GetTimeSound(int index) const { return Other(index).Length(); }

    void OnDestroy() override { HideBubble(); }

    FIELDS(TextSoundCtrl, audioMultiOthers, contentSoundTextBubbles, audioSource, target)
    template <class Visitor>
    static void VisitOperations(Visitor& visitor, std::type_identity<TextSoundCtrl>) {  // scenes name sounds by index
        visitor("PlayOneShot", static_cast<void (TextSoundCtrl::*)(int)>(&TextSoundCtrl::PlayOneShot));
        visitor("PlayLoop", static_cast<void (TextSoundCtrl::*)(int, float)>(&TextSoundCtrl::PlayLoop));
        visitor("StopSound", &TextSoundCtrl::StopSound);
        visitor("StopSoundLoop", &TextSoundCtrl::StopSoundLoop);
        visitor("PlayBubbles", &TextSoundCtrl::PlayBubbles);
        visitor("PlaySoundBubbles", &TextSoundCtrl::PlaySoundBubbles);
    }

  private:
    Sound::Clip Other(int index) const;
    Sound::Clip Line(int index) const;
    void Play(Sound::Clip clip);
    void HideBubble();

    Ref<Object> bubbleObj;
};
