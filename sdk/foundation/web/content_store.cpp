#include "sdk/foundation/web/content_store.h"

#include <algorithm>
#include <filesystem>

#include "engine/base/files.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/platform/settings_store.h"

namespace fs = std::filesystem;

namespace {
constexpr int leftOut = 4;
Setting<int> failedStarts{"cdm_failed_starts", 0};  // in a row with the same content, this one included
Setting<std::string> contentAtStart{"cdm_content_at_start", ""};

std::string Root() { return Files::Home() + "/content"; }
std::string ManifestPath(const std::string& label) { return Root() + "/" + label + "/manifest.json"; }
std::string SlotPath(const std::string& label, int slot) { return Root() + "/" + label + (slot ? "/1" : "/0"); }

struct Manifest {
    int slot;
    ContentFiles files;
};

std::optional<Manifest> ReadManifest(const std::string& label) {
    const JsonValue manifest = JsonDecoder::DecodeText(Files::Read(ManifestPath(label)).value_or(""));
    auto files = ContentCatalog::ParseFiles(manifest["files"]);
    if (!files) return {};
    return Manifest{manifest["slot"].Int() == 1, std::move(*files)};
}

bool HasSize(const std::string& path, int64_t size) {
    std::error_code failure;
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

static std::vector<std::string> InstalledFolders() {
    std::vector<std::string> folders;
    std::error_code failure;
    for (fs::directory_iterator entry(Root(), failure), end; !failure && entry != end; entry.increment(failure)) {
        const std::string label = entry->path().filename(),
                          folder = label == ContentStore::configLabel ? "" : ContentStore::FolderOf(label);
        if (!folder.empty()) folders.push_back(folder);
    }
    std::ranges::sort(folders);
    return folders;
}

void ContentStore::Mount() { Files::SetOverlayFolders(InstalledFolders()); }

void ContentStore::MountForStart() {
    std::string installed;  // an update changes a label's folder
    for (auto& folder : InstalledFolders()) installed += folder + ";";
    if (installed.empty() || contentAtStart.Get() != installed) failedStarts = 0;
    contentAtStart = installed;
    failedStarts = std::min(failedStarts + 1, leftOut);
    settings.Flush();
    if (failedStarts < leftOut) return Mount();
    LogWarning("CDM: The game does not start with the downloaded content: it is left out.");
}

void ContentStore::OnStarted() {
    if (failedStarts < leftOut) failedStarts = 0;
}

LabelUpdate::LabelUpdate(std::string labelName, ContentFiles files, bool isCleared)
    : label(std::move(labelName)), wanted(std::move(files)) {
    const auto installed = ReadManifest(label);
    std::map<std::string, ContentFile> reusable;
    if (installed) newSlot = 1 - installed->slot;
    if (installed && !isCleared)
        for (const ContentFile& file : installed->files) reusable[file.name] = file;
    for (const ContentFile& file : wanted) {
        const bool isThere =
            reusable[file.name] == file && HasSize(SlotFolder(1 - newSlot) + "/" + file.name, file.size);
        (isThere ? unchanged : missing).push_back(file);
    }
    isNeedless = installed && missing.empty() && installed->files.size() == wanted.size();
}

std::string LabelUpdate::SlotFolder(int slot) const { return SlotPath(label, slot); }

int64_t LabelUpdate::MissingBytes() const {
    int64_t bytes = 0;
    for (const ContentFile& file : missing) bytes += file.size;
    return bytes;
}

bool LabelUpdate::Prepare() const {
    Discard();
    std::error_code failure;
    for (const ContentFile& file : wanted) {
        fs::create_directories(fs::path(StagedPath(file)).parent_path(), failure);
        if (failure) return false;
    }
    for (const ContentFile& file : unchanged) {
        const std::string installed = SlotFolder(1 - newSlot) + "/" + file.name;
        fs::create_hard_link(installed, StagedPath(file), failure);
        if (failure && !fs::copy_file(installed, StagedPath(file), failure)) return false;
    }
    return true;
}

bool LabelUpdate::Commit() const {
    std::vector<JsonWriter> files;
    for (const ContentFile& file : wanted)
        files.emplace_back().Add("name", file.name).Add("size", file.size).Add("sha256", file.sha256);
    if (!Files::Write(ManifestPath(label), JsonWriter().Add("slot", newSlot).Add("files", files).Text())) return false;
    if (label != ContentStore::configLabel) ContentStore::Mount();
    RemoveFolder(SlotFolder(1 - newSlot));
    return true;
}

void LabelUpdate::Discard() const { RemoveFolder(SlotFolder(newSlot)); }
