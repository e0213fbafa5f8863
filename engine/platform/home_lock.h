// Keeps a second copy of the game away from a player's folder, where each would overwrite what the other has stored.
#pragma once

#include <string>

class HomeLock {
  public:
    /// Creates the folder. The lock ends with this object or with the process, however that ends.
    explicit HomeLock(const std::string& folder);
    ~HomeLock();
    HomeLock(const HomeLock&) = delete;
    HomeLock& operator=(const HomeLock&) = delete;

    /// False also where the folder cannot be locked at all: nothing can be stored there either.
    bool IsHeldByOther() const { return isHeldByOther; }

  private:
    int descriptor = -1;
    bool isHeldByOther = false;
};
