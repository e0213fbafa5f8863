// Base of every level: its life cycle from loading to its end, and the events that the HUD shows.
#pragma once

#include <string>
#include <vector>

#include "core/game_types.h"
#include "core/level/hint.h"
#include "core/level/level_handles.h"
#include "engine/base/event.h"
#include "engine/graphics/renderer.h"
#include "engine/scene/description.h"

class InteractHandler;
class LevelController;

class Level : public Component {
  public:
    Ref<LevelController> controller;

    // Events that the HUD subscribes to
    Event<int, int> UpdateProgress;  // current, max
    Event<std::string> SetTitle;     // text key
    Event<bool, float> SetTime;      // whether there is a clock, and its seconds
    Event<float> AddTime;
    Event<bool> SetPauseTime;
    Event<std::string, float> ShowToast;  // text key, seconds
    Event<bool> LockUIInteract;           // true makes its controls usable

    Ref<Renderer> targetCam;    // the background that the view is fitted to
    bool isMoveCamera = false;  // wider than the view: the player pans
    bool isScaleLevel = false;  // the level is scaled to the view, not the view to the level
    Ref<LevelConfiguration> configuration;
    float stuckTime = 20;
    bool enableHintRecommendation = false;
    bool isShowingHintRecommendation = false;
    bool isSkipped = false;

    bool IsStarted = false, IsCompleted = false, IsPaused = false, IsShowingToast = false, HasShowedAnswers = false;
    float countdown = -1;  // seconds left; -1 without a limit
    float timePlayLevel = 0;
    std::string levelStep;  // keys of the hints passed so far

    void Awake() override;
    void Update() override;

    // From loading to the end, in this order

    virtual void Initialize();
    virtual void TryToBegin();
    virtual void Begin();
    /// Every win, loss and skip calls this first; only the first call returns true. It stops the countdown, locks input
    /// and HUD until SetResult(None), and stores a win.
    bool BeginEnding(LevelResult result);
    bool IsEnding() const { return hasEnding; }
    void SetResult(LevelResult result);
    LevelResult Result() const { return levelResult; }
    /// Ends the level from outside, as a declined revive does.
    virtual void TryToFinish();
    virtual void Finish();
    virtual void NotifyWin();
    virtual void NotifyLose();
    virtual void DeInitialize();

    virtual void Pause();
    virtual void Resume();
    virtual void ResetInteractHandler();
    virtual void SkipIntro();
    virtual void OnTimeout();
    virtual int GetStars();

    // Hints and messages, which each kind of level keeps in its own way

    /// The hint for the next step, or nullptr.
    virtual Hint* GetHint() { return nullptr; }
    /// The whole solution.
    virtual std::vector<Hint*> GetHints() { return {}; }
    virtual FinalMessage GetFinalMessage() { return {}; }
    virtual void SetFinalMessage(const FinalMessage&) {}

    // Called by levels and their items

    void TriggerUpdateProgress(int current, int max);
    void ShowToastMessageById(const std::string& messageId, float seconds);
    /// Plays one of the level's voice lines, unless it has used up its plays.
    virtual void TryToPlayVoice(const std::string& voiceId);
    void AddPassStep(const std::string& step);
    void TriggerAddTime(float seconds) { AddTime(seconds); }
    virtual void CheckIsCompleted() {}

    // After a change of language
    void SetUITitle() { SetTitle(configuration->TitleKey); }
    virtual void SetUIProgressText(const std::string& /*text*/) {}
    void ReloadShowingToast();

    /// Pans the camera with the finger; levels wider than the view call it every frame.
    void HandleMovingCamera();
    void ResetHintRecommendation();

    void ValidateCall(std::string_view operation, const Data& arguments) const;
    FIELDS(Level, targetCam, isMoveCamera, isScaleLevel, configuration, stuckTime, enableHintRecommendation)
    OPERATIONS(Level, ShowToastMessageById, TryToPlayVoice)

  protected:
    /// The handler on the level's object, added when none was authored. It is returned deactivated.
    InteractHandler& TakeInteractHandler();
    virtual void ProcessCountdown();
    /// Whether something is being acted that the player has begun. The clock lets it end before it runs out: it may be
    /// the last step, and must not run on into a losing ending.
    virtual bool IsActing() const { return false; }

  private:
    void GetCountdownTime();
    void FitCamera();
    void CheckHintRecommendation();
    void ForbidInput(const char* reason, bool isForbidden);

    LevelResult levelResult = LevelResult::None;
    bool hasEnding = false;
    float countForStuck = 0;
    float overtime = 0;  // seconds for which the clock has waited
    float dragOriginX = 0, leftEdge = 0, rightEdge = 0;
};
