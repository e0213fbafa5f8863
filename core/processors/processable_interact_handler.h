// The touch dispatcher of puzzle levels, which adds rubbing with a finger or with a dragged item.
#pragma once

#include "core/processors/processable_objects.h"
#include "core/touch/interact_handler.h"

class ProcessableRubInteractionHandler : public BaseInteractHandler {
  public:
    using BaseInteractHandler::BaseInteractHandler;
    void SetInteractObject(BaseInteractableObject& touched) override;
    void HandleBeganPhase(Vector2 position) override;
    void HandleMovedPhase(Vector2 position) override;
    void HandleEndedPhase(Vector2 position) override;
    // Only forgets the object. Closing a stroke is left to HandleEndedPhase, which Restore goes
    // through; the position it passes is ignored there.
    void Refresh() override { rubbableObject = nullptr; }
    void Restore() override { HandleEndedPhase({}); }

  private:
    // Null when the touched thing cannot be rubbed; HandleBeganPhase then answers with a tap.
    Ref<ProcessableRubbableObject> rubbableObject;
};

namespace Processable {

// Drags as its base does, and also rubs what the item passes over. Refresh and Cancel both close
// an open stroke before the base acts.
class ProcessableDragInteractHandler : public DragInteractHandler {
  public:
    using DragInteractHandler::DragInteractHandler;
    void HandleMovedPhase(Vector2 position) override;
    void Refresh() override;
    void Cancel() override;

  private:
    void Rub(ProcessableRubbableObject& rubbed, Vector2 position);
    void EndRub();

    // Set by Rub and emptied by EndRub, so EndRub may be called at any time.
    Ref<ProcessableRubbableObject> rubbableObject;
};

class ProcessableInteractHandler : public InteractHandler {
  public:
    void Awake() override;
    void Update() override;
};

}  // namespace Processable
