// Small effects that come later. What they wait for belongs to an owner and is dropped with it.
#pragma once

#include <functional>

#include "core/audio/sound_source.h"
#include "core/characters/bubbles_ctrl.h"
#include "core/level/level_handles.h"

/// A spoken line with its subtitle.
struct ContentSoundTextBubble {
    ContentBubble contentBubble;
    AudioMulti soundMulti;

    FIELDS(ContentSoundTextBubble, contentBubble, soundMulti)
};

namespace DelayAction {

/// In real time: goes on while the game stands still.
void SetActionDelay(Waiter& owner, std::function<void()> action, float seconds);
/// Shows a text for as long as its clip lasts. Without a source the sound service plays it.
void PlayDelaySound(Waiter& owner, Ref<Object> text, Sound::Clip clip, SoundSource* source);
/// Says a line; its bubble stands at the target for as long as the clip lasts, heard or not. None without a target.
Object* PlaySoundBubbles(const ContentSoundTextBubble& content, Object* target, bool isRight, SoundSource* source);
/// A little burst of stars for what went well.
void PlayVfxTing(Waiter& owner, Ref<Object> target, float delay, Vector2 scale = {0.5f, 0.5f});
/// The same at once, anywhere in the world.
void SparkleAt(Vector2 place, Object& parent, Vector2 scale = {0.5f, 0.5f});

}  // namespace DelayAction
