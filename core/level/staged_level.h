// The life cycle that nearly all levels share: opening voice and toast, input after the start delay, steps counted up
// to a length, and one ending with its step list, sound and delay. A subclass overrides only what differs.
//
//     class Level_54 : public StagedLevel {
//       public:
//         Level_54() { levelLength = 12; }
//     };
//     COMPONENT(Level_54, StagedLevel)
#pragma once

#include <optional>

#include "core/acting/action_for_step.h"
#include "core/level/hint_hand.h"
#include "core/level/level.h"
#include "core/touch/interactable.h"
#include "engine/scene/census.h"

class StagedLevel;

/// A correct step that is being acted. It counts at Count, and at the latest when its last copy is gone, so that none
/// can stay open:
///
///     Task Sweep() {
///         ActedStep step(*level);
///         co_await Seconds(3);
///         step.Count();
///     }
///
/// In data: `Step: [Delay: 3]`. When nothing else is left to do, the play is won from the beginning of the step on.
class ActedStep {
  public:
    ActedStep() = default;
    /// The number is for levels that tell their steps apart.
    explicit ActedStep(StagedLevel& level, std::optional<int> number = {});
    /// Of the level that the piece is part of, if any.
    explicit ActedStep(const Object& piece, std::optional<int> number = {});
    void Count() const;

  private:
    struct Open {
        Ref<StagedLevel> level;
        std::optional<int> number;
        std::shared_ptr<const void> clockHold;
        ~Open();
    };
    std::shared_ptr<Open> open;
};

class StagedLevel : public Level {
  public:
    StagedLevel();
    /// Ends its acts while it is whole: a step that one of them keeps open calls it.
    ~StagedLevel() override;

    // Authored. Items that are not listed are collected in the order of the hierarchy.
    int levelLength = 0;  // steps that win
    std::vector<Ref<BaseInteractableObject>> itemDrags, itemDrops, itemTaps, itemSwipes;
    FinalMessage finalMessageWin, finalMessageLose;
    FinalMessage finalMessageTimeout;                 // when the clock has lost the level; else finalMessageLose
    Item::StepList winActions, loseActions;           // play at the end
    Item::StepList timeoutActions;                    // play when the clock has lost the level, in place of loseActions
    float secondsAfterWin = 3, secondsAfterLose = 3;  // to the report: from the ending's beginning, or after its list
    Sound::Clip correctSound, winSound;
    bool playsOn = false;  // while something is acted, only what takes part in it waits; else input is off

    int currentPoint = 0;
    Ref<InteractHandler> interactHandler;

    void Update() override;
    void Initialize() override;
    void TryToBegin() override;
    void Begin() override;
    /// Shows the opening instruction, and enables input after the start delay.
    virtual void PlayGame();

    /// Counts one correct step, until the ending begins. Where a level tells its steps apart, the number says which it
    /// is; without one it is the next.
    void AddPoint(std::optional<int> step = {}) {
        if (!IsLost() && !IsEndingActed()) CompleteStep(step.value_or(currentPoint + 1));
    }
    /// Only counts, tells the screen and plays the sound; true when that was the last step. A lost level counts no
    /// more.
    bool CountPoint(bool isHeard = true);
    /// For an act in which these take part.
    InputLock HoldDuringAct(std::initializer_list<const Object*> parts) const {
        return playsOn ? InputLock::On(parts) : InputLock::OnScene(*object);
    }
    bool IsOneLeft() const { return currentPoint + 1 == levelLength; }
    /// Nothing happens when the level is ending already.
    virtual void Win();
    virtual void Lose();
    /// Follows BeginEnding, for whoever acts the loss:
    ///
    ///     if (!level->BeginEnding(LevelResult::Lose)) co_return;
    ///     co_await MoveTo(*girl, ground, 1);
    ///     level->ActEnding();
    ///
    /// Runs the ending's step list, then Conclude.
    Task ActEnding();
    void TryToFinish() override;
    /// The ending's list is over, and nothing that it has set going still speaks or tells.
    bool IsActedOut() const override;

    int Points() const override { return currentPoint; }
    /// A loss says so when at least half was done.
    virtual bool WasClose() const { return currentPoint > 0 && 2 * currentPoint >= levelLength; }
    /// The first that can be done now, in the natural order of their keys, where those of ListedHints have theirs;
    /// while none can, the first that is still to be done.
    Hint* GetHint() override;
    bool IsHintInHand() const override;
    std::vector<Hint*> GetHints() override;
    std::shared_ptr<Art> SignOf(const Hint& hint) const override;
    /// In the modes without text hints: a hint or all answers, shown in the scene. Called every frame after a request
    /// until it returns true.
    virtual bool ShowTut() { return false; }
    virtual bool ShowTutAll() { return false; }
    FinalMessage GetFinalMessage() override { return finalMessage; }
    void SetFinalMessage(const FinalMessage& message) override;
    /// For a level that can be lost in several ways.
    void SetLoseMessage(const FinalMessage& message) { finalMessageLose = message; }
    void ShowToastMessage(std::string key, float seconds) { ShowToastMessageById(key, seconds); }
    /// Cuts off voices and effects; loops go on.
    void StopSound();

    FIELDS(StagedLevel, levelLength, itemDrags, itemDrops, itemTaps, itemSwipes, finalMessageWin, finalMessageLose,
           finalMessageTimeout, winActions, loseActions, timeoutActions, secondsAfterWin, secondsAfterLose,
           correctSound, winSound, playsOn)
    OPERATIONS(StagedLevel, AddPoint, PlayGame, Win, Lose, SetLoseMessage, ShowToastMessage, StopSound)

  protected:
    // Options of a family or a level: set in its constructor, or overridden
    enum class ListAtEnd { Started, Awaited };  // before the result is set, and the seconds after it are counted
    ListAtEnd listAtWin = ListAtEnd::Started, listAtLose = ListAtEnd::Started;
    float introToastSeconds = 3;
    bool playsCorrectSoundAtLast = true;  // with the winning step too
    bool playsWinSound = true;            // with the result; else the level plays it when it fits
    bool lastStepWins = true;             // else the level calls Win when it fits
    bool losesAlike = false;              // by the clock as by an act; else only timeoutActions play
    bool losesByActs = false;             // also where it has no loseActions
    bool pointsFly = false;               // from the finger to the progress bar, which shows them on arrival

    using HintOrder = std::vector<const HintSource*>;
    /// Whose hints GetHint tells in this order. The others keep their places in the natural order of all keys. It is
    /// asked before unlisted items are collected, so that it holds what the scene lists.
    virtual HintOrder ListedHints() const { return {}; }
    /// Of lists and single items.
    template <class... Lists>
    static HintOrder InOrder(const Lists&... lists) {
        HintOrder order;
        auto add = [&](const auto& list) {
            if constexpr (requires { list.size(); })
                for (auto& item : list) order.push_back(item.Get());
            else
                order.push_back(list.Get());
        };
        (add(lists), ...);
        return order;
    }

    /// The same in the natural order of their keys, before all others.
    static HintOrder ByKey(HintOrder order);

    /// For GetHints, where a level has a list of its own.
    static std::vector<Hint*> PointersTo(std::vector<Hint>& hints);
    /// Enables input after so many seconds.
    void LetPlayAfter(double seconds);
    /// Called when input is enabled.
    virtual void OnInputOn() {}
    /// For a second voice, called in OnInputOn. Where settings let play begin at once, the intro is only starting then,
    /// so the call waits for so many seconds. An ending drops it.
    void AfterIntroVoice(double seconds, std::function<void()> call);
    /// What a correct step does, whoever reports it: it counts, and the last one wins. That win may be settled already.
    virtual void CompleteStep(int step);
    /// Called after every step, the last one too.
    virtual void OnPoint() {}
    /// Called before winActions run.
    virtual void OnWinning() {}
    /// Called when the result is set.
    virtual void OnWon() {}
    virtual void OnLost() {}
    /// Called when the clock has lost the level, before its ending is acted.
    virtual void OnTimeUp() {}

    /// Reports the result when its seconds have passed, but not before the last step of the ending's list.
    virtual void Conclude();

    /// Told when the clock has lost the level.
    virtual const FinalMessage& TimeoutMessage() const {
        return finalMessageTimeout.IsSet() ? finalMessageTimeout : finalMessageLose;
    }

  private:
    friend class ActedStep;
    std::vector<HintSource*> HintSources() const;
    void FinishStep(std::optional<int> number);
    Task FinishLostStep(std::optional<int> number);
    void WinEarly();
    void CollectItems();
    void LetPointFly();
    Task FinishByTimeout();
    void ActList(Item::StepList& list);
    Task ReachLastAct();
    Task FinishAfter(float seconds);

    mutable Census<HintSource> inScene, inBar;
    HintOrder hintOrder;  // to compare with: these may be gone
    HintHand hintHand;
    int stepsUnderWay = 0;
    Item::StepList* endingSteps = nullptr;
    Handle endingList;
    FinalMessage finalMessage;
};
