// LevelStory/Level14: She dives, one stretch for each breath that she finds. With too much air in her she floats, until
// something heavy takes her down.
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"
#include "levels/story/story_level.h"

class Velmora_Level14 : public StoryLevel {
  public:
    Ref<Object> girlHolder, girlEndPos, girlLosePos;
    Ref<Skeleton> girlAnim;
    Ref<Object> showedItem;  // what she holds up during a step
    Ref<Object> afloat;      // while this is shown, she cannot dive

    void Initialize() override {
        StoryLevel::Initialize();
        startPos = girlHolder->Position();
        stepOffset = (girlEndPos->Position() - startPos) / float(std::max(1, levelLength));
    }

    void CompleteStep(int index) override { PlayStep(index); }
    void SetItemBeingShowed(Ref<Object> obj) { showedItem = obj; }

    /// To where her steps have brought her.
    void SwimOn() {
        if (afloat->IsActive() || IsLost()) return;
        Loop(*girlAnim, "swimming");
        MoveTo(*girlHolder, startPos + stepOffset * float(currentPoint), 1);
    }
    void Sink() {
        ++latestStep;
        ShowItem(false);
        MoveTo(*girlHolder, girlLosePos->Position(), 0.8f).Ease(Ease::InQuad);
    }
    /// Shapes her, whatever else she is doing.
    void SetBelly(std::string animation) { girlAnim->Body().Play(animation, true, bellyTrack, 0.8f); }

    FIELDS(Velmora_Level14, girlHolder, girlEndPos, girlLosePos, girlAnim, afloat)
    REQUIRED(Velmora_Level14, girlHolder, girlEndPos, girlLosePos, girlAnim, afloat)
    OPERATIONS(Velmora_Level14, SetItemBeingShowed, SwimOn, Sink, SetBelly)

  private:
    static constexpr int anchorStep = 4, lampStep = 6;  // the others are breaths
    static constexpr int bellyTrack = 2;

    void ShowItem(bool shown) {
        if (showedItem) showedItem->SetShown(shown);
    }

    /// The next step can begin at once, and cuts this one short.
    Task PlayStep(int index) {
        const int step = ++latestStep;
        const bool isLast = CountStep(), isBreath = index != anchorStep && index != lampStep;
        Loop(*girlAnim, isBreath ? "hit_khong_khi" : index == lampStep ? "swimming_soi_den" : "swimming");
        ShowItem(isBreath);
        Say(bubbleChat, index);
        co_await Seconds(1.2f);

        if (step != latestStep) co_return;
        ShowItem(false);
        SwimOn();
        if (!isLast) co_return;
        co_await Seconds(0.8f);
        WinWhenSaid();
    }

    Vector2 startPos, stepOffset;
    int latestStep = 0;
};
COMPONENT(Velmora_Level14, StoryLevel)
