// The life that nearly all levels share, told once: opening voice and toast, input after the start delay, steps counted
// towards a length, one ending with its list, sound and wait. A level's own class says only what differs.
//
//     class Level_54 : public StagedLevel {
//       public:
//         Level_54() { levelLength = 12; }
//     };
//     COMPONENT(Level_54, StagedLevel)
#pragma once

#include "core/items/action_for_step.h"
#include "core/level/level.h"
#include "core/touch/interactable.h"

class StagedLevel : public Level {
  public:
    // Authored. Items that are not listed are found by themselves, in the order of the hierarchy.
    int levelLength = 0;  // steps that win
    std::vector<Ref<BaseInteractableObject>> itemDrags, itemDrops, itemTaps, itemSwipes;
    FinalMessage finalMessageWin, finalMessageLose;
    Item::StepList winActions, loseActions;  // play at the end
    Sound::Clip correctSound, winSound;

    int currentPoint = 0;
    Ref<InteractHandler> interactHandler;

    void Initialize() override;
    void TryToBegin() override;
    void Begin() override;
    void Update() override;
    /// The player may begin: says what to do, and turns input on after the start delay.
    virtual void PlayGame();

    /// One right step.
    void AddPoint();
    /// Nothing happens when the level is ending already.
    virtual void Win();
    virtual void Lose();
    void TryToFinish() override;

    Hint* GetHint() override;
    std::vector<Hint*> GetHints() override;
    /// In the modes without a list of hints: the player wants one, shown in the scene. Asked in every frame until it
    /// could be.
    virtual bool ShowTut() { return false; }
    FinalMessage GetFinalMessage() override { return finalMessage; }
    void SetFinalMessage(const FinalMessage& message) override { finalMessage = message; }
    void ShowToastMessage(std::string key, float seconds) { ShowToastMessageById(key, seconds); }

    FIELDS(StagedLevel, levelLength, itemDrags, itemDrops, itemTaps, itemSwipes, finalMessageWin, finalMessageLose,
           winActions, loseActions, correctSound, winSound)
    OPERATIONS(StagedLevel, AddPoint, PlayGame, Win, Lose, ShowToastMessage)

  protected:
    // What a family or a level does in its own way: set in its constructor, or overridden
    enum class HintOrder { Natural, Plain, AsListed, ById };
    enum class ListAtEnd { Started, Awaited };  // before the result is set
    HintOrder hintOrder = HintOrder::Natural;
    ListAtEnd listAtWin = ListAtEnd::Started, listAtLose = ListAtEnd::Started;
    float introToastSeconds = 3;
    float secondsAfterWin = 3, secondsAfterLose = 3;  // from the result to its popup
    bool playsCorrectSoundAtLast = true;              // with the winning step too
    bool countsWhileEnding = false;                   // for a level whose win counts its own last step

    /// Where hints come from, in order, after the places in the item bar.
    virtual std::vector<Ref<BaseInteractableObject>> HintSources() const;
    /// Input comes on after so many seconds.
    void LetPlayAfter(double seconds);
    /// Called when input is enabled.
    virtual void OnInputOn() {}
    /// After every step, the last one too.
    virtual void OnPoint() {}
    /// Before the list of a win.
    virtual void OnWinning() {}
    /// When the result is set.
    virtual void OnWon() {}
    virtual void OnLost() {}

    /// Counts, tells the screen and plays the sound; true when that was the last step. Does nothing in an ending.
    bool CountPoint(bool isHeard = true);
    /// What follows BeginEnding: the list, then Conclude.
    Task EndWith(LevelResult result);
    /// Sets the result, and reports it after a while, but not before the ending's list is over.
    virtual void Conclude(LevelResult result);

  private:
    void CollectItems();
    Task FinishAfter(float seconds);

    Handle endingList;
    FinalMessage finalMessage;
};
