/*
 * Turns each analytics call into one JSON object and appends it to a file as a line of its own.
 * Event starts an object with the time and the name, the public methods add their fields, and
 * Write puts it out at once. Changes of resources also arrive without a call, through the
 * subscription made in the constructor, and share WriteResource with the methods that report them
 * directly.
 */
#include "sdk/analytics/event_file.h"

#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "engine/platform/device.h"

EventFile::EventFile(const std::string& path) : file(path, std::ios::app) {
    // The sign of a change tells earning from spending, and the amount is written without it: -3
    // becomes a resource_sink of 3. The place is unknown here and stays empty.
    GameRes::OnLoggedChange.Add(this, [this](const GameRes::Change& change) {
        WriteResource(change.value > 0, change.reason, "", change.type, std::abs(change.value));
    });
}

JsonWriter EventFile::Event(std::string_view name) {
    return JsonWriter().Add("time", device.UnixMilliseconds()).Add("event", name);
}

// Flushed line by line: the last ones before a crash are those that matter.
void EventFile::Write(const JsonWriter& event) { file << event.Text() << std::endl; }

void EventFile::logEvent(const std::string& name) { Write(Event(name)); }

void EventFile::logLevelAchieve(int level, std::string_view rules) {
    Write(Event("af_level_achieved").Add("af_level", level));
    // The extra line carries af_level as well, so it can be read without the one before it.
    if (isMatchRules(level, rules)) Write(Event(Format("Level_success_{0:0000}", level)).Add("af_level", level));
}

void EventFile::OnPlayFirstTime() { Write(Event("level_start")); }
void EventFile::OnStartGame(int time, int, const std::string&) { Write(Event("level_play").Add("require_time", time)); }
void EventFile::OnEndGame(bool isWin, bool, const std::string& result, const std::string& levelStep,
                          const std::string& reason_lose) {
    auto event = Event("level_end").Add("result", result);
    // A won level records how far it went, a lost one the reason; the other argument is dropped.
    Write(isWin ? event.Add("process", levelStep) : event.Add("reason_lose", reason_lose));
}
void EventFile::OnReplay(int timeRemaining, const std::string& step) {
    // Replaying and leaving are written as level_end too, so only the result field tells them from
    // a finished level.
    Write(Event("level_end").Add("result", "retry").Add("time_remaining", timeRemaining).Add("process", step));
}
void EventFile::OnBackToMenu(const std::string& step) {
    Write(Event("level_end").Add("result", "exit").Add("process", step));
}
void EventFile::OnContinue() { Write(Event("level_second_chance")); }

// Writes two lines, the resource change and an event named after it: earning with reason "gift" at
// "shop" gives earn_gift_shop.
void EventFile::LogUseHints(const std::string& reason, const std::string& where, bool isEarn, int, int value) {
    WriteResource(isEarn, reason, where, RES_type::Hint, value);
    logEvent((isEarn ? "earn_" : "sink_") + reason + "_" + where);
}
void EventFile::LogResourceEarn(const std::string& reason, const std::string& where, int, int resType, int amount) {
    // The number is cast unchecked, so callers must pass a value of RES_type.
    WriteResource(true, reason, where, RES_type(resType), amount);
}
void EventFile::WriteResource(bool isEarn, const std::string& reason, const std::string& where, RES_type type,
                              int amount) {
    Write(Event(isEarn ? "resource_earn" : "resource_sink")
              .Add("reason", reason)
              .Add("position", where)
              .Add("resource_type", GameRes::NameOf(type))
              .Add("resource_amount", amount));
}

void EventFile::LogAds(const std::string& adType, const std::string& where, int status, int) {
    Write(Event("ad_show").Add("position", where).Add("ad_format", adType).Add("is_show", status));
}
void EventFile::LogPlayerAction(const std::string& action, int) { Write(Event("player_action").Add("name", action)); }

// The first entry whose range holds the level decides.
bool EventFile::isMatchRules(int level, std::string_view rules) {
    // An entry may lack the upper end: "7:3" accepts 7 as its first level, then 9, 12, 15 and so
    // on, since the step counts from zero and not from the first level. Entries without exactly
    // one colon are passed over.
    for (auto entry : Split(rules, ',')) {
        auto parts = Split(entry, ':');
        if (parts.size() != 2) continue;
        auto range = Split(parts[0], '-');
        int first = range.empty() ? -1 : ParseNumber<int>(range[0]).value_or(-1);
        int last = range.size() < 2 ? -1 : ParseNumber<int>(range[1]).value_or(-1);
        if (first <= 0 || level < first || (last > 0 && level > last)) continue;
        int step = ParseNumber<int>(parts[1]).value_or(0);
        // This settles the answer for the level. The test for 0 comes before the remainder, so an
        // unreadable step cannot divide by zero.
        return level == first || level == last || (step != 0 && level % step == 0);
    }
    return false;
}
