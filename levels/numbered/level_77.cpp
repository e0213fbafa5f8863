// Level/Level77: Two clowns become what they eat, one thing each of every pair, and the player decides who eats what
// and stands where. The ringmaster's pie ends the turns at any time, and wins if both are clowns again by then.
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

/// Where it is served, each thing of a pair is given by itself.
class Food_77 : public SlidingThing {
  public:
    FoodType foodType = FoodType::Healthy;
    Ref<Object> snack;            // flies to the mouth; else it is eaten where it stops
    bool restores = false;        // whoever eats it is of normal weight again
    Item::StepList guestActions;  // the guest has been offered it

    void OnRelease(Vector2 place) override;
    void OnCancel() override;

    FIELDS(Food_77, foodType, snack, restores, guestActions)
};

class FoodSpecial_77 : public SpecialHalf {
  public:
    Item::StepList refusedActions;  // let go far below its strip, as for a clown, or pulled while the other is missing

    void OnPress(Vector2 place) override {
        if (anotherFood->object->IsActive()) return SpecialHalf::OnPress(place);
        DoAll(*this, refusedActions);
    }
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
    Item::StepList fullActions;                             // it is offered the second thing of a pair, too
    Item::StepList swapActions;                             // this one was dragged past the other
    float hopSeconds = 0;                                   // of the way to their new places
    Ref<Collider> car;                                      // where it can be dropped
    Item::StepList carActions;

    /// Eats the food of its side.
    void ChangeSkeleton(const Food_77& foodA, const Food_77& foodB);
    void Eat(const Food_77& food);
    bool IsBalanced() const { return weightState == WeightState::Normal; }
    bool hasEaten = false;  // of this pair
    void SetFlipX();
    /// Both change places.
    void Swap();
    void HopToOrigin();

    void OnPress(Vector2 place) override;
    void OnHold(Vector2 place) override;
    void OnRelease(Vector2 place) override;

    FIELDS(Character_77, weightState, posState, gender, anotherCharacter, balanceSound, unbalanceSound, thinActions,
           normalActions, fatActions, sameActions, fullActions, swapActions, hopSeconds, car, carActions)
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
    Ref<Collider> guest;  // somebody else who may be offered what is served

    void Update() override;
    /// Whoever is there eats it, or, after a mere tap, whoever stands on its side.
    void Give(Food_77& food, Vector2 place);

    FIELDS(TurnControl_77, foodPairs, oldPerson, eatenSound, notEatSound, boy, girl, guest)
    REQUIRED(TurnControl_77, oldPerson, boy, girl)

  protected:
    std::vector<Pair> Pairs() const override;
    void OnPairComes(size_t index) override;
    void OnPairStopped(size_t index) override;
    void OnPairsOver() override;
    void OnSpecialGiven() override;

  private:
    bool BothFit() const { return boy->IsBalanced() && girl->IsBalanced(); }
    enum HintIndex : size_t { RightHalf, LeftHalf, Clowns };  // and at last the pie
    void SetHintPassed(size_t index, bool isPassed);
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

void Food_77::OnRelease(Vector2 place) {
    OnCancel();
    if (IsUsable()) level->object->GetBelow<TurnControl_77>()->Give(*this, place);
}

void Food_77::OnCancel() {
    SlidingThing::OnCancel();
    level->turnControl->WaitForPlayer();
}

void Character_77::ChangeSkeleton(const Food_77& foodA, const Food_77& foodB) {
    Eat(posState == PosState::Left ? foodA : foodB);
}

void Character_77::Eat(const Food_77& food) {
    const WeightState before = weightState;
    const bool fattens = food.restores ? before == WeightState::Thin : food.foodType == FoodType::Unhealthy;
    if (food.restores && IsBalanced()) {
        // a clown stays one
    } else if (fattens) {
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
    level->turnControl->WaitForPlayer();  // only what is given is eaten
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

/// What has been reached tells which hint is next.
void TurnControl_77::Update() {
    if (!level || level->IsEnding()) return;
    bool isFree[] = {false, false};
    for (auto half : level->object->GetAllBelow<FoodSpecial_77>(false)) isFree[half->originPos.x > 0] = true;
    SetHintPassed(LeftHalf, isFree[0]);
    SetHintPassed(RightHalf, isFree[1]);
    SetHintPassed(Clowns, BothFit());
}

void TurnControl_77::OnPairComes(size_t index) {
    for (auto& food : {foodPairs[index].foodA, foodPairs[index].foodB}) food->object->Show();
    boy->hasEaten = girl->hasEaten = false;
    WaitForPlayer();
}

void TurnControl_77::Give(Food_77& food, Vector2 place) {
    const bool isTap =
        std::abs(place.x - food.object->Position().x) < 0.5f && std::abs(place.y - food.object->Position().y) < 0.5f;
    auto& atLeft = boy->posState == PosState::Left ? boy : girl;
    auto& atRight = boy->posState == PosState::Left ? girl : boy;
    Ref<Character_77> eater;
    for (auto clown : {boy, girl})
        if (!isTap && clown->Contains(place)) eater = clown;
    if (isTap) eater = food.object->Position().x < 0 ? atLeft : atRight;
    if (isTap && eater->hasEaten) eater = eater->anotherCharacter;
    if (!eater) {
        WaitForPlayer();
        if (guest && guest->Contains(place) && !food.guestActions.empty()) {
            DoAll(food, food.guestActions);
            return;
        }
        Acting::AnswerTap(*level->object, place);  // whoever was offered it
        return;
    }
    if (eater->hasEaten) {
        WaitForPlayer();
        DoAll(*eater, eater->fullActions);
        return;
    }
    eater->hasEaten = true;
    eater->Eat(food);
    food.object->Hide();
    if (!eater->anotherCharacter->hasEaten) return WaitForPlayer();
    GoOn();
    Hurry();
}

void TurnControl_77::OnPairStopped(size_t index) {
    for (auto clown : {boy, girl})
        if (!clown->hasEaten) clown->ChangeSkeleton(*foodPairs[index].foodA, *foodPairs[index].foodB);
}

void TurnControl_77::OnPairsOver() {
    if (level->Forgive()) return;  // it comes again
    AudioCtrl::Instance().StopSound();
    AudioCtrl::Instance().PlayOneShot(notEatSound);
    level->ShowToastMessageById("sub_des_077_4", toastSeconds);
    level->CheckResult();
}

void TurnControl_77::OnSpecialGiven() {
    if (!BothFit() && level->Forgive()) return;
    oldPerson->Play("Basic");
    level->CheckResult();
    SetHintPassed(1, true);
    AudioCtrl::Instance().PlayOneShot(eatenSound);
    level->ShowToastMessageById("sub_des_077_3", toastSeconds);
}

void TurnControl_77::SetHintPassed(size_t index, bool isPassed) {
    if (level->hints.size() < 2) return LogError(level->object->Path() + " needs two hints");
    if (index < level->hints.size()) level->hints[index].SetIsPassed(isPassed);
}

}  // namespace

COMPONENT(Food_77, SlidingThing)
COMPONENT(FoodSpecial_77, SpecialHalf)
COMPONENT(Character_77, CharacterBase)
COMPONENT(TurnControl_77, TurnControlBase)
COMPONENT(Level_77, LevelChooseBase)
