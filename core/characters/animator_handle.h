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

    template <class Visitor>
    static void VisitOperations(Visitor& visitor, std::type_identity<AnimatorHandle>) {
        visitor("ResetAnimator", &AnimatorHandle::ResetAnimator);
        visitor("PauseAnimator", &AnimatorHandle::PauseAnimator);
        visitor("ResumeAnimator", &AnimatorHandle::ResumeAnimator);
        visitor("DeactiveCharacter", &AnimatorHandle::DeactiveCharacter);
        visitor("SetFloat", &AnimatorHandle::SetFloatAsWritten);
        visitor("SetBool", &AnimatorHandle::SetBool);
        visitor("PlayAnimation", &AnimatorHandle::PlayAsWritten);
        visitor("PlayStunAnimation", &AnimatorHandle::PlayStunAnimation);
        visitor("SendEvent", &AnimatorHandle::SendEvent);
    }

  private:
    // What a scene writes, for all overloads. A layer has a number or a name; the last value is a speed, or whether the
    // clips move the object.
    void SetFloatAsWritten(std::string parameter, float value, std::optional<float> speedAnimation);
    void PlayAsWritten(std::string state, float normalizedTransitionDuration, std::optional<std::string> layer,
                       std::optional<bool> isInteracting, std::optional<std::string> speedOrRootMotion);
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
