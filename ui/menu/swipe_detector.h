// Logs swipes over a part of the menu to the debug log.
#pragma once

#include "engine/widgets/box.h"

class UIScreenMainMenuBook;

class SwipeDetector : public Component {
  public:
    Ref<Box> swipeArea;
    float minSwipeDistance = 100;  // pixels

    void Init(UIScreenMainMenuBook& screen);
    void Update() override;

    FIELDS(SwipeDetector, swipeArea, minSwipeDistance)

  private:
    Ref<UIScreenMainMenuBook> uIScreenMainMenuBook;
    Vector2 startPos;
    bool isSwiping = false;
};
