/*
 * Follows one level from start to end and reports it twice: as named events through FIRhelper and
 * as full records through LogEventApi. What identifies the level is kept in settings, so onEndGame
 * can still name it after a restart. onPlayGame must fill these settings before it logs, because
 * both reports read the level from them. Update adds up the game time that onEndGame sends.
 */
#include "sdk/analytics/played_level.h"

#include "engine/base/format.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/game_res.h"

using Myapi::LevelPassStatus;

namespace {
Setting<int> secondsInLevels{"mem_tot_tim_gpla", 0};
Setting<bool> isLevelOpen{"mem_status_play", false};
Setting<int> openLevel{"mem_lv_play_4_log", 1};
Setting<std::string> openLevelMode{"mem_mode_play_4_log", ""};
Setting<int> openLevelType{"mem_dif_play_4_log", 1};

/// Such as "level_007_win", of the stored level.
void LogLevelEvent(std::string_view word) {
    // Mode "hard", level 7 and the word "win" give "level_hard_007_win"; an empty mode leaves out
    // its underscore too.
    const std::string mode = openLevelMode;
    FIRhelper::logEvent(Format("level_{0}{1:000}_{2}", mode.empty() ? "" : mode + "_", openLevel.Get(), word));
}

void PostLevel(LevelPassStatus status, int seconds, const std::string& where) {
    Myapi::LogEventApi::Instance().logLevel(openLevel, openLevelMode.Get(), Myapi::TypeDif(openLevelType.Get()), status,
                                            seconds, where);
}

// A repeated win or loss gets the same word as a first one; onEndGame marks the repeat with a
// second event.
const char* ResultWord(LevelPassStatus status) {
    if (status == LevelPassStatus::Win || status == LevelPassStatus::WinAgain) return "win";
    if (status == LevelPassStatus::Lose || status == LevelPassStatus::LoseAgain) return "lose";
    return status == LevelPassStatus::Skip ? "skip" : "endother";
}

void PostBalance(const GameRes::BalanceChange& change) {
    Myapi::LogEventApi::Instance().logResource(GameRes::LevelCommon(), change.value > 0 ? "source" : "sink",
                                               change.name, 1, change.name, change.value, change.before, change.after,
                                               change.reason);
}
}  // namespace

// After a restart in the middle of a level, the level is still open but its seconds count from 0
// again.
PlayedLevel::PlayedLevel() : isInLevel(isLevelOpen) { GameRes::logChange = PostBalance; }

void PlayedLevel::Update() {
    if (isInLevel) duarationPlayLv += gameTime.delta;
}

void PlayedLevel::onPlayGame(int lv, LevelPassStatus statusplay, const std::string& where, const std::string& mode,
                             int type) {
    // This is only logged. The new level replaces the open one, whose seconds are not added to the
    // total.
    if (isInLevel) LogError("mysdk: sdkmanager Follow Play game is wrong, let double check end game!!!!!!!!!!!!");
    duarationPlayLv = 0;
    isLevelOpen = isInLevel = true;
    openLevel = lv;
    openLevelMode = mode;
    openLevelType = type;

    LogLevelEvent("play");
    if (statusplay == LevelPassStatus::PlayRe) LogLevelEvent("playre");
    if (statusplay == LevelPassStatus::PlayAgain) LogLevelEvent("playagain");
    PostLevel(statusplay, 0, where);
}

void PlayedLevel::onEndGame(LevelPassStatus stateEnd, const std::string& where) {
    if (!isInLevel) LogError("mysdk: sdkmanager Follow Play game is wrong, let double check play game!!!!!!!!!!!!");
    isLevelOpen = isInLevel = false;
    // Fractions are cut off, so 59.9 s counts as 59. The time itself stays readable until the next
    // level starts.
    secondsInLevels += int(duarationPlayLv);

    LogLevelEvent(ResultWord(stateEnd));
    if (stateEnd == LevelPassStatus::WinAgain) LogLevelEvent("winagain");
    if (stateEnd == LevelPassStatus::LoseAgain) LogLevelEvent("loseagain");
    PostLevel(stateEnd, int(duarationPlayLv), where);
}
