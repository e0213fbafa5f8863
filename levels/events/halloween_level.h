// What Halloween levels share beyond the common flow.
#pragma once

#include "core/level/staged_level.h"

class HalloweenLevel : public StagedLevel {
  public:
    /// The scene numbers its steps for whoever reads it; all count the same.
    void AddPoint(int step);

    // Out of the picture

    void MoveLeft(Ref<Object> item);
    void MoveRight(Ref<Object> item);

    OPERATIONS(HalloweenLevel, AddPoint, MoveLeft, MoveRight)
};
