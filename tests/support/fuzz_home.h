// A player's folder for a fuzzer, removed at its exit.
#pragma once

#include <unistd.h>

#include <filesystem>

#include "engine/base/files.h"

struct FuzzHome {
    FuzzHome() { Files::SetHome(path); }
    ~FuzzHome() { std::filesystem::remove_all(path); }

    const std::string path = std::filesystem::temp_directory_path() / ("fuzz-home-" + std::to_string(getpid()));
};
