/*
 * Brings downloadable labels from a content server onto the device and loads files out of them.
 * RefreshAtStart goes through catalog, configuration, damage check and due labels in that order,
 * since the later stages read what the earlier ones left in `catalog` or on the disk. Its labels
 * and those requested through DownloadAssetsWithLabel share DownloadLabel, which waits for the
 * panel to be free and passes on to DownloadWithPanel and DownloadDependencies; the latter does
 * the transfers and commits a LabelUpdate. Stored settings carry progress from one run to the
 * next, while `clearedLabels` lasts for one run.
 */
#include "sdk/foundation/web/content_download_manager.h"

#include <algorithm>

#include "engine/base/encoding.h"
#include "engine/base/files.h"
#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "engine/platform/http.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/foundation/web/background.h"

COMPONENT(ContentDownloadManager, Component)

namespace {
using ContentStore::configLabel;

/// The version under way and those of its labels that have arrived: "3/winter/extra/".
Setting<std::string> arrivedLabels{"cdm_labels_arrived", ""};

std::string CatalogPath() { return Files::Home() + "/content.json"; }
// The slash on both sides keeps a label from matching inside a longer one: in "3/winter2/" the
// label "winter" has not arrived.
bool HasArrived(const std::string& label) { return arrivedLabels.Get().find("/" + label + "/") != std::string::npos; }

double Megabytes(int64_t bytes) { return double(bytes) / (1 << 20); }

// Empty without an address. The parts are escaped one by one, so that the slashes between them
// remain separators.
std::string UrlOf(std::string_view path) {
    std::string url = Services::content_address;
    if (url.empty()) return {};
    if (url.ends_with('/')) url.pop_back();
    for (std::string_view part : Split(path, '/')) url += "/" + UrlEscape(part);
    return url;
}

void LogSize(const std::string& name, int64_t bytes) {
    LogDebug(Format("CDM: Download size for '{0}': {1:F2} MB", name, Megabytes(bytes)));
}

void LogFailedDownload(const std::string& label) { LogWarning("CDM: Failed to download " + label + " dependencies."); }

// Free storage that cannot be determined counts as too little, so a JavaError ends in a refused
// download and does not reach the caller.
bool HasRoomFor(int64_t bytes) {
    try {
        if (ContentDownloadManager::GetAvailableStorageAndroid() >= bytes) return true;
        LogWarning(
            Format("CDM: Not enough storage space available for download. Required: {0:F2} MB", Megabytes(bytes)));
    } catch (const JavaError& error) {
        LogWarning(std::string("CDM: The free storage is unknown: ") + error.what());
    }
    return false;
}

// Both the digest and the byte count have to match the catalog. DownloadDependencies relies on
// this before it keeps a file under its digest, because later checks of an arrived file look at
// its size alone.
bool IsIntact(const ContentFile& file, const HttpTransfer& transfer) {
    const HttpResponse& response = transfer.Response();
    if (response.ok && response.sha256 == file.sha256 && int64_t(transfer.ReceivedBytes()) == file.size) return true;
    const bool isAnother = response.ok || response.status == 304;  // still the one that did not fit before
    LogWarning("CDM: Refused " + file.name + ": " + (isAnother ? "It is not what the catalog lists" : response.error));
    return false;
}

/// False for a whole file that is another one than the catalog's, where the server tells when it will have changed.
bool MayFitLater(const ContentFile& file, const HttpResponse& response) {
    const auto header = [&](const char* name) {
        const auto found = response.headers.find(name);
        return found == response.headers.end() ? "" : found->second;
    };
    // Tells from the header that the body exceeds the listed size, even if the response is not ok:
    // with 812 listed, a content-length of 900 is too long. A missing or unreadable header counts
    // as 0 and proves nothing.
    const bool isTooLong =
        response.status == 200 && ParseNumber<int64_t>(header("content-length")).value_or(0) > file.size;
    // The result is false only if there is a last-modified date, so the caller may then read that
    // header with at().
    return !(response.ok || isTooLong) || header("last-modified").empty();
}

/// Whole megabytes would read "00MB/00MB" all through a small download.
std::string ProgressText(float part, double megabytes) {
    // The total alone picks the format, so it does not change midway: half of 3 MB reads
    // "1.5MB/3.0MB", half of 40 MB reads "20MB/40MB".
    return Format(megabytes < 10 ? "{0:0.0}MB/{1:0.0}MB" : "{0:00}MB/{1:00}MB", part * megabytes, megabytes);
}
}  // namespace

static LabelInfo ReadLabelInfo(const JsonValue& info) {
    for (auto& [key, value] : info.Entries()) {
        const bool isFlag = key == "autoDownload" || key == "forceUpdate";
        if (!isFlag && key != "label") LogWarning(Format("CDM: Config.json: there is no \"{0}\"", key));
        // Bool() returns its argument for a value that is no boolean, so the two calls differ
        // exactly then.
        if (isFlag && value.Bool(true) != value.Bool(false))
            LogWarning(Format("CDM: Config.json: \"{0}\" is neither true nor false", key));
    }
    return {info["label"].Text(), info["autoDownload"].Bool(), info["forceUpdate"].Bool()};
}

std::optional<ContentDownloadPanelSO> ContentDownloadPanelSO::Parse(std::string_view text) {
    const JsonValue root = JsonDecoder::DecodeText(text);
    if (!root.IsObject()) return {};
    const auto version = root["version"].Whole();
    // Both problems are logged before the version decides, so that one run shows them together.
    if (!version) LogWarning("CDM: Config.json: \"version\" is no whole number");
    if (!root["labelInfos"].IsList()) LogWarning("CDM: Config.json: \"labelInfos\" is no list");
    if (!version) return {};
    ContentDownloadPanelSO config{*version, {}};
    for (const JsonValue& info : root["labelInfos"].Items()) config.labelInfos.push_back(ReadLabelInfo(info));
    return config;
}

void ContentDownloadManager::Start() {
    noInternetUI->object->Hide();
    downloadHolder->Hide();
    if (!Services::content_address.Get().empty()) RefreshAtStart();
}

// Free blocks times block size, for the volume that holds the app's files folder: 250000 blocks of
// 4096 bytes are 1024000000 bytes.
int64_t ContentDownloadManager::GetAvailableStorageAndroid() {
    const auto folder = Java::Activity().Call<JavaObject>("getFilesDir").Call<std::string>("getAbsolutePath");
    const JavaObject volume = Java::New("android.os.StatFs", folder);
    return volume.Call<int64_t>("getAvailableBlocksLong") * volume.Call<int64_t>("getBlockSizeLong");
}

Task ContentDownloadManager::RefreshAtStart() {
    // 1. The catalog, and the configuration, which is always fetched anew.
    catalogRefresh = RefreshCatalog();
    // The handle is a member so that DownloadLabel and GetSizeDownload can wait for this same
    // refresh instead of working with an old catalog.
    co_await catalogRefresh;
    bool isAllWell = true;
    // One failure leaves this false for good; the labels below report into it too.
    const Completion note = [&](bool ok) { isAllWell &= ok; };
    // Clearing the label keeps its installed files from being used as sources, so Config.json is
    // downloaded even if its digest is unchanged.
    clearedLabels.insert(configLabel);
    co_await DownloadDependencies(configLabel, [](float) {}, note);
    if (!isAllWell) co_return LogWarning("CDM: Download Config Failed");
    const auto config =
        ContentDownloadPanelSO::Parse(Files::Read(ContentStore::FolderOf(configLabel) + "/Config.json").value_or(""));
    if (!config) co_return LogWarning("CDM: No Config");

    // 2. What was installed and is damaged gives way to the game's own data until it has been fetched again.
    Background check([files = ContentStore::InstalledFiles()] { ContentStore::DeleteDamaged(files); });
    while (!check.IsDone()) co_await NextFrame();
    check.Take();

    // 3. The labels. After a failure the version is not stored, so that the next start tries again those that failed.
    const std::vector<std::string> due = DueLabels(*config);
    // A new version without due labels passes this line, and its number is stored below.
    if (config->version == versionUpdated && due.empty()) co_return LogDebug("CDM: Updated");
    for (const std::string& label : due) {
        const Completion noteLabel = [&](bool ok) {
            note(ok);
            // Noted after each success, so a run that is cut short keeps its progress: "3/"
            // becomes "3/winter/", then "3/winter/extra/".
            if (ok && !HasArrived(label)) arrivedLabels = arrivedLabels.Get() + label + "/";
        };
        co_await DownloadLabel(label, false, {}, noteLabel);
    }
    if (!isAllWell) co_return;
    LogDebug("CDM: Update Completed!");
    isInitialized = true;
    versionUpdated = config->version;
}

/// All for a new version; for the one that is installed, those that have lost a file.
std::vector<std::string> ContentDownloadManager::DueLabels(const ContentDownloadPanelSO& config) {
    const std::string version = NumberText(config.version) + "/";
    // Another version starts an empty list. The slash belongs to the comparison, or "30/winter/"
    // would pass for version 3.
    if (!arrivedLabels.Get().starts_with(version)) arrivedLabels = version;
    std::vector<std::string> due;
    for (const LabelInfo& info : config.labelInfos) {
        const bool isLost = HasArrived(info.label) && !ContentStore::IsComplete(info.label);
        // Skips a label that has neither flag, and one that is not lost while the version is the
        // stored one. While a version is unfinished its arrived labels are due too, but
        // DownloadLabel finds nothing missing in them and downloads nothing.
        if (!(info.forceUpdate || info.autoDownload) || !(config.version != versionUpdated || isLost)) continue;
        // A forced label is cleared until it has arrived once for this version. After that a retry
        // or a lost file fetches just what is missing.
        if (info.forceUpdate && !HasArrived(info.label)) clearedLabels.insert(info.label);
        due.push_back(info.label);
    }
    return due;
}

// The last good catalog is kept, so that installed labels are known to be complete while offline.
Task ContentDownloadManager::RefreshCatalog() {
    // This text serves twice: as the catalog to fall back on, and to recognise an unchanged
    // answer.
    const std::string kept = Files::Read(CatalogPath()).value_or("");
    if (catalog.labels.empty()) catalog = ContentCatalog::Parse(kept).value_or(ContentCatalog());
    const HttpTransfer transfer = Http::Send({.url = UrlOf("catalog.json"), .isPrivate = true}, this);
    while (transfer.IsRunning()) co_await NextFrame();
    const HttpResponse& response = transfer.Response();
    auto fetched = response.ok ? ContentCatalog::Parse(response.body) : std::nullopt;
    if (!fetched) LogWarning("CDM: No catalog: " + (response.ok ? "It is malformed" : response.error));
    // On a failed or malformed answer `catalog` stays as it was, and so does the stored file.
    if (!fetched || response.body == kept) co_return LogDebug("CDM: No updates available.");
    catalog = std::move(*fetched);
    Files::Write(CatalogPath(), response.body);
    LogDebug("CDM: Catalog updated and content ready to be downloaded.");
}

// The update gets its own copy of the file list, so it stays valid if a refresh replaces `catalog`
// during a download. It also reads the disk, so a plan describes the moment at which it was made.
std::optional<LabelUpdate> ContentDownloadManager::PlanUpdate(const std::string& label) const {
    const auto listed = catalog.labels.find(label);
    if (listed == catalog.labels.end()) return {};
    return LabelUpdate(label, listed->second, clearedLabels.contains(label));
}

void ContentDownloadManager::DownloadAssetsWithLabel(const std::string& label, Progress OnDownload,
                                                     Completion complete) {
    // DownloadLabel calls `complete` without testing it, so an empty one is replaced here. An
    // empty OnDownload may pass, as DownloadWithPanel tests it.
    DownloadLabel(label, true, std::move(OnDownload), complete ? std::move(complete) : [](bool) {});
}

Task ContentDownloadManager::DownloadLabel(std::string label, bool showsPopup, Progress onDownload,
                                           Completion complete) {
    // A label that the catalog lacks may have been published since, or the refresh at the start
    // may have failed, so the catalog is fetched again. A refresh under way is shared.
    if (!catalog.labels.contains(label) && !catalogRefresh.IsRunning()) catalogRefresh = RefreshCatalog();
    while (catalogRefresh.IsRunning() || isPanelInUse) co_await NextFrame();

    // Planned after the wait, because the download that held the panel may have changed this very
    // label.
    const auto update = PlanUpdate(label);
    if (update && update->Missing().empty()) {
        // The new version may only lack files, or have arrived before.
        bool isInUse = update->IsNeedless();
        // With nothing missing this transfers no file; it prepares and commits the new version
        // from sources already on the device, without the panel.
        if (!isInUse) co_await DownloadDependencies(label, [](float) {}, [&](bool ok) { isInUse = ok; });
        if (!isInUse) {
            LogFailedDownload(label);
        } else {
            // `update` still describes the state before the commit, so this reloads the texts only
            // if the content changed.
            if (!update->IsNeedless()) MutilLanguage::Instance().initRes();
            LogDebug("CDM: Bundle Downloaded.");
        }
        co_return complete(isInUse);
    }
    // A label without a plan goes on with 0 bytes. Offline it can still bring up the popup, and
    // online DownloadDependencies fails it with the panel showing.
    const int64_t bytes = update ? update->MissingBytes() : 0;
    if (update) LogSize(label, bytes);
    if (!HasRoomFor(bytes)) co_return complete(false);
    if (Http::NetworkReachability(Services::content_address.Get()) == Reachability::None) {
        LogWarning("CDM: No internet connection.");
        // The popup keeps its own copy of `complete`, as this coroutine ends before the player
        // closes it.
        co_return showsPopup ? noInternetUI->Show([complete] { complete(false); }) : complete(false);
    }
    // Nothing suspends between the end of the wait above and this line on the way here, so two
    // labels cannot both take the panel.
    isPanelInUse = true;
    co_await DownloadWithPanel(label, Megabytes(bytes), onDownload, complete);
    isPanelInUse = false;
}

Task ContentDownloadManager::DownloadWithPanel(std::string label, double megabytes, Progress onDownload,
                                               Completion complete) {
    // Capturing by reference is possible because this coroutine awaits the download that uses
    // `show` and `note`.
    const Progress show = [&](float part) {
        downloadText->SetText(ProgressText(part, megabytes));
        fillDownloadImg->SetAmount(part);
        if (onDownload) onDownload(part);
    };
    bool isDownloaded = false;
    const Completion note = [&](bool ok) { isDownloaded = ok; };
    downloadHolder->Show();
    fillDownloadImg->SetAmount(0);
    co_await DownloadDependencies(label, show, note);

    fillDownloadImg->SetAmount(1);
    if (isDownloaded) {
        LogDebug("CDM: Downloaded " + label + " assets.");
        MutilLanguage::Instance().initRes();  // the label may hold texts
    } else {
        LogFailedDownload(label);
    }
    downloadText->SetText(MutilLanguage::getStringWithKey(isDownloaded ? "content_complete" : "content_failed"));
    // Called while the result is still on display. A download that the callback starts waits until
    // the panel is hidden, since isPanelInUse is reset after that.
    complete(isDownloaded);
    co_await Seconds(1);
    downloadHolder->Hide();
}

// Fetches the missing files one after another and commits once they are all kept. Files kept
// before a failure stay in the arrived folder, so the next attempt asks for the rest.
Task ContentDownloadManager::DownloadDependencies(std::string label, Progress onDownload, Completion complete) {
    const auto update = PlanUpdate(label);
    if (!update) co_return complete(false);
    bool ok = update->Prepare();
    // At least 1, so that an update without missing bytes does not divide by zero. With files of
    // 300 and 100 bytes, 50 bytes into the second the part is (300 + 50) / 400 = 0.875.
    const double totalBytes = double(std::max<int64_t>(update->MissingBytes(), 1));
    int64_t doneBytes = 0;
    bool isAnswered = ok;  // the server may lack one file and have the others
    for (const ContentFile& file : update->Missing()) {
        if (!isAnswered) break;
        // With this date the server can answer 304 without a body for a file that was refused
        // before and has not changed.
        const std::string refusedDate = update->RefusedDate(file);
        const HttpTransfer transfer =
            Http::Send({.url = UrlOf(label + "/" + file.name),
                        .headers = refusedDate.empty() ? HttpFields() : HttpFields{{"If-Modified-Since", refusedDate}},
                        .isPrivate = true,
                        .timeoutSeconds = 0,
                        .maxResponseBytes = size_t(file.size),
                        .saveTo = update->DownloadPath()},
                       this);
        while (transfer.IsRunning()) {
            onDownload(float(double(doneBytes + transfer.ReceivedBytes()) / totalBytes));
            co_await NextFrame();
        }
        // The order matters: Keep() gives the download its digest as a name, so it must not run
        // for a file that failed the check.
        const bool isKept = IsIntact(file, transfer) && update->Keep(file);
        if (!isKept && !MayFitLater(file, transfer.Response()))
            update->Refuse(file, transfer.Response().headers.at("last-modified"));
        ok &= isKept;
        // Status 0 means that no answer came, so the remaining files are not tried.
        isAnswered = transfer.Response().status != 0;
        // A file that failed counts as well, so the progress still moves on to the next one.
        doneBytes += file.size;
    }
    ok = ok && update->Commit();
    if (ok) {
        // After a failure the label stays cleared, so another attempt in this run does not fall
        // back on installed files.
        clearedLabels.erase(label);
        onDownload(1);
    }
    complete(ok);
}

Task ContentDownloadManager::GetSizeDownload(std::string keyOrLabel, std::function<void(int64_t)> size) {
    co_await catalogRefresh;
    const auto holder = std::ranges::find_if(catalog.labels, [&](const auto& entry) {
        return std::ranges::count(entry.second, keyOrLabel, &ContentFile::name) > 0;
    });
    // A label of this name goes before a file of this name. If several labels list the file, the
    // first by name is measured.
    auto update = PlanUpdate(keyOrLabel);
    if (!update && holder != catalog.labels.end()) update = PlanUpdate(holder->first);
    if (!update) co_return LogWarning("CDM: Failed to get download size.");
    LogSize(keyOrLabel, update->MissingBytes());
    size(update->MissingBytes());
}

void ContentDownloadManager::LoadAsset(const ContentDownloadInfo& info,
                                       std::function<void(const ContentHandle&)> complete, bool autoRelease) {
    if (info.typeContent != TypeContent::KEY) return;
    // Captures copies, since for cloud content it runs after LoadAsset() has returned.
    const auto load = [=](bool isDownloaded) {
        const auto handle = std::make_shared<std::optional<std::string>>();
        // The key must be a relative path that stays inside its folder; another one is not read
        // and ends as a failed load.
        if (isDownloaded && ContentCatalog::IsSafeName(info.key))
            *handle = Files::Read(Files::Find(info.key).value_or(""));
        if (*handle) {
            LogDebug("CDM: Loaded asset: " + info.key);
        } else if (isDownloaded) {
            LogWarning("CDM: Failed to load asset: " + info.key);
        } else {
            LogFailedDownload(info.label);
        }
        complete(handle);
        // The handle is shared, so this empties the content for a callback that kept the handle,
        // too.
        if (autoRelease) handle->reset();
    };
    if (!info.isCloudContent) return load(true);
    DownloadAssetsWithLabel(info.label, {}, load);
}
