// Stand-ins for the analytics, remote-configuration, messaging and attribution services. They send nothing anywhere:
// what they are given is recorded, and what they answer comes from the service settings.
#pragma once

#include <string>

#include "engine/base/event.h"
#include "sdk/analytics/analytics_services.h"

namespace StandIns {

/// Part of Install.
void InstallAnalytics();

struct RecordedEvent {
    std::string service;  // "analytics", "user_property", "engine_analytics", "messaging" or "attribution"
    std::string name;
    ServiceParams params;
};
/// Raised for everything that a service is given. Tests listen here.
inline Event<const RecordedEvent&> OnRecorded;
/// Appends it to this file as well, a line of JSON each, until the next Install.
void KeepEventsIn(const std::string& path);

/// As if the maker's server had pushed it.
void DeliverPushMessage(PushMessage message);

}  // namespace StandIns
