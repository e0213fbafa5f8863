// Hints for steps that no drag, drop, tap or swipe item stands for. A StagedLevel finds them anywhere below itself,
// also on hidden objects, and offers them with its items' hints.
//
//     - {object: Charger, components: [StepHint: hint_4]}    # and when the step is done: Charger.PassHint
//
// A class with a step of its own derives from HintSource too, and lists `hint` in its FIELDS.
#pragma once

#include "core/views/hint.h"

class HintSource {
  public:
    Hint hint;

    virtual ~HintSource() = default;
    /// nullptr when no hint is authored.
    Hint* GetHint() { return hint.OrNone(); }
    void PassHint() { hint.SetIsPassed(true); }
};

class StepHint : public Component, public HintSource {
  public:
    FIELDS(StepHint, hint)
    OPERATIONS(StepHint, PassHint)
};
