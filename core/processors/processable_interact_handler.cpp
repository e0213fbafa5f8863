/*
 * Turns touches into strokes on a ProcessableRubbableObject, made either by the bare finger or by
 * an item dragged over it. Both handlers keep the object under the stroke in rubbableObject. They
 * set its last position, call BeginRub, pass later moves to OnRub and close the stroke with
 * EndRub. The dispatcher registers one handler for dragging and one for rubbing.
 */
#include "core/processors/processable_interact_handler.h"

#include "core/touch/drop.h"
#include "core/touch/reactions.h"
#include "engine/screen/input.h"

// Rubbing with a finger

void ProcessableRubInteractionHandler::SetInteractObject(BaseInteractableObject& touched) {
    rubbableObject = dynamic_cast<ProcessableRubbableObject*>(&touched);
}
void ProcessableRubInteractionHandler::HandleBeganPhase(Vector2 position) {
    // A thing that is done, or that wants an item, does not answer the bare finger, so the press
    // counts as a tap. Refresh lets go of it first, and a later ended phase then finds no stroke
    // to close.
    if (!rubbableObject || rubbableObject->IsDone || rubbableObject->HasIdToFill) {
        Refresh();
        Cancel();
        return Acting::AnswerTap(*interactHandler.object, interactHandler.GetScreenToWorldPosition(position));
    }
    interactHandler.NoteUse(*rubbableObject, interactHandler.GetScreenToWorldPosition(position));
    // Must precede the first OnRub, which would otherwise measure its step from the end of an
    // earlier stroke.
    rubbableObject->SetLastPosition(position);
    rubbableObject->BeginRub();
}
void ProcessableRubInteractionHandler::HandleMovedPhase(Vector2 position) {
    if (rubbableObject && rubbableObject->IsBeingRub)
        rubbableObject->OnRub(position);
    else
        Cancel();
}
void ProcessableRubInteractionHandler::HandleEndedPhase(Vector2) {
    // The reference is emptied before EndRub runs, so a listener that leads back here cannot end
    // the stroke twice.
    if (auto rubbed = std::exchange(rubbableObject, nullptr)) rubbed->EndRub();
    Cancel();
}

namespace Processable {

// Rubbing with the thing that is dragged

void ProcessableDragInteractHandler::HandleMovedPhase(Vector2 position) {
    DragInteractHandler::HandleMovedPhase(position);
    // The base may have ended the drag during this very move.
    if (!draggedObject || !draggedObject->IsBeingDragged()) return;
    bool isElsewhere = false;
    for (Vector2 place : Drop::Places(interactHandler.GetScreenToWorldPosition(position), interactHandler.Lift())) {
        auto under = interactHandler.Pick(place, draggedObject->object);
        if (!under || under->object == draggedObject->object) continue;
        if (auto rubbed = under->Get<ProcessableRubbableObject>()) return Rub(*rubbed, position);
        isElsewhere = true;
    }
    // Only another object that cannot be rubbed ends the stroke. Over empty ground isElsewhere
    // stays false and the stroke remains open.
    if (isElsewhere) EndRub();
}

void ProcessableDragInteractHandler::Rub(ProcessableRubbableObject& rubbed, Vector2 position) {
    auto tool = dynamic_cast<ProcessableDraggableObject*>(draggedObject.Get());
    // Refusal comes before rubbableObject is touched, so a thing that rejects the item leaves a
    // stroke on another one as it was.
    if (!tool || rubbed.IsDone || !rubbed.HasIdToFill || !rubbed.CheckKey(tool->Key) ||
        Acting::IsLocked(*rubbed.object))
        return;
    if (rubbableObject != &rubbed) EndRub();
    rubbableObject = &rubbed;
    // The first contact only begins the stroke; distance is counted from the next move on.
    if (rubbed.IsBeingRub) {
        rubbed.OnRub(position);
        // Completing the rub uses up the item, so the reference is asked again before tool is
        // touched.
        if (!rubbed.IsDone || !draggedObject) return;
        tool->EndDrag();  // it is used up: the finger must not drop it anywhere
        return Cancel();
    }
    interactHandler.NoteUse(rubbed, tool->Display().Position());
    rubbed.SetDraggedObject(*tool);
    rubbed.SetLastPosition(position);
    rubbed.BeginRub();
}

void ProcessableDragInteractHandler::EndRub() {
    if (auto rubbed = std::exchange(rubbableObject, nullptr)) rubbed->EndRub();
}

void ProcessableDragInteractHandler::Refresh() {
    EndRub();
    DragInteractHandler::Refresh();
}
void ProcessableDragInteractHandler::Cancel() {
    EndRub();
    DragInteractHandler::Cancel();
}

// Dispatcher

void ProcessableInteractHandler::Awake() {
    InteractHandler::Awake();
    Register<ProcessableDragInteractHandler>(InteractionType::Drag);
    Register<ProcessableRubInteractionHandler>(InteractionType::Rub);
}

void ProcessableInteractHandler::Update() {
    if (GetActive() && input.IsKeyPressed("q")) {
        auto hit = physics.Pick(input.PointerInWorld());
        LogDebug(hit ? hit->object->name : "No hit");
    }
    InteractHandler::Update();
}

}  // namespace Processable

COMPONENT(Processable::ProcessableInteractHandler, InteractHandler)
