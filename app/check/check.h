// The data check: reads authored data as the game would, and logs every mistake with its file and line.
#pragma once

#include <string_view>

/// Checks all data, or only the level of this name (see LevelFolders::Find). Call it after Startup::Prepare, with the
/// stepped clock and an empty scene. Returns false when anything was wrong.
bool CheckData(std::string_view level = {});
