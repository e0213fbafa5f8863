/*
 * Carries out what the processors do to characters, state machines and clips. The property structs
 * write one value to a Skeleton, for the processors that change a single property. The others act
 * on their target directly and do nothing to it when the reference is not set.
 */
#include "core/processors/animation_processors.h"

#include "engine/base/random.h"
#include "engine/scene/scene.h"

namespace Processable {

// Gives nothing for an empty list, which also keeps RandomInt from being asked for a number
// between 0 and -1.
static std::optional<std::string> AnyOf(const std::vector<std::string>& names) {
    if (names.empty()) return {};
    return names[size_t(RandomInt(0, int(names.size()) - 1))];
}

// Characters

void AnimationOf::Set(Skeleton& figure, const std::string& name) {
    if (name.empty())
        figure.Body().ClearTrack(0);
    else
        figure.Body().Play(name, figure.loop);
}
void LoopOf::Set(Skeleton& figure, bool loop) {
    if (auto playing = AnimationOf::Get(figure); !playing.empty()) figure.Body().Play(playing, loop);
}
void SkinOf::Set(Skeleton& figure, const std::string& skin) { figure.Body().ChangeSkin(skin); }

void ChangeSpineSkeletonRandomSkinProcessor::Do() {
    Initialize();
    ChangeFigureProcessor::Do();
}
// Works on a copy without the skin that is worn: of a, b, c with b on, a or c is drawn. When no
// other skin is listed, the result is empty.
std::optional<std::string> ChangeSpineSkeletonRandomSkinProcessor::Wanted(Skeleton& figure) const {
    auto others = skeletonSkins;
    std::erase(others, SkinOf::Get(figure));
    return AnyOf(others);
}

void SetSpineSkeletonRandomAnimation::Do() {
    auto animation = AnyOf(animations);
    if (skeletonAnimation && animation) skeletonAnimation->Body().Play(*animation, loop);
}

void ChangeSkeletonColorProcessor::Do() {
    if (!skeletonAnimation) return;
    if (duration > 0)
        ColorTo(*skeletonAnimation, fillColorValue, duration);
    else
        skeletonAnimation->SetColor(fillColorValue);
}

// State machines and clips

void PlayAnimationProcessor::Do() {
    if (animator) animator->Play(animationName);
}
void SetAnimatorBoolParameterProcessor::Set(bool to) const {
    if (animator) animator->SetBool(parameterName, to);
}

void ChangeAnimatorSpeedProcessor::SetSpeed(float speed) {
    // Stored even without an animator, because Do and LerpStopAnimator reckon from this value and
    // not from animator->speed.
    currentSpeed = speed;
    if (animator) animator->speed = speed;
}
Routine ChangeAnimatorSpeedProcessor::LerpStopAnimator() {
    // Taken once, since SetSpeed overwrites currentSpeed in the loop: from 2 the speed is 1.5
    // after 0.25 s and 1 after 0.5 s.
    float before = currentSpeed;
    for (float passed = 0; passed < 1; passed += gameTime.delta) {
        SetSpeed(before * (1 - passed));
        co_await NextFrame();
    }
    // The loop ends at the first frame with a full second passed and sets no speed for it, so the
    // 0 is set here.
    SetSpeed(0);
}

void PlayLegacyAnimationProcessor::Do() {
    if (animation) animation->Play(animationName);
}

}  // namespace Processable

COMPONENT(Processable::ChangeSpineAnimationProcessor, Processable::Processor)
COMPONENT(Processable::ChangeSpineAnimationLoopProcessor, Processable::Processor)
COMPONENT(Processable::ChangeSpineAnimationSkinProcessor, Processable::Processor)
COMPONENT(Processable::ChangeSpineSkeletonRandomSkinProcessor, Processable::Processor)
COMPONENT(Processable::SetSpineSkeletonRandomAnimation, Processable::Processor)
COMPONENT(Processable::ChangeSkeletonAnimationTimescale, Processable::Processor)
COMPONENT(Processable::ChangeSkeletonColorProcessor, Processable::Processor)
COMPONENT(Processable::SwitchSkeletonUtilityOverrideProcessor, Processable::Processor)
COMPONENT(Processable::PlayAnimationProcessor, Processable::Processor)
COMPONENT(Processable::SetAnimatorBoolParameterProcessor, Processable::Processor)
COMPONENT(Processable::ChangeAnimatorSpeedProcessor, Processable::Processor)
COMPONENT(Processable::PlayLegacyAnimationProcessor, Processable::Processor)
