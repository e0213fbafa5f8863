#include "sdk/analytics/log_cache.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"
#include "sdk/analytics/log_record.h"
#include "sdk/foundation/json_decoder.h"

namespace LogInGame::LogCache {
namespace {

// Positions count up, and wrap long before they could overflow. Their keys form a ring.
constexpr int positions = capacity * 500000;
Setting<int> storedFirst{"logs_cache_first", 0}, storedSize{"logs_cache_size", 0};

int First() { return std::clamp(storedFirst.Get(), 0, positions - 1); }
std::string KeyOf(int position) { return "logs_cache_" + NumberText(position % capacity); }

void DropOldest(int count) {
    for (int i = 0; i < count; ++i) settings.Delete(KeyOf(First() + i));
    storedFirst = (First() + count) % positions;
    storedSize = Size() - count;
}

/// False for a removed line, and for a damaged one that would break the lines around it.
bool IsLine(const std::string& text) {
    return text.starts_with('{') && text.ends_with('}') && text.find('\n') == text.npos;
}

}  // namespace

int Size() { return std::clamp(storedSize.Get(), 0, capacity); }

void CarryOver() {
    constexpr const char* key = "logs_cache";
    const std::string text = settings.GetText(key);
    if (text.empty()) return;
    const JsonValue queue = JsonDecoder::DecodeText(text);
    if (!queue.IsList()) LogWarning("mysdk: the cached event log is unreadable, and taken as empty");
    for (auto& entry : queue.Items())
        if (entry["log"].IsObject()) Append(ToDataBucket(EventLogData::Read(entry["log"])));
    settings.Delete(key);
}

void Append(const std::string& line) {
    if (Size() == capacity) DropOldest(1);
    settings.SetText(KeyOf(First() + Size()), line);
    storedSize = Size() + 1;
}

Batch Oldest() {
    Batch batch;
    const int first = First(), size = Size();
    int visited = 0;
    for (int taken = 0; visited < size && taken < batchSize; ++visited) {
        const std::string line = settings.GetText(KeyOf(first + visited));
        if (!IsLine(line)) continue;
        if (taken++ > 0) batch.body += '\n';
        batch.body += line;
    }
    batch.end = (first + visited) % positions;
    return batch;
}

void Confirm(int end) {
    // A full queue may have dropped some or all of the batch meanwhile.
    const int count = (end - First() + positions) % positions;
    if (count <= Size()) DropOldest(count);
}

void Remove(int sequenceId) {
    for (int i = 0; i < Size(); ++i) {
        const std::string key = KeyOf(First() + i);
        if (JsonDecoder::DecodeText(settings.GetText(key))["sequenceId"].Int() == sequenceId)
            return settings.Delete(key);
    }
}

}  // namespace LogInGame::LogCache
