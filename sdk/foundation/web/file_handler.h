// Whole files by their path.
#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "engine/base/files.h"
#include "engine/base/log.h"

namespace FileHandler {

// Reading and writing add a log line to what Files does, while the check and the deletion go to
// std::filesystem with an error code that is dropped.
inline bool writeBytes(const std::string& path, std::string_view bytes) {
    LogDebug("mysdk: writeBytes path=" + path);
    return Files::Write(path, bytes);
}

inline std::optional<std::string> readBytes(const std::string& path) {
    LogDebug("mysdk: readBytes path=" + path);
    return Files::Read(path);
}

inline bool isExist(const std::string& path) {
    std::error_code ignored;
    // A folder, or a path that cannot be examined, counts as not there.
    return std::filesystem::is_regular_file(path, ignored);
}

inline void Delete(const std::string& path) {
    std::error_code ignored;
    std::filesystem::remove(path, ignored);
}

}  // namespace FileHandler
