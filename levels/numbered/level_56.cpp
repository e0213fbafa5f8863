// Level/Level56
#include "core/audio/audio_ctrl.h"
#include "core/level/staged_level.h"
#include "levels/shared/slot_drop.h"

class Level_56 : public StagedLevel {
  public:
    Level_56() { levelLength = 12; }
    /// Stops every one-shot sound, whichever is named.
    void StopSound(Sound::Clip /*sound*/) { AudioCtrl::Instance().StopSound(); }

    OPERATIONS(Level_56, StopSound)
};
COMPONENT(Level_56, StagedLevel)

/// The wall: it stays where it is while she climbs.
class Level56_GirlDrop : public SlotDrop {
  public:
    Ref<AnimHander> girlAnim;

    Level56_GirlDrop() { figureOffset = {0, -0.25f}; }

    FIELDS(Level56_GirlDrop, girlAnim)
    REQUIRED(Level56_GirlDrop, girlAnim)

  protected:
    Ref<Object> Figure() const override { return girlAnim->object; }
    void OnDeparture() override { girlAnim->SetAnim("treo_cau_thang", 0); }
    void OnArrival(bool /*isLastSlot*/) override { girlAnim->SetAnim("so_hai", 0); }
};
COMPONENT(Level56_GirlDrop, SlotDrop)
