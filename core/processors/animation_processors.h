// Processors that play characters, state machines and clips.
#pragma once

#include "core/processors/change_processor.h"
#include "engine/animation/animator.h"
#include "engine/animation/figure_names.h"
#include "engine/animation/skeleton.h"

namespace Processable {

// The properties of a character that they change

struct AnimationOf {
    using Target = Skeleton;
    using Value = std::string;
    static Value Get(Target& figure) { return std::string(figure.Body().Playing()); }
    /// Uses the character's own loop setting. An empty name stops the animation.
    static void Set(Target& figure, const Value& name);
};
struct LoopOf {
    using Target = Skeleton;
    using Value = bool;
    static Value Get(Target& figure) { return figure.loop; }
    /// Restarts the current animation.
    static void Set(Target& figure, Value loop);
};
struct SkinOf {
    using Target = Skeleton;
    using Value = std::string;
    static Value Get(Target& figure) { return figure.Body().GetSkin().name; }
    static void Set(Target& figure, const Value& skin);
};
// Written straight to the body without a call to Play, so the current animation goes on from where
// it is.
struct TimeScaleOf {
    using Target = Skeleton;
    using Value = float;
    static Value Get(Target& figure) { return figure.Body().timeScale; }
    static void Set(Target& figure, Value scale) { figure.Body().timeScale = scale; }
};
// The mode is read from the field but set through SetMode, so the follower takes part in the
// switch.
struct BoneModeOf {
    using Target = BoneFollower;
    using Value = BoneFollower::Mode;
    static Value Get(const Target& follower) { return follower.mode; }
    static void Set(Target& follower, Value mode) { follower.SetMode(mode); }
};

// Base of the processors that change one property of a character. It supplies the target; a
// subclass adds the value through Wanted, and Property says how that value is read and written.
// The Target of Property has to be Skeleton, as Changed returns one.
template <class Property>
class ChangeFigureProcessor : public ChangeProcessor<Property> {
  public:
    Ref<Skeleton> skeletonAnimation;

  protected:
    Skeleton* Changed() const override { return skeletonAnimation.Get(); }
};

// An empty targetAnimationName is a wanted value too and not an empty optional: AnimationOf::Set
// answers it by clearing track 0.
class ChangeSpineAnimationProcessor : public ChangeFigureProcessor<AnimationOf> {
  public:
    std::string targetAnimationName;
    void Validate(const Data& fields) const {
        FigureNames(skeletonAnimation.Get(), fields).CheckAnimation(targetAnimationName);
    }
    FIELDS(ChangeSpineAnimationProcessor, skeletonAnimation, targetAnimationName)

  protected:
    std::optional<std::string> Wanted(Skeleton&) const override { return targetAnimationName; }
};

class ChangeSpineAnimationLoopProcessor : public ChangeFigureProcessor<LoopOf> {
  public:
    bool loopValue = false;
    FIELDS(ChangeSpineAnimationLoopProcessor, skeletonAnimation, loopValue)

  protected:
    // An optional that holds false is not empty, so switching the loop off is a wish like any
    // other.
    std::optional<bool> Wanted(Skeleton&) const override { return loopValue; }
};

class ChangeSpineAnimationSkinProcessor : public ChangeFigureProcessor<SkinOf> {
  public:
    std::string targetSkin;
    void Validate(const Data& fields) const { FigureNames(skeletonAnimation.Get(), fields).CheckSkin(targetSkin); }
    FIELDS(ChangeSpineAnimationSkinProcessor, skeletonAnimation, targetSkin)

  protected:
    std::optional<std::string> Wanted(Skeleton&) const override { return targetSkin; }
};

/// Never the skin that is worn already.
class ChangeSpineSkeletonRandomSkinProcessor : public ChangeFigureProcessor<SkinOf> {
  public:
    // Needs a name besides the worn one, or no skin is drawn. The worn skin is left out however
    // often it is listed, while another that is listed twice has two chances in the draw.
    std::vector<std::string> skeletonSkins;

    void Do() override;

    void Validate(const Data& fields) const {
        for (auto& name : skeletonSkins) FigureNames(skeletonAnimation.Get(), fields).CheckSkin(name);
    }
    FIELDS(ChangeSpineSkeletonRandomSkinProcessor, skeletonAnimation, skeletonSkins)

  protected:
    std::optional<std::string> Wanted(Skeleton& figure) const override;
};

// The animation that is playing is not left out of the draw, so the same one may start again,
// unlike with the random skins above.
class SetSpineSkeletonRandomAnimation : public DoOnlyProcessor {
  public:
    Ref<Skeleton> skeletonAnimation;
    std::vector<std::string> animations;
    // Used in place of the character's own loop setting, which AnimationOf::Set follows.
    bool loop = false;

    void Do() override;

    void Validate(const Data& fields) const {
        for (auto& name : animations) FigureNames(skeletonAnimation.Get(), fields).CheckAnimation(name);
    }
    FIELDS(SetSpineSkeletonRandomAnimation, skeletonAnimation, animations, loop)
};

class ChangeSkeletonAnimationTimescale : public ChangeFigureProcessor<TimeScaleOf> {
  public:
    float timeScale = 1;
    FIELDS(ChangeSkeletonAnimationTimescale, skeletonAnimation, timeScale)

  protected:
    std::optional<float> Wanted(Skeleton&) const override { return timeScale; }
};

class ChangeSkeletonColorProcessor : public DoOnlyProcessor {
  public:
    Ref<Skeleton> skeletonAnimation;
    Color fillColorValue;
    // With 0 or less the color is set at once, without a fade.
    float duration = 0.5f;

    void Do() override;

    FIELDS(ChangeSkeletonColorProcessor, skeletonAnimation, fillColorValue, duration)
};

/// Whether a thing follows a bone, or the bone the thing.
class SwitchSkeletonUtilityOverrideProcessor : public ChangeProcessor<BoneModeOf> {
  public:
    Ref<BoneFollower> skeletonUtility;
    BoneFollower::Mode mode = BoneFollower::Mode::Follow;
    FIELDS(SwitchSkeletonUtilityOverrideProcessor, skeletonUtility, mode)

  protected:
    // Written out here because the target is a BoneFollower, and ChangeFigureProcessor hands out a
    // Skeleton.
    BoneFollower* Changed() const override { return skeletonUtility.Get(); }
    std::optional<BoneFollower::Mode> Wanted(BoneFollower&) const override { return mode; }
};

// State machines and clips

class PlayAnimationProcessor : public DoOnlyProcessor {
  public:
    Ref<Animator> animator;
    std::string animationName;

    void Do() override;

    void Validate(const Data& fields) const {
        // Without an animator there are no states to check the name against.
        if (animator) animator->ValidateState(animationName, fields);
    }
    FIELDS(PlayAnimationProcessor, animator, animationName)
};

/// Undone by the opposite value.
class SetAnimatorBoolParameterProcessor : public Processor {
  public:
    Ref<Animator> animator;
    std::string parameterName;
    bool value = true;

    // Nothing is remembered, as Undo works from value alone: when the parameter was already true
    // before Do set it to true, Undo still leaves it false.
    void Initialize() override {}
    void Do() override { Set(value); }
    void Undo() override { Set(!value); }

    FIELDS(SetAnimatorBoolParameterProcessor, animator, parameterName, value)

  private:
    void Set(bool to) const;
};

/// Changes the speed by a fixed amount each time.
class ChangeAnimatorSpeedProcessor : public DoOnlyProcessor {
  public:
    Ref<Animator> animator;
    // With 1 and 0.5 the speed is 1 from Awake on and 2.5 after the third Do; a negative step
    // slows it down.
    float startValue = 1, eachTimeValue = 0;

    // Replaces whatever speed the animator had of its own.
    void Awake() override { SetSpeed(startValue); }
    void Do() override { SetSpeed(currentSpeed + eachTimeValue); }
    /// Slows it to a stop within a second.
    Routine LerpStopAnimator();

    // currentSpeed is left out: it belongs to the run, and Awake sets it from startValue.
    FIELDS(ChangeAnimatorSpeedProcessor, animator, startValue, eachTimeValue)
    OPERATIONS(ChangeAnimatorSpeedProcessor, LerpStopAnimator)

  private:
    void SetSpeed(float speed);

    float currentSpeed = 1;
};

/// Without a name, the first clip.
class PlayLegacyAnimationProcessor : public DoOnlyProcessor {
  public:
    Ref<ClipPlayer> animation;
    // Passed on as it is, so the choice of the first clip for an empty name lies with ClipPlayer.
    std::string animationName;

    void Do() override;

    FIELDS(PlayLegacyAnimationProcessor, animation, animationName)
};

}  // namespace Processable
