/*
 * Follows one level at a time and writes its course to the event log. OnStartGame resets the
 * counters and starts a timer that renews itself every second; later calls copy the counters into
 * LogParameters and pass them to LogEventManager. A replay, a return to the menu and the end of a
 * game go through EndLevel, which stops the timer and clears the times. The start count and the
 * streaks are kept in the settings, so they outlast the level.
 */
#include "sdk/analytics/log_tracker.h"

#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/game_state.h"
#include "sdk/analytics/log_event_manager.h"

namespace LogInGame::LogTracker {
namespace {

Setting<int> playIndex{"log_play_index", 0};

int durationPlay = 0, durationTotal = 0, levelTime = 0, bonusTime = 0;
bool isPauseGame = false;
int counterGeneration = 0;  // incremented to end the running counter

// Each tick schedules the next. A tick of an older generation returns without doing so, which ends
// its chain; otherwise a restart within a second would leave two chains counting at double speed.
void CountSeconds(int generation) {
    if (!LogEventManager::Instance) return;
    LogEventManager::Instance->AfterReal(1, [generation] {
        if (generation != counterGeneration) return;
        ++durationTotal;
        if (!isPauseGame) ++durationPlay;
        CountSeconds(generation);
    });
}

// A budget of 60 with 15 bonus seconds and 40 played leaves 35. The result turns negative when
// play runs past the budget, and is 0 for a level without one.
int TimeRemaining() { return levelTime >= 1 ? levelTime + bonusTime - durationPlay : 0; }

LogParameters AtStart() {
    return {.level = CurrentLevel(),
            .require_time = levelTime,
            .play_index = playIndex,
            .bonus_time = bonusTime,
            .mode = LogEventManager::ModeName(CurrentMode())};
}

LogParameters SoFar(LogText result) {
    LogParameters parameters = AtStart();
    parameters.duration_play = durationPlay;
    parameters.duration_total = durationTotal;
    parameters.time_remaining = TimeRemaining();
    parameters.result = std::move(result);
    return parameters;
}

void EndLevel(LogParameters parameters) {
    // Callers have filled the parameters by now, which matters because ClearTracking zeroes the
    // counters they come from.
    StopCountTime();
    LogEventManager::LogLevel(ELogEventName::level_end, std::move(parameters));
    ClearTracking();
}

std::string WinKey(int mode) { return "consecutive_win_" + NumberText(mode); }
std::string LoseKey(int mode) { return "consecutive_lose_" + NumberText(mode); }
void SetStreak(const std::string& key, int v, bool isAdd) {
    Setting<int> streak{key.c_str(), 0};
    // Without isAdd, v replaces the streak. When a game is lost after two wins, the win streak
    // becomes 0 and the losing streak grows by 1.
    if (!isAdd) streak = 0;
    streak += v;
}

}  // namespace

int CurrentLevel() { return ReadGameState().level; }
int CurrentMode() { return ReadGameState().mode; }

void OnPlayFirstTime() { LogEventManager::LogPlayFistTime(CurrentLevel(), CurrentMode()); }

void OnStartGame(int time, int, const std::string&) {
    StopCountTime();
    durationPlay = durationTotal = bonusTime = 0;
    levelTime = time;
    isPauseGame = false;
    // Raised before AtStart reads it, so the first start after a win is recorded as 1.
    playIndex += 1;
    LogEventManager::LogLevel(ELogEventName::level_play, AtStart());
    CountSeconds(counterGeneration);
}

void OnPauseGame() { isPauseGame = true; }
void OnResumeGame() { isPauseGame = false; }
void LogStep(const std::string& step) { LogEventManager::LogLevel(ELogEventName::level_step, SoFar(step)); }
void AddBonusTime(int v) { bonusTime += v; }
void OnContinue() { LogEventManager::LogLevel(ELogEventName::level_second_chance, SoFar({})); }

void OnReplay(int timeRemaining, const std::string& step) {
    LogParameters parameters = SoFar("retry");
    // With a budget of 60 and 20 seconds played, a given 38 gives way to the tracker's own 40, but
    // a given 0 is recorded as it is.
    if (timeRemaining < 1 || levelTime < 1) parameters.time_remaining = timeRemaining;
    parameters.bonus_time = 0;
    parameters.process = step;
    EndLevel(std::move(parameters));
}

void OnBackToMenu(const std::string& step) {
    LogParameters parameters = SoFar("exit");
    parameters.process = step;
    EndLevel(std::move(parameters));
}

void OnEndGame(bool isWin, bool setStreak, const std::string& result, const std::string& levelStep,
               const std::string& reason_lose) {
    if (setStreak) {
        // The streaks are stored before the level_end record is made, because NewRecord reads them
        // from the settings.
        SetConsecutiveWin(isWin ? 1 : 0, isWin, CurrentMode());
        SetConsecutiveLose(isWin ? 0 : 1, !isWin, CurrentMode());
    }
    LogParameters parameters = SoFar(result);
    if (isWin) {
        parameters.process = levelStep;
        // SoFar has already copied the count, so the winning record keeps it.
        playIndex = 0;
    } else {
        parameters.reason_lose = reason_lose;
    }
    EndLevel(std::move(parameters));
}

void LogUseHints(const std::string& reason, const std::string& where, bool isEarn, int level, int value) {
    const auto log = isEarn ? LogEventManager::LogResourceEarn : LogEventManager::LogResourceSink;
    log(reason, where, level, {{{RES_type::Hint}, value}});
    FIRhelper::logEvent((isEarn ? "earn_" : "sink_") + reason + "_" + where);
}

void StopCountTime() { ++counterGeneration; }
// Leaves bonusTime alone; OnStartGame resets that.
void ClearTracking() { durationPlay = durationTotal = levelTime = 0; }
int GetDurationsPlay() { return durationPlay; }
int GetTotalDuration() { return durationTotal; }
int GetLevelTimes() { return levelTime; }

int PlayIndex() { return playIndex; }
int ConsecutiveWin(int mode) { return settings.GetInt(WinKey(mode)); }
int ConsecutiveLose(int mode) { return settings.GetInt(LoseKey(mode)); }
void SetConsecutiveWin(int v, bool isAdd, int mode) { SetStreak(WinKey(mode), v, isAdd); }
void SetConsecutiveLose(int v, bool isAdd, int mode) { SetStreak(LoseKey(mode), v, isAdd); }

}  // namespace LogInGame::LogTracker
