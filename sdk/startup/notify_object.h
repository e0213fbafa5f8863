// The local notifications that the game ships with: data/LocalNotify/Android/dataNotify.json.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

struct NotiData {
    int id = 0, hour = 0, minus = 0;  // minus: the minute
    std::string repeat, titleNoti, msgNoti;
};

struct NotifyObject {
    int64_t ver = 0;
    std::vector<NotiData> data;

    /// A text that is no such object gives version 0 and no entries.
    static NotifyObject FromJson(std::string_view text);
    /// The schedule as the plugin takes it: a JSON list, or an empty text.
    std::string data2String() const;
    /// The first entry of each time, by "09:30".
    std::map<std::string, NotiData> getGroupNoti() const;
};

/// Hands the schedule to the device plugin, once for each version of the data.
void ScheduleLocalNotifications();
