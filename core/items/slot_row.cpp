/*
 * Fills slots in order with what the player brings, and walks an optional figure to each before
 * the arrival or trap actions run.
 */
#include "core/items/slot_row.h"

#include "core/level/staged_level.h"
#include "core/touch/interactable.h"

using Item::ActionForStepManager::DoAll;

Task SlotRow::Fill(std::shared_ptr<Art> picture, bool isTrap) {
    if (IsFull()) co_return;
    // The slot is claimed before anything is awaited, so a second call during the walk takes the
    // next one.
    const Ref<ArtRenderer> slot = slots[filled++];
    const bool isLast = IsFull();
    const Vector2 place = slot->object->Position();
    if (picture) slot->art = picture;
    slot->object->Show();

    const InputLock lock = figure ? InputLock::OnScene(*object) : InputLock();
    DoAll(*this, MoveActions);
    const ActedStep step = isTrap || point == Point::Never ? ActedStep() : ActedStep(*object);
    if (point == Point::AtOnce) step.Count();
    if (figure) co_await MoveFigure(place);

    if (isTrap) {
        // Awaited because lock lives in this coroutine: returning earlier would give input back
        // mid-trap.
        co_await DoAll(*this, TrapActions);
    } else {
        DoAll(*this, ArriveActions);
        if (isLast) DoAll(*this, FullActions);
        step.Count();
    }
}

Task SlotRow::MoveFigure(Vector2 slotPlace) {
    Vector2 goal = slotPlace + offset;
    if (axes == Axes::X) goal.y = figure->Position().y;
    if (axes == Axes::Y) goal.x = figure->Position().x;
    co_await MoveTo(*figure, goal, seconds).Ease(ease);
}

void SlotRow::Glide(Object& slot, const Object& thing, float seconds, float above) {
    const Vector2 place = slot.Position();
    const float angle = slot.LocalAngle();
    slot.SetPosition(thing.Position());
    slot.SetAngle(thing.Angle());
    // With above 0.5 and a slot at y 1, the picture heads for 1.5 and then sinks to 1.
    MoveAlong(slot, {place + Vector2{0, above}, place}, seconds).Ease(Ease::OutQuad);
    TurnTo(slot, angle, seconds);
}

COMPONENT(SlotRow, Component)
