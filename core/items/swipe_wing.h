// A door that a swipe opens.
#pragma once

#include "core/touch/interactable.h"
#include "engine/platform/sound.h"

class SwipeWing : public BaseSwipeableObject {
  public:
    Ref<Object> swipeRightOpen, swipeRightClose;
    Sound::Clip audioClip;
    Ref<Collider> boxMic;   // what lies behind it
    bool isSetBox = false;  // it can be swiped when it is open, too

    void Awake() override;
    void SuccessSwipe() override;
    virtual void ActionDoor(bool open);

    FIELDS(SwipeWing, swipeRightOpen, swipeRightClose, audioClip, boxMic, isSetBox)
    OPERATIONS(SwipeWing, ActionDoor)
};
