// How one kind of ad is loaded along its waterfall, shown and reported. The networks differ only in the rules.
#pragma once

#include <map>
#include <optional>

#include "engine/base/format.h"
#include "sdk/ads/networks/ad_event.h"
#include "sdk/ads/networks/ads_base.h"

class NetworkAdapter;

/// What the two walks share: the steps down a waterfall, and the reports.
class AdWalk : public Trackable {
  public:
    /// How a network words the log's usual texts, with the same values. A line of its own begins with "ads ".
    using Words = std::map<std::string, std::string, std::less<>>;
    struct Rules {
        AdKind kind;
        std::string format;  // in reports, such as "rewarded"
        /// Asks the plugin for the unit `adsId` of the record `placement`.
        std::function<void(const AdEvent& ad)> load;
        std::vector<std::string> impressionEvents = {};  // analytics events of a paid impression
        Words words = {};
        std::string sign = {};  // the network in the log; the adapter's LogName where it is empty
        bool reportsLoadStart = true;
    };

    /// Until a unit that does not answer counts as failed.
    static constexpr float secondsToLoad = 30;

    /// Set when the kind has new units: the next failed unit is followed by the first one again.
    bool isNewIds = false;

    virtual ~AdWalk() = default;
    virtual void OnEvent(const AdEvent& event) = 0;

    /// "ads bncl cl_menu-cl_default admobmy loadCollapseBanner": the kind, the names that were asked for and found, the
    /// network, and what is done, where "{0}" stands for the kind, "{1}" for it in its events, and "{2}" is the first
    /// value.
    void Log(const std::string& asked, const AdPlacementBase* record, std::string_view what,
             std::initializer_list<FormatArgument> values = {}) const;

  protected:
    AdWalk(NetworkAdapter& adapter, Rules rules) : adapter(adapter), common(std::move(rules)) {}

    void LogEvent(const AdPlacementBase* record, const AdEvent& event) const;

    /// Puts the cursor on the first unit. False, after AD_LOAD_FAIL, when there is none.
    bool Rewind(AdPlacementBase& record);
    /// Asks for the unit at the cursor.
    void Ask(AdPlacementBase& record);
    /// Moves the cursor on; false after the last unit.
    bool Advance(AdPlacementBase& record);
    void TakeLoaded(AdPlacementBase& record, const AdEvent& event);
    /// False for a late or repeated failure, which is only reported.
    bool TakeFailure(AdPlacementBase& record, const AdEvent& event);
    static void EndLoad(AdPlacementBase& record, AD_State result);

    AdInfo Info(const std::string& placement, const AdPlacementBase* record, const AdEvent& event) const;
    /// Under the name that asked for the show. One of a letter at most gives way to the event's.
    AdInfo ShownInfo(const std::string& name, const AdPlacementBase* record, const AdEvent& event) const;
    void LogImpression() const;

    NetworkAdapter& adapter;
    const Rules common;
    bool* newIds = &isNewIds;  // the flag that steers the waterfall, which may be another walk's
};

class FullScreenWalk : public AdWalk {
  public:
    enum class Delay {
        Waited,
        Ignored,
        OpenAd,  // any delay only queues the show, for 0.1 s with isDelay; then the wait overlay closes
    };
    struct Options {
        /// Whether the plugin has accepted the show.
        std::function<bool(const AdPlacementFull& record, const FullShowOptions&)> show;
        std::function<void(const std::string& placement)> clear = {};  // tells the plugin to drop its ad
        Delay delay = Delay::Waited;
        bool needsAdmobUnit = false;     // other ids count as failed units
        bool retriesLastUnit = true;     // after 1 s, until toTryLoad; else the load fails at once
        bool tellsHighPriority = false;  // Loaded may answer 2
        bool queuesLoadOk = false;
        std::string clickEvent = {}, secondClickEvent = {};
    };
    /// Networks stop paying for an ad after an hour, and many then refuse to show it.
    static constexpr float secondsToKeep = 3600;

    FullScreenWalk(NetworkAdapter& adapter, Rules rules, Options options)
        : AdWalk(adapter, std::move(rules)), options(std::move(options)) {}

    /// A record that is loaded, loading or showing drops the call; only a running load without a callback takes `cb`.
    void Load(const std::string& placement, AdCallBack cb);
    int Loaded(const std::string& placement) const;
    bool Show(const AdShowRef& show);
    /// Keeps an ad from a high-priority unit.
    void Clear(const std::string& placement);
    void OnEvent(const AdEvent& event) override;

  private:
    void Try(AdPlacementFull& record);
    void TryNext(AdPlacementFull& record);
    void OnLoaded(AdPlacementFull& record, const AdEvent& event);
    bool Open(AdPlacementFull& record, const AdShowRef& show);
    void OnShowEnd(AdPlacementFull* record, const AdInfo& ad, const AdEvent& event);
    void LoadNext(const std::string& placement) const;
    /// Calls `ifNew` after the show's owner has heard it.
    void Tell(const AdShowRef& show, AD_State state, std::function<void()> ifNew = {}) const;

    const Options options;
};

/// The kinds beside the game's picture.
class BannerWalk : public AdWalk {
  public:
    struct Options {
        std::function<void()> hide;
        /// Makes the plugin's show call; `unit` is nullptr when none has loaded yet.
        std::function<void(const AdPlacementBanner&, const BannerOptions&, const AdECPMItem* unit)> show = {};
        /// Set for a kind that is the coordinator's banner: its bnCurrShow. It hides the others, and its failure
        /// counts.
        std::optional<int> bannerCode = {};
        bool reportsLoadOk = false;       // to onBannerLoadOk
        bool keepsLoadedAd = false;       // a load on a loaded record only stores its callback
        bool reloadsOldAd = false;        // a show reloads an ad older than timeReloadBanner
        bool isUnderScreenName = false;   // clicks and revenue name the screen, not the placement
        bool vetoesOpenAdOnClick = true;  // through GameHelper::onClickAd
        /// For a plugin whose one call loads and shows: moves its view during a load.
        std::function<void()> move = {};
        /// The walk whose new-ids flag and high-priority request this one follows.
        BannerWalk* leader = nullptr;
        std::function<void(AdPlacementBanner&)> onLoadStart = {}, onLoaded = {}, onExhausted = {};
        std::function<void()> destroy = {};  // in place of `hide`
    };
    BannerWalk(NetworkAdapter& adapter, Rules rules, Options options);

    /// The placement's record, else the kind's default one, else nullptr.
    AdPlacementBanner* For(const std::string& placement) const;
    /// The record of exactly this name.
    AdPlacementBanner* Find(const std::string& name) const;

    void Load(const std::string& placement, AdCallBack cb);
    bool Show(const std::string& placement, const BannerOptions& how, AdCallBack cb);
    /// Counts as loading at once, and asks for the first unit after 0.1 s of game time.
    void waitLoadNext(AdPlacementBanner& record);
    void Hide();
    /// The units keep their loaded marks.
    void Destroy();
    void OnEvent(const AdEvent& event) override;

  private:
    std::vector<AdPlacementBanner*> Records() const;
    void Try(AdPlacementBanner& record);
    void OnLoaded(AdPlacementBanner& record, const AdEvent& event);
    void TryNext(AdPlacementBanner& record);
    void HideOthers() const;
    AdInfo ShownInfo(const AdPlacementBanner* record, const AdEvent& event) const;
    /// No record is wanted on screen any more.
    void Withdraw();

    const Options options;
    bool isHighPriorityOnly = false;  // a load stops at the end of the high-priority units
};
