// An explorer opens a treasure door, one stage for each step, and gets a pace nearer with each. One step is a code.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/keypad.h"
#include "core/items/step_items.h"
#include "engine/animation/tween.h"
#include "levels/story/story_level.h"

class Velmora_Level3 : public StoryLevel {
  public:
    Item::StepList startActions;
    Ref<Item::ItemDrag> girlDrag;
    Ref<Object> girlHolder, lastGirlPos;  // what moves stage by stage, and the end of its path
    Ref<Object> lastStepBoxChatPos;
    Ref<AnimHander> doorAnim;                 // has the animation Door_3 for step 3
    std::vector<Ref<Collider>> doorDropObjs;  // by the count of solved steps: the target that is open then
    Ref<Keypad> passwordObj;                  // holds the code, its display and the sound of a wrong one
    Ref<Item::ItemTap> hintPassword;          // its hint and steps stand for the code

    void Initialize() override {
        StoryLevel::Initialize();
        startPos = girlHolder->Position();
        stepOffset = (lastGirlPos->Position() - startPos) / float(std::max(1, levelLength - 1));
        Item::ActionForStepManager::DoAll(*this, startActions);
    }

    void CompleteStep(int index) override {
        if (index == levelLength) bubbleChat->object->SetPosition(lastStepBoxChatPos->Position());
        if (index != silentStep) PlaySFXAtStep(index);
        PlayStage(index);
    }

    void AddNumber(std::string number) { passwordObj->AddNumber(std::move(number)); }
    void DeleteNumber() { passwordObj->DeleteNumber(); }
    void ClosePasswordPopup() { passwordObj->Close(); }
    void ConfirmPassword() {
        const bool solves = passwordObj->Typed() == passwordObj->code && !hintPassword->hint.IsPassed;
        passwordObj->Confirm();
        if (!solves) return;
        hintPassword->TapOn();
        AddPoint(keypadStep);
    }

    FIELDS(Velmora_Level3, startActions, girlDrag, girlHolder, lastGirlPos, lastStepBoxChatPos, doorAnim, doorDropObjs,
           passwordObj, hintPassword)
    REQUIRED(Velmora_Level3, bubbleChat, girlDrag, girlHolder, lastGirlPos, lastStepBoxChatPos, doorAnim, passwordObj,
             hintPassword)

  private:
    static constexpr int keypadStep = 8, silentStep = 10;

    Task PlayStage(int index) {
        const auto acted = HoldClock();
        if (index != levelLength)
            MoveTo(*girlHolder, startPos + stepOffset * float(index), 0.66f).Ease(Ease::Linear).OnDone(this, [this] {
                if (!girlDrag->IsBeingDragged()) girlDrag->ResetOriginalPosition();
            });
        AudioCtrl::Instance().PlayOneShot(correctSound);
        doorAnim->SetAnim("Door_" + std::to_string(index), 0.1f, false);
        co_await Seconds(0.667);

        if (IsLost()) co_return;
        if (CountPoint(false)) {
            BeginEnding(LevelResult::Win);
            WinWhenSaid();
            co_return;
        }
        OpenTarget(currentPoint - 1, false);
        OpenTarget(currentPoint, true);
    }

    void OpenTarget(int solved, bool isOpen) {
        if (size_t(solved) < doorDropObjs.size() && doorDropObjs[size_t(solved)])
            doorDropObjs[size_t(solved)]->SetEnabled(isOpen);
    }

    Vector2 startPos, stepOffset;
};

/// One key of the door's keypad.
class VM_Level3_TapNumber : public Item::ItemTap {
  public:
    enum class TelephoneState : int { number, delete_, ok, back };

    TelephoneState telephoneState = TelephoneState::number;
    std::string numberTelephone;
    Sound::Clip audioClip;

    void TapOn() override {
        ItemTap::TapOn();
        AudioCtrl::Instance().PlayOneShot(audioClip);
        if (!levelHalloween11) return LogError(object->Path() + " is not in a Velmora_Level3");
        switch (telephoneState) {
            case TelephoneState::number:
                return levelHalloween11->AddNumber(numberTelephone);
            case TelephoneState::delete_:
                return levelHalloween11->DeleteNumber();
            case TelephoneState::ok:
                return levelHalloween11->ConfirmPassword();
            case TelephoneState::back:
                return levelHalloween11->ClosePasswordPopup();
        }
    }

    FIELDS(VM_Level3_TapNumber, telephoneState, numberTelephone, audioClip)

  private:
    LevelOf<Velmora_Level3> levelHalloween11{this};
};

COMPONENT(Velmora_Level3, StoryLevel)
COMPONENT(VM_Level3_TapNumber, Item::ItemTap)
