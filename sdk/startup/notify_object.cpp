/*
 * Turns the shipped notification schedule into the JSON list that the device plugin takes.
 * ScheduleLocalNotifications sets up the plugin, reads the file and compares its version with the
 * stored one before it hands anything over.
 */
#include "sdk/startup/notify_object.h"

#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/platform/settings_store.h"
#include "sdk/foundation/device/game_helper_android.h"
#include "sdk/foundation/json_decoder.h"
#include "sdk/foundation/service_settings.h"

NotifyObject NotifyObject::FromJson(std::string_view text) {
    const JsonValue json = JsonDecoder::DecodeText(text);
    const auto version = json["ver"].Whole();
    if (!version) LogWarning("dataNotify.json: \"ver\" is no whole number");
    // Version 0 is never above the stored version, which starts at 0, so an unreadable file
    // schedules nothing.
    NotifyObject read{version.value_or(0), {}};
    for (auto& entry : json["data"].Items())
        read.data.push_back({entry["id"].Int(), entry["hour"].Int(), entry["minus"].Int(), entry["repeat"].Text(),
                             entry["titleNoti"].Text(), entry["msgNoti"].Text()});
    return read;
}

std::string NotifyObject::data2String() const {
    std::string list;
    for (auto& entry : data) {
        JsonWriter json;
        json.Add("id", entry.id).Add("hour", entry.hour).Add("minus", entry.minus).Add("repeat", entry.repeat);
        json.Add("titleNoti", entry.titleNoti).Add("msgNoti", entry.msgNoti);
        // The first entry brings the opening bracket and later ones a comma; the closing bracket
        // is added only if there was an entry.
        list += (list.empty() ? "[" : ",") + json.Text();
    }
    return list.empty() ? list : list + "]";
}

std::map<std::string, NotiData> NotifyObject::getGroupNoti() const {
    std::map<std::string, NotiData> groups;
    // emplace leaves an existing key alone, so the first entry wins. Hour 9 and minute 5 give
    // "09:05"; the padding makes the map's text order the order of time.
    for (auto& entry : data) groups.emplace(Format("{0:D2}:{1:D2}", entry.hour, entry.minus), entry);
    return groups;
}

void ScheduleLocalNotifications() {
    static Setting<int64_t> scheduledVersion{"mem_ver_data_noti", 0};
    GameHelperAndroid::setupEnviromentNotify(Services::main_activity, "app_icon");
    const auto path = Files::Find("LocalNotify/Android/dataNotify.json");
    if (!path) return;
    const auto schedule = NotifyObject::FromJson(Files::Read(*path).value_or(""));
    if (schedule.ver <= scheduledVersion) return;
    // An empty schedule skips the plugin, but its version is still stored below.
    if (!schedule.data.empty()) GameHelperAndroid::setupLocalNotifyNotify(schedule.data2String());
    scheduledVersion = schedule.ver;  // only now: a failed hand-over is tried again at the next start
}
