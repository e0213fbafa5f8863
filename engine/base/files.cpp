/*
 * Resolves data paths against an ordered list of folders, and reads and writes files by their path
 * on disk. Overlays stand at the front of the one list that all lookups walk, so their files hide
 * those of the same data path further back. Each change of the list raises a version number, by
 * which caches notice that they are stale. File system errors come back as empty or false results,
 * not as exceptions.
 */
#include "engine/base/files.h"

#include <atomic>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

namespace fs = std::filesystem;

namespace Files {
namespace {
std::vector<std::string> dataFolders;  // the overlays first
// The first this many entries of dataFolders are overlays; both must change together.
size_t overlayCount = 0;
std::atomic<int> dataVersion = 0;
std::string home = ".";
}  // namespace

void SetDataFolders(std::vector<std::string> folders) {
    dataFolders = std::move(folders);
    // The new list replaces the overlays too, so they have to be set again after this call.
    overlayCount = 0;
    ++dataVersion;
}

void SetOverlayFolders(std::vector<std::string> folders) {
    // Going from no overlays to none leaves the version alone, so caches are not dropped for
    // nothing.
    if (folders.empty() && overlayCount == 0) return;
    dataFolders.erase(dataFolders.begin(), dataFolders.begin() + overlayCount);
    dataFolders.insert(dataFolders.begin(), folders.begin(), folders.end());
    overlayCount = folders.size();
    ++dataVersion;
}

int DataVersion() { return dataVersion; }

std::optional<std::string> Find(std::string_view dataPath, int depth) {
    for (auto& folder : dataFolders) {
        std::string path = folder + "/" + std::string(dataPath);
        std::error_code none;
        // The depth is counted down only at folders that have the file. With depth 1 and the file
        // in the first and third folders, the first lowers it to 0 and the third is returned.
        if (fs::is_regular_file(path, none) && depth-- == 0) return path;
    }
    return {};
}

std::vector<std::string> List(std::string_view dataFolder) {
    // The set sorts the paths and merges a file that lies in several folders into one entry.
    std::set<std::string> found;
    for (auto& folder : dataFolders) {
        std::error_code none;
        fs::recursive_directory_iterator files(folder + "/" + std::string(dataFolder), none), end;
        // A folder without this subfolder sets the error code at once and is passed over; an error
        // during the walk ends it for that folder.
        for (; !none && files != end; files.increment(none))
            if (files->is_regular_file(none)) found.insert(files->path().lexically_relative(folder).generic_string());
    }
    return {found.begin(), found.end()};
}

std::set<std::string, std::less<>> NamesIn(std::string_view dataFolder) {
    std::set<std::string, std::less<>> names;
    for (auto& folder : dataFolders) {
        std::error_code none;
        fs::directory_iterator entries(folder + "/" + std::string(dataFolder), none), end;
        for (; !none && entries != end; entries.increment(none))
            if (entries->is_regular_file(none)) names.insert(entries->path().filename().string());
    }
    return names;
}

std::vector<std::string> Subfolders(std::string_view dataFolder) {
    std::set<std::string> found;
    for (auto& folder : dataFolders) {
        std::error_code none;
        fs::directory_iterator entries(folder + "/" + std::string(dataFolder), none), end;
        for (; !none && entries != end; entries.increment(none))
            if (entries->is_directory(none))
                found.insert(std::string(dataFolder) + "/" + entries->path().filename().string());
    }
    return {found.begin(), found.end()};
}

std::optional<std::string> Read(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    // An empty file needs its own case, since streaming zero characters below would count as a
    // failure. End of file means empty; a file that did not open fails without reaching its end.
    if (file.peek() == EOF) return file.eof() ? std::optional("") : std::nullopt;
    std::ostringstream content;
    if (!(content << file.rdbuf())) return {};  // it breaks off
    return std::move(content).str();
}

bool Write(const std::string& path, std::string_view content) {
    std::error_code failed;
    // An error here goes unchecked: if the folder is missing, the stream below fails and the
    // result is false.
    fs::create_directories(fs::path(path).parent_path(), failed);
    std::string beside = path + ".new";
    {
        std::ofstream file(beside, std::ios::binary | std::ios::trunc);
        // The old file's permissions are taken over before any content is written, because the
        // rename puts a new file in its place. This is how the effect of KeepPrivate outlasts a
        // Write.
        if (const auto old = fs::status(path, failed); fs::exists(old))
            fs::permissions(beside, old.permissions(), failed);
        file.write(content.data(), std::streamsize(content.size()));
        file.flush();
        if (!file) return false;
    }
    // The stream is closed by now, and the old file stays intact up to this step. The call resets
    // the error code, so the result tells of the rename alone.
    fs::rename(beside, path, failed);
    return !failed;
}

void KeepPrivate(const std::string& path) {
    // Opening for appending creates a missing file and leaves the content of an existing one.
    std::ofstream(path, std::ios::app);
    std::error_code failed;
    fs::permissions(path, fs::perms::owner_read | fs::perms::owner_write, failed);
}

bool Append(const std::string& path, std::string_view content) {
    std::ofstream file(path, std::ios::binary | std::ios::app);
    return bool(file.write(content.data(), std::streamsize(content.size())).flush());
}

void SetHome(std::string folder) {
    home = std::move(folder);
    std::error_code ignored;
    fs::create_directories(home, ignored);
}
const std::string& Home() { return home; }

}  // namespace Files
