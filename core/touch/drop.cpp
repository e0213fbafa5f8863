/*
 * Decides what a thing lands on when the player lets go of it, and carries that out. FindTaker
 * looks beneath the drop, then for a target narrowly missed, then for the same pair with the roles
 * turned; LetGo takes its answer and either drops the thing in or sends it back. Both work on
 * `places`, which run from the finger at the front to where the lifted thing is shown at the back.
 * FindTaker has to come first, since it finds nothing once the drag has ended.
 */
#include "core/touch/drop.h"

#include <algorithm>

#include "core/acting/by_default.h"
#include "core/touch/interact_handler.h"
#include "core/touch/move.h"
#include "core/touch/reach.h"
#include "core/touch/reactions.h"
#include "engine/physics/physics.h"

// A lift of 2 gives five places, 0, 0.5, 1, 1.5 and 2 above the finger; without a lift there is
// the finger alone.
std::vector<Vector2> Drop::Places(Vector2 finger, float lift) {
    const int steps = lift != 0 ? 4 : 0;
    std::vector<Vector2> places{finger};
    for (int i = 1; i <= steps; ++i) places.push_back(finger + Vector2{0, lift} * (float(i) / float(steps)));
    return places;
}

static bool IsHinted(BaseInteractableObject& item) { return item.GetHint() && item.IsOpen(); }

BaseDroppableObject* Drop::FindWanting(const Object& level, BaseDraggableObject& thing, Vector2 finger) {
    const auto places = Places(finger, thing.Lift());
    // The first match in the level's order wins, not the nearest to the finger.
    for (auto target : level.GetAllBelow<BaseDroppableObject>(false)) {
        const bool isWanted = (IsHinted(thing) || IsHinted(*target)) && target->IsOpenFor(thing);
        auto covers = [&](Vector2 place) { return Acting::Covers(*target->object, place); };
        if (isWanted && std::ranges::any_of(places, covers)) return target;
    }
    return nullptr;
}

Drop::Drop(InteractHandler& dispatcher, BaseDraggableObject& dragged, Vector2 finger)
    : dispatcher(dispatcher), dragged(dragged), places(Places(finger, dispatcher.Lift())) {}

bool Drop::FitsInto(const BaseDroppableObject& target) const {
    return !Acting::IsLocked(*target.object) && Acting::IsAllowed(*target.object, &dragged) && target.Accepts(dragged);
}
/// For targets that were missed.
bool Drop::BelongsInto(BaseDroppableObject& target) const {
    // A miss is forgiven only where the drop would lead on; a target marked isExact has to be hit.
    return !target.isExact && FitsInto(target) && (dispatcher.LeadsOn(dragged) || dispatcher.LeadsOn(target));
}

/// What is dragged, and what it carries, cover nothing.
std::vector<Collider*> Drop::CoveredAt(Vector2 place) const {
    auto covered = physics.PickAll(place);
    std::erase_if(covered, [&](auto one) {
        return one->object->IsInside(*dragged.object) || one->object->IsInside(dragged.Display());
    });
    return covered;
}

static BaseDroppableObject* TargetOf(const Collider& collider) {
    return IsInteractable(*collider.object) ? collider.Get<BaseDroppableObject>() : nullptr;
}

/// What the finger is on answers before a target further up to which no open hint leads, unless it lies there, too.
bool Drop::IsAnsweredBefore(BaseDroppableObject& target, Vector2 place) const {
    if (place == places.front() || IsHinted(dragged) || IsHinted(target)) return false;
    auto answering = Acting::WhoAnswersFinger(*dispatcher.object, dragged, places);
    return answering && !Acting::Covers(*answering, place);
}

/// What only lies there hides no target, unless the level answers the two by name.
Drop::Beneath Drop::FindBeneath() const {
    // The first target that turned the thing down while on top. It is returned only if no place
    // has one that takes it, so that LetGo can let it refuse.
    BaseDroppableObject* refusing = nullptr;
    for (auto& place : places) {
        // isOpen falls once the search has passed a target, or a lying thing that the level
        // answers by name; targets further down must then pass the stricter BelongsInto.
        bool isOnTop = true, isOpen = true;
        for (auto covered : CoveredAt(place)) {
            auto target = TargetOf(*covered);
            auto lying = covered->Get<BaseDraggableObject>();
            // Anything that is neither a target nor draggable ends the search at this place, so
            // what is behind it cannot be reached.
            if (!target && !lying) break;
            // An exact target counts only at the last place, where the thing is shown.
            if (target && (!target->isExact || &place == &places.back())) {
                const bool isTaking = isOpen ? FitsInto(*target) : BelongsInto(*target);
                if (isTaking && !IsAnsweredBefore(*target, place)) return {target, true};
                if (!isTaking && isOnTop && !refusing) refusing = target;
            }
            isOnTop = false;
            isOpen &= !target && Acting::WhoAnswersByName(*dispatcher.object, dragged, {place}) != lying->object;
        }
    }
    return {refusing, false};
}

/// docs/engine.md tells the order.
Drop::Taker Drop::FindTaker() const {
    const TouchCourse& touch = dispatcher.CurrentTouch();
    if (!dragged.IsBeingDragged() || !touch.hasMoved) return {};
    const auto [beneath, isTaking] = FindBeneath();
    // A tap ends here even with nothing beneath, so a slight move cannot reach a neighbouring
    // target.
    if (isTaking || dispatcher.IsTap(touch.position, touch.pressedAt)) return {beneath};
    const Object* answering = Acting::WhoAnswersByName(*dispatcher.object, dragged, places);
    auto missed = FindMissed(places.front(), places.back(), beneath != nullptr);
    // An object that answers by name goes before a missed target, unless the two are the same.
    if (missed && (!answering || answering == missed->object)) return {missed};
    const Taker turned = answering ? Taker() : FindTurned();
    return turned.target ? turned : Taker{beneath};
}

/// The target that the thing lies over with a part of its picture, or else, in the open, within a finger's width. On a
/// place for others, both must be so.
BaseDroppableObject* Drop::FindMissed(Vector2 finger, Vector2 shown, bool isOverAnother) const {
    const float fingerWidth = 2 * FingerRadius();
    const Vector2 pressedAt = dispatcher.GetScreenToWorldPosition(dispatcher.CurrentTouch().pressedAt);
    if (Distance(finger, pressedAt) <= fingerWidth) return nullptr;  // it was put back
    auto at = [&](Vector2 place) {
        const auto covered = CoveredAt(place);
        auto target = covered.empty() ? nullptr : TargetOf(*covered.front());
        return target && BelongsInto(*target) ? target : nullptr;
    };
    const bool isElsewhere = Acting::IsOnPlaceForOthers(*dispatcher.object, dragged, {finger, shown});
    auto isNear = [&](const BaseDroppableObject& target) {
        return std::ranges::any_of(Around(shown, fingerWidth),
                                   [&](Vector2 beside) { return target.Get<Collider>()->Contains(beside); });
    };
    const Object& display = dragged.Display();
    if (auto picture = display.Get<Renderer>()) {
        const Rect bounds = picture->Bounds();
        // The bounds belong to where the picture is now, so they are shifted to where it was shown
        // at the drop.
        const Vector2 middle = bounds.Center() + shown - display.Position();
        // The middle is tried first, then the sides, then the corners, each a third of the size
        // away: a picture 3 wide is tested at -1, 0 and 1. A target touched only by the outer rim
        // is not found.
        for (Vector2 side : {Vector2{0, 0}, {0, -1}, {0, 1}, {-1, 0}, {1, 0}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}})
            if (auto target = at(middle + bounds.Size() * side / 3); target && (!isElsewhere || isNear(*target)))
                return target;
    }
    if (isOverAnother) return nullptr;
    auto seen = Acting::ThingAt(*dispatcher.object, shown, &display);
    for (Vector2 beside : Around(shown, fingerWidth))
        if (auto target = at(beside); target && LiesOn(seen, *target)) return target;
    return nullptr;
}

/// The same pair the other way round.
Drop::Taker Drop::FindTurned() const {
    for (Vector2 place : places)
        for (auto covered : CoveredAt(place)) {
            auto lying = covered->Get<BaseDraggableObject>();
            if (!lying || !lying->IsFree()) continue;
            // Here the lying thing is what gets dropped, into a target whose takesFor is the
            // dragged one.
            for (auto target : dispatcher.object->GetAllBelow<BaseDroppableObject>(false))
                if (target->takesFor == &dragged && target->IsOpenFor(*lying)) return {target, lying};
        }
    return {};
}

bool Drop::LetGo(const Taker& taker) const {
    const auto [target, turned] = taker;
    // Noted before the drop or the way back can change the position.
    dispatcher.NoteUse(dragged, dragged.Display().Position());
    const bool isLocked = target && Acting::IsLocked(*target->object);
    const bool isAnswered = isLocked && !Acting::AnswersByName(dragged, *target->object);
    if (isAnswered) Acting::RefuseIfLocked(*target->object);
    // With turned set, the target is meant for that thing and not for the dragged one.
    const bool isWanted = target && !turned && FitsInto(*target);
    if (isWanted) {
        dispatcher.ForgetAttempt();
        dragged.EndDrag();
    }
    if (isWanted && target->DropIn(dragged)) {
        // Set before AnswerUse, so that whatever it starts can already read them.
        dragged.wasUsed = target->wasUsed = true;
        // A target that the scene's moves have laid out is a part of its place.
        dragged.usedOn = target->Get<Acting::PlayerMove>() ? target->object->Parent() : &*target->object;
        Acting::AnswerUse(*dragged.object);
        Acting::AnswerUse(*target->object, &dragged);
        return true;
    }
    // A thing that is Lying by now stays where it is, with no reset and no refusal.
    if (dragged.GetState() == BaseDraggableObject::State::Lying) return false;
    if (dragged.OnLetGo()) return true;  // some count when pulled far enough
    dragged.ResetDrag();
    if (turned) {
        dragged.OnCancelled();
        // The lying thing begins a drag of its own, so a second Drop can treat it like any other.
        // Its Taker has no turned thing, so this goes only one level deep.
        turned->BeginDrag();
        return Drop(dispatcher, *turned, places.front()).LetGo({target});
    }
    dragged.OnCameBack();
    // A locked target has been dealt with above, and a wanted one has had its say in DropIn, so
    // neither refuses here.
    if (target && !isLocked && !isWanted) target->OnRefused(dragged);
    return isAnswered;
}

void Drop::AnswerWrong() const { Acting::AnswerWrongDrop(*dispatcher.object, dragged, places); }
