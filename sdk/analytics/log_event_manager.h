// The game's own event log: every event is a line of JSON, posted to the ingest address.
//
// A line stays in LogCache until the server has confirmed it, and one request runs at a time, so lines arrive in order
// and none is lost. After a kill the last batch may arrive twice; its sequence ids tell. A failed post is tried again
// with the next event.
#pragma once

#include <string>
#include <vector>

#include "engine/platform/http.h"
#include "engine/scene/component.h"
#include "sdk/analytics/log_record.h"

namespace LogInGame {

class LogEventManager : public Component {
  public:
    static inline Ref<LogEventManager> Instance;

    void Awake() override;
    void Start() override;

    // Builders. They do nothing without an Instance, or while remote configuration has switched the log off.
    // A record's `current_level` is the game's; only LogAdsRevenue lets its `level` replace it.

    /// Adds how the level was entered and its event flavour.
    static void LogLevel(ELogEventName eventName, LogParameters parameters);
    static void LogPlayFistTime(int level, int mode);
    static void LogResourceSink(const std::string& reason, const std::string& where, int level,
                                const std::vector<DataResource>& items);
    static void LogResourceEarn(const std::string& reason, const std::string& where, int level,
                                const std::vector<DataResource>& items);
    static void LogAds(const std::string& adType, const std::string& where, int status, int level = -1);
    static void LogAdsRevenue(const std::string& adType, const std::string& where, const std::string& ad_network,
                              const std::string& ad_platform, int ad_value, int status, int level = -1);
    static void LogPlayerAction(const std::string& action, int level = -1);

    /// "Story" for 0, else "Normal".
    static const char* ModeName(int mode) { return mode == 0 ? "Story" : "Normal"; }

  private:
    Task Post(std::string address, std::string body, int end);
    static bool IsLogging();
    /// Takes the next sequence id, and captures the context.
    EventLogData NewRecord(const char* eventName, std::optional<LogParameters> parameters) const;
    static void Log(ELogEventName eventName, std::optional<LogParameters> parameters);
    void LogEvent(const EventLogData& record);
    /// Posts the oldest lines unless a post is under way.
    void LogDataBucket();

    void ReadABTest();
    void BeginSession();

    bool isReady = false;  // the session has begun
    LogText SessionID, RetentionDay, ab_test_name;
    int ab_test_value = 0;
    Task posting;  // until its request is under way
    HttpTransfer post;
};

}  // namespace LogInGame
