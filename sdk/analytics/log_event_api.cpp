#include "sdk/analytics/log_event_api.h"

#include <algorithm>

#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/description.h"
#include "sdk/foundation/build_number.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/foundation/web/api_manager.h"

namespace Myapi {
namespace {
Setting<int> sendingFlag{"mem_flag_log", 1};
Setting<int> adCount{"gameResCountAds", 1};
std::unique_ptr<LogEventApi> instance;

std::string RetryFile() { return Files::Home() + "/log.dat"; }

std::string BaseAddress() {
    std::string address = settings.GetText("mem_url_log", Services::event_log_address.Get());
    if (address.ends_with('/')) address.pop_back();
    return address;
}

/// The server may have moved since the event was recorded, or its address may have been wrong.
std::string AtCurrentAddress(const std::string& url) {
    const size_t path = url.rfind('/', url.rfind('?'));
    return path == url.npos ? url : BaseAddress() + url.substr(path);
}

/// Any other page says less: a reply must have the member "status" with the value 1.
bool IsYes(std::string reply) {
    constexpr std::string_view yes = "\"status\":1", blanks = " \t\r\n", digits = "0123456789";
    std::erase_if(reply, [&](char letter) { return blanks.find(letter) != blanks.npos; });
    for (size_t at = reply.find(yes); at != reply.npos; at = reply.find(yes, at + 1))
        if (digits.find(reply[at + yes.size()]) == digits.npos) return true;
    return false;
}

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

std::string Traced(const char* prefix, const JsonWriter& body) {
    std::string text = body.Text();
    LogDebug(prefix + text);
    return text;
}
}  // namespace

LogEventApi::LogEventApi() : Outbox(maxWaiting, 1) { readLog(); }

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
    adCount += 1;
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
    saveLog(getbaseParam(eventLog), std::move(jsonData));
    SendWaiting();
}

void LogEventApi::pushMemLog() {
    if (WaitingCount() > 0) LogDebug("pushMemLog");
    SendWaiting();
}

const Trackable* LogEventApi::Post(const Records& records) {
    const ObjectLog& event = *records.front();
    ApiManager* api = ApiManager::Instance.Get();
    const std::string url = AtCurrentAddress(event.url);
    if (!api || Http::NetworkReachability(url) == Reachability::None) return nullptr;
    api->postRequest(url, event.jsonData, [self = Ref<LogEventApi>(this)](bool ok, const std::string& reply) {
        if (!self) return;
        if (!ok) return self->Answered(AnswerOfFailure(ApiManager::Instance->replyStatus), reply);
        self->Answered(IsYes(reply) ? Answer::Yes : Answer::No, "the server did not accept them");
    });
    return api;
}

// The retry file

void LogEventApi::readLog() {
    const std::string content = Files::Read(RetryFile()).value_or("");
    std::vector<std::string_view> lines = Split(content, '\n');
    isFileStale = !content.empty() && !content.ends_with('\n');
    if (isFileStale && !content.ends_with('}')) lines.pop_back();  // torn by a kill or a full disk
    for (std::string_view line : lines) Restore(Trimmed(line), int(WaitingCount()));
}

void LogEventApi::Store(const ObjectLog& newest) {
    Files::KeepPrivate(RetryFile());  // the addresses hold the advertising id
    if (isFileStale || !Files::Append(RetryFile(), newest.toString() + "\n")) saveListLog();
}

/// Writing a long file anew for each event would slow the game down.
void LogEventApi::StoreChanges(const Records& gone, const Records& refused) {
    goneSinceSave += gone.size();
    if (!refused.empty() || goneSinceSave * 50 >= WaitingCount()) saveListLog();
}

void LogEventApi::StoreAccepted() {
    if (goneSinceSave > 0) saveListLog();
}

void LogEventApi::saveListLog() {
    goneSinceSave = 0;
    std::string content;
    for (const Record& record : listQueueLog) content += record->toString() + "\n";
    isFileStale = !Files::Write(RetryFile(), content);
    if (isFileStale) LogWarning("mysdk: ex=The retry file could not be written");
}

}  // namespace Myapi
