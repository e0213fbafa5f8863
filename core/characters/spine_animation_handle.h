// A character's handle for several tracks: it remembers what each plays, so that asking for the same loop again
// does not restart it.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"

class SpineAnimationHandle : public Component {
  public:
    static constexpr float fillSeconds = 0.35f;

    /// nullptr when the object has no Skeleton.
    Skeleton* skeletonAnimation();

    virtual void ResetAnimator();
    virtual void Deactive() { object->Hide(); }
    virtual void Active() { object->Show(); }

    /// An unknown name clears the track. So does the end of a one-shot, unless it is the last state.
    void PlayAnimation(std::string name, float mixDuration = 0.1f, int track = 0, bool isLoop = true,
                       bool isLastState = false);
    void PlayAnimation(const Animation* animation, float mixDuration = 0.1f, int track = 0, bool isLoop = true,
                       bool isLastState = false);
    /// After what the track plays or has queued; see Puppet::Queue for the delay.
    void AddAnimation(std::string name, int track, bool loop, float delay);
    void AddEmptyAnimation(int track, float mixDuration, float delay);
    void ClearTrack(int track);
    const Animation* GetAnimation(std::string_view name);

    void AddEventListener(Trackable* subscriber, std::function<void(std::string)> listener);
    void RemoveEventListener(const Trackable* subscriber);
    void SetTimeScale(float value);

    void SetSortingLayer(std::string name);
    void SetSortingValueLayer(int value);
    /// How far the figure has turned black, from 0 to 1.
    float GetValueColor();
    void SetValueColor(float endValue);

    void SetSkin(std::string skinName);
    /// Combines the skins; later ones override earlier ones.
    void SetSkins(std::vector<std::string> skinNames);

    void ValidateCall(std::string_view operation, const Data& arguments) const;
    template <class Visitor>
    static void VisitOperations(Visitor& visitor, std::type_identity<SpineAnimationHandle>) {
        using ByName = void (SpineAnimationHandle::*)(std::string, float, int, bool, bool);
        visitor("PlayAnimation", static_cast<ByName>(&SpineAnimationHandle::PlayAnimation));
        visitor("ResetAnimator", &SpineAnimationHandle::ResetAnimator);
        visitor("Deactive", &SpineAnimationHandle::Deactive);
        visitor("Active", &SpineAnimationHandle::Active);
        visitor("AddAnimation", &SpineAnimationHandle::AddAnimation);
        visitor("AddEmptyAnimation", &SpineAnimationHandle::AddEmptyAnimation);
        visitor("ClearTrack", &SpineAnimationHandle::ClearTrack);
        visitor("SetTimeScale", &SpineAnimationHandle::SetTimeScale);
        visitor("SetSortingLayer", &SpineAnimationHandle::SetSortingLayer);
        visitor("SetSortingValueLayer", &SpineAnimationHandle::SetSortingValueLayer);
        visitor("SetValueColor", &SpineAnimationHandle::SetValueColor);
        visitor("SetSkin", &SpineAnimationHandle::SetSkin);
        visitor("SetSkins", &SpineAnimationHandle::SetSkins);
    }

  private:
    Ref<Skeleton> _skeletonAnimation;
    std::map<int, std::string> layerAnimator;
    Tween x;
};
