#include "sdk/ads/shows/ad_banners.h"

#include <algorithm>
#include <utility>

#include "engine/platform/http.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/rules/player_time.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/sdk_util.h"

namespace {

constexpr int lastResortCode = -1;
constexpr int collapsiblesAllowed = 4;  // a bit of fullFlagFor2vscl
constexpr const char* playerWait = "banner wait";

std::string BannerName(const std::string& placement) { return WithPrefix("bn_", Replaced(placement, "cl_", "bn_")); }
std::string CollapseName(const std::string& placement) { return WithPrefix("cl_", Replaced(placement, "bn_", "cl_")); }

int LevelOf(const BannerRequest& request) {
    return request.lvShow < 0 ? GameRes::GetLevel(Level_type::Normal) : request.lvShow;
}

/// The plain banner in a collapsible one's place.
BannerRequest Plain(BannerRequest request) {
    request.flagCollapse = 0;
    request.dfFlagShow = 1;
    request.lvShow = -1;
    return request;
}

void ReportNoBanner() { FIRhelper::logEvent("ErrShowBanner"); }

}  // namespace

// Plain banners

void AdBanners::showBanner(BannerRequest request) {
    if (request.flagCollapse > 0 && useNativeCollapse == 0) {
        showBannerCollapse(request);
        return;
    }
    if (config.isDisableAds(AdGroup::Banners)) return;

    // 1. Remember the call, for the waits and the repair.
    request.placement = BannerName(request.placement);
    memory.isShowBanner = true;
    memory.memPlacementBn = request.placement;
    memory.bnOrien = request.orien;
    memory.bnPos = request.location;
    memory.bnNmFlagCl = request.flagCollapse;
    memory.bnWidth = request.width;
    memory.bnDxCenter = request.dxCenter;
    memory.bnMaxH = request.maxH;

    // 2. The rules.
    CancelCalls(playerWait);
    if (!IsPlayerReady()) return WaitForPlayer();
    const int level = LevelOf(request);
    if (!Allows(request.placement, request.dfFlagShow, level)) return;
    const std::string collapseName = CollapseName(request.placement);
    const bool isCollapsible = request.flagCollapse > 0 && Allows(collapseName, request.dfFlagShow, level) &&
                               (config.fullFlagFor2vscl & collapsiblesAllowed);
    if (SdkUtil::getAndroidBuildVersion() < config.verShowBanner) return;

    bnIsCl = isCollapseOnScreen = false;
    isWaitShowBanner = !isInitSuc;
    if (isWaitShowBanner) return;

    // 3. A collapsible native with the banner loading behind it, or else the banner.
    memory.statusShowBannerAfterCloseNtCl = 0;
    const BannerOptions options{.pos = request.location,
                                .width = request.width,
                                .dxCenter = request.dxCenter,
                                .isHideBtClose = request.flagCollapse != 2};
    AdsBase* admob = networks.Admob();
    const bool showsNative = isCollapsible && admob && admob->showNtCl(collapseName, options, {});
    isPreBannerWhenCloseNtCl = !showsNative;
    if (!showsNative) return showBNCircle(request.placement, request.maxH);
    memory.statusShowBannerAfterCloseNtCl = 1;
    loadBanner(request);
}

bool AdBanners::IsPlayerReady() const {
    const PlayerTime player = PlayerTime::Now();
    return player.counSessionGame >= config.bnSessionShow && player.timeEnterGame >= float(config.bnTimeStartShow);
}

bool AdBanners::Allows(const std::string& placement, int dfFlagShow, int level) {
    const AdCfPlacement* rule = coordinator.getCfAdsPlacement(placement, dfFlagShow);
    return !rule || (rule->flagShow > 0 && level >= rule->lvStart);
}

BannerRequest AdBanners::LastBanner() const {
    return {memory.memPlacementBn, memory.bnPos,  memory.bnOrien,   memory.bnNmFlagCl,
            memory.bnWidth,        memory.bnMaxH, memory.bnDxCenter};
}

void AdBanners::WaitForPlayer() {
    After(playerWait, 5, [this] { showBanner(LastBanner()); });
}

void AdBanners::onAdsInitSuc() {
    isInitSuc = true;
    if (std::exchange(isWaitShowBanner, false)) showBanner(LastBanner());
    if (std::exchange(isWaitShowCollapseBanner, false))
        showBannerCollapse({memory.memPlacementCl, memory.bnCollapsePos, memory.bnOrien, 1, memory.bnClWidth,
                            memory.bnMaxH, memory.bnClDxCenter});
}

// The walks. The low-floor adapter's code stands for AdMob's banner-sized native.

StepLists AdBanners::Steps() const {
    StepLists steps = networks.BannerSteps();
    if (steps.circle.empty() && lastResort) steps.circle = {lastResortCode};
    return steps;
}

AdsBase* AdBanners::Adapter(int code) const {
    if (code == lastResortCode) return lastResort.Get();
    return code == AdCode::AdmobLow ? networks.Admob() : networks.Registered(code);
}

void AdBanners::showBNCircle(const std::string& placement, int maxH) {
    const StepLists steps = Steps();
    if (!steps.IsEmpty() && !std::exchange(isCallReloadBanner, true))
        Every("banner repair", 20, 20, [this] { reloadBanner(); });
    const auto attempt = [this, placement, maxH](int code, std::function<void()> next) {
        ShowFrom(code, placement, maxH, std::move(next));
    };
    networks.banner.Walk(networks.banner.Order(steps), steps.circle.size(), attempt, ReportNoBanner);
}

void AdBanners::ShowFrom(int code, const std::string& placement, int maxH, std::function<void()> next) {
    AdsBase* adapter = Adapter(code);
    if (!adapter) return next();
    askedCode = code;
    askNext = std::move(next);

    const BannerOptions options{
        .pos = memory.bnPos, .width = memory.bnWidth, .maxH = maxH, .dxCenter = memory.bnDxCenter};
    const auto report = [self = Ref<AdBanners>(this), code](AD_State state) {
        if (self) self->OnShowState(code, state);
    };
    const bool isNative = code == AdCode::AdmobLow;
    memory.bnCurrShow = isNative ? AdCode::AdmobNative : adapter->adsType;
    if (isNative)
        adapter->showBnNt(placement, options, report);
    else
        adapter->showBanner(placement, options, report);
}

void AdBanners::OnShowState(int code, AD_State state) {
    if (state == AD_LOAD_OK && isCollapseOnScreen) hideBanner();
    // A network may answer through the callback of an earlier show.
    if (state == AD_LOAD_FAIL && memory.isShowBanner && code == askedCode && askNext) std::exchange(askNext, {})();
}

void AdBanners::loadBanner(const BannerRequest& request) {
    if (!IsPlayerReady()) return;
    if (request.flagCollapse > 0 && useNativeCollapse == 0) return loadBannerCollapse(request);
    if (config.isDisableAds(AdGroup::Banners)) return;
    const std::string placement = BannerName(request.placement);
    coordinator.getCfAdsPlacement(placement, request.dfFlagShow);

    const auto attempt = [self = Ref<AdBanners>(this), placement](int code, std::function<void()> next) {
        AdsBase* adapter = self ? self->Adapter(code) : nullptr;
        if (!adapter) return next();
        const auto report = [next](AD_State state) {
            if (state == AD_LOAD_FAIL) next();
        };
        if (code == AdCode::AdmobLow)
            adapter->loadBnNt(placement, report);
        else
            adapter->loadBanner(placement, report);
    };
    WalkCodes(networks.banner.Order(Steps()), attempt, ReportNoBanner);
}

// Repair: while no banner has ever loaded, a wanted one is destroyed and asked for again.

void AdBanners::onBannerLoadOk() { isLoadBannerok = true; }

void AdBanners::onBannerLoadFail() {
    if (!tbnLoadFail) tbnLoadFail = AdClock::Now();
}

void AdBanners::reloadBanner() {
    if (isLoadBannerok || !tbnLoadFail || AdClock::Now() - *tbnLoadFail < 20000) return;
    if (Http::NetworkReachability() == Reachability::None) return;
    tbnLoadFail.reset();
    if (!memory.isShowBanner) return;
    LogDebug("ads bn destroy banner and reshow");
    destroyBanner();
    showBanner(Plain(LastBanner()));
}

// Collapsible banners

bool AdBanners::showBannerCollapse(BannerRequest request) {
    if (config.isDisableAds(AdGroup::Banners)) return false;
    request.placement = CollapseName(request.placement);
    memory.memPlacementCl = memory.memPlacementBn = request.placement;
    memory.bnCollapsePos = request.location;
    memory.bnOrien = request.orien;
    memory.bnClWidth = request.width;
    memory.bnClDxCenter = request.dxCenter;
    memory.bnMaxH = request.maxH;

    const BannerRequest plain = Plain(request);
    AdCfPlacement* rule = coordinator.getCfAdsPlacement(request.placement, request.dfFlagShow);
    const bool isOff = !rule || rule->flagShow == 0 || !(config.fullFlagFor2vscl & collapsiblesAllowed);
    if (isOff) hideBannerCollapse();
    const bool isDue = !isOff && TakesCollapseTurn(*rule, LevelOf(request));
    isWaitShowCollapseBanner = isDue && !isInitSuc;
    if (isWaitShowCollapseBanner) return true;
    if (!isDue || !networks.Admob()) {
        showBanner(plain);
        return false;
    }

    deltaloverCountCl = 0;
    rule->timeShow = AdClock::Now() / 1000;
    ++rule->countshow;
    bnIsCl = mayFallBack = true;
    isCollapseOnScreen = false;
    const BannerOptions options{request.location, request.width, request.maxH, request.dxCenter};
    const auto report = [self = Ref<AdBanners>(this), plain](AD_State state) {
        if (self) self->OnCollapseState(plain, state);
    };
    if (networks.Admob()->showCollapseBanner(request.placement, options, report)) {
        OnCollapseState(plain, AD_LOAD_OK);
    } else if (bnIsCl && !isCollapseOnScreen) {
        showBanner(plain);  // until the collapsible one has loaded
        bnIsCl = true;
    }
    return true;
}

bool AdBanners::TakesCollapseTurn(AdCfPlacement& rule, int level) {
    if (level < rule.lvStart) return false;
    if (std::exchange(rule.lv4countShow, level) != level)
        rule.countshow = 0;
    else if (rule.countshow > rule.maxShow)
        return false;
    if (AdClock::Now() / 1000 - rule.timeShow < rule.delTime) return false;
    if (rule.apply_interval != 1) return true;

    const auto& ranges = config.clListIntervalShow;
    const auto range =
        std::ranges::find_if(ranges, [&](auto& one) { return one.startlevel <= level && level < one.endLevel; });
    return ++deltaloverCountCl >= (range == ranges.end() ? 1 : range->deltal4Show);
}

void AdBanners::OnCollapseState(const BannerRequest& plain, AD_State state) {
    if (state == AD_LOAD_OK) {
        if (!bnIsCl) return hideBannerCollapse();  // a plain banner was asked for meanwhile
        isCollapseOnScreen = true;
        hideBanner();
    } else if (state == AD_LOAD_FAIL) {
        const bool wasWanted = std::exchange(bnIsCl, false);
        isCollapseOnScreen = false;
        if (std::exchange(mayFallBack, false) && wasWanted) showBanner(plain);
    }
}

void AdBanners::loadBannerCollapse(const BannerRequest& request) {
    if (config.isDisableAds(AdGroup::Banners)) return;
    const std::string placement = WithPrefix("cl_", request.placement);
    const AdCfPlacement* rule = coordinator.getCfAdsPlacement(placement, request.dfFlagShow);
    if (!rule || !isInitSuc || rule->flagShow <= 0 || rule->typeAd != 0) return;
    if (GameRes::GetLevel(Level_type::Normal) < rule->lvStart) return;
    if (LevelOf(request) == rule->lv4countShow && rule->countshow > rule->maxShow) return;
    if (AdsBase* admob = networks.Admob()) admob->loadCollapseBanner(placement, {});
}

void AdBanners::loadNativeCl4NextShow(const std::string& placement) {
    if (AdsBase* admob = networks.Admob()) admob->loadNtCl(CollapseName(placement), {});
}

void AdBanners::prebannerwhenCloseNtCl() {
    if (std::exchange(isPreBannerWhenCloseNtCl, false)) networks.banner.StepBack(Steps().circle.size());
}

// Hiding

void AdBanners::hideBanner(bool isOnlyBn) {
    memory.isShowBanner = isWaitShowBanner = isWaitShowCollapseBanner = mayFallBack = false;
    CancelCalls(playerWait);
    for (AdsBase* adapter : networks.All()) adapter->hideBanner();
    if (AdsBase* admob = networks.Admob()) admob->hideBnNt();
    if (!isOnlyBn) hideNtCl();
}

void AdBanners::hideBannerCollapse(bool isDestroy) {
    isWaitShowCollapseBanner = bnIsCl = isCollapseOnScreen = false;
    AdsBase* admob = networks.Admob();
    if (admob && isDestroy) admob->destroyCollapseBanner();
    if (admob && !isDestroy) admob->hideCollapseBanner();
}

void AdBanners::hideOtherBanner(int typeAdsShow) {
    for (AdsBase* adapter : networks.All())
        if (adapter->adsType != typeAdsShow) adapter->hideBanner();
    if (AdsBase* admob = networks.Admob(); admob && typeAdsShow != AdCode::AdmobNative) admob->hideBnNt();
}

void AdBanners::hideNtCl() {
    if (AdsBase* admob = networks.Admob()) admob->hideNtCl();
}

void AdBanners::destroyBanner() {
    hideBanner(true);
    for (AdsBase* adapter : networks.All()) adapter->destroyBanner();
    if (AdsBase* admob = networks.Admob()) admob->destroyBnNt();
}

// Rectangles and native slots. They do not wait for the networks.

void AdBanners::showBannerRect(RectBannerRequest request) {
    if (config.isDisableAds(AdGroup::Banners)) return;
    request.placement = WithPrefix("rect_", request.placement);
    const AdCfPlacement* rule = coordinator.getCfAdsPlacement(request.placement, request.dfFlagShow);
    if (!rule || rule->flagShow == 0) return;
    memory.memPlacementRect = request.placement;
    memory.bnRectPos = request.location;
    memory.bnRectWidth = request.width;
    memory.bnRectDxCenter = request.dxCenter;
    memory.bnRectDyVertical = request.dyVertical;
    memory.rectMaxH = int(request.maxH);
    if (AdsBase* admob = networks.Admob()) admob->showRectBanner(request, {});
}

void AdBanners::hideBannerRect() {
    if (AdsBase* admob = networks.Admob()) admob->hideRectBanner();
}

bool AdBanners::AllowsRectNt(const std::string& placement) {
    return !config.isDisableAds(AdGroup::RectNatives) && coordinator.getCfAdsPlacement(placement, 1)->flagShow != 0 &&
           networks.Admob();
}

void AdBanners::loadRectNt(const std::string& placement) {
    const std::string name = WithPrefix("rectnt_", placement);
    if (AllowsRectNt(name)) networks.Admob()->loadRectNt(name, {});
}

void AdBanners::showRectNt(RectNativeRequest request) {
    request.placement = WithPrefix("rectnt_", request.placement);
    if (AllowsRectNt(request.placement)) networks.Admob()->showRectNt(request, {});
}

void AdBanners::hideRectNt() {
    if (AdsBase* admob = networks.Admob()) admob->hideRectNt();
}

void AdBanners::showNative(const std::string& placement, Component* view, int dfShow) {
    const AdCfPlacement* rule = coordinator.getCfAdsPlacement(WithPrefix("nt_", placement), dfShow);
    if (rule && rule->flagShow == 0 && view) view->object->Hide();
}
