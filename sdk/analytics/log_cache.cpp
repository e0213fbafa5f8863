#include "sdk/analytics/log_cache.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/platform/http.h"
#include "engine/scene/scene.h"
#include "sdk/analytics/log_record.h"
#include "sdk/foundation/json_decoder.h"
#include "sdk/foundation/service_settings.h"

namespace LogInGame {
namespace {
constexpr size_t linesPerPost = 100;
Setting<int> storedFirst{"logs_cache_first", 0}, storedSize{"logs_cache_size", 0};

// The keys form a ring.
std::string KeyOf(int position) { return "logs_cache_" + NumberText(position % LogCache::capacity); }
}  // namespace

LogCache::LogCache() : Outbox(capacity, linesPerPost) {
    const int first = std::max(0, storedFirst.Get()) % capacity, size = std::clamp(storedSize.Get(), 0, capacity);
    for (int position = first; position < first + size; ++position) {
        const std::string text = settings.GetText(KeyOf(position));
        const bool isBare = text.starts_with('{');  // as earlier versions stored it
        Restore(isBare ? Myapi::ObjectLog{.jsonData = text}.toString() : text, position);
    }
    CarryOver();
}

// A whole queue may be stored as one JSON array. One that does not parse counts as empty.
void LogCache::CarryOver() {
    constexpr const char* key = "logs_cache";
    const std::string text = settings.GetText(key);
    if (text.empty()) return;
    const JsonValue queue = JsonDecoder::DecodeText(text);
    if (!queue.IsList()) LogWarning("mysdk: the cached event log is unreadable, and taken as empty");
    for (auto& entry : queue.Items())
        if (entry["log"].IsObject()) Append(ToDataBucket(EventLogData::Read(entry["log"])));
    settings.Delete(key);
}

void LogCache::Remove(int sequenceId) {
    for (const Record& line : listQueueLog)
        if (JsonDecoder::DecodeText(line->jsonData)["sequenceId"].Int() == sequenceId)
            return removeLogwhenLogOkOrOvertime({line});
}

// Storage

void LogCache::Store(const Myapi::ObjectLog& newest) {
    settings.SetText(KeyOf(newest.position), newest.toString());
    StoreRange();
}

void LogCache::StoreChanges(const Records& gone, const Records& refused) {
    for (const Record& line : gone) settings.Delete(KeyOf(line->position));
    for (const Record& line : refused) settings.SetText(KeyOf(line->position), line->toString());
    StoreRange();
}

void LogCache::StoreRange() {
    const bool isEmpty = listQueueLog.empty();
    storedFirst = isEmpty ? 0 : listQueueLog.front()->position % capacity;
    storedSize = isEmpty ? 0 : listQueueLog.back()->position - listQueueLog.front()->position + 1;
}

// Posting

const Trackable* LogCache::Post(const Records& records) {
    std::string address = Services::ingest_address;
    // The next start would give what was sent under an unsaved id to another event.
    if (!settings.CanSave()) return nullptr;
    if (!isLogOn || address.empty() || Http::NetworkReachability(address) == Reachability::None) return nullptr;
    std::string body;
    for (const Record& line : records) body += (body.empty() ? "" : "\n") + line->jsonData;
    // The lines themselves name the device.
    LogDebug(Format("<color=#34FF00> LogServer:{0} lines </color>", records.size()));
    Send(std::move(address), std::move(body));
    return this;
}

Task LogCache::Send(std::string address, std::string body) {
    // What the server has seen must be on disk, or a kill would hand out its sequence ids again. The flush waits for
    // the end of the frame: whoever logged may be halfway through a reward, which must be stored whole.
    if (!scene.IsPaused()) co_await EndOfFrame();
    settings.Flush();
    if (address.ends_with('/')) address.pop_back();
    const std::string key = settings.GetText("log_api_key", Services::ingest_key.Get());
    HttpRequest request = {.url = address + "/push",
                           .body = std::move(body),
                           .headers = {{"Content-Type", "application/json"}},
                           .secretHeaders = {{"X-API-KEY", std::string(Trimmed(key))}},
                           .maxResponseBytes = 64 << 10};
    Http::Send(std::move(request), this, [this](const HttpResponse& response) {
        Answered(response.ok ? Answer::Yes : AnswerOfFailure(response.status), response.error);
    });
}

}  // namespace LogInGame
