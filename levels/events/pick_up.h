// Things that a running body takes by touching them.
#pragma once

#include "core/acting/action_for_step.h"
#include "core/touch/hint_source.h"

/// Beside a trigger collider. It counts one step for its level, hides itself, and runs PickActions, which may show it
/// again to let it travel on.
class PickUp : public Component, public HintSource {
  public:
    Item::StepList PickActions;

    /// Asked at every step of an overlap: one that began under a popup is taken after it.
    void OnTriggerStay(Collider& other) override;

    FIELDS(PickUp, hint, hintIf, PickActions)

  protected:
    virtual bool IsTakenBy(const Object& toucher) const = 0;
    /// Called before it counts.
    virtual void OnTaken() {}
};
