/*
 * Swaps the pictures of an open and a closed door when a swipe succeeds, and lets the collider
 * behind it answer only while it is open; waking closes it, silently.
 */
#include "core/items/swipe_wing.h"

#include "core/audio/audio_ctrl.h"
#include "engine/scene/own.h"

void SwipeWing::Awake() {
    BaseSwipeableObject::Awake();
    ActionDoor(false);
}
void SwipeWing::ActionDoor(bool open) {
    SetShown(swipeRightOpen, open);
    SetShown(swipeRightClose, !open);
    if (!isSetBox) SetTouchable(!open);
    if (boxMic) boxMic->SetEnabled(open);
}
void SwipeWing::SuccessSwipe() {
    BaseSwipeableObject::SuccessSwipe();
    AudioCtrl::Instance().PlayOneShot(audioClip);
    hint.SetIsPassed(true);
    ActionDoor(true);
}

COMPONENT(SwipeWing, BaseSwipeableObject)
