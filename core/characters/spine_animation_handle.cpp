/*
 * Plays animations and puts on skins by name, all on the Skeleton of the same object, which is
 * looked up on first use and kept. Calls that need a Skeleton leave the figure alone when there is
 * none. `layerAnimator` notes for a track the name that PlayAnimation last set there; clearing a
 * track or resetting blanks or drops the note. Queued animations are not noted.
 */
#include "core/characters/spine_animation_handle.h"

#include "engine/animation/figure_names.h"

namespace {
std::string Missing(const std::string& skinName) {
    return "Sorrimasen! I can not find any skin with name >" + skinName + "<";
}
}  // namespace

Skeleton* SpineAnimationHandle::skeletonAnimation() {
    // The search is repeated until it succeeds, so a Skeleton that is added later is still found.
    if (!_skeletonAnimation) _skeletonAnimation = Get<Skeleton>();
    return _skeletonAnimation.Get();
}

void SpineAnimationHandle::ResetAnimator() {
    layerAnimator.clear();
    if (auto skeleton = skeletonAnimation()) skeleton->Body().ClearTracks();
}

void SpineAnimationHandle::ClearTrack(int track) {
    // The entry is blanked, or made if there was none, so the track counts as recorded in
    // PlayAnimation from then on. ResetAnimator drops the entries instead.
    layerAnimator[track].clear();
    if (auto skeleton = skeletonAnimation()) skeleton->Body().ClearTrack(track);
}

void SpineAnimationHandle::AddAnimation(std::string name, int track, bool loop, float delay) {
    if (auto skeleton = skeletonAnimation()) skeleton->Body().Queue(name, loop, track, delay);
}

void SpineAnimationHandle::AddEmptyAnimation(int track, float mixDuration, float delay) {
    if (auto skeleton = skeletonAnimation()) skeleton->Body().QueueEmpty(track, mixDuration, delay);
}

const Animation* SpineAnimationHandle::GetAnimation(std::string_view name) {
    auto skeleton = skeletonAnimation();
    return skeleton ? skeleton->Body().Figure().FindAnimation(name) : nullptr;
}

void SpineAnimationHandle::PlayAnimation(std::string name, float mixDuration, int track, bool isLoop,
                                         bool isLastState) {
    PlayAnimation(GetAnimation(name), mixDuration, track, isLoop, isLastState);
}

void SpineAnimationHandle::PlayAnimation(const Animation* animation, float mixDuration, int track, bool isLoop,
                                         bool isLastState) {
    auto skeleton = skeletonAnimation();
    if (!skeleton) return;
    Puppet& body = skeleton->Body();
    auto recorded = layerAnimator.find(track);
    bool isRecorded = recorded != layerAnimator.end();
    if (!animation) {
        if (isRecorded) recorded->second.clear();
        return body.PlayEmpty(track, 0);
    }
    // The note alone is not enough, since a one-shot may have left the same name there; the figure
    // itself has to confirm that the track is looping.
    if (isRecorded && recorded->second == animation->name && isLoop && body.IsLooping(track)) return;
    // A one-shot must overwrite an older note: after the loop `idle` and the one-shot `wave` the
    // note says `wave`, so asking for `idle` again plays it. On a track without a note it leaves
    // none.
    if (isRecorded || isLoop) layerAnimator[track] = animation->name;

    body.Play(animation->name, isLoop, track, mixDuration);
    // The empty animation is queued with the one-shot's own length as its delay. A last state
    // queues nothing after itself.
    if (!isLoop && !isLastState) body.QueueEmpty(track, 0, animation->length);
}

void SpineAnimationHandle::AddEventListener(Trackable* subscriber, std::function<void(std::string)> listener) {
    if (auto skeleton = skeletonAnimation()) skeleton->onEvent.Add(subscriber, std::move(listener));
}

void SpineAnimationHandle::RemoveEventListener(const Trackable* subscriber) {
    if (auto skeleton = skeletonAnimation()) skeleton->onEvent.Remove(subscriber);
}

void SpineAnimationHandle::SetTimeScale(float value) {
    if (auto skeleton = skeletonAnimation()) skeleton->Body().timeScale = value;
}

void SpineAnimationHandle::SetSortingLayer(std::string name) {
    if (auto group = Get<SortingGroup>()) group->SetLayer(Renderer::LayerNamed(name));
}

void SpineAnimationHandle::SetSortingValueLayer(int value) {
    if (auto skeleton = skeletonAnimation()) skeleton->SetOrder(value);
}

// The call in the condition fills _skeletonAnimation, so the member can be read right after it.
float SpineAnimationHandle::GetValueColor() { return skeletonAnimation() ? _skeletonAnimation->fillPhase : 0; }

void SpineAnimationHandle::SetValueColor(float endValue) {
    auto skeleton = skeletonAnimation();
    if (!skeleton) return;
    skeleton->fillColor = {0, 0, 0, 1};
    // Black is set at once and only the phase moves, from where it stands now, so a call in the
    // middle of a fade does not jump.
    x = Change(*skeleton, "fillPhase", skeleton->fillPhase, endValue, fillSeconds,
               [skeleton](float phase) { skeleton->fillPhase = phase; });
}

void SpineAnimationHandle::SetSkin(std::string skinName) {
    auto skeleton = skeletonAnimation();
    if (!skeleton) return;
    // An empty name skips this check and is passed on; an unknown one leaves the present skin as
    // it is.
    if (!skinName.empty() && !skeleton->Body().Figure().FindSkin(skinName)) return LogError(Missing(skinName));
    skeleton->Body().SetSkin(skinName);
    skeleton->Body().RestSlots();
    skeleton->Body().Apply();
}

void SpineAnimationHandle::SetSkins(std::vector<std::string> skinNames) {
    auto skeleton = skeletonAnimation();
    if (!skeleton) return;
    // One wrong name does not spoil the rest, unlike in SetSkin. If all are unknown, the merge
    // gets an empty list.
    std::erase_if(skinNames, [&](auto& name) {
        bool isUnknown = !skeleton->Body().Figure().FindSkin(name);
        if (isUnknown) LogWarning(Missing(name));
        return isUnknown;
    });
    skeleton->Body().SetSkins("CustomSkin", skinNames);
    skeleton->Body().RestSlots();
    skeleton->Body().Apply();
}

// Skin names may come as a single text or as a list, so both are looked at. PlayAnimation goes
// unchecked, as an unknown name there clears the track. Being const, this cannot use
// skeletonAnimation(), which writes the kept reference.
void SpineAnimationHandle::ValidateCall(std::string_view operation, const Data& arguments) const {
    FigureNames names(Get<Skeleton>(), arguments);
    if (operation == "AddAnimation") names.CheckAnimation(FigureNames::Argument(arguments, 0));
    if (operation != "SetSkin" && operation != "SetSkins") return;
    names.CheckSkin(arguments.text);
    for (auto& name : arguments.items) names.CheckSkin(name.text);
}

COMPONENT(SpineAnimationHandle, Component)
