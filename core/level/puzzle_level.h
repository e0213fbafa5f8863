// A level that is scripted wholly with processor trees; it is won when every checkpoint is done.
//
//     components:
//       - PuzzleLevel: {winProcessor: [ShowGameObjectProcessor: Sun]}
#pragma once

#include "core/level/level.h"
#include "core/processors/level_processors.h"
#include "core/processors/processable_interact_handler.h"

/// The solution: one hint for each AssignHintProcessor of the level.
class PuzzleLevelHintsHandle : public Component {
  public:
    std::vector<Ref<Processable::AssignHintProcessor>>
        assignHintProcessors;  // when empty, all of the level, by their Id

    void Initialize();
    std::vector<Hint*> GetHints() const;
    /// The next open hint that was not suggested yet, up to the next checkpoint; then any of these again.
    Hint* GetHint();
    void SetPassedHint(int index);
    void SetPassedHintById(int hintId);

    FIELDS(PuzzleLevelHintsHandle, assignHintProcessors)
    OPERATIONS(PuzzleLevelHintsHandle, SetPassedHint, SetPassedHintById)
};

/// Counts the checkpoints.
class PuzzleLevelResultHandle : public Component {
  public:
    Processable::Checkpoints saveCheckpointProcessors;  // when empty, all of the level

    void Initialize();
    bool IsCompleted() const { return GetPassedItems() == GetTotalItems(); }
    int GetTotalItems() const { return int(saveCheckpointProcessors.size()); }
    int GetPassedItems() const;

    FIELDS(PuzzleLevelResultHandle, saveCheckpointProcessors)
};

class PuzzleLevel : public Level {
  public:
    Ref<Processable::WinProcessor> winProcessor;
    Ref<Processable::LoseProcessor> loseProcessor;

    void Initialize() override;
    void Begin() override;
    void CheckIsCompleted() override;
    void TryToFinish() override;
    void NotifyWin() override;
    void NotifyLose() override;

    Hint* GetHint() override { return hintsHandle->GetHint(); }
    std::vector<Hint*> GetHints() override { return hintsHandle->GetHints(); }
    FinalMessage GetFinalMessage() override;
    void SetFinalMessage(const FinalMessage& message) override { finalMessages->SetFinalMessage(message); }
    void SetUIProgressText(const std::string& text) override;

    FIELDS(PuzzleLevel, winProcessor, loseProcessor)

  protected:
    virtual void TryToActivateInteractHandle();
    virtual void ActivateInteractHandler() { interactHandler->Activate(); }
    virtual void BeginTutorial();
    virtual bool WantsTutorial() const;
    /// Seconds in the player's language; 0 when there is no such line.
    float VoiceLength(const std::string& voiceId) const;

    Ref<InteractHandler> interactHandler;
    float secondsOfWin = 0;  // how long winProcessor runs before the win is reported

  private:
    void ReportProgress();

    Ref<PuzzleLevelHintsHandle> hintsHandle;
    Ref<PuzzleLevelResultHandle> resultHandle;
    Ref<LevelFinalMessageHandle> finalMessages;
};

namespace Processable {

/// Lists on the screen what is to be found, once the opening voices have begun.
class CollectItemLevel : public PuzzleLevel {
  public:
    std::vector<std::shared_ptr<Art>> itemSprites;
    bool hideItems = false;  // only their number

    void Begin() override;

    FIELDS(CollectItemLevel, itemSprites, hideItems)

  protected:
    virtual void ShowRequireItems();

  private:
    void ShowItems();
};

}  // namespace Processable
