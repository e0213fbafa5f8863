// The command line.
#pragma once

#include <string>
#include <vector>

#include "engine/base/geometry.h"

struct Options {
    std::vector<std::string> dataFolders;
    std::string home;
    std::string services;  // a file in place of data/services.yaml
    std::string level;     // to begin with, such as "LevelStory/Level14"
    std::string language;  // "de"; else the player's own
    std::string script;    // of a play
    std::string playFile;
    std::string filmFolder;
    Vector2 size = {540, 960};
    unsigned seed = 0;
    bool isHeadless = false;
    bool showsSplash = false;
    bool isCheck = false;
    bool isVerbose = false;
    bool keepsEvents = false;

    /// Explains itself and ends the program when it is asked to or cannot understand.
    static Options Parse(int count, char** words);
};
