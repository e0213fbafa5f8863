// The SDK's own front for event logs: sessions, active days, A/B test keys, and the records that senders would get.
// No sender is registered in this game, so only the bookkeeping runs. The game's log is LogInGame::LogEventManager.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/platform/http.h"
#include "engine/scene/component.h"
#include "sdk/analytics/analytics_services.h"

namespace voruri::sdk {

struct ObjectLog {
    EventParams log;
    std::optional<EventParams> eventData;
};

/// A sender of records.
class ILogEvent : public Trackable {
  public:
    virtual void Initialized() = 0;
    virtual void AddLogCache(const ObjectLog& log) = 0;
    /// The device is online: send what waits.
    virtual void LogData() = 0;
};

class LogEventManager : public Component {
  public:
    static inline Ref<LogEventManager> Instance;
    /// The remote values that are this player's A/B test groups.
    static inline std::vector<std::string> ABTestKeys;
    /// Where a group is kept. The prefix keeps a test from taking the name of another setting.
    static std::string StoredGroupKey(const std::string& key) { return "ab_group_" + key; }

    /// Add them before Start.
    std::vector<Ref<ILogEvent>> logEvents;
    std::string SessionID;

    void Awake() override;
    void Start() override;
    void OnPause(bool paused) override;
    void OnFocus(bool focused) override;

    /// The caller's properties, and every context member that is not among them.
    ObjectLog BuildObjectLog(const std::string& eventName, EventParams propertys = {},
                             std::optional<EventParams> parameters = {}) const;
    /// Hands the record to every sender, then LogData.
    void LogEvent(const ObjectLog& log);
    /// Asks the senders to send if the connectivity page answers.
    void LogData();
    /// Whether it equals the record that was tested last, apart from its sequence id and time.
    bool IsDuplicate(ObjectLog log);
    /// JSON without zeros, empty texts and fractions of -1.
    static std::string ToDataBucket(const ObjectLog& log);

    /// A JSON array of key names. An empty text is ignored; any other that does not parse clears the keys.
    static void SetABTestKey(const std::string& value);
    /// The player's groups joined by ",", or "default".
    static std::string GetLogABTest();
    /// "offline", "mobile_data" or "wifi".
    static const char* GetConnectionType();

    // What the ads report. With no sender, nothing is recorded of it.

    static void LogAdLoad(const std::string& /*ad_format*/, const std::string& /*ad_platform*/,
                          const std::string& /*ad_network*/, const std::string& /*position*/, bool /*is_load*/,
                          float /*load_time*/) {}
    static void LogAdsShow(const std::string& /*position*/, const std::string& /*ad_format*/,
                           const std::string& /*ad_platform*/, const std::string& /*ad_network*/, bool /*is_show*/,
                           const std::string& /*reason*/, float /*duration*/) {}
    static void LogAdClick(const std::string& /*ad_format*/, const std::string& /*ad_platform*/,
                           const std::string& /*ad_network*/, const std::string& /*position*/) {}
    static void LogAdsRevenue(const std::string& /*ad_format*/, const std::string& /*position*/,
                              const std::string& /*ad_network*/, const std::string& /*ad_platform*/,
                              float /*ad_value*/) {}

  private:
    void BeginSession();
    void WatchForNewDay(bool isWatching);

    int64_t sessionStartTime = 0;  // also the time of the last pause; 0 before Start
    std::string lastHash;
    HttpTransfer connectivityCheck;
};

}  // namespace voruri::sdk
