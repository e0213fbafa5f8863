// The notice that a newer version of the game is out. Remote configuration stores it, and it is shown when it is due.
#pragma once

#include <string>

#include "engine/base/event.h"

namespace UpdateNotice {

/// Show it: version, status (2: it cannot be closed), package, link, title and description.
inline Event<int, int, const std::string&, const std::string&, const std::string&, const std::string&> OnDue;
/// None is in force, or no longer.
inline Event<> OnWithdrawn;

/// Shows the stored notice if it is due, and takes back one that is not. One that cannot be closed is due only once
/// this run's remote configuration has confirmed it.
void checkUpdate();
/// Reads the remote value; throws RemoteConfig::Malformed before anything has changed.
void parserUpdateGame();

}  // namespace UpdateNotice
