/*
 * Turns the finger with id 0 into taps, drags and swipes. In each frame Update notes the finger
 * for a later retry, lets a press wait that cannot be served yet, and, if the scene takes touches,
 * moves the TouchCourse on. The handler registered for touch.type does the work: the None handler
 * picks a thing and engages it, which switches the type, and Cancel switches it back. While a
 * dropped thing hangs over a held target, `next` keeps a further press, which then moves up into
 * `touch`.
 */
#include "core/touch/interact_handler.h"

#include "core/acting/by_default.h"
#include "core/characters/delay_action.h"
#include "core/touch/drop.h"
#include "core/touch/move.h"
#include "core/touch/reach.h"
#include "core/touch/reactions.h"
#include "engine/graphics/camera.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"

using State = TouchCourse::State;

// Dispatcher

void InteractHandler::Awake() {
    // CurrentHandler looks up touch.type with at(), which throws for a missing key, so the None
    // handler has to be there before the first touch.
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
    // Comes before HandleTouch: a press clears the attempt that Engage then gives its thing, and a
    // release lists the hidden targets before the drop can show one.
    if (finger) Remember(*finger);
    // Carry calls Await itself after ending its drag, when it is settled whether a new press
    // belongs in `touch` or `next`.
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
        // Lost is a finger that vanished without an end, or was cancelled. While it is seen,
        // `since` moves along, so the patience counts from its last frame.
        const bool isLost = !waiting.isFingerGone && (!finger || finger->phase == Touch::Canceled);
        const bool isOver = waiting.isFingerGone && gameTime.now - waiting.since > patience;
        if (isNew || isLost || isOver) {
            waiting = {};
        } else if (finger) {
            waiting.position = finger->position;
            waiting.isFingerGone = finger->phase == Touch::Ended;
            waiting.since = gameTime.now;
            if (AnswersMeanwhile(waiting)) waiting = {};
        }
    }
    // A press in a scene that takes touches is left to HandleTouch, unless a thing still hangs.
    if (!isNew || (GetActive() && touch.state != State::Hanging)) return;
    if (auto thing = PickToTouch(GetScreenToWorldPosition(finger->position)))
        waiting = {
            .state = State::Waiting, .thing = thing, .pressedAt = finger->position, .position = finger->position};
}

/// A tap in the item bar needs no scene.
bool InteractHandler::AnswersMeanwhile(const TouchCourse& waiting) const {
    auto thing = dynamic_cast<BaseDraggableObject*>(waiting.thing.Get());
    const bool isTap = waiting.isFingerGone && IsTap(waiting.position, waiting.pressedAt);
    // Asks isActivated, not GetActive: a lock on the scene does not matter here, only one on the
    // thing itself.
    if (!isTap || !isActivated || !thing || !thing->object->IsInInterface()) return false;
    if (thing->locks.Hold() || thing->IsBeingDragged()) return false;
    thing->AskToBeDragged();
    return true;
}

void InteractHandler::Remember(const Touch& finger) {
    const Vector2 at = GetScreenToWorldPosition(finger.position);
    if (finger.phase == Touch::Began) attempt = {.from = GetActive() ? std::optional(at) : std::nullopt};
    if (finger.phase != Touch::Ended || !attempt.from) return;
    if (IsTap(finger.position, Camera::OnScreen(*attempt.from))) return;
    attempt.to = at;
    attempt.endedAt = gameTime.now;
    for (auto target : object->GetAllBelow<BaseDroppableObject>())
        if (!target->object->IsActive()) attempt.hidden.push_back(target);
}

/// Plays a drag that nothing has taken once more, as soon as the way is open: it may have opened that itself.
void InteractHandler::TryAgain() {
    constexpr double patience = 4;  // seconds
    if (touch.state != State::None || !attempt.endedAt || gameTime.now - *attempt.endedAt > patience) return;
    auto thing = attempt.thing ? attempt.thing.Get() : dynamic_cast<BaseDraggableObject*>(ItemAt(*attempt.from));
    if (!thing || !thing->IsInReach()) return;
    auto target = Drop::FindWanting(*object, *thing, attempt.to);
    // A thing that was really dragged goes only to a target that was hidden when the finger left.
    // Where something else was touched, a target that was in view will do too.
    if (!target || (attempt.thing && !std::ranges::count(attempt.hidden, target))) return;
    // Built like a press whose finger has gone, so that TakeAwaited can play it as a drag in a
    // later frame. Clearing the attempt keeps it from being played again.
    touch = {.state = State::Waiting,
             .thing = thing,
             .pressedAt = Camera::OnScreen(*attempt.from),
             .position = Camera::OnScreen(attempt.to),
             .isFingerGone = true,
             .since = gameTime.now};
    attempt = {};
}

bool InteractHandler::CanTake(const TouchCourse& waiting) const {
    auto collider = waiting.thing ? waiting.thing->Get<Collider>() : nullptr;
    if (!collider || !collider->IsOn() || waiting.thing->locks.Hold() || !IsInteractable(*collider->object))
        return false;
    const Vector2 finger = GetScreenToWorldPosition(waiting.pressedAt);
    // A thing that has moved off the pressed point may still be taken; if it still lies there, it
    // must be what ItemAt finds.
    return !collider->Contains(finger) || ItemAt(finger) == waiting.thing;  // nothing has covered it meanwhile
}

void InteractHandler::TakeAwaited() {
    const TouchCourse awaited = std::exchange(touch, {});
    auto& thing = *awaited.thing;
    if (Acting::RefuseIfLocked(*thing.object)) return;
    const bool isTap = awaited.isFingerGone && IsTap(awaited.position, awaited.pressedAt);
    const bool isDrag = awaited.isFingerGone && !isTap;
    const bool isStillThere = thing.Get<Collider>()->Contains(GetScreenToWorldPosition(awaited.pressedAt));
    // A drag whose thing has moved away since the press starts from the thing's own position, as
    // the pressed point no longer lies on it.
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
    // After 0.1 seconds the part is 0.5 and the thing is halfway; at 0.2 it arrives, and at 0.3 it
    // is let go. A new press sets the time to 0.3 at once, so the thing jumps to its end and is
    // dropped before that press is served.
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
    // End runs again in each frame while the thing hangs, and so asks the target anew. RideAlong
    // goes first, so that the question is put where the target is now.
    if (touch.state == State::Hanging) RideAlong();
    if (touch.state == State::Hanging) End(touch.position);
    if (touch.state == State::Carrying) Carry(finger);
    if (IsDropWaiting() || !GetActive()) return;  // what was dropped may hold the scene
    if (touch.state == State::Waiting && CanTake(touch)) return TakeAwaited();
    if (!finger) return TryAgain();
    if (finger->phase == Touch::Began) {
        touch = {};
        undecided = {finger->position, gameTime.now};
    }
    // With secondsForPinch at 0 the press goes on in the frame in which it began. With 0.1 it is
    // held back until that time is over, the finger lifts, or it moves further than a tap.
    if (undecided && !MayPinch(*finger)) {
        CurrentHandler().HandleBeganPhase(std::exchange(undecided, {})->position);
        if (finger->phase == Touch::Ended) Await(finger);  // what is held waits for its turn
    }
    if (finger->phase == Touch::Moved) touch.hasMoved = true;
    if (touch.state != State::Holding) return;
    touch.position = finger->position;
    if (finger->phase == Touch::Ended || finger->phase == Touch::Canceled) return End(touch.position);
    CurrentHandler().HandleMovedPhase(touch.position);
}

bool InteractHandler::MayPinch(const Touch& finger) {
    // A second finger drops the press; with none pending the answer is true, so HandleTouch passes
    // nothing on.
    if (secondsForPinch > 0 && input.Touches().size() > 1) undecided.reset();
    if (!undecided) return true;
    return finger.phase != Touch::Ended && gameTime.now - undecided->since < secondsForPinch &&
           IsTap(finger.position, undecided->position);
}

bool InteractHandler::IsTap(Vector2 position, Vector2 pressed) const {
    // Measured in the world, not in pixels: a way of (0.2, 0.2) is about 0.28 long and still a
    // tap, (0.3, 0.1) is about 0.32 and a drag.
    constexpr float furthest = 0.3f;  // in units
    return Distance(GetScreenToWorldPosition(position), GetScreenToWorldPosition(pressed)) <= furthest;
}

/// The handler either returns the touch, or leaves its thing hanging.
void InteractHandler::End(Vector2 position) {
    if (touch.type == InteractionType::None) return;  // over already: its thing was used up on the way
    // Set before the handler runs: HangOver reads the position, and if the drop holds the scene,
    // Hold must see Hanging, or it would keep the dropped thing's own touch as a waiting press.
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
    // If the target went from (2, 1) to (2.5, 1) since the last frame, the picture and the let-go
    // point both move by (0.5, 0). HangOver then stores the new places, so that no step is added
    // twice.
    const Vector2 moved = touch.below->Position() - touch.belowAt;
    hanging->Display().SetPosition(hanging->Display().Position() + moved);
    touch.position = Camera::OnScreen(touch.letGoAt + moved);
}

void InteractHandler::StopTouch() {
    RestoreCurrentInteract();  // nothing is left hanging in the air
    Refresh();
    ResetToNoneInteractHandler();
    // Needed after the reset too, which may have moved `next` up into `touch`: that press ends as
    // well.
    touch = next = {};
    undecided.reset();
    OnForceRestore();
}

void InteractHandler::Activate() { isActivated = true; }
void InteractHandler::Deactivate() {
    if (std::exchange(isActivated, false)) StopTouch();
    attempt = {};
}
void InteractHandler::Hold(InputLock& lock) {
    // Copied before StopTouch empties both. Of a hanging drop only the press behind it is kept;
    // another touch becomes a waiting press, to be taken up after the lock.
    TouchCourse kept = touch.state == State::Hanging ? next : touch;
    if (GetActive()) StopTouch();
    if (kept.state != State::None) {
        kept.state = State::Waiting;
        kept.type = InteractionType::None;
        touch = kept;
    }
    // Added last: GetActive above must not count this lock yet, or the running touch would not be
    // stopped.
    locks.Add(lock);
}

void InteractHandler::Refresh() {
    for (auto& [kind, handler] : interactHandlers) handler->Refresh();
}
void InteractHandler::RestoreCurrentInteract() {
    // Before Awake nothing is registered, and CurrentHandler would throw.
    if (!interactHandlers.empty()) CurrentHandler().Restore();
}
void InteractHandler::ResetToNoneInteractHandler() {
    lift = 0;
    // A course without a handler stays: when a drop has held the scene, the Cancel that follows
    // must not wipe the press that Hold kept.
    if (touch.type != InteractionType::None) touch = std::exchange(next, {});
}

Vector2 InteractHandler::GetScreenToWorldPosition(Vector2 screen) const { return Camera::InWorld(screen); }

BaseInteractableObject* InteractHandler::ItemAt(Vector2 world) const {
    auto touched = Pick(world);
    if (!touched || touched->TypeOfInteraction != InteractionType::Drop) return touched;
    // A drop target cannot be taken up itself. Another interactable on its object goes first, then
    // the thing in takesFor, if its collider is on.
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

BaseInteractableObject* InteractHandler::PickToTouch(Vector2 world) const {
    // A direct hit wins, then an answer at the point itself; the points around come last, so that
    // a near miss takes the touch from neither.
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
    if (!Acting::IsAllowed(*thing.object)) return Acting::AnswerTap(*object, GetScreenToWorldPosition(position));
    touch = {.state = State::Waiting, .thing = &thing, .pressedAt = position, .position = position};
    // Stays Waiting without a handler; HandleTouch engages the thing again once CanTake agrees.
    if (thing.locks.Hold()) return;
    touch.state = State::Holding;
    touch.type = type;
    attempt.thing = dynamic_cast<BaseDraggableObject*>(&thing);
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
    // The touch is given back before TapOn runs, so that StopTouch finds no tap under way if TapOn
    // holds the scene. The use is noted before it too, so that a point counted there sparkles at
    // this place.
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

void DragInteractHandler::HandleEndedPhase(Vector2 position) {
    if (!draggedObject) return Cancel();
    // Beside the picture, on the border of a wide window, waits what the player has not seen yet: its edge counts.
    position = {std::clamp(position.x, 0.f, device.screenSize.x), std::clamp(position.y, 0.f, device.screenSize.y)};
    const Drop drop(interactHandler, *draggedObject, interactHandler.GetScreenToWorldPosition(position));
    const Drop::Taker taker = drop.FindTaker();
    // Returns without Cancel and keeps draggedObject, so the touch stays Hanging and is ended
    // again in the next frame.
    if (taker.target && taker.target->locks.Hold()) return interactHandler.HangOver(*taker.target->object);

    // Copied now, since LetGo may hold the scene, which empties the current touch.
    const Vector2 pressedAt = interactHandler.CurrentTouch().pressedAt;
    auto dragged = std::exchange(draggedObject, nullptr);  // a drop may hold input, and must not be cancelled then
    const bool isAnswered = drop.LetGo(taker), wasOnlyTapped = interactHandler.IsTap(position, pressedAt);
    // A thing let go close to where it was pressed gets the answer to a tap there, not that to a
    // wrong drop.
    if (!isAnswered && !wasOnlyTapped)
        drop.AnswerWrong();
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
    // Emptied first, so that a Restore from within these calls finds nothing to put back.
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
        // EndSwipe gets the end point before IsCorrectSwipe is asked. Without a swipe under way
        // all this is skipped, but the touch is still given back.
        swiped->EndSwipe(interactHandler.GetScreenToWorldPosition(position));
        const Vector2 begunAt = swiped->beginPosition;
        interactHandler.NoteUse(*swiped, begunAt);
        if (swiped->IsCorrectSwipe()) {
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
    // An empty list means the whole level. Otherwise all items share one fresh lock, so that a
    // single End in OnDisable frees them together.
    if (of.empty()) return void(lock = InputLock::OnScene(*object));
    lock = {};
    for (auto& thing : of)
        for (auto item : thing->GetAllBelow<BaseInteractableObject>()) lock.Add(*item);
}

COMPONENT(InteractHandler, Component)
COMPONENT(HoldsInput, Component)
