// Delayed effects. Each has an owner and is cancelled with it.
#pragma once

#include <functional>

#include "core/audio/audio_multi.h"
#include "core/audio/sound_source.h"
#include "core/characters/bubbles_ctrl.h"

/// A spoken line with its subtitle.
struct ContentSoundTextBubble {
    ContentBubble contentBubble;
    AudioMulti soundMulti;

    FIELDS(ContentSoundTextBubble, contentBubble, soundMulti)
};

namespace DelayAction {

/// Real-time delays last whole milliseconds: what is left over is cut off.
inline double WholeMilliseconds(float seconds) { return int(seconds * 1000) / 1000.0; }

/// In real time, so it continues at time scale 0.
void SetActionDelay(Waiter& owner, std::function<void()> action, float seconds);
/// Cuts off what the source was playing. Without a source the sound service plays it.
void Say(Sound::Clip clip, SoundSource* source);
/// Shows a text for as long as its clip lasts. Without a source the sound service plays it.
void PlayDelaySound(Waiter& owner, Ref<Object> text, Sound::Clip clip, SoundSource* source);
/// Plays a line with a bubble at the target, which stays for the clip's length even when sound is off. Null without a
/// target.
Object* PlaySoundBubbles(const ContentSoundTextBubble& content, Object* target, bool isRight, SoundSource* source);
/// A little burst of stars for what went well.
void PlayVfxTing(Waiter& owner, Ref<Object> target, float delay, Vector2 scale = {0.5f, 0.5f});
/// A burst of stars at once, at a world position.
void SparkleAt(Vector2 place, Object& parent, Vector2 scale = {0.5f, 0.5f});

}  // namespace DelayAction
