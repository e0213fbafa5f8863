/*
 * Turns event records into lines of JSON and back. Two tables of members, one for each record
 * type, drive both directions: Write walks a table and leaves out what is unset or has the omitted
 * value, while ReadRecord walks the same table to fill a record that starts with its defaults. A
 * field that is not in its table is thus neither written nor read. The parameters of an event are
 * nested by calling the same templates again.
 */
#include "sdk/analytics/log_record.h"

#include <algorithm>
#include <variant>

#include "engine/base/json_writer.h"
#include "sdk/foundation/json_decoder.h"

namespace LogInGame {
namespace {

// Ties a JSON name to a field. The variant lists the field types a table can hold; a further type
// needs a branch in both Write and ReadRecord, which choose by type.
template <class Record>
struct Member {
    const char* name;
    std::variant<int Record::*, int64_t Record::*, LogText Record::*, std::optional<LogParameters> Record::*> field;
    int omitted = 0;  // a number with this value is left out of the line
};

// In the order of the line.
#define MEMBER(name, ...) {#name, &Record::name, __VA_ARGS__}
// The argument only selects the table by its type. Numbers are mostly omitted at their default in
// the struct, which is what ReadRecord leaves where a member is absent. play_index differs: it
// defaults to 0 and is omitted at -1, so a 0 is written.
const auto& MembersOf(const LogParameters&) {
    using Record = LogParameters;
    static const Member<Record> members[] = {
        MEMBER(level),
        MEMBER(duration_play, -1),
        MEMBER(duration_total, -1),
        MEMBER(require_time, -1),
        MEMBER(time_remaining, -1),
        MEMBER(play_index, -1),
        MEMBER(bonus_time, -1),
        MEMBER(play_type),
        MEMBER(mode),
        MEMBER(result),
        MEMBER(reason_lose),
        MEMBER(process),
        MEMBER(resource_type),
        MEMBER(resource_name),
        MEMBER(resource_amount),
        MEMBER(position),
        MEMBER(reason),
        MEMBER(name),
        MEMBER(ad_format),
        MEMBER(ad_platform),
        MEMBER(ad_network),
        MEMBER(is_show),
        MEMBER(value),
    };
    return members;
}

const auto& MembersOf(const EventLogData&) {
    using Record = EventLogData;
    // 0 is a real mode and a real streak, so those are omitted at -1 instead.
    static const Member<Record> members[] = {
        MEMBER(sequenceId),
        MEMBER(eventName),
        MEMBER(eventData),
        MEMBER(user_id),
        MEMBER(player_name),
        MEMBER(player_id),
        MEMBER(app_name),
        MEMBER(app_version),
        MEMBER(language),
        MEMBER(country),
        MEMBER(device_info),
        MEMBER(event_date),
        MEMBER(session_number),
        MEMBER(session_id),
        MEMBER(install_day),
        MEMBER(retention_day),
        MEMBER(active_day),
        MEMBER(local_hour),
        MEMBER(local_weekday),
        MEMBER(platform),
        MEMBER(ab_test_name),
        MEMBER(level_event),
        MEMBER(ab_test_value),
        MEMBER(current_level, -1),
        MEMBER(current_mode, -1),
        MEMBER(win_streak, -1),
        MEMBER(lose_streak, -1),
        MEMBER(balance_singleHint),
        MEMBER(balance_star),
        MEMBER(total_level_unlocked, -1),
        MEMBER(total_level_story_unlocked, -1),
        MEMBER(_ts),
    };
    return members;
}
#undef MEMBER

template <class Record>
JsonWriter Write(const Record& record) {
    JsonWriter json;
    for (auto& member : MembersOf(record)) {
        const auto write = [&]<class Value>(Value Record::* field) {
            const Value& value = record.*field;
            if constexpr (std::is_integral_v<Value>) {
                if (value != member.omitted) json.Add(member.name, value);
            } else if constexpr (std::is_same_v<Value, LogText>) {
                if (value) json.Add(member.name, *value);
            } else {
                if (value) json.Add(member.name, Write(*value));
            }
        };
        std::visit(write, member.field);
    }
    return json;
}

template <class Record>
Record ReadRecord(const JsonValue& object) {
    Record record;
    for (auto& member : MembersOf(record)) {
        const JsonValue& given = object[member.name];
        const auto read = [&]<class Value>(Value Record::* field) {
            Value& value = record.*field;
            if constexpr (std::is_same_v<Value, int>) {
                value = given.Int(value);
            } else if constexpr (std::is_same_v<Value, int64_t>) {
                // Limits the number before the cast, because converting a double outside the range
                // of int64_t is undefined. Negative values become 0.
                value = int64_t(std::clamp(given.Number(), 0.0, 1e18));
            } else if constexpr (std::is_same_v<Value, LogText>) {
                if (given.IsText()) value = given.Text();
            } else {
                if (given.IsObject()) value = ReadRecord<LogParameters>(given);
            }
        };
        std::visit(read, member.field);
    }
    return record;
}

}  // namespace

const char* NameOf(ELogEventName name) {
    // Indexed by the enum's value. The empty entries stand at 4, 10 and 11, which the enum skips;
    // without the first of them player_action, which is 5, would get the name resource_sink.
    constexpr const char* names[] = {
        "level_start",   "level_play",    "level_end",  "level_second_chance", "", "player_action",
        "resource_sink", "resource_earn", "first_open", "session_start",       "", "",
        "level_step",    "ad_impression", "ad_show"};
    return names[int(name)];
}

const char* DataTypeResource::ToKey() const {
    // Indexed by the value of RES_type, so the order has to match it, and a type past the fifth
    // name has no entry here.
    constexpr const char* names[] = {"GOLD", "CRYSTAL", "HEART", "Hint", "Answer"};
    return names[int(type)];
}

void LogParameters::SetDataResourcesLog(const std::string& why, const std::string& where,
                                        const std::vector<DataResource>& items) {
    if (items.empty()) return;
    std::string types, amounts;
    const auto append = [&](std::string& list, const std::string& entry) {
        // One item of 3 hints gives "Hint" and "3". With 2 hints and 50 gold the lists are
        // "[Hint],[GOLD]" and "[2],[50]", so types and amounts match by place.
        list += items.size() == 1 ? entry : (list.empty() ? "[" : ",[") + entry + "]";
    };
    for (auto& item : items) {
        append(types, item.dataTypeResource.ToKey());
        append(amounts, NumberText(item.amount));
    }
    reason = why;
    position = where;
    resource_type = resource_name = types;
    resource_amount = amounts;
}

EventLogData EventLogData::Read(const JsonValue& object) { return ReadRecord<EventLogData>(object); }

std::string ToDataBucket(const EventLogData& record) { return Write(record).Text(); }

}  // namespace LogInGame
