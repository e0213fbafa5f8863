// Loads one level at a time, connects it to the HUD, and turns its end into stars, an unlock and a popup.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "core/player/data_ctrl.h"
#include "core/views/hint.h"
#include "engine/scene/description.h"
#include "engine/scene/game_time.h"

class Level;

class LevelController : public Component {
  public:
    Ref<Level> currentLevel;
    DataOfLevel dataOfLevel;   // its record, from the beginning of its loading; an empty one between levels
    int levelId = 0;           // catalogue id of the last loaded level
    int level = 0;             // its place in the menu, from 1
    DataOfLevel lastInBook;    // the last loaded level that was not of an event, until the book has opened there
    bool isInStories = false;  // where the player reads on; a golden card does not change it
    bool isRepeated = false;   // the level was begun anew, and its opening comic is known

    void Initialize();
    /// The seconds for three stars, from remote configuration.
    void loadDataLevel();

    using Done = std::function<void(bool isLoaded)>;
    /// Of any kind: the record says which, and so where it lies.
    void LoadNewLevel(const DataOfLevel& data, const Done& onDone, bool isReloadLevel);
    void LoadNewLevelStory(const DataOfLevel& data, const Done& onDone, bool isReloadLevel) {
        LoadNewLevel(data, onDone, isReloadLevel);
    }
    void LoadNewLevelEvent(const DataOfLevel& data, const Done& onDone, bool isReloadLevel) {
        LoadNewLevel(data, onDone, isReloadLevel);
    }
    void ReloadLevel(const Done& onDone);
    void UnloadLevel() { Unload(false); }

    // Called by the HUD and the popups

    void Begin();
    Hint* GetHint();
    Hint* SuggestHint();
    /// Counts as having shown the answers.
    std::vector<Hint*> GetHints();
    void Pause();
    void Resume();
    void Finish();
    void SkipIntro();
    void SetLevelResult(LevelResult result);
    void SetTimeForCurrentLevel(bool hasTime, float seconds);
    void AddTimeToCurrentLevel(float seconds);
    /// Whether a level shows new players its first move: on the menu's first cards, and on any until it is won.
    bool ShowsHands() const;
    bool HasShowedAnswers() const;
    /// -1 without a level.
    int GetCurrentLevelId() const;
    void ReloadLevelTitle();
    void ReloadTextProgress();
    void ReloadToastMessage();

    // From the level

    /// As soon as a win is certain: stores stars, the next unlock and event marks, which reach the disk together.
    void StoreWin();
    /// Runs on to the result's popup at once, or to a comic that comes before it. All else is as if it had been seen.
    void SkipEnding();
    void StopSkipping() { skip.reset(); }
    /// After the ending.
    void OnLevelWin();
    void OnLevelLose();
    void OnTimeOut();
    void OnSkipLevel();

    /// Seconds within which a level earns three stars.
    float TimeToGet3Start(int id) const;
    void Update() override;
    void OnQuit() override;

  private:
    void PauseBeneathNotice();
    void Unload(bool keepsTune);
    Task LoadInSteps(std::string folder, Done onDone, bool isReloadLevel);
    void Open(const std::string& folder, const Done& onDone, bool isReloadLevel);
    void Connect(Level& loaded);
    Task ShowResultPopup(PopupState state, float delay, int stars, FinalMessage message);

    Handle loading, result;
    std::optional<TimeSkip> skip;
    float secondsOfEnding = -1, secondsUntouched = 0;
    bool isResultShown = false, isBeneathNotice = false;
    int earnedStars = 0;  // 0 until the level is won
    std::map<int, float> timeToGet3Stars;
};
