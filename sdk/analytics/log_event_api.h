// The client of the maker's event-log server: one post for each event, one at a time, oldest first.
// An event is in the retry file from before its post until the server has accepted it, so neither a failure nor a kill
// loses it; a kill between the two may send it twice.
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/ref.h"

namespace Myapi {

class ApiManager;

enum class MyEventLog : int { login, logLevel, logResource = 3, logSessionMode, logAd, logDie, AdsMaxConversionData };
enum class TypeDif : int { Easy, Normal, Hard };
enum class LevelPassStatus : int { Play, PlayRe, PlayAgain, Win, WinAgain, Lose, LoseAgain, Skip, End4Re, EndOther };
enum class AdsTypeLog : int { Interstitial, Reward };

/// An event that the server has not accepted yet: a line of the retry file.
struct ObjectLog {
    int64_t logId = 0;  // when it was recorded, in ms
    std::string url, jsonData;
    int tryCount = 0;
    bool wasPosted = true;  // not stored: false only from its recording to its first post

    std::string toString() const;
    static std::optional<ObjectLog> fromData(std::string_view line);
};

class LogEventApi : public Trackable {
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

    /// Posts the waiting events, until one fails.
    void pushMemLog();

    /// The address for an event that happens now. It holds the advertising id: do not log it.
    static std::string getbaseParam(MyEventLog eventLog);

    /// Beyond this, the oldest tenth is dropped.
    static constexpr size_t maxWaiting = 5000;
    size_t WaitingCount() const { return listQueueLog.size(); }

  private:
    using Record = std::shared_ptr<ObjectLog>;

    LogEventApi() { readLog(); }
    void readLog();
    void saveLog(std::string url, std::string jsonData);
    void saveListLog();
    void removeLogwhenLogOkOrOvertime(const Record& record);

    void Post(const Record& record, bool isCounted);
    void OnFailure(const Record& record, bool isCounted, bool isRefused);

    std::deque<Record> listQueueLog;
    Ref<ApiManager> postingThrough;  // set while a post is under way
    bool isFileStale = false;        // it does not mirror the queue, so appending will not do
};

}  // namespace Myapi
