// Level/Level78: The seventh wave: a step list scatters the lifeguard's things, and each one found flies to the find
// list.
#include "core/level/staged_level.h"
#include "core/views/gameplay_screen.h"

class Level_78 : public StagedLevel {
  public:
    Item::StepList initActions;                     // may still be running when play begins
    std::vector<std::shared_ptr<Art>> itemSprites;  // what to find, listed from the start; else a FindList does that

    void Initialize() override {
        StagedLevel::Initialize();
        Item::ActionForStepManager::DoAll(*this, initActions);
    }

    void Begin() override {
        StagedLevel::Begin();
        if (auto screen = GameplayScreen::Current(); screen && !itemSprites.empty())
            screen->AddCountItemFind(itemSprites);
    }

    FIELDS(Level_78, initActions, itemSprites)
};
COMPONENT(Level_78, StagedLevel)
