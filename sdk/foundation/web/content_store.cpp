/*
 * Stores downloaded labels in two slots each and decides which of their folders lie over the
 * game's data. The manifest is the single record of what is installed: folders, completeness
 * checks and updates start from ReadManifest. A LabelUpdate compares it with the wanted list when
 * constructed; then Prepare, Keep for each missing file, and Commit have to follow in that order.
 * Separately, MountForStart counts starts in stored settings, and OnStarted or OnClosed clears the
 * count.
 */
#include "sdk/foundation/web/content_store.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "engine/base/encoding.h"
#include "engine/base/files.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/platform/settings_store.h"

namespace fs = std::filesystem;

namespace {
// The count at which content is left out: starts 1, 2 and 3 mount it, and the fourth in a row does
// not.
constexpr int leftOut = 4;
Setting<int> failedStarts{"cdm_failed_starts", 0};  // in a row with the same content, this one included
Setting<std::string> contentAtStart{"cdm_content_at_start", ""};
int earlierErrors = 0;  // logged before this start

std::string Root() { return Files::Home() + "/content"; }
std::string ManifestPath(const std::string& label) { return Root() + "/" + label + "/manifest.json"; }
std::string SlotPath(const std::string& label, int slot) { return Root() + "/" + label + (slot ? "/1" : "/0"); }

struct Manifest {
    int slot;
    ContentFiles files;
};

// A missing or malformed manifest means that the label is not installed. A slot other than 1 reads
// as 0.
std::optional<Manifest> ReadManifest(const std::string& label) {
    const JsonValue manifest = JsonDecoder::DecodeText(Files::Read(ManifestPath(label)).value_or(""));
    auto files = ContentCatalog::ParseFiles(manifest["files"]);
    if (!files) return {};
    return Manifest{manifest["slot"].Int() == 1, std::move(*files)};
}

bool HasSize(const std::string& path, int64_t size) {
    std::error_code failure;
    // On failure file_size() returns the largest uintmax_t, which equals no size from 0 up, so a
    // missing file does not match.
    return fs::file_size(path, failure) == uintmax_t(size);
}

void RemoveFolder(const std::string& path) {
    std::error_code ignored;
    fs::remove_all(path, ignored);
}
}  // namespace

std::string ContentStore::FolderOf(const std::string& label) {
    const auto manifest = ReadManifest(label);
    return manifest ? SlotPath(label, manifest->slot) : "";
}

// Compares sizes without reading contents, which keeps it quick; DeleteDamaged() compares digests.
bool ContentStore::IsComplete(const std::string& label) {
    const auto manifest = ReadManifest(label);
    return manifest && std::ranges::all_of(manifest->files, [&](auto& file) {
               return HasSize(SlotPath(label, manifest->slot) + "/" + file.name, file.size);
           });
}

/// Without the configuration.
static std::vector<std::string> Labels() {
    std::vector<std::string> labels;
    std::error_code failure;
    // An error ends the loop, so a content folder that does not exist yet gives an empty list.
    for (fs::directory_iterator entry(Root(), failure), end; !failure && entry != end; entry.increment(failure))
        if (entry->path().filename() != ContentStore::configLabel) labels.push_back(entry->path().filename());
    // Directory order is unspecified. Sorting settles which label wins in Mount() and keeps the
    // text that MountForStart() compares the same from start to start.
    std::ranges::sort(labels);
    return labels;
}

static std::vector<std::string> InstalledFolders() {
    std::vector<std::string> folders;
    for (auto& label : Labels())
        if (const std::string folder = ContentStore::FolderOf(label); !folder.empty()) folders.push_back(folder);
    return folders;
}

std::map<std::string, ContentFile> ContentStore::InstalledFiles() {
    std::map<std::string, ContentFile> files;
    for (auto& label : Labels())
        if (const auto manifest = ReadManifest(label))
            for (auto& file : manifest->files) files[SlotPath(label, manifest->slot) + "/" + file.name] = file;
    return files;
}

/// Of what can be read of it.
static std::string DigestOf(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::string piece(1 << 16, 0);
    Sha256 digest;
    // A file that cannot be opened yields no bytes, so the result is the digest of empty input.
    while (const auto size = file.rdbuf()->sgetn(piece.data(), std::streamsize(piece.size())))
        digest.Add(std::string_view(piece).substr(0, size_t(size)));
    return digest.Finish();
}

void ContentStore::DeleteDamaged(const std::map<std::string, ContentFile>& files) {
    for (auto& [path, file] : files) {
        // The size is compared first, which spares reading a file that is missing or has another
        // length.
        if (HasSize(path, file.size) && DigestOf(path) == file.sha256) continue;
        LogWarning("CDM: Missing or damaged on this device: " + file.name);
        std::error_code ignored;
        fs::remove(path, ignored);
    }
}

void ContentStore::Mount() { Files::SetOverlayFolders(InstalledFolders()); }

void ContentStore::MountForStart() {
    earlierErrors = LoggedErrors();
    std::string installed;  // an update changes a label's folder
    for (auto& folder : InstalledFolders()) installed += folder + ";";
    // Changed content gets a new series of starts. The slot is part of the path, so an update from
    // winter/0 to winter/1 counts as a change.
    if (installed.empty() || contentAtStart.Get() != installed) failedStarts = 0;
    contentAtStart = installed;
    // Counted as failed in advance; OnStarted() takes it back. The cap holds the count at 4 over
    // further starts.
    failedStarts = std::min(failedStarts + 1, leftOut);
    // Written out before mounting, so that a crash caused by the content still counts.
    settings.Flush();
    if (failedStarts < leftOut) return Mount();
    LogWarning("CDM: The game does not start with the downloaded content: it is left out.");
}

void ContentStore::OnStarted() {
    // At the limit the count stays, because a start without the content says nothing about the
    // content.
    if (failedStarts < leftOut) failedStarts = 0;
}

void ContentStore::OnClosed() {
    if (LoggedErrors() == earlierErrors) OnStarted();
}

LabelUpdate::LabelUpdate(std::string labelName, ContentFiles files, bool isCleared)
    : label(std::move(labelName)), wanted(std::move(files)) {
    const auto inUse = ReadManifest(label);
    // The update goes into the slot that is not in use; a label that is not installed begins with
    // slot 0.
    if (inUse) newSlot = 1 - inUse->slot;
    const ContentFiles installed = inUse && !isCleared ? inUse->files : ContentFiles();
    std::map<std::string, ContentFile> byName;
    for (const ContentFile& file : installed) {
        const std::string path = SlotPath(label, 1 - newSlot) + "/" + file.name;
        if (!HasSize(path, file.size)) continue;
        byName[file.name] = file;
        // Found by digest, so a file that was merely renamed or moved is not downloaded again.
        sources[file.sha256] = path;
    }
    for (const ContentFile& file : wanted) {
        // An installed source has priority; otherwise the place for the arrived file is entered.
        // Two files of 812 bytes with one digest share an entry, so 812 bytes are missing and not
        // 1624. A file kept by an earlier attempt is not missing either.
        const auto [source, isNew] = sources.try_emplace(file.sha256, ArrivedPath(file));
        if (isNew && !HasSize(source->second, file.size)) missing.push_back(file);
    }
    // An installed file with the wrong size is absent from `byName`, so its empty entry differs
    // and the update is needed.
    isNeedless = inUse && !isCleared && installed.size() == wanted.size() &&
                 std::ranges::all_of(wanted, [&](auto& file) { return byName[file.name] == file; });
}

std::string LabelUpdate::ArrivedFolder() const { return Root() + "/" + label + "/arrived"; }

int64_t LabelUpdate::MissingBytes() const {
    int64_t bytes = 0;
    for (const ContentFile& file : missing) bytes += file.size;
    return bytes;
}

bool LabelUpdate::Prepare() const {
    std::error_code failure, ignored;
    fs::create_directories(ArrivedFolder(), failure);
    // The stem of "<digest>.refused" is the digest, so such a note lasts as long as its file is
    // wanted. An unfinished "download" goes.
    for (const auto& entry : fs::directory_iterator(ArrivedFolder(), ignored))
        if (!sources.contains(entry.path().stem())) fs::remove(entry.path(), ignored);
    return !failure;
}

bool LabelUpdate::Keep(const ContentFile& file) const {
    std::error_code failure;
    // The rename frees the download path for the next file. The caller must have checked the
    // digest, which becomes the name.
    fs::rename(DownloadPath(), ArrivedPath(file), failure);
    return !failure;
}

std::string LabelUpdate::RefusedDate(const ContentFile& file) const {
    // Stored by digest, so a catalog that lists new content for the same name starts without a
    // date.
    return Files::Read(ArrivedPath(file) + ".refused").value_or("");
}
void LabelUpdate::Refuse(const ContentFile& file, const std::string& date) const {
    Files::Write(ArrivedPath(file) + ".refused", date);
}

bool LabelUpdate::FillSlot() const {
    const std::string slot = SlotPath(label, newSlot);
    // Clears what an interrupted update may have left in this slot.
    RemoveFolder(slot);
    for (const ContentFile& file : wanted) {
        const std::string path = slot + "/" + file.name, &source = sources.at(file.sha256);
        std::error_code failure;
        fs::create_directories(fs::path(path).parent_path(), failure);
        // A hard link takes no second copy of the data and outlives the removal of the old slot.
        // Where linking fails, the file is copied.
        fs::create_hard_link(source, path, failure);
        if (failure && !fs::copy_file(source, path, failure)) return false;
    }
    return true;
}

bool LabelUpdate::Commit() const {
    std::vector<JsonWriter> files;
    for (const ContentFile& file : wanted)
        files.emplace_back().Add("name", file.name).Add("size", file.size).Add("sha256", file.sha256);
    const std::string manifest = JsonWriter().Add("slot", newSlot).Add("files", files).Text();
    // The manifest is written last: until then the old slot remains the one in use, and a failure
    // here leaves the arrived files for another attempt.
    if (!FillSlot() || !Files::Write(ManifestPath(label), manifest)) return false;
    // Mounted before the old slot is removed, so that the overlay no longer names a folder about
    // to vanish.
    if (label != ContentStore::configLabel) ContentStore::Mount();
    RemoveFolder(SlotPath(label, 1 - newSlot));
    RemoveFolder(ArrivedFolder());
    return true;
}
