/*
 * Passes calls on to the object's Animator, and its clip events and movement back out as events.
 * The PlayAnimation overloads set their flags or speed first and end in the three-argument one,
 * which does the crossfade. Scenes come in through the two AsWritten methods, which turn written
 * arguments into the same calls. Without an Animator the setters do nothing and GetBool gives
 * false.
 */
#include "core/characters/animator_handle.h"

Animator* AnimatorHandle::animator() {
    if (!_animator) _animator = Get<Animator>();
    return _animator.Get();
}

void AnimatorHandle::Awake() {
    if (!animator()) return;
    _animator->onEvent.Add(this, &AnimatorHandle::SendEvent);
    _animator->onMoved.Add(this, [this](Vector2 by) { OnAnimatorUpdate({by.x, by.y, 0}); });
}

void AnimatorHandle::SetSpeed(float speed) {
    if (animator()) _animator->speed = speed;
}

void AnimatorHandle::SetFloat(std::string parameter, float value) {
    if (animator()) _animator->SetFloat(parameter, value);
}

void AnimatorHandle::SetFloat(std::string parameter, float value, float speedAnimation) {
    SetFloat(parameter, value);
    SetSpeed(speedAnimation);
}

void AnimatorHandle::SetBool(std::string parameter, bool status) {
    if (animator()) _animator->SetBool(parameter, status);
}

bool AnimatorHandle::GetBool(std::string parameter) { return animator() && _animator->GetBool(parameter); }

void AnimatorHandle::PlayAnimation(std::string state, float normalizedTransitionDuration, int layer) {
    if (animator()) _animator->CrossFade(state, normalizedTransitionDuration, layer);
}

void AnimatorHandle::PlayAnimation(std::string state, float normalizedTransitionDuration, int layer,
                                   bool isInteracting) {
    SetBool("IsInteracting", isInteracting);
    PlayAnimation(state, normalizedTransitionDuration, layer);
}

void AnimatorHandle::PlayAnimation(std::string state, float normalizedTransitionDuration, int layer, bool isInteracting,
                                   float speedAnimation) {
    SetSpeed(speedAnimation);
    PlayAnimation(state, normalizedTransitionDuration, layer, isInteracting);
}

void AnimatorHandle::PlayAnimation(std::string state, float normalizedTransitionDuration, std::string layerName,
                                   bool isInteracting, bool isApplyRootMotion) {
    // A name the animator does not know goes on to the crossfade as layer -1.
    PlayAnimation(state, normalizedTransitionDuration, GetLayer(layerName), isInteracting, isApplyRootMotion);
}

// The type of the last argument chooses between this overload and the one with a speed: true sets
// IsApplyRootMotion, 1.5f sets the speed.
void AnimatorHandle::PlayAnimation(std::string state, float normalizedTransitionDuration, int layer, bool isInteracting,
                                   bool isApplyRootMotion) {
    SetBool("IsApplyRootMotion", isApplyRootMotion);
    PlayAnimation(state, normalizedTransitionDuration, layer, isInteracting);
}

void AnimatorHandle::SetFloatAsWritten(std::string parameter, float value, std::optional<float> speedAnimation) {
    SetFloat(std::move(parameter), value);
    if (speedAnimation) SetSpeed(*speedAnimation);
}

void AnimatorHandle::PlayAsWritten(std::string state, float normalizedTransitionDuration,
                                   std::optional<std::string> layer, std::optional<bool> isInteracting,
                                   std::optional<std::string> speedOrRootMotion) {
    // Text made of digits and minus signs counts as a number: "2" gives layer 2, while "Arms" is
    // looked up by name. A layer left out is 0.
    const bool hasNumber = !layer || layer->find_first_not_of("-0123456789") == layer->npos;
    const int index = !layer ? 0 : hasNumber ? std::atoi(layer->c_str()) : GetLayer(*layer);
    // The words true and false set root motion; other text is read as a speed, so "1.5" plays at
    // 1.5. When the value is left out, both stay as they are.
    if (speedOrRootMotion == "true" || speedOrRootMotion == "false")
        SetBool("IsApplyRootMotion", speedOrRootMotion == "true");
    else if (speedOrRootMotion)
        SetSpeed(std::strtof(speedOrRootMotion->c_str(), nullptr));
    if (isInteracting) SetBool("IsInteracting", *isInteracting);
    PlayAnimation(std::move(state), normalizedTransitionDuration, index);
}

void AnimatorHandle::PlayStunAnimation(float duration, int layer, bool isInteracting, float stunTime) {
    SetFloat("StunTime", stunTime);
    PlayAnimation("Hit", duration, layer);
    SetBool("IsInteracting", isInteracting);
    if (animator() && _animator->NormalizedTime(layer) >= 1) SetFloat("StunTime", 1);
}

int AnimatorHandle::GetLayer(std::string layerName) {
    // The first lookup of a name is kept, a result of -1 included, so later calls with it do not
    // ask the animator again.
    auto [known, isNew] = layers.emplace(layerName, -1);
    if (isNew && animator()) known->second = _animator->FindLayer(layerName);
    return known->second;
}

void EmptyCallBack::OnStateEnter(Animator& animator) {
    // The handle is looked up on the first entry and kept for later ones.
    if (!animatorHandle) animatorHandle = animator.Get<AnimatorHandle>();
    if (animatorHandle) animatorHandle->SendEvent("EmptyState");
}

COMPONENT(AnimatorHandle, Component)
COMPONENT(EmptyCallBack, StateBehaviour)
