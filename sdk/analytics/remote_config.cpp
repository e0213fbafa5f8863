#include "sdk/analytics/remote_config.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"
#include "sdk/analytics/analytics_services.h"

namespace RemoteConfig {
namespace {

// The message names the key alone: a value may be a secret.
[[noreturn]] void Refuse(std::string_view key, const char* expected) {
    throw Malformed(Format("\"{0}\" is not {1}", key, expected));
}

void Store(const Row& row, const char* storedKey, const std::string& text) {
    const auto limited = [&](auto number) { return std::clamp(double(number), row.limit.lowest, row.limit.highest); };
    switch (row.kind) {
        case Kind::Text:
            return settings.SetText(storedKey, text);
        case Kind::Int:
            return settings.SetInt(storedKey, int(limited(Integer(row.remoteKey))));
        case Kind::IntAsFloat:
            return settings.SetFloat(storedKey, float(limited(Integer(row.remoteKey))));
        case Kind::Percent:
            return settings.SetFloat(storedKey, float(limited(Number(row.remoteKey) / 100)));
        case Kind::Flag:
            return settings.SetInt(storedKey, ParseNumber<int>(text) == 1);
    }
}
}  // namespace

std::string Text(const std::string& key) { return analyticsServices.remoteConfig->GetValue(key); }

int64_t Integer(const std::string& key) {
    if (auto number = ParseNumber<int64_t>(Text(key))) return *number;
    Refuse(key, "an integer");
}

double Number(const std::string& key) {
    if (auto number = ParseNumber<double>(Text(key))) return *number;
    Refuse(key, "a number");
}

JsonValue Object(const std::string& key) {
    const std::string text = Text(key);
    if (text.empty()) return {};
    JsonValue value = JsonDecoder::DecodeText(text);
    if (!value.IsObject()) Refuse(key, "a JSON object");
    return value;
}

const JsonValue& MemberIn(const JsonValue& object, std::string_view member) {
    for (auto& [name, value] : object.Entries())
        if (name == member) return value;
    Refuse(member, "there");
}

int IntegerIn(const JsonValue& object, std::string_view member) {
    const JsonValue& value = object[member];
    if (value.IsNumber()) return value.Int();
    if (auto number = ParseNumber<int>(value.Text())) return *number;
    Refuse(member, "an integer");
}

int IntegerIn(const JsonValue& object, std::string_view member, int fallback) {
    return Has(object, member) ? IntegerIn(object, member) : fallback;
}

bool Has(const JsonValue& object, std::string_view member) {
    return std::ranges::any_of(object.Entries(), [&](auto& entry) { return entry.first == member; });
}

const JsonValue::Members& Members(const JsonValue& value, std::string_view name) {
    if (!value.IsObject()) Refuse(name, "a JSON object");
    return value.Entries();
}

std::string TextIn(const JsonValue& object, std::string_view member) {
    if (!object[member].IsText()) Refuse(member, "a text");
    return object[member].Text();
}

const JsonValue::List& ListIn(const JsonValue& object, std::string_view member) {
    if (!object[member].IsList()) Refuse(member, "a list");
    return object[member].Items();
}

void Mirror(std::span<const Row> rows) {
    for (const Row& row : rows) {
        const std::string text = Text(row.remoteKey);
        if (text.empty() || (row.condition && !row.condition())) continue;
        const char* storedKey = row.storedKey ? row.storedKey : row.remoteKey;
        Store(row, storedKey, text);
        if (row.effect) row.effect(storedKey);
    }
}

}  // namespace RemoteConfig
