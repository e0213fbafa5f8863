// LevelStory/Level8: A firefighter dresses for her first alarm: left or right, pair after pair, and a last tap. The
// pairs, their sides and skins are those of its ChoicePairs, or else of its own lists.
#include "core/audio/audio_ctrl.h"
#include "core/items/choice_pairs.h"
#include "engine/animation/skeleton.h"
#include "engine/base/format.h"
#include "engine/scene/own.h"
#include "engine/widgets/label.h"
#include "levels/story/story_level.h"
#include "sdk/foundation/mutil_language.h"

class Velmora_Level8 : public StoryLevel, public ChoiceLists {
  public:
    Ref<ChoicePairs> choices;
    std::vector<Sound::Clip> SFXAtSteps;  // by pair: the line of a correct pick
    Ref<Object> stepDesBubble;
    Ref<Label> stepDesText;  // where that is no speech bubble
    // With lists of its own
    std::vector<Ref<Collider>> itemTapColliders;
    Ref<Skeleton> girlAnim;
    Ref<Object> trueJacket, wrongJacket;  // of the fifth pair: worn after a right and a left pick
    Ref<Object> lastItemTap;              // shown after the last pair
    Ref<Object> loseBubble;               // shown after a wrong pick
    Sound::Clip loseSound;
    Ref<CutSceneController> loseScene;        // of a loss at the last tap
    TextKey lastHint = "hint_velmora_008_1";  // of the last tap
    bool hintsAhead = false;                  // while a right pick is shown, the hint names the next one

    Velmora_Level8() {
        listAtWin = listAtLose = ListAtEnd::Started;
        secondsAfterWin = 3;
    }

    void Initialize() override {
        StoryLevel::Initialize();
        if (!choices) MakeChoices();
        levelLength = int(choices->pairs.size()) + 1;
        choices->Picked.Add(this, [this](bool isLeft) { ActPick(isLeft); });
        auto bubble = stepDesBubble->Get<BubblesCtrl>();
        Speaker::Of(*choices->wearer).bubble = bubble;
        for (size_t i = 0; i < choices->pairs.size(); ++i) {
            const auto voice = i < SFXAtSteps.size() ? SFXAtSteps[i] : Sound::Clip();
            const float seconds = voice ? voice.Length() : choices->seconds;
            choices->pairs[i].line = {bubble ? SubtitleKey(int(i) + 1) : "", seconds, voice};
        }
        answers.resize(size_t(levelLength));
        for (size_t i = 0; i < answers.size(); ++i) answers[i].SetMultiLangKey(Format("hint_velmora_008_{0}", i + 1));
        hintOfLastTap.SetMultiLangKey(lastHint);
    }

    void ChooseItem(bool isLeft) { choices->ChooseItem(isLeft); }

    /// Switches the colliders of all things in pairs.
    void SetActiveCollider(bool isActive) {
        for (auto& pair : choices->pairs)
            for (auto& thing : {pair.left, pair.right})
                if (auto collider = thing ? thing->Get<Collider>() : nullptr) collider->SetEnabled(isActive);
        SwitchAll(itemTapColliders, isActive);
    }

    void Lose() override { Lose(false); }
    void Lose(bool isLoseByLastStep) {
        if (!BeginEnding(LevelResult::Lose)) return;
        if (!isLoseByLastStep) {
            loseBubble->Show();
            ActEnding();
            return;
        }
        Pause();
        After("ShowLoseScene", secondsBeforeEndScene, [this] {
            if (!loseScene) return FinishLevelWhenLose();
            loseScene->Init();
            loseScene->ShowCutScene();
        });
    }

    /// Called at the end of the losing comic.
    void FinishLevelWhenLose() {
        if (IsCompleted()) return;
        secondsAfterLose = 1.5f;
        Conclude();
    }

    Hint* GetHint() override {
        if (IsAtLastTap()) return hintOfLastTap.OrNone();
        auto hint = choices->GetHint();
        return hintsAhead && hint && hint->IsPassed ? answers[size_t(currentPoint) + 1].OrNone() : hint;
    }
    std::vector<Hint*> GetHints() override {
        for (size_t i = 0; i < answers.size(); ++i) answers[i].IsPassed = int(i) < currentPoint;
        return PointersTo(answers);
    }

    FIELDS(Velmora_Level8, choices, SFXAtSteps, stepDesBubble, stepDesText, itemTapColliders, girlAnim, trueJacket,
           wrongJacket, lastItemTap, loseBubble, loseSound, loseScene, lastHint, hintsAhead, isCorrectOnTheLeft,
           leftItems, rightItems, leftSkinName, rightSkinName)
    REQUIRED(Velmora_Level8, stepDesBubble, lastItemTap, loseBubble)
    template <class Visitor>
    static void VisitOperations(Visitor& visitor, std::type_identity<Velmora_Level8>) {  // by hand: one is an overload
        visitor("Lose", static_cast<void (Velmora_Level8::*)(bool)>(&Velmora_Level8::Lose));
        visitor("ChooseItem", &Velmora_Level8::ChooseItem);
        visitor("SetActiveCollider", &Velmora_Level8::SetActiveCollider);
        visitor("FinishLevelWhenLose", &Velmora_Level8::FinishLevelWhenLose);
    }

  protected:
    void CompleteStep(int step) override { StagedLevel::CompleteStep(step); }
    void OnPoint() override {
        if (currentPoint >= levelLength) return;
        SetActiveCollider(!IsAtLastTap());
        if (IsAtLastTap()) lastItemTap->Show();
    }
    void OnLost() override { AudioCtrl::Instance().PlayOneShot(loseSound); }
    /// No closing comic, and no wait for one.
    void Conclude() override { StagedLevel::Conclude(); }

  private:
    bool IsAtLastTap() const { return currentPoint >= levelLength - 1; }

    void MakeChoices() {
        constexpr size_t jackets = 4;
        choices = &MakePairs(*object, *girlAnim->object);
        choices->leftHint = "halloween_sub_des_002_1";
        choices->rightHint = "halloween_sub_des_002_2";
        choices->PickedActions.emplace_back([this] { EndPick(); }, 0.f);
        if (choices->pairs.size() <= jackets) return;
        auto& pair = choices->pairs[jackets];
        pair.leftSkin = pair.rightSkin = "";
        pair.LeftActions.emplace_back([this] { WearJacket(true); }, 0.f);
        pair.RightActions.emplace_back([this] { WearJacket(false); }, 0.f);
    }
    void WearJacket(bool isLeft) {
        SetShown(trueJacket, !isLeft);
        SetShown(wrongJacket, isLeft);
    }

    void ActPick(bool isLeft) {
        SetActiveCollider(false);
        if (!girlAnim) return;
        Loop(*girlAnim, isLeft ? "choose_L" : "choose_R");
        const int pair = choices->Current();
        if (!stepDesText || isLeft != choices->pairs[size_t(pair)].isCorrectOnTheLeft) return;
        stepDesBubble->Show();
        stepDesText->SetText(MutilLanguage::getStringWithKey(SubtitleKey(pair + 1)));
    }
    void EndPick() {
        Loop(*girlAnim, "idle");
        if (stepDesText) stepDesBubble->Hide();
    }

    std::vector<Hint> answers;
    Hint hintOfLastTap;
};
COMPONENT(Velmora_Level8, StoryLevel)
