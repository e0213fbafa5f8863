// A small item system of its own that reads the pointer itself: for trying out ideas beside the touch dispatcher.
#pragma once

#include <functional>

#include "core/views/hint.h"
#include "engine/physics/collider.h"

class ActionBase;

namespace Proto {

class ItemBase : public Component {
  public:
    enum class ActionState : int { None, CheckEndDragByPosition, Complete };
    ActionState actionState = ActionState::None;
    Ref<ActionBase> actionBase;
    Ref<Object> target;
    bool isStartItem = false, isAction = false;

    void Update() override;
    virtual void Initialize();
    // Pointer down, held and up, anywhere on the screen
    virtual void StartAction() {}
    virtual void ActionUpdate() {}
    virtual void EndAction() {}

    FIELDS(ItemBase, actionState, actionBase, target)

  protected:
    /// When the pointer is on this very collider.
    static void CheckTapMouse(const Collider* collider, const std::function<void()>& action);
    /// Makes the item follow the pointer; the action runs while it is near the target.
    static void CheckDragMouse(Object& item, const Object* target = nullptr, float distance = 0,
                               const std::function<void()>& action = {});
};

class ItemDrag : public ItemBase {
  public:
    void Start() override { Initialize(); }
    void StartAction() override;
    void ActionUpdate() override { CheckDragMouse(*object); }
    void EndAction() override;
};
class ItemDrop : public ItemBase {};
class ItemTap : public ItemBase {};

class BaseLevel : public Component {
  public:
    enum class ItemState : int { Drag, Drop, Tap };
    std::vector<ItemState> itemStates;
    std::vector<Ref<ItemBase>> itemBases;
    Hint hintWin, hintLose;
    FIELDS(BaseLevel, itemStates, itemBases, hintWin, hintLose)
};

}  // namespace Proto

/// Decides whether an item's interaction is complete.
class ActionBase : public Component {
  public:
    Ref<Proto::ItemBase> itemBase;

    virtual void Initialize(Proto::ItemBase& item) { itemBase = &item; }
    virtual void CheckCompleteAction() {}
};
class ActionComplete : public ActionBase {};

class ActionCheckEndDragByPosition : public ActionBase {
  public:
    Ref<Object> posTarget;
    float distanceComplete = 0;
    float distanceTarget = 0;  // at the last check

    void CheckCompleteAction() override;

    FIELDS(ActionCheckEndDragByPosition, posTarget, distanceComplete)
};
