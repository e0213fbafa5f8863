// MAX through its own plugin. The instance with code 6 starts the SDK; one with code 11 has other units on the same
// SDK.
#include <utility>

#include "sdk/ads/base/ad_log.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/ads/networks/max_plugin.h"
#include "sdk/ads/networks/network_adapter.h"
#include "sdk/ads/rules/ad_units.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/sdk_util.h"

namespace {

/// The code of the network that filled an interstitial.
int getAdsType(const std::string& adsname) {
    constexpr std::pair<const char*, int> types[] = {
        {"Google AdMob", 0},       {"Facebook", 1},    {"Unity Ads", 2},
        {"AdColony", 40},          {"Chartboost", 41}, {"Fyber", 42},
        {"Google Ad Manager", 43}, {"InMobis", 44},    {"IronSource", 3},
        {"Mintegral", 45},         {"Tapjoy", 46},     {"Pangle", 47},
    };
    // The entry may stand anywhere in the reported name, in the same case: "Unity Ads Bidding"
    // would give 2. The first match wins, and an empty or unknown name gives the code of MAX
    // itself.
    for (auto [name, code] : types)
        if (adsname.find(name) != adsname.npos) return code;
    return AdCode::Max;
}

// A plugin must exist by the time of the call. SetUp tests for it before StartSdk, and the load
// methods first wait for isAdsInited.
MaxPlugin& Plugin() { return *MaxPlugin::current; }

// Log wordings for Serve. The numbered slots belong to the format's arguments, so a wording may
// leave some out but must not renumber them: the rewarded show line drops {2} and keeps {3}.
AdWalk::Words WordsOf(AdKind kind, const std::string& adapter) {
    if (kind == AdKind::Gift)
        return {{"load{0} not placement", "load{0} not pl"},
                {"tryLoad{0} over try", "tryLoadgift over try"},
                {"tryLoad{0} id={2} idxCurrEcpm={3} isHigh={4}", "tryload{0} load={2}"},
                {"show{0} isDelay={2} tdelay={3}", "show{0} timeDelay={3}"},
                {"Handle{1}Closed 1", "_cbAD != null"}};
    return {{"tryLoad{0} over try", "ads " + adapter + " full tryLoad{0} over try"},
            {"tryLoad{0} id={2} idxCurrEcpm={3} isHigh={4}", "tryLoad{0} load={2}"},
            {"get{0}Loaded=False", "get{0}Loaded not loaded"},
            {"show{0} type={2} not pl", "show{0} not pl"},
            {"show{0} type={2} not loaded or showing={3}", "show{0} not loaded"},
            {"show{0} isDelay={2} tdelay={3}", "show{0} isspalsh net={5} id={6}"},
            {"{1}AdShowFailedEvent 1", "ads " + adapter + " full {1}AdShowFailedEvent 1"},
            {"On{1}DismissedEvent", "On{1}DismissedEvent1 adUnitId={3}"}};
}

// Both instances listen to the same static plugin events. SetUp turns the ids into unit lists, and
// the main instance starts the SDK with its own. OnInitialized then opens each instance for loads.
// OnEvent keeps the events of the instance's own units and sends banners to OnBannerEvent and the
// rest to the base class, which walks the waterfall. The banner is run here by hand: isShow is
// what the game wants, isRealShow whether the view has been put on screen.
class AdsMax : public NetworkAdapter {
  public:
    AdsMax() : NetworkAdapter({.name = "max", .mediation = "applovin", .source = FIRhelper::getAdsourceMax}) {}

    // The code is part of the name, so max6 and max11 can be told apart in the log.
    std::string LogName() const override { return "max" + NumberText(adsType); }
    void loadFullScreen(AdKind kind, const std::string& placement, AdCallBack cb) override;
    void ReportRevenue(const AdInfo& ad, const AdEvent& event, bool isShow2) override;

    // The banner has no waterfall: the plugin keeps one view of the first unit, and refills it by itself.
    void loadBanner(AdKind kind, const std::string& placement, AdCallBack cb) override;
    bool showBanner(AdKind kind, const std::string& placement, const BannerOptions& options, AdCallBack cb) override;
    void hideBanner(AdKind kind) override;
    void destroyBanner(AdKind kind) override;

  private:
    void AddKinds() override;
    void SetUp() override;
    void StartSdk();
    void OnInitialized();
    void OnEvent(const AdEvent& event) override;
    AdPlacementBase& Record(AdKind kind);

    int BannerPosition() const { return banner.posBanner == TOP ? MaxPlugin::topCenter : MaxPlugin::bottomCenter; }
    void UseWantedWidth();
    void EndBannerLoad(AD_State result);
    void OnBannerEvent(const AdEvent& event);
    void OnBannerLoaded();

    // Bound for the adapter's whole life, so the record must stay in the table and at its address.
    // The table is a base class member and therefore exists before this initializer runs.
    AdPlacementBanner& banner = dicPLBanner.findOrAdd(PLBnDefault);  // its unitId is the view's, empty without a view
    // The width last asked for: below -1 means adaptive, and a positive value is a width in dp.
    // What showBanner does with small values is decided there.
    int bnWidth = 0;
    // Set once by OnInitialized and not cleared again; until then loads are refused and plugin
    // events dropped.
    bool isAdsInited = false;
    std::map<AdKind, std::string> waitingLoads;  // the last ones refused before the SDK was ready
};

// Start-up

void AdsMax::AddKinds() {
    for (AdKind kind : {AdKind::Full, AdKind::Gift}) {
        const bool isGift = kind == AdKind::Gift;
        const auto load = [this, isGift](const AdEvent& ad) {
            // The filling network is unknown while a load runs; OnEvent sets the code when the ad
            // arrives.
            if (!isGift) adsFullSubType = -1;
            Plugin().Load(ad.kind, ad.adsId);
        };
        // True means only that the plugin was asked to show the ad.
        const auto show = [kind](const AdPlacementFull& record, const FullShowOptions&) {
            Plugin().Show(kind, record.unitId);
            return true;
        };
        // The "6" is fixed, so the instance with code 11 passes it to ImpressionEvents as well.
        Serve({kind, isGift ? "rewarded" : "interstitial", load, ImpressionEvents(kind, "6"), WordsOf(kind, LogName()),
               "", isGift},
              {.show = show, .retriesLastUnit = false, .queuesLoadOk = true});
    }
    MaxPlugin::OnInitialized.Add(this, &AdsMax::OnInitialized);
    MaxPlugin::OnEvent.Add(this, &AdsMax::OnEvent);
}

// All placements of a full-screen kind share its default record here. The record is added when
// missing, so the call can change the table.
AdPlacementBase& AdsMax::Record(AdKind kind) {
    if (kind == AdKind::Banner) return banner;
    return fullTable(kind).findOrAdd(kind == AdKind::Gift ? PLGiftDefault : PLFullDefault);
}

void AdsMax::SetUp() {
    const bool isMain = adsType == AdCode::Max;
    // The built-in ids only fill gaps: an authored or stored id wins.
    if (appId.empty()) appId = Services::max_sdk_key;
    if (bannerId.empty()) bannerId = isMain ? Services::max_banner : Services::max_low_banner;
    if (fullId.empty()) fullId = isMain ? Services::max_full : Services::max_low_full;
    if (giftId.empty()) giftId = isMain ? Services::max_gift : Services::max_low_gift;
    // The lists must be ready before StartSdk, which reads the units out of them.
    banner.adECPM.listFromDstring(bannerId);
    Record(AdKind::Full).adECPM.listFromDstring(fullId);
    Record(AdKind::Gift).adECPM.listFromDstring(giftId);
    // The other instance only prepares its lists and waits for the shared initialization event.
    if (isMain && MaxPlugin::current) StartSdk();
}

void AdsMax::StartSdk() {
    std::vector<std::string> units;
    std::string fullScreenUnits;
    for (AdKind kind : {AdKind::Banner, AdKind::Full, AdKind::Gift})
        for (auto& unit : Record(kind).adECPM.list) {
            units.push_back(unit.adsId);
            // Units "a" and "b" give "a,b"; the banner's unit is left out.
            if (kind != AdKind::Banner) fullScreenUnits += (fullScreenUnits.empty() ? "" : ",") + unit.adsId;
        }
    LogDebug(Format("ads {0} init begin", LogName()));
    // Turns off MAX's back-to-back loading for these units. This and the key have to be set before
    // Initialize.
    Plugin().SetParameter("disable_b2b_ad_unit_ids", fullScreenUnits);
    Plugin().SetKey(appId);
    Plugin().Initialize(units);
}

void AdsMax::OnInitialized() {
    // The order matters: without a coordinator the flag stays unset, so a later event can still
    // open the adapter. A repeated event stops here.
    if (!advhelper || std::exchange(isAdsInited, true)) return;
    LogDebug(Format("ads {0} init suc", LogName()));
    // Each instance needs its own flag, but the steps below concern the shared SDK and are done
    // once.
    if (adsType != AdCode::Max) return;
    // MAX would otherwise retry a failed unit by itself, while the waterfall here already decides
    // what is loaded next.
    for (AdKind kind : {AdKind::Full, AdKind::Gift})
        for (auto& unit : Record(kind).adECPM.list)
            Plugin().SetUnitParameter(kind, unit.adsId, "disable_auto_retries", "true");
    // Queued, so that the other instance has heard of it before its banner is asked for.
    AdsProcessCB::Enqueue(advhelper.Get(), [helper = advhelper.Get()] { helper->onAdsInitSuc(); });
    // The map is emptied before the loop, so a load that is put back to wait would not alter the
    // map being walked. The callbacks are empty because the first callers were already told of a
    // failure.
    const auto replay = [this] {
        for (auto& [kind, placement] : std::exchange(waitingLoads, {})) loadFullScreen(kind, placement, {});
    };
    AdsProcessCB::Enqueue(this, replay, 0.1f);

    // A nonzero value ends the method, so a step added below would be skipped with the consent
    // form.
    if (settings.GetInt("mem_show_CMP") != 0) return;
    if (settings.GetInt("user_allow_track_ads") == -1)
        GameHelper::OnNoConsentForm();
    else if (GameHelper::Instance)
        GameHelper::Instance->showCMP();
}

// Interstitials and rewarded ads

void AdsMax::loadFullScreen(AdKind kind, const std::string& placement, AdCallBack cb) {
    // Only a kind added by AddKinds waits for the SDK; the base class deals with the others at
    // once.
    if (isAdsInited || !FullScreen(kind)) return NetworkAdapter::loadFullScreen(kind, placement, std::move(cb));
    const bool isGift = kind == AdKind::Gift;
    LogAds(isGift ? "gift" : "full", placement, isGift ? "{0} tryloadGift not init" : "{0} tryLoadFull not init",
           LogName());
    // One entry per kind: a second refusal replaces the first, and only the last placement is
    // loaded later.
    waitingLoads[kind] = placement;
    Answer(cb, AD_LOAD_FAIL);
}

void AdsMax::OnEvent(const AdEvent& reported) {
    const AdPlacementBase& record = Record(reported.kind);
    // Events reach both instances, and the unit id decides whose they are. An id listed in both
    // would be handled twice.
    if (!isAdsInited || !advhelper || !record.containAdsId(reported.adsId)) return;
    if (reported.kind == AdKind::Banner) return OnBannerEvent(reported);

    // Copied because the placement has to be filled in; up to here the event was matched by its
    // unit id alone.
    AdEvent event = reported;
    event.placement = record.placement;
    // Done before the base class sees the event, so that whatever it calls already reads the new
    // network from getNetName. An event without a network leaves the name empty, which getAdsType
    // turns into the code of MAX.
    if (event.type == AdEvent::Loaded) {
        (event.kind == AdKind::Gift ? giftAdNetwork : fullAdNetwork) = event.adnet.value_or("");
        if (event.kind == AdKind::Full) adsFullSubType = getAdsType(fullAdNetwork);
    }
    NetworkAdapter::OnEvent(event);
}

// Uses advhelper unchecked, as OnEvent has already tested it. The coordinator gets the value as a
// float, analytics as it was reported.
void AdsMax::ReportRevenue(const AdInfo& ad, const AdEvent& event, bool) {
    advhelper->onAdImpresstion(ad, float(event.value));
    FIRhelper::logEventAdsPaidMax(ad.placement, ad.adFormat, ad.adNetwork, ad.adUnitId, event.value, ad.adUnitId,
                                  Plugin().CountryCode());
}

// The banner

void AdsMax::loadBanner(AdKind kind, const std::string& placement, AdCallBack cb) {
    if (kind != AdKind::Banner) return Answer(cb, AD_LOAD_FAIL);
    const auto log = [&](std::string_view what) {
        LogAds("bn", placement + "-" + banner.placement, "{0} tryLoadBanner {1}", LogName(), what);
    };
    log("= " + bannerId);
    // The first fault that applies is the one logged; nullptr lets the load go on.
    const char* fault = !isAdsInited                 ? "not init"
                        : toTryLoad < 1              ? "over trycount"
                        : banner.adECPM.list.empty() ? "index out of range idx=0 l=0"
                                                     : nullptr;
    // A refusal answers only the new caller and leaves a running load with its callback untouched.
    if (fault) {
        log(fault);
        return Answer(cb, AD_LOAD_FAIL);
    }
    banner.cbLoad = std::move(cb);
    banner.loadPl = placement;
    // There is one view at a time, and the new one may have the same unit id, so the old one goes
    // first.
    if (!banner.unitId.empty()) Plugin().DestroyBanner(banner.unitId);
    // A reference to the record's own string, not a copy: it follows any later change of unitId.
    const std::string& unit = banner.unitId = banner.adECPM.list.front().adsId;
    banner.Enter(AdPhase::Loaded);  // from now on a show goes to the view
    // Ends the load as a failure if the plugin stays silent, so that the caller still gets an
    // answer.
    banner.Later([this] { EndBannerLoad(AD_LOAD_FAIL); }, AdWalk::secondsToLoad);

    UseWantedWidth();
    // A width of -2 sends "true"; -1, 0 and 320 send "false". Set before the view is created.
    Plugin().SetUnitParameter(AdKind::Banner, unit, "adaptive_banner", bnWidth < -1 ? "true" : "false");
    Plugin().CreateBanner(unit, BannerPosition());
    advhelper->onAdLoad({placement, "banner", network.mediation, unit, {}});
    // A load made in advance leaves its view hidden until showBanner asks for it.
    if (!banner.isShow) {
        LogAds("bn", placement, "{0} tryLoadBanner CreateBanner hide", LogName());
        return hideBanner(AdKind::Banner);
    }

    advhelper->hideOtherBanner(adsType);
    UseWantedWidth();
    // A new view is created in its place and needs no move; the move is for a banner that counted
    // as shown before this load.
    if (std::exchange(banner.isRealShow, true)) Plugin().MoveBanner(unit, BannerPosition());
    Plugin().ShowBanner(unit);
}

void AdsMax::EndBannerLoad(AD_State result) {
    // The phase changes before anyone is told, so a callback that asks isloaded gets the new
    // state. A failure keeps unitId, and the next load destroys that view.
    banner.Enter(result == AD_LOAD_OK ? AdPhase::Loaded : AdPhase::Idle);
    // Taken out before the call: a callback that starts another load can store its own without
    // losing it. Refills by the plugin also end here, with no callback left to answer.
    Answer(std::exchange(banner.cbLoad, {}), result);
    if (result == AD_LOAD_OK)
        advhelper->onBannerLoadOk(adsType);
    else
        advhelper->onBannerLoadFail(adsType);
}

void AdsMax::UseWantedWidth() {
    // Zero and negative widths leave the view's width alone.
    if (bnWidth > 0) Plugin().SetBannerWidth(banner.unitId, float(bnWidth));
}

bool AdsMax::showBanner(AdKind kind, const std::string& placement, const BannerOptions& options, AdCallBack cb) {
    if (kind != AdKind::Banner) return NetworkAdapter::showBanner(kind, placement, options, std::move(cb));
    // The wish is stored before any load, because loadBanner and later OnBannerLoaded act on it.
    banner.isShow = true;
    banner.posBanner = options.pos;
    banner.showPl = placement;
    bnWidth = int(options.width);
    LogAds("bn", placement, banner.isloaded() ? "{0} showBanner" : "{0} showBanner not load and load", LogName());
    // Here isloaded also holds while a view is still loading, so a second show does not create the
    // view again.
    if (!banner.isloaded()) {
        loadBanner(kind, placement, std::move(cb));
        return false;
    }
    if (banner.cbLoad) banner.cbLoad = std::move(cb);  // a running load answers whoever asked last

    // Adaptive takes the screen's width in dp: 1080 pixels at 480 dpi are 1080 * 160 / 480 = 360.
    // Otherwise anything under 10 becomes 728 on a tablet and 320 on a phone, and larger values
    // are used as given.
    const bool isAdaptive = bnWidth < -1;
    float width = float(bnWidth);
    if (isAdaptive)
        width = device.screenSize.x * 160 / SdkUtil::ScreenDpi();
    else if (bnWidth < 10)
        width = Plugin().IsTablet() ? 728 : 320;
    Plugin().SetBannerWidth(banner.unitId, width);
    Plugin().SetUnitParameter(AdKind::Banner, banner.unitId, "adaptive_banner", isAdaptive ? "true" : "false");
    Plugin().MoveBanner(banner.unitId, BannerPosition());
    Plugin().ShowBanner(banner.unitId);
    advhelper->hideOtherBanner(adsType);
    return true;
}

void AdsMax::hideBanner(AdKind kind) {
    if (kind != AdKind::Banner) return;
    LogDebug(Format("ads bn {0} hideBanner", LogName()));
    // With isShow cleared, a load that is still running ends without showing the view. The view
    // itself is kept for the next show.
    banner.isShow = banner.isRealShow = false;
    // No view exists before the first load or after a destroy, yet hideOtherBanner may still reach
    // such an adapter.
    if (!banner.unitId.empty()) Plugin().HideBanner(banner.unitId);
}

void AdsMax::destroyBanner(AdKind kind) {
    if (kind != AdKind::Banner) return;
    hideBanner(kind);
    banner.Enter(AdPhase::Idle);
    // The id is cleared as the view goes, so late load events of that unit no longer match in
    // OnBannerEvent.
    if (!banner.unitId.empty()) Plugin().DestroyBanner(std::exchange(banner.unitId, {}));
}

void AdsMax::OnBannerEvent(const AdEvent& event) {
    const bool isLoad = event.type == AdEvent::Loaded || event.type == AdEvent::LoadFail;
    // Load results go under the placement that asked for the load, clicks and revenue under
    // ScreenName().
    const AdInfo ad{isLoad ? banner.loadPl : ScreenName(), "banner", network.mediation, event.adsId, SourceOf(event)};
    if (isLoad)
        LogAds("bn", banner.loadPl, "{0} {1} adUnitId={2}", LogName(),
               event.type == AdEvent::Loaded ? "OnBannerAdLoadedEvent" : "OnBannerAdLoadFailedEvent", event.adsId);
    // Reported ahead of the check below, so the result is counted even if its view has been
    // destroyed.
    if (isLoad) advhelper->onAdLoadResult(ad, event.type == AdEvent::Loaded);
    if (isLoad && event.adsId != banner.unitId) return;  // the view is gone

    if (event.type == AdEvent::Loaded) {
        OnBannerLoaded();
    } else if (event.type == AdEvent::LoadFail) {
        EndBannerLoad(AD_LOAD_FAIL);
    } else if (event.type == AdEvent::Click) {
        GameHelper::onClickAd();
        advhelper->onAdClick(ad);
    } else if (event.type == AdEvent::Paid) {
        // The paid event stands for the impression, so the show counters go up with it and not
        // with ShowBanner.
        ReportRevenue(ad, event, false);
        FIRhelper::logEvent("show_ads_bn");
        FIRhelper::logEvent("show_ads_bn_nm_6");
    }
}

void AdsMax::OnBannerLoaded() {
    // Listeners get the area on each load, even if the banner is then hidden.
    AdsCoordinator::onGetBanner(adsType, Plugin().BannerArea(banner.unitId));
    EndBannerLoad(AD_LOAD_OK);
    // Read after EndBannerLoad, whose callback and coordinator calls may have changed which
    // network is wanted.
    const int current = advhelper->bnCurrShow;
    // For code 6, a current of 0 is too late, while 6 or -1 is not.
    const bool isTooLate = current >= 0 && current != adsType;  // another network was asked meanwhile
    if (!banner.isShow || isTooLate) return hideBanner(AdKind::Banner);

    UseWantedWidth();
    // The first load shows the view; a refill of a visible banner only puts it back in position.
    if (std::exchange(banner.isRealShow, true))
        Plugin().MoveBanner(banner.unitId, BannerPosition());
    else
        Plugin().ShowBanner(banner.unitId);
    // With -1 no network has been asked yet, and the other banners are left alone.
    if (current == adsType) advhelper->hideOtherBanner(adsType);
}

}  // namespace

COMPONENT(AdsMax, NetworkAdapter)
