// LevelStory/Level8: A firefighter dresses for her first alarm: left or right, pair after pair, and a last tap. The
// pairs, their sides and skins are those of its ChoicePairs.
#include "core/audio/audio_ctrl.h"
#include "core/items/choice_pairs.h"
#include "engine/base/format.h"
#include "levels/story/story_level.h"

class Velmora_Level8 : public StoryLevel {
  public:
    Ref<ChoicePairs> choices;
    std::vector<Sound::Clip> SFXAtSteps;  // by pair: the line of a correct pick
    Ref<BubblesCtrl> stepDesBubble;
    Ref<Object> lastItemTap;  // shown after the last pair
    Ref<Object> loseBubble;   // shown after a wrong pick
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
        levelLength = int(choices->pairs.size()) + 1;
        choices->Picked.Add(this, [this](bool /*isLeft*/) { SetActiveCollider(false); });
        Speaker::Of(*choices->wearer).bubble = stepDesBubble;
        for (size_t i = 0; i < choices->pairs.size(); ++i) {
            const auto voice = i < SFXAtSteps.size() ? SFXAtSteps[i] : Sound::Clip();
            choices->pairs[i].line = {SubtitleKey(int(i) + 1), voice ? voice.Length() : choices->seconds, voice};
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

    FIELDS(Velmora_Level8, choices, SFXAtSteps, stepDesBubble, lastItemTap, loseBubble, loseSound, loseScene, lastHint,
           hintsAhead)
    REQUIRED(Velmora_Level8, choices, stepDesBubble, lastItemTap, loseBubble)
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

    std::vector<Hint> answers;
    Hint hintOfLastTap;
};
COMPONENT(Velmora_Level8, StoryLevel)
