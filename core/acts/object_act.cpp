/*
 * Shared steps of the acts that change one object: bring it back, take it from a finger, lock it
 * against fingers and wait for its tween. Await waits by time and then completes the tween, whose
 * callback settles the items on their new places.
 */
#include "core/acts/object_act.h"

#include "core/level/level.h"
#include "core/touch/interactable.h"

namespace Acting {

void Show(Object& thing) {
    if (auto vanishing = thing.Get<Vanishing>()) vanishing->isCalledBack = true;
    thing.Show();
}

void ObjectAct::Reveal() const {
    if (auto item = what->Get<BaseDraggableObject>()) item->Reappear();
    Show(*what);
}

void ObjectAct::RevealIfNew() const {
    auto item = what->Get<BaseDraggableObject>();
    // A used-up item counts as new even while active, since Reveal also lets it reappear.
    const bool isDropped = item && item->GetState() == BaseDraggableObject::State::UsedUp;
    if (isDropped || !what->WasActive()) Reveal();
}

void ObjectAct::TakeFromFinger() const {
    auto item = what->Get<BaseDraggableObject>();
    auto level = what->GetAbove<Level>();
    if (item && item->IsBeingDragged() && level) level->ResetInteractHandler();
}

InputLock ObjectAct::KeepFromFingers() const {
    InputLock lock;
    for (auto item : what->GetAllBelow<BaseDraggableObject>()) lock.Add(*item);
    return lock;
}

Task ObjectAct::Await(Tween tween, float seconds, IsCancelled isCancelled, std::function<void()> atEnd,
                      InputLock /*until it ends*/) {
    tween.OnDone(this, [this, atEnd] {
        if (atEnd) atEnd();
        // Items in a finger keep their old origin.
        for (auto item : what->GetAllBelow<BaseDraggableObject>())
            if (!item->IsBeingDragged()) item->TakeOrigin();
    });
    co_await Pass(*this, seconds, isCancelled);
    tween.Complete();
}

}  // namespace Acting
