/*
 * Turns a touch into one counted step: the first toucher that passes both tests closes the
 * trigger, and the thing then hides, scores and runs its actions.
 */
#include "levels/events/pick_up.h"

#include "core/level/own_level.h"
#include "core/touch/interact_handler.h"

void PickUp::OnTriggerStay(Collider& other) {
    if (!IsTakenBy(*other.object) || !OwnLevel::IsPlaying(*object)) return;
    // Closed before anything else, since an overlap asks again at every step and would count
    // again.
    if (auto trigger = Get<Collider>()) trigger->Off();
    if (auto dispatcher = OwnLevel::Dispatcher(*object)) dispatcher->NoteUse(object->Position());
    PassHint();
    OnTaken();
    // Must come before PickActions, or one that shows the thing again would be undone.
    object->Hide();
    OwnLevel::AddPoint(*object);
    Item::ActionForStepManager::DoAll(*this, PickActions);
}

COMPONENT(PickUp, Component)
