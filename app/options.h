// The command line.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/startup.h"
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
    std::string recordFile;  // to be written
    std::string repeatFile;  // a record whose touches are played again
    Vector2 size = {540, 960};
    std::optional<unsigned> seed;
    std::optional<Startup::Ads> ads;
    bool isHeadless = false;
    bool showsSplash = false;
    bool isCheck = false;
    std::optional<double> hintSeconds;  // for trying where a level's hints lead
    bool isVerbose = false;
    bool keepsEvents = false;

    /// Ends the program after --help, and for anything that cannot be meant.
    static Options Parse(int count, char** words);
};

/// For bad input: prints one line and exits with code 2.
[[noreturn]] void RefuseToStart(const std::string& reason);
