// The everyday handle of one character: levels play animations and change looks through it.
#pragma once

#include <string>

#include "engine/animation/skeleton.h"
#include "engine/scene/description.h"

class AnimHander : public Component {
  public:
    /// Always from its start, on track 0. It fades over from the last one in `transitionDuration` seconds.
    void SetAnim(std::string animName, float transitionDuration = 0.1f, bool loop = true);
    /// The figure stands at rest then: set its animation again.
    void SetSkin(std::string skinName);
    void SetSpeed(float speed);
    void SetSpeedAnim(float speed) { SetSpeed(speed); }
    /// 0 or less gives back the order that it began with.
    void SetLayer(int layer);
    void SetActiveSlot(std::string slotName, bool state);
    void SetActiveAttachment(std::string slotName, std::string attachmentName);

    /// None where the object has no character.
    Skeleton* Anim();

    void Awake() override { Anim(); }

    void ValidateCall(std::string_view operation, const Data& arguments) const;
    OPERATIONS(AnimHander, SetAnim, SetSkin, SetSpeed, SetSpeedAnim, SetLayer, SetActiveSlot, SetActiveAttachment)

  private:
    Ref<Skeleton> anim;
    int startLayer = 0;
};
