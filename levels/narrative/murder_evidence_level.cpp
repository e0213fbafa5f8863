// Level/Level5: Clues are uncovered by swipes and taps while a policeman and his suspect watch. With the last one he
// accuses her; out of time, he apologises.
#include "core/audio/audio_ctrl.h"
#include "core/audio/audio_multi.h"
#include "core/characters/animator_handle.h"
#include "core/items/normal_items.h"
#include "core/level/character_controller.h"
#include "engine/base/random.h"
#include "levels/narrative/level_find.h"

namespace MurderEvidenceLevel {

/// Gathers to one side when it is swiped; with the direction None, whichever way.
class MESwipeCurtain : public ItemSwipeNormal {
  public:
    // A free curtain compares only the length of the swipe, from its first to its last point, so a
    // diagonal one counts as well. With a set direction the base class judges.
    bool IsCorrectSwipe() const override {
        return IsFree() ? Distance(beginPosition, endPosition) >= MinimumSwipeDistance
                        : ItemSwipeNormal::IsCorrectSwipe();
    }
    void SuccessSwipe() override {
        ItemSwipeNormal::SuccessSwipe();
        // Narrows the visual to 0.3 of full width scale; a curtain without one still counts as
        // swiped.
        if (transformVisual) ScaleXTo(*transformVisual, 0.3f, 0.75f);
    }

  protected:
    // The hint needs some direction to show. A free curtain has none to go by, so the hand moves
    // left across it, which is as right as any other way.
    HandMove FindMove() const override {
        return IsFree() ? HandMove{object, object, {-1, 0}} : ItemSwipeNormal::FindMove();
    }

  private:
    bool IsFree() const { return swipeDirection == SwipeDirection::None; }
};

/// Plays a sound whenever its object is shown.
class MECheckSFX : public Component {
  public:
    Sound::Clip sfx;

    // Runs at each enabling, so hiding and showing the object again repeats the sound.
    void OnEnable() override { AudioCtrl::Instance().PlayOneShot(sfx, 0.75f); }

    FIELDS(MECheckSFX, sfx)
};

// The suspect. Her scared face comes with each clue and goes by a timer or by an event of her
// animation.
class MEGirlController : public CharacterController {
  public:
    Sound::Clip firstVoice, SFXCry;
    Ref<Object> scaredFace;
    Ref<AnimatorHandle> animatorHandle;

    // Called from TryToBegin and not from the level's Initialize, so her first voice waits until
    // play begins.
    void Initialize(Level& owner) override {
        CharacterController::Initialize(owner);
        AudioCtrl::Instance().PlayOneShot(firstVoice);
        scaredFace->Hide();
        animatorHandle->OnEventAnimation.Add(this, &MEGirlController::SendEvent);
    }
    /// A passing fright, or else tears.
    void Scare(bool isPlayAnim) {
        scaredFace->Hide();  // a fright during another one begins anew
        // Showing it after hiding enables its components afresh, so a MECheckSFX on the face would
        // sound with every fright.
        scaredFace->Show();
        // Tears set no timer of their own, and the sound takes the place of the passing fright.
        if (!isPlayAnim) return AudioCtrl::Instance().PlayOneShot(SFXCry, 1, 0.5f);
        // Drops the timer of an earlier fright, so the 2 seconds count from the latest one.
        // Frights at 0 and 1.5 seconds hide the face at 3.5, not at 2.
        CancelCalls("Calm");
        After("Calm", 2, [this] { scaredFace->Hide(); });
    }
    void SendEvent(std::string name) {
        // Lets the animation take the face away before the timer does.
        if (name == "DeactiveWorryFace") scaredFace->Hide();
    }

    FIELDS(MEGirlController, firstVoice, scaredFace, animatorHandle, SFXCry)
    REQUIRED(MEGirlController, scaredFace, animatorHandle)
};

// The policeman: a random remark for each clue, and one of two endings, Accused or Sorry.
class MEPoliceController : public CharacterController {
  public:
    Ref<AnimatorHandle> animatorHandle;
    Ref<Object> missingPaper, handCuff;
    std::vector<Sound::Clip> SFXEmotion;
    Sound::Clip SFXClosingCase;
    AudioMulti SFXAccusedMul, SFXSorryMul;
    ContentBubble angryVoiceText, sorryVoiceText;

    void Initialize(Level& owner) override {
        CharacterController::Initialize(owner);
        // The paper and the handcuffs are a pair: Accused swaps which of them is seen.
        missingPaper->Show();
        handCuff->Hide();
    }
    void PlaySFXEmotion() {
        if (SFXEmotion.empty()) return;
        // Both bounds can be drawn, so 3 clips give an index from 0 to 2. An empty list would ask
        // for the range 0 to -1, hence the return above.
        AudioCtrl::Instance().PlayOneShot(SFXEmotion[size_t(RandomInt(0, int(SFXEmotion.size()) - 1))]);
    }
    void Accused() {
        AudioCtrl::Instance().PlayOneShot(SFXAccusedMul.GetSoundMulti());
        AudioCtrl::Instance().PlayOneShot(SFXClosingCase, 0.75f);
        missingPaper->Hide();
        handCuff->Show();
        animatorHandle->PlayAnimation("policeAccused", 0.1f, 0);
        // The text is kept as a bubble's content, so its key and demo text are carried over into a
        // message.
        FinalMessage{.MultiLangKey = angryVoiceText.MultiLangKey, .DemoValue = angryVoiceText.DemoValue}.Toast(5);
    }
    void Sorry() {
        AudioCtrl::Instance().PlayOneShot(SFXSorryMul.GetSoundMulti());
        // The apology is heard even when he has no bubble to show it in.
        if (auto bubble = Bubble()) bubble->SetInfo(sorryVoiceText, 3, true, true);
    }

    FIELDS(MEPoliceController, animatorHandle, missingPaper, handCuff, SFXEmotion, SFXClosingCase, SFXAccusedMul,
           SFXSorryMul, angryVoiceText, sorryVoiceText)
    REQUIRED(MEPoliceController, animatorHandle, missingPaper, handCuff)
};

class MurderEvidenceLevel : public LevelFind {
  public:
    std::vector<Ref<ItemSwipeNormal>> itemsSwipe;
    std::vector<Ref<ItemTapNormal>> itemsTap;
    Ref<MEGirlController> girl;
    Ref<MEPoliceController> police;

    // Both endings get the same 4 seconds, in place of the base class's values.
    MurderEvidenceLevel() { secondsAfterWin = secondsAfterLose = 4; }

    void Initialize() override {
        // Swipes and taps count alike: 5 curtains and 3 taps make a level of 8. It is set before
        // the base's Initialize, so that the base finds the final length.
        levelLength = int(itemsSwipe.size() + itemsTap.size());
        LevelFind::Initialize();
        police->Initialize(*this);
        // Both kinds of clue end in the same handler, so the order in which they are found does
        // not matter.
        for (auto& clue : itemsSwipe) clue->OnSwipeSuccessfully.Add(this, &MurderEvidenceLevel::OnDetectedClues);
        for (auto& clue : itemsTap) clue->actionTapOn.Add(this, &MurderEvidenceLevel::OnDetectedClues);
    }
    void TryToBegin() override {
        LevelFind::TryToBegin();
        girl->Initialize(*this);
    }
    // Also listed under OPERATIONS, so a clue that is in neither list can report here; it then
    // counts towards the same levelLength.
    void OnDetectedClues() {
        AddPoint();
        police->PlaySFXEmotion();
        girl->Scare(true);
    }
    // Hints go through all the swipes before the first tap, each list in its own order.
    HintOrder ListedHints() const override { return InOrder(itemsSwipe, itemsTap); }

    FIELDS(MurderEvidenceLevel, itemsSwipe, itemsTap, girl, police)
    OPERATIONS(MurderEvidenceLevel, OnDetectedClues)
    REQUIRED(MurderEvidenceLevel, girl, police)

  protected:
    void OnWon() override {
        // false chooses the tears in place of the passing fright.
        girl->Scare(false);
        police->Accused();
    }
    void OnLost() override { police->Sorry(); }
};

}  // namespace MurderEvidenceLevel

// Each class is registered with its direct base class; the level itself comes last.
COMPONENT(MurderEvidenceLevel::MESwipeCurtain, ItemSwipeNormal)
COMPONENT(MurderEvidenceLevel::MECheckSFX, Component)
COMPONENT(MurderEvidenceLevel::MEGirlController, CharacterController)
COMPONENT(MurderEvidenceLevel::MEPoliceController, CharacterController)
COMPONENT(MurderEvidenceLevel::MurderEvidenceLevel, LevelFind)
