// Level/Level52
#include "core/audio/audio_ctrl.h"
#include "core/items/step_items.h"
#include "core/level/staged_level.h"

// Sets up a level of eight points with a looping sound that starts when input comes on.
// StopBgSound ends that loop by naming the same clip, and is offered as an operation.
class Level_52 : public StagedLevel {
  public:
    Sound::Clip bgSound;  // from the start to the end of play

    Level_52() { levelLength = 8; }
    void StopBgSound() { AudioCtrl::Instance().StopSoundLoop(bgSound); }

    FIELDS(Level_52, bgSound)
    OPERATIONS(Level_52, StopBgSound)

  protected:
    void OnInputOn() override { AudioCtrl::Instance().PlaySoundWithLoop(bgSound, 0.5f); }
};
COMPONENT(Level_52, StagedLevel)

class Level52_Tap : public Item::ItemTap {};
COMPONENT(Level52_Tap, Item::ItemTap)
