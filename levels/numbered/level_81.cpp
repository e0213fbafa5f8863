// Level/Level81: Goat yoga: clothes come along the washing line in pairs, and the farmer puts on the piece of the side
// she stands on. The soap ends the turns and counts as the last step; then the teacher walks in and judges.
#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/characters/speaker.h"
#include "core/touch/reactions.h"
#include "engine/animation/tween.h"
#include "engine/base/format.h"
#include "engine/scene/own.h"
#include "levels/numbered/level_choose_base.h"

using Item::ActionForStepManager::DoAll;

enum class PosState_81 : int { Left, Middle, Right };
enum class ClothType : int { Yoga, NotYoga };

namespace {

constexpr float toastSeconds = 3;

class Cloth_81 : public SlidingThing {
  public:
    ClothType clothType = ClothType::Yoga;
    std::string clothName_1, clothName_2;  // the slot and its attachment
    Sound::Clip sound;
    TextKey codeSubs;
    bool isEase = false;         // hides the slot instead of filling it
    bool isFree = false;         // a mistake that costs nothing: its pair comes again
    Acting::Place wornAt;        // where it flies first
    Item::StepList wornActions;  // it has arrived there

    bool CanBeWorn() const { return !clothName_1.empty() && !clothName_2.empty(); }

    FIELDS(Cloth_81, clothType, clothName_1, clothName_2, sound, codeSubs, isEase, isFree, wornAt, wornActions)
};

class ClothSpecial_81 : public SpecialHalf {
  public:
    Item::StepList rubActions;  // let go at her face, without the other half

    ClothSpecial_81() { meetsWithin = meetsWithinWhenLetGo = 0.25f; }
    /// On the way up to her face it does not meet the other half.
    void OnHold(Vector2 place) override {
        constexpr float aboveBench = 1;
        if (rubActions.empty() || place.y < originPos.y + aboveBench) SpecialHalf::OnHold(place);
    }
    void OnRelease(Vector2 place) override {
        constexpr float faceSize = 1;
        SpecialHalf::OnRelease(place);
        auto& turns = *level->turnControl;
        if (!turns.IsLastTurn() && Distance(place, turns.centerDestination->Position()) < faceSize)
            DoAll(*this, rubActions);
    }

    FIELDS(ClothSpecial_81, rubActions)
};

/// On top of what else moves the piece.
class Beckoning : public ClipPlayer {};

struct ClothPair {
    Ref<Cloth_81> clothA, clothB;  // left and right

    FIELDS(ClothPair, clothA, clothB)
    REQUIRED(ClothPair, clothA, clothB)
};

class Level_81 : public LevelChooseBase {
  public:
    int maxStep = 0;
    Ref<Skeleton> pt;  // the teacher
    Ref<BubblesCtrl> bubblesCtrl;
    Sound::Clip voiceWin, voiceLose;
    int indexStep = 0;

    Level_81() {
        secondsAfterWin = 6;
        secondsAfterLose = 5;
        turnKey = "level_81_turn";
    }
    void IncreaseStep() { ++indexStep; }
    void CheckResultStep() { indexStep == maxStep ? Win() : Lose(); }
    /// nullptr, with an error logged, when the scene has too few hints.
    Hint* HintAt(size_t index);

    FIELDS(Level_81, maxStep, pt, bubblesCtrl, voiceWin, voiceLose)
    REQUIRED(Level_81, pt, bubblesCtrl)
    OPERATIONS(Level_81, IncreaseStep, CheckResultStep)

  protected:
    void OnWon() override { BringTeacher("cuoi", "sub_des_081_16", voiceWin); }
    void OnLost() override { BringTeacher("tuc_gian", "sub_des_081_17", voiceLose); }

  private:
    Task BringTeacher(std::string animation, std::string line, Sound::Clip voice);
};

class Character_81 : public CharacterBase {
  public:
    PosState_81 posState = PosState_81::Middle;
    Ref<AnimHander> animHandle;
    Sound::Clip lastTurnSound;

    void Initialize(LevelChooseBase& owner) override;
    /// Puts on the piece of her side and returns it; nullptr when she takes none.
    Cloth_81* ChangeCloth(const ClothPair& pair, size_t index);
    /// The soap has arrived.
    void SetLastTurn();
    /// To that side of the line.
    void RunTo(float x);

    void OnHold(Vector2 place) override;
    void OnRelease(Vector2) override {}  // she stays where she is left

    FIELDS(Character_81, animHandle, lastTurnSound)
    REQUIRED(Character_81, animHandle)

  private:
    Task PutOn(Ref<Cloth_81> cloth);
    void NoteSide(float x);

    LevelOf<Level_81> level81{this};
};

/// Gets the pieces that the farmer leaves on its side: it eats the right ones, and tries on the others.
class Goat_81 : public Component {
  public:
    Item::StepList eatActions;
    std::vector<Acting::DropAnswers::Case> triesOn;  // by piece

    Task Take(Ref<TurnControlBase> turns, Ref<Object> leftover) {
        co_await turns->Deliver(leftover, {object, "mouth", {}, true}, 0.8f, 0.3f);
        auto tried = std::ranges::find_if(triesOn, [&](auto& one) { return one.other == leftover; });
        DoAll(*this, tried == triesOn.end() ? eatActions : tried->steps);
    }

    FIELDS(Goat_81, eatActions, triesOn)
};

class TurnControl_81 : public TurnControlBase {
  public:
    std::vector<ClothPair> clothPairs;
    Ref<Character_81> character;
    Ref<Goat_81> leftGoat, rightGoat;
    Item::StepList missedActions;   // she took neither piece
    Item::StepList readyActions;    // only the soap is missing
    bool endsWhenHopeless = false;  // once the steps that are left are too few; else after the last pair
    bool repeatsMissed = false;     // a pair of which she took neither piece comes again
    Clips beckons;                  // how the piece moves that she stands under

    TurnControl_81() { specialSecondsPerUnit = 0.8f; }

    FIELDS(TurnControl_81, clothPairs, character, leftGoat, rightGoat, missedActions, readyActions, endsWhenHopeless,
           repeatsMissed, beckons)
    REQUIRED(TurnControl_81, character)

    void Update() override;

  protected:
    std::vector<Pair> Pairs() const override;
    void OnPairStopped(size_t index) override;
    void OnPairComes(size_t) override { character->isCanDrag = true; }
    bool ComesAgain(size_t index) override;
    void OnChosen(const Object& thing, bool) override;
    void OnPairsOver() override { level_81->CheckResultStep(); }
    void OnSpecialStarted() override { character->isCanDrag = false; }  // the soap is aimed at where she stands
    void OnSpecialGiven() override;

  private:
    LevelOf<Level_81> level_81{this};
    Ref<Cloth_81> taken;  // of the pair that has stopped
};

// Level

Hint* Level_81::HintAt(size_t index) {
    if (index < hints.size()) return &hints[index];
    LogError(Format("{0} has no hint {1}", object->Path(), index));
    return nullptr;
}

Task Level_81::BringTeacher(std::string animation, std::string line, Sound::Clip voice) {
    constexpr float walkSeconds = 3, untilTheEnd = 0;
    pt->object->Show();
    bubblesCtrl->object->Hide();
    pt->PlayToEnd(animation);
    co_await MoveXTo(*pt->object, 0, walkSeconds);

    auto& teacher = Speaker::Of(*pt->object);
    teacher.bubble = bubblesCtrl;
    teacher.side = Speaker::Side::Right;
    teacher.Say(SpokenLine{line, untilTheEnd, voice});
}

// The farmer

void Character_81::Initialize(LevelChooseBase& owner) {
    CharacterBase::Initialize(owner);
    posState = PosState_81::Middle;
    animHandle->SetActiveSlot("tham_yoga", false);
    animHandle->SetActiveSlot("gang_tay_1", false);
    animHandle->SetActiveAttachment("face_basic", "face_basic");
}

void Character_81::OnHold(Vector2 place) {
    CharacterBase::OnHold(place);
    NoteSide(object->Position().x);
}

void Character_81::RunTo(float x) {
    constexpr float seconds = 0.25f;
    NoteSide(x);
    MoveXTo(*object, x, seconds);
}

void Character_81::NoteSide(float x) {
    posState = x == 0 ? PosState_81::Middle : x < 0 ? PosState_81::Left : PosState_81::Right;
}

Cloth_81* Character_81::ChangeCloth(const ClothPair& pair, size_t index) {
    if (posState == PosState_81::Middle) return nullptr;
    auto cloth = posState == PosState_81::Left ? pair.clothA : pair.clothB;
    if (!cloth->CanBeWorn()) return nullptr;

    const bool isYoga = cloth->clothType == ClothType::Yoga;
    if (auto hint = level81->HintAt(index)) {
        if (isYoga || posState == PosState_81::Left)
            hint->SetIsPassed(true);
        else
            hint->SetIsSuggested(true);
    }
    if (isYoga) level81->IncreaseStep();
    AudioCtrl::Instance().PlayOneShot(cloth->sound);
    level->ShowToastMessageById(cloth->codeSubs, toastSeconds);
    PutOn(cloth);
    return cloth.Get();
}

Task Character_81::PutOn(Ref<Cloth_81> cloth) {
    if (cloth->wornAt.isSet) co_await level->turnControl->Deliver(cloth->object, cloth->wornAt, 0.45f, 0.9f);
    animHandle->SetActiveSlot(cloth->clothName_1, !cloth->isEase);
    if (!cloth->isEase) animHandle->SetActiveAttachment(cloth->clothName_1, cloth->clothName_2);
    DoAll(*this, cloth->wornActions);
}

void Character_81::SetLastTurn() {
    animHandle->SetActiveSlot("vet_ban", false);
    animHandle->SetActiveAttachment("face_basic", "face_basic_mackup");
    AudioCtrl::Instance().PlayOneShot(lastTurnSound);
    level->ShowToastMessageById("sub_des_081_13", toastSeconds);
    level81->IncreaseStep();
    level81->CheckResultStep();
}

// Turns

std::vector<TurnControlBase::Pair> TurnControl_81::Pairs() const {
    std::vector<Pair> pairs;
    for (auto& pair : clothPairs) pairs.push_back({pair.clothA->object, pair.clothB->object});
    return pairs;
}

/// One sees which piece she will get.
void TurnControl_81::Update() {
    if (!beckons.Find("")) return;
    const auto show = [&](Cloth_81& cloth, PosState_81 side) {
        const bool hangs = IsSliding(*cloth.object) && cloth.object->IsActive() && cloth.object->Parent() != object;
        const bool isHers = hangs && character->posState == side;
        auto& player = GetOrAdd<Beckoning>(*cloth.object);
        if (isHers == player.IsPlaying()) return;
        player.clips = beckons;
        isHers ? player.PlayDefault() : player.Stop();
    };
    for (auto& pair : clothPairs) {
        show(*pair.clothA, PosState_81::Left);
        show(*pair.clothB, PosState_81::Right);
    }
}

void TurnControl_81::OnPairStopped(size_t index) {
    const ClothPair& pair = clothPairs[index];
    taken = character->ChangeCloth(pair, index);
    if (leftGoat && taken != pair.clothA.Get()) leftGoat->Take(this, pair.clothA->object);
    if (rightGoat && taken != pair.clothB.Get()) rightGoat->Take(this, pair.clothB->object);
    if (index + 1 == clothPairs.size()) return;  // the goats take over

    if (!taken) DoAll(*this, missedActions);
    if (level_81->indexStep + 1 == level_81->maxStep) DoAll(*this, readyActions);
}

/// Without a piece that she needs she cannot win any more.
bool TurnControl_81::ComesAgain(size_t index) {
    const bool isFree = taken ? taken->isFree : repeatsMissed;
    if (isFree) {
        if (auto hint = level_81->HintAt(index)) {
            hint->SetIsPassed(false);
            hint->SetIsSuggested(false);
        }
        return true;
    }
    if (!endsWhenHopeless) return false;
    const auto offersStep = [](auto& pair) {
        return pair.clothA->clothType == ClothType::Yoga || pair.clothB->clothType == ClothType::Yoga;
    };
    const int soap = index + 1 < clothPairs.size();  // after the last pair it comes too late
    const auto left = std::count_if(clothPairs.begin() + long(index) + 1, clothPairs.end(), offersStep) + soap;
    if (level_81->indexStep + left < level_81->maxStep) level->Lose();
    return level->IsEnding();
}

void TurnControl_81::OnChosen(const Object& thing, bool) {
    const bool isLeft = std::ranges::any_of(clothPairs, [&](auto& pair) { return pair.clothA->object == &thing; });
    character->RunTo((isLeft ? leftPos : rightPos)[1]->Position().x);
}

void TurnControl_81::OnSpecialGiven() {
    character->SetLastTurn();
    if (!level->hints.empty()) level->hints.back().SetIsPassed(true);
}

}  // namespace

COMPONENT(Cloth_81, SlidingThing)
COMPONENT(Goat_81, Component)
COMPONENT(ClothSpecial_81, SpecialHalf)
COMPONENT(Character_81, CharacterBase)
COMPONENT(TurnControl_81, TurnControlBase)
COMPONENT(Level_81, LevelChooseBase)
