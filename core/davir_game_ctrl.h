// The game controller: starts the game, enters and leaves levels, requests ads, and holds the shared state.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/game_types.h"
#include "core/level/level_controller.h"
#include "core/player/data_ctrl.h"
#include "core/player/user_data.h"
#include "core/scenery/cam_ctrl.h"
#include "core/views/hint.h"
#include "core/views/level_card.h"
#include "core/views/ui_ctrl.h"
#include "engine/scene/description.h"

struct GameState;

class DavirGameCtrl : public Component {
  public:
    static inline Ref<DavirGameCtrl> Instance;

    // State of the whole run
    static inline StatePLay statePLay = StatePLay::Home;
    static inline bool& isTest = UserData::isTest;  // developer switch: gold, and every level open
    // What is played, as the loaded level and its record say
    static StoryState storyState();
    static GameModeState gameModeState();
    static bool isEventState();  // the event's map counts too
    // State of the active touch
    static bool isMoveTouch();  // it has moved since it went down
    static bool isDrag();       // with a thing from the item bar
    static float interactUp();  // how far above it the dragged thing is held
    // Menu cards in menu order
    static inline std::vector<Ref<LevelCard>> uILevelPreviews, uILevelPreviewStorys, uILevelPreviewEvents;

    Ref<CamCtrl> camCtrl;
    Ref<DifficultyLevel> difficultyLevel;
    Ref<LevelController> LevelCtrl;
    Ref<UICtrl> UIController;
    Ref<DataCtrl> DataController;
    GameModeState mainMenuModeState = GameModeState::Normal;  // the menu's open chapter
    bool isShowTut = false,
         isShowAnswer = false;  // requested by the player; the level shows the help and clears the flag
    bool disableShowPopupRewardExchange = false;
    /// When set before the game starts: called once the menu stands, in place of a new player's first story.
    std::function<void()> openFirst;

    void Awake() override;
    void Start() override;
    void Update() override;

    /// Switches to a language by its code, such as "de", and stores the choice. False when it is not offered.
    bool ChooseLanguage(const std::string& code);

    /// isFirst goes straight in, without the loading popup.
    void LoadNewLevel(const DataOfLevel& level, bool isFirst = false);
    void ReloadLevel();
    void ReturnToMenu();

    /// A delayed call in game time, cancelled with its owner. With 0 seconds it runs inside this call.
    void DelayCallBack(Waiter& owner, float duration, std::function<void()> onComplete);
    /// Whether hints are texts; the other levels show them in the scene.
    static bool HasHintList();
    /// Whether the hint that the level offers now was told before.
    bool CheckHint();
    /// The same for help in the scene, too. The whole solution tells it as well.
    bool WasHelpTold();
    /// Or else it never costs anything.
    bool IsHelpFree();
    /// What help tells now is free from here on, until the level is won.
    void NoteTold();

    /// Returns 0 when the ad is shown. action1 runs on the reward, action2 when the ad fails or closes. Asked for some
    /// seconds too soon after the last one, it comes by itself, after the loading popup.
    int ShowAdsGift(const std::string& placement, std::function<void()> action1, std::function<void()> action2);
    /// The action runs once, after the ad or at once.
    bool ShowAdsFull(const std::string& placement, std::function<void()> action, int index = 1, bool isShow2 = true);
    void ShowBanner(const std::string& placement, int dfFlapShow = 0);
    void HideBanner();

    /// What the SDK is told with each logged event.
    static GameState StateForSdk();

    /// Seconds since midnight.
    static int dateTime();

    /// nullptr between levels.
    static Level* CurrentLevel();

    FIELDS(DavirGameCtrl, camCtrl, difficultyLevel, LevelCtrl, UIController, DataController, testMode)

  private:
    void StartGame();
    void LoadUserData();
    void SetLanguageFirstTime();
    void OpenLoading();
    void OpenGameplay();
    LevelController::Done WhenLoaded(bool isFirst);
    /// False when no rewarded ad is on its way.
    bool AwaitGift(std::function<void()> askAgain);

    bool testMode = false;  // the scene data's value for isTest
    bool firstPlay = false;
};
