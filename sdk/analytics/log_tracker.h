// Turns the flow of a level into records of the game's event log, and keeps the times and streaks that they carry.
#pragma once

#include <string>

namespace LogInGame::LogTracker {

/// Its place in the book; -1 before the game's scene is loaded.
int CurrentLevel();
/// 0 in a story level, else 1.
int CurrentMode();

// The flow of a level

void OnPlayFirstTime();
/// `time` is the level's budget in seconds, 0 for none. The other two are not recorded.
void OnStartGame(int time, int personalization_time, const std::string& playType);
void OnPauseGame();
void OnResumeGame();
void LogStep(const std::string& step);
void AddBonusTime(int v);
/// After a revive; the level goes on.
void OnContinue();
void OnReplay(int timeRemaining, const std::string& step);
void OnBackToMenu(const std::string& step);
void OnEndGame(bool isWin, bool setStreak, const std::string& result, const std::string& levelStep,
               const std::string& reason_lose);

/// Records `value` hints as earned or spent, and sends the analytics event "earn_" or "sink_" + reason + "_" + where.
void LogUseHints(const std::string& reason, const std::string& where, bool isEarn, int level = -1, int value = 0);

// Times, in whole seconds of real time

void StopCountTime();
void ClearTracking();
int GetDurationsPlay();
int GetTotalDuration();
int GetLevelTimes();

// Stored counters

/// Level starts since the last win.
int PlayIndex();
int ConsecutiveWin(int mode);
int ConsecutiveLose(int mode);
void SetConsecutiveWin(int v, bool isAdd, int mode);
void SetConsecutiveLose(int v, bool isAdd, int mode);

}  // namespace LogInGame::LogTracker
