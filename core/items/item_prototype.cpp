/*
 * Polls the pointer once per Update and turns it into start, update and end calls on an item.
 * ItemDrag sets isAction when the press hits its collider, follows the pointer while that flag
 * holds, and on release asks its actionBase to judge the position. Initialize must have run,
 * because isStartItem is needed for ActionUpdate.
 */
#include "core/items/item_prototype.h"

#include "engine/physics/physics.h"
#include "engine/screen/input.h"

namespace Proto {

void ItemBase::Initialize() {
    isStartItem = true;
    isAction = false;
}

void ItemBase::Update() {
    if (input.IsPressed())
        StartAction();
    else if (input.IsHeld() && isAction && isStartItem)
        ActionUpdate();
    else if (input.IsReleased())
        EndAction();
}

void ItemBase::CheckTapMouse(const Collider* collider, const std::function<void()>& action) {
    // Compares with what the pick returns, so a press that picks another collider does nothing.
    if (collider && physics.Pick(input.PointerInWorld()) == collider) action();
}

void ItemBase::CheckDragMouse(Object& item, const Object* target, float distance, const std::function<void()>& action) {
    constexpr float partOfTheWay = 0.2f;
    // Covers a fifth of the remaining way per call: towards a pointer at 10, an item at 0 goes to
    // 2, then 3.6.
    item.SetPosition(Mix(item.Position(), input.PointerInWorld(), partOfTheWay));
    if (target && action && Distance(item.Position(), target->Position()) < distance) action();
}

void ItemDrag::StartAction() {
    // The action runs only if the collider exists, so it may use it unchecked.
    CheckTapMouse(Get<Collider>(), [this] {
        isAction = true;
        Get<Collider>()->SetEnabled(false);
    });
}
// Runs on any release, even if this item was not being dragged.
void ItemDrag::EndAction() {
    isAction = false;
    if (auto collider = Get<Collider>()) collider->SetEnabled(true);
    if (actionBase) actionBase->CheckCompleteAction();
}

}  // namespace Proto

void ActionCheckEndDragByPosition::CheckCompleteAction() {
    if (!posTarget) return;
    distanceTarget = Distance(object->Position(), posTarget->Position());
    // The limit itself counts as complete.
    if (distanceTarget <= distanceComplete) LogDebug("Complete!");
}

COMPONENT(Proto::ItemBase, Component)
COMPONENT(Proto::ItemDrag, Proto::ItemBase)
COMPONENT(Proto::ItemDrop, Proto::ItemBase)
COMPONENT(Proto::ItemTap, Proto::ItemBase)
COMPONENT(Proto::BaseLevel, Component)
COMPONENT(ActionBase, Component)
COMPONENT(ActionComplete, ActionBase)
COMPONENT(ActionCheckEndDragByPosition, ActionBase)
