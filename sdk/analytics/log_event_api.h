// The client of the maker's event-log server: an outbox with one post for each event.
// An event is in the retry file from before its post until the server has accepted it, so neither a failure nor a kill
// loses it; after a kill, the latest ones may be sent twice.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "sdk/analytics/outbox.h"

namespace Myapi {

enum class MyEventLog : int { login, logLevel, logResource = 3, logSessionMode, logAd, logDie, AdsMaxConversionData };
enum class TypeDif : int { Easy, Normal, Hard };
enum class LevelPassStatus : int { Play, PlayRe, PlayAgain, Win, WinAgain, Lose, LoseAgain, Skip, End4Re, EndOther };
enum class AdsTypeLog : int { Interstitial, Reward };

class LogEventApi : public Outbox {
  public:
    /// Reads the retry file on first use.
    static LogEventApi& Instance();
    /// The next Instance is a new one, as after a restart.
    static void Forget();

    void logLogin();
    void logLevel(int lv, std::string_view gameMode, TypeDif typeDif, LevelPassStatus passLevelStatus, int dua,
                  std::string_view where);
    void logResource(int lv, std::string_view flowtype, std::string_view itemtype, int itemid,
                     std::string_view currency, int amount, int vaB, int vaA, std::string_view des);
    void logSessionMode(int lv, std::string_view mode, int64_t startTime, int64_t endTime, int duration);
    void LogAds(AdsTypeLog typeLog, std::string_view where);
    /// Nothing is sent or kept while logging is switched off or there is no address.
    void LogEvent(MyEventLog eventLog, std::string jsonData);

    /// SendWaiting, with a debug line.
    void pushMemLog();

    /// Writes down what was accepted, which in between is done now and then: call it when the game is left.
    void StoreAccepted();

    /// The address for an event that happens now. It holds the advertising id: do not log it.
    static std::string getbaseParam(MyEventLog eventLog);

    static constexpr int maxWaiting = 5000;

  private:
    LogEventApi();
    void readLog();
    void saveListLog();
    void Store(const ObjectLog& newest) override;
    void StoreChanges(const Records& gone, const Records& refused) override;
    const Trackable* Post(const Records& records) override;

    bool isFileStale = false;  // it does not mirror the queue, so appending will not do
    size_t goneSinceSave = 0;
};

}  // namespace Myapi
