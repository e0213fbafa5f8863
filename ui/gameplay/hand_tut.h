// The hand that shows what to touch: in the level or on the screen around it.
#pragma once

#include "engine/animation/animator.h"
#include "engine/animation/tween.h"

class HandTut : public Component {
  public:
    Ref<Animator> animator;  // with the states Idle and Tap
    bool isActiveHandTut = false;

    /// Again and again from one place to the other.
    void ActiveHandMove(const Object& posStart, const Object& posEnd);
    void ActiveHandTap(const Object& place);
    void Deactive();
    void OnDisable() override { Deactive(); }

    FIELDS(HandTut, animator)
    REQUIRED(HandTut, animator)

  private:
    void ShowAt(const Object& place, const char* state);

    Tween moveTween;
};
