#include "sdk/analytics/log_event_api.h"

#include <algorithm>

#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/json_writer.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/description.h"
#include "sdk/foundation/build_number.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/foundation/web/api_manager.h"

namespace Myapi {
namespace {
constexpr std::string_view separator = ";s;";
// A record is given up at a start when it has had this many tries and is older than this.
constexpr int enoughTries = 4;
constexpr int64_t oldAgeMilliseconds = 3 * 24 * 3600 * 1000;

Setting<int> sendingFlag{"mem_flag_log", 1};
Setting<int> adCount{"gameResCountAds", 1};
std::unique_ptr<LogEventApi> instance;

std::string RetryFile() { return Files::Home() + "/log.dat"; }
std::string BaseAddress() { return settings.GetText("mem_url_log", Services::event_log_address.Get()); }
std::string Country() { return GameHelper::Instance ? GameHelper::Instance->countryCode : ""; }

std::string DeviceId() {
    const GameHelper* helper = GameHelper::Instance.Get();
    if (!helper) return {};
    return helper->AdsIdentify.size() > 2 ? helper->AdsIdentify : helper->deviceid;
}

/// The number where the value has no name.
template <class Enum>
std::string NameOf(Enum value) {
    const auto& names = ValueNames<Enum>();
    const size_t index = size_t(value) + 1;
    return index < names.size() && !names[index].empty() ? std::string(names[index]) : NumberText(int(value));
}

/// Rewrites what would break a line of the retry file.
std::string FitForLine(std::string text, std::string_view semicolon) {
    std::ranges::replace_if(
        text, [](char c) { return c == '\n' || c == '\r'; }, ' ');
    for (size_t at = text.find(separator); at != text.npos; at = text.find(separator, at))
        text.replace(at, 1, semicolon);
    return text;
}

bool IsAccepted(std::string_view reply) {
    constexpr std::string_view mark = "\"status\":1";
    for (size_t at = reply.find(mark); at != reply.npos; at = reply.find(mark, at + 1)) {
        const size_t after = at + mark.size();
        if (after == reply.size() || reply[after] < '0' || reply[after] > '9') return true;
    }
    return false;
}

std::string Traced(const char* prefix, const JsonWriter& body) {
    std::string text = body.Text();
    SdkUtil::logd(prefix + text);
    return text;
}
}  // namespace

std::string ObjectLog::toString() const { return Format("{0};s;{1};s;{2};s;{3}", logId, tryCount, url, jsonData); }

std::optional<ObjectLog> ObjectLog::fromData(std::string_view line) {
    std::vector<std::string_view> parts;
    for (size_t end; (end = line.find(separator)) != line.npos; line.remove_prefix(end + separator.size()))
        parts.push_back(line.substr(0, end));
    if (parts.size() != 3) return {};
    const auto logId = ParseNumber<int64_t>(parts[0]);
    const auto tryCount = ParseNumber<int>(parts[1]);
    if (!logId || !tryCount) return {};
    return ObjectLog{*logId, std::string(parts[2]), std::string(line), *tryCount};
}

LogEventApi& LogEventApi::Instance() {
    if (!instance) instance.reset(new LogEventApi);
    return *instance;
}

void LogEventApi::Forget() { instance.reset(); }

// Events

void LogEventApi::logLogin() {
    LogEvent(MyEventLog::login, Traced("logLogin:=", JsonWriter().Add("country", Country())));
}

void LogEventApi::logLevel(int lv, std::string_view gameMode, TypeDif typeDif, LevelPassStatus passLevelStatus, int dua,
                           std::string_view where) {
    JsonWriter body;
    body.Add("level", lv).Add("mode", gameMode).Add("levelDifficulty", NameOf(typeDif));
    body.Add("duration", NumberText(dua)).Add("passLevelStatus", NameOf(passLevelStatus)).Add("where", where);
    LogEvent(MyEventLog::logLevel, Traced("loglevel:=", body));
}

void LogEventApi::logResource(int lv, std::string_view flowtype, std::string_view itemtype, int itemid,
                              std::string_view currency, int amount, int vaB, int vaA, std::string_view des) {
    JsonWriter body;
    body.Add("level", lv).Add("flowType", flowtype).Add("itemType", itemtype).Add("itemId", itemid);
    body.Add("currency", currency).Add("amount", amount).Add("valueBefore", vaB).Add("valueAfter", vaA);
    body.Add("dictionaryDetail", des);
    LogEvent(MyEventLog::logResource, Traced("logresource:=", body));
}

void LogEventApi::logSessionMode(int lv, std::string_view mode, int64_t startTime, int64_t endTime, int duration) {
    JsonWriter body;
    body.Add("level", lv).Add("mode", mode).Add("startTime", startTime).Add("endTime", endTime);
    body.Add("duration", duration);
    LogEvent(MyEventLog::logSessionMode, Traced("logsession:=", body));
}

void LogEventApi::LogAds(AdsTypeLog typeLog, std::string_view where) {
    JsonWriter body;
    body.Add("level", GameRes::GetLevel(Level_type::Common)).Add("typeAd", NameOf(typeLog)).Add("where", where);
    body.Add("count", adCount.Get());
    LogEvent(MyEventLog::logAd, Traced("logads:=", body));
    adCount = adCount + 1;
}

std::string LogEventApi::getbaseParam(MyEventLog eventLog) {
    return BaseAddress() + "/" + NameOf(eventLog) + "?" +
           Http::FormEncoded({{"gameid", Format("{0}", Services::game_id.Get())},
                              {"deviceid", DeviceId()},
                              {"version", NumberText(buildNumber)},
                              {"platform", "ANDROID"},
                              {"country", Country()},
                              {"createTime", NumberText(GameHelper::CurrentTimeMilisReal() / 1000)}});
}

void LogEventApi::LogEvent(MyEventLog eventLog, std::string jsonData) {
    if (sendingFlag != 1 || BaseAddress().empty()) return;
    saveLog(FitForLine(getbaseParam(eventLog), "%3B"), FitForLine(std::move(jsonData), "\\u003b"));
    // Not counted as a try, or playing offline would use up the oldest record's tries.
    if (!postingThrough) Post(listQueueLog.front(), false);
}

// Posting

void LogEventApi::pushMemLog() {
    if (postingThrough || listQueueLog.empty()) return;
    SdkUtil::logd("pushMemLog");
    const Record oldest = listQueueLog.front();
    const bool isRetry = oldest->wasPosted;
    if (isRetry && oldest->tryCount < std::numeric_limits<int>::max()) ++oldest->tryCount;
    if (isRetry || isFileStale) saveListLog();
    Post(oldest, true);
}

void LogEventApi::Post(const Record& record, bool isCounted) {
    postingThrough = ApiManager::Instance;
    if (!postingThrough) return;
    const bool isRetry = std::exchange(record->wasPosted, true);
    const Ref<LogEventApi> self = this;
    postingThrough->postRequest(record->url, record->jsonData, [=](bool ok, const std::string& reply) {
        if (!self) return;
        self->postingThrough = nullptr;
        const bool isAccepted = ok && IsAccepted(reply);
        SdkUtil::logd(Format("LogEvent {0} {1}", isRetry ? "try" : "new", isAccepted ? "ok" : "err"));
        if (!isAccepted) {
            LogWarning("mysdk: LogEvent err=" + (ok ? "The server did not accept the event" : reply));
            return self->OnFailure(record, isCounted || !isRetry, ok || reply.starts_with("HTTP status 4"));
        }
        self->removeLogwhenLogOkOrOvertime(record);
        self->pushMemLog();
    });
}

// Later events wait behind a failed one, unless that is hopeless: refused again and again, or meant for another server.
void LogEventApi::OnFailure(const Record& record, bool isCounted, bool isRefused) {
    if (isRefused && !isCounted && record->tryCount < enoughTries) {
        ++record->tryCount;
        saveListLog();
    }
    const bool isHopeless = (isRefused && record->tryCount >= enoughTries) || !record->url.starts_with(BaseAddress());
    if (!isHopeless) return;
    const auto next = std::ranges::find_if(listQueueLog, [](const Record& other) { return !other->wasPosted; });
    if (next != listQueueLog.end()) Post(*next, false);
}

// The retry file

void LogEventApi::readLog() {
    const std::string content = Files::Read(RetryFile()).value_or("");
    std::vector<std::string_view> lines = Split(content, '\n');
    isFileStale = !content.empty() && !content.ends_with('\n');
    if (isFileStale && !content.ends_with('}')) lines.pop_back();  // torn by a kill or a full disk
    const int64_t oldBefore = GameHelper::CurrentTimeMilisReal() - oldAgeMilliseconds;
    for (std::string_view line : lines) {
        auto record = ObjectLog::fromData(Trimmed(line));
        if (!record || (record->tryCount >= enoughTries && record->logId < oldBefore)) continue;
        listQueueLog.push_back(std::make_shared<ObjectLog>(std::move(*record)));
    }
}

void LogEventApi::saveLog(std::string url, std::string jsonData) {
    listQueueLog.push_back(std::make_shared<ObjectLog>(
        ObjectLog{GameHelper::CurrentTimeMilisReal(), std::move(url), std::move(jsonData), 0, false}));
    if (listQueueLog.size() > maxWaiting) {
        LogWarning("mysdk: LogEvent too many events wait; the oldest are dropped");
        listQueueLog.erase(listQueueLog.begin(), listQueueLog.end() - maxWaiting * 9 / 10);
        isFileStale = true;
    }
    if (isFileStale || !Files::Append(RetryFile(), listQueueLog.back()->toString() + "\n")) saveListLog();
}

void LogEventApi::saveListLog() {
    std::string content;
    for (const Record& record : listQueueLog) content += record->toString() + "\n";
    isFileStale = !Files::Write(RetryFile(), content);
    if (isFileStale) LogWarning("mysdk: ex=The retry file could not be written");
}

void LogEventApi::removeLogwhenLogOkOrOvertime(const Record& record) {
    std::erase(listQueueLog, record);
    isFileStale = true;
    if (listQueueLog.empty()) saveListLog();  // else the next post rewrites it
}

}  // namespace Myapi
