/*
 * Slides pairs of things in from both sides, one pair per turn, and asks for the result when no
 * pair is left or the special thing has been delivered. PlayTurns is the outer coroutine and
 * awaits SlideIn for each pair; both move things through Move. The touch controls steer that
 * movement through shared state: isPaused and isWaiting stop it, pace quickens it. Initialize has
 * to run before Begin, because it gives the controls their level, and Begin starts the turns.
 */
#include "levels/numbered/level_choose_base.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/acting/gesture.h"
#include "core/level/screen_pieces.h"
#include "engine/animation/tween.h"
#include "engine/base/log.h"
#include "engine/physics/physics.h"

using Item::ActionForStepManager::DoAll;

// Level

void LevelChooseBase::Initialize() {
    StagedLevel::Initialize();
    turnControl = object->GetBelow<TurnControlBase>();
    for (auto moved : object->GetAllBelow<SidewaysDrag>()) moved->Initialize(*this);
    for (auto thing : object->GetAllBelow<SlidingThing>()) thing->level = this;
    if (!Get<ProgressNumber>()) object->Add<ProgressNumber>().key = turnKey;
    // IncreaseTurn counts up before it shows the number, so 0 here makes the first turn 1. It
    // needs the ProgressNumber added above.
    turn = 0;
    IncreaseTurn();
}

void LevelChooseBase::Begin() {
    StagedLevel::Begin();
    if (turnControl) turnControl->Initialize(*this);
}

void LevelChooseBase::IncreaseTurn() {
    Get<ProgressNumber>()->SetNumber(++turn);
    ResetHintRecommendation();  // whoever gets on is not stuck
}

// The pointer leads into `hints` itself, so it holds as long as that vector is not resized. Null
// when each hint is unset, passed or suggested.
Hint* LevelChooseBase::GetHint() {
    auto isOpen = [](const Hint& hint) { return hint.IsSet() && !hint.IsPassed && !hint.IsSuggested; };
    auto next = std::ranges::find_if(hints, isOpen);
    return next == hints.end() ? nullptr : &*next;
}

// Turns

void TurnControlBase::Initialize(LevelChooseBase& owner) {
    level = &owner;
    isPaused = isWaiting = isLastTurn = false;
    // Index 0 is where a side starts, index 1 where it stops. With fewer places no turn begins.
    if (leftPos.size() < 2 || rightPos.size() < 2)
        return LogError(object->Path() + " needs two places on each side, to come from and to stop");
    turnCoroutine = PlayTurns();
}

Routine TurnControlBase::PlayTurns() {
    size_t next = 0;
    bool isFirst = true;
    // The breath stands in the loop's step, so `continue` takes it too. With three pairs the turn
    // goes 1, 2, 3, and OnPairsOver follows the third at once, before the breath.
    for (const auto pairs = Pairs(); next < pairs.size() && !level->IsEnding(); co_await Seconds(breathSeconds)) {
        sliding = pairs[next];
        const Ref<Object> both = sliding.left->Parent();
        // Hurry may have quickened the pair before.
        pace = 1;
        both->Show();
        sliding.left->SetPosition(leftPos[0]->Position());
        sliding.right->SetPosition(rightPos[0]->Position());
        OnPairComes(next);
        if (std::exchange(isFirst, false)) WaitForPlayer();
        // Kept in a member so that PlaySpecialFood can stop the slide as well as the loop that
        // awaits it.
        eachTurnCoroutine = SlideIn();
        co_await eachTurnCoroutine;

        both->Hide();
        isPaused = false;  // a finger that touched one at the last moment is not heard when it lets go
        DoAll(*this, stopActions);
        OnPairStopped(next);
        if (ComesAgain(next)) continue;
        if (++next < pairs.size())
            level->IncreaseTurn();
        else
            OnPairsOver();
    }
}

Routine TurnControlBase::SlideIn() {
    constexpr float trembles = 1.8f;
    const Vector2 leftEnd = leftPos[1]->Position(), rightEnd = rightPos[1]->Position();
    // Splits the way so that the speed stays the same: 6 seconds give 4.2 for the first 0.7 of it
    // and 1.8 for the rest. At 1.8 seconds or less the first part is empty and the trembling
    // starts at once.
    const float steady = std::max(0.f, slideSeconds - trembles), part = steady > 0 ? steady / slideSeconds : 0;
    co_await MoveBoth(sliding.left, Mix(leftPos[0]->Position(), leftEnd, part), sliding.right,
                      Mix(rightPos[0]->Position(), rightEnd, part), steady);
    // A hurried pair does not tremble.
    if (pace == 1) {
        for (auto& thing : {sliding.left, sliding.right}) Acting::PlayGesture(*thing, loosens.Find(""));
        DoAll(*this, loosensActions);
    }
    co_await MoveBoth(sliding.left, leftEnd, sliding.right, rightEnd, slideSeconds - steady);
}

Routine TurnControlBase::MoveTo(Ref<Object> obj, Vector2 target, float duration) {
    return Move({{obj, obj->Position(), target}}, duration);
}
Routine TurnControlBase::MoveBoth(Ref<Object> objA, Vector2 targetA, Ref<Object> objB, Vector2 targetB,
                                  float duration) {
    return Move({{objA, objA->Position(), targetA}, {objB, objB->Position(), targetB}}, duration);
}
// Places come from the elapsed time, not from where the things are, so a drag in between leaves no
// trace. Time stands still while paused. A duration of 0 puts them at their targets without
// waiting for a frame.
Routine TurnControlBase::Move(std::vector<Way> ways, float duration) {
    for (float elapsed = 0; elapsed < duration;) {
        // The last turn ignores isWaiting: the halves can meet before any touch has called GoOn,
        // and the special thing must still move.
        if (!isPaused && (!isWaiting || isLastTurn) && level->IsPlaying()) {
            for (auto& way : ways) way.object->SetPosition(Mix(way.from, way.to, elapsed / duration));
            elapsed += gameTime.delta * pace;
        }
        co_await NextFrame();
    }
    for (auto& way : ways) way.object->SetPosition(way.to);
}

void TurnControlBase::Hurry() {
    constexpr float quickly = 14;
    if (!isLastTurn) pace = quickly;
}

Task TurnControlBase::Deliver(Ref<Object> thing, Acting::Place to, float seconds, float size) {
    constexpr float arcHeight = 0.35f;
    const Ref<Object> pair = thing->Parent();
    const Vector2 from = thing->Position(), restsAt = thing->LocalPosition(), scale = thing->LocalScale();
    // Its pair is hidden, so it travels as a child of this object. Parent, place and scale are put
    // back at the end, ready for the pair to come again.
    thing->SetParent(*object);
    ScaleTo(*thing, scale * size, seconds).Ease(Ease::InQuad);
    co_await Change(*thing, "delivery", 0, 1, seconds, [=, this](float part) {
        // The arc is highest halfway: 4 * 0.35 * 0.5 * 0.5 = 0.35. The target is asked for at each
        // step, so a moving one is followed.
        thing->SetPosition(Mix(from, to.In(*object), part) + Vector2{0, 4 * arcHeight * part * (1 - part)});
    }).Ease(Ease::Linear);
    thing->SetParent(*pair);
    thing->SetLocalPosition(restsAt);
    thing->SetLocalScale(scale);
}

void TurnControlBase::PlaySpecialFood(Vector2 from) {
    // With the loop stopped, OnPairsOver is not reached; the result then comes through
    // OnSpecialGiven.
    turnCoroutine.Stop();
    eachTurnCoroutine.Stop();
    isLastTurn = true;
    pace = 1;
    OnSpecialStarted();
    GiveSpecial(from);
    DoAll(*this, mergeActions);
}
Routine TurnControlBase::GiveSpecial(Vector2 from) {
    const auto acted = level->HoldClock();
    const Vector2 to = centerDestination->Position();
    lastTurnObject->SetPosition(from);
    lastTurnObject->Show();
    // Time grows with distance, so the speed is constant: 2.5 units take 3 seconds.
    co_await MoveTo(lastTurnObject, to, Distance(from, to) * specialSecondsPerUnit);
    lastTurnObject->Hide();
    OnSpecialGiven();
}

// What slides in

bool SlidingThing::IsUsable() const {
    if (!level || !level->IsPlaying()) return false;
    auto& turns = *level->turnControl;
    return turns.isServed && turns.IsSliding(*object) && !turns.IsLastTurn();
}

bool SlidingThing::Contains(Vector2 place) const {
    constexpr float reach = 0.65f, middle = 0.45f;
    const Vector2 at = object->Position();
    // The sides are told apart by the sign of x. For a thing at (-3, 1), a touch at (-1, 1.5)
    // counts, one at (-0.3, 1) is too near the middle.
    return place.x * at.x > 0 && std::abs(place.x) > middle && std::abs(place.y - at.y) < reach;
}

void SlidingThing::OnPress(Vector2 place) {
    pressedAt = place;
    heldFrom = object->Position();
    // Otherwise Move would pull the thing away from the finger in each frame.
    level->turnControl->isPaused = true;
    level->turnControl->GoOn();
    DoAll(*level->turnControl, level->turnControl->touchActions);
}
void SlidingThing::OnHold(Vector2 place) {
    if (IsUsable()) object->SetPosition(heldFrom + place - pressedAt);
}
void SlidingThing::OnRelease(Vector2 place) {
    constexpr float beyondMiddle = 0.3f;
    // Comes before the check, so the turns go on even if the thing can no longer be used.
    OnCancel();
    if (!IsUsable()) return;
    // From x = -2, letting go at 0.5 gives it across; at 0.2 it is still chosen, but not given
    // across.
    level->turnControl->OnChosen(*object, place.x * heldFrom.x < 0 && std::abs(place.x) > beyondMiddle);
    level->turnControl->Hurry();
}
void SlidingThing::OnCancel() {
    object->SetPosition(heldFrom);
    level->turnControl->isPaused = false;
}

// What the player moves

void SidewaysDrag::Initialize(LevelChooseBase& owner) {
    level = &owner;
    originPos = object->Position();
}

bool SidewaysDrag::Contains(Vector2 place) const {
    auto collider = Get<Collider>();
    // Another collider picked at that place keeps the touch from this one.
    return collider && physics.Pick(place) == collider;
}

void SidewaysDrag::OnPress(Vector2 place) {
    // Keeps the grip where the finger took hold, so the thing does not jump to it.
    offset = object->Position().x - place.x;
    DoAll(*this, pressActions);
}

void SidewaysDrag::OnHold(Vector2 place) {
    if (!IsUsable()) return;
    const Rect strip = bound->Bounds();
    MoveToX(std::max(strip.min.x + Margin(), std::min(strip.max.x - Margin(), place.x + offset)));
}
void SidewaysDrag::MoveToX(float x) { object->SetPosition({x, object->Position().y}); }

void CharacterBase::Initialize(LevelChooseBase& owner) {
    SidewaysDrag::Initialize(owner);
    figure = Get<Renderer>();
    if (figure) originLayer = figure->Order();
}

float CharacterBase::Margin() const {
    constexpr float overhang = 0.5f;
    // A figure 2 wide gets a margin of 0.5, so half a unit of it may hang over the edge of the
    // strip.
    return (figure ? figure->Bounds().Size().x / 2 : 0) - overhang;
}

void CharacterBase::OnPress(Vector2 place) {
    constexpr int inFront = 20;
    SidewaysDrag::OnPress(place);
    level->turnControl->GoOn();
    if (figure) figure->SetOrder(inFront);
}
// A cancelled touch comes here too, through SidewaysDrag::OnCancel, so the order is restored in
// both cases.
void CharacterBase::OnRelease(Vector2 place) {
    SidewaysDrag::OnRelease(place);
    RestoreOrder();
}
void CharacterBase::RestoreOrder() {
    if (figure) figure->SetOrder(originLayer);
}

// The special thing

float SpecialHalf::Gap() const { return std::abs(Apart()) - 2 * (Apart() < 0 ? -Moved() : Moved()); }

void SpecialHalf::OnPress(Vector2 place) {
    isHeld = true;
    SidewaysDrag::OnPress(place);
    level->turnControl->isPaused = true;
}

void SpecialHalf::OnHold(Vector2 place) {
    if (!isHeld || !IsUsable()) return;
    SidewaysDrag::OnHold(place);
    // Halves at -2 and 2 are 4 apart. Moving one by 1 moves the other by -1: the gap is 2, the
    // approach 0.25 and alpha 0.75. They merge once the gap is below 0.1, also when it is
    // negative.
    anotherFood->MoveToX(anotherFood->originPos.x - Moved());
    const float approach = Apart() == 0 ? 0 : Moved() / Apart();
    if (approach > 0) alpha = anotherFood->alpha = std::max(0.5f, 1 - approach);
    if (Gap() < meetsWithin) Merge();
}

void SpecialHalf::OnRelease(Vector2) {
    if (isHeld && IsUsable() && Gap() < meetsWithinWhenLetGo) return Merge();
    OnCancel();
}

void SpecialHalf::OnCancel() {
    // After Merge the finger may still be down; its release must not bring the halves back.
    if (!std::exchange(isHeld, false)) return;
    ComeBack();
    anotherFood->ComeBack();
    level->turnControl->isPaused = false;
}

void SpecialHalf::ComeBack() {
    object->SetPosition(originPos);
    alpha = 1;
}

void SpecialHalf::Merge() {
    isHeld = anotherFood->isHeld = false;
    object->Hide();
    anotherFood->object->Hide();
    // Must come first: Move stands still while isPaused, and the special thing would not set out.
    level->turnControl->isPaused = false;
    level->turnControl->PlaySpecialFood(Mix(originPos, anotherFood->originPos, 0.5f));
}

COMPONENT(LevelChooseBase, StagedLevel)
COMPONENT(TurnControlBase, Component)
COMPONENT(SlidingThing, Control)
COMPONENT(SidewaysDrag, Control)
COMPONENT(CharacterBase, SidewaysDrag)
COMPONENT(SpecialHalf, SidewaysDrag)
