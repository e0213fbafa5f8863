// A ladder, a bridge or a wall that is built of what the player brings: each thing fills the next slot, and a figure
// moves there while input is off.
//
//     - object: Ladder
//       components:
//         - SlotRow:
//             slots: [Rung1, Rung2, Rung3]    # pictures, hidden or without art
//             figure: Girl
//             offset: [0, -0.25]
//             MoveActions: [Girl.Play: climb]
//             ArriveActions: [Girl.Play: idle]
//             TrapActions: [Girl.Play: fall, Lose]
//
//     DragDoneActions: [Ladder.AddItem: broom]    # a picture's name; the thing that loses calls AddTrap
#pragma once

#include <vector>

#include "core/acting/action_for_step.h"
#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"

class SlotRow : public Component {
  public:
    enum class Axes : int { Both, X, Y };
    enum class Point : int { AtOnce, OnArrival, Never };

    std::vector<Ref<ArtRenderer>> slots;  // in filling order
    Ref<Object> figure;                   // without one the slots only fill, and input stays on
    Vector2 offset;                       // from a slot to where the figure stops
    Axes axes = Axes::Both;               // along which it moves
    float seconds = 1;
    ::Ease ease = ::Ease::OutQuad;
    Point point = Point::AtOnce;  // when an item counts a step
    Item::StepList MoveActions, ArriveActions;
    Item::StepList FullActions;  // after the ArriveActions of the last slot
    Item::StepList TrapActions;  // instead of both; input stays off until they end

    /// Does nothing when all slots are filled. Can be awaited until the figure has arrived.
    Task AddItem(std::shared_ptr<Art> picture) { return Fill(std::move(picture), false); }
    /// The same without a point.
    Task AddTrap(std::shared_ptr<Art> picture) { return Fill(std::move(picture), true); }
    bool IsFull() const { return filled >= slots.size(); }
    /// The one that is filled next, or nullptr.
    ArtRenderer* NextSlot() const { return IsFull() ? nullptr : slots[filled].Get(); }
    /// For a slot that has just been filled: its picture starts where the thing was let go, and glides into place or
    /// sinks into it from so far above.
    static void Glide(Object& slot, const Object& thing, float seconds = 0.3f, float above = 0);

    FIELDS(SlotRow, slots, figure, offset, axes, seconds, ease, point, MoveActions, ArriveActions, FullActions,
           TrapActions)
    OPERATIONS(SlotRow, AddItem, AddTrap)

  private:
    Task Fill(std::shared_ptr<Art> picture, bool isTrap);
    Task MoveFigure(Vector2 slotPlace);

    size_t filled = 0;
};
