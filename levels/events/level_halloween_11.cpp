// EventHallowen/Level11: A door that opens in six stages. The fourth takes two triggers, the fifth a code.
#include <cstddef>
#include <utility>
#include <vector>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/keypad.h"
#include "core/level/staged_level.h"
#include "engine/base/format.h"

class LevelHalloween11 : public StagedLevel, public CodeLock {
  public:
    Ref<AnimHander> doorAnim;
    std::vector<Ref<Object>> doorDropObjs;  // the targets of each stage, shown one after the other
    std::vector<Ref<Object>> step4thObjs;   // hidden when the fourth stage counts
    Ref<Label> codeDisplay;

    LevelHalloween11() {
        levelLength = 6;
        listAtWin = ListAtEnd::Awaited;
    }
    void Initialize() override {
        StagedLevel::Initialize();
        SetUp(*this, "3142", codeDisplay, [this] { AddPoint(5); });
    }

    FIELDS(LevelHalloween11, doorAnim, doorDropObjs, step4thObjs, codeDisplay, passwordObj, hintPassword, failSound)
    REQUIRED(LevelHalloween11, doorAnim)

  protected:
    /// Completes the stage with this number, counted from 1.
    void CompleteStep(int index) override {
        if (index == 4) {
            if (++countForIndex4 != 2) return;
            for (auto& thing : step4thObjs) thing->Hide();
        }
        CompleteStage(index);
    }
    void OnPoint() override {
        if (currentPoint >= levelLength) return;
        const auto next = size_t(currentPoint);
        if (next >= doorDropObjs.size())
            return LogError(Format("{0} has no targets for stage {1}", object->Path(), currentPoint + 1));
        doorDropObjs[next - 1]->Hide();
        doorDropObjs[next]->Show();
    }

  private:
    Task CompleteStage(int index) {
        constexpr float mix = 0.1f, seconds = 0.667f;
        const auto acted = HoldClock();
        AudioCtrl::Instance().PlayOneShot(correctSound);
        doorAnim->SetAnim(Format("Door_{0}", index), mix, false);
        co_await Seconds(seconds);
        if (index == 1) doorAnim->SetAnim("Door_2_idle", mix, true);
        if (CountPoint(false)) Win();
    }

    int countForIndex4 = 0;
};
COMPONENT(LevelHalloween11, StagedLevel)

class Halloween11_NumberTap : public KeypadKey {};
COMPONENT(Halloween11_NumberTap, KeypadKey)
