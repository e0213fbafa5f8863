// Base of every level: its life cycle from loading to its end, and the events that the HUD shows.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/game_types.h"
#include "core/level/level_handles.h"
#include "core/scenery/stage.h"
#include "core/touch/input_lock.h"
#include "core/views/hint.h"
#include "engine/base/event.h"
#include "engine/graphics/renderer.h"
#include "engine/scene/description.h"

class InteractHandler;
class LevelController;

enum class LevelPhase { Loading, Intro, Playing, Ending, Over };
/// How a level ends.
enum class LevelEnding { None, Won, Skipped, LostByAct, LostByClock };

class Level : public Stage {
  public:
    Ref<LevelController> controller;

    // Events that the HUD subscribes to
    Event<int, int> UpdateProgress;  // current, max
    Event<std::string> SetTitle;     // text key
    Event<bool, float> SetTime;      // whether there is a clock, and its seconds
    Event<float> AddTime;
    Event<bool> SetPauseTime;
    Event<std::string, float> ShowToast;  // text key, seconds
    Event<bool> LockUIInteract;           // against its name, true makes the controls usable

    Ref<Renderer> targetCam;     // what the view is fitted to; default: 5.6 units
    bool isMoveCamera = false;   // wider than the view: the player pans
    bool pansOnTablets = false;  // there too
    bool isScaleLevel = false;   // the level is scaled to the view, not the view to the level
    Ref<LevelConfiguration> configuration;
    float stuckTime = 20;
    bool enableHintRecommendation = false;
    bool isShowingHintRecommendation = false;

    bool IsPaused = false, HasShowedAnswers = false;
    float countdown = -1;  // seconds left; -1 without a limit
    float timePlayLevel = 0;
    std::string levelStep;  // keys of the hints passed so far

    // Defined once: they are long, and each of the hundred levels would have a copy.
    Level();
    ~Level() override;
    void Awake() override;
    void Update() override;

    // From loading to the end, in this order

    virtual void Initialize();
    virtual void TryToBegin();
    virtual void Begin();
    /// Settles how the level ends, often while the last step is still acted. The first call counts: it stops the clock,
    /// locks input and HUD, and stores a win.
    void Settle(LevelEnding how);
    /// Asked by whoever acts an ending. True once, and only for the result that is settled, if one is.
    bool BeginEnding(LevelResult result);
    /// Settles the result and pauses the level. None takes it back to play.
    void SetResult(LevelResult result);
    /// Acts and reports what SetResult has settled, as after a declined revive.
    virtual void TryToFinish();
    virtual void Finish();
    virtual void NotifyWin();
    virtual void NotifyLose();
    virtual void DeInitialize();

    bool IsStarted() const { return phase >= LevelPhase::Playing; }
    /// Its end is settled.
    bool IsEnding() const { return ending != LevelEnding::None; }
    /// Its ending has begun to be acted.
    bool IsEndingActed() const { return phase >= LevelPhase::Ending; }
    /// The result is set, and will be reported. The ending may still be acted.
    bool IsCompleted() const { return phase == LevelPhase::Over; }
    /// The result's popup waits for it.
    virtual bool IsActedOut() const { return true; }
    LevelResult Result() const;
    bool IsLost() const { return Result() == LevelResult::Lose; }
    bool IsLostByClock() const { return ending == LevelEnding::LostByClock; }
    bool IsSkipped() const { return ending == LevelEnding::Skipped; }

    virtual void Pause();
    virtual void Resume();
    virtual void ResetInteractHandler();
    virtual void SkipIntro();
    virtual void OnTimeout();
    virtual int GetStars();

    // Hints and messages, which each kind of level keeps in its own way

    /// Decides what help the screen offers, and how: texts, or signs in the scene. With Normal, its card decides.
    virtual GameModeState Mode() const { return GameModeState::Normal; }
    /// The hint for the next step, or nullptr. Asking changes nothing: showing it is up to the screen.
    virtual Hint* GetHint() { return nullptr; }
    /// The hint that the player gets for a hint point. Some levels tell others when they are asked again.
    virtual Hint* SuggestHint() { return GetHint(); }
    /// Something that the player has begun, or can only watch, is being acted. The clock lets it end, and a hint waits
    /// for it, but no longer than this.
    bool IsActing() const;
    static constexpr double longestActBeforeHint = 5;
    /// The hint is about what the player has in hand, such as a phone that takes all touches: it waits for nothing.
    virtual bool IsHintInHand() const { return false; }
    bool IsHintReady() { return GetHint() && (IsHintInHand() || !IsActing()); }
    /// For levels that show help in the scene: a name for what they would show now. Empty when that costs nothing,
    /// because it stands there already.
    virtual std::string HelpInScene() const { return std::to_string(Points()); }
    /// The whole solution.
    virtual std::vector<Hint*> GetHints() { return {}; }
    /// Of the thing that a hint is about; nullptr where that has none.
    virtual std::shared_ptr<Art> SignOf(const Hint&) const { return nullptr; }
    virtual FinalMessage GetFinalMessage() { return {}; }
    virtual void SetFinalMessage(const FinalMessage&) {}

    // Called by levels and their items

    void TriggerUpdateProgress(int current, int max);
    void ShowToastMessageById(const std::string& messageId, float seconds);
    /// The opening instruction; a long one stays until it can be read.
    void ShowIntro(float seconds);
    /// Plays one of the level's voice lines, unless it has used up its plays.
    virtual void TryToPlayVoice(const std::string& voiceId);
    void AddPassStep(std::string step);
    void TriggerAddTime(float seconds) { AddTime(seconds); }
    virtual void CheckIsCompleted() {}

    // After a change of language
    void SetUITitle() { SetTitle(configuration->TitleKey); }
    virtual void SetUIProgressText(const std::string& /*text*/) {}

    /// Pans the camera with the finger; levels wider than the view call it every frame.
    void HandleMovingCamera();
    void ResetHintRecommendation();

    void ValidateCall(std::string_view operation, const Data& arguments) const;
    FIELDS(Level, targetCam, isMoveCamera, pansOnTablets, isScaleLevel, configuration, stuckTime,
           enableHintRecommendation)
    OPERATIONS(Level, ShowToastMessageById, TryToPlayVoice)

  protected:
    /// The handler on the level's object, added when none was authored. It is returned deactivated.
    InteractHandler& TakeInteractHandler();
    virtual void ProcessCountdown();
    /// For a comic or a flight after Begin, for which the clock waits.
    void ProlongIntro() { phase = LevelPhase::Intro; }
    void EndIntro();
    /// When it was settled how the level ends.
    double SettledAt() const { return settledAt; }
    /// The result is set. What is left of the ending plays on.
    void SetOver();

  private:
    bool HasRunOut() const;
    void GetCountdownTime();
    void FitCamera();
    void CheckHintRecommendation();
    void HoldInput(InputLock& lock, bool isHeld);
    void NotePassed(std::string step);

    LevelPhase phase = LevelPhase::Loading;
    LevelEnding ending = LevelEnding::None;
    double settledAt = 0, passedAt = 0;
    InputLock pauseLock, endingLock;
    float countForStuck = 0;
    float overtime = 0;                // seconds for which the clock has waited
    std::optional<float> dragOriginX;  // where the finger has taken hold of the view
    float leftEdge = 0, rightEdge = 0;
};

/// The level that a component is part of: `LevelOf<Level_40> level{this};`. Empty in a level of another class.
template <class Kind>
class LevelOf {
  public:
    explicit LevelOf(const Component* piece) : piece(piece) {}

    Kind* Get() const {
        if (!found) found = piece->object->GetAbove<Kind>();
        return found.Get();
    }
    explicit operator bool() const { return Get() != nullptr; }
    Kind& operator*() const { return Get(), *found; }
    Kind* operator->() const { return &**this; }

  private:
    const Component* piece;
    mutable Ref<Kind> found;
};
