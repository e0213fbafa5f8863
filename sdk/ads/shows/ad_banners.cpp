/*
 * Decides whether a banner may show and asks one network after another until one loads it. A show
 * request is stored in the shared BannerMemory before its rules are checked, so that a wait for
 * the player, the start of the networks or a repair can replay it. showBannerCollapse and
 * showBanner call each other, and the collapse state settles which banner keeps the screen,
 * whichever load finishes first. Rectangles skip the walk and go straight to AdMob after a check
 * of their rule.
 */
#include "sdk/ads/shows/ad_banners.h"

#include <algorithm>
#include <utility>

#include "engine/platform/http.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/ad_log.h"
#include "sdk/ads/rules/player_time.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/plugin_util.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/sdk_util.h"

namespace {

constexpr int lastResortCode = -1, nobody = -1;
constexpr int collapsiblesAllowed = 4;  // a bit of fullFlagFor2vscl
constexpr const char* playerWait = "banner wait";

std::string BannerName(const std::string& placement) { return WithPrefix("bn_", Replaced(placement, "cl_", "bn_")); }
std::string CollapseName(const std::string& placement) { return WithPrefix("cl_", Replaced(placement, "bn_", "cl_")); }

int LevelOf(const BannerRequest& request) {
    return request.lvShow < 0 ? GameRes::GetLevel(Level_type::Normal) : request.lvShow;
}

/// The plain banner in a collapsible one's place.
BannerRequest Plain(BannerRequest request) {
    request.placement = BannerName(request.placement);
    // Zero here ends the recursion: showBannerCollapse falls back on showBanner, which would
    // otherwise send the request straight back.
    request.flagCollapse = 0;
    request.dfFlagShow = 1;
    request.lvShow = -1;
    return request;
}

/// The same once more: its placement has a rule by now, and the player may have reached another level.
BannerRequest Again(BannerRequest request) {
    request.dfFlagShow = 1;
    request.lvShow = -1;
    return request;
}

BannerOptions OptionsOf(const BannerRequest& request) {
    return {.pos = request.location,
            .width = float(request.width),
            .height = float(request.maxH),
            .dx = request.dxCenter,
            .orien = request.orien,
            .isHideBtClose = request.flagCollapse != 2};
}

/// `tried` counts the steps of this walk so far, which began at `start`.
void LogStep(const char* walk, const std::string& placement, size_t circleSize, size_t start, size_t tried) {
    // With a circle of 3 begun at 2, the steps log as 2, 0, 1 and then as repeat steps 0, 1 and so
    // on. An empty circle makes each step a repeat, so the remainder by zero is never taken.
    const bool isRepeat = tried >= circleSize;
    LogAds("bn", placement, "{0} stepBNLoad={1}", walk, int(isRepeat));
    LogAds("bn", placement, "{0} {1} tmpidx={2}", walk, isRepeat ? "re" : "cir",
           isRepeat ? tried - circleSize : (start + tried) % circleSize);
}

void ReportNoBanner(const char* walk, const std::string& placement, const StepLists& steps) {
    const auto circle = std::ssize(steps.circle), repeat = std::ssize(steps.repeat);
    LogAds("bn", placement, "err {0} listStepShowBNCircle.Count={1}, re={2}", walk, circle, repeat);
    LogAds("bn", placement, "err {0} idxforerr1={1}, idxforerr2={2}", walk, circle - 1, repeat - 1);
    LogAds("bn", placement, "err showbanner stepbn={0}", steps.Text());
    FIRhelper::logEvent("ErrShowBanner");
}

}  // namespace

// Plain banners

void AdBanners::showBanner(BannerRequest request) {
    if (request.flagCollapse > 0 && useNativeCollapse == 0) {
        showBannerCollapse(request);
        return;
    }
    if (config.isDisableAds(AdGroup::Banners)) return;
    request.placement = BannerName(request.placement);
    memory.lastBanner = request;
    memory.isShowBanner = true;

    // 1. The rules.
    CancelCalls(playerWait);
    // The stored request is tried again after the delay, and again after that, until the player is
    // ready or the wait is cancelled.
    if (!IsPlayerReady()) return After(playerWait, 5, [this] { showBanner(Again(memory.lastBanner)); });
    const int level = LevelOf(request);
    if (!Allows(request.placement, request.dfFlagShow, level)) return;
    const std::string collapseName = CollapseName(request.placement);
    const bool isCollapsible = request.flagCollapse > 0 && Allows(collapseName, request.dfFlagShow, level) &&
                               (config.fullFlagFor2vscl & collapsiblesAllowed);
    if (SdkUtil::getAndroidBuildVersion() < config.verShowBanner) return;
    // A collapsible banner of AdMob's own that is still loading has now lost the screen:
    // OnCollapseState will find None and hide it.
    collapse = Collapse::None;
    // Nothing is lost by leaving here, since isShowBanner and lastBanner are set and onAdsInitSuc
    // shows the banner from them.
    if (!isInitSuc) return;

    // 2. A collapsible native with the banner loading behind it, or else the banner.
    memory.statusShowBannerAfterCloseNtCl = 0;
    AdsBase* admob = networks.Admob();
    const bool showsNative = isCollapsible && admob && admob->showNtCl(collapseName, OptionsOf(request));
    // With a native on the screen no show walk runs, so there is no turn for
    // prebannerwhenCloseNtCl to give back.
    isPreBannerWhenCloseNtCl = !showsNative;
    if (showsNative) {
        memory.statusShowBannerAfterCloseNtCl = 1;
        return loadBanner(request);
    }
    if (isCollapsible) loadNativeCl4NextShow(collapseName);
    showBNCircle();
}

bool AdBanners::IsPlayerReady() const {
    const PlayerTime player = PlayerTime::Now();
    return player.counSessionGame >= config.bnSessionShow && player.timeEnterGame >= float(config.bnTimeStartShow);
}

bool AdBanners::Allows(const std::string& placement, int dfFlagShow, int level) {
    const AdCfPlacement* rule = coordinator.getCfAdsPlacement(placement, dfFlagShow);
    // No rule means yes, which happens only for a negative dfFlagShow; with another value a rule
    // is found or created. The start level itself counts: lvStart 5 admits level 5 and refuses 4.
    return !rule || (rule->flagShow > 0 && level >= rule->lvStart);
}

void AdBanners::onAdsInitSuc() {
    if (std::exchange(isInitSuc, true)) return;
    Every("banner repair", 20, 20, [this] { reloadBanner(); });
    // Read before showBanner, which may set collapse to None. The collapsible banner is asked for
    // second, so that it has the last word on that state.
    const bool waitsForCollapse = collapse == Collapse::WaitingForNetworks;
    if (memory.isShowBanner) showBanner(Again(memory.lastBanner));
    if (waitsForCollapse) showBannerCollapse(Again(memory.lastCollapse));
}

// The walks. The low-floor adapter's code stands for AdMob's banner-sized native.

StepLists AdBanners::Steps() const {
    StepLists steps = networks.BannerSteps();
    if (steps.circle.empty() && lastResort) steps.circle = {lastResortCode};
    return steps;
}

std::pair<AdsBase*, AdKind> AdBanners::Source(int code) const {
    if (code == lastResortCode) return {lastResort.Get(), AdKind::Banner};
    if (code == AdCode::AdmobLow) return {networks.Admob(), AdKind::BnNt};
    return {networks.Registered(code), AdKind::Banner};
}

void AdBanners::showBNCircle() {
    const StepLists steps = Steps();
    const std::string placement = memory.lastBanner.placement;
    const size_t size = steps.circle.size(), start = networks.banner.Position(size);
    const auto attempt = [=, this, tried = size_t(0)](int code, std::function<void()> next) mutable {
        LogStep("showBNCircle", placement, size, start, tried++);
        ShowFrom(code, std::move(next));
    };
    networks.banner.Walk(networks.banner.Order(steps), size, attempt,
                         [=] { ReportNoBanner("showBNCircle", placement, steps); });
}

void AdBanners::ShowFrom(int code, std::function<void()> next) {
    const auto [adapter, kind] = Source(code);
    if (!adapter) return next();
    LogAds("bn", memory.lastBanner.placement, "showBNCircle tmads={0}", adapter->adsType);
    // Code and continuation are stored before the adapter is asked, since a failure may be
    // reported from inside showBanner. Storing them also drops the continuation of an earlier
    // walk, which thereby ends.
    askedCode = code;
    askNext = std::move(next);
    memory.bnCurrShow = kind == AdKind::BnNt ? AdCode::AdmobNative : adapter->adsType;
    const auto report = [self = Ref<AdBanners>(this), code, adsType = adapter->adsType](AD_State state) {
        if (!self) return;
        LogAds("bn", self->memory.lastBanner.placement, "showBNCircle tmads-{0} show state={1}", adsType,
               NameOf(state));
        self->OnShowState(code, state);
    };
    adapter->showBanner(kind, memory.lastBanner.placement, OptionsOf(memory.lastBanner), report);
}

// On a failure askNext is emptied before it runs, because the next step stores its own
// continuation there. Once the banner is hidden, isShowBanner is false and a failure no longer
// moves the walk on.
void AdBanners::OnShowState(int code, AD_State state) {
    if (state == AD_LOAD_OK && collapse == Collapse::OnScreen) hideBanner();
    // A network may answer through the callback of an earlier show.
    if (state == AD_LOAD_FAIL && memory.isShowBanner && code == askedCode && askNext) std::exchange(askNext, {})();
}

void AdBanners::loadBanner(const BannerRequest& request) {
    if (!IsPlayerReady()) return;
    if (request.flagCollapse > 0 && useNativeCollapse == 0) return loadBannerCollapse(request);
    if (config.isDisableAds(AdGroup::Banners)) return;
    const std::string placement = BannerName(request.placement);
    // Called for its effect alone: it fixes the rule of a new placement. After a load with
    // dfFlagShow 0, a later show with 1 is still refused.
    coordinator.getCfAdsPlacement(placement, request.dfFlagShow);

    const StepLists steps = Steps();
    const size_t size = steps.circle.size(), start = networks.banner.Position(size);
    // The continuation travels in the adapters' callbacks and may outlive this object, hence the
    // Ref. Once that is empty, a step finds no adapter and passes on.
    const auto attempt = [=, self = Ref<AdBanners>(this), tried = size_t(0)](int code,
                                                                             std::function<void()> next) mutable {
        LogStep("loadBnCircle", placement, size, start, tried++);
        const auto [adapter, kind] = self ? self->Source(code) : std::pair<AdsBase*, AdKind>{};
        if (!adapter) return next();
        LogAds("bn", placement, "loadBnCircle tmads={0}", adapter->adsType);
        const auto report = [next, placement](AD_State state) {
            LogAds("bn", placement, "loadBnCircle tmads show state={0}", NameOf(state));
            if (state == AD_LOAD_FAIL) next();
        };
        adapter->loadBanner(kind, placement, report);
    };
    WalkCodes(networks.banner.Order(steps), attempt, [=] { ReportNoBanner("loadBnCircle", placement, steps); });
}

// Repair: while no banner has ever loaded, a wanted one is destroyed and asked for again.

void AdBanners::onBannerLoadOk() { isLoadBannerok = true; }

void AdBanners::onBannerLoadFail() {
    // Later failures do not move the time, or a network that keeps failing would put the repair
    // off for ever.
    if (!tbnLoadFail) tbnLoadFail = AdClock::Now();
}

void AdBanners::reloadBanner() {
    // If checks run at 20 s and 40 s and the first failure came at 5 s, the first check sees 15000
    // ms and waits, while the second sees 35000 ms and goes on to the repair.
    if (isLoadBannerok || !tbnLoadFail || AdClock::Now() - *tbnLoadFail < 20000) return;
    // While offline the failure time is kept, so the first check after the network is back can
    // repair at once.
    if (Http::NetworkReachability() == Reachability::None) return;
    tbnLoadFail.reset();
    if (!memory.isShowBanner) return;
    LogDebug("ads bn destroy banner and reshow");
    destroyBanner();
    showBanner(Plain(memory.lastBanner));
}

// Collapsible banners

bool AdBanners::showBannerCollapse(BannerRequest request) {
    if (config.isDisableAds(AdGroup::Banners)) return false;
    request.placement = CollapseName(request.placement);
    memory.lastCollapse = request;
    // Kept in its plain form, so that onAdsInitSuc can replay both requests without the first
    // leading into the second.
    memory.lastBanner = Plain(request);

    AdCfPlacement* rule = coordinator.getCfAdsPlacement(request.placement, request.dfFlagShow);
    const bool isOff = !rule || rule->flagShow == 0 || !(config.fullFlagFor2vscl & collapsiblesAllowed);
    if (isOff) hideBannerCollapse();
    // Asked only while the rule is on: a missing rule counts as off and must not be dereferenced,
    // and the question itself changes the rule's counts.
    const bool isDue = !isOff && TakesCollapseTurn(*rule, LevelOf(request));
    if (isDue && !isInitSuc) {
        collapse = Collapse::WaitingForNetworks;
        return true;
    }
    if (!isDue || !networks.Admob()) {
        showBanner(Plain(request));
        return false;
    }

    deltaloverCountCl = 0;
    // The show is counted when it is asked for, before it is known whether it loads. timeShow is
    // in seconds, as TakesCollapseTurn compares it with delTime.
    rule->timeShow = AdClock::Now() / 1000;
    ++rule->countshow;
    collapse = Collapse::Loading;
    memory.isShowBanner = true;
    const auto report = [self = Ref<AdBanners>(this)](AD_State state) {
        if (self) self->OnCollapseState(state);
    };
    // True is handled as a finished load, and no plain banner is needed. Otherwise the state is
    // looked at again, since a failure may have been reported inside the call and OnCollapseState
    // has then shown the plain banner itself.
    if (networks.Admob()->showCollapseBanner(request.placement, OptionsOf(request), report)) {
        OnCollapseState(AD_LOAD_OK);
    } else if (collapse == Collapse::Loading) {
        showBanner(Plain(request));
        // showBanner may have set None, with which the load under way would be hidden on arrival.
        collapse = Collapse::Loading;
    }
    return true;
}

// Says whether a collapsible banner is due and changes counters on the way, so it must be asked
// once per show call. The tests go from level, count and time to the interval, and only a call
// that passes the first three counts towards the interval.
bool AdBanners::TakesCollapseTurn(AdCfPlacement& rule, int level) {
    if (level < rule.lvStart) return false;
    // A new level starts the count again. With maxShow 2 on one level, counts 0, 1 and 2 pass and
    // 3 is refused, which makes three shows.
    if (std::exchange(rule.lv4countShow, level) != level)
        rule.countshow = 0;
    else if (rule.countshow > rule.maxShow)
        return false;
    if (AdClock::Now() / 1000 - rule.timeShow < rule.delTime) return false;
    if (rule.apply_interval != 1) return true;

    const auto& ranges = config.clListIntervalShow;
    const auto range =
        std::ranges::find_if(ranges, [&](auto& one) { return one.startlevel <= level && level < one.endLevel; });
    // With a range from 10 to 20 and deltal4Show 3, level 19 is inside and 20 is not; after a show
    // two calls are refused and the third is due. A level in no range needs one call. The counter
    // starts at 100, which makes the first call due for steps up to 101.
    return ++deltaloverCountCl >= (range == ranges.end() ? 1 : range->deltal4Show);
}

void AdBanners::OnCollapseState(AD_State state) {
    const auto log = [&](std::string_view text, const auto&... values) {
        LogAds("bncl", memory.lastCollapse.placement, text, values...);
    };
    log("adshelper showCollapseBanner cb={0} bnIsCl={1}", NameOf(state), collapse != Collapse::None);
    if (state == AD_LOAD_OK) {
        if (collapse == Collapse::None) {
            log("hide because is showing bn");
            return hideBannerCollapse();  // a plain banner was asked for meanwhile
        }
        log("hide bn when cl load ok and still show cl");
        collapse = Collapse::OnScreen;
        hideBanner();
    } else if (state == AD_LOAD_FAIL && std::exchange(collapse, Collapse::None) == Collapse::Loading) {
        hideBannerCollapse();  // a later unit of it may still load
        // Only a failure while Loading comes here; one from a collapsible banner on the screen
        // just resets the state. Banners hidden meanwhile stay hidden.
        if (memory.isShowBanner) showBanner(Plain(memory.lastCollapse));
    }
}

void AdBanners::loadBannerCollapse(const BannerRequest& request) {
    if (config.isDisableAds(AdGroup::Banners)) return;
    const std::string placement = WithPrefix("cl_", request.placement);
    const AdCfPlacement* rule = coordinator.getCfAdsPlacement(placement, request.dfFlagShow);
    const auto log = [&](std::string_view text, const auto&... values) { LogAds("bncl", placement, text, values...); };
    log("loadBannerCollapse");
    if (!rule || !isInitSuc || rule->flagShow <= 0 || rule->typeAd != 0) return;
    const int level = GameRes::GetLevel(Level_type::Normal);
    log("loadBannerCollapse lv current {0} cf.lvStart={1}", level, rule->lvStart);
    if (level < rule->lvStart) return log("loadBannerCollapse lv not show");
    // The same limit as in TakesCollapseTurn, but only read: on another level the old count says
    // nothing, and the next show resets it.
    if (LevelOf(request) == rule->lv4countShow) {
        log("loadBannerCollapse cf.maxShow={0}, cf.countshow={1}", rule->maxShow, rule->countshow);
        if (rule->countshow > rule->maxShow) return log("loadBannerCollapse over num show");
    }
    if (AdsBase* admob = networks.Admob()) admob->loadCollapseBanner(placement);
}

void AdBanners::loadNativeCl4NextShow(const std::string& placement) {
    if (AdsBase* admob = networks.Admob()) admob->loadNtCl(CollapseName(placement));
}

void AdBanners::prebannerwhenCloseNtCl() {
    // The flag is cleared as it is read, so a show gives its turn back at most once.
    if (std::exchange(isPreBannerWhenCloseNtCl, false)) networks.banner.StepBack(Steps().circle.size());
}

// Hiding

void AdBanners::hideBanner(bool isOnlyBn) {
    memory.isShowBanner = false;
    // Only the wait is dropped. A collapsible banner that is loading or on the screen keeps its
    // state, as OnCollapseState calls this while putting one up.
    if (collapse == Collapse::WaitingForNetworks) collapse = Collapse::None;
    CancelCalls(playerWait);
    hideOtherBanner(nobody);
    if (!isOnlyBn) hideNtCl();
}

void AdBanners::hideBannerCollapse(bool isDestroy) {
    collapse = Collapse::None;
    AdsBase* admob = networks.Admob();
    if (admob && isDestroy) admob->destroyCollapseBanner();
    if (admob && !isDestroy) admob->hideCollapseBanner();
}

void AdBanners::hideOtherBanner(int typeAdsShow) {
    LogDebug(Format("ads bn ads helper hide other={0}", typeAdsShow));
    for (AdsBase* adapter : networks.All())
        if (adapter->adsType != typeAdsShow) adapter->hideBanner();
    if (typeAdsShow != AdCode::AdmobNative) HideAdmob(AdKind::BnNt);
}

void AdBanners::HideAdmob(AdKind kind) {
    // Whether it reports that or not, a hidden collapsible native gives nothing back.
    if (kind == AdKind::NtCl) {
        LogDebug("ads bn hideNtCl 1");
        memory.ntclCountShowing = memory.statusShowBannerAfterCloseNtCl = 0;
    }
    if (AdsBase* admob = networks.Admob()) admob->hideBanner(kind);
}

void AdBanners::destroyBanner() {
    LogDebug("ads bn hideBanner 1");
    hideBanner(true);
    for (AdsBase* adapter : networks.All()) adapter->destroyBanner();
}

// Rectangles and native slots. They do not wait for the networks.

void AdBanners::showBannerRect(const RectBannerRequest& request) {
    if (config.isDisableAds(AdGroup::Banners)) return;
    const std::string placement = WithPrefix("rect_", request.placement);
    const AdCfPlacement* rule = coordinator.getCfAdsPlacement(placement, request.dfFlagShow);
    AdsBase* admob = networks.Admob();
    if (!rule || rule->flagShow == 0 || !admob) return;
    const BannerOptions options{.pos = request.location,
                                .width = request.width,
                                .height = request.maxH,
                                .dx = request.dxCenter,
                                .dy = request.dyVertical};
    admob->showRectBanner(placement, options);
}

bool AdBanners::AllowsRectNt(const std::string& placement, const char* call) {
    if (config.isDisableAds(AdGroup::RectNatives)) return false;
    // The pointer needs no check, since a default of 1 is not negative and creates a missing rule.
    const bool isAllowed = coordinator.getCfAdsPlacement(placement, 1)->flagShow != 0;
    LogAds("rect nt", placement, "helper {0}", isAllowed ? call : "not cf show");
    // The AdMob adapter is part of the answer, which lets both callers use Admob() unchecked.
    return isAllowed && networks.Admob();
}

void AdBanners::loadRectNt(const std::string& placement) {
    const std::string name = WithPrefix("rectnt_", placement);
    if (AllowsRectNt(name, "loadRectNt")) networks.Admob()->loadRectNt(name);
}

void AdBanners::showRectNt(const RectNativeRequest& request) {
    const std::string placement = WithPrefix("rectnt_", request.placement);
    const BannerOptions options{request.pos, request.width, request.height, request.dx, request.dy, request.orien};
    if (AllowsRectNt(placement, "showRectNt")) networks.Admob()->showRectNt(placement, options);
}

void AdBanners::showNative(const std::string& name, Component* view, int dfShow) {
    const std::string placement = WithPrefix("nt_", name);
    const AdCfPlacement* rule = coordinator.getCfAdsPlacement(placement, dfShow);
    // A negative dfShow without a rule gives nullptr, which does not count as forbidden: the view
    // then stays as it is.
    const bool isForbidden = rule && rule->flagShow == 0;
    LogAds("native", placement, isForbidden ? "helper showNative cf not show" : "helper showNative");
    if (isForbidden && view) view->object->Hide();
}
