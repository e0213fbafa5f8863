// Level/Level78: The seventh wave: a step list scatters the lifeguard's things, and each one found flies to the find
// list.
#include "core/level/staged_level.h"

class Level_78 : public StagedLevel {
  public:
    Item::StepList initActions;  // may still be running when play begins

    void Initialize() override {
        StagedLevel::Initialize();
        Item::ActionForStepManager::DoAll(*this, initActions);
    }

    FIELDS(Level_78, initActions)
};
COMPONENT(Level_78, StagedLevel)
