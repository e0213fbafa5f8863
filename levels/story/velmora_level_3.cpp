// LevelStory/Level3: An explorer opens a treasure door, one stage for each step, and gets a pace nearer with each. One
// step is a code.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/keypad.h"
#include "core/items/step_items.h"
#include "engine/animation/tween.h"
#include "levels/story/story_level.h"

class Velmora_Level3 : public StoryLevel, public CodeLock {
  public:
    Item::StepList startActions;
    Ref<Item::ItemDrag> girlDrag;
    Ref<Object> girlHolder, lastGirlPos;  // what moves stage by stage, and the end of its path
    Ref<Object> lastStepBoxChatPos;
    Ref<AnimHander> doorAnim;                 // has the animation Door_3 for step 3
    std::vector<Ref<Collider>> doorDropObjs;  // by the count of solved steps: the target that is open then
    Ref<Label> textMeshProUGUI;               // shows the typed code

    void Initialize() override {
        StoryLevel::Initialize();
        startPos = girlHolder->Position();
        stepOffset = (lastGirlPos->Position() - startPos) / float(std::max(1, levelLength - 1));
        SetUp(*this, "4132", textMeshProUGUI, [this] { AddPoint(8); });
        Item::ActionForStepManager::DoAll(*this, startActions);
    }

    void CompleteStep(int index) override {
        if (index == levelLength && IsOneLeft()) {
            Settle(LevelEnding::Won);  // it counts a little later
            bubbleChat->object->SetPosition(lastStepBoxChatPos->Position());
        }
        if (index != silentStep) PlaySFXAtStep(index);
        PlayStage(index);
    }

    FIELDS(Velmora_Level3, startActions, girlDrag, girlHolder, lastGirlPos, lastStepBoxChatPos, doorAnim, doorDropObjs,
           textMeshProUGUI, passwordObj, hintPassword, failSound)
    REQUIRED(Velmora_Level3, bubbleChat, girlDrag, girlHolder, lastGirlPos, lastStepBoxChatPos, doorAnim)

  private:
    static constexpr int silentStep = 10;

    Task PlayStage(int index) {
        const auto acted = HoldClock();
        if (index != levelLength)
            MoveTo(*girlHolder, startPos + stepOffset * float(index), 0.66f).Ease(Ease::Linear).OnDone(this, [this] {
                girlDrag->ResetOriginalPosition();
            });
        AudioCtrl::Instance().PlayOneShot(correctSound);
        doorAnim->SetAnim("Door_" + std::to_string(index), 0.1f, false);
        co_await Seconds(0.667);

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
class VM_Level3_TapNumber : public KeypadKey {};

COMPONENT(Velmora_Level3, StoryLevel)
COMPONENT(VM_Level3_TapNumber, KeypadKey)
