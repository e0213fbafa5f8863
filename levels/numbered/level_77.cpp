// Level/Level77: Two clowns become what they eat. Turn after turn a pair of foods slides in, and each eats what comes
// from its side. The ringmaster's pie ends the turns at any time, and wins if both are clowns by then.
#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "core/audio/audio_ctrl.h"
#include "core/processors/level_processors.h"
#include "core/touch/reactions.h"
#include "core/views/gameplay_screen.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"
#include "levels/numbered/level_choose_base.h"

using Item::ActionForStepManager::DoAll;

enum class WeightState : int { Thin, Normal, Fat };  // a carrot, a clown, a melon
enum class PosState : int { Left, Right };
enum class Gender : int { Male, Female };
enum class FoodType : int { Healthy, Unhealthy };  // makes thinner, or fatter

namespace {

constexpr float toastSeconds = 3;

void HideHand() {
    if (auto screen = GameplayScreen::Current()) screen->DeactiveHandTut();
}

class Food_77 : public SlidingThing {
  public:
    FoodType foodType = FoodType::Healthy;
    Ref<Object> snack;  // flies to the mouth; else it is eaten where it stops

    void OnPress(Vector2 place) override {
        SlidingThing::OnPress(place);
        HideHand();
    }
    void OnRelease(Vector2 place) override;

    FIELDS(Food_77, foodType, snack)
};

class FoodSpecial_77 : public SpecialHalf {
  public:
    Item::StepList refusedActions;  // let go far below its strip, as for a clown

    void OnHold(Vector2 place) override {
        if (!IsRefusedAt(place)) SpecialHalf::OnHold(place);
    }
    void OnRelease(Vector2 place) override {
        if (!IsHeld() || !IsUsable() || !IsRefusedAt(place)) return SpecialHalf::OnRelease(place);
        OnCancel();
        DoAll(*this, refusedActions);
    }

    FIELDS(FoodSpecial_77, refusedActions)

  private:
    bool IsRefusedAt(Vector2 place) const {
        constexpr float reach = 0.8f;
        return !refusedActions.empty() && place.y < originPos.y - reach;
    }
};

struct FoodPair {
    Ref<Food_77> foodA, foodB;  // left and right

    FIELDS(FoodPair, foodA, foodB)
    REQUIRED(FoodPair, foodA, foodB)
};

class Character_77 : public CharacterBase {
  public:
    WeightState weightState = WeightState::Normal;
    PosState posState = PosState::Left;
    Gender gender = Gender::Male;
    Ref<Character_77> anotherCharacter;
    Sound::Clip balanceSound, unbalanceSound;
    Item::StepList thinActions, normalActions, fatActions;  // what it has eaten has changed it into this
    Item::StepList sameActions;                             // or has changed nothing
    Item::StepList swapActions;                             // this one was dragged past the other
    Item::StepList luredActions;                            // or has come over to what was held out to it
    float hopSeconds = 0;                                   // of the way to their new places
    Ref<Collider> car;                                      // where it can be dropped
    Item::StepList carActions;

    /// Eats the food of its side.
    void ChangeSkeleton(const Food_77& foodA, const Food_77& foodB);
    bool IsBalanced() const { return weightState == WeightState::Normal; }
    bool IsThin() const { return weightState == WeightState::Thin; }
    void SetFlipX();
    /// Both change places.
    void Swap();
    void HopToOrigin();

    void OnPress(Vector2 place) override;
    void OnHold(Vector2 place) override;
    void OnRelease(Vector2 place) override;

    FIELDS(Character_77, weightState, posState, gender, anotherCharacter, balanceSound, unbalanceSound, thinActions,
           normalActions, fatActions, sameActions, swapActions, luredActions, hopSeconds, car, carActions)
    REQUIRED(Character_77, anotherCharacter)

  private:
    Task Swallow(Ref<Object> snack, bool isChanged);
    void CheckAndChangeCharacter();
    Task TryCar();

    Tween hop;
    Handle trying;
};

class TurnControl_77 : public TurnControlBase {
  public:
    std::vector<FoodPair> foodPairs;
    Ref<Skeleton> oldPerson;
    Sound::Clip eatenSound, notEatSound;
    Ref<Character_77> boy, girl;

    void Update() override;
    /// There is time for the pie: whoever wants to eat on has to touch the food.
    void WaitIfBothFit() {
        if (BothFit()) WaitForPlayer();
    }

    FIELDS(TurnControl_77, foodPairs, oldPerson, eatenSound, notEatSound, boy, girl)
    REQUIRED(TurnControl_77, oldPerson, boy, girl)

  protected:
    std::vector<Pair> Pairs() const override;
    void OnPairComes(size_t) override { WaitIfBothFit(); }
    void OnPairStopped(size_t index) override;
    void OnChosen(const Object& thing, bool isGivenAcross) override;
    void OnPairsOver() override;
    void OnSpecialGiven() override;

  private:
    bool BothFit() const { return boy->IsBalanced() && girl->IsBalanced(); }
    /// From two fat ones to a fat and a thin one, who only have to swap their food, and to two who fit.
    int Progress() const;
};

class Level_77 : public LevelChooseBase {
  public:
    std::vector<Ref<Character_77>> characters;
    Ref<Processable::ShowTutorialProcessor> showTutorialProcessor;

    Level_77() { turnKey = "level_77_turn"; }
    void Begin() override {
        LevelChooseBase::Begin();
        if (showTutorialProcessor) showTutorialProcessor->Do();
    }
    void CheckResult() override {
        const bool bothFit = std::ranges::all_of(characters, [](auto& clown) { return clown->IsBalanced(); });
        bothFit && turnControl->IsLastTurn() ? Win() : Lose();
    }

    /// Also one that was told before: each may be needed again.
    Hint* GetHint() override { return Hint::FirstOpen(GetHints()); }

    FIELDS(Level_77, characters, showTutorialProcessor)

  protected:
    void OnWon() override { HideHand(); }
    void OnLost() override { HideHand(); }
};

// Eating

/// Let go neither where it rolls nor on a clown, it goes back, and whoever was offered it answers.
void Food_77::OnRelease(Vector2 place) {
    constexpr float reach = 0.8f;
    const bool isOnItsWay = std::abs(place.y - level->turnControl->leftPos[0]->Position().y) < reach;
    auto isThere = [&](const Character_77* clown) { return clown->Contains(place); };
    if (isOnItsWay || std::ranges::any_of(level->object->GetAllBelow<Character_77>(), isThere))
        return SlidingThing::OnRelease(place);
    OnCancel();
    Acting::AnswerTap(*level->object, place);
}

void Character_77::ChangeSkeleton(const Food_77& foodA, const Food_77& foodB) {
    const Food_77& food = posState == PosState::Left ? foodA : foodB;
    const WeightState before = weightState;
    if (food.foodType == FoodType::Unhealthy) {
        weightState = before == WeightState::Thin ? WeightState::Normal : WeightState::Fat;
    } else {
        const bool wasFat = before == WeightState::Fat;
        AudioCtrl::Instance().PlayOneShot(wasFat ? balanceSound : unbalanceSound);
        level->ShowToastMessageById(wasFat ? "sub_des_077_1" : "sub_des_077_2", toastSeconds);
        weightState = wasFat ? WeightState::Normal : WeightState::Thin;
    }
    Swallow(food.snack, weightState != before);
}

Task Character_77::Swallow(Ref<Object> snack, bool isChanged) {
    if (snack) co_await level->turnControl->Deliver(snack, {object, "mouth", {}, true}, 0.4f, 0.5f);
    constexpr const char* animations[] = {"Thin", "Basic", "Beo"};  // by WeightState
    auto& body = Get<Skeleton>()->Body();
    if (auto animation = animations[int(weightState)]; body.Playing() != animation) body.Play(animation, true);
    if (level->IsEnding()) co_return;
    Item::StepList* actions[] = {&thinActions, &normalActions, &fatActions};
    DoAll(*this, isChanged ? *actions[int(weightState)] : sameActions);
}

// Swapping

void Character_77::OnPress(Vector2 place) {
    trying.Stop();
    hop.Complete();
    CharacterBase::OnPress(place);
    level->object->GetBelow<TurnControl_77>()->WaitIfBothFit();
}

void Character_77::OnHold(Vector2 place) {
    CharacterBase::OnHold(place);
    if (IsUsable()) CheckAndChangeCharacter();
}

void Character_77::OnRelease(Vector2 place) {
    if (level->IsEnding()) return;  // the ending moves the clowns
    RestoreOrder();
    if (car && car->Contains(place))
        trying = TryCar();
    else
        HopToOrigin();
}

Task Character_77::TryCar() {
    hop = JumpTo(*object, car->object->Position(), 0.6f, 1, 0.3f);
    co_await hop;
    if (level->IsEnding()) co_return;
    DoAll(*this, carActions);
    co_await Seconds(0.3f);
    if (!level->IsEnding()) HopToOrigin();
}

void Character_77::CheckAndChangeCharacter() {
    constexpr float reach = 1;
    auto& other = *anotherCharacter;
    const float ahead = other.originPos.x - object->Position().x;
    if ((posState == PosState::Left ? ahead : -ahead) <= reach) Swap();
}

void Character_77::Swap() {
    auto& other = *anotherCharacter;
    std::swap(originPos, other.originPos);
    std::swap(posState, other.posState);
    other.HopToOrigin();
    HideHand();
    SetFlipX();
    other.SetFlipX();
    DoAll(*this, swapActions);
}

void Character_77::SetFlipX() {
    const Vector2 scale = object->LocalScale();
    object->SetLocalScale({-scale.x, scale.y});
}

void Character_77::HopToOrigin() {
    if (hopSeconds > 0)
        hop = JumpTo(*object, originPos, 0.2f, 1, hopSeconds);
    else
        object->SetPosition(originPos);
}

// Turns

std::vector<TurnControlBase::Pair> TurnControl_77::Pairs() const {
    std::vector<Pair> pairs;
    for (auto& pair : foodPairs) pairs.push_back({pair.foodA->object, pair.foodB->object});
    return pairs;
}

int TurnControl_77::Progress() const {
    if (BothFit()) return 3;
    if (boy->IsThin() || girl->IsThin()) return 2;
    return boy->IsBalanced() || girl->IsBalanced();
}

/// The last hint tells of the pie, and each of those before of a step on the way there.
void TurnControl_77::Update() {
    constexpr size_t steps = 3;
    if (!level || level->IsEnding() || level->hints.size() < 2) return;
    const size_t pie = level->hints.size() - 1;
    for (size_t step = 0; step < steps; ++step)
        if (pie + step >= steps) level->hints[pie + step - steps].SetIsPassed(Progress() > int(step));
}

void TurnControl_77::OnPairStopped(size_t index) {
    for (auto clown : {boy, girl}) clown->ChangeSkeleton(*foodPairs[index].foodA, *foodPairs[index].foodB);
}

/// What is held out to the other side is for who stands there, and comes running: both change places.
void TurnControl_77::OnChosen(const Object& thing, bool isGivenAcross) {
    if (!isGivenAcross) return;
    const PosState across = thing.Position().x < 0 ? PosState::Right : PosState::Left;
    auto& lured = boy->posState == across ? boy : girl;
    lured->Swap();
    lured->HopToOrigin();
    DoAll(*lured, lured->luredActions);
}

void TurnControl_77::OnPairsOver() {
    AudioCtrl::Instance().StopSound();
    AudioCtrl::Instance().PlayOneShot(notEatSound);
    level->ShowToastMessageById("sub_des_077_4", toastSeconds);
    level->CheckResult();
}

void TurnControl_77::OnSpecialGiven() {
    oldPerson->Play("Basic");
    level->CheckResult();
    if (level->hints.size() < 2) return LogError(level->object->Path() + " needs two hints");
    level->hints[1].SetIsPassed(true);
    AudioCtrl::Instance().PlayOneShot(eatenSound);
    level->ShowToastMessageById("sub_des_077_3", toastSeconds);
}

}  // namespace

COMPONENT(Food_77, SlidingThing)
COMPONENT(FoodSpecial_77, SpecialHalf)
COMPONENT(Character_77, CharacterBase)
COMPONENT(TurnControl_77, TurnControlBase)
COMPONENT(Level_77, LevelChooseBase)
