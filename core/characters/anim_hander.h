// The simple handle of a character: levels play animations and change skins through it.
#pragma once

#include <string>

#include "engine/animation/skeleton.h"
#include "engine/scene/description.h"

class AnimHander : public Component {
  public:
    /// Restarts the animation on track 0, with a crossfade of `transitionDuration` seconds.
    void SetAnim(std::string animName, float transitionDuration = 0.1f, bool loop = true);
    /// Resets the figure to its setup pose: set its animation again.
    void SetSkin(std::string skinName);
    /// The same while its animation goes on.
    void ChangeSkin(std::string skinName);
    void SetSpeed(float speed);
    void SetSpeedAnim(float speed) { SetSpeed(speed); }
    /// Sets the sorting order; 0 or less restores the original one.
    void SetLayer(int layer);
    void SetActiveSlot(std::string slotName, bool state);
    void SetActiveAttachment(std::string slotName, std::string attachmentName);

    /// nullptr when the object has no Skeleton.
    Skeleton* Anim();

    void Awake() override { Anim(); }

    void ValidateCall(std::string_view operation, const Data& arguments) const;
    OPERATIONS(AnimHander, SetAnim, SetSkin, ChangeSkin, SetSpeed, SetSpeedAnim, SetLayer, SetActiveSlot,
               SetActiveAttachment)

  private:
    Ref<Skeleton> anim;
    int startLayer = 0;
};
