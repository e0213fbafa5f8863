// EventHallowen/Level22: A toy that runs on the player's own charger.
#include <cstddef>
#include <memory>
#include <utility>
#include <vector>

#include "core/items/slot_row.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "engine/platform/device.h"
#include "sdk/foundation/player_prefs_util.h"

/// Waits for the device to be charged.
class BatteryChargeItem : public Component, public HintSource {
  public:
    bool canUse = false;  // it listens
    Item::StepList onChargeAction;
    Item::StepList earlyActions;  // once, when it is charged before that

    void SetCanUse(bool state) { canUse = state; }
    void Update() override {
        if (!device.isCharging || !OwnLevel::IsPlaying(*object)) return;
        if (canUse)
            React();
        else if (!std::exchange(wasEarly, true))
            Item::ActionForStepManager::DoAll(*this, earlyActions);
    }

    FIELDS(BatteryChargeItem, canUse, onChargeAction, earlyActions, hint, hintIf)
    OPERATIONS(BatteryChargeItem, SetCanUse)

  private:
    Task React() {
        canUse = false;
        wasEarly = true;
        co_await Item::ActionForStepManager::DoAll(*this, onChargeAction);
        PassHint();
    }

    bool wasEarly = false;
};
COMPONENT(BatteryChargeItem, Component)

/// A rack whose slots show what was put in, in that order. The scene counts the steps.
class Easter8_Holder : public SlotRow {
  public:
    std::vector<std::shared_ptr<Art>> sprites;

    Easter8_Holder() { point = Point::Never; }
    void AddItem(int index) {
        if (size_t(index) < sprites.size()) SlotRow::AddItem(sprites[size_t(index)]);
    }

    FIELDS(Easter8_Holder, sprites)
    OPERATIONS(Easter8_Holder, AddItem)
};
COMPONENT(Easter8_Holder, SlotRow)

class LevelEvent7 : public StagedLevel {
  public:
    LevelEvent7() { levelLength = 3; }
    /// Without a word: the scene speaks for itself.
    void PlayGame() override { LetPlayAfter(PlayerPrefsUtil::cf_timeDelayPlayGame); }
};
COMPONENT(LevelEvent7, StagedLevel)
