// A picture to drag onto another one, on the screen rather than in the level.
#pragma once

#include <functional>

#include "engine/scene/description.h"
#include "engine/widgets/widget.h"

namespace UserInterface {

class DraggableAndDroppableUI;

class DraggableUI : public Widget {
  public:
    void OnPress(Vector2 place) override;
    void OnHold(Vector2 place) override;

  private:
    Vector2 offset;  // from its middle to the finger
};

class DroppableUI : public Widget {
  public:
    Ref<DraggableAndDroppableUI> controller;
    void OnDrop(Control& dragged, Vector2 place) override;
};

class DraggableAndDroppableUI : public Component {
  public:
    Ref<DraggableUI> draggableUI;
    Ref<DroppableUI> droppableUI;

    /// Once, where the picture lies at the beginning.
    void Initialize();
    void Activate();
    void Deactivate();
    /// Called when it has been dropped.
    void Action();
    /// Added to those that run after the drop.
    void SetAction(std::function<void()> action) { Callback.Add(std::move(action)); }
    void ResetAction() { Callback.Clear(); }

    FIELDS(DraggableAndDroppableUI, draggableUI, droppableUI)
    REQUIRED(DraggableAndDroppableUI, draggableUI, droppableUI)

  private:
    void SetActive(bool isActive);

    Calls Callback;
    Vector2 position;
};

}  // namespace UserInterface
