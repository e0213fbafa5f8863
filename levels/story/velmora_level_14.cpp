// LevelStory/Level14: She dives, one stretch for each breath that she finds.
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"
#include "levels/story/story_level.h"

class Velmora_Level14 : public StoryLevel {
  public:
    Ref<Object> girlHolder, girlEndPos, girlLosePos;
    Ref<Skeleton> girlAnim;
    Ref<Object> showedItem;  // what she holds up during a step

    void Initialize() override {
        StoryLevel::Initialize();
        startPos = girlHolder->Position();
        stepOffset = (girlEndPos->Position() - startPos) / float(std::max(1, levelLength));
    }

    void CompleteStep(int index) override { PlayStep(index); }
    void SetItemBeingShowed(Ref<Object> obj) { showedItem = obj; }

    FIELDS(Velmora_Level14, girlHolder, girlEndPos, girlLosePos, girlAnim)
    REQUIRED(Velmora_Level14, girlHolder, girlEndPos, girlLosePos, girlAnim)
    OPERATIONS(Velmora_Level14, SetItemBeingShowed)

  protected:
    void OnLost() override {
        constexpr float sinkSeconds = 1.5f;
        girlAnim->Body().ClearTracks();
        MoveTo(*girlHolder, girlLosePos->Position(), sinkSeconds);
        ScaleTo(*girlHolder, {0, 0}, sinkSeconds);
    }

  private:
    static constexpr int lampStep = 6;  // she lights her way and needs no breath

    void ShowItem(bool shown) {
        if (showedItem) showedItem->SetShown(shown);
    }

    Task PlayStep(int index) {
        const bool isLamp = index == lampStep;
        const InputLock watched = InputLock::OnScene(*object);
        Loop(*girlAnim, isLamp ? "swimming_soi_den" : "hit_khong_khi");
        if (!isLamp) ShowItem(true);
        co_await Seconds(Say(bubbleChat, index));

        if (!isLamp) {
            ShowItem(false);
            Loop(*girlAnim, "swimming");
        }
        MoveTo(*girlHolder, startPos + stepOffset * float(currentPoint + 1), 1);
        co_await Seconds(1);

        if (isLamp) Loop(*girlAnim, "swimming");
        if (CountStep()) WinWhenSaid();
    }

    Vector2 startPos, stepOffset;
};
COMPONENT(Velmora_Level14, StoryLevel)
