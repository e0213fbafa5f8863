// The game's data (read only) and the player's own folder.
#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Files {

/// Folders that hold the game's data: the authored one and what the build made from it. The first that has a file wins.
void SetDataFolders(std::vector<std::string> folders);
/// Folders of downloaded content, which lie over the data folders.
void SetOverlayFolders(std::vector<std::string> folders);
/// Incremented when the data or overlay folders change; caches use it to invalidate.
int DataVersion();
/// Where a data file lies on disk, such as "levels/LevelStory/Level14/level.yaml". With a depth of 1, the one that this
/// file hides, and so on.
std::optional<std::string> Find(std::string_view dataPath, int depth = 0);
/// The data paths of all files below a data folder, sorted, each once.
std::vector<std::string> List(std::string_view dataFolder);
/// The names of the files directly in a data folder.
std::set<std::string, std::less<>> NamesIn(std::string_view dataFolder);
/// The data paths of the folders directly in a data folder, sorted, each once.
std::vector<std::string> Subfolders(std::string_view dataFolder);

/// The whole file, by its path on disk; nullopt when it cannot be read.
std::optional<std::string> Read(const std::string& path);
/// Atomic: written to a temporary file and renamed.
bool Write(const std::string& path, std::string_view content);
/// Lets only the file's owner read and write it, from now on and after each Write. One that is missing is begun.
void KeepPrivate(const std::string& path);
/// Adds to the end of a file. Once it returns true, a kill of the process loses nothing.
bool Append(const std::string& path, std::string_view content);

/// Settings, caches and logs of this player live below it.
void SetHome(std::string folder);
const std::string& Home();

/// A cache of what was built from data files; cleared when the data folders change.
template <class T>
class Kept {
  public:
    T& operator*() {
        if (std::exchange(version, DataVersion()) != DataVersion()) kept = T();
        return kept;
    }
    T* operator->() { return &**this; }

  private:
    T kept;
    int version = 0;
};

}  // namespace Files
