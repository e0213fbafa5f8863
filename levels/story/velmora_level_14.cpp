// LevelStory/Level14: She swims from one place to another, one stretch a step. In the scene she dives, and finds a
// breath for each stretch; with too much air in her she floats, until something heavy takes her down.
#include <algorithm>

#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"
#include "levels/story/story_level.h"

class Velmora_Level14 : public StoryLevel {
  public:
    Ref<Object> girlHolder, girlEndPos, girlLosePos;
    Ref<Skeleton> girlAnim;
    Ref<Object> showedItem;   // what she holds up during a step
    Ref<Object> afloat;       // while this is shown, she cannot swim on
    bool quickSteps = false;  // the next step can begin at once, and the scene's own steps take her down at a loss
    std::vector<int> stepsWithoutItem{lampStep};  // at the others she holds it up

    void Initialize() override {
        StoryLevel::Initialize();
        startPos = girlHolder->Position();
        stepOffset = (girlEndPos->Position() - startPos) / float(std::max(1, levelLength));
    }

    void CompleteStep(int index) override { quickSteps ? PlayQuickStep(index) : PlayStep(index); }
    void SetItemBeingShowed(Ref<Object> obj) { showedItem = obj; }

    /// To where her steps have brought her.
    void SwimOn() {
        if ((afloat && afloat->IsActive()) || IsLost()) return;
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

    FIELDS(Velmora_Level14, girlHolder, girlEndPos, girlLosePos, girlAnim, showedItem, afloat, quickSteps,
           stepsWithoutItem)
    REQUIRED(Velmora_Level14, girlHolder, girlEndPos, girlLosePos, girlAnim)
    OPERATIONS(Velmora_Level14, SetItemBeingShowed, SwimOn, Sink, SetBelly)

  protected:
    void OnLost() override {
        if (quickSteps) return;
        constexpr float seconds = 1.5f;
        girlAnim->Body().ClearTracks();
        MoveTo(*girlHolder, girlLosePos->Position(), seconds);
        ScaleTo(*girlHolder, {0, 0}, seconds);
    }

  private:
    static constexpr int lampStep = 6, bellyTrack = 2;

    bool HoldsItem(int index) const { return !std::ranges::count(stepsWithoutItem, index); }
    void Act(int index) {
        Loop(*girlAnim, HoldsItem(index) ? "hit_khong_khi" : index == lampStep ? "swimming_soi_den" : "swimming");
        ShowItem(HoldsItem(index));
    }

    void ShowItem(bool shown) {
        if (showedItem) showedItem->SetShown(shown);
    }

    /// Lasts as long as its line and the way, without input.
    Task PlayStep(int index) {
        const auto input = InputLock::OnScene(*object);
        const auto acted = HoldClock();
        Act(index);
        co_await Seconds(Say(bubbleChat, index));
        Hush(bubbleChat);
        ShowItem(false);
        if (index != lampStep) Loop(*girlAnim, "swimming");
        MoveTo(*girlHolder, startPos + stepOffset * float(currentPoint + 1), 1);
        co_await Seconds(1);
        Loop(*girlAnim, "swimming");
        if (CountStep()) WinWhenSaid();
    }

    /// The next step can begin at once, and cuts this one short.
    Task PlayQuickStep(int index) {
        const int step = ++latestStep;
        const bool isLast = CountStep();
        Act(index);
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
