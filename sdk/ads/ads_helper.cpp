/*
 * Wires the ad networks, pacing, loading, showing and banners together and drives them through the
 * component life cycle. Awake registers the adapters and restores saved state, Start settles the
 * day's limits and builds the lists, and initAds then starts the networks and a timed chain of
 * preloads. Game requests get a prefix on their placement and go on to the piece that does the
 * work. A change of configuration comes back through configWithRegion, which saves it, rebuilds
 * the lists and tells the adapters.
 */
#include "sdk/ads/ads_helper.h"

#include "engine/base/format.h"
#include "engine/scene/scene.h"
#include "engine/screen/input.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/ads/base/game_around_ads.h"
#include "sdk/ads/networks/ads_fb_ecpm_df.h"
#include "sdk/ads/rules/ad_units.h"
#include "sdk/ads/rules/player_time.h"
#include "sdk/analytics/ads_link.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/sdk_util.h"

COMPONENT(AdsHelper, AdsCoordinator)

namespace {
/// A preload that no break in play has asked for.
FullLoadRequest Preload(const std::string& placement, bool isSplash) {
    return {placement, isSplash, GameRes::GetLevel(Level_type::Common), 0, false, {}};
}
}  // namespace

// Life cycle

void AdsHelper::Awake() {
    // A second helper leaves before it registers anything; Start and initAds make the same test
    // against Instance.
    if (Instance) return;
    Instance = this;
    if (OpenAdIdAndroid.empty()) OpenAdIdAndroid = Services::admob_openad;
    RegisterAdapters();
    // Must come before the two lines below, which carry the day's show counts from the loaded
    // configuration into pacing.
    currConfig.loadFromPlayerPrefs();
    pacing.countFullShowOfDay = currConfig.fullTotalOfday;
    pacing.countGiftShowOfDay = currConfig.giftTotalOfday;
    // The newer key wins, then the older one, then 24.
    loads.isNewlogFirtOpen = settings.GetInt("cf_open_newlogicn", settings.GetInt("cf_open_newlogic", 24));
    counter = {LowPoint4LogVipAds, StepPoint4LogVipAds};
    shows.bgFullGift = bgFullGift;
    GameAroundAds::obWaitAd = obWaitAd;
    if (ImgBgBanner) ImgBgBanner->Hide();
    ListenToAnalytics();
}

void AdsHelper::RegisterAdapters() {
    const std::pair<int, Ref<AdsBase>> adapters[] = {
        {AdCode::Admob, adsAdmob ? adsAdmobMy : nullptr},
        {AdCode::Facebook, adsFb},
        {AdCode::AdmobLow, adsAdmobMyLower},
        {AdCode::Iron, adsIron},
        {AdCode::Max, adsApplovinMax},
        {AdCode::MaxMy, adsApplovinMaxMy},
        {AdCode::MaxLow, adsApplovinMaxLow},
        {AdCode::MyTarget, adsMyTarget},
        {AdCode::Yandex, adsMyYandex},
        {AdCode::Topon, adsToponMe},
    };
    for (auto& [code, adapter] : adapters) {
        // An adapter the scene left empty is never registered, so code that asks for a particular
        // network has to expect nullptr.
        if (!adapter) continue;
        adapter->advhelper = this;
        networks.Register(code, *adapter);
    }
    // adsAdmob is not in the table above, so loops over networks.All() do not reach it through
    // this field.
    banners.lastResort = adsAdmob;
}

void AdsHelper::ListenToAnalytics() {
    AdsLink::ParseRemoteConfig.Add(this, [this] {
        // When no section changed the configuration, the lists and adapters are left as they are.
        if (!remote.Parse()) return;
        configWithRegion(true);
        pacing.checkTotalShowGiftFull();
    });
    AdsLink::OnCampaignKnown.Add(this, &AdsHelper::checkCampain);
    AdsLink::OnOtherSourceThanIron.Add(this, [this] { statusLogicIron = 0; });
    AdsLink::OnSwitchStored.Add(this, [this](std::string_view key) {
        if (key == "cf_ads_placement") rules.Reload();
    });
    GameHelper::appOpenAdUnit = OpenAdIdAndroid;
    GameHelper::OnCountryKnown.Add(this, [this](const std::string& country, bool isOther) {
        if (isOther) configWithRegion(false);
        // An empty country keeps the default eCPM that is already set.
        if (!country.empty()) FbntFullECPMdefault = AdsFbEcpmDF::getDefault(country);
    });
    AdsLink::OnCountryBarred.Add(this, [this] { currConfig.maskAllowed = 0; });
}

void AdsHelper::Start() {
    if (Instance != this) return;
    currConfig.checkDayActive();
    pacing.checkTotalShowGiftFull();
    // Polled each second, so a session that runs into a new day gets its refill without a restart.
    Every("day budgets", 1, 1, [this] { pacing.RefillOnNewDay(); });
    // The special condition is settled before the lists are rebuilt; configWithRegion keeps the
    // same order.
    pacing.checkSpecialCon(true);
    RebuildLists();

    initAds();
    const auto preloadLowFloor = [this] {
        AdSource{networks.Registered(AdCode::AdmobLow), AdKind::Full}.Load(AdsBase::PLFullSplash);
    };
    if (isShowOpenAds(true) > 0) AdsProcessCB::Enqueue(this, preloadLowFloor, 0.2f);
    // A timer, not an answer from the networks: the banners are told after 7 seconds however far
    // initialisation has come.
    After(7, [this] { onAdsInitSuc(); });

    GameHelper::cfCheckAdErr(settings.GetInt("cf_check_ad_err") == 1);
    FIRhelper::logEvent("splash_session");
    isCheckLoadFullStart = IsFullStartFar();
    GameHelper::configAppOpenAd(currConfig.OpenAdTimeBg);
}

void AdsHelper::initAds() {
    // The exchange sets the flag as it tests it, so a further call does nothing.
    if (Instance != this || std::exchange(loads.isinitCall, true)) return;
    for (AdsBase* adapter : networks.All()) CallLogged(adapter->getname(), [&] { adapter->InitAds(); });
    loadStart();
}

// The waits add up: splash preloads at 0.2 s, the plain interstitial at 2.3 s, the rewarded ad at
// 8.3 s. The last depends on isGiftLoadStart alone and also comes when isFullLoadStart is off.
Task AdsHelper::loadStart() {
    co_await Seconds(0.2);
    if (isShowOpenAds(true) > 0) {
        loadFull4ThisTurn(Preload(AdsBase::PLFullSplash, true));
        const int type = currConfig.OpenAdShowtype;
        // Any other show type, such as 1, gets no app-open preload here.
        if (type == 0 || type == 2 || type == 3) CallLogged("app-open ad", GameHelper::loadAppOpenAd);
    }
    co_await Seconds(2.1);
    if (isFullLoadStart) loadFull4ThisTurn(Preload(AdsBase::PLFullSplash, false));
    if (!isGiftLoadStart) co_return;
    co_await Seconds(6);
    loadGift4ThisTurn(AdsBase::PLGiftDefault, GameRes::GetLevel(Level_type::Common));
}

bool AdsHelper::IsFullStartFar() const {
    // The preload is due 30 seconds ahead of fullTimeStart: with 90, this holds at 59 s in the
    // game and no longer at 60 s.
    return PlayerTime::Now().timeEnterGame + 30 < float(currConfig.fullTimeStart);
}

void AdsHelper::Update() {
    stage.Update(gameTime.delta, gameTime.realDelta);
    if (input.IsPressed()) stage.OnTouch();
    // Waits only if the flag was set while the start was still far. Clearing it below makes the
    // preload happen once, until configWithRegion sets it again.
    if (!isCheckLoadFullStart || IsFullStartFar()) return;
    isCheckLoadFullStart = false;
    LogDebug(Format("mysdk: ads helper load full when fullTimeStart={0}", currConfig.fullTimeStart));
    loadFull4ThisTurn(Preload(AdsBase::PLFullDefault, false));
}

void AdsHelper::OnPause(bool paused) {
    if (paused) return stage.OnAppPaused();
    loads.resumedAt = AdClock::Now();
}

// Full-screen ads

GiftResult AdsHelper::showGift(GiftRequest request) {
    // The pieces are given prefixed placements, so showing, loading and readiness checks ask about
    // a gift under one name. Code that calls `shows` or `loads` directly has to add the prefix
    // itself.
    request.placement = WithPrefix("gift_", request.placement);
    return shows.showGift(request);
}

bool AdsHelper::showFull(FullAdRequest request) {
    request.placement = WithPrefix("full_", request.placement);
    return shows.showFull(std::move(request));
}

bool AdsHelper::showFullLowPriority(const std::string& placement, AdCallBack callback) {
    AdsBase* adapter = networks.Registered(AdCode::AdmobLow);
    const auto start = [adapter](const AdShowRef& show) { return adapter->Show(show); };
    // The order matters: without an adapter the stage is not asked to make room, and `start`,
    // which would dereference the pointer, is never handed over.
    return adapter && stage.MakeRoom() && stage.Open({AdKind::Full, placement}, {.start = start}, std::move(callback));
}

bool AdsHelper::checkFullWillShow(FullAdRequest request) const {
    request.placement = WithPrefix("full_", request.placement);
    return shows.checkFullWillShow(request);
}

void AdsHelper::loadFull4ThisTurn(FullLoadRequest request) {
    request.placement = WithPrefix("full_", request.placement);
    loads.loadFull4ThisTurn(request);
}

void AdsHelper::loadGift4ThisTurn(const std::string& placement, int level, AdCallBack cb) {
    loads.loadGift4ThisTurn(WithPrefix("gift_", placement), level, std::move(cb));
}

bool AdsHelper::isFull4Show(const std::string& placement, bool isAll) const {
    return loads.isFull4Show(WithPrefix("full_", placement), isAll);
}

bool AdsHelper::isGift4Show(const std::string& placement, bool isAll) const {
    return loads.isGift4Show(WithPrefix("gift_", placement), isAll);
}

void AdsHelper::clearCurrAds(const std::string& placement) {
    for (AdsBase* adapter : networks.All()) {
        adapter->clearCurrFull(placement);
        adapter->clearCurrGift(placement);
    }
}

// Android counts a dp as one pixel at 160 dpi, so 50 dp on a 320 dpi screen are 100 pixels.
float AdsHelper::getBannerSize(float dp) { return dp * SdkUtil::ScreenDpi() / 160; }

// Configuration

void AdsHelper::RebuildLists() {
    networks.initLists();
    rules.Reload();
}

void AdsHelper::configWithRegion(bool isFromRemote) {
    currConfig.saveAllConfig();
    pacing.checkSpecialCon(true);
    RebuildLists();
    for (AdsBase* adapter : networks.All())
        CallLogged(adapter->getname(), [&] { adapter->onConfigChanged(isFromRemote); });
    // A new configuration may switch banners off while one is on screen, so it is taken down here.
    if (currConfig.isDisableAds(AdGroup::Banners)) hideBanner();
    // fullTimeStart may have moved, so the waiting preload is armed or dropped by the new value.
    isCheckLoadFullStart = IsFullStartFar();
    if (isFromRemote) AdsProcessCB::Enqueue(this, [this] { GameHelper::configAppOpenAd(currConfig.OpenAdTimeBg); }, 1);
}

void AdsHelper::checkCampain(bool isCheck) {
    if (remote.checkCampain(isCheck)) configWithRegion(false);
}

void AdsHelper::checkChangeSpecialCon() {
    // Rebuilding is left out when the condition stayed the same.
    if (pacing.checkSpecialCon(false)) RebuildLists();
}
