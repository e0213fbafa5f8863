// LevelStory/Level6: Without words. When one step is left, something happens.
#include "levels/story/story_level.h"

class Velmora_Level6 : public StoryLevel {
  public:
    Item::StepList lastStepTriggerActions;

    void CompleteStep(int index) override {
        StoryLevel::CompleteStep(index);
        if (IsOneLeft()) Item::ActionForStepManager::DoAll(*this, lastStepTriggerActions);
    }

    FIELDS(Velmora_Level6, lastStepTriggerActions)

  protected:
    void OnStep(int) override {}
};
COMPONENT(Velmora_Level6, StoryLevel)
