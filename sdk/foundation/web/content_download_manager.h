// Keeps downloadable content current: at the start it fetches the catalog at `content_address`, then the label
// "Config", whose Config.json says which other labels to download. Without an address it does nothing by itself.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>

#include "engine/platform/settings_store.h"
#include "engine/widgets/label.h"
#include "sdk/foundation/singleton.h"
#include "sdk/foundation/web/cdm_ui_no_internet.h"
#include "sdk/foundation/web/content_store.h"

struct LabelInfo {
    std::string label;
    bool autoDownload = false;  // what is missing is downloaded at the start
    bool forceUpdate = false;   // all of it is downloaded anew
};

/// Config.json. Its labels are brought up to date once for each version.
struct ContentDownloadPanelSO {
    int64_t version = 0;
    std::vector<LabelInfo> labelInfos;

    /// Logs whatever it does not understand. nullopt without a version.
    static std::optional<ContentDownloadPanelSO> Parse(std::string_view text);
};

enum class TypeContent { KEY, NAME };

struct ContentDownloadInfo {
    std::string key;  // a data path
    std::string label = {};
    TypeContent typeContent = TypeContent::KEY;
    bool isCloudContent = false;  // the label is downloaded first
};

/// A loaded file. Its content is nullopt after a failure, and once it is released.
using ContentHandle = std::shared_ptr<std::optional<std::string>>;

class ContentDownloadManager : public Singleton<ContentDownloadManager> {
  public:
    Ref<Object> downloadHolder;
    Ref<Image> fillDownloadImg;
    Ref<Label> downloadText;
    Ref<CDMUINoInternet> noInternetUI;

    /// The last version whose labels all arrived.
    inline static Setting<int64_t> versionUpdated{"cdm_ver_downloaded", -1};
    /// This start has completed a new version.
    bool isInitialized = false;

    using Progress = std::function<void(float part)>;
    using Completion = std::function<void(bool ok)>;

    /// With the panel; labels take turns. Offline, `complete` is called when the player has closed the popup.
    void DownloadAssetsWithLabel(const std::string& label, Progress OnDownload, Completion complete);
    /// Requests by NAME are ignored. With `autoRelease` the content lasts only as long as the callback.
    void LoadAsset(const ContentDownloadInfo& info, std::function<void(const ContentHandle&)> complete,
                   bool autoRelease);
    /// The bytes that a label, or the label that has this file, still needs. An unknown one does not call back.
    Task GetSizeDownload(std::string keyOrLabel, std::function<void(int64_t bytes)> size);
    /// Throws JavaError.
    static int64_t GetAvailableStorageAndroid();

    void Start() override;

    FIELDS(ContentDownloadManager, downloadHolder, fillDownloadImg, downloadText, noInternetUI)

  private:
    Task RefreshAtStart();
    Task RefreshCatalog();
    /// Those of this configuration that have to be brought up to date.
    std::vector<std::string> DueLabels(const ContentDownloadPanelSO& config);
    Task DownloadLabel(std::string label, bool showsPopup, Progress onDownload, Completion complete);
    Task DownloadWithPanel(std::string label, double megabytes, Progress onDownload, Completion complete);
    Task DownloadDependencies(std::string label, Progress onDownload, Completion complete);
    /// nullopt for a label that the catalog lacks.
    std::optional<LabelUpdate> PlanUpdate(const std::string& label) const;

    ContentCatalog catalog;
    std::set<std::string> clearedLabels;  // their files stay in use until the new ones are complete
    Handle catalogRefresh;
    bool isPanelInUse = false;
};
