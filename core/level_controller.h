// Loads one level at a time, connects it to the HUD, and turns its end into stars, an unlock and a popup.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "core/level/level.h"
#include "core/player/data_ctrl.h"
#include "engine/scene/description.h"

class LevelController : public Component {
  public:
    Ref<Level> currentLevel;
    int levelId = 0;  // catalogue id of the last loaded level
    int level = 0;    // its place in the menu, from 1
    // Where the book opens: the place of the last loaded level that was not of an event; 0 before the first
    int lastPlaceInBook = 0;
    bool wasLastInStory = false;

    void Initialize();

    using Done = std::function<void(bool isLoaded)>;
    void LoadNewLevel(const DataOfLevel& data, const Done& onDone, bool isReloadLevel);
    void LoadNewLevelStory(const DataOfLevel& data, const Done& onDone, bool isReloadLevel);
    void LoadNewLevelEvent(const DataOfLevel& data, const Done& onDone, bool isReloadLevel);
    void ReloadLevel(const Done& onDone);
    void UnloadLevel();

    // Called by the HUD and the popups

    void Begin();
    Hint* GetHint() { return currentLevel ? currentLevel->GetHint() : nullptr; }
    /// Counts as having shown the answers.
    std::vector<Hint*> GetHints();
    void Pause();
    void Resume();
    void Finish();
    void SkipIntro();
    void SetLevelResult(LevelResult result);
    void AddTimeToCurrentLevel(float seconds);
    bool HasShowedAnswers() const { return currentLevel && currentLevel->HasShowedAnswers; }
    /// Whether a level shows new players its first move: on the menu's first cards, and on any until it is won.
    bool ShowsHands() const;
    /// -1 without a level.
    int GetCurrentLevelId() const { return currentLevel ? dataOfLevel.Id : -1; }
    const DataOfLevel* CurrentData() const { return currentLevel ? &dataOfLevel : nullptr; }
    void ReloadLevelTitle();
    void ReloadTextProgress();
    void ReloadToastMessage();

    // From the level

    /// As soon as a win is certain: stores stars, the next unlock and event marks, which reach the disk together.
    void StoreWin();
    /// After the ending.
    void OnLevelWin();
    void OnLevelLose();
    void OnTimeOut();
    void OnSkipLevel();

    /// Seconds within which a level earns three stars.
    float TimeToGet3Start(int id) const;
    void OnQuit() override;

  private:
    struct Source {
        std::string path, eventName;
    };
    void Load(const DataOfLevel& data, const Source& source, const Done& onDone, bool isReloadLevel);
    Task LoadInSteps(DataOfLevel wanted, Source source, Done onDone, bool isReloadLevel);
    void Open(const DataOfLevel& wanted, const Source& source, const Done& onDone, bool isReloadLevel);
    void LoadStarTimes();
    void Connect(Level& loaded);
    void ShowResultPopup(PopupState state, float delay, int stars, const FinalMessage& message);

    Handle loading;
    DataOfLevel dataOfLevel;
    int earnedStars = 0;  // 0 until the level is won
    std::map<int, float> timeToGet3Stars;
};
