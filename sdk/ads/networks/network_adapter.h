// An adapter made of walks: a network lists the kinds that it serves, and adds the little that is its own.
#pragma once

#include <map>
#include <memory>

#include "sdk/ads/networks/ad_walks.h"

class AdPluginLink;

class NetworkAdapter : public AdsBase {
  public:
    struct Network {
        std::string name;       // getname
        std::string mediation;  // in reports
        std::string log = {};   // in the log; the name where it is empty
        /// Normalises the name of the network that filled an ad; nullptr for a network that serves only its own.
        std::string (*source)(std::optional<std::string_view>) = nullptr;
        std::string sourceOfFailedLoad = {};
        AdEvent::Type revenueEvent = AdEvent::Paid;
    };
    const Network network;

    std::string getname() const final { return network.name; }
    virtual std::string LogName() const { return network.log.empty() ? network.name : network.log; }
    void AdsAwake() final;
    /// Runs SetUp the first time; Start calls it too.
    void InitAds() final;
    void Start() override { InitAds(); }

    void loadFullScreen(AdKind kind, const std::string& placement, AdCallBack cb) override;
    bool Show(const AdShowRef& show) override;
    int getLoaded(AdKind kind, const std::string& placement) override;
    void clearCurrFull(const std::string& placement) override;
    void clearCurrGift(const std::string& placement) override;

    void loadBanner(AdKind kind, const std::string& placement, AdCallBack cb) override;
    bool showBanner(AdKind kind, const std::string& placement, const BannerOptions& options, AdCallBack cb) override;
    void hideBanner(AdKind kind) override;
    void destroyBanner(AdKind kind) override;

    // For the walks

    std::string SourceOf(const AdEvent& event) const;
    /// GameAroundAds' currPlacement.
    static std::string ScreenName();
    /// Sends an impression's revenue to analytics and to the coordinator. By default there is none.
    virtual void ReportRevenue(const AdInfo&, const AdEvent&, bool /*isShow2*/) {}

  protected:
    explicit NetworkAdapter(Network network) : network(std::move(network)) {}

    /// On Awake: Serve each kind, and subscribe OnEvent to the plugin's events.
    virtual void AddKinds() = 0;
    /// Once the coordinator has woken: builds the placements and starts the plugin.
    virtual void SetUp() = 0;
    /// Hands the event to the walk of its kind.
    virtual void OnEvent(const AdEvent& event);

    void Serve(AdWalk::Rules rules, FullScreenWalk::Options options);
    BannerWalk& ServeBanner(AdWalk::Rules rules, BannerWalk::Options options);
    /// nullptr for a kind that is not served.
    AdWalk* Walk(AdKind kind) const;
    FullScreenWalk* FullScreen(AdKind kind) const { return dynamic_cast<FullScreenWalk*>(Walk(kind)); }
    BannerWalk* Banner(AdKind kind) const { return dynamic_cast<BannerWalk*>(Walk(kind)); }

    /// "show_ads_total_imp", "show_ads_full_imp" (or reward), and the latter with "_" and the suffix.
    static std::vector<std::string> ImpressionEvents(AdKind kind, const std::string& suffix);
    // The calls that AdMob's, Facebook's and the maker's MAX plugin have in common.
    static std::function<void(const AdEvent&)> LoadCall(AdPluginLink& link, std::string method);
    static decltype(FullScreenWalk::Options::show) ShowNativeCall(AdPluginLink& link, std::string method);

  private:
    std::map<AdKind, std::unique_ptr<AdWalk>> walks;
    bool isSetUp = false;
};
