#include "engine/platform/home_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>

// The folder itself is locked, which needs neither room on the disk nor the right to write.
HomeLock::HomeLock(const std::string& folder) {
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    isHeldByOther = descriptor >= 0 && flock(descriptor, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}

HomeLock::~HomeLock() {
    if (descriptor >= 0) close(descriptor);
}
