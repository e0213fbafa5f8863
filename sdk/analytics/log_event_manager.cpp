/*
 * Builds a record of the player, device and game at the moment of an event, and hands it as a line
 * of JSON to the cache that sends it. The static builders fill LogParameters and do nothing while
 * logging is off; NewRecord adds the context, and LogEvent stores the line. Awake must come first,
 * since it claims Instance and creates the cache. BeginSession runs two seconds after Start; lines
 * logged before it are stored, but this class asks for no sending until the session has begun.
 */
#include "sdk/analytics/log_event_manager.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "engine/platform/machine.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/description.h"
#include "sdk/analytics/game_state.h"
#include "sdk/analytics/log_context.h"
#include "sdk/analytics/log_tracker.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/service_settings.h"

COMPONENT(LogInGame::LogDataBucket, Component)
COMPONENT(LogInGame::LogEventManager, Component)

namespace LogInGame {
namespace {

Setting<bool> hasLoggedFirstOpen{"log_first_open", false};
Setting<int> sessionNumber{"session_number", 0};
Setting<std::string> installDay{"install_day", ""};
Setting<std::string> abTest{"ab_test", ",-1"};
Setting<float> firstOpenTime{"first_opentime", 0};  // seconds since 1970

std::string DeviceId() { return GameHelper::Instance ? GameHelper::Instance->deviceid : ""; }

void CountActiveDay() {
    const auto today = NumberText(SdkUtil::DateNumber(SdkUtil::timeStamp2DateTime(SdkUtil::CurrentTimeMilis())));
    if (settings.GetText("LastActiveDay", "0") == today) return;
    // A count that cannot be read becomes -1, so the first active day is stored as 0 and the
    // second as 1. The wider type keeps the addition from overflowing.
    const int64_t before = ParseNumber<int>(settings.GetText("ActiveDays")).value_or(-1);
    settings.SetText("ActiveDays", NumberText(before + 1));
    settings.SetText("LastActiveDay", today);
}

LogParameters Resources(const std::string& reason, const std::string& where, const std::vector<DataResource>& items) {
    LogParameters parameters;
    parameters.SetDataResourcesLog(reason, where, items);
    return parameters;
}

}  // namespace

// Life cycle

void LogEventManager::Awake() {
    // A second manager gets no cache, and the check in Start keeps it from beginning a session.
    if (Instance) return;
    Instance = this;
    ReadABTest();
    cache.emplace();
}

void LogEventManager::Start() {
    if (Instance == this) AfterReal(2, [this] { BeginSession(); });
}

// Stored as "name,value".
void LogEventManager::ReadABTest() {
    const std::string text = abTest;
    // An empty text leaves the name unset and the value 0, so neither is written to the lines.
    if (text.empty()) return;
    const auto parts = Split(text, ',');
    const auto value = parts.size() >= 2 ? ParseNumber<int>(parts[1]) : std::nullopt;
    // "b,3" gives the name b and the value 3. "b" or "b,x" has no number, so the stored setting
    // goes back to its default and the fields become an empty name and -1.
    if (!value) abTest = std::string(abTest.fallback);
    ab_test_name = value ? parts[0] : "";
    ab_test_value = value.value_or(-1);
}

void LogEventManager::BeginSession() {
    // Comes before the first Log, because NewRecord reads ActiveDays back from the settings.
    CountActiveDay();
    SessionID = Format("{0}:{1}", DeviceId(), GameHelper::CurrentTimeMilisReal());
    if (installDay.Get().empty()) installDay = NumberText(SdkUtil::DateNumber(device.LocalTime()));
    const double now = double(SdkUtil::CurrentTimeMilis()) / 1000;
    if (firstOpenTime <= 0) firstOpenTime = float(now);
    // Counts whole days of 86400 seconds, not dates: 90000 seconds after the first open make 1.
    // The lower bound of 0 covers a clock that was set back.
    RetentionDay = NumberText(int(std::max(0.0, now - firstOpenTime) / 86400));
    // Set before the events below, so that they also send the lines stored while the session had
    // not begun.
    isReady = true;

    if (!hasLoggedFirstOpen) {
        hasLoggedFirstOpen = true;
        Log(ELogEventName::first_open, {});
    }
    // Raised after first_open, so that on a new install first_open has session number 0, which is
    // left out of its line, and session_start has 1.
    sessionNumber += 1;
    Log(ELogEventName::session_start, {});
}

// Builders

void LogEventManager::LogLevel(ELogEventName eventName, LogParameters parameters) {
    if (!IsLogging()) return;
    const GameState game = ReadGameState();
    parameters.play_type = game.playType;
    // Does not go through Log, because level_event belongs to the record and not to its
    // parameters.
    EventLogData record = Instance->NewRecord(NameOf(eventName), std::move(parameters));
    record.level_event = game.levelEvent;
    Instance->LogEvent(record);
}

void LogEventManager::LogPlayFistTime(int level, int mode) {
    Log(ELogEventName::level_start, LogParameters{.level = level, .mode = ModeName(mode)});
}

void LogEventManager::LogResourceSink(const std::string& reason, const std::string& where, int,
                                      const std::vector<DataResource>& items) {
    Log(ELogEventName::resource_sink, Resources(reason, where, items));
}

void LogEventManager::LogResourceEarn(const std::string& reason, const std::string& where, int,
                                      const std::vector<DataResource>& items) {
    Log(ELogEventName::resource_earn, Resources(reason, where, items));
}

void LogEventManager::LogAds(const std::string& adType, const std::string& where, int status, int) {
    Log(ELogEventName::ad_show,
        LogParameters{.position = where, .ad_format = adType, .ad_platform = "", .ad_network = "", .is_show = status});
}

void LogEventManager::LogAdsRevenue(const std::string& adType, const std::string& where, const std::string& ad_network,
                                    const std::string& ad_platform, int ad_value, int status, int level) {
    if (!IsLogging()) return;
    const LogParameters parameters = {.position = where,
                                      .ad_format = adType,
                                      .ad_platform = ad_platform,
                                      .ad_network = ad_network,
                                      .is_show = status,
                                      .value = ad_value};
    // This name has no ELogEventName, so the record is made directly. NewRecord fills in the level
    // being played, which a given level then replaces.
    EventLogData record = Instance->NewRecord("ad_revenue", parameters);
    if (level != -1) record.current_level = level;
    Instance->LogEvent(record);
}

void LogEventManager::LogPlayerAction(const std::string& action, int) {
    Log(ELogEventName::player_action,
        LogParameters{.level = LogTracker::CurrentLevel(), .mode = "Normal", .name = action});
}

bool LogEventManager::IsLogging() { return Instance && LogCache::isLogOn; }

void LogEventManager::Log(ELogEventName eventName, std::optional<LogParameters> parameters) {
    // NewRecord runs only when the log is on, so events that are not logged use up no sequence ids
    // here.
    if (IsLogging()) Instance->LogEvent(Instance->NewRecord(NameOf(eventName), std::move(parameters)));
}

EventLogData LogEventManager::NewRecord(const char* eventName, std::optional<LogParameters> parameters) const {
    EventLogData record;
    record.sequenceId = LogContext::NextSequenceId();
    record.eventName = eventName;
    record.eventData = std::move(parameters);

    record.user_id = record.player_id = DeviceId();
    record.player_name = "";
    record.app_name = Services::app_name.Get();
    record.app_version = Services::app_version.Get();
    record.device_info = Machine::This().model + "," + Machine::This().name;
    record.platform = "Android_Max";
    if (auto helper = GameHelper::Instance) {
        record.language = helper->languageCode;
        record.country = helper->countryCode;
    }

    // The date comes from this reading, but local_hour from the device's local time. At 03:00 on
    // the 5th, seven hours ahead of UTC, the record has hour 3 and the date of the 4th.
    record._ts = SdkUtil::CurrentTimeMilis();
    record.event_date = SdkUtil::DateNumber(SdkUtil::timeStamp2DateTime(record._ts));
    record.local_weekday = LogContext::Weekday(record._ts);
    record.local_hour = device.LocalTime().hour;

    record.session_number = sessionNumber;
    record.session_id = SessionID;
    record.install_day = ParseNumber<int>(installDay.Get()).value_or(0);
    record.retention_day = RetentionDay;
    record.active_day = settings.GetText("ActiveDays", "0");
    record.ab_test_name = ab_test_name;
    record.ab_test_value = ab_test_value;

    const GameState game = ReadGameState();
    record.current_level = game.level;
    record.current_mode = game.mode;
    record.win_streak = LogTracker::ConsecutiveWin(0);
    record.lose_streak = LogTracker::ConsecutiveLose(0);
    record.balance_singleHint = game.hints;
    record.balance_star = game.stars;
    record.total_level_unlocked = game.levelsUnlocked == 0 ? 1 : game.levelsUnlocked;
    record.total_level_story_unlocked = game.storyLevelsUnlocked == 0 ? 1 : game.storyLevelsUnlocked;
    return record;
}

void LogEventManager::LogEvent(const EventLogData& record) {
    // The record becomes text at once, so later changes to the game or the settings do not reach
    // it.
    cache->Append(ToDataBucket(record));
    if (isReady) cache->SendWaiting();
}

}  // namespace LogInGame
