// Analytics that stay on this device: every event is a line of JSON in a file, for whoever looks into how a game went.
#pragma once

#include <fstream>

#include "engine/base/json_writer.h"
#include "sdk/foundation/game_res.h"
#include "sdk/services.h"

class EventFile : public Analytics, public Trackable {
  public:
    /// Goes on where an earlier run ended.
    explicit EventFile(const std::string& path);

    void logEvent(const std::string& name) override;
    void logLevelAchieve(int level, std::string_view rules) override;

    void OnPlayFirstTime() override;
    void OnStartGame(int time, int personalization_time, const std::string& playType) override;
    void OnEndGame(bool isWin, bool setStreak, const std::string& result, const std::string& levelStep,
                   const std::string& reason_lose) override;
    void OnReplay(int timeRemaining, const std::string& step) override;
    void OnBackToMenu(const std::string& step) override;
    void OnContinue() override;
    void LogUseHints(const std::string& reason, const std::string& where, bool isEarn, int level, int value) override;
    void LogAds(const std::string& adType, const std::string& where, int status, int level) override;
    void LogResourceEarn(const std::string& reason, const std::string& where, int level, int resType,
                         int amount) override;
    void LogPlayerAction(const std::string& action, int level) override;

    /// Rules such as "1-5:1,10-80:5": every level from 1 to 5, then every fifth up to 80.
    static bool isMatchRules(int level, std::string_view rules);

  private:
    static JsonWriter Event(std::string_view name);
    void Write(const JsonWriter& event);
    void WriteResource(bool isEarn, const std::string& reason, const std::string& where, RES_type type, int amount);

    std::ofstream file;
};
