// HomeDecor/Level88: The king's portrait: four strips of the canvas are carousels. The bell hands the picture in, once.
// He does not keep still, so what was right may have to be turned again.
#include <algorithm>
#include <cmath>

#include "core/acting/gesture.h"
#include "core/views/gameplay_screen.h"
#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"
#include "levels/numbered/rooms/home_decor.h"

namespace {

/// Three panels in a row, of which the middle one is seen. A swipe slides a neighbour in.
class level88_Swipe : public BaseSwipeableObject {
  public:
    Ref<Picture> left, right, center;  // the roles rotate as it turns
    std::vector<std::shared_ptr<Art>> sprites;
    int currentIndex = 0, trueIndex = 0;
    float arrowsFrom = 0;         // a tap at least this far from the middle is on an arrow, and turns it; 0: no arrows
    Item::StepList turnActions;   // a turn begins
    Item::StepList shortActions;  // any other tap, or a swipe too short to turn it
    std::vector<Item::StepList> lookActions;  // by picture: dress the king like it
    Ref<Object> tick;                         // shown while it is right, once a hint was asked for

    /// Without a direction no swipe is correct, so that all of them reach ResetSwipe.
    level88_Swipe() { swipeDirection = SwipeDirection::None; }
    void Initialize(Level& level) override;
    void ResetSwipe() override;
    /// Ends a running turn at once.
    void Settle();
    bool IsRight() const { return currentIndex == trueIndex; }
    bool IsAtRest() const { return !isMoving; }
    /// The king changes.
    void MustShow(int index) { Dress(trueIndex = index); }
    void Dress(int index) {
        if (size_t(index) < lookActions.size()) Item::ActionForStepManager::DoAll(*this, lookActions[size_t(index)]);
    }

    FIELDS(level88_Swipe, left, right, center, sprites, currentIndex, trueIndex, arrowsFrom, turnActions, shortActions,
           lookActions, tick)
    REQUIRED(level88_Swipe, left, right, center, sprites)
    OPERATIONS(level88_Swipe, MustShow)

  private:
    void MoveToRight() { Turn(left, right, leftPos, rightPos, Sub(currentIndex)); }
    void MoveToLeft() { Turn(right, left, rightPos, leftPos, Add(currentIndex)); }
    /// `incoming` slides to the centre and pushes that panel to `exit`; `spare` then jumps round to `entry`.
    void Turn(Ref<Picture>& incoming, Ref<Picture>& spare, Vector2 entry, Vector2 exit, int nextIndex);
    void ResetSprite();
    SwipeDirection TappedArrow() const;
    int Count() const { return int(sprites.size()); }
    int Sub(int index) const { return (index + Count() - 1) % Count(); }
    int Add(int index) const { return (index + 1) % Count(); }

    Vector2 leftPos, rightPos, centerPos;  // local
    bool isMoving = false;
    Tween slideIn, slideOut;
};

void level88_Swipe::Initialize(Level&) {
    leftPos = left->object->LocalPosition();
    rightPos = right->object->LocalPosition();
    centerPos = center->object->LocalPosition();
    if (currentIndex < 0 || currentIndex >= Count()) {
        LogError(object->Path() + " starts on a picture that it does not have");
        currentIndex = 0;
    }
    center->art = sprites[size_t(currentIndex)];
    ResetSprite();
}

void level88_Swipe::ResetSwipe() {
    if (isMoving) return;
    SwipeDirection direction = CheckHorizontalSwipe();
    if (direction == SwipeDirection::None) direction = TappedArrow();
    if (direction == SwipeDirection::Right)
        MoveToRight();
    else if (direction == SwipeDirection::Left)
        MoveToLeft();
    else
        Item::ActionForStepManager::DoAll(*this, shortActions);
    BaseSwipeableObject::ResetSwipe();
}

SwipeDirection level88_Swipe::TappedArrow() const {
    constexpr float tapRadius = 0.15f;
    const float x = beginPosition.x - object->Position().x;
    const bool isTap = Distance(beginPosition, endPosition) < tapRadius;
    if (!isTap || arrowsFrom <= 0 || std::abs(x) < arrowsFrom) return SwipeDirection::None;
    return x < 0 ? SwipeDirection::Left : SwipeDirection::Right;
}

void level88_Swipe::Turn(Ref<Picture>& incoming, Ref<Picture>& spare, Vector2 entry, Vector2 exit, int nextIndex) {
    constexpr float seconds = 0.5f;
    isMoving = true;
    slideIn = MoveLocalXTo(*incoming->object, centerPos.x, seconds);
    slideOut = MoveLocalXTo(*center->object, exit.x, seconds).OnDone(this, [this, &incoming, &spare, entry, nextIndex] {
        spare->object->SetLocalPosition(entry);
        std::swap(center, incoming);
        std::swap(incoming, spare);
        currentIndex = nextIndex;
        ResetSprite();
        isMoving = false;
    });
    Item::ActionForStepManager::DoAll(*this, turnActions);
}

void level88_Swipe::Settle() {
    slideIn.Complete();
    slideOut.Complete();
}

void level88_Swipe::ResetSprite() {
    left->art = sprites[size_t(Sub(currentIndex))];
    right->art = sprites[size_t(Add(currentIndex))];
}

class Level_88 : public DecorRoom {
  public:
    std::vector<Ref<level88_Swipe>> level88_swipes;
    Ref<Picture> tut;  // the solution, transparent until a hint is asked for
    Ref<Object> buttonCheck;
    Item::StepList halfActions;   // half of the strips are right, for the first time
    Item::StepList alikeActions;  // all of them have become right
    Item::StepList trialActions;  // he has put on what a wrong strip shows, until they are over
    Ref<Object> blot;             // may be null; lies on a wrong strip once the picture was judged

    Level_88() { secondsAfterWin = secondsAfterLose = 1; }
    void Initialize() override {
        DecorRoom::Initialize();
        if (auto screen = GameplayScreen::Current()) screen->ActiveProgressBar(false);
    }
    void Update() override;
    bool ShowTut() override {
        FadeTo(*tut, 1, 0.5f);
        return true;
    }
    std::string HelpInScene() const override { return IsSolutionShown() ? "" : "solution"; }
    bool IsSolutionShown() const { return tut->Alpha() > 0; }
    /// Judges the picture. Only the first press counts.
    void ButtonCheck();
    /// The king tries on what a wrong strip shows, another one each time. The last one hops instead.
    Task TryOn();

    FIELDS(Level_88, level88_swipes, tut, buttonCheck, halfActions, alikeActions, trialActions, blot)
    REQUIRED(Level_88, tut, buttonCheck)
    OPERATIONS(Level_88, ButtonCheck, TryOn)

  protected:
    const FinalMessage& TimeoutMessage() const override { return finalMessageTimeout; }

  private:
    size_t nextTrial = 0;
    bool isTryingOn = false;
    bool wasHalfDone = false, wasAlike = false;
};

void Level_88::Update() {
    DecorRoom::Update();
    if (!IsStarted() || IsEnding() || IsPaused) return;
    auto isRight = [](auto& strip) { return strip->IsAtRest() && strip->IsRight(); };
    const auto right = std::ranges::count_if(level88_swipes, isRight), all = std::ssize(level88_swipes);
    if (right * 2 >= all && !std::exchange(wasHalfDone, true)) Item::ActionForStepManager::DoAll(*this, halfActions);
    if (!std::exchange(wasAlike, right == all) && wasAlike) Item::ActionForStepManager::DoAll(*this, alikeActions);
    for (auto& strip : level88_swipes)
        if (strip->tick) strip->tick->SetShown(IsSolutionShown() && isRight(strip));
}

Task Level_88::TryOn() {
    if (isTryingOn) co_return;
    const auto wrong = std::ranges::count_if(level88_swipes, [](auto& strip) { return !strip->IsRight(); });
    for (size_t i = 0; i < level88_swipes.size(); ++i) {
        auto strip = level88_swipes[nextTrial++ % level88_swipes.size()];
        if (strip->IsRight()) continue;
        if (wrong == 1) {  // in the last wrong thing he would look like his picture
            Acting::PlayGesture(*strip->center->object, "land");
            co_return;
        }
        isTryingOn = true;
        strip->Dress(strip->currentIndex);
        co_await Item::ActionForStepManager::DoAll(*this, trialActions);
        strip->Dress(strip->trueIndex);
        isTryingOn = false;
        co_return;
    }
}

void Level_88::ButtonCheck() {
    if (IsEnding()) return;
    // A strip that is still sliding is judged by the picture that the player will see.
    for (auto& strip : level88_swipes) strip->Settle();
    const auto wrong = std::ranges::find_if(level88_swipes, [](auto& strip) { return !strip->IsRight(); });
    const bool isRight = wrong == level88_swipes.end();
    if (!isRight && blot) blot->SetPosition((*wrong)->object->Position());
    ScaleTo(*buttonCheck, {0, 0}, 1).Ease(Ease::InBack);
    isRight ? Win() : Lose();
}

}  // namespace

COMPONENT(level88_Swipe, BaseSwipeableObject)
COMPONENT(Level_88, DecorRoom)
