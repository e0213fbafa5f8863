#pragma once

/// The number of this release, which update notices and the maker's event-log server compare. The records of the event
/// logs hold the text `app_version` of the service settings instead.
inline constexpr int buildNumber = 5;
