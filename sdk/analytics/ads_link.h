// All that remote configuration and attribution tell the ads coordinator, which subscribes when it wakes.
#pragma once

#include <string_view>

#include "engine/base/event.h"

namespace AdsLink {

/// Remote values were activated: parse the ad configuration from RemoteConfig and apply it.
inline Event<> ParseRemoteConfig;

/// A remote switch of the ads was stored under this settings key, and is to take effect now. The rows of
/// remote_switches.cpp that name `TellAds` list the keys. Click settings and excluded areas are never among them.
inline Event<std::string_view> OnSwitchStored;

/// Conversion data arrived and its media source is not ironSource: `statusLogicIron` becomes 0.
inline Event<> OnOtherSourceThanIron;

/// Conversion data or a deep link arrived: `checkCampain`, with whether source or campaign is new.
inline Event<bool> OnCampaignKnown;

/// The app is closing under the country rule: no further ad may be requested or shown.
inline Event<> OnCountryBarred;

}  // namespace AdsLink
