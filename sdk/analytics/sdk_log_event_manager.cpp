/*
 * Builds log records with their common context, passes them to the senders, and counts sessions
 * and active days. Awake claims the single Instance and restores the A/B test keys; Start
 * initializes the senders and opens the first session. Until then sessionStartTime is 0, which
 * keeps pause, focus and sending idle. LogEvent puts a record into every sender's cache, and
 * LogData tells them to send once a connectivity check has succeeded.
 */
#include "sdk/analytics/sdk_log_event_manager.h"

#include <algorithm>

#include "engine/base/encoding.h"
#include "engine/base/format.h"
#include "engine/base/json_writer.h"
#include "engine/platform/machine.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/description.h"
#include "sdk/analytics/log_context.h"
#include "sdk/analytics/stored_attribution.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/json_decoder.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/service_settings.h"

COMPONENT(voruri::sdk::LogEventManager, Component)

namespace voruri::sdk {
namespace {
using LogContext::millisecondsPerDay;

constexpr int64_t SectionTime = 30 * 60 * 1000;  // a longer pause begins a new session
// Both times are stored as text in milliseconds and read by StoredTime.
constexpr const char *firstJoinKey = "log_first_time_join_game", *lastDayKey = "log_last_day_login";
Setting<int> sessionNumber{"log_session_number", 0};
// Starts at -1 so that the first day, which CheckNewDay counts like any other, becomes day 0.
Setting<int> activeDay{"active_day", -1};
Setting<std::string> storedABTestKeys{"cf_log_ab_test_key", ""};

int64_t Now() { return GameHelper::CurrentTimeMilisReal(); }
// An absent or unreadable time gives 0, which callers take as "never".
int64_t StoredTime(const char* key) { return ParseNumber<int64_t>(settings.GetText(key)).value_or(0); }
int UtcDate(int64_t time) { return SdkUtil::DateNumber(SdkUtil::timeStamp2DateTime(time)); }

std::string UserId() {
    // Made at first use and then kept, so it stays the same across sessions. The pattern has the
    // form of a version 4 UUID.
    if (settings.GetText("log_user_id").empty())
        settings.SetText("log_user_id", UniqueId("xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx"));
    return settings.GetText("log_user_id");
}

void CheckNewDay() {
    // Whole days since the epoch are compared, so the day changes at midnight UTC and not 24 hours
    // after the last one. A clock that was set back does not count as a new day.
    if (Now() / millisecondsPerDay <= StoredTime(lastDayKey) / millisecondsPerDay) return;
    settings.SetText(lastDayKey, NumberText(Now()));
    // Rises by one however many days were missed: play on days 1, 2 and 9 gives 0, 1 and 2.
    activeDay += 1;
}

JsonWriter WithoutDefaults(const EventParams& members) {
    JsonWriter json;
    for (auto& member : members) {
        const auto add = [&]<class Value>(const Value& value) {
            // The comparison has to be discarded at compile time, since it would not compile for a
            // text. Fractions thus lose both 0 and -1, while an integer of -1 is kept.
            if constexpr (std::is_floating_point_v<Value>)
                if (value == -1) return;
            // Empty texts and zeros are left out, so a record of the first day carries no
            // "retention_day".
            if (value != Value()) json.Add(member.first, value);
        };
        std::visit(add, member.second);
    }
    return json;
}

}  // namespace

// Sessions and days

void LogEventManager::Awake() {
    // A second instance stays inert: it never becomes Instance, so Start leaves its
    // sessionStartTime at 0.
    if (Instance) return;
    Instance = this;
    ABTestKeys.clear();
    SetABTestKey(storedABTestKeys);
    // Written once and never moved, as "install_day" and "retention_day" are counted from it.
    if (StoredTime(firstJoinKey) == 0) settings.SetText(firstJoinKey, NumberText(Now()));
}

void LogEventManager::Start() {
    if (Instance != this) return;
    // Senders are initialized before the session begins, because a session that has begun is what
    // lets LogData reach them.
    for (auto& sender : logEvents)
        if (sender) sender->Initialized();
    BeginSession();
    CheckNewDay();
    WatchForNewDay(true);
}

void LogEventManager::OnPause(bool paused) {
    if (sessionStartTime == 0) return;
    WatchForNewDay(!paused);
    if (paused) {
        LogData();
        // From here until the return, this holds the time of the pause, so the test below measures
        // the pause and not the session. After 31 minutes away a new session begins; after exactly
        // 30 the old one goes on. SessionID keeps the original start.
        sessionStartTime = Now();
        return;
    }
    CheckNewDay();
    if (Now() - sessionStartTime > SectionTime) BeginSession();
}

void LogEventManager::OnFocus(bool focused) {
    if (sessionStartTime == 0) return;
    WatchForNewDay(focused);
    // Losing focus sends what is cached but leaves the session's time alone; only a pause can end
    // a session.
    if (!focused) LogData();
}

void LogEventManager::BeginSession() {
    sessionStartTime = Now();
    SessionID = Format("{0}:{1}", UserId(), sessionStartTime);
    sessionNumber += 1;
}

void LogEventManager::WatchForNewDay(bool isWatching) {
    // Pause and focus events may both arrive for one switch, so the old timer is cancelled first
    // and two never run side by side.
    CancelCalls("new day");
    if (isWatching) Every("new day", 10, 10, CheckNewDay);
}

// Records

ObjectLog LogEventManager::BuildObjectLog(const std::string& eventName, EventParams propertys,
                                          std::optional<EventParams> parameters) const {
    // With no stored first start, now stands in and the retention is 0. Retention counts full
    // 24-hour spans: someone who joined at 23:00 and plays at 01:00 has a later "event_date" than
    // "install_day", but still a retention of 0.
    const int64_t now = Now(), firstJoin = StoredTime(firstJoinKey) > 0 ? StoredTime(firstJoinKey) : now;
    const Machine& machine = Machine::This();
    const auto helper = GameHelper::Instance;
    const EventParams context = {
        {"eventName", eventName},
        {"sequenceId", LogContext::NextSequenceId()},
        {"_ts", now},
        {"timestamp", now},
        {"user_id", UserId()},
        {"app_name", Services::app_name.Get()},
        {"app_version", Services::app_version.Get()},
        {"language", helper ? helper->languageCode : ""},
        {"country", helper ? helper->countryCode : ""},
        {"device_info", Format("{0},{1},{2},{3},{4},{5}", machine.model, machine.name, device.memoryMegabytes,
                               machine.processorType, machine.processorCount, machine.processorMegahertz)},
        {"event_date", UtcDate(now)},
        {"session_number", sessionNumber.Get()},
        {"session_id", SessionID},
        {"install_day", UtcDate(firstJoin)},
        {"retention_day", (now - firstJoin) / millisecondsPerDay},
        {"active_day", activeDay.Get()},
        {"local_hour", device.LocalTime().hour},
        {"local_weekday", LogContext::Weekday(now)},
        {"allow_tracking", settings.GetInt("user_allow_track_ads")},
        {"connection_type", GetConnectionType()},
        {"media_source", StoredAttribution::mediaSource.Get()},
        {"campaign", StoredAttribution::campaign.Get()},
        {"af_adset", StoredAttribution::adset.Get()},
        {"af_ad", StoredAttribution::ad.Get()},
        {"af_ad_id", StoredAttribution::adId.Get()},
        {"ab_test", GetLogABTest()},
        {"current_level", GameRes::LevelCommon()},
        {"platform", machine.platform},
    };
    // The caller's own members win: a context member is added only if its name is not there yet.
    for (auto& member : context)
        if (std::ranges::count(propertys, member.first, &EventParams::value_type::first) == 0)
            propertys.push_back(member);
    return {std::move(propertys), std::move(parameters)};
}

std::string LogEventManager::ToDataBucket(const ObjectLog& log) {
    JsonWriter json = WithoutDefaults(log.log);
    // Parameters that are given but empty still add an empty object; only absent ones leave the
    // member out.
    if (log.eventData) json.Add("eventData", WithoutDefaults(*log.eventData));
    return json.Text();
}

bool LogEventManager::IsDuplicate(ObjectLog log) {
    // These members differ between otherwise equal records, so they are taken out before hashing.
    // The log is passed by value, so the caller's record keeps them. Members of eventData are
    // still compared.
    std::erase_if(log.log, [](auto& member) {
        auto& name = member.first;
        return name == "sequenceId" || name == "_ts" || name == "timestamp" || name == "balance_hearttime";
    });
    const std::string hash = Md5Hex(ToDataBucket(log));
    // The hash is replaced whatever the answer, so only the record just before counts: A, A is a
    // duplicate, but A, B, A is not. Asking twice about one record answers true the second time,
    // so ask once for each.
    return std::exchange(lastHash, hash) == hash;
}

// Senders

void LogEventManager::LogEvent(const ObjectLog& log) {
    // Cached first, so a record that comes before Start or during a running check waits in the
    // senders.
    for (auto& sender : logEvents)
        if (sender) sender->AddLogCache(log);
    LogData();
}

void LogEventManager::LogData() {
    // One check at a time: its answer triggers sending for everything cached by then.
    if (sessionStartTime == 0 || connectivityCheck.IsRunning()) return;
    const HttpRequest request = {.url = Services::connectivity_address, .timeoutSeconds = 10};
    connectivityCheck = Http::Send(request, this, [this](const HttpResponse& response) {
        // Without a good response no sender is told to send, and the next LogData starts a new
        // check.
        for (auto& sender : logEvents)
            if (response.ok && sender) sender->LogData();
    });
}

const char* LogEventManager::GetConnectionType() {
    constexpr const char* names[] = {"offline", "mobile_data", "wifi"};
    // The value is used as an index, so the names must stay in the order of the reachability
    // values 0, 1 and 2.
    return names[int(Http::NetworkReachability())];
}

// A/B tests

void LogEventManager::SetABTestKey(const std::string& value) {
    // An absent remote value arrives here as an empty text and must leave the keys in force.
    if (value.empty()) return;
    ABTestKeys.clear();
    const JsonValue names = JsonDecoder::DecodeText(value);
    if (!names.IsList() || !std::ranges::all_of(names.Items(), &JsonValue::IsText))
        return LogWarning("mysdk: the A/B test keys are not a JSON array of texts");
    for (auto& name : names.Items()) ABTestKeys.push_back(name.Text());
    // Stored only after the list has passed the check, as Awake reads it back at the next start.
    storedABTestKeys = value;
}

std::string LogEventManager::GetLogABTest() {
    std::string groups;
    // Unset groups and "default" are passed over: "b", "", "default" and "c2" give "b,c2". If none
    // is left, the answer is "default", so the member is never empty.
    for (auto& key : ABTestKeys)
        if (const auto group = settings.GetText(StoredGroupKey(key)); !group.empty() && group != "default")
            groups += (groups.empty() ? "" : ",") + group;
    return groups.empty() ? "default" : groups;
}

}  // namespace voruri::sdk
