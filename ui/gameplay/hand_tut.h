// The hand that shows what to touch: in the level or on the screen around it. It steps aside for whoever touches
// anything, and comes back when they seem to be at a loss.
#pragma once

#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/widgets/image.h"
#include "engine/widgets/widget.h"

class HandTut : public Component {
  public:
    Ref<Animator> animator;  // with the states Idle and Tap
    Ref<CanvasGroup> group;
    Ref<Image> carried;  // the thing that it shows to be dragged, so that no moment of its way reads as another move
    bool isActiveHandTut = false;

    /// Again and again from one place to the other, or so far beyond it.
    void ActiveHandMove(const Object& posStart, const Object& posEnd, Vector2 beyond = {});
    void ActiveHandTap(const Object& place);
    void Deactive();
    void OnDisable() override { Deactive(); }
    void Update() override;

    FIELDS(HandTut, animator, group, carried)
    REQUIRED(HandTut, animator, group, carried)

  private:
    void ShowAt(Vector2 place, const char* state);
    void Carry(const Object& thing);

    Tween moveTween;
    float secondsAside = 0;
    bool isOldTouch = false;  // it has brought the hand, and is not in its way
};
