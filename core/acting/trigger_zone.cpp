/*
 * Filters collider events down to the visitor, then runs the step list for entering or leaving, or
 * the calls for staying.
 */
#include "core/acting/trigger_zone.h"

void TriggerZone::OnTriggerEnter(Collider& other) {
    if (IsVisitor(other)) Item::ActionForStepManager::DoAll(*this, EnterActions);
}
void TriggerZone::OnTriggerStay(Collider& other) {
    if (IsVisitor(other)) onStay();
}
void TriggerZone::OnTriggerExit(Collider& other) {
    if (IsVisitor(other)) Item::ActionForStepManager::DoAll(*this, ExitActions);
}

COMPONENT(TriggerZone, Component)
