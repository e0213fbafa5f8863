// A level in which something gets in the way now and then, whatever step is next.
#pragma once

#include "core/level/staged_level.h"
#include "core/touch/hint_source.h"

class TroubledLevel : public StagedLevel {
  public:
    std::vector<Ref<StepHint>> troubles;  // while one is in sight, its hint comes first

    Hint* GetHint() override;

    FIELDS(TroubledLevel, troubles)
};
