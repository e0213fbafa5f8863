// Ready-made motions for a level's objects, each a tween configured in data.
//
//     - Item::ItemTurn: {valueTurn: 360, dur: 4, doEnable: true}
//     - Item::ItemMovePath: {paths: [Door, Window], duration: 3, isLoop: true, isDoEnable: true}
//
// An `ease` left out is the common one; see engine/animation/tween.h for the others.
#pragma once

#include <functional>
#include <vector>

#include "core/scenery/axis.h"
#include "engine/animation/tween.h"
#include "engine/graphics/renderer.h"
#include "engine/scene/own.h"

namespace Item {

/// Base of the motions that can be started and stopped by a call.
class ItemBase : public Component {
  public:
    virtual void Do() = 0;
    virtual void Undo() = 0;

    OPERATIONS(ItemBase, Do, Undo)
};

class ItemMovePath : public ItemBase {
  public:
    Own<Object> root;  // the object that moves
    std::vector<Ref<Object>> paths;
    float duration = 1;
    bool isLoop = false;  // there and back, for ever
    bool isDoEnable = false;
    Ease ease = {};

    void OnEnable() override;
    void Do() override;
    void Undo() override;
    /// The action runs once, when the path ends or is cancelled.
    void SetActionEnd(std::function<void()> action) { actionEnd = std::move(action); }
    void SetPath(std::vector<Ref<Object>> newPaths, float seconds);
    void CallAtEnd(Calls calls) { SetActionEnd(std::move(calls)); }

    FIELDS(ItemMovePath, root, paths, duration, isLoop, isDoEnable, ease)
    template <class Visitor>
    static void VisitOperations(Visitor& visitor, std::type_identity<ItemMovePath>) {
        visitor("SetPath", &ItemMovePath::SetPath);
        visitor("SetActionEnd", &ItemMovePath::CallAtEnd);  // `SetActionEnd: [Lamp.Show]`
    }

  protected:
    /// Where the points are now.
    std::vector<Vector2> Places() const;

  private:
    std::function<void()> actionEnd;
};

/// Base of ItemRotate and ItemTurn; both stop when they are hidden.
class TurningItem : public ItemBase {
  public:
    enum class RotateMode : int { Shortest, FullTurns, AddedInWorld, Added };
    Own<Object> root;
    Axis axis = Axis::Z;
    float valueTurn = 0;
    float dur = 1;
    bool doEnable = false;
    RotateMode mode = RotateMode::FullTurns;

    void OnEnable() override;
    void OnDisable() override { Undo(); }
    void Undo() override;

    FIELDS(TurningItem, root, axis, valueTurn, dur, doEnable, mode)

  protected:
    Tween TurnTo(Vector3 angles);
};

/// Rotates once about one axis.
class ItemRotate : public TurningItem {
  public:
    void Do() override;
};

/// Rotates endlessly.
class ItemTurn : public TurningItem {
  public:
    LoopKind typeLoop = LoopKind::Restart;

    void Do() override;

    FIELDS(ItemTurn, typeLoop)
};

class ItemJump : public Component {
  public:
    Ref<Object> posEnd;
    float jumpPower = 1;  // height
    float dur = 1;
    Ease ease = Ease::Linear;

    /// Shows itself first.
    void Jump();

    FIELDS(ItemJump, posEnd, jumpPower, dur, ease)
    OPERATIONS(ItemJump, Jump)
};

/// Grows or shrinks whenever it is shown.
class ItemScaleV3 : public Component {
  public:
    Vector2 valueEnd = {1, 1};
    float dur = 1;
    bool isLoop = false;  // there and back, for ever
    Ease ease = {};

    void OnEnable() override { Scale(valueEnd); }

    FIELDS(ItemScaleV3, valueEnd, dur, isLoop, ease)

  protected:
    void Scale(Vector2 scale);
};

/// Scales uniformly, beginning at its start.
class ItemScale : public ItemScaleV3 {
  public:
    float value = 1;

    void OnEnable() override {}
    void Start() override { Scale({value, value}); }

    FIELDS(ItemScale, value)
};

/// Fades from one alpha to another whenever it is shown.
class DGFade : public Component {
  public:
    Own<Renderer> content;
    float valueStart = 0, valueEnd = 1;
    float dur = 1;

    void OnEnable() override;

    FIELDS(DGFade, content, valueStart, valueEnd, dur)
};

}  // namespace Item
