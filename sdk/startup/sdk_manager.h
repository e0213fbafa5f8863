// Starts the SDK and then the game: the splash, the first ad, the popups of a first open, and the start signal. It is
// also the front of the pieces below and of services elsewhere in the SDK: every name by which a game knows them is
// here, and leads to where the work is done. Main thread only.
#pragma once

#include "engine/base/event.h"
#include "engine/scene/description.h"
#include "sdk/ads/base/game_around_ads.h"
#include "sdk/analytics/played_level.h"
#include "sdk/analytics/promo/more_games.h"
#include "sdk/analytics/stored_attribution.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/play_sessions.h"
#include "sdk/startup/first_ad.h"
#include "sdk/startup/first_open.h"
#include "sdk/startup/notices.h"

struct Bitmap;
class SplashLoadingCtr;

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
    void OnQuit() override;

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

    static float getTimeSplash();
    /// For a new duration that arrives while the splash runs.
    void updateTimeSplash(int timeSplash);
    void onSplashFinishLoding(bool isSetAllowShowFirstOpen);
    static constexpr auto& isCallShowSplash = GameAroundAds::isCallShowSplash;
    /// Raises the start signal, whatever the flag.
    static void onCloseLangAge(int /*flag*/ = 0) { CBFinishShowLanAge(0); }

    // The pieces

    FirstAd firstAd;
    FirstOpen firstOpen;
    Notices notices;
    PlayedLevel playedLevel;

    // Sessions and levels

    static constexpr auto& counSessionGame = PlaySessions::counSessionGame;
    static constexpr auto& activeDay = PlaySessions::activeDay;
    static constexpr auto& flagNewDay = PlaySessions::flagNewDay;
    static constexpr auto& timeEnterGame = PlaySessions::timeEnterGame;
    static constexpr auto& timeEnterSession = PlaySessions::timeEnterSession;
    void onPlayGame(int lv, Myapi::LevelPassStatus statusplay, const std::string& where, const std::string& mode,
                    int type) {
        playedLevel.onPlayGame(lv, statusplay, where, mode, type);
    }
    void onEndGame(Myapi::LevelPassStatus stateEnd, const std::string& where);

    // Ads

    static constexpr auto& currPlacement = GameAroundAds::currPlacement;
    void onChangePlacement(std::string_view pl);
    static constexpr auto& CBPauseGame = GameAroundAds::CBPauseGame;
    static constexpr auto& flagTimeScale = GameAroundAds::flagTimeScale;
    static void onClickAd() { GameHelper::onClickAd(); }
    static void showWait4ShowFull() { GameAroundAds::Instance->showWait4ShowFull(); }
    static void closeWaitShowFull() { GameAroundAds::Instance->closeWaitShowFull(); }
    /// The cover without its notice of an ad.
    void showWaitCommon();
    bool& isAllowShowFirstOpen = firstAd.isAllowShowFirstOpen;
    bool doShowFirst(bool isSetAllowShowFirst, bool isAllow) {
        return firstAd.doShowFirst(isSetAllowShowFirst, isAllow);
    }
    void checShowFirst() { firstAd.checShowFirst(); }
    void onFirstAdShow() { firstAd.onFirstAdShow(); }
    static void checkShowCMP() { GameHelper::Instance->showCMP(); }
    static void ShowCMPiOS() { GameHelper::Instance->showCMP(); }

    // Notices

    /// Shows a notice with this text; nothing before the SDK has started.
    static void Tell(const char* key);
    bool showRate(std::function<void()> onClosed = {}) { return notices.showRate(std::move(onClosed)); }
    static bool isShowRate(int level) { return Notices::isShowRate(level); }
    bool checkConnection(const std::string& title, const std::string& msg) {
        return notices.checkConnection(title, msg);
    }
    void showPopupNotConnection(const std::string& title, const std::string& msg) {
        notices.showPopupNotConnection(title, msg);
    }
    Ref<UpdateGameController>& updateGameController = notices.updateGameController;
    void showUpdate(int verup, int status, const std::string& gameid, const std::string& link, const std::string& title,
                    const std::string& des) {
        notices.showUpdate(verup, status, gameid, link, title, des);
    }

    /// Plans the notifications that call the player back.
    Routine initNotify();

    // The maker's other games, and where this install came from

    static constexpr auto& listMoreGame = MoreGames::list;
    static constexpr auto& loadMoreGame = MoreGames::Load;
    static constexpr auto& saveMoreGame = MoreGames::Save;
    static constexpr auto& downMoreGame = MoreGames::Download;

    static constexpr auto& mediaSource = StoredAttribution::mediaSource;
    static constexpr auto& mediaCampain = StoredAttribution::campaign;
    static constexpr auto& afAdset = StoredAttribution::adset;
    static constexpr auto& afAd = StoredAttribution::ad;
    static constexpr auto& afAdId = StoredAttribution::adId;

    // The device

    /// The stored advertising id.
    static std::string getDeviceId();
    /// For a game that asks Myapi::ApiManager for the time: the device's clock and the server's, in minutes.
    int timeWhenGetOnline = -1, timeOnline = -1;
    /// The engine draws as fast as the screen shows.
    static void changeFrameRate() {}

    /// Calls back at the end of this frame; not at all where nothing can be drawn.
    using TakeScreenShootCallback = std::function<void(const Bitmap&)>;
    Routine Screenshot(TakeScreenShootCallback cb);

    FIELDS(SDKManager, IndexSceneLoading, gameScene, isDisableLog, startCamera, canvasUpdate, CanvasLoading,
           PopupShowFirstAds)
    REQUIRED(SDKManager, startCamera, canvasUpdate, CanvasLoading, PopupShowFirstAds)

  private:
    Routine wait4loginLog();
    void ShowSplash();
    void StartWithoutSplash();

    bool tellsOfUnsaved = false;  // once the game has started, and until the player was told
};
