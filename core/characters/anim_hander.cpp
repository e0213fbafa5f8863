/*
 * Forwards a level's calls to the object's Skeleton. They reach it through Anim(), which finds it
 * on first use, so they also work before Awake and do nothing on an object without one.
 */
#include "core/characters/anim_hander.h"

#include "engine/animation/figure_names.h"

Skeleton* AnimHander::Anim() {
    // The order is read at the moment the skeleton is found, before SetLayer can change it, so
    // startLayer holds the value to restore.
    if (!anim && (anim = Get<Skeleton>())) startLayer = anim->Order();
    return anim.Get();
}

void AnimHander::SetAnim(std::string animName, float transitionDuration, bool loop) {
    if (Anim()) anim->Body().Play(animName, loop, 0, transitionDuration);
}

void AnimHander::SetSkin(std::string skinName) {
    if (Anim() && anim->Body().ChangeSkin(skinName)) anim->Body().ClearTrack(0);
}

void AnimHander::ChangeSkin(std::string skinName) {
    if (!Anim()) return;
    // Both are read before SetSkin, which clears track 0 when the skin changes. The animation then
    // starts again from its beginning, without a crossfade.
    const std::string playing(anim->Body().Playing());
    const bool isLooping = anim->Body().IsLooping();
    SetSkin(skinName);
    if (!playing.empty()) SetAnim(playing, 0, isLooping);
}

void AnimHander::SetSpeed(float speed) {
    if (Anim()) anim->Body().timeScale = speed;
}

void AnimHander::SetLayer(int layer) {
    if (Anim()) anim->SetOrder(layer > 0 ? layer : startLayer);
}

void AnimHander::SetActiveSlot(std::string slotName, bool state) {
    if (Anim()) anim->Body().SetSlotAlpha(slotName, state ? 1.f : 0.f);
}

void AnimHander::SetActiveAttachment(std::string slotName, std::string attachmentName) {
    if (Anim()) anim->Body().SetAttachment(slotName, attachmentName);
}

void AnimHander::ValidateCall(std::string_view operation, const Data& arguments) const {
    FigureNames names(Get<Skeleton>(), arguments);
    auto first = FigureNames::Argument(arguments, 0);
    if (operation == "SetAnim") names.CheckAnimation(first);
    if (operation == "SetSkin" || operation == "ChangeSkin") names.CheckSkin(first);
    if (operation == "SetActiveSlot") names.CheckSlot(first);
    if (operation == "SetActiveAttachment") names.CheckAttachment(first, FigureNames::Argument(arguments, 1));
}

COMPONENT(AnimHander, Component)
