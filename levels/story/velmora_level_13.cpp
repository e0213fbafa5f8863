// LevelStory/Level13: She cheers every help that her bean gets, until the stalk carries her and her last line into the
// clouds.
#include "engine/animation/skeleton.h"
#include "levels/story/story_level.h"

class Velmora_Level13 : public StoryLevel {
  public:
    Item::StepList lastStepActions;  // run when one step is left
    Ref<Object> lastBubblePos;       // carries the bubble of the last line
    Ref<Skeleton> girlAnim;

    void Initialize() override {
        StoryLevel::Initialize();
        Speaker::Of(*bubbleChat->object).onLineEnd.Add([this] { Loop(*girlAnim, "quyet_tam"); });
    }

    void CompleteStep(int index) override {
        if (CountStep()) return SayLastLineAndWin();
        PlaySFXAtStep(index);
        if (IsOneLeft()) Item::ActionForStepManager::DoAll(*this, lastStepActions);
    }

    void PlaySFXAtStep(int index) override {
        Loop(*girlAnim, "hao_hung");
        StoryLevel::PlaySFXAtStep(index);
    }

    FIELDS(Velmora_Level13, lastStepActions, lastBubblePos, girlAnim)
    REQUIRED(Velmora_Level13, bubbleChat, lastBubblePos, girlAnim)

  private:
    /// The last line is numbered by the count of steps, and the winning list runs while it is spoken.
    void SayLastLineAndWin() {
        bubbleChat->object->SetPosition(lastBubblePos->Position());
        bubbleChat->object->SetParent(*lastBubblePos);
        PlaySFXAtStep(currentPoint);
        ActEnding();
    }
};
COMPONENT(Velmora_Level13, StoryLevel)
