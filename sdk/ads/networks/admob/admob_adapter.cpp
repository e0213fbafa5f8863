/*
 * Supplies the interstitial and revenue steps that the AdMob adapters share, and one concrete
 * adapter for interstitials with a low floor price. The interstitial is served as a walk whose
 * load, show and clear steps are plugin calls, while the plugin's reports come back through the
 * link's OnEvent. The low-floor adapter fills its table from a stored setting and from built-in
 * text, and only then derives the second default placement from the first.
 */
#include "sdk/ads/networks/admob/admob_adapter.h"

#include "sdk/ads/base/ad_log.h"
#include "sdk/ads/rules/ad_units.h"
#include "sdk/analytics/fir_helper.h"

AdmobAdapter::AdmobAdapter(std::string name, AdPluginLink& link)
    : NetworkAdapter({.name = name,
                      .mediation = "admob",
                      .log = name.ends_with("Low") ? "admobmyLow" : "admobmy",
                      .source = FIRhelper::getAdsourceAdmob}),
      link(link) {}

void AdmobAdapter::ReportRevenue(const AdInfo& ad, const AdEvent& event, bool) {
    ReportValue(ad, event, event.valueMicros);
}

void AdmobAdapter::ReportValue(const AdInfo& ad, const AdEvent& event, int64_t value) {
    // Analytics and the coordinator both get `value` beside the plugin's own figure. A `value` of
    // 2,000,000 reaches the coordinator as 0.002.
    FIRhelper::logEventAdsPaidAdmob(ad.placement, ad.adFormat, ad.adNetwork, ad.adUnitId, value, event.valueMicros,
                                    event.currencyCode);
    // Despite their name, the figures are billionths.
    advhelper->onAdImpresstion(ad, float(value) / 1e9f, event.valueMicros);
}

void AdmobAdapter::ServeInterstitial(int code) {
    Serve({AdKind::Full, "interstitial", LoadCall(link, "loadFull"),
           ImpressionEvents(AdKind::Full, std::to_string(code))},
          {.show = ShowCall("showFull"),
           .clear = [this](auto& placement) { link.Call("clearCurrFull", placement); },
           .needsAdmobUnit = true,
           .tellsHighPriority = true});
}

decltype(FullScreenWalk::Options::show) AdmobAdapter::ShowCall(std::string method) const {
    // `method` is captured by value because the closure outlives this call. The 0 is the delay.
    return [this, method](auto& record, auto&) { return link.Show(method, record.placement, 0); };
}

void AdmobAdapter::RenewTwin(AdPlacementBase& twin, const AdPlacementBase& original) {
    twin.adECPM.replaceIds(original.adECPM.Ids());
    twin.adECPM.idxHighPriority = original.adECPM.idxHighPriority;
}

void AdmobAdapter::RenewSecondDefault(PlacementTable<AdPlacementFull>& table, const std::string& configured) {
    const AdPlacementFull* original = table.find(PLFullDefault);
    const bool isConfigured = table.find(PLFull2Default) && configured.find(PLFull2Default) != configured.npos;
    // A twin that the configured text names keeps its own units. The test is a plain substring
    // search, so the name counts wherever it stands in the text.
    if (!original || isConfigured) return;
    AdPlacementFull& twin = table.findOrAdd(PLFull2Default);
    RenewTwin(twin, *original);
    // The units the twin has beyond the original's. With a;b;c in the twin and a;d in the
    // original, the twin becomes a;d;b;c, and 4 - 2 gives 2.
    const auto kept = std::ssize(twin.adECPM.list) - std::ssize(original->adECPM.list);
    if (kept > 0) LogDebug(Format("ads full admobmy init pl=2.count={0}", kept));
}

namespace {

/// Interstitials with a low floor price, through a plugin object of their own.
class AdsAdmobMyLow : public AdmobAdapter {
  public:
    AdsAdmobMyLow() : AdmobAdapter("adsmobMyLow", AdsAdmobMyLowBridge::link) {}

    void loadFullScreen(AdKind kind, const std::string& placement, AdCallBack cb) override {
        if (kind == AdKind::Gift) LogAds("gift", placement, "admobmy tryloadGift not enable");
        AdmobAdapter::loadFullScreen(kind, placement, std::move(cb));
    }

    void initIdLow(const std::string& placements) override {
        LogDebug("mysdk: ads full admobmyLow init ids=" + placements);
        // Both texts must be in the table before RenewSecondDefault, which copies the units
        // "full_default" has at that moment.
        dicPLFull.addAdPlacements(placements, true);
        dicPLFull.addAdPlacements(BuiltInText(), false);
        RenewSecondDefault(dicPLFull, placements);
    }

  private:
    static std::string BuiltInText() { return "full_default,-1," + Services::admob_low_full.Get(); }

    void AddKinds() override {
        ServeInterstitial(AdCode::AdmobLow);
        link.OnEvent.Add(this, &AdsAdmobMyLow::OnEvent);
    }

    void SetUp() override {
        initIdLow(settings.GetText("mem_ad_placement_low", BuiltInText()));
        fullAdNetwork = giftAdNetwork = "admob";
    }
};

}  // namespace

COMPONENT(AdsAdmobMyLow, NetworkAdapter)
