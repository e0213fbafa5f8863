// The game's centre: starts it, enters and leaves levels, asks for ads, and holds what everyone shares.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/game_types.h"
#include "core/level/hint.h"
#include "core/level_controller.h"
#include "core/player/data_ctrl.h"
#include "core/scenery/cam_ctrl.h"
#include "core/views/level_card.h"
#include "core/views/ui_ctrl.h"
#include "engine/scene/description.h"

class GameplayScreen;

class DavirGameCtrl : public Component {
  public:
    static inline Ref<DavirGameCtrl> Instance;

    // Shared by all of a run
    static inline StatePLay statePLay = StatePLay::Home;
    static inline StoryState storyState = StoryState::Normal;
    static inline GameModeState gameModeState = GameModeState::Normal;
    static inline bool isEventState = false;  // levels come from the seasonal event
    static inline bool isTest = false;        // developer switch: gold, and every level open
    // Of the finger that plays
    static inline bool isMoveTouch = false;  // it has moved since it went down
    static inline bool isDrag = false;
    static inline float interactUp = 0;  // how far above it the dragged thing is shown
    // Menu cards in menu order
    static inline std::vector<Ref<LevelCard>> uILevelPreviews, uILevelPreviewStorys, uILevelPreviewEvents;

    Ref<CamCtrl> camCtrl;
    Ref<DifficultyLevel> difficultyLevel;
    Ref<LevelController> LevelCtrl;
    Ref<UICtrl> UIController;
    Ref<DataCtrl> DataController;
    GameModeState mainMenuModeState = GameModeState::Normal;  // the menu's open chapter
    bool isShowTut = false, isShowAnswer = false;  // the player has asked; the level shows it and clears the mark
    bool disableShowPopupRewardExchange = false;
    std::optional<Hint> curHint;  // shown last in the current level, as it was then
    /// When set before the game starts: called once the menu stands, in place of a new player's first story.
    std::function<void()> openFirst;

    void Awake() override;
    void Start() override;

    /// For good, by a code such as "de". False when it is not offered.
    bool ChooseLanguage(const std::string& code);

    /// isFirst goes straight in, without the loading popup.
    void LoadNewLevel(const DataOfLevel& level, bool isFirst = false);
    void ReloadLevel();
    void ReturnToMenu();

    /// In game time; for the owner, and dropped with it. 0 seconds run inside the call.
    void DelayCallBack(Waiter& owner, float duration, std::function<void()> onComplete);
    /// Whether the level's hints are texts; in other modes it shows in the scene what the player has asked for.
    static bool HasHintList();
    /// Whether the current level's hint is the one that was shown last.
    bool CheckHint();

    /// Answers 0 when the ad shows. action1 runs on the reward, action2 when it cannot show and when it closes.
    int ShowAdsGift(const std::string& placement, std::function<void()> action1, std::function<void()> action2);
    /// The action runs once, after the ad or at once.
    bool ShowAdsFull(const std::string& placement, std::function<void()> action, int index = 1, bool isShow2 = true);
    void ShowBanner(const std::string& placement, int dfFlapShow = 0);
    void HideBanner();

    /// Seconds since midnight.
    static int dateTime();

    // Shortcuts to what is there now, or none
    static Level* CurrentLevel();
    static GameplayScreen* Hud();
    static CamCtrl* Camera();

    FIELDS(DavirGameCtrl, camCtrl, difficultyLevel, LevelCtrl, UIController, DataController, testMode)

  private:
    void StartGame();
    void LoadUserData();
    void SetLanguageFirstTime();
    void OpenLoading();
    void OpenGameplay();
    LevelController::Done WhenLoaded(bool isFirst);

    bool testMode = false;  // the scene data's value for isTest
    bool firstPlay = false;
};
