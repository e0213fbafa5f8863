#include "core/touch/interact_handler.h"

#include "core/characters/delay_action.h"
#include "core/davir_game_ctrl.h"
#include "core/touch/reactions.h"
#include "engine/graphics/camera.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"

// Dispatcher

void InteractHandler::Awake() {
    Register<NoneInteractHandler>(InteractionType::None);
    Register<TapInteractHandler>(InteractionType::Tap);
    Register<DragInteractHandler>(InteractionType::Drag);
    Register<SwipeInteractHandler>(InteractionType::Swipe);
    ResetToNoneInteractHandler();
}

void InteractHandler::OnDisable() { StopTouch(); }

void InteractHandler::Update() {
    const Touch* first = nullptr;
    for (auto& touch : input.Touches())
        if (touch.id == 0) first = &touch;
    RememberPress(first);
    if (GetActive()) HandleTouch(first);
}

/// A press that cannot be answered yet. It waits a moment for its thing, although the finger has gone.
void InteractHandler::RememberPress(const Touch* first) {
    constexpr double patience = 1;  // seconds
    if (carriedSince) return;
    if (awaitedObject && first && first->phase == Touch::Ended) missed = {first->position, gameTime.now};
    const bool isWaiting = missed && gameTime.now - missed->when <= patience;
    const bool isHeld = first && first->phase != Touch::Ended && first->phase != Touch::Canceled;
    if (!isWaiting) missed.reset();
    if ((!isHeld && !isWaiting) || (first && first->phase == Touch::Began)) ForgetPress();
    if (!first || first->phase != Touch::Began || (GetActive() && !releasedAt)) return;
    pressedAt = first->position;
    awaitedObject = PickToTouch(GetScreenToWorldPosition(pressedAt));
}

void InteractHandler::ForgetPress() {
    awaitedObject = nullptr;
    missed.reset();
}

bool InteractHandler::CanTake(const BaseInteractableObject& awaited) const {
    auto collider = awaited.Get<Collider>();
    if (awaited.locks.Hold() || !collider || !collider->IsOn() || !IsInteractable(*awaited.object)) return false;
    const Vector2 finger = GetScreenToWorldPosition(pressedAt);
    return !collider->Contains(finger) || Pick(finger) == &awaited;  // nothing has covered it meanwhile
}

void InteractHandler::TakeAwaited(const Touch* first) {
    auto& awaited = *std::exchange(awaitedObject, nullptr);
    if (Acting::RefuseIfLocked(*awaited.object)) return missed.reset();
    const bool isTap = missed && IsTap(missed->at, pressedAt);
    const bool hasMoved = !awaited.Get<Collider>()->Contains(GetScreenToWorldPosition(pressedAt));
    if (missed && !isTap && hasMoved) pressedAt = Camera::OnScreen(awaited.object->Position());
    isMouseDown = true;
    DavirGameCtrl::isMoveTouch = missed ? !isTap : first->position != pressedAt;
    Engage(awaited, pressedAt);
    currentInteractHandler->HandleMovedPhase(pressedAt);
    if (missed && !isTap) carriedSince = gameTime.now;
    if (!isTap) return;
    missed.reset();
    End(pressedAt);
}

/// Plays a drag that had to wait: the thing goes where the finger went, and is let go there.
void InteractHandler::Carry(const Touch* next) {
    constexpr double onTheWay = 0.2, atItsEnd = 0.1;  // seconds; the thing follows a little later
    const bool isHurried = next && next->phase == Touch::Began;
    const double passed = isHurried ? onTheWay + atItsEnd : gameTime.now - *carriedSince;
    currentInteractHandler->HandleMovedPhase(Mix(pressedAt, missed->at, float(std::min(1., passed / onTheWay))));
    if (passed < onTheWay + atItsEnd) return;
    carriedSince.reset();
    End(std::exchange(missed, {})->at);
    RememberPress(next);
}

void InteractHandler::HandleTouch(const Touch* first) {
    if (releasedAt) End(*releasedAt);
    if (carriedSince) Carry(first);
    if (carriedSince || !GetActive()) return;  // what was dropped may hold the scene
    if (awaitedObject && !releasedAt && (first || missed) && CanTake(*awaitedObject)) return TakeAwaited(first);
    if (!first) return;
    if (first->phase == Touch::Began && !releasedAt) {
        isMouseDown = true;
        currentInteractHandler->HandleBeganPhase(first->position);
    }
    if (first->phase == Touch::Moved) DavirGameCtrl::isMoveTouch = true;
    if (isMouseDown && (first->phase == Touch::Ended || first->phase == Touch::Canceled)) End(first->position);
    if (isMouseDown) currentInteractHandler->HandleMovedPhase(first->position);
}

bool InteractHandler::IsTap(Vector2 position, Vector2 pressed) const {
    constexpr float furthest = 0.3f;  // in units
    return Distance(GetScreenToWorldPosition(position), GetScreenToWorldPosition(pressed)) <= furthest;
}

/// Also called in every frame while a thing waits for its target.
void InteractHandler::End(Vector2 position) {
    isMouseDown = false;
    currentInteractHandler->HandleEndedPhase(position);
    const bool isWaiting = interactionType != InteractionType::None;
    releasedAt = isWaiting ? std::optional(position) : std::nullopt;
    if (!isWaiting) DavirGameCtrl::isMoveTouch = false;
}

void InteractHandler::StopTouch() {
    RestoreCurrentInteract();  // nothing is left hanging in the air
    Refresh();
    ResetToNoneInteractHandler();
    ForgetPress();
    carriedSince.reset();
    releasedAt.reset();
    isMouseDown = DavirGameCtrl::isMoveTouch = false;
    OnForceRestore();
}

void InteractHandler::Activate() { isActivated = true; }
void InteractHandler::Deactivate() {
    if (std::exchange(isActivated, false)) StopTouch();
}
void InteractHandler::Hold(InputLock& lock) {
    const bool isInterrupted = isMouseDown && interactionType != InteractionType::None;
    const auto awaited = isInterrupted ? touchedObject : awaitedObject;
    const auto left = missed;
    if (GetActive()) StopTouch();
    awaitedObject = awaited;
    missed = left;
    locks.Add(lock);
}

void InteractHandler::Refresh() {
    for (auto& [kind, handler] : interactHandlers) handler->Refresh();
}
void InteractHandler::RestoreCurrentInteract() {
    if (currentInteractHandler) currentInteractHandler->Restore();
}
void InteractHandler::ResetToNoneInteractHandler() {
    lift = 0;
    interactionType = InteractionType::None;
    currentInteractHandler = interactHandlers[InteractionType::None].get();
}

Vector2 InteractHandler::GetScreenToWorldPosition(Vector2 screen) const { return Camera::InWorld(screen); }

BaseInteractableObject* InteractHandler::PickToTouch(Vector2 world) const {
    auto touched = Pick(world);
    if (!touched || touched->TypeOfInteraction != InteractionType::Drop) return touched;
    auto target = dynamic_cast<BaseDroppableObject*>(touched);
    auto below = target && target->takesFor ? target->takesFor->Get<Collider>() : nullptr;
    return below && below->IsOn() ? target->takesFor.Get() : nullptr;
}

void InteractHandler::Engage(BaseInteractableObject& touched, Vector2 position) {
    auto handler = interactHandlers.find(touched.TypeOfInteraction);
    if (handler == interactHandlers.end() || touched.TypeOfInteraction == InteractionType::None) return;
    pressedAt = position;
    if (touched.locks.Hold()) {
        awaitedObject = &touched;
        return;
    }
    touchedObject = &touched;
    interactionType = touched.TypeOfInteraction;
    currentInteractHandler = handler->second.get();
    currentInteractHandler->SetInteractObject(touched);
    currentInteractHandler->HandleBeganPhase(position);
}

void InteractHandler::NoteUse(const BaseInteractableObject& item, Vector2 place) {
    lastUsed = &item;
    lastUsePlace = place;
}
void InteractHandler::NoteUse(Vector2 place) {
    lastUsed = nullptr;
    lastUsePlace = place;
}

void InteractHandler::SparkleAtLastUse() {
    if (!lastUsePlace) return;
    // A dropped thing that is still to be seen may have travelled on.
    auto carried = dynamic_cast<BaseDraggableObject*>(lastUsed.Get());
    const bool isSeen = carried && carried->Display().IsActive();
    DelayAction::SparkleAt(isSeen ? carried->Display().Position() : *lastUsePlace, *object, {0.8f, 0.8f});
}

// Handlers

void BaseInteractHandler::Cancel() { interactHandler.ResetToNoneInteractHandler(); }

void NoneInteractHandler::HandleBeganPhase(Vector2 position) {
    const Vector2 place = interactHandler.GetScreenToWorldPosition(position);
    auto touched = interactHandler.PickToTouch(place);
    if (!touched) return Acting::AnswerTap(*interactHandler.object, place);
    // What is held waits, and is asked then: it may be unlocked by that time.
    if (touched->locks.Hold() || !Acting::RefuseIfLocked(*touched->object)) interactHandler.Engage(*touched, position);
}

void TapInteractHandler::SetInteractObject(BaseInteractableObject& touched) {
    tappedObject = dynamic_cast<BaseTappableObject*>(&touched);
}
void TapInteractHandler::HandleBeganPhase(Vector2 position) {
    auto tapped = std::exchange(tappedObject, nullptr);
    Cancel();
    if (!tapped) return;
    interactHandler.NoteUse(*tapped, interactHandler.GetScreenToWorldPosition(position));
    tapped->wasUsed = true;
    tapped->TapOn();
    Acting::AnswerUse(*tapped->object);
}

void DragInteractHandler::SetInteractObject(BaseInteractableObject& touched) {
    draggedObject = dynamic_cast<BaseDraggableObject*>(&touched);
}
void DragInteractHandler::HandleBeganPhase(Vector2 position) {
    pressedAt = position;
    waitsOver = nullptr;
    ridden = {};
    if (!draggedObject) return;
    interactHandler.SetLift(draggedObject->Lift());
    draggedObject->BeginDrag();
}
void DragInteractHandler::HandleMovedPhase(Vector2 position) {
    if (draggedObject && draggedObject->IsBeingDragged())
        draggedObject->SetPosition(interactHandler.GetScreenToWorldPosition(position));
}

std::vector<Vector2> DragInteractHandler::DropPlaces(Vector2 finger) const {
    const Vector2 lift{0, interactHandler.Lift()};
    const int steps = lift.y != 0 ? 4 : 0;
    std::vector<Vector2> places{finger};
    for (int i = 1; i <= steps; ++i) places.push_back(finger + lift * (float(i) / float(steps)));
    return places;
}

BaseDroppableObject* DragInteractHandler::FindTarget(const std::vector<Vector2>& places) const {
    if (!draggedObject->IsBeingDragged() || !DavirGameCtrl::isMoveTouch) return nullptr;
    for (auto& place : places) {
        auto target = interactHandler.Pick<BaseDroppableObject>(place, draggedObject->object);
        if (target && target->object != draggedObject->object && (!target->isExact || &place == &places.back()))
            return target;
    }
    return nullptr;
}

bool DragInteractHandler::Drop(BaseDraggableObject& dragged, BaseDroppableObject& target,
                               const std::vector<Vector2>& places) {
    const Vector2 letGoAt = dragged.Display().Position();
    interactHandler.NoteUse(dragged, letGoAt);
    dragged.EndDrag();
    target.DropIn(dragged);
    using enum BaseDraggableObject::State;
    if (dragged.GetState() == Lying) return false;
    if (dragged.GetState() == Resting) {
        dragged.Display().SetPosition(letGoAt);
        return LetGo(dragged, places);
    }
    dragged.wasUsed = target.wasUsed = true;
    Acting::AnswerUse(*dragged.object);
    Acting::AnswerUse(*target.object);
    return true;
}

bool DragInteractHandler::LetGo(BaseDraggableObject& dragged, const std::vector<Vector2>& places) {
    interactHandler.NoteUse(dragged, dragged.Display().Position());  // some count when pulled far enough
    if (dragged.OnLetGo()) return true;
    dragged.ResetDrag();
    if (DropTheOther(dragged, places)) return true;
    dragged.OnCameBack();
    return false;
}

/// Takes up `other` if it would fit onto `lying`, and returns the target, which is open now.
BaseDroppableObject* DragInteractHandler::TakeUp(BaseDraggableObject& other, const BaseDraggableObject& lying) const {
    if (!IsInteractable(*other.object) || other.locks.Hold() || Acting::IsLocked(*other.object)) return nullptr;
    if (Acting::IsWrongPair(lying, other)) return nullptr;
    for (auto target : interactHandler.object->GetAllBelow<BaseDroppableObject>(false)) {
        if (target->takesFor != &lying || !target->Accepts(other)) continue;
        other.BeginDrag();  // opens its targets
        auto collider = target->Get<Collider>();
        if (collider && collider->IsOn() && !target->locks.Hold() && !Acting::IsLocked(*target->object)) return target;
        other.ResetDrag();
        other.OnCancelled();
    }
    return nullptr;
}

bool DragInteractHandler::DropTheOther(BaseDraggableObject& dragged, const std::vector<Vector2>& places) {
    for (Vector2 place : places)
        for (auto hit : physics.PickAll(place)) {
            auto other = hit->Get<BaseDraggableObject>();
            auto target = other && other != &dragged ? TakeUp(*other, dragged) : nullptr;
            if (!target) continue;
            dragged.OnCancelled();
            return Drop(*other, *target, {});
        }
    return false;
}

void DragInteractHandler::RideAlong() {
    const Vector2 moved = waitsOver->object->Position() - waitedAt;
    draggedObject->Display().SetPosition(draggedObject->Display().Position() + moved);
    ridden += moved;
}

void DragInteractHandler::HandleEndedPhase(Vector2 position) {
    if (!draggedObject) return Cancel();
    if (waitsOver) RideAlong();
    // The target is found first: the end of the drag closes the places that the thing could be dropped on.
    const Vector2 finger = interactHandler.GetScreenToWorldPosition(position) + ridden;
    const auto places = DropPlaces(finger);
    auto target = FindTarget(places);
    waitsOver = target && target->locks.Hold() ? target : nullptr;
    if (waitsOver) waitedAt = target->object->Position();
    if (waitsOver) return;  // the dispatcher asks again in the next frame

    auto dragged = std::exchange(draggedObject, nullptr);  // a drop may hold input, and must not be cancelled then
    const bool wasOnlyTapped = interactHandler.IsTap(position, pressedAt);
    const auto lieThere = wasOnlyTapped ? std::vector<Vector2>() : places;
    bool isAnswered = target && Acting::RefuseIfLocked(*target->object);
    if (!isAnswered && target && target->Accepts(*dragged)) {
        isAnswered = Drop(*dragged, *target, lieThere);
    } else {
        const bool isPulledOff = LetGo(*dragged, lieThere);
        if (target && !isAnswered && !isPulledOff) target->OnRefused(*dragged);
        isAnswered |= isPulledOff;
    }

    if (!isAnswered && !wasOnlyTapped)
        Acting::AnswerWrongDrop(*interactHandler.object, *dragged, places);
    else if (!isAnswered)
        Acting::AnswerTap(*interactHandler.object, interactHandler.GetScreenToWorldPosition(pressedAt),
                          dragged->object);
    Cancel();
}

void DragInteractHandler::Cancel() {
    draggedObject = nullptr;
    BaseInteractHandler::Cancel();
}
void DragInteractHandler::Restore() {
    if (auto dragged = std::exchange(draggedObject, nullptr)) {
        dragged->ResetDrag();
        dragged->OnCancelled();
    }
    Cancel();
}

void SwipeInteractHandler::SetInteractObject(BaseInteractableObject& touched) {
    swipeableObject = dynamic_cast<BaseSwipeableObject*>(&touched);
}
void SwipeInteractHandler::HandleBeganPhase(Vector2 position) {
    if (swipeableObject) swipeableObject->BeginSwipe(interactHandler.GetScreenToWorldPosition(position));
}
void SwipeInteractHandler::HandleEndedPhase(Vector2 position) {
    auto swiped = swipeableObject;
    if (swiped && swiped->IsBeingSwiped) {
        swiped->EndSwipe(interactHandler.GetScreenToWorldPosition(position));
        const Vector2 begunAt = swiped->beginPosition;
        interactHandler.NoteUse(*swiped, begunAt);
        if (swiped->IsCorrectSwipe()) {
            swiped->wasUsed = true;
            swiped->SuccessSwipe();
            Acting::AnswerUse(*swiped->object);
        } else {
            swiped->ResetSwipe();
            Acting::AnswerTap(*interactHandler.object, begunAt, swiped->object);
        }
    }
    Cancel();
}

COMPONENT(InteractHandler, Component)
void HoldsInput::OnEnable() {
    if (of.empty()) return void(lock = InputLock::OnScene(*object));
    lock = {};
    for (auto& thing : of)
        for (auto item : thing->GetAllBelow<BaseInteractableObject>()) lock.Add(*item);
}

COMPONENT(HoldsInput, Component)
