/*
 * Drives objects that change their look when tapped and are dragged to a target, and a room that
 * plays two sets of them in turn. Pressed, Held and Released gather one finger stroke, and LetGo
 * turns it into one outcome. Methods mostly set currentTargetPos, and Update moves the object
 * towards it. Complete marks the object before it runs `function`, whose steps can call the room's
 * CheckCompleteState operations. The room must set holdsLook and neighbours before play, and
 * isStart keeps the objects of a scene still until their turn.
 */
#include "levels/numbered/rooms/two_scene_room.h"

#include "core/acting/gesture.h"
#include "core/audio/audio_ctrl.h"
#include "core/characters/delay_action.h"
#include "core/views/gameplay_screen.h"

using Item::ActionForStepManager::DoAll;

// Objects

void TapDragHandler::Validate(const Data& fields) const {
    // An object without sprites still counts as having one look, so 0 is valid for it. With three
    // sprites, 0 to 2 pass.
    if (idComplete < 0 || idComplete >= std::max(1, int(sprites.size())))
        Reader::Problem(fields, "idComplete is none of its sprites");
}

// Runs a second time for the objects of the second scene, after the slide: home and the resting
// place are world positions, so they must be read where the object ends up.
void TapDragHandler::Initialize() {
    sr = Get<Renderer>();
    if (sr) originalSortingOrder = sr->Order();
    if (carrier) object->SetPosition(carrier->Position());
    currentTargetPos = restingPlace = home = object->Position();
    id = 0;
    SwitchSprite(id);
    isComplete = isStart = false;
}

void TapDragHandler::Update() {
    // A completed object no longer follows its carrier, or it would be drawn away from its target.
    if (carrier && !isComplete) RestAt(carrier->Position());
    if (!isStart) return;
    // Covers a share of the remaining distance: at followSpeed 10, a frame of 0.02 s closes a
    // fifth of it. The clamp stops a frame longer than 0.1 s from overshooting.
    object->SetPosition(Mix(object->Position(), currentTargetPos, std::clamp(gameTime.delta * followSpeed, 0.f, 1.f)));
}

void TapDragHandler::SwitchSprite(int index) {
    if (auto picture = Get<Picture>(); picture && index >= 0 && index < std::ssize(sprites))
        picture->art = sprites[size_t(index)];
}

// With givesWay set, it refuses the finger if a usable neighbour there does not give way itself,
// or is drawn above it. IsTouchingSprite is tested first because it is false without a renderer,
// which the comparison of orders needs.
bool TapDragHandler::Contains(Vector2 place) const {
    auto goesFirst = [&](const TapDragHandler* other) {
        return other != this && other->object->IsActive() && other->IsUsable() && other->IsTouchingSprite(place) &&
               (!other->givesWay || other->sr->Order() > sr->Order());
    };
    return IsTouchingSprite(place) && !(givesWay && std::ranges::any_of(neighbours, goesFirst));
}

void TapDragHandler::Pressed(Vector2 place) {
    constexpr int heldOrder = 100;
    isDragging = false;
    touchStartPos = turnedAt = farthest = place;
    turns = 0;
    sr->SetOrder(heldOrder);
}

void TapDragHandler::Held(Vector2 place) {
    if (!isDragging && Distance(place, touchStartPos) > dragThreshold) isDragging = true;
    if (isDragging) currentTargetPos = place;
    NoteTurns(place);
}

// Counts a turn once the finger has come back more than shortestStroke from its farthest point, so
// a slight tremble does not count. From 0 to 1 and back to 0.7, the way back is 0.3: the turn is
// noted at 1, and measuring goes on from there.
void TapDragHandler::NoteTurns(Vector2 place) {
    constexpr float shortestStroke = 0.2f;
    if (Distance(place, turnedAt) >= Distance(farthest, turnedAt)) {
        farthest = place;
    } else if (Distance(place, farthest) > shortestStroke) {
        turnedAt = std::exchange(farthest, place);
        ++turns;
    }
}

void TapDragHandler::Released(Vector2 place, bool isCancelled) {
    sr->SetOrder(originalSortingOrder);
    currentTargetPos = restingPlace;
    // To rub or to tickle it is as good as a tap; to carry it off and back is not.
    constexpr int fewestTurns = 3;
    constexpr float near = 1;
    if (turns >= fewestTurns && Distance(place, touchStartPos) < near) isDragging = false;
    // A cancelled touch has its order and target restored above, but has no outcome. A tap soon
    // after the right look appeared is dropped, so that it does not cycle past it; with holdsLook
    // 0 none is dropped.
    if (isCancelled || (!isDragging && IsReady() && gameTime.now - readySince < holdsLook)) return;
    LetGo(place);
}

void TapDragHandler::Tap() {
    if (!isStart || isComplete || IsHeld()) return;
    isDragging = false;
    LetGo(object->Position());
}

// The order of the cases matters. A tap changes the look first, so the tests below see the new id,
// and a tap on an object in its place can complete it. The spoiler is asked before completion,
// since both need the right look.
void TapDragHandler::LetGo(Vector2 place) {
    if (!isDragging) ShowNextLook();
    const Vector2 at = isDragging ? place : object->Position();  // the picture trails behind a quick finger
    constexpr float held = 0.3f;
    // A carrier may pass near the target. A tap on an object still within 0.3 of its carrier
    // therefore does not count as in place.
    const bool isCarriedPast = !isDragging && carrier && Distance(at, carrier->Position()) < held;
    const bool isInPlace = !isCarriedPast && Distance(at, posTarget->Position()) <= disComplete;
    if (isInPlace && IsSpoilt())
        TryOut(spoiltActions, posTarget->Position());
    else if (isInPlace && id == idComplete)
        Complete();
    else if (isDragging && isInPlace && id < std::ssize(trialActions))
        TryOut(trialActions[size_t(id)], posTarget->Position());
    else if (auto other = std::ranges::find_if(
                 otherPlaces,
                 [&](auto& one) { return one->IsActive() && Distance(at, one->Position()) <= disComplete; });
             isDragging && !isInPlace && other != otherPlaces.end())
        TryOut(missActions, (*other)->Position());
    else if (isDragging)
        DoAll(*this, missActions);
    else if (id < std::ssize(lookActions))
        DoAll(*this, lookActions[size_t(id)]);
}

Task TapDragHandler::TryOut(std::reference_wrapper<Item::StepList> steps, Vector2 place) {
    currentTargetPos = place;
    co_await DoAll(*this, steps);
    // During the steps a hint may have completed it or a finger taken it, and then the target is
    // theirs. The resting place is read only now, as a carrier may have moved it meanwhile.
    if (!isComplete && !IsHeld()) currentTargetPos = restingPlace;
}

void TapDragHandler::Leave() {
    isComplete = false;
    KeepAtHome();
}

void TapDragHandler::Slip() {
    if (!isComplete || !isStart) return;
    isComplete = false;
    KeepAt(posTarget->Position());
    // Adding Looks() keeps the remainder from going negative: of three looks, idComplete 2 gives
    // 1, and idComplete 0 gives 2. As it rests at posTarget, the next tap brings the right look
    // and LetGo completes it.
    SwitchSprite(id = (idComplete + Looks() - 1) % Looks());
    Acting::PlayGesture(*object, "land");
    DoAll(*this, slipActions);
}

void TapDragHandler::ShowNextLook() {
    id = (id + 1) % Looks();
    SwitchSprite(id);
    readySince = gameTime.now;
    Acting::PlayGesture(*object, "land");
    AudioCtrl::Instance().PlayOneShot(tap);
}

// The hold has to end before Complete, because Released sets the target back to the resting place.
void TapDragHandler::PlayTut() {
    CancelHold();
    SwitchSprite(id = idComplete);
    Complete();
}

HandMove TapDragHandler::NextMove() const {
    if (!IsUsable()) return {};
    // Asked first, because a spoilt object already has its right look and would otherwise be shown
    // as ready to move.
    if (NeedsRemedy()) return {remedy, nullptr};
    const bool restsInPlace = Distance(restingPlace, posTarget->Position()) <= disComplete;
    return {object, id == idComplete && !restsInPlace ? posTarget : nullptr};
}

void TapDragHandler::Complete() {
    // Set before `function` runs, as a check called from there must already count this object as
    // done.
    isComplete = true;
    currentTargetPos = posTarget->Position();
    DelayAction::SparkleAt(currentTargetPos, *object->Parent(), {0.8f, 0.8f});
    DoAll(*this, function);
    AudioCtrl::Instance().PlayOneShot(collect);
}

// The room

static bool IsDone(const std::vector<Ref<TapDragHandler>>& objects) {
    // An empty list counts as done.
    return std::ranges::all_of(objects, [](auto& one) { return one->isComplete; });
}

void TwoSceneRoom::Initialize() {
    DecorRoom::Initialize();
    // Gathered in a pass of its own, so that each object gets the full list of neighbours, across
    // both scenes and the extras.
    std::vector<TapDragHandler*> all;
    for (auto objects : {&tapDragHandlerScene1, &tapDragHandlerScene2, &extrasScene1, &extrasScene2})
        for (auto& one : *objects) all.push_back(one.Get());
    for (auto objects : {&tapDragHandlerScene1, &tapDragHandlerScene2, &extrasScene1, &extrasScene2})
        for (auto& one : *objects) {
            one->holdsLook = holdsLook;
            one->neighbours = all;
            one->Initialize();
        }
    if (auto screen = GameplayScreen::Current()) screen->ActiveProgressBar(false);
}

void TwoSceneRoom::Begin() {
    DecorRoom::Begin();
    for (auto objects : {&tapDragHandlerScene1, &extrasScene1})
        for (auto& one : *objects) one->isStart = true;
}

TapDragHandler* TwoSceneRoom::Next() const {
    auto& objects = OpenScene();
    auto open = std::ranges::find_if(objects, [](auto& one) { return !one->isComplete; });
    return open == objects.end() ? nullptr : open->Get();
}

std::string TwoSceneRoom::HelpInScene() const { return Next() ? Next()->object->Path() : ""; }

bool TwoSceneRoom::ShowTut() {
    auto next = Next();
    if (!next || IsEnding()) return true;
    if (!next->isStart) return false;  // a hint taken during the switch waits for the second scene
    // Only the last open object of the second scene is left to the player; extras do not count.
    const bool isLast = showsLastStep && idScene == 1 &&
                        std::ranges::count_if(OpenScene(), [](auto& one) { return !one->isComplete; }) == 1;
    if (!next->helpText.empty()) ShowToastMessageById(next->helpText, 4);
    if (isLast || next->NeedsRemedy()) {
        ResetHintRecommendation();  // its hand is the same one
        explained = next;
    } else {
        next->PlayTut();
    }
    return true;
}

void TwoSceneRoom::Update() {
    DecorRoom::Update();
    if (explained && explained->isComplete) explained = nullptr;
    hand.Show(explained && !IsPaused && !IsEnding() ? explained->NextMove() : HandMove());
}

void TwoSceneRoom::CheckCompleteState1() {
    // idScene changes before the steps run, so a repeated call cannot start the switch twice. From
    // here on OpenScene gives the second list, whose objects are not in play until the slide is
    // over.
    if (idScene != 0 || !IsDone(tapDragHandlerScene1)) return;
    idScene = 1;
    DoAll(*this, scene1DoneActions);
    LeaveScene1();
}

Task TwoSceneRoom::LeaveScene1() {
    // Lives in the coroutine's frame, so it is held until SwitchScene2 has finished.
    const auto acted = HoldClock();
    co_await SwitchScene2();
}

void TwoSceneRoom::CheckCompleteState2() {
    if (IsDone(tapDragHandlerScene2)) Win();
}

Task TwoSceneRoom::SlideToScene2() {
    constexpr float secondSceneX = -6.38f;
    for (auto objects : {&tapDragHandlerScene1, &extrasScene1})
        for (auto& one : *objects) one->isStart = false;
    DoAll(*this, slideActions);
    co_await MoveLocalXTo(*subwayPos, secondSceneX, 1).Ease(Ease::Linear);
    for (auto objects : {&tapDragHandlerScene2, &extrasScene2})
        for (auto& one : *objects) {
            one->Initialize();
            one->isStart = true;
        }
    if (!IsEnding()) DoAll(*this, scene2Actions);
}

/// Does nothing. Scenes may use it.
class ActionEndState : public Component {};

COMPONENT(TapDragHandler, PointerReader)
COMPONENT(ActionEndState, Component)
COMPONENT(TwoSceneRoom, DecorRoom)
