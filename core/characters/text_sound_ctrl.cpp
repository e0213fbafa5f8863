/*
 * Plays voice lines and other sounds by their index in two lists, and keeps track of the one
 * speech bubble it last showed. Bubbles come from a shared pool, so HideBubble returns the old one
 * before a new line starts and when the component is destroyed.
 */
#include "core/characters/text_sound_ctrl.h"

#include "core/audio/audio_ctrl.h"
#include "core/scenery/object_pool.h"

template <class Entry>
static const Entry* At(const std::vector<Entry>& list, int index) {
    return index >= 0 && size_t(index) < list.size() ? &list[size_t(index)] : nullptr;
}

Sound::Clip TextSoundCtrl::Other(int index) const {
    auto sound = At(audioMultiOthers, index);
    return sound ? sound->GetSoundMulti() : Sound::Clip();
}
Sound::Clip TextSoundCtrl::Line(int index) const {
    auto line = At(contentSoundTextBubbles, index);
    return line ? line->soundMulti.GetSoundMulti() : Sound::Clip();
}

void TextSoundCtrl::Play(Sound::Clip clip) { DelayAction::Say(clip, audioSource.Get()); }

void TextSoundCtrl::PlayOneShot(Sound::Clip clip) {
    // Without a source of its own the line is not interrupted, so its bubble stays.
    if (audioSource) HideBubble();  // its line is cut off
    Play(clip);
}
void TextSoundCtrl::StopSound() {
    if (audioSource) audioSource->Stop();
}
void TextSoundCtrl::PlayLoop(Sound::Clip clip, float volume) { AudioCtrl::Instance().PlaySoundWithLoop(clip, volume); }
void TextSoundCtrl::StopSoundLoop(int index) { AudioCtrl::Instance().StopSoundLoop(Other(index)); }

void TextSoundCtrl::PlayBubbles(int index, bool isRight) {
    auto line = At(contentSoundTextBubbles, index);
    // Returning before HideBubble leaves the present bubble up when the index is wrong.
    if (!line) return;
    HideBubble();
    bubbleObj = DelayAction::PlaySoundBubbles(*line, target.Get(), isRight, audioSource.Get());
}
void TextSoundCtrl::PlaySoundBubbles(int index) {
    HideBubble();
    Play(Line(index));
}

/// A bubble whose time was over may speak for somebody else by now.
void TextSoundCtrl::HideBubble() {
    // The reference is emptied even if the bubble is not given back, so no later call can touch
    // it.
    auto bubble = std::exchange(bubbleObj, nullptr);
    auto pool = MyPool::PoolManager::Pool();
    if (pool && bubble && target && bubble->IsInside(*target)) pool->Despawn(*bubble);
}

COMPONENT(TextSoundCtrl, Component)
