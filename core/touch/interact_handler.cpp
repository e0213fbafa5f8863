#include "core/touch/interact_handler.h"

#include "core/acting/by_default.h"
#include "core/characters/delay_action.h"
#include "core/touch/reach.h"
#include "core/touch/reactions.h"
#include "engine/graphics/camera.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"

using State = TouchCourse::State;

// Dispatcher

void InteractHandler::Awake() {
    Register<NoneInteractHandler>(InteractionType::None);
    Register<TapInteractHandler>(InteractionType::Tap);
    Register<DragInteractHandler>(InteractionType::Drag);
    Register<SwipeInteractHandler>(InteractionType::Swipe);
    ResetToNoneInteractHandler();
}

void InteractHandler::OnDisable() { StopTouch(); }

void InteractHandler::Update() {
    const Touch* finger = nullptr;
    for (auto& one : input.Touches())
        if (one.id == 0) finger = &one;
    if (touch.state != State::Carrying) Await(finger);
    if (GetActive()) HandleTouch(finger);
}

bool InteractHandler::IsDropWaiting() const { return touch.state == State::Hanging || touch.state == State::Carrying; }

/// A press that cannot be answered yet waits for its thing, and a moment longer than the finger.
void InteractHandler::Await(const Touch* finger) {
    constexpr double patience = 1;  // seconds
    TouchCourse& waiting = touch.state == State::Hanging ? next : touch;
    const bool isNew = finger && finger->phase == Touch::Began;
    if (waiting.state == State::Waiting) {
        const bool isLost = !waiting.isFingerGone && (!finger || finger->phase == Touch::Canceled);
        const bool isOver = waiting.isFingerGone && gameTime.now - waiting.since > patience;
        if (isNew || isLost || isOver) {
            waiting = {};
        } else if (finger) {
            waiting.position = finger->position;
            waiting.isFingerGone = finger->phase == Touch::Ended;
            waiting.since = gameTime.now;
        }
    }
    if (!isNew || (GetActive() && touch.state != State::Hanging)) return;
    if (auto thing = PickToTouch(GetScreenToWorldPosition(finger->position)))
        waiting = {
            .state = State::Waiting, .thing = thing, .pressedAt = finger->position, .position = finger->position};
}

bool InteractHandler::CanTake(const TouchCourse& waiting) const {
    auto collider = waiting.thing ? waiting.thing->Get<Collider>() : nullptr;
    if (!collider || !collider->IsOn() || waiting.thing->locks.Hold() || !IsInteractable(*collider->object))
        return false;
    const Vector2 finger = GetScreenToWorldPosition(waiting.pressedAt);
    return !collider->Contains(finger) || ItemAt(finger) == waiting.thing;  // nothing has covered it meanwhile
}

void InteractHandler::TakeAwaited() {
    const TouchCourse awaited = std::exchange(touch, {});
    auto& thing = *awaited.thing;
    if (Acting::RefuseIfLocked(*thing.object)) return;
    const bool isTap = awaited.isFingerGone && IsTap(awaited.position, awaited.pressedAt);
    const bool isDrag = awaited.isFingerGone && !isTap;
    const bool isStillThere = thing.Get<Collider>()->Contains(GetScreenToWorldPosition(awaited.pressedAt));
    Engage(thing, isDrag && !isStillThere ? Camera::OnScreen(thing.object->Position()) : awaited.pressedAt);
    if (touch.state != State::Holding) return;
    touch.hasMoved = !isTap && awaited.position != awaited.pressedAt;
    CurrentHandler().HandleMovedPhase(touch.pressedAt);
    if (isTap) return End(touch.pressedAt);
    if (!isDrag) return;
    touch.state = State::Carrying;
    touch.position = awaited.position;
    touch.since = gameTime.now;
}

/// Plays a drag that had to wait: the thing goes where the finger went, and is let go there.
void InteractHandler::Carry(const Touch* finger) {
    constexpr double onTheWay = 0.2, atItsEnd = 0.1;  // seconds; the thing follows a little later
    const bool isHurried = finger && finger->phase == Touch::Began;
    const double passed = isHurried ? onTheWay + atItsEnd : gameTime.now - touch.since;
    const float part = float(std::min(1., passed / onTheWay));
    CurrentHandler().HandleMovedPhase(Mix(touch.pressedAt, touch.position, part));
    if (passed < onTheWay + atItsEnd) return;
    End(touch.position);
    Await(finger);
}

void InteractHandler::HandleTouch(const Touch* finger) {
    if (touch.state == State::Hanging) RideAlong();
    if (touch.state == State::Hanging) End(touch.position);
    if (touch.state == State::Carrying) Carry(finger);
    if (IsDropWaiting() || !GetActive()) return;  // what was dropped may hold the scene
    if (touch.state == State::Waiting && CanTake(touch)) return TakeAwaited();
    if (!finger) return;
    if (finger->phase == Touch::Began) {
        touch = {};
        CurrentHandler().HandleBeganPhase(finger->position);
    }
    if (finger->phase == Touch::Moved) touch.hasMoved = true;
    if (touch.state != State::Holding) return;
    touch.position = finger->position;
    if (finger->phase == Touch::Ended || finger->phase == Touch::Canceled) return End(touch.position);
    CurrentHandler().HandleMovedPhase(touch.position);
}

bool InteractHandler::IsTap(Vector2 position, Vector2 pressed) const {
    constexpr float furthest = 0.3f;  // in units
    return Distance(GetScreenToWorldPosition(position), GetScreenToWorldPosition(pressed)) <= furthest;
}

/// The handler either returns the touch, or leaves its thing hanging.
void InteractHandler::End(Vector2 position) {
    if (touch.type == InteractionType::None) return;  // over already: its thing was used up on the way
    touch.state = State::Hanging;
    touch.position = position;
    CurrentHandler().HandleEndedPhase(position);
}

void InteractHandler::HangOver(const Object& target) {
    touch.below = &target;
    touch.belowAt = target.Position();
    touch.letGoAt = GetScreenToWorldPosition(touch.position);
}

void InteractHandler::RideAlong() {
    auto hanging = dynamic_cast<BaseDraggableObject*>(touch.thing.Get());
    if (!hanging || !touch.below) return;
    const Vector2 moved = touch.below->Position() - touch.belowAt;
    hanging->Display().SetPosition(hanging->Display().Position() + moved);
    touch.position = Camera::OnScreen(touch.letGoAt + moved);
}

void InteractHandler::StopTouch() {
    RestoreCurrentInteract();  // nothing is left hanging in the air
    Refresh();
    ResetToNoneInteractHandler();
    touch = next = {};
    OnForceRestore();
}

void InteractHandler::Activate() { isActivated = true; }
void InteractHandler::Deactivate() {
    if (std::exchange(isActivated, false)) StopTouch();
}
void InteractHandler::Hold(InputLock& lock) {
    TouchCourse kept = touch.state == State::Hanging ? next : touch;
    if (GetActive()) StopTouch();
    if (kept.state != State::None) {
        kept.state = State::Waiting;
        kept.type = InteractionType::None;
        touch = kept;
    }
    locks.Add(lock);
}

void InteractHandler::Refresh() {
    for (auto& [kind, handler] : interactHandlers) handler->Refresh();
}
void InteractHandler::RestoreCurrentInteract() {
    if (!interactHandlers.empty()) CurrentHandler().Restore();
}
void InteractHandler::ResetToNoneInteractHandler() {
    lift = 0;
    if (touch.type != InteractionType::None) touch = std::exchange(next, {});
}

Vector2 InteractHandler::GetScreenToWorldPosition(Vector2 screen) const { return Camera::InWorld(screen); }

BaseInteractableObject* InteractHandler::ItemAt(Vector2 world) const {
    auto touched = Pick(world);
    if (!touched || touched->TypeOfInteraction != InteractionType::Drop) return touched;
    for (auto item : touched->object->GetAll<BaseInteractableObject>())
        if (item->TypeOfInteraction != InteractionType::Drop) return item;
    auto target = dynamic_cast<BaseDroppableObject*>(touched);
    auto below = target && target->takesFor ? target->takesFor->Get<Collider>() : nullptr;
    return below && below->IsOn() ? target->takesFor.Get() : nullptr;
}

bool InteractHandler::LeadsOn(BaseInteractableObject& item) const {
    auto hint = item.GetHint();
    return hint && item.IsOpen() && (!nextHint || nextHint() == hint);
}

/// Whether what is seen beside an item is a part of it, or carries it as a table does.
static bool LiesOn(const Renderer* seen, const BaseInteractableObject& item) {
    return !seen || seen->object->IsInside(*item.object) || seen->Bounds().Contains(item.object->Position());
}

/// Points around a place, the nearest first.
static std::vector<Vector2> Around(Vector2 place, float radius) {
    constexpr int directions = 8;
    std::vector<Vector2> points;
    for (float part : {0.5f, 1.f})
        for (int i = 0; i < directions; ++i)
            points.push_back(place + Affine::Turned(360.f * float(i) / directions).Direction({radius * part, 0}));
    return points;
}

BaseInteractableObject* InteractHandler::PickToTouch(Vector2 world) const {
    if (auto touched = ItemAt(world)) return touched;
    if (Acting::IsAnswerAt(*object, world)) return nullptr;
    const Renderer* seen = Acting::ThingAt(*object, world);
    for (Vector2 beside : Around(world, FingerRadius())) {
        auto item = ItemAt(beside);
        const bool mayCount = item && (item->TypeOfInteraction == InteractionType::Drag || LeadsOn(*item));
        if (mayCount && LiesOn(seen, *item)) return item;
    }
    return nullptr;
}

void InteractHandler::Engage(BaseInteractableObject& thing, Vector2 position) {
    const InteractionType type = thing.TypeOfInteraction;
    if (type == InteractionType::None || !interactHandlers.contains(type)) return;
    touch = {.state = State::Waiting, .thing = &thing, .pressedAt = position, .position = position};
    if (thing.locks.Hold()) return;
    touch.state = State::Holding;
    touch.type = type;
    CurrentHandler().SetInteractObject(thing);
    CurrentHandler().HandleBeganPhase(position);
}

void InteractHandler::NoteUse(const BaseInteractableObject& item, Vector2 place) {
    lastUsed = &item;
    lastUsePlace = place;
}
void InteractHandler::NoteUse(Vector2 place) {
    lastUsed = nullptr;
    lastUsePlace = place;
}

void InteractHandler::SparkleAtLastUse() {
    if (!lastUsePlace) return;
    // A dropped thing that is still to be seen may have travelled on.
    auto carried = dynamic_cast<BaseDraggableObject*>(lastUsed.Get());
    const bool isSeen = carried && carried->Display().IsActive();
    DelayAction::SparkleAt(isSeen ? carried->Display().Position() : *lastUsePlace, *object, {0.8f, 0.8f});
}

// Handlers

void BaseInteractHandler::Cancel() { interactHandler.ResetToNoneInteractHandler(); }

void NoneInteractHandler::HandleBeganPhase(Vector2 position) {
    const Vector2 place = interactHandler.GetScreenToWorldPosition(position);
    auto touched = interactHandler.PickToTouch(place);
    if (!touched) return Acting::AnswerTap(*interactHandler.object, place);
    // What is held waits, and is asked then: it may be unlocked by that time.
    if (touched->locks.Hold() || !Acting::RefuseIfLocked(*touched->object)) interactHandler.Engage(*touched, position);
}

void TapInteractHandler::SetInteractObject(BaseInteractableObject& touched) {
    tappedObject = dynamic_cast<BaseTappableObject*>(&touched);
}
void TapInteractHandler::HandleBeganPhase(Vector2 position) {
    auto tapped = std::exchange(tappedObject, nullptr);
    Cancel();
    if (!tapped) return;
    interactHandler.NoteUse(*tapped, interactHandler.GetScreenToWorldPosition(position));
    tapped->wasUsed = true;
    tapped->TapOn();
    Acting::AnswerUse(*tapped->object);
}

void DragInteractHandler::SetInteractObject(BaseInteractableObject& touched) {
    draggedObject = dynamic_cast<BaseDraggableObject*>(&touched);
}
void DragInteractHandler::HandleBeganPhase(Vector2) {
    if (!draggedObject) return;
    interactHandler.SetLift(draggedObject->Lift());
    draggedObject->BeginDrag();
}
void DragInteractHandler::HandleMovedPhase(Vector2 position) {
    if (draggedObject && draggedObject->IsBeingDragged())
        draggedObject->SetPosition(interactHandler.GetScreenToWorldPosition(position));
}

std::vector<Vector2> DragInteractHandler::DropPlaces(Vector2 finger) const {
    const Vector2 lift{0, interactHandler.Lift()};
    const int steps = lift.y != 0 ? 4 : 0;
    std::vector<Vector2> places{finger};
    for (int i = 1; i <= steps; ++i) places.push_back(finger + lift * (float(i) / float(steps)));
    return places;
}

bool DragInteractHandler::FitsInto(const BaseDroppableObject& target) const {
    return !Acting::IsLocked(*target.object) && target.Accepts(*draggedObject);
}
/// For targets that were missed.
bool DragInteractHandler::BelongsInto(BaseDroppableObject& target) const {
    return !target.isExact && FitsInto(target) &&
           (interactHandler.LeadsOn(*draggedObject) || interactHandler.LeadsOn(target));
}

/// What is dragged, and what it carries, cover nothing.
std::vector<Collider*> DragInteractHandler::CoveredAt(Vector2 place) const {
    auto covered = physics.PickAll(place);
    std::erase_if(covered, [&](auto one) {
        return one->object->IsInside(*draggedObject->object) || one->object->IsInside(draggedObject->Display());
    });
    return covered;
}

static BaseDroppableObject* TargetOf(const Collider& collider) {
    return IsInteractable(*collider.object) ? collider.Get<BaseDroppableObject>() : nullptr;
}

/// What only lies there hides no target, unless the level answers the two by name.
DragInteractHandler::Beneath DragInteractHandler::FindBeneath(const std::vector<Vector2>& places) const {
    BaseDroppableObject* refusing = nullptr;
    for (auto& place : places) {
        bool isOnTop = true, isOpen = true;
        for (auto covered : CoveredAt(place)) {
            auto target = TargetOf(*covered);
            auto lying = covered->Get<BaseDraggableObject>();
            if (!target && !lying) break;
            if (target && (!target->isExact || &place == &places.back())) {
                if (isOpen ? FitsInto(*target) : BelongsInto(*target)) return {target, true};
                if (isOnTop && !refusing) refusing = target;
            }
            isOnTop = false;
            isOpen &=
                !target && Acting::WhoAnswersByName(*interactHandler.object, *draggedObject, {place}) != lying->object;
        }
    }
    return {refusing, false};
}

/// docs/engine.md tells the order.
DragInteractHandler::Taker DragInteractHandler::FindTaker(const std::vector<Vector2>& places) const {
    const TouchCourse& touch = interactHandler.CurrentTouch();
    if (!draggedObject->IsBeingDragged() || !touch.hasMoved) return {};
    const auto [beneath, isTaking] = FindBeneath(places);
    if (isTaking || interactHandler.IsTap(touch.position, touch.pressedAt)) return {beneath};
    const Object* answering = Acting::WhoAnswersByName(*interactHandler.object, *draggedObject, places);
    auto missed = FindMissed(places.front(), places.back(), beneath != nullptr);
    if (missed && (!answering || answering == missed->object)) return {missed};
    const Taker turned = answering ? Taker() : FindTurned(places);
    return turned.target ? turned : Taker{beneath};
}

/// The target that the thing lies over with a part of its picture, or else, in the open, within a finger's width. On a
/// place for others, both must be so.
BaseDroppableObject* DragInteractHandler::FindMissed(Vector2 finger, Vector2 shown, bool isOverAnother) const {
    const float fingerWidth = 2 * FingerRadius();
    const Vector2 pressedAt = interactHandler.GetScreenToWorldPosition(interactHandler.CurrentTouch().pressedAt);
    if (Distance(finger, pressedAt) <= fingerWidth) return nullptr;  // it was put back
    auto at = [&](Vector2 place) {
        const auto covered = CoveredAt(place);
        auto target = covered.empty() ? nullptr : TargetOf(*covered.front());
        return target && BelongsInto(*target) ? target : nullptr;
    };
    const bool isElsewhere = Acting::IsOnPlaceForOthers(*interactHandler.object, *draggedObject, {finger, shown});
    auto isNear = [&](const BaseDroppableObject& target) {
        return std::ranges::any_of(Around(shown, fingerWidth),
                                   [&](Vector2 beside) { return target.Get<Collider>()->Contains(beside); });
    };
    const Object& display = draggedObject->Display();
    if (auto picture = display.Get<Renderer>()) {
        const Rect bounds = picture->Bounds();
        const Vector2 middle = bounds.Center() + shown - display.Position();
        for (Vector2 side : {Vector2{0, 0}, {0, -1}, {0, 1}, {-1, 0}, {1, 0}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}})
            if (auto target = at(middle + bounds.Size() * side / 3); target && (!isElsewhere || isNear(*target)))
                return target;
    }
    if (isOverAnother) return nullptr;
    auto seen = Acting::ThingAt(*interactHandler.object, shown, &display);
    for (Vector2 beside : Around(shown, fingerWidth))
        if (auto target = at(beside); target && LiesOn(seen, *target)) return target;
    return nullptr;
}

/// The same pair the other way round.
DragInteractHandler::Taker DragInteractHandler::FindTurned(const std::vector<Vector2>& places) const {
    for (Vector2 place : places)
        for (auto covered : CoveredAt(place)) {
            auto lying = covered->Get<BaseDraggableObject>();
            if (!lying || !lying->IsFree()) continue;
            for (auto target : interactHandler.object->GetAllBelow<BaseDroppableObject>(false))
                if (target->takesFor == draggedObject && target->IsOpenFor(*lying)) return {target, lying};
        }
    return {};
}

/// False when the player is still to be answered.
bool DragInteractHandler::Drop(BaseDraggableObject& dragged, const Taker& taker) {
    const auto [target, turned] = taker;
    interactHandler.NoteUse(dragged, dragged.Display().Position());
    const bool isLocked = target && Acting::IsLocked(*target->object);
    const bool isAnswered = isLocked && !Acting::AnswersByName(dragged, *target->object);
    if (isAnswered) Acting::RefuseIfLocked(*target->object);
    const bool isWanted = target && !turned && !isLocked && target->Accepts(dragged);
    if (isWanted) dragged.EndDrag();
    if (isWanted && target->DropIn(dragged)) {
        dragged.wasUsed = target->wasUsed = true;
        dragged.usedOn = target->object;
        Acting::AnswerUse(*dragged.object);
        Acting::AnswerUse(*target->object);
        return true;
    }
    if (dragged.GetState() == BaseDraggableObject::State::Lying) return false;
    if (dragged.OnLetGo()) return true;  // some count when pulled far enough
    dragged.ResetDrag();
    if (turned) {
        dragged.OnCancelled();
        turned->BeginDrag();
        return Drop(*turned, {target});
    }
    dragged.OnCameBack();
    if (target && !isLocked && !isWanted) target->OnRefused(dragged);
    return isAnswered;
}

void DragInteractHandler::HandleEndedPhase(Vector2 position) {
    if (!draggedObject) return Cancel();
    // Beside the picture, on the border of a wide window, waits what the player has not seen yet: its edge counts.
    position = {std::clamp(position.x, 0.f, device.screenSize.x), std::clamp(position.y, 0.f, device.screenSize.y)};
    const auto places = DropPlaces(interactHandler.GetScreenToWorldPosition(position));
    const Taker taker = FindTaker(places);
    if (taker.target && taker.target->locks.Hold()) return interactHandler.HangOver(*taker.target->object);

    const Vector2 pressedAt = interactHandler.CurrentTouch().pressedAt;
    auto dragged = std::exchange(draggedObject, nullptr);  // a drop may hold input, and must not be cancelled then
    const bool isAnswered = Drop(*dragged, taker), wasOnlyTapped = interactHandler.IsTap(position, pressedAt);
    if (!isAnswered && !wasOnlyTapped)
        Acting::AnswerWrongDrop(*interactHandler.object, *dragged, places);
    else if (!isAnswered)
        Acting::AnswerTap(*interactHandler.object, interactHandler.GetScreenToWorldPosition(pressedAt),
                          dragged->object);
    Cancel();
}

void DragInteractHandler::Cancel() {
    draggedObject = nullptr;
    BaseInteractHandler::Cancel();
}
void DragInteractHandler::Restore() {
    if (auto dragged = std::exchange(draggedObject, nullptr)) {
        dragged->ResetDrag();
        dragged->OnCancelled();
    }
    Cancel();
}

void SwipeInteractHandler::SetInteractObject(BaseInteractableObject& touched) {
    swipeableObject = dynamic_cast<BaseSwipeableObject*>(&touched);
}
void SwipeInteractHandler::HandleBeganPhase(Vector2 position) {
    if (swipeableObject) swipeableObject->BeginSwipe(interactHandler.GetScreenToWorldPosition(position));
}
void SwipeInteractHandler::HandleEndedPhase(Vector2 position) {
    auto swiped = swipeableObject;
    if (swiped && swiped->IsBeingSwiped) {
        swiped->EndSwipe(interactHandler.GetScreenToWorldPosition(position));
        const Vector2 begunAt = swiped->beginPosition;
        interactHandler.NoteUse(*swiped, begunAt);
        const bool isTap = interactHandler.IsTap(position, interactHandler.CurrentTouch().pressedAt);
        // What has one way to go goes it at a tap, too.
        if ((isTap && swiped->swipeDirection != SwipeDirection::None) || swiped->IsCorrectSwipe()) {
            swiped->wasUsed = true;
            swiped->SuccessSwipe();
            Acting::AnswerUse(*swiped->object);
        } else {
            swiped->ResetSwipe();
            Acting::AnswerTap(*interactHandler.object, begunAt, swiped->object);
        }
    }
    Cancel();
}

void HoldsInput::OnEnable() {
    if (of.empty()) return void(lock = InputLock::OnScene(*object));
    lock = {};
    for (auto& thing : of)
        for (auto item : thing->GetAllBelow<BaseInteractableObject>()) lock.Add(*item);
}

COMPONENT(InteractHandler, Component)
COMPONENT(HoldsInput, Component)
