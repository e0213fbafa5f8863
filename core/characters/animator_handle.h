// The handle of an object that is driven by an Animator.
#pragma once

#include <string>
#include <unordered_map>

#include "engine/animation/animator.h"

class AnimatorHandle : public Component {
  public:
    Event<std::string> OnEventAnimation;  // names from the clips, and "EmptyState" when a one-shot has ended
    Event<Vector3> OnAnimatorUpdate;      // how far the clips moved the object in this frame

    /// nullptr when the object has no Animator.
    Animator* animator();

    virtual void ResetAnimator() { ResumeAnimator(); }
    virtual void PauseAnimator() { SetSpeed(0); }
    virtual void ResumeAnimator() { SetSpeed(1); }
    virtual void DeactiveCharacter() { object->Hide(); }

    void SetFloat(std::string parameter, float value);
    void SetFloat(std::string parameter, float value, float speedAnimation);
    void SetBool(std::string parameter, bool status);
    bool GetBool(std::string parameter);

    // The transition's duration is a fraction of the running clip's length.

    void PlayAnimation(std::string state, float normalizedTransitionDuration, int layer = 0);
    void PlayAnimation(std::string state, float normalizedTransitionDuration, int layer, bool isInteracting);
    void PlayAnimation(std::string state, float normalizedTransitionDuration, int layer, bool isInteracting,
                       float speedAnimation);
    void PlayAnimation(std::string state, float normalizedTransitionDuration, std::string layerName, bool isInteracting,
                       bool isApplyRootMotion);
    void PlayAnimation(std::string state, float normalizedTransitionDuration, int layer, bool isInteracting,
                       bool isApplyRootMotion);
    void PlayStunAnimation(float duration, int layer, bool isInteracting, float stunTime);
    /// -1 when the animator does not know it.
    int GetLayer(std::string layerName);

    void SendEvent(std::string eventName) { OnEventAnimation(eventName); }
    /// The descendant object of this name.
    Object* GetBone(std::string bone) { return object->FindBelow(bone); }

    void Awake() override;

    OPERATIONS(AnimatorHandle, ResetAnimator, PauseAnimator, ResumeAnimator, DeactiveCharacter, SetBool, SendEvent)

  private:
    void SetSpeed(float speed);

    Ref<Animator> _animator;
    std::unordered_map<std::string, int> layers;
};

/// A state behaviour that notifies the handle when its one-shot has ended.
class EmptyCallBack : public StateBehaviour {
  public:
    void OnStateEnter(Animator& animator) override;

  private:
    Ref<AnimatorHandle> animatorHandle;
};
