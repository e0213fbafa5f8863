// Downloaded labels in the player's folder. A label has two slots, content/<label>/0 and /1, and a manifest that names
// the one in use. An update fills the other slot and then replaces the manifest, so that a failure or a kill at any
// moment leaves one complete version. What has arrived for it is kept beside them by its digest, until then.
#pragma once

#include <map>
#include <string>

#include "sdk/foundation/web/content_catalog.h"

namespace ContentStore {
/// The label of the configuration. It alone does not lie over the game's data.
inline const std::string configLabel = "Config";

/// Lays the installed labels over the data folders; of two with the same file, the first by name wins.
void Mount();
/// The same for a start of the game. Labels with which three starts in a row have failed are left out until one of them
/// changes: the game starts with its own data, and a correction can arrive.
void MountForStart();
/// The game shows its first screen.
void OnStarted();
/// The game was closed in order. Before it had started that is no failure, unless errors were logged.
void OnClosed();
/// The folder of the version in use; empty when the label is not installed.
std::string FolderOf(const std::string& label);
/// The label is installed, and none of its files is missing.
bool IsComplete(const std::string& label);

/// What every label has installed, by its path.
std::map<std::string, ContentFile> InstalledFiles();
/// Deletes those whose content has changed since. It reads them all, and may run on any thread.
void DeleteDamaged(const std::map<std::string, ContentFile>& files);
}  // namespace ContentStore

/// The change of one label from what is installed to what a catalog lists.
class LabelUpdate {
  public:
    /// `isCleared`: no installed file is used again.
    LabelUpdate(std::string label, ContentFiles wanted, bool isCleared);

    /// What has to be downloaded. Files with the same content count once.
    const ContentFiles& Missing() const { return missing; }
    int64_t MissingBytes() const;
    /// The wanted version is the installed one.
    bool IsNeedless() const { return isNeedless; }

    /// Makes room for downloads; what arrived for other versions goes.
    bool Prepare() const;
    /// Where the next missing file is downloaded to.
    std::string DownloadPath() const { return ArrivedFolder() + "/download"; }
    /// Keeps that download for this update or a later one.
    bool Keep(const ContentFile& file) const;
    /// The server's date of a file that did not fit: until that changes, another download would be in vain.
    std::string RefusedDate(const ContentFile& file) const;
    void Refuse(const ContentFile& file, const std::string& date) const;
    /// Once every missing file is kept: puts the new version in use and deletes the old one.
    bool Commit() const;

  private:
    std::string ArrivedFolder() const;
    std::string ArrivedPath(const ContentFile& file) const { return ArrivedFolder() + "/" + file.sha256; }
    bool FillSlot() const;

    std::string label;
    ContentFiles wanted, missing;
    std::map<std::string, std::string> sources;  // paths by digest
    int newSlot = 0;
    bool isNeedless = false;
};
