// Yandex and myTarget: a banner, an interstitial and a rewarded ad, each from one floor list of the configuration.
#include <algorithm>

#include "sdk/ads/networks/ad_bridges.h"
#include "sdk/ads/networks/network_adapter.h"

namespace {

// Runs three ad formats off three configured floor lists, each kept under one default placement.
// Waking registers the walks and subscribes to the plugin's events; SetUp then starts the plugin
// and reads the lists, and onConfigChanged reads them again, swapping units only where the ids
// differ. Banner loads and moves use the options kept from the last showBanner call. The two
// structs at the end supply just the names, a plugin link and the list fields.
class FloorListAdapter : public NetworkAdapter {
  public:
    void onConfigChanged(bool) override {
        UseFloors(AdKind::Banner, dicPLBanner.findOrAdd(PLBnDefault), traits.bannerFloors);
        UseFloors(AdKind::Full, dicPLFull.findOrAdd(PLFullDefault), traits.fullFloors);
        UseFloors(AdKind::Gift, dicPLGift.findOrAdd(PLGiftDefault), traits.giftFloors);
    }

    bool showBanner(AdKind kind, const std::string& placement, const BannerOptions& options, AdCallBack cb) override {
        // Kept before the walk runs, because LoadAndShow and the move call read place and not the
        // options handed down; set afterwards, a load started by this call could use the previous
        // position.
        place = options;
        return NetworkAdapter::showBanner(kind, placement, options, std::move(cb));
    }

  protected:
    using Floors = std::string ObjectAdsCf::*;
    struct Traits {
        AdPluginLink& link;
        Floors bannerFloors, fullFloors, giftFloors;
    };
    FloorListAdapter(Network network, Traits traits) : NetworkAdapter(std::move(network)), traits(traits) {}

  private:
    void AddKinds() override {
        ServeBanner({AdKind::Banner, "banner", [this](const AdEvent& ad) { LoadAndShow(ad); }},
                    {.hide = [this] { link.Call("hideBanner"); },
                     .show =
                         [this](auto& record, auto&, auto* unit) {
                             LoadAndShow({.kind = AdKind::Banner, .placement = record.placement, .adsId = unit->adsId});
                         },
                     .bannerCode = adsType,
                     .reportsLoadOk = true,
                     .isUnderScreenName = true,
                     .vetoesOpenAdOnClick = false,
                     .move = [this] { link.Call("setBannerPos", place.pos, int(place.width), place.dx); }});
        ServeFullScreen(AdKind::Full, "interstitial", "Full");
        ServeFullScreen(AdKind::Gift, "rewarded", "Gift");
        link.OnEvent.Add(this, &FloorListAdapter::OnEvent);
    }

    // The word completes the plugin's method names: "Gift" gives loadGift, showGift and
    // clearCurrGift. The lambdas copy it because they outlive this call.
    void ServeFullScreen(AdKind kind, const char* format, const std::string& word) {
        // The plugin's own answer does not count: it reports a refusal as a failed show.
        const auto show = [this, word](auto&, auto&) { return link.Call("show" + word); };
        Serve({kind, format, [this, word](const AdEvent& ad) { link.Load(ad, "load" + word, ad.adsId); }},
              {.show = show, .clear = [this, word](auto&) { link.Call("clearCurr" + word); }});
    }

    void LoadAndShow(const AdEvent& ad) {
        link.Load(ad, "showBanner", ad.adsId, place.pos, int(place.width), place.orien, false, place.dx);
    }

    void SetUp() override {
        link.Call("Initialize");
        onConfigChanged(false);
        fullAdNetwork = giftAdNetwork = network.mediation;
    }

    /// Replaces only the units: a load or show under way goes on.
    void UseFloors(AdKind kind, AdPlacementBase& record, Floors field) {
        // This is a reference, so a built-in list put in on the next line is written back into the
        // shared configuration. A text of two characters or fewer, the empty one included, counts
        // as no list.
        std::string& floors = advhelper->currConfig.*field;
        if (floors.size() <= 2) floors = ObjectAdsCf::BuiltInText(field);
        Walk(kind)->Log("", nullptr, "init{0}={2}", {floors});
        AdECPMs fresh;
        fresh.listFromDstring(floors);
        // Compares ids in order, so a reordered list counts as new. With equal ids the old list
        // stays, even if other values in the text changed.
        if (std::ranges::equal(fresh.list, record.adECPM.list, {}, &AdECPMItem::adsId, &AdECPMItem::adsId)) return;
        // A unit already known keeps its whole old item: going from a, b to b, c, the item of b is
        // carried over and c starts fresh.
        for (auto& unit : fresh.list)
            if (const AdECPMItem* known = record.adECPM.find(unit.adsId)) unit = *known;
        record.adECPM = std::move(fresh);
        Walk(kind)->isNewIds = record.isLoading();
    }

    const Traits traits;
    // Initialised from the member above, so traits must stay declared before it.
    AdPluginLink& link = traits.link;
    BannerOptions place{.pos = TOP};  // of the last show
};

struct AdsMyYandex : FloorListAdapter {
    AdsMyYandex()
        : FloorListAdapter({"myYandex", "yandex"},
                           {AdsMyYandexBridge::link, &ObjectAdsCf::yandexStepFloorECPMBanner,
                            &ObjectAdsCf::yandexStepFloorECPMFull, &ObjectAdsCf::yandexStepFloorECPMGift}) {}
};

struct AdsMyTarget : FloorListAdapter {
    AdsMyTarget()
        : FloorListAdapter({"mytarget", "mytarget"},
                           {AdsMyTargetBridge::link, &ObjectAdsCf::mytargetStepFloorECPMBanner,
                            &ObjectAdsCf::mytargetStepFloorECPMFull, &ObjectAdsCf::mytargetStepFloorECPMGift}) {}
};

}  // namespace

COMPONENT(AdsMyYandex, NetworkAdapter)
COMPONENT(AdsMyTarget, NetworkAdapter)
