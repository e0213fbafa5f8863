/*
 * Joins the coordinator's calls and the plugin's events to one map of walks, keyed by ad kind.
 * AdsAwake fills the map through AddKinds, and InitAds runs SetUp once the coordinator exists. For
 * a kind without a fitting walk, loads and banner shows fall back to AdsBase, a full-screen show
 * answers false, the loaded count is 0, and clearing, hiding or destroying does nothing.
 */
#include "sdk/ads/networks/network_adapter.h"

#include <utility>

#include "sdk/ads/base/game_around_ads.h"
#include "sdk/ads/networks/ad_bridges.h"

COMPONENT(NetworkAdapter, AdsBase)

void NetworkAdapter::AdsAwake() {
    isEnable = true;
    AddKinds();
}

void NetworkAdapter::InitAds() {
    // The order matters: without advhelper the flag is not touched, so a later call can still set
    // up. The flag is raised before SetUp runs, so a nested call does not start it again.
    if (advhelper && !std::exchange(isSetUp, true)) SetUp();
}

void NetworkAdapter::Serve(AdWalk::Rules rules, FullScreenWalk::Options options) {
    // The kind is read here, before rules is moved from. Serving a kind twice destroys its earlier
    // walk, along with any reference that ServeBanner returned.
    auto& walk = walks[rules.kind];
    walk = std::make_unique<FullScreenWalk>(*this, std::move(rules), std::move(options));
}

BannerWalk& NetworkAdapter::ServeBanner(AdWalk::Rules rules, BannerWalk::Options options) {
    auto& walk = walks[rules.kind];
    walk = std::make_unique<BannerWalk>(*this, std::move(rules), std::move(options));
    return static_cast<BannerWalk&>(*walk);
}

AdWalk* NetworkAdapter::Walk(AdKind kind) const {
    // Uses find because indexing would add an empty entry for an unknown kind.
    const auto found = walks.find(kind);
    return found == walks.end() ? nullptr : found->second.get();
}

void NetworkAdapter::OnEvent(const AdEvent& event) {
    // Events are dropped for kinds that are not served, and while there is no coordinator.
    if (AdWalk* walk = Walk(event.kind); walk && advhelper) walk->OnEvent(event);
}

// The coordinator's calls

void NetworkAdapter::loadFullScreen(AdKind kind, const std::string& placement, AdCallBack cb) {
    if (FullScreenWalk* walk = FullScreen(kind)) return walk->Load(placement, std::move(cb));
    AdsBase::loadFullScreen(kind, placement, std::move(cb));
}

bool NetworkAdapter::Show(const AdShowRef& show) {
    FullScreenWalk* walk = FullScreen(show->kind);
    return walk && walk->Show(show);
}

int NetworkAdapter::getLoaded(AdKind kind, const std::string& placement) {
    FullScreenWalk* walk = FullScreen(kind);
    return walk ? walk->Loaded(placement) : 0;
}

void NetworkAdapter::clearCurrFull(const std::string& placement) {
    if (FullScreenWalk* walk = FullScreen(AdKind::Full)) walk->Clear(placement);
}

void NetworkAdapter::clearCurrGift(const std::string& placement) {
    if (FullScreenWalk* walk = FullScreen(AdKind::Gift)) walk->Clear(placement);
}

void NetworkAdapter::loadBanner(AdKind kind, const std::string& placement, AdCallBack cb) {
    if (BannerWalk* walk = Banner(kind)) return walk->Load(placement, std::move(cb));
    AdsBase::loadBanner(kind, placement, std::move(cb));
}

bool NetworkAdapter::showBanner(AdKind kind, const std::string& placement, const BannerOptions& options,
                                AdCallBack cb) {
    if (BannerWalk* walk = Banner(kind)) return walk->Show(placement, options, std::move(cb));
    return AdsBase::showBanner(kind, placement, options, std::move(cb));
}

void NetworkAdapter::hideBanner(AdKind kind) {
    if (BannerWalk* walk = Banner(kind)) walk->Hide();
}

void NetworkAdapter::destroyBanner(AdKind kind) {
    if (BannerWalk* walk = Banner(kind)) walk->Destroy();
}

// Shared pieces of the networks' tables

std::string NetworkAdapter::SourceOf(const AdEvent& event) const {
    // A failed load ignores the event's adnet. The result is empty unless the network sets
    // sourceOfFailedLoad, as Facebook's adapter does.
    if (event.type == AdEvent::LoadFail) return network.sourceOfFailedLoad;
    return network.source ? network.source(event.adnet) : network.mediation;
}

std::string NetworkAdapter::ScreenName() {
    return GameAroundAds::Instance ? GameAroundAds::Instance->currPlacement : "";
}

std::vector<std::string> NetworkAdapter::ImpressionEvents(AdKind kind, const std::string& suffix) {
    // Every kind but Gift counts as full, open ads included: OpenAd with "6_oad" ends in
    // "show_ads_full_imp_6_oad".
    const std::string ofKind = kind == AdKind::Gift ? "show_ads_reward_imp" : "show_ads_full_imp";
    return {"show_ads_total_imp", ofKind, ofKind + "_" + suffix};
}

std::function<void(const AdEvent&)> NetworkAdapter::LoadCall(AdPluginLink& link, std::string method) {
    // The method name is copied, but the link is held by reference and must outlive the returned
    // function.
    return [&link, method](const AdEvent& ad) { link.Load(ad, method, ad.placement, ad.adsId); };
}

decltype(FullScreenWalk::Options::show) NetworkAdapter::ShowNativeCall(AdPluginLink& link, std::string method) {
    return [&link, method](const AdPlacementFull& record, const FullShowOptions& how) {
        // The flag is inverted on the way: isHideBtClose set to true reaches the plugin as false.
        return link.Show(method, record.placement, !how.isHideBtClose, how.timeClose, how.timeNtDl);
    };
}
