// EventHallowen/Level12: An entrance test, asked and answered aloud: a prompt with three answers, of which a wrong one
// ends the test. A thing of the scene can answer in their place.
//
// Texts and voices are numbered through: the line of prompt n (from 0) is 4n + 1, its answers follow.
#include <string>
#include <vector>

#include "core/audio/sound_source.h"
#include "core/level/staged_level.h"
#include "engine/base/format.h"
#include "engine/screen/input.h"
#include "engine/widgets/label.h"
#include "sdk/foundation/mutil_language.h"

class LevelHalloween12 : public StagedLevel {
  public:
    Item::StepList changeStatusAction;
    Ref<Collider> boyDropCollider;        // opens after the sixth prompt
    std::vector<int> correctOptionIndex;  // of each prompt: 1 to 3, or 0 where no answer is right
    Ref<Object> conservationHolder;       // the prompt with its answers
    std::vector<Ref<Object>> promptObjs;  // pictures in it, of each prompt
    Ref<SoundSource> audioSource;
    std::vector<Sound::Clip> SFXs;  // lines and answers, by their numbers; the last is every answer to the last prompt
    Ref<Label> questionText;
    std::vector<Ref<Label>> optionTexts;
    Ref<Object> bubbleObj;
    Ref<Label> bubbleText;
    bool hintsAhead = false;    // a right answer is ticked off, and gives way to the next hint, while it is still acted
    bool canBeHurried = false;  // a touch ends a right answer early

    LevelHalloween12() {
        levelLength = 9;
        listAtWin = listAtLose = ListAtEnd::Awaited;
    }

    void Initialize() override {
        StagedLevel::Initialize();
        for (int n = 1; n <= levelLength; ++n)
            hints.emplace_back().SetMultiLangKey(Format("hint_halloween_012_{0}", n));
        MutilLanguage::Instance().OnLanguageChanged.Add(this, [this] {
            if (conservationHolder->IsShown()) ShowTexts();
        });
    }

    void SpawnConservation() {
        if (IsEnding()) return;
        ShowTexts();
        for (size_t n = 0; n < promptObjs.size(); ++n) promptObjs[n]->SetShown(int(n) == currentPoint);
        Speak(4 * currentPoint);
        conservationHolder->Show();
        answering.End();
    }

    /// The player's answer, from 1.
    void ChooseOption(int index) {
        if (LeavePrompt()) Answer(index);
    }
    /// Answers the prompt by changeStatusAction.
    void ChangeStatus() {
        if (LeavePrompt()) PlayChange();
    }

    /// What is open follows from the prompt on the screen.
    Hint* GetHint() override { return IsEnding() ? nullptr : &hints[HintedPrompt()]; }
    std::vector<Hint*> GetHints() override {
        for (size_t n = 0; hintsAhead && n < HintedPrompt(); ++n) hints[n].IsPassed = true;
        return PointersTo(hints);
    }

    FIELDS(LevelHalloween12, changeStatusAction, boyDropCollider, correctOptionIndex, conservationHolder, promptObjs,
           audioSource, SFXs, questionText, optionTexts, bubbleObj, bubbleText, hintsAhead, canBeHurried)
    REQUIRED(LevelHalloween12, boyDropCollider, conservationHolder, audioSource, questionText, optionTexts, bubbleObj,
             bubbleText)
    OPERATIONS(LevelHalloween12, SpawnConservation, ChooseOption, ChangeStatus)

  protected:
    void OnInputOn() override {
        After("SpawnConservation", 3, [this] { SpawnConservation(); });
    }
    void OnPoint() override {
        constexpr int pointsToDrop = 6;
        if (currentPoint == pointsToDrop) boyDropCollider->SetEnabled(true);
    }

  private:
    size_t HintedPrompt() const { return size_t(currentPoint + (hintsAhead && isAnswered ? 1 : 0)); }
    bool IsLastPrompt() const { return currentPoint == levelLength - 1; }
    static std::string TextOf(const char* key, int number) {
        return MutilLanguage::getStringWithKeyNormal(Format(key, number));
    }
    static std::string TextOf(int number) { return TextOf("halloween_sub_des_012_{0}", number); }

    void ShowTexts() {
        const int line = 4 * currentPoint + 1;
        questionText->SetText(Format("{0}. ", currentPoint + 1) + TextOf(line));
        for (int i = 0; i < int(optionTexts.size()); ++i)
            optionTexts[size_t(i)]->SetText(Format("{0}. ", std::string(1, char('A' + i))) +
                                            TextOf(line + 1 + (IsLastPrompt() ? 0 : i)));
    }

    /// Returns how many seconds it takes.
    float Speak(int number) {
        audioSource->Stop();
        const size_t index = size_t(number);
        if (index >= SFXs.size()) {
            LogError(Format("{0} has no voice {1}", object->Path(), number));
            return 0;
        }
        audioSource->PlayOneShot(SFXs[index]);
        return SFXs[index].Length();
    }

    /// False when no prompt is open.
    bool LeavePrompt() {
        if (IsEnding() || !conservationHolder->IsShown()) return false;
        conservationHolder->Hide();
        audioSource->Stop();
        answering = InputLock::OnScene(*object);
        return true;
    }

    Task Answer(int index) {
        const bool isLast = IsLastPrompt();
        const auto prompt = size_t(currentPoint);
        const bool isRight = isLast || (prompt < correctOptionIndex.size() && correctOptionIndex[prompt] == index);
        const int number = 4 * currentPoint + 1 + (isLast ? 1 : index);
        const ActedStep step = isRight ? ActedStep(*this) : ActedStep();
        isAnswered = isRight;
        bubbleText->SetText(isRight && !isLast ? TextOf("halloween_12_correct_{0}", number) : TextOf(number));
        bubbleObj->Show();
        co_await Listen(Speak(isLast ? int(SFXs.size()) - 1 : number - 1), canBeHurried && isRight && !isLast);
        bubbleObj->Hide();
        if (isRight)
            Advance(step);
        else
            Lose();
    }

    Task Listen(float seconds, bool isHurriedByTouch) {
        constexpr double shortest = 0.7;
        const double began = gameTime.now;
        while (gameTime.now < began + seconds) {
            co_await NextFrame();
            if (isHurriedByTouch && input.IsPressed() && !input.Touches().empty() && gameTime.now > began + shortest)
                break;
        }
    }

    Task PlayChange() {
        const ActedStep step(*this);
        isAnswered = true;
        co_await Item::ActionForStepManager::DoUntil(*this, changeStatusAction, [this] { return IsLost(); });
        Advance(step);
    }

    void Advance(const ActedStep& step) {
        isAnswered = false;
        step.Count();
        SpawnConservation();
    }

    std::vector<Hint> hints;
    bool isAnswered = false;
    InputLock answering;  // until the next prompt, so that each is left only once
};
COMPONENT(LevelHalloween12, StagedLevel)
