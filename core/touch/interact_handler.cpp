#include "core/touch/interact_handler.h"

#include "core/characters/delay_action.h"
#include "core/davir_game_ctrl.h"
#include "core/touch/reactions.h"
#include "engine/graphics/camera.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"

static Vector2 Lift() { return {0, DavirGameCtrl::interactUp}; }

// Dispatcher

void InteractHandler::Awake() {
    Register<NoneInteractHandler>(InteractionType::None);
    Register<TapInteractHandler>(InteractionType::Tap);
    Register<DragInteractHandler>(InteractionType::Drag);
    Register<SwipeInteractHandler>(InteractionType::Swipe);
    ResetToNoneInteractHandler();
}

void InteractHandler::OnDisable() {
    DavirGameCtrl::interactUp = 0;
    DavirGameCtrl::isMoveTouch = false;
}

void InteractHandler::Update() {
    if (GetActive()) HandleTouch();
}

void InteractHandler::HandleTouch() {
    const Touch* first = nullptr;
    for (auto& touch : input.Touches())
        if (touch.id == 0) first = &touch;
    if (!first) return;
    Vector2 position = first->position;
    if (first->phase == Touch::Began) {
        isMouseDown = true;
        currentInteractHandler->HandleBeganPhase(position);
    }
    if (first->phase == Touch::Moved) DavirGameCtrl::isMoveTouch = true;
    if (first->phase == Touch::Ended || first->phase == Touch::Canceled) {
        isMouseDown = false;
        currentInteractHandler->HandleEndedPhase(position);
        DavirGameCtrl::isMoveTouch = false;
    }
    if (isMouseDown) currentInteractHandler->HandleMovedPhase(position);
}

void InteractHandler::ChangeReasons(bool wasActive) {
    if (wasActive == GetActive()) return;
    if (wasActive) RestoreCurrentInteract();  // nothing is left hanging in the air
    Refresh();
    if (!GetActive()) return;
    isMouseDown = false;
    DavirGameCtrl::interactUp = 0;
    DavirGameCtrl::isMoveTouch = false;
    ResetToNoneInteractHandler();
}

void InteractHandler::Activate() {
    bool was = GetActive();
    isWanted = true;
    ChangeReasons(was);
}
void InteractHandler::Deactivate() {
    bool was = GetActive();
    isWanted = false;
    ChangeReasons(was);
}
void InteractHandler::Forbid(const std::string& reason) {
    bool was = GetActive();
    reasonsAgainst.insert(reason);
    ChangeReasons(was);
}
void InteractHandler::Allow(const std::string& reason) {
    bool was = GetActive();
    reasonsAgainst.erase(reason);
    ChangeReasons(was);
}

void InteractHandler::Refresh() {
    for (auto& [kind, handler] : interactHandlers) handler->Refresh();
}
void InteractHandler::RestoreCurrentInteract() {
    if (currentInteractHandler) currentInteractHandler->Restore();
}
void InteractHandler::ResetToNoneInteractHandler() {
    interactionType = InteractionType::None;
    currentInteractHandler = interactHandlers[InteractionType::None].get();
}

Vector2 InteractHandler::GetScreenToWorldPosition(Vector2 screen) const { return Camera::InWorld(screen); }

void InteractHandler::Engage(BaseInteractableObject& touched, Vector2 position) {
    auto handler = interactHandlers.find(touched.TypeOfInteraction);
    if (handler == interactHandlers.end() || touched.TypeOfInteraction == InteractionType::None) return;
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
    const Vector2 place = interactHandler.GetScreenToWorldPosition(position) + Lift();
    auto touched = interactHandler.Pick(place);
    if (!touched || touched->TypeOfInteraction == InteractionType::Drop)
        return Acting::AnswerTap(*interactHandler.object, place);
    if (Acting::RefuseIfLocked(*touched->object)) return;
    auto draggable = dynamic_cast<BaseDraggableObject*>(touched);
    if (draggable && draggable->busyUntil > gameTime.now) return;
    interactHandler.Engage(*touched, position);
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
    pressedAt = interactHandler.GetScreenToWorldPosition(position);
    if (draggedObject) draggedObject->BeginDrag();
}
void DragInteractHandler::HandleMovedPhase(Vector2 position) {
    if (draggedObject && draggedObject->IsBeingDragged)
        draggedObject->SetPosition(interactHandler.GetScreenToWorldPosition(position));
}

/// From the finger up to where the dragged thing is shown.
static std::vector<Vector2> DropPlaces(Vector2 finger) {
    const int steps = Lift().y != 0 ? 4 : 0;
    std::vector<Vector2> places{finger};
    for (int i = 1; i <= steps; ++i) places.push_back(finger + Lift() * (float(i) / float(steps)));
    return places;
}

BaseDroppableObject* DragInteractHandler::FindTarget(const BaseDraggableObject& dragged,
                                                     const std::vector<Vector2>& places) const {
    for (auto& place : places) {
        auto target = interactHandler.Pick<BaseDroppableObject>(place, dragged.object);
        if (target && target->object != dragged.object && (!target->isExact || &place == &places.back())) return target;
    }
    return nullptr;
}

bool DragInteractHandler::Drop(BaseDraggableObject& dragged, BaseDroppableObject& target) {
    interactHandler.NoteUse(dragged, dragged.Display().Position());
    dragged.outcome = BaseDraggableObject::Outcome::Open;
    dragged.EndDrag();
    target.DropIn(dragged);
    using enum BaseDraggableObject::Outcome;
    if (dragged.outcome == Returned || dragged.outcome == Left) return false;
    dragged.wasUsed = target.wasUsed = true;
    Acting::AnswerUse(*dragged.object);
    Acting::AnswerUse(*target.object);
    return true;
}

void DragInteractHandler::HandleEndedPhase(Vector2 position) {
    constexpr float longestTap = 0.3f;                     // in units: a finger that moved less has only tapped
    auto dragged = std::exchange(draggedObject, nullptr);  // a drop may turn input off, and must not be put back then
    if (!dragged) return Cancel();
    // The target is found first: the end of the drag closes the places that the thing could be dropped on.
    const Vector2 finger = interactHandler.GetScreenToWorldPosition(position);
    const auto places = DropPlaces(finger);
    dragged->wasOnlyTapped = Distance(finger, pressedAt) <= longestTap;
    auto target = dragged->IsBeingDragged && DavirGameCtrl::isMoveTouch ? FindTarget(*dragged, places) : nullptr;

    bool isAnswered = target && Acting::RefuseIfLocked(*target->object);
    if (!isAnswered && target && target->Accepts(*dragged)) {
        isAnswered = Drop(*dragged, *target);
    } else {
        interactHandler.NoteUse(*dragged, dragged->Display().Position());  // some count when pulled far enough
        dragged->ResetDrag();
        if (target && !isAnswered) target->OnRefused(*dragged);
    }

    if (!isAnswered && !dragged->wasOnlyTapped)
        Acting::AnswerWrongDrop(*interactHandler.object, *dragged, places);
    else if (!isAnswered)
        Acting::AnswerTap(*dragged->object, pressedAt);
    Cancel();
}

void DragInteractHandler::Cancel() {
    draggedObject = nullptr;
    BaseInteractHandler::Cancel();
}
void DragInteractHandler::Restore() {
    if (auto dragged = std::exchange(draggedObject, nullptr)) dragged->CancelDrag();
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
            Acting::AnswerTap(*swiped->object, begunAt);
        }
    }
    Cancel();
}

COMPONENT(InteractHandler, Component)
