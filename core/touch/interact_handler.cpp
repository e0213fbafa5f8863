#include "core/touch/interact_handler.h"

#include "core/davir_game_ctrl.h"
#include "engine/graphics/camera.h"
#include "engine/platform/input.h"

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

Vector2 InteractHandler::GetScreenToWorldPosition(Vector2 screen) const {
    return Camera::Main() ? Camera::Main()->ToWorld(screen) : screen;
}

void InteractHandler::Engage(BaseInteractableObject& touched, Vector2 position) {
    auto handler = interactHandlers.find(touched.TypeOfInteraction);
    if (handler == interactHandlers.end() || touched.TypeOfInteraction == InteractionType::None) return;
    interactionType = touched.TypeOfInteraction;
    currentInteractHandler = handler->second.get();
    currentInteractHandler->SetInteractObject(touched);
    currentInteractHandler->HandleBeganPhase(position);
}

// Handlers

void BaseInteractHandler::Cancel() { interactHandler.ResetToNoneInteractHandler(); }

void NoneInteractHandler::HandleBeganPhase(Vector2 position) {
    if (auto touched = interactHandler.Pick(interactHandler.GetScreenToWorldPosition(position) + Lift()))
        interactHandler.Engage(*touched, position);
}

void TapInteractHandler::SetInteractObject(BaseInteractableObject& touched) {
    tappedObject = dynamic_cast<BaseTappableObject*>(&touched);
}
void TapInteractHandler::HandleBeganPhase(Vector2) {
    auto tapped = std::exchange(tappedObject, nullptr);
    Cancel();
    if (tapped) tapped->TapOn();
}

void DragInteractHandler::SetInteractObject(BaseInteractableObject& touched) {
    draggedObject = dynamic_cast<BaseDraggableObject*>(&touched);
}
void DragInteractHandler::HandleBeganPhase(Vector2) {
    if (draggedObject) draggedObject->BeginDrag();
}
void DragInteractHandler::HandleMovedPhase(Vector2 position) {
    if (draggedObject && draggedObject->IsBeingDragged)
        draggedObject->SetPosition(interactHandler.GetScreenToWorldPosition(position));
}

void DragInteractHandler::HandleEndedPhase(Vector2 position) {
    auto dragged = std::exchange(draggedObject, nullptr);  // a drop may turn input off, and must not be put back then
    if (!dragged) return Cancel();
    // The point is tested first: the end of the drag closes the places that the thing could be dropped on.
    Vector2 place = interactHandler.GetScreenToWorldPosition(position) + Lift();
    auto target = interactHandler.Pick<BaseDroppableObject>(place, dragged->object);
    bool isDrop = dragged->IsBeingDragged && DavirGameCtrl::isMoveTouch && target &&
                  target->object != dragged->object && target->Accepts(*dragged);
    if (isDrop) {
        dragged->EndDrag();
        target->DropIn(*dragged);
    } else {
        dragged->ResetDrag();
    }
    Cancel();
}

void DragInteractHandler::Cancel() {
    draggedObject = nullptr;
    BaseInteractHandler::Cancel();
}
void DragInteractHandler::Restore() {
    if (auto dragged = std::exchange(draggedObject, nullptr)) dragged->ResetDrag();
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
        if (swiped->IsCorrectSwipe())
            swiped->SuccessSwipe();
        else
            swiped->ResetSwipe();
    }
    Cancel();
}

COMPONENT(InteractHandler, Component)
