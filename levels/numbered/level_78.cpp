// Level/Level78: The seventh wave: a step list scatters the lifeguard's things, and each one found flies to the find
// list.
#include "core/davir_game_ctrl.h"
#include "core/level/staged_level.h"
#include "core/views/gameplay_screen.h"

class Level_78 : public StagedLevel {
  public:
    std::vector<std::shared_ptr<Art>> itemSprites;  // one cell of the find list each
    Item::StepList initActions;                     // may still be running when play begins

    void Initialize() override {
        StagedLevel::Initialize();
        Item::ActionForStepManager::DoAll(*this, initActions);
    }
    void Begin() override {
        StagedLevel::Begin();
        // Empty cells, not silhouettes: the step FindItem fills them in the order of finding.
        if (auto screen = DavirGameCtrl::Hud()) screen->AddCountItemFind(int(itemSprites.size()));
    }

    FIELDS(Level_78, itemSprites, initActions)

  protected:
    std::vector<Ref<BaseInteractableObject>> HintItems() const override { return itemTaps; }
};
COMPONENT(Level_78, StagedLevel)
