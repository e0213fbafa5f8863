// A find-object level without a list: every find flies to the counter.
#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/level/find_object_level.h"
#include "core/views/gameplay_screen.h"
#include "engine/platform/input.h"

class LevelHalloween4 : public FindObjectLevel {
  public:
    /// Counts at once; the counter changes when the effect arrives.
    void AddPoint() {
        constexpr float flightSeconds = 1;
        constexpr Vector2 aboveFinger{0, 0.5f};
        if (IsEnding()) return;
        if (auto hud = DavirGameCtrl::Hud())
            hud->SpawnFxToProgressBar(input.PointerInWorld() + aboveFinger, flightSeconds);
        After(flightSeconds, [this, found = ++currentPoint] { TriggerUpdateProgress(found, levelLength); });
        AudioCtrl::Instance().PlayOneShot(correctSound);
        if (currentPoint >= levelLength) Win();
    }

    OPERATIONS(LevelHalloween4, AddPoint)
};
COMPONENT(LevelHalloween4, FindObjectLevel)
