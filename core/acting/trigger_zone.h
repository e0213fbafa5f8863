// Reacts to something passing through the object's trigger collider.
//
//     - object: Stone
//       collider: {shape: Box, isTrigger: true}
//       components: [TriggerZone: {visitor: Rabbit, onStay: [Rabbit.SetOrder: 57], ExitActions: [Rabbit.SetOrder: 50]}]
#pragma once

#include "core/acting/action_for_step.h"
#include "engine/physics/collider.h"

class TriggerZone : public Component {
  public:
    Ref<Object> visitor;  // only colliders on or below it count
    Item::StepList EnterActions;
    Calls onStay;  // at every physics step, after the exits of that step: zones may overlap
    Item::StepList ExitActions;

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

    FIELDS(TriggerZone, visitor, EnterActions, onStay, ExitActions)

  private:
    /// A part that has the same area as another does not enter a second time.
    bool IsVisitor(const Collider& other) const { return visitor && !other.like && other.object->IsInside(*visitor); }
};
