/*
 * Plays lines and effects now or after a delay. Delays go through SetActionDelay, which hands them
 * to the owner's real-time wait; the callbacks hold a Ref and test it, since the object can be
 * gone by then.
 */
#include "core/characters/delay_action.h"

#include "core/audio/audio_ctrl.h"
#include "core/scenery/object_pool.h"

namespace DelayAction {

void Say(Sound::Clip clip, SoundSource* source) {
    if (!source) return AudioCtrl::Instance().PlayOneShot(clip);
    source->PlayAlone(clip);
}

void SetActionDelay(Waiter& owner, std::function<void()> action, float seconds) {
    owner.AfterReal(WholeMilliseconds(seconds), std::move(action));
}

void PlayDelaySound(Waiter& owner, Ref<Object> text, Sound::Clip clip, SoundSource* source) {
    if (text) text->Show();
    Say(clip, source);
    SetActionDelay(
        owner,
        [text] {
            if (text) text->Hide();
        },
        clip.Length());
}

Object* PlaySoundBubbles(const ContentSoundTextBubble& content, Object* target, bool isRight, SoundSource* source) {
    auto clip = content.soundMulti.GetSoundMulti();
    auto bubble = BubblesCtrl::Spawn(target);
    // Without a bubble the line is not spoken either.
    if (!bubble) return nullptr;
    bubble->SetInfo(content.contentBubble, clip.Length(), isRight, true);
    Say(clip, source);
    return bubble->object;
}

void SparkleAt(Vector2 place, Object& parent, Vector2 scale) {
    auto pool = MyPool::PoolManager::Pool();
    auto stars = pool ? pool->Spawn("StarBurst2D", place, &parent) : nullptr;
    if (!stars) return;
    stars->SetLocalScale(scale);
    // The burst goes back to the pool by itself after 3 seconds, so callers need not keep it.
    pool->DespawnAfter(*stars, 3);
}

void PlayVfxTing(Waiter& owner, Ref<Object> target, float delay, Vector2 scale) {
    SetActionDelay(
        owner,
        [target, scale] {
            // The position is read when the delay ends, so the stars appear where the target is by
            // then.
            if (target) SparkleAt(target->Position(), *target, scale);
        },
        delay);
}

}  // namespace DelayAction
