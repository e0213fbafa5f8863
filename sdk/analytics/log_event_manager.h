// The game's own event log: every event is a line of JSON, posted to the ingest address through LogCache. After a kill,
// lines may arrive twice; their sequence ids tell.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "sdk/analytics/log_cache.h"
#include "sdk/analytics/log_record.h"

namespace LogInGame {

/// Scenes place it beside the log for its requests, which the log sends by itself.
class LogDataBucket : public Component {};

class LogEventManager : public Component {
  public:
    static inline Ref<LogEventManager> Instance;
    /// What waits for the server; set on Awake.
    std::optional<LogCache> cache;

    void Awake() override;
    void Start() override;

    // Builders. They do nothing without an Instance, or while remote configuration has switched the log off.
    // The record's `current_level` is the level being played, or the `level` of LogAdsRevenue; the others record none.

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
    static bool IsLogging();
    /// Takes the next sequence id, and captures the context.
    EventLogData NewRecord(const char* eventName, std::optional<LogParameters> parameters) const;
    static void Log(ELogEventName eventName, std::optional<LogParameters> parameters);
    void LogEvent(const EventLogData& record);

    void ReadABTest();
    void BeginSession();

    bool isReady = false;  // the session has begun
    LogText SessionID, RetentionDay, ab_test_name;
    int ab_test_value = 0;
};

}  // namespace LogInGame
