// The records of the game's own event log, and their JSON form.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "sdk/foundation/game_res.h"

class JsonValue;

namespace LogInGame {

enum class ELogEventName {
    level_start,
    level_play,
    level_end,
    level_second_chance,
    player_action = 5,
    resource_sink,
    resource_earn,
    first_open,
    session_start,
    level_step = 12,
    ad_impression,
    ad_show,
};
const char* NameOf(ELogEventName name);

struct DataTypeResource {
    RES_type type;
    /// Such as "GOLD" or "Hint".
    const char* ToKey() const;
};

struct DataResource {
    DataTypeResource dataTypeResource;
    int amount;
};

/// nullopt is left out of a line; an empty text is written.
using LogText = std::optional<std::string>;

struct LogParameters {
    int level = 0;
    int duration_play = -1, duration_total = -1;  // seconds without and with pauses
    int require_time = -1, time_remaining = -1;
    int play_index = 0;  // starts since the last win
    int bonus_time = -1;
    LogText play_type = {}, mode = {}, result = {}, reason_lose = {}, process = {};
    LogText resource_type = {}, resource_name = {}, resource_amount = {};
    LogText position = {}, reason = {}, name = {};
    LogText ad_format = {}, ad_platform = {}, ad_network = {};
    int is_show = 0, value = 0;

    /// Sets nothing without items. Several items give lists such as "[Hint],[GOLD]".
    void SetDataResourcesLog(const std::string& reason, const std::string& position,
                             const std::vector<DataResource>& items);
};

/// One event, with player, session, device and progress as they were when it happened.
struct EventLogData {
    int sequenceId = 0;
    LogText eventName;
    std::optional<LogParameters> eventData;
    LogText user_id, player_name, player_id, app_name, app_version, language, country, device_info;
    int event_date = 0;  // yyyyMMdd, UTC
    int session_number = 0;
    LogText session_id;
    int install_day = 0;
    LogText retention_day, active_day;
    int local_hour = 0;
    LogText local_weekday, platform, ab_test_name, level_event;
    int ab_test_value = 0;
    int current_level = -1, current_mode = -1, win_streak = -1, lose_streak = -1;
    int balance_singleHint = 0, balance_star = 0;
    int total_level_unlocked = -1, total_level_story_unlocked = -1;
    int64_t _ts = 0;  // ms since 1970

    /// Unknown members are ignored; missing ones keep their defaults.
    static EventLogData Read(const JsonValue& object);
};

/// The record as the server gets it: one line of JSON, without the members that have their default value.
std::string ToDataBucket(const EventLogData& record);

}  // namespace LogInGame
