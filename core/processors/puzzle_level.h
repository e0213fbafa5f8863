// A level that is scripted wholly with processor trees; it is won when every checkpoint is done.
//
//     components:
//       - PuzzleLevel: {winProcessor: [ShowGameObjectProcessor: Sun]}
#pragma once

#include "core/level/staged_level.h"
#include "core/processors/level_processors.h"
#include "core/processors/processable_interact_handler.h"

/// The solution: one hint for each AssignHintProcessor of the level.
class PuzzleLevelHintsHandle : public Component {
  public:
    std::vector<Ref<Processable::AssignHintProcessor>>
        assignHintProcessors;  // when empty, all of the level, by their Id

    void Initialize();
    std::vector<Hint*> GetHints() const;
    /// Of the open hints up to the next checkpoint the first that was not suggested yet, and then any of them. Marks
    /// it.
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

class PuzzleLevel : public StagedLevel {
  public:
    Ref<Processable::WinProcessor> winProcessor;
    Ref<Processable::LoseProcessor> loseProcessor;

    PuzzleLevel() { losesAlike = true; }
    void Initialize() override;
    void PlayGame() override;
    /// Counts the checkpoints anew.
    void CheckIsCompleted() override;
    void NotifyWin() override;
    void NotifyLose() override;

    /// The solution's, and those of its other things.
    Hint* GetHint() override;
    Hint* SuggestHint() override;
    std::vector<Hint*> GetHints() override;
    FinalMessage GetFinalMessage() override;
    void SetFinalMessage(const FinalMessage& message) override { finalMessages->SetFinalMessage(message); }
    void SetUIProgressText(const std::string& text) override;

    FIELDS(PuzzleLevel, winProcessor, loseProcessor)

  protected:
    /// At once where no opening voice is to be heard; otherwise after the start delay.
    virtual void TryToActivateInteractHandle();
    virtual void ActivateInteractHandler() { interactHandler->Activate(); }
    virtual void BeginTutorial();
    virtual bool WantsTutorial() const;
    /// Its outro is the ending.
    void Conclude() override { Level::TryToFinish(); }
    /// Seconds in the player's language; 0 when there is no such line.
    float VoiceLength(const std::string& voiceId) const;

    float secondsOfWin = 0;  // how long winProcessor runs before the win is reported

  private:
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

    void PlayGame() override;

    FIELDS(CollectItemLevel, itemSprites, hideItems)

  protected:
    virtual void ShowRequireItems();

  private:
    void ShowItems();
};

}  // namespace Processable
