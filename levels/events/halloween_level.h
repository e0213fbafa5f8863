// What Halloween levels share beyond the common flow.
#pragma once

#include "core/level/staged_level.h"

class HalloweenLevel : public StagedLevel {
  public:
    // Out of the picture

    void MoveLeft(Ref<Object> item);
    void MoveRight(Ref<Object> item);

    OPERATIONS(HalloweenLevel, MoveLeft, MoveRight)
};
