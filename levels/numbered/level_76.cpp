#include "core/davir_game_ctrl.h"
#include "core/level/find_object_level.h"
#include "core/views/gameplay_screen.h"

class Level76 : public FindObjectLevel {
  protected:
    /// Its list tells only how many there are.
    void OnInputOn() override {
        if (auto screen = DavirGameCtrl::Hud()) screen->AddCountItemFind(levelLength);
    }
};
COMPONENT(Level76, FindObjectLevel)
