/*
 * Turns the text of remote values into checked types and copies tables of them into the settings
 * store. A typed read throws Malformed, which names only the key, and LeaveOutIfBad turns that
 * into a log line so that the next value still gets its turn. Mirror takes each row from the
 * remote source through Store to the settings and then to the row's effect. Mend applies the same
 * tests to what is already stored, which is why both rely on IsGood and Limited: a rule changed
 * there holds for new and old values alike.
 */
#include "sdk/analytics/remote_config.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/platform/http.h"
#include "engine/platform/settings_store.h"
#include "sdk/analytics/analytics_services.h"

namespace RemoteConfig {
namespace {

// The message names the key alone: a value may be a secret.
[[noreturn]] void Refuse(std::string_view key, const char* expected) {
    throw Malformed(Format("\"{0}\" is not {1}", key, expected));
}

// Lists. Blank entries are passed over: some lists begin and end with a separator.

std::vector<std::string_view> Entries(std::string_view text, char separator) {
    // ",3,7," splits into four entries, of which "3" and "7" remain. The views point into `text`,
    // which must outlive them.
    auto entries = Split(text, separator);
    std::erase_if(entries, [](auto entry) { return Trimmed(entry).empty(); });
    return entries;
}

/// Whole ones, such as ids and counts, unless it is told otherwise: "84.62" is two levels and a slip.
template <class Number = int>
bool AreNumbers(const std::vector<std::string_view>& entries, const Limit& limit) {
    // One bad entry condemns the whole list. With {1, 1000000, 5} a list needs at least five
    // entries, each from 1 to 1000000.
    return entries.size() >= limit.fewest && std::ranges::all_of(entries, [&](auto entry) {
               const auto number = ParseNumber<Number>(entry);
               return number && *number >= limit.lowest && *number <= limit.highest;
           });
}

template <class Number>
bool ArePairs(std::string_view text, char between, char within, const Limit& limit) {
    const auto pairs = Entries(text, between);
    return !pairs.empty() && std::ranges::all_of(pairs, [&](auto pair) {
        const auto numbers = Split(pair, within);
        // The limit applies to the second number alone; the first only has to be an integer. With
        // {1, 3600}, "1:60" passes and "1:0" does not. As one number is handed over at a time, a
        // limit whose `fewest` is above 1 would refuse every pair.
        return numbers.size() == 2 && ParseNumber<int>(numbers[0]) && AreNumbers<Number>({numbers[1]}, limit);
    });
}

bool AreLevelRules(const JsonValue& rules) {
    const JsonValue& off = rules["configOffLevel"];
    // A `fewest` of 0 lets an empty list of levels pass. The times are not looked at here.
    return rules.IsObject() && (off.IsNull() || off.IsText()) && AreNumbers(Entries(off.Text(), ','), {.fewest = 0});
}

bool ArePrizes(std::string_view text, const Limit& limit) {
    constexpr size_t chances = 7, stages = 4;
    // Split rather than Entries: position matters in these lists, so a blank entry must count and
    // not be passed over. The first two groups need seven numbers each, which may be fractions,
    // and the last two four whole ones each.
    const auto groups = Split(text, '|');
    if (groups.size() != 4) return false;
    const auto numbers = [&](size_t group) { return Split(groups[group], ','); };
    for (size_t group : {0, 1})
        if (numbers(group).size() != chances || !AreNumbers<double>(numbers(group), limit)) return false;
    for (size_t group : {2, 3})
        if (numbers(group).size() != stages || !AreNumbers(numbers(group), limit)) return false;
    return true;
}

bool IsGood(const Row& row, std::string_view text) {
    switch (row.kind) {
        case Kind::Text:  // with a line break inside, a key could not be sent
            // Without the cast, the bytes of a non-ASCII UTF-8 character would be negative where
            // char is signed, and would pass for control characters.
            return std::ranges::none_of(text, [](char byte) { return uint8_t(byte) < ' ' || byte == '\x7F'; });
        case Kind::Object:
            return JsonDecoder::DecodeText(text).IsObject();
        case Kind::LevelRules:
            return AreLevelRules(JsonDecoder::DecodeText(text));
        case Kind::Address:
            return Http::IsPrivate(text);
        case Kind::Numbers:
            return AreNumbers(Entries(text, ','), row.limit);
        case Kind::Times:
            return ArePairs<double>(text, ',', ':', row.limit);
        case Kind::Levels:
            return ArePairs<int>(text, ';', ',', row.limit);
        case Kind::Prizes:
            return ArePrizes(text, row.limit);
        // Store handles the number kinds and flags before it gets here. Mend does send flags this
        // way, and this answer keeps them from being deleted.
        default:
            return true;
    }
}

const char* StoredKey(const Row& row) { return row.storedKey ? row.storedKey : row.remoteKey; }

double Limited(const Row& row, double number) {
    // std::clamp needs `lowest` to be no higher than `highest`, so every row's limit must keep
    // that order. With {0, 255}, 700 becomes 255.
    const double allowed = std::clamp(number, row.limit.lowest, row.limit.highest);
    if (allowed != number)
        LogWarning(Format("mysdk: fir \"{0}\" is {1}, and taken for {2}", row.remoteKey, number, allowed));
    return allowed;
}

void Store(const Row& row, const std::string& text) {
    const char* key = StoredKey(row);
    // The number kinds read the remote value again by its key and throw before anything is
    // written, so a malformed one leaves the stored number as it was. `text` serves the flags and
    // the text kinds.
    switch (row.kind) {
        case Kind::Int:
            return settings.SetInt(key, int(Limited(row, double(Integer(row.remoteKey)))));
        case Kind::IntAsFloat:
            return settings.SetFloat(key, float(Limited(row, double(Integer(row.remoteKey)))));
        case Kind::Percent:
            // The limit applies after the division: with {0, 1}, a remote 50 is stored as 0.5,
            // while 150 becomes 1.5 and is cut to 1.
            return settings.SetFloat(key, float(Limited(row, Number(row.remoteKey) / 100)));
        case Kind::Flag:
            // A text that is no integer gives an empty optional, which never equals 1, so it is
            // stored as 0.
            return settings.SetInt(key, ParseNumber<int>(text) == 1);
        default:
            if (!IsGood(row, text)) Refuse(row.remoteKey, "of its kind");
            return settings.SetText(key, text);
    }
}
}  // namespace

void LeaveOutIfBad(const std::function<void()>& read) {
    try {
        // Malformed is itself a std::exception, so its handler has to come first, or a bad value
        // would be logged as an error.
        read();
    } catch (const Malformed& problem) {
        LogWarning(Format("mysdk: fir ex={0}", problem.what()));
    } catch (const std::exception& problem) {  // such as a plugin that fails when it is told its value
        LogError(Format("mysdk: fir ex={0}", problem.what()));
    }
}

// A line break that was pasted behind a value is none of it.
std::string Text(const std::string& key) { return std::string(Trimmed(analyticsServices.remoteConfig->GetValue(key))); }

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
    // Null means absent, which callers test with IsNull; it is not a failure.
    if (text.empty()) return {};
    JsonValue value = JsonDecoder::DecodeText(text);
    if (!value.IsObject()) Refuse(key, "a JSON object");
    return value;
}

const JsonValue& MemberIn(const JsonValue& object, std::string_view member) {
    // The first member of that name answers, even if it is null. The result refers into `object`,
    // so it must not outlive it.
    for (auto& [name, value] : object.Entries())
        if (name == member) return value;
    Refuse(member, "there");
}

int64_t VersionIn(const JsonValue& object, std::string_view member) {
    if (const auto number = object[member].Whole()) return *number;
    Refuse(member, "an integer");
}

int IntegerIn(const JsonValue& object, std::string_view member) {
    // Called only for its exception: it refuses what is not an integer before Int reads it.
    VersionIn(object, member);
    return object[member].Int();
}

int IntegerIn(const JsonValue& object, std::string_view member, int fallback) {
    // A member that is there but null counts as present, so it takes the strict read and not the
    // fallback.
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
    for (const Row& row : rows)
        LeaveOutIfBad([&] {
            const std::string text = Text(row.remoteKey);
            // Returns from the lambda alone, so only this row is skipped. The condition is asked
            // afresh on each pass, just before the row would be stored.
            if (text.empty() || (row.condition && !row.condition())) return;
            Store(row, text);
            // Must follow Store, because effects read the value back from the settings. If an
            // effect throws, the value stays stored.
            if (row.effect) row.effect(StoredKey(row));
        });
}

void Mend(std::span<const Row> rows) {
    for (const Row& row : rows) {
        const char* key = StoredKey(row);
        // A key that was never stored stays absent; otherwise a limit could turn a missing number
        // into a stored one.
        if (!settings.Has(key)) continue;
        if (row.kind == Kind::Int) {
            const int stored = settings.GetInt(key), limited = int(Limited(row, stored));
            if (stored != limited) settings.SetInt(key, limited);
        } else if (row.kind == Kind::IntAsFloat || row.kind == Kind::Percent) {
            // A Percent was divided when it was stored, so its limit is applied here without
            // dividing again.
            const float stored = settings.GetFloat(key), limited = float(Limited(row, stored));
            if (stored != limited) settings.SetFloat(key, limited);
        } else if (!IsGood(row, settings.GetText(key))) {
            settings.Delete(key);
        }
    }
}

}  // namespace RemoteConfig
