/*
 * Runs the SDK's life from waking to pausing, and stores its counters in settings so that they
 * outlast the process. Awake restores the counters, settles whether a new session and a new day
 * have begun, and notes whether a level was left open; Start then launches the splash or the start
 * signal, the delayed logging and the downloads, and closes that level. Update feeds game time to
 * the session tick, the open level and the ads. Level events read the stored level, so it must be
 * written before they are logged.
 */
#include "sdk/foundation/startup/sdk_manager.h"

#include <tuple>

#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "engine/graphics/art.h"
#include "engine/graphics/screen.h"
#include "engine/platform/settings_store.h"
#include "engine/platform/system.h"
#include "engine/scene/scene.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/log_event_api.h"
#include "sdk/analytics/stored_attribution.h"
#include "sdk/foundation/build_number.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/startup/notify_object.h"
#include "sdk/foundation/web/down_load_util.h"

COMPONENT(SDKManager, Component)

namespace {
using Myapi::LevelPassStatus;

Setting<int> sessionCount{"mem_gl_count_play", 0};
Setting<int> lastActivity{"mem_gl_time_session_play", 0};  // seconds since 1970
Setting<float> gameSeconds{"mem_tenter_game", 0};
Setting<float> sessionSeconds{"mem_tenter_session", 0};
Setting<int> activeDays{"mem_gl_count_acdy", 0};
// The -1 lies before any real date, so the very first start counts as a new day.
Setting<int> lastDay{"mem_day_4new", -1}, lastMonth{"mem_month_4new", -1}, lastYear{"mem_year_4new", -1};
Setting<int> installMarker{"mem_ver_app_ins", -1};

Setting<int> secondsInLevels{"mem_tot_tim_gpla", 0};
// Still true at the next start if the process died inside a level.
Setting<bool> isLevelOpen{"mem_status_play", false};
Setting<int> openLevel{"mem_lv_play_4_log", 1};
Setting<std::string> openLevelMode{"mem_mode_play_4_log", ""};
Setting<int> openLevelType{"mem_dif_play_4_log", 1};

Setting<std::string> moreGames{"my_more_game_data_mem", ""};
Setting<std::string> moreGamesButton{"my_more_game_btmore_mem", ""};
Setting<bool> unloadsOnLowMemory{"is_unload_when_lowmem", false};

/// A clock that was set back gives no new day until it has passed the stored one again.
bool isNewDay() {
    const DateTime today = device.LocalTime();
    // Tuples compare year first, then month, then day: 2025-12-31 is less than 2026-1-1 although
    // its day is larger.
    if (std::tuple(lastYear.Get(), lastMonth.Get(), lastDay.Get()) >= std::tuple(today.year, today.month, today.day))
        return false;
    LogDebug("mysdk: sdkmanager new day");
    lastYear = today.year;
    lastMonth = today.month;
    lastDay = today.day;
    return true;
}

void OnLowMemory() {
    FIRhelper::logEvent("app_low_mem");
    if (unloadsOnLowMemory) Art::ForgetUnused();
}

/// Such as "level_007_win", of the stored level.
void LogLevelEvent(std::string_view word) {
    const std::string mode = openLevelMode;
    FIRhelper::logEvent(Format("level_{0}{1:000}_{2}", mode.empty() ? "" : mode + "_", openLevel.Get(), word));
}

void PostLevel(LevelPassStatus status, int seconds, const std::string& where) {
    Myapi::LogEventApi::Instance().logLevel(openLevel, openLevelMode.Get(), Myapi::TypeDif(openLevelType.Get()), status,
                                            seconds, where);
}

const char* ResultWord(LevelPassStatus status) {
    if (status == LevelPassStatus::Win || status == LevelPassStatus::WinAgain) return "win";
    if (status == LevelPassStatus::Lose || status == LevelPassStatus::LoseAgain) return "lose";
    return status == LevelPassStatus::Skip ? "skip" : "endother";
}
}  // namespace

// Start-up

void SDKManager::Awake() {
    if (isDisableLog) ShowDebugLog(false);
    // A second manager removes itself before it touches any counter. Start, Update and OnPause
    // test Instance for the same reason.
    if (Instance) return object->Destroy();
    Instance = this;

    // These must be loaded before checkNewSession, which adds to them and writes them back.
    counSessionGame = sessionCount;
    timeEnterGame = gameSeconds;
    timeEnterSession = sessionSeconds;
    checkNewSession("awake", 0);
    if (counSessionGame == 1) installMarker = buildNumber;
    flagNewDay = isNewDay();
    // The flag adds 1 on the first run of a day and 0 on later ones.
    activeDay = activeDays + flagNewDay;
    activeDays = activeDay;

    mediaSource = StoredAttribution::mediaSource;
    mediaCampain = StoredAttribution::campaign;
    afAd = StoredAttribution::ad;
    afAdId = StoredAttribution::adId;
    afAdset = StoredAttribution::adset;

    GameRes::transLevelOld2New();
    isInLevel = isLevelOpen;
    System::OnLowMemory.Add(this, OnLowMemory);
}

void SDKManager::Start() {
    if (Instance != this) return;
    BeginFirstAdWatch();
    if (showsSplash)
        ShowSplash();
    else
        StartWithoutSplash();

    wait4loginLog();
    loadMoreGame();
    downMoreGame();
    initNotify();
    // Uses the level, mode and type stored by the previous run. The play time of that level was
    // not stored, so it is reported with 0 seconds.
    if (isInLevel) onEndGame(LevelPassStatus::EndOther, "terminate");
    checkShowCMP();
}

// A frame later, everything that was loaded with the SDK has started and subscribed.
void SDKManager::StartWithoutSplash() {
    tcheckFirstShow = watchOver;
    After(0, [this] {
        isCallShowSplash = true;
        CBFinishShowLanAge(0);
    });
}

// Nothing awaits this, so Start goes on at once; the second call comes about 7 seconds after it.
Routine SDKManager::wait4loginLog() {
    co_await Seconds(2.05);
    Myapi::LogEventApi::Instance().logLogin();
    co_await Seconds(5);
    Myapi::LogEventApi::Instance().pushMemLog();
}

Routine SDKManager::initNotify() {
    co_await Seconds(10);
    ScheduleLocalNotifications();
}

void SDKManager::Update() {
    if (Instance != this) return;
    onUpdate4Session();
    if (isInLevel) duarationPlayLv += gameTime.delta;
    UpdateAds();
}

void SDKManager::OnPause(bool paused) {
    if (Instance != this) return;
    closeWaitShowFull();
    // Stamps the moment of leaving, from which the gap is measured at a later tick. The time since
    // the last tick stays in tforCheckSession, hence the 0.
    if (paused) checkNewSession("pause", 0);
    OnPauseAfterClick(paused);
}

// Sessions

void SDKManager::onUpdate4Session() {
    constexpr float tickSeconds = 5;
    tforCheckSession += gameTime.delta;
    // Hands over the time gathered and restarts from 0. As the field begins at -1, the first tick
    // comes after 6 seconds of game time and passes on about 5.
    if (tforCheckSession >= tickSeconds) checkNewSession("update", std::exchange(tforCheckSession, 0));
}

// `dt` is the game time since the last tick. It goes to the total in every case, but to the
// session only if that one continues.
void SDKManager::checkNewSession(const char* from, float dt) {
    constexpr int longestGap = 1800;
    const int64_t now = SdkUtil::CurrentTimeMilis() / 1000;
    // A gap of exactly 1800 seconds continues the session, 1801 starts another. On a first run the
    // stored 0 makes the gap huge, so the count becomes 1. A clock that was set back gives a
    // negative gap and no new session.
    if (now - int64_t(uint32_t(lastActivity.Get())) > longestGap) {  // unsigned, to outlast 2038
        sessionCount = ++counSessionGame;
        timeEnterSession = 0;
        LogDebug(Format("mysdk: sdkmanager {0} new session={1}", from, counSessionGame));
    } else {
        timeEnterSession += dt;
    }
    timeEnterGame += dt;
    sessionSeconds = timeEnterSession;
    gameSeconds = timeEnterGame;
    lastActivity = int(now);
}

std::string SDKManager::getDeviceId() { return settings.GetText("key_ads_identify"); }

// Levels

void SDKManager::onPlayGame(int lv, LevelPassStatus statusplay, const std::string& where, const std::string& mode,
                            int type) {
    // Only logged: the new level replaces the open one, whose play time is not added to the total.
    if (isInLevel) LogError("mysdk: sdkmanager Follow Play game is wrong, let double check end game!!!!!!!!!!!!");
    duarationPlayLv = 0;
    // Stored ahead of the logging below, because LogLevelEvent and PostLevel take the level from
    // the settings and not from the arguments.
    isLevelOpen = isInLevel = true;
    openLevel = lv;
    openLevelMode = mode;
    openLevelType = type;

    LogLevelEvent("play");
    if (statusplay == LevelPassStatus::PlayRe) LogLevelEvent("playre");
    if (statusplay == LevelPassStatus::PlayAgain) LogLevelEvent("playagain");
    PostLevel(statusplay, 0, where);
}

void SDKManager::onEndGame(LevelPassStatus stateEnd, const std::string& where) {
    if (!isInLevel) LogError("mysdk: sdkmanager Follow Play game is wrong, let double check play game!!!!!!!!!!!!");
    isLevelOpen = isInLevel = false;
    // Whole seconds only: 59.9 adds 59.
    secondsInLevels = secondsInLevels + int(duarationPlayLv);

    // A repeated win gives two events, such as "level_007_win" and "level_007_winagain", so the
    // plain word counts all wins.
    LogLevelEvent(ResultWord(stateEnd));
    if (stateEnd == LevelPassStatus::WinAgain) LogLevelEvent("winagain");
    if (stateEnd == LevelPassStatus::LoseAgain) LogLevelEvent("loseagain");
    PostLevel(stateEnd, int(duarationPlayLv), where);
    // Levels of 10 seconds or less do not trigger this check, nor does a level closed at start-up,
    // whose time is 0.
    if (duarationPlayLv > 10 && AdsHelper::Instance) AdsHelper::Instance->checkChangeSpecialCon();
}

// The maker's other games

void SDKManager::loadMoreGame() {
    const std::string stored = moreGames;
    listMoreGame.clear();
    // A piece that fromString rejects is left out, and the next saveMoreGame then drops it from
    // the store too.
    for (auto piece : Split(stored, ';'))
        if (MoreGameOb game; game.fromString(piece)) listMoreGame.push_back(std::move(game));
}

void SDKManager::saveMoreGame() const {
    std::string joined;
    // The separator must stay the ';' at which loadMoreGame splits.
    for (auto& game : listMoreGame) joined += (joined.empty() ? "" : ";") + game.ToString();
    moreGames = joined;
}

void SDKManager::downMoreGame() const {
    constexpr int iconSide = 100;
    if (moreGamesButton.Get().size() > 10) ImageLoader::loadImageTexture(moreGamesButton, iconSide, iconSide);
    for (auto& game : listMoreGame) {
        // isStatic takes precedence over playOnClient. With neither set to 1, only the icon is
        // fetched.
        if (game.isStatic == 1)
            DownLoadUtil::downloadImg(game.playAbleAds);
        else if (game.playOnClient == 1)
            DownLoadUtil::downloadText(game.playAbleAds);
        ImageLoader::loadImageTexture(game.icon, iconSide, iconSide);
    }
}

// `cb` is taken by value so that it lives in the coroutine across the wait; a reference could
// dangle by then.
Routine SDKManager::Screenshot(TakeScreenShootCallback cb) {
    co_await EndOfFrame();
    if (auto picture = Screen::Capture(); picture && cb) cb(*picture);
}
