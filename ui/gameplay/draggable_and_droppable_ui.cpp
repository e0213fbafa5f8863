/*
 * Lets a picture follow the finger and runs the stored actions once it is dropped on its partner.
 * Initialize must come first: it links the partner to the controller and notes the place to which
 * each SetActive returns the picture.
 */
#include "ui/gameplay/draggable_and_droppable_ui.h"

namespace UserInterface {

static Vector2 InParent(const Object& object, Vector2 place) { return object.Parent()->World().Inverse() * place; }

void DraggableUI::OnPress(Vector2 place) { offset = InParent(*object, place) - object->LocalPosition(); }
void DraggableUI::OnHold(Vector2 place) { object->SetLocalPosition(InParent(*object, place) - offset); }

void DroppableUI::OnDrop(Control& dragged, Vector2) {
    // Another dragged control has no effect here.
    if (controller->draggableUI == dynamic_cast<DraggableUI*>(&dragged)) controller->Action();
}

void DraggableAndDroppableUI::Initialize() {
    position = draggableUI->object->LocalPosition();
    droppableUI->controller = this;
}

void DraggableAndDroppableUI::SetActive(bool isActive) {
    draggableUI->object->SetLocalPosition(position);
    draggableUI->object->SetShown(isActive);
    droppableUI->object->SetShown(isActive);
}
void DraggableAndDroppableUI::Activate() { SetActive(true); }
void DraggableAndDroppableUI::Deactivate() { SetActive(false); }

void DraggableAndDroppableUI::Action() {
    // Comes before the actions, since one of them may call Activate for the next drop and must not
    // be undone.
    Deactivate();
    const auto actions = std::exchange(Callback, {});  // which may ask for the next drop
    actions();
}

}  // namespace UserInterface

COMPONENT(UserInterface::DraggableUI, Widget)
COMPONENT(UserInterface::DroppableUI, Widget)
COMPONENT(UserInterface::DraggableAndDroppableUI, Component)
