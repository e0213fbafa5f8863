// Level/Level51
#include "core/processors/puzzle_level.h"
#include "engine/animation/skeleton.h"

// Sets up a puzzle level with a win time of three seconds and a tutorial only if its configuration
// has one, and an outro that runs the win's processor apart from the rest.
class PuzzleLevel_51 : public PuzzleLevel {
  public:
    Ref<Skeleton> aniWife;

    PuzzleLevel_51() { secondsOfWin = 3; }

    FIELDS(PuzzleLevel_51, aniWife)

  protected:
    bool WantsTutorial() const override { return configuration->HasTutorial; }
};
COMPONENT(PuzzleLevel_51, PuzzleLevel)

/// Keeps the win's tree back for two seconds, which do not lengthen the outro.
class LevelOutroHandle_51 : public LevelOutroHandle {
  public:
    void StartOutro(LevelResult result, std::function<void()> onLevelOutroCompleted) override {
        // Taking the processor out of the member first leaves the base outro none to run at once;
        // other results leave it in place.
        auto late = result == LevelResult::Win ? std::exchange(winOutroProcessor, nullptr) : nullptr;
        if (late) After(2, [late] { late->Do(); });
        LevelOutroHandle::StartOutro(result, std::move(onLevelOutroCompleted));
    }
};
COMPONENT(LevelOutroHandle_51, LevelOutroHandle)
