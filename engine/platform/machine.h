// What kind of machine this is.
#pragma once

#include <string>

/// Texts are empty, and numbers 0, where the system does not tell.
struct Machine {
    std::string platform, model, name, processorType;
    std::string id;  // unlike any other machine's; not to be told to anybody
    int processorCount = 0, processorMegahertz = 0;

    /// Read on first use.
    static const Machine& This();
};

/// The pattern with a random hex digit for each x. Not from the game's generator: players with one seed still differ.
std::string UniqueId(std::string pattern);
