/*
 * Sets up AdMob's kinds and keeps their placement tables in step with the configuration. One list
 * of kinds drives start-up and remote updates alike: AddKinds creates the walks, SetUp fills the
 * tables from the current configuration and built-in text, and a remote change is compared with
 * the tables before they are rebuilt. Plugin events enter through OnEvent, go to the base adapter
 * first and then, for kinds that are not full-screen, to the banner handlers. Revenue of
 * full-screen natives may be scaled before it is reported.
 */
#include "sdk/ads/networks/admob/ads_admob_my.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/numbers.h"
#include "sdk/analytics/ads_link.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/sdk_util.h"

COMPONENT(AdsAdmobMy, NetworkAdapter)

/// Where a kind's placements come from.
struct AdsAdmobMy::Placements {
    AdKind kind;
    // Points at a member and holds no text itself, so Build and HasNewIds read the coordinator's
    // configuration as it is when they run.
    std::string ObjectAdsCf::* text;
    // `newLog` is nullptr for Native. That kind is served no walk, so the line that prints
    // `newLog` is not reached for it.
    const char *buildLog, *newLog, *tableLog = nullptr;

    static const std::vector<Placements> all;
};

using Cf = ObjectAdsCf;
const std::vector<AdsAdmobMy::Placements> AdsAdmobMy::Placements::all = {
    {AdKind::OpenAd, &Cf::adCfPlacementOpen, "full admobmy init adCfPlacementOpen", "open"},
    {AdKind::Banner, &Cf::adCfPlacementBanner, "bn admobmy adCfPlacementBanner", "bn"},
    {AdKind::BnNt, &Cf::adCfPlacementBnNt, "bnnt admobmy adCfPlacementBnNt", "bnnt"},
    {AdKind::NtCl, &Cf::adCfPlacementNattiveCl, "ntcl admobmy init stepFloorECPMNativeCl", "ntcl",
     "ntcl admobmy init dicPLNativeCl"},
    {AdKind::CollapseBanner, &Cf::adCfPlacementCollapse, "bncl admobmy adCfPlacementCollapse", "open cl"},
    {AdKind::RectBanner, &Cf::adCfPlacementRect, "rect admobmy adCfPlacementRect", "rect"},
    {AdKind::RectNt, &Cf::adCfPlacementRectNt, "rect nt admobmy initRectNt adCfPlacementRectNt", "rect native"},
    {AdKind::Native, &Cf::adCfPlacementNative, "native admobmy init stepFloorECPMNative", nullptr,
     "native admobmy init dicPLNative"},
    {AdKind::NativeFull, &Cf::adCfPlacementNtFull, "full nt admobmy init adCfPlacementNtFull", "ntfull"},
    {AdKind::NativeIcFull, &Cf::adCfPlacementNtIcFull, "full nt admobmy init adCfPlacementNtIcFull", "nticfull"},
    {AdKind::Full, &Cf::adCfPlacementFull, "full admobmy init adCfPlacementFull", "full"},
    {AdKind::FullRwInter, &Cf::adCfPlacementFullRwInter, "full admobmy init adCfPlacementFullRwInter", "full Rw Inter"},
    {AdKind::FullRwRw, &Cf::adCfPlacementFullRwRw, "full admobmy init adCfPlacementFullRwRw", "full Rw Rw"},
    {AdKind::Gift, &Cf::adCfPlacementGift, "gift admobmy init adCfPlacementGift", "gift"},
};

// Start-up

void AdsAdmobMy::AddKinds() {
    ServeFullScreenKinds();
    ServeBannerKinds();
    // Comes after both Serve calls because the walks must exist by now. A kind without one, such
    // as Native, is skipped.
    for (auto& placements : Placements::all)
        if (AdWalk* walk = Walk(placements.kind)) walk->isNewIds = true;
    link.OnEvent.Add(this, &AdsAdmobMy::OnEvent);
}

void AdsAdmobMy::ServeFullScreenKinds() {
    // Unlike ShowCall, this passes no delay argument at all. The captured `method` is a bare
    // pointer, which stays valid because the callers give string literals.
    const auto showWithoutDelay = [this](const char* method) {
        return [this, method](auto& record, auto&) { return link.Show(method, record.placement); };
    };
    ServeInterstitial(AdCode::Admob);
    Serve({AdKind::Gift, "rewarded", LoadCall(link, "loadGift"), ImpressionEvents(AdKind::Gift, "0")},
          {.show = showWithoutDelay("showGift"),
           .clear = [this](auto& placement) { link.Call("clearCurrGift", placement); },
           .tellsHighPriority = true});
    const AdWalk::Words words = {{"On{1}ImpresstionEvent", "on{1}ImpresstionEvent"},
                                 {"on{1}FailedToShow not pl err={2}", "on{1}FailedToShow dic not contain pl"}};
    Serve({AdKind::OpenAd, "openad", LoadCall(link, "loadOpenAd"), ImpressionEvents(AdKind::OpenAd, "0_oad"), words},
          {.show = showWithoutDelay("showOpenAd"), .delay = FullScreenWalk::Delay::OpenAd, .needsAdmobUnit = true});

    const auto serveRewarded = [this](AdKind kind, const std::string& word, const char* format, const char* event) {
        Serve({kind, format, LoadCall(link, "load" + word), {"show_ads_total_imp", event}},
              {.show = ShowCall("show" + word), .needsAdmobUnit = true});
    };
    serveRewarded(AdKind::FullRwInter, "FullRwInter", "rewarded_interstitial", "show_ads_full_rwin_imp_0");
    serveRewarded(AdKind::FullRwRw, "FullRwRw", "rewarded", "show_ads_full_rwrw_imp_0");

    const auto serveNative = [this](AdKind kind, const std::string& word) {
        Serve({kind, "native_full", LoadCall(link, "load" + word), ImpressionEvents(kind, "0_nt")},
              {.show = ShowNativeCall(link, "show" + word),
               .delay = FullScreenWalk::Delay::Ignored,
               .needsAdmobUnit = true,
               .clickEvent = "show_ads_full_nt_click",
               .secondClickEvent = "show_ads_full2_nt_click"});
    };
    serveNative(AdKind::NativeFull, "NativeFull");
    serveNative(AdKind::NativeIcFull, "NativeIcFull");
}

void AdsAdmobMy::SetUp() {
    link.Call("setLog", SdkUtil::isLog());
    targetTing();
    for (auto& placements : Placements::all) Build(placements);
    fullAdNetwork = fullRwInterAdNetwork = fullRwRwAdNetwork = giftAdNetwork = "admob";
    // Both settings were given to the plugin at start-up, so they must be sent again when the
    // stored value is switched.
    AdsLink::OnSwitchStored.Add(this, [this](std::string_view key) {
        if (key == "cf_admob_targeting") targetTing();
        if (key == "cf_bnnt_showmedia") setTypeBnnt();
    });
}

/// The setting is "child,under the age of consent,content rating".
void AdsAdmobMy::targetTing() {
    const std::string text = settings.GetText("cf_admob_targeting", "0,0,3");
    std::vector<int> values;
    // Empty parts are dropped and unreadable ones become 0. "0,1,3" sends false, true and 3, while
    // "0,,3" leaves two values, so nothing is sent and the plugin keeps what it had.
    for (auto part : Split(text, ','))
        if (!part.empty()) values.push_back(ParseNumber<int>(part).value_or(0));
    if (values.size() == 3) link.Call("targetingAdContent", values[0] == 1, values[1] == 1, values[2]);
}

void AdsAdmobMy::setTypeBnnt() { link.Call("setTypeBnnt", settings.GetInt("cf_bnnt_showmedia") == 1); }

// Placements

template <class Function>
void AdsAdmobMy::WithTable(AdKind kind, Function function) {
    if (IsFullScreen(kind)) return function(fullTable(kind));
    if (IsSmallNative(kind)) return function(nativeTable(kind));
    function(bannerTable(kind));
}

void AdsAdmobMy::Build(const Placements& placements) {
    if (adsType != AdCode::Admob) return;
    const AdKind kind = placements.kind;
    const std::string& configured = advhelper->currConfig.*placements.text;
    LogDebug(Format("mysdk: ads {0}={1}", placements.buildLog, configured));
    WithTable(kind, [&](auto& table) {
        table.addAdPlacements(configured, true);
        table.addAdPlacements(Cf::BuiltInText(placements.text), false);
        if (placements.tableLog)
            LogDebug(Format("mysdk: ads {0}={1}", placements.tableLog, std::ranges::distance(table)));
        for (auto& record : table)
            if (kind == AdKind::Gift)
                LogDebug(Format("mysdk: ads gift admobmy init pl={0};{1}", record->placement, record->adECPM.Ids()));
    });

    if (kind == AdKind::BnNt) setTypeBnnt();
    // Copies from "full_default", so it has to follow the filling of the table above.
    if (IsFullScreenNative(kind)) RenewSecondDefault(fullTable(kind), configured);
    if (kind != AdKind::Native) return;
    // The originals are gathered first because findOrAdd may add to the table, which must not
    // happen during a loop over it. Skipping names that end in "_more" keeps a second Build from
    // making twins of twins: "home" yields "home_more" but not "home_more_more".
    std::vector<const AdPlacementNative*> originals;
    for (auto& record : dicPLNative)
        if (!record->placement.ends_with("_more")) originals.push_back(record.get());
    for (auto* original : originals) RenewTwin(dicPLNative.findOrAdd(original->placement + "_more"), *original);
}

/// Whether the configuration names a placement or a unit that the table lacks.
bool AdsAdmobMy::HasNewIds(const Placements& placements) {
    // Has to run before Build, which would add the very ids it looks for. Ids that the text leaves
    // out do not count: with x;y in the table, "x" is nothing new, while "x;z" is.
    bool isNew = false;
    WithTable(placements.kind, [&](auto& table) {
        for (auto text : Split(advhelper->currConfig.*placements.text, '#')) {
            const auto entry = PlacementEntry::Parse(text).value_or(PlacementEntry{});
            for (auto name : entry.names) {
                const auto* record = table.find(name);
                const auto isKnown = [&](std::string_view id) { return record->containAdsId(id); };
                // `!record` is tested before the ids because isKnown dereferences the record. An
                // entry that could not be parsed has no names and never gets here.
                isNew = isNew || !record || !std::ranges::all_of(Split(entry.ids, ';'), isKnown);
            }
        }
    });
    return isNew;
}

void AdsAdmobMy::onConfigChanged(bool isFromRemote) {
    if (isFromRemote) checkFloorInitRemote();
}

void AdsAdmobMy::checkFloorInitRemote() {
    for (auto& placements : Placements::all) {
        if (AdWalk* walk = Walk(placements.kind)) {
            // Also clears the flag when nothing is new, and the table is then left as it is. A
            // kind without a walk has no flag to keep and is rebuilt each time.
            walk->isNewIds = HasNewIds(placements);
            if (!walk->isNewIds) continue;
            LogDebug(Format("mysdk: ads admob rcv new {0}", placements.newLog));
        }
        Build(placements);
    }
    advhelper->isNtfullNewId = Walk(AdKind::NativeFull)->isNewIds;
}

// Events

void AdsAdmobMy::OnEvent(const AdEvent& reported) {
    // The handlers below dereference the coordinator, so an event that comes without one is
    // dropped.
    if (!advhelper) return;
    AdEvent event = reported;
    const bool marksTestAds = IsFullScreenNative(event.kind) || event.kind == AdKind::NtCl;
    // A network name that ends in "@@@" marks a test ad. The mark is cut off before the other
    // handlers see the event, and the static flag lets "ads_test" be logged once instead of for
    // each ad.
    if (marksTestAds && event.type == AdEvent::Loaded && event.adnet && event.adnet->ends_with("@@@")) {
        event.adnet = Replaced(*event.adnet, "@@@", "");
        if (AdsCoordinator::islogttttttt == 0) FIRhelper::logEvent("ads_test");
        AdsCoordinator::islogttttttt = 1;
    }
    // The base adapter goes first, so the banner handlers act on the records as it leaves them.
    NetworkAdapter::OnEvent(event);
    if (!IsFullScreen(event.kind)) OnBannerEvent(event);
}

void AdsAdmobMy::ReportRevenue(const AdInfo& ad, const AdEvent& event, bool isShow2) {
    int64_t value = event.valueMicros;
    if (IsFullScreenNative(event.kind)) {
        // Takes the full figure, before a share is applied.
        advhelper->setEcpmNtFull4Fb(value / 1000);
        if (isShow2 || ad.placement == PLFullSplash) {
            // A second show uses its own share even on the splash placement. A value of 2,000,000
            // with a share of 0.5 is reported as 1,000,000.
            const float share = isShow2 ? FIRhelper::perPostAdsNtFull2 : FIRhelper::perPostAdsNtSplash;
            // The bounds lie inside int64_t, whose limit is about 9.2e18. Converting a float
            // beyond that limit would be undefined.
            value = int64_t(std::clamp(float(value) * share, -1e18f, 1e18f));
            LogDebug(Format("mysdk: ads full {0} {1} admobmy onpaid v={2} perpost={3}",
                            event.kind == AdKind::NativeFull ? "nt" : "ntic", ad.placement, value, share));
        }
    }
    ReportValue(ad, event, value);
}
