/*
 * Keeps play statistics in stored settings and mirrors them in the static members of the class, so
 * that a reader needs no access to the store. Awake loads the totals and then lets checkNewSession
 * decide whether this start opens a new session. Update and OnPause go through the same function,
 * which writes the totals back and renews the time of the last activity.
 */
#include "sdk/foundation/play_sessions.h"

#include "engine/base/format.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/description.h"
#include "engine/scene/scene.h"
#include "sdk/foundation/build_number.h"
#include "sdk/foundation/sdk_util.h"

COMPONENT(PlaySessions, Component)

namespace {
Setting<int> sessionCount{"mem_gl_count_play", 0};
Setting<int64_t> lastActivity{"mem_gl_time_session_play", 0};  // seconds since 1970
Setting<float> gameSeconds{"mem_tenter_game", 0};
Setting<float> sessionSeconds{"mem_tenter_session", 0};
Setting<int> activeDays{"mem_gl_count_acdy", 0};
Setting<int> lastDay{"mem_day_4new", -1}, lastMonth{"mem_month_4new", -1}, lastYear{"mem_year_4new", -1};
Setting<int> installMarker{"mem_ver_app_ins", -1};

// Stores today's date only when it answers true, so a second start on the same day finds that date
// and answers false.
bool isNewDay() {
    if (!SdkUtil::IsNewDay(SdkUtil::DateNumber({lastYear, lastMonth, lastDay}))) return false;
    const DateTime today = device.LocalTime();
    LogDebug("mysdk: sdkmanager new day");
    lastDay = today.day;
    lastMonth = today.month;
    lastYear = today.year;
    return true;
}
}  // namespace

void PlaySessions::Awake() {
    if (Instance) return;
    Instance = this;
    counSessionGame = sessionCount;
    timeEnterGame = gameSeconds;
    timeEnterSession = sessionSeconds;
    // Has to follow the loading above, because it writes the static values back to the store.
    checkNewSession("awake", 0);
    if (counSessionGame == 1) installMarker = buildNumber;
    flagNewDay = isNewDay();
    activeDays += flagNewDay;
    activeDay = activeDays;
    LogDebug(Format("mysdk: sdkmanager ver app install={0}", installMarker.Get()));
    LogDebug(Format("mysdk: sdkmanager timeEnterGame={0} session={1} timeEnterSession={2}", timeEnterGame,
                    counSessionGame, timeEnterSession));
}

void PlaySessions::Update() {
    constexpr float tickSeconds = 5;
    tforCheckSession += gameTime.delta;
    // Hands over all the time gathered, not just five seconds, so a slow frame loses nothing.
    if (tforCheckSession >= tickSeconds) checkNewSession("update", std::exchange(tforCheckSession, 0));
}

void PlaySessions::OnPause(bool paused) {
    if (paused) checkNewSession("pause", 0);
}

void PlaySessions::checkNewSession(const char* from, float dt) {
    if (Instance != this) return;
    constexpr int longestGap = 1800;
    const int64_t now = SdkUtil::CurrentTimeMilis() / 1000;
    // A gap of exactly 1800 seconds still continues the session, and so does a clock that was set
    // back, since the difference is then negative. On the very first start the stored 0 makes the
    // gap huge, which opens session 1.
    if (now - lastActivity > longestGap) {
        sessionCount += 1;
        counSessionGame = sessionCount;
        timeEnterSession = 0;
        LogDebug(Format("mysdk: sdkmanager {0} new session={1}", from, counSessionGame));
    } else {
        timeEnterSession += dt;
    }
    timeEnterGame += dt;
    sessionSeconds = timeEnterSession;
    gameSeconds = timeEnterGame;
    lastActivity = now;
    LogDebug(Format("{0} timeEnterGame={1} timeEnterSession={2}", from, timeEnterGame, timeEnterSession));
}
