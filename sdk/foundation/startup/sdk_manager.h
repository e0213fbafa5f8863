// Starts the SDK and then the game, and counts sessions, active days and play time. Main thread only.
// sdk_manager.cpp holds start-up, sessions and levels; sdk_manager_ads.cpp the first-open ad, the freeze and the rules
// around ad clicks; sdk_manager_popups.cpp the SDK's own views.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/event.h"
#include "engine/scene/description.h"
#include "engine/scene/game_time.h"
#include "sdk/analytics/promo/more_game_ob.h"

struct Bitmap;
class PopupNoConnectionCtr;
class PopupRateCtl;
class SplashLoadingCtr;
class UpdateGameController;
namespace Myapi {
enum class LevelPassStatus : int;
}

class SDKManager : public Component {
  public:
    inline static Ref<SDKManager> Instance;

    // Authored

    /// Above 0, the splash loads `gameScene`.
    int IndexSceneLoading = 1;
    std::string gameScene;
    /// Silences debug lines, also with --verbose.
    bool isDisableLog = false;
    /// Shown from the splash's start until the game's scene brings its own camera.
    Ref<Object> startCamera;
    /// The parents of the update notice and of the splash.
    Ref<Object> canvasUpdate, CanvasLoading;
    /// The cover that is shown while a first ad is awaited. Its parent is the parent of the SDK's popups.
    Ref<Object> PopupShowFirstAds;

    void Awake() override;
    void Start() override;
    void Update() override;
    void OnPause(bool paused) override;

    // Start-up

    /// Set before the SDK wakes. When false, the caller loads the game's scene itself, and the start signal waits for
    /// neither the splash, nor a first ad, nor the popups of a first open.
    inline static bool showsSplash = false;
    /// The start signal: raised once with 0, after the splash and the first-open popups. Subscribe in Start at the
    /// latest.
    inline static Event<int> CBFinishShowLanAge;
    /// Raised when the scene that the splash loaded has woken, before anything in it has started.
    Event<> OnSceneActive;
    Ref<SplashLoadingCtr> splashLoadingCtr;  // until the splash has finished
    bool isCallShowSplash = false;           // it has finished

    static float getTimeSplash();
    /// For a new duration that arrives while the splash runs.
    void updateTimeSplash(int timeSplash);
    void onSplashFinishLoding(bool isSetAllowShowFirstOpen);
    /// The last first-open popup closes: asks for its interstitial, and raises the start signal without waiting for it.
    void onCloseLangAge();
    /// The language popup closes: opens the age popup if that is switched on, and else ends the first open.
    void onCloseLanguage();

    // Sessions. One ends after more than half an hour without activity.

    int counSessionGame = 0;
    int activeDay = 0;           // calendar days with a start
    bool flagNewDay = false;     // this run is the first of its day
    float timeEnterGame = 0;     // seconds of game time since the install
    float timeEnterSession = 0;  // and in this session

    /// Attribution, loaded on Awake and kept up to date by the attribution service.
    std::string mediaSource, mediaCampain, afAdset, afAd, afAdId;
    /// The device's and the server's clock in minutes, when the server's time was last asked for; -1 until then.
    /// Nothing asks for it yet.
    int timeWhenGetOnline = -1, timeOnline = -1;
    /// The stored advertising id.
    static std::string getDeviceId();

    // Levels. A level that the process died in is closed at the next start.

    void onPlayGame(int lv, Myapi::LevelPassStatus statusplay, const std::string& where, const std::string& mode,
                    int type);
    void onEndGame(Myapi::LevelPassStatus stateEnd, const std::string& where);

    // Ads

    std::string currPlacement;  // the ad, screen or popup on top
    void onChangePlacement(const std::string& pl);

    /// The game's hook: called with true when a full-screen ad freezes it, and with false when it resumes.
    std::function<void(bool)> CBPauseGame;
    /// 0 while running, else 1 plus the frozen frames. After 200 of them a touch resumes the game.
    int flagTimeScale = 0;
    void FreezeForAd();
    void ResumeAfterAd();

    /// Whether the watch, which waits for an ad during the first seconds, may show one.
    bool isAllowShowFirstOpen = true;
    /// Tries the first-open ad; true when one shows and the game is frozen.
    bool doShowFirst(bool isSetAllowShowFirst = false, bool isAllow = false);
    /// Ends the watch and forbids any further first ad.
    void onFirstAdShow();

    /// Vetoes the app-open ad until the player is back, or for these seconds if the click does not leave the app.
    void onClickAd(float secondsToLeave = 2.5f);
    /// The ads' wait overlay, for 1.05 s.
    void showWait4ShowFull();
    void closeWaitShowFull();
    /// The cover without its notice of an ad.
    void showWaitCommon();
    static void checkShowCMP();

    // Popups

    /// False once the player has rated.
    bool showRate();
    static bool isShowRate(int level);
    /// A new player may play offline; for any other this shows the no-connection popup and answers false.
    bool checkConnection(const std::string& title, const std::string& msg);
    void showPopupNotConnection(const std::string& title, const std::string& msg);
    /// Status 2 forces the update: the notice cannot be closed.
    void showUpdate(int verup, int status, const std::string& gameid, const std::string& link, const std::string& title,
                    const std::string& des);

    // The maker's other games

    std::vector<MoreGameOb> listMoreGame;
    void loadMoreGame();
    void saveMoreGame() const;
    /// Fetches their pictures and playables into the cache.
    void downMoreGame() const;

    /// Calls back at the end of this frame; not at all where nothing can be drawn.
    using TakeScreenShootCallback = std::function<void(const Bitmap&)>;
    Routine Screenshot(TakeScreenShootCallback cb);

    FIELDS(SDKManager, IndexSceneLoading, gameScene, isDisableLog, startCamera, canvasUpdate, CanvasLoading,
           PopupShowFirstAds)
    REQUIRED(SDKManager, startCamera, canvasUpdate, CanvasLoading, PopupShowFirstAds)

  private:
    static constexpr float watchOver = 10000;

    void checkNewSession(const char* from, float dt);
    void onUpdate4Session();
    Routine wait4loginLog();
    Routine initNotify();
    void StartWithoutSplash();

    void BeginFirstAdWatch();
    void UpdateAds();
    void WatchForFirstAd();
    void WatchForAppOpenAd(int showType, bool isLastCheck);
    void WatchForInterstitial(int showType, bool isLastCheck);
    void checShowFirst();
    void Unfreeze();
    void OnPauseAfterClick(bool paused);
    void LiftClickVeto();

    void ShowSplash();
    void ShowFirstOpenPopups();
    void OpenFirstOpenPopup(const char* placement, const char* view, int progress);
    template <class Popup>
    Popup& ShowKept(Ref<Popup>& kept, const char* view);

    float tforCheckSession = -1;  // game time since the last session tick
    bool isInLevel = false;
    float duarationPlayLv = 0;  // seconds of game time in the level

    float tcheckFirstShow = 0, tpreCheck = -1;    // the watch's clock, now and at its last check
    bool isAdsShowFirsted = true;                 // a first ad may still be shown
    std::optional<float> timeCount4ShowFirstAds;  // how long the cover has stood before a first interstitial
    std::optional<TimeHold> freeze;               // for an ad, or for the cover before it
    float tShowWaitShowfull = 0;
    bool isClickAd = false, hasLeftAfterClick = false;

    Ref<PopupRateCtl> ratePopControl;
    Ref<PopupNoConnectionCtr> PopupLoseConnection;
    Ref<UpdateGameController> updateGameController;
};
