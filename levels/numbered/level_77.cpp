// Level/Level77: Two clowns, one tiny car: snacks pump their balloon suits up or let the air out, and the player swaps
// the clowns under them. The ringmaster's pie ends the turns at any time, and wins if both suits are just right then.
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

enum class WeightState : int { Thin, Normal, Fat };  // of the suit: flat, just right, blown up
enum class PosState : int { Left, Right };
enum class Gender : int { Male, Female };
enum class FoodType : int { Healthy, Unhealthy };  // lets air out, pumps up

namespace {

constexpr float toastSeconds = 3;

void HideHand() {
    if (auto screen = GameplayScreen::Current()) screen->DeactiveHandTut();
}

/// Both of a pair go together: the other one mirrors every way that the finger takes this one.
class Food_77 : public SlidingThing {
  public:
    FoodType foodType = FoodType::Healthy;
    Ref<Object> snack;  // flies to the mouth, and the bubble around it bursts; else it is eaten where it stops

    void OnHold(Vector2 place) override {
        SlidingThing::OnHold(place);
        MirrorTheOther();
    }
    void OnRelease(Vector2 place) override;
    void OnCancel() override {
        SlidingThing::OnCancel();
        MirrorTheOther();
    }
    void Cross() {
        object->SetPosition(Opposite());
        MirrorTheOther();
    }

    FIELDS(Food_77, foodType, snack)

  private:
    /// As high as the pair hangs, or on a clown. From anywhere else it goes back.
    bool IsServedAt(Vector2 place) const;
    Vector2 Opposite() const { return {-object->Position().x, object->Position().y}; }
    void MirrorTheOther() {
        for (auto food : object->Parent()->GetAllBelow<Food_77>())
            if (food != this) food->object->SetPosition(Opposite());
    }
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
    Item::StepList pumpActions, deflateActions;  // the snack has reached the mouth
    Item::StepList roundActions;                 // the suit has become full, or is tapped then
    Item::StepList overflowActions;              // after pumpActions, when the suit was full already
    Item::StepList emptyActions;                 // after deflateActions, when it was flat already, or is tapped then
    Item::StepList swapActions;                  // this one was dragged past the other
    float hopSeconds = 0;                        // of the way to their new places
    Ref<Collider> car;                           // where it can be dropped, to try whether it fits
    Item::StepList tooRoundActions, tooFlatActions;
    Item::StepList fitsActions;  // also when a suit that is just right is tapped

    /// Eats the food of its side.
    void ChangeSkeleton(const Food_77& foodA, const Food_77& foodB);
    bool IsBalanced() const { return weightState == WeightState::Normal; }
    /// The needle on the suit twitches towards where this food will take it; nullptr: none is coming.
    void ShowEffectOf(const Food_77* coming);
    void SetFlipX();
    /// Both change places.
    void Swap();
    void HopToOrigin();

    void OnPress(Vector2 place) override;
    void OnHold(Vector2 place) override;
    void OnRelease(Vector2 place) override;

    FIELDS(Character_77, weightState, posState, gender, anotherCharacter, balanceSound, unbalanceSound, pumpActions,
           deflateActions, roundActions, overflowActions, emptyActions, swapActions, hopSeconds, car, tooRoundActions,
           tooFlatActions, fitsActions)
    REQUIRED(Character_77, anotherCharacter)

  private:
    const char* SuitAnimation() const;
    void ShowSuit();
    Task Swallow(Ref<Object> snack, bool pumpsUp, bool isTooMuch);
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
    Item::StepList balancedActions;  // a pair has left both suits just right
    bool waitsForPie = false;        // while both suits fit, the last pair comes again

    void Update() override;

    FIELDS(TurnControl_77, foodPairs, oldPerson, eatenSound, notEatSound, boy, girl, balancedActions, waitsForPie)
    REQUIRED(TurnControl_77, oldPerson, boy, girl)

  protected:
    std::vector<Pair> Pairs() const override;
    void OnPairStopped(size_t index) override;
    void OnPairsOver() override;
    void OnChosen(const Object& thing, bool isGivenAcross) override;
    void OnSpecialGiven() override;

  private:
    bool BothFit() const { return boy->IsBalanced() && girl->IsBalanced(); }
    enum HintIndex : size_t { Suits, Pie };
    void SetHintPassed(HintIndex index, bool isPassed);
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

    FIELDS(Level_77, characters, showTutorialProcessor)

  protected:
    void OnWon() override { HideHand(); }
    void OnLost() override { HideHand(); }
};

// Eating

void Food_77::OnRelease(Vector2 place) {
    if (IsServedAt(place)) return SlidingThing::OnRelease(place);
    OnCancel();
    Acting::AnswerTap(*level->object, place);  // whoever was offered it
}

bool Food_77::IsServedAt(Vector2 place) const {
    constexpr float reach = 1;
    return std::abs(place.y - level->turnControl->leftPos[0]->Position().y) < reach ||
           std::ranges::any_of(level->object->GetAllBelow<Character_77>(),
                               [&](const Character_77* clown) { return clown->Contains(place); });
}

void Character_77::ChangeSkeleton(const Food_77& foodA, const Food_77& foodB) {
    const Food_77& food = posState == PosState::Left ? foodA : foodB;
    const bool pumpsUp = food.foodType == FoodType::Unhealthy;
    const bool wasFull = weightState == WeightState::Fat;
    const bool isTooMuch = weightState == (pumpsUp ? WeightState::Fat : WeightState::Thin);
    if (pumpsUp) {
        weightState = weightState == WeightState::Thin ? WeightState::Normal : WeightState::Fat;
    } else {
        AudioCtrl::Instance().PlayOneShot(wasFull ? balanceSound : unbalanceSound);
        level->ShowToastMessageById(wasFull ? "sub_des_077_1" : "sub_des_077_2", toastSeconds);
        weightState = wasFull ? WeightState::Normal : WeightState::Thin;
    }
    Swallow(food.snack, pumpsUp, isTooMuch);
}

Task Character_77::Swallow(Ref<Object> snack, bool pumpsUp, bool isTooMuch) {
    if (snack) co_await level->turnControl->Deliver(snack, {object, "mouth", {}, true}, 0.4f, 0.35f);
    ShowSuit();
    DoAll(*this, pumpsUp ? pumpActions : deflateActions);
    if (level->IsEnding()) co_return;
    if (isTooMuch) DoAll(*this, pumpsUp ? overflowActions : emptyActions);
    if (!isTooMuch && weightState == WeightState::Fat) DoAll(*this, roundActions);
}

const char* Character_77::SuitAnimation() const {
    constexpr const char* animations[] = {"Thin", "Basic", "Beo"};  // by WeightState
    return animations[int(weightState)];
}

void Character_77::ShowSuit() {
    auto& body = Get<Skeleton>()->Body();
    if (auto animation = SuitAnimation(); body.Playing() != animation) body.Play(animation, true);
}

void Character_77::ShowEffectOf(const Food_77* coming) {
    constexpr int overSuit = 1;
    auto& body = Get<Skeleton>()->Body();
    if (!coming) return body.ClearTrack(overSuit);
    const std::string twitch =
        SuitAnimation() + std::string(coming->foodType == FoodType::Unhealthy ? "_more" : "_less");
    const bool isDrawn = body.Figure().FindAnimation(twitch) != nullptr;  // not every figure has dials
    if (isDrawn && body.Playing(overSuit) != twitch) body.Play(twitch, true, overSuit);
}

// Swapping

void Character_77::OnPress(Vector2 place) {
    trying.Stop();
    hop.Complete();
    CharacterBase::OnPress(place);
}

void Character_77::OnHold(Vector2 place) {
    CharacterBase::OnHold(place);
    if (IsUsable()) CheckAndChangeCharacter();
}

void Character_77::OnRelease(Vector2 place) {
    if (level->IsEnding()) return;  // the ending moves the clowns
    RestoreOrder();
    constexpr float tap = 0.1f;
    if (std::abs(object->Position().x - originPos.x) < tap)
        DoAll(*this, weightState == WeightState::Fat ? roundActions : IsBalanced() ? fitsActions : emptyActions);
    if (car && car->Contains(place))
        trying = TryCar();
    else
        HopToOrigin();
}

Task Character_77::TryCar() {
    constexpr int inTheSeat = 12;
    Get<Renderer>()->SetOrder(inTheSeat);
    hop = JumpTo(*object, car->object->Position(), 0.6f, 1, 0.3f);
    co_await hop;
    if (level->IsEnding()) co_return;
    DoAll(*this, weightState == WeightState::Fat ? tooRoundActions : IsBalanced() ? fitsActions : tooFlatActions);
    co_await Seconds(1.5);
    if (level->IsEnding()) co_return;
    RestoreOrder();
    HopToOrigin();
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
    object->SetLocalScale({scale.x > 0 ? -1.f : 1.f, scale.y});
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

void TurnControl_77::Update() {
    if (!level) return;
    const auto isComing = [this](auto& pair) {
        return IsSliding(*pair.foodA->object) && pair.foodA->object->IsActive();
    };
    const auto pair = std::ranges::find_if(foodPairs, isComing);
    const bool isNone = pair == foodPairs.end() || IsLastTurn() || level->IsEnding();
    for (auto clown : {boy, girl})
        clown->ShowEffectOf(isNone ? nullptr : (clown->posState == PosState::Left ? pair->foodA : pair->foodB).Get());
}

void TurnControl_77::OnPairStopped(size_t index) {
    for (auto clown : {boy, girl}) clown->ChangeSkeleton(*foodPairs[index].foodA, *foodPairs[index].foodB);
    SetHintPassed(Suits, BothFit());
    if (!BothFit() || (index + 1 == foodPairs.size() && !waitsForPie)) return;
    HideHand();
    DoAll(*this, balancedActions);
}

/// What is dragged to the other side is for who stands there.
void TurnControl_77::OnChosen(const Object& thing, bool isGivenAcross) {
    if (!isGivenAcross) return;
    for (auto& pair : foodPairs)
        if (pair.foodA->object == &thing || pair.foodB->object == &thing) {
            std::swap(pair.foodA, pair.foodB);
            pair.foodA->Cross();
            SwapSides();
        }
    HideHand();
}

void TurnControl_77::OnPairsOver() {
    if ((waitsForPie && BothFit()) || level->Forgive()) {
        std::swap(foodPairs.back().foodA, foodPairs.back().foodB);  // it comes again, from the other side
        return;
    }
    AudioCtrl::Instance().StopSound();
    AudioCtrl::Instance().PlayOneShot(notEatSound);
    level->ShowToastMessageById("sub_des_077_4", toastSeconds);
    level->CheckResult();
}

void TurnControl_77::OnSpecialGiven() {
    if (!BothFit() && level->Forgive()) return;
    oldPerson->Play("Basic");
    level->CheckResult();
    SetHintPassed(Pie, true);
    AudioCtrl::Instance().PlayOneShot(eatenSound);
    level->ShowToastMessageById("sub_des_077_3", toastSeconds);
}

void TurnControl_77::SetHintPassed(HintIndex index, bool isPassed) {
    if (index >= level->hints.size()) return LogError(level->object->Path() + " needs two hints");
    level->hints[index].SetIsPassed(isPassed);
}

}  // namespace

COMPONENT(Food_77, SlidingThing)
COMPONENT(FoodSpecial_77, SpecialHalf)
COMPONENT(Character_77, CharacterBase)
COMPONENT(TurnControl_77, TurnControlBase)
COMPONENT(Level_77, LevelChooseBase)
