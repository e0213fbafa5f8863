// The two networks whose full-screen ads the maker's plugins build from natives: Facebook, and MAX a second time.
#include <algorithm>

#include "sdk/ads/base/ad_log.h"
#include "sdk/ads/networks/ad_bridges.h"
#include "sdk/ads/networks/network_adapter.h"
#include "sdk/ads/rules/ad_units.h"
#include "sdk/analytics/fir_helper.h"

namespace {

// Serves full-screen ads through two plugins, with one adapter for each. On waking, each registers
// its walks and subscribes to its plugin's events; SetUp later fills the default placements, using
// a built-in unit where none is set. The shared base then routes loads, shows and events to the
// walk of their kind. They differ most in revenue: the first adapter estimates it from a stored
// price, while the second passes on the value that comes with the event.
class AdsAFbMy : public NetworkAdapter {
  public:
    AdsAFbMy()
        : NetworkAdapter({.name = "adsFbMy",
                          .mediation = "facebook",
                          .log = "nt fbmy",
                          .sourceOfFailedLoad = "facebook",
                          .revenueEvent = AdEvent::Impression}) {}

    /// The plugin reports no usable revenue, so it is estimated from AdMob's last full-screen native.
    void ReportRevenue(const AdInfo& ad, const AdEvent&, bool) override {
        // The stored figure is divided by a million to get the price of one impression, so 4000
        // gives 0.004. Without a positive figure, the default eCPM, a price for a thousand
        // impressions, is divided by 1000 instead.
        float perImpression = float(AdReports::FbntFullECPMCurr.Get()) / 1e6f;
        if (perImpression <= 0) perImpression = advhelper->FbntFullECPMdefault / 1000;
        // The setting is a percentage with 5 as its fallback: 0.004 at 5 percent gives 0.0002. The
        // clamp keeps the estimate between nothing and twice the price, so 250 counts as 200.
        const float revenue = perImpression * float(std::clamp(settings.GetInt("fb_mem_per_post", 5), 0, 200)) / 100;
        // At zero percent neither analytics nor the coordinator hears of the impression.
        if (revenue <= 0) return;
        LogAds("full", ad.placement, "nt fbmy paid perpost={0} vapost={1}", perImpression, revenue);
        FIRhelper::logEventAdsPaidFb(ad.placement, ad.adFormat, ad.adUnitId, revenue);
        advhelper->onAdImpresstion(ad, revenue);
    }

  private:
    void AddKinds() override {
        ServeNative(AdKind::NativeFull, "NativeFull");
        ServeNative(AdKind::NativeIcFull, "NativeIcFull");
        link.OnEvent.Add(this, &AdsAFbMy::OnEvent);
    }

    // The word gives the plugin's method names, such as loadNativeIcFull and showNativeIcFull.
    // Both kinds share the suffix "1_nt" and the click events, so those event names do not tell
    // them apart.
    void ServeNative(AdKind kind, const std::string& word) {
        const AdWalk::Words words = {{"tryLoad{0} id={2} idxCurrEcpm={3} isHigh={4}",
                                      "tryLoad{0} id={2} idxCurrEcpmFull={3} isFullHigh={4} plid={5}"},
                                     {"show{0} type={2} not loaded or showing={3}", "show{0} not load or showing={3}"}};
        Serve({kind, "native_full", LoadCall(link, "load" + word), ImpressionEvents(kind, "1_nt"), words},
              {.show = ShowNativeCall(link, "show" + word),
               .delay = FullScreenWalk::Delay::Ignored,
               .clickEvent = "show_ads_full_nt1_click",
               .secondClickEvent = "show_ads_full2_nt1_click"});
    }

    void SetUp() override {
        link.Call("Initialize");
        if (nativeFullId.empty()) nativeFullId = Services::facebook_ntfull;
        LogDebug("mysdk: ads full nt fbmy init adCfPlacementNtFull=" + nativeFullId);
        dicPLNtFull.findOrAdd(PLFullDefault).adECPM.listFromDstring(nativeFullId);
        LogDebug("mysdk: ads full nt fbmy init adCfPlacementNtIcFull=" + nativeFullId);
        // Both kinds get the same unit list, each in its own table, so their placement records
        // stay separate.
        dicPLNtIcFull.findOrAdd(PLFullDefault).adECPM.listFromDstring(nativeFullId);
        fullAdNetwork = "fb";
    }

    AdPluginLink& link = AdsFbMyBridge::link;
};

/// App-open ads, whose units are `nativeId`, and full-screen natives.
class AdsMaxMy : public NetworkAdapter {
  public:
    AdsMaxMy()
        : NetworkAdapter(
              {.name = "adsmaxMy", .mediation = "applovin", .log = "maxmy", .source = FIRhelper::getAdsourceMax}) {}

    void ReportRevenue(const AdInfo& ad, const AdEvent& event, bool) override {
        FIRhelper::logEventAdsPaidMax(ad.placement, ad.adFormat, ad.adNetwork, ad.adUnitId, event.value, "", "");
        advhelper->onAdImpresstion(ad, float(event.value));
    }

  private:
    void AddKinds() override {
        const AdWalk::Words openAd = {{"show{0} isDelay={2} tdelay={3}", "show{0} type={4} isDelay={2} tdl={3}"}};
        Serve(
            {AdKind::OpenAd, "openad", LoadCall(link, "loadOpenAd"), ImpressionEvents(AdKind::OpenAd, "6_oad"), openAd},
            {.show = [this](auto& record, auto&) { return link.Show("showOpenAd", record.placement); },
             .delay = FullScreenWalk::Delay::OpenAd});
        // ShowNativeCall does not fit here: it also sends a close-button flag, which this call
        // leaves out.
        const auto showNative = [this](const AdPlacementFull& record, const FullShowOptions& how) {
            return link.Show("showNativeFull", record.placement, how.timeClose, how.timeNtDl);
        };
        const AdWalk::Words native = {{"show{0} isDelay={2} tdelay={3}", "show{0}  net={5} timeDelay={3}"}};
        Serve({AdKind::NativeFull, "native_full", LoadCall(link, "loadNativeFull"),
               ImpressionEvents(AdKind::NativeFull, "6_nt"), native, "nt maxmy"},
              {.show = showNative,
               .clickEvent = "show_ads_full_nt6_click",
               .secondClickEvent = "show_ads_full2_nt6_click"});
        // Subscribes this class's own OnEvent, so that it runs ahead of the base's routing.
        link.OnEvent.Add(this, &AdsMaxMy::OnEvent);
    }

    void SetUp() override {
        if (nativeId.empty()) nativeId = Services::max_openad;
        if (nativeFullId.empty()) nativeFullId = Services::max_ntfull;
        LogDebug("ads full maxmy openad=" + nativeId);
        LogDebug("ads full maxmy full nt=" + nativeFullId);
        dicPLOpenAd.findOrAdd(PLOpenDefault).adECPM.listFromDstring(nativeId);
        dicPLNtFull.findOrAdd(PLFullDefault).adECPM.listFromDstring(nativeFullId);
        fullAdNetwork = giftAdNetwork = "max";
        if (!Services::max_test_device.Get().empty()) link.Call("setTestDevices", Services::max_test_device.Get());
    }

    void OnEvent(const AdEvent& event) override {
        // Only a loaded open ad changes fullAdNetwork; a native's load leaves it alone. It is set
        // before the event is passed on, so whatever the walk triggers already sees the new name.
        // The name is taken as the plugin gives it, without getAdsourceMax, and is empty when the
        // event carries none.
        if (event.kind == AdKind::OpenAd && event.type == AdEvent::Loaded) fullAdNetwork = event.adnet.value_or("");
        NetworkAdapter::OnEvent(event);
    }

    AdPluginLink& link = AdsMaxMyBridge::link;
};

}  // namespace

COMPONENT(AdsAFbMy, NetworkAdapter)
COMPONENT(AdsMaxMy, NetworkAdapter)
