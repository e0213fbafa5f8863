// What one of the analytics stand-ins was given.
#pragma once

#include <algorithm>

#include "sdk/stand_ins/analytics_stand_ins.h"

class RecordedEvents : public Trackable {
  public:
    /// "engine_analytics" gets every event at once; "analytics" only when FIRhelper has started it.
    explicit RecordedEvents(std::string service) {
        StandIns::OnRecorded.Add(this, [this, service](const StandIns::RecordedEvent& event) {
            if (event.service == service) events.push_back(event);
        });
    }

    int Count(const std::string& name) const {
        return int(std::ranges::count(events, name, &StandIns::RecordedEvent::name));
    }
    /// The names since the last call.
    std::vector<std::string> TakeNames() {
        std::vector<std::string> names;
        for (auto& event : std::exchange(events, {})) names.push_back(event.name);
        return names;
    }

    std::vector<StandIns::RecordedEvent> events;
};
