// What an ad plugin reports, in one form for all networks.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "sdk/ads/base/ad_types.h"

struct AdEvent {
    enum Type { Loaded, LoadFail, FailedToShow, Showed, Impression, Click, Reward, Dismissed, Paid };

    AdKind kind = AdKind::Full;
    Type type = Loaded;
    std::string placement;             // the name of the record that was loaded
    std::string adsId;                 // empty from a plugin that does not echo it
    std::optional<std::string> adnet;  // the network that filled the ad, as the plugin names it
    std::string err;

    // Paid. A plugin gives one of the two amounts.
    int64_t valueMicros = 0;
    std::string currencyCode;
    double value = 0;  // US dollars
};
