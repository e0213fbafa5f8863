// Reads all authored data as the game would, and tells every mistake with its file and line.
#pragma once

/// False when anything was wrong.
bool CheckData();
