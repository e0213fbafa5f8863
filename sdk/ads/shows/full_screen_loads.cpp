/*
 * Asks the networks for full-screen ads before they are needed, and tells whether one is ready. A
 * preload first passes the off switches and limits, then takes its codes from a rotation to
 * LoadFirst, which asks the sources one by one until one has an ad. The readiness checks walk the
 * configured step lists without loading. Preloading one kind can start another: an interstitial or
 * a rewarded ad also fetches the second interstitial when the settings let one open beside it.
 * isinitCall must be set before the ThisTurn methods load anything.
 */
#include "sdk/ads/shows/full_screen_loads.h"

#include <algorithm>
#include <utility>

#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/ad_log.h"
#include "sdk/ads/rules/player_time.h"
#include "sdk/ads/shows/ad_stage.h"

using namespace AdCode;

namespace {
constexpr int64_t longestWait = 20000;  // ms, for a network to say that it has no ad

/// The first-open rules under which the splash is served by the interstitial rotation.
bool UsesRotation(int firstOpenRule) {
    return firstOpenRule == 1 || firstOpenRule == 2 || (firstOpenRule >= 8 && firstOpenRule <= 19);
}
}  // namespace

/// Asks one source after another until one loads, and answers at most once.
void FullScreenLoads::LoadFirst(const std::vector<int>& codes, Resolve resolve, const std::string& placement,
                                AdCallBack cb) {
    // The optional is filled even when cb is empty, so it also serves as the sign that no source
    // has loaded yet. The lambdas share it, because they can run after this method has returned.
    const auto pending = std::make_shared<std::optional<AdCallBack>>(std::move(cb));
    const auto finish = [pending](AD_State state) {
        // The callback is taken out before it is called, so a second report, even one made from
        // inside the callback, finds nothing to answer.
        if (*pending) Answer(*std::exchange(*pending, std::nullopt), state);
    };
    const auto attempt = [=, self = Ref<FullScreenLoads>(this)](int code, std::function<void()> next) {
        if (!self) return;
        const AdSource source = (self->networks.*resolve)(code);
        source.Load(placement, [=, askedAt = AdClock::Now()](AD_State state) {
            if (state == AD_LOAD_OK || state == AD_LOAD_FROM_EXIST) return finish(AD_LOAD_OK);
            // A failure counts against the source when it took 20 s or more, measured from the
            // later of the request and the return from the background. Asked at 0 ms, resumed at
            // 15000 and refused at 25000, it has had 10000 ms and is not marked down.
            if (self && AdClock::Now() - std::max(askedAt, self->resumedAt) >= longestWait)
                self->networks.Rate(source, false);
            // Once a source has loaded, a late failure must not set off the next one.
            if (*pending) next();
        });
    };
    std::vector<int> ordered;
    // ReliableFirst answers with places in codes, not with codes, so each is looked up.
    for (size_t place : networks.ReliableFirst(codes, resolve)) ordered.push_back(codes[place]);
    WalkCodes(std::move(ordered), attempt, [finish] { finish(AD_LOAD_FAIL); });
}

void FullScreenLoads::loadFull4ThisTurn(const FullLoadRequest& request) {
    if (!isinitCall) return;
    if (!pacing.MayLoadFull(request)) return Answer(request.callback, AD_LOAD_FAIL);

    const std::string& placement = request.placement;
    const AdSource native{networks.Admob(), networks.AdmobNativeKind()};
    const AdSource lowFloor{networks.Registered(AdmobLow), AdKind::Full};
    const bool loadsLowFloor = lowFloor && ((request.typeImg & 2) || request.isSplash);
    // typeImg is a set of bits: 1 asks for the native, 2 for the low floor, 3 for both. Any value
    // above 0 ends the method below without calling request.callback, which belongs to the
    // rotation.
    if (request.typeImg & 1) native.Load(placement);
    if (loadsLowFloor) lowFloor.Load(placement);
    if (request.typeImg > 0) return;

    const bool isFirstAd = placement == AdsBase::PLFullSplash;
    // The splash joins the rotation under some first-open rules: 24 becomes 4 and stays out, 28
    // becomes 8 and joins.
    if (!isFirstAd || UsesRotation(isNewlogFirtOpen % 20)) {
        LoadFirst(networks.full.Order(networks.FullSteps(request.level)), &AdNetworks::ForFullLoad, placement,
                  request.callback);
        if (pacing.checkShowLogicFullRw(30)) loadFullRwCircle(placement);
    }

    // Of the values of full2TypeShow, 1 and 3 open a second ad beside an interstitial; see
    // WantsSecond.
    const bool loadsSecond = request.level >= config.full2LevelStart &&
                             (config.full2TypeShow == 1 || config.full2TypeShow == 3) &&
                             (!isFirstAd || UsesRotation(isNewlogFirtOpen));
    if (loadsSecond) loadFull2(placement, request.level);

    // The native is the reserve when neither the low floor nor a second ad was asked for. Under
    // rules 4 and 24 the splash gets it in any case, as it has skipped the rotation.
    const bool firstAdIsNative = isFirstAd && (isNewlogFirtOpen == 24 || isNewlogFirtOpen == 4);
    if ((!loadsLowFloor && !loadsSecond) || firstAdIsNative) native.Load(placement);
}

// Both prefixes have five characters, so one substr drops either. A converted name comes back
// unchanged, which showFull2 relies on when it passes its own placement to loadFull2.
std::string FullScreenLoads::Full2Placement(const std::string& placement) {
    if (placement.starts_with("full_2_")) return placement;
    const bool hasPrefix = placement.starts_with("full_") || placement.starts_with("gift_");
    return "full_2_" + placement.substr(hasPrefix ? 5 : 0);
}

void FullScreenLoads::loadFull2(const std::string& first, int level, AdCallBack cb) {
    const std::string placement = Full2Placement(first);
    const auto refuse = [&](const std::string& reason) {
        LogAds("full", placement, "helper loadFull2 {0}", reason);
        Answer(cb, AD_LOAD_FAIL);
    };
    if (config.isDisableAds(AdGroup::Interstitials)) return refuse("is dis");
    if (level < config.full2LevelStart) return refuse(Format("is not pass level lvcf={0}", config.full2LevelStart));
    if (pacing.countFullShowOfDay <= 0) return refuse(Format("over num show of day, to={0}", config.fullTotalOfday));
    // Any pace below Now refuses a load, while showFull2 needs exactly Now.
    if (const Pace pace = pacing.checkShowFull2(placement, level, true); pace < Pace::Now)
        return refuse(Format("checkShowFull2={0}", int(pace)));
    if (config.full2Steps.circle.empty()) return refuse("has no network");
    LogAds("full", placement, "helper loadFull2 load");
    const size_t size = config.full2Steps.circle.size();
    LogAds("full", placement, "helper loadFull2Circle step2load=0 idx={0}, countLoad={1}",
           networks.full2.Position(size), size);
    LoadFirst(networks.full2.Order(config.full2Steps), &AdNetworks::ForFull2, placement, cb);
}

void FullScreenLoads::loadFullRw4ThisTurn(const std::string& placement, int level, AdCallBack cb) {
    const std::string name = "helper loadFullRw4ThisTurn ";
    if (!isinitCall) return LogAds("full", placement, name + "ad not init");
    const int session = PlayerTime::Now().counSessionGame;
    if (config.isDisableAds(AdGroup::Interstitials) || session < config.fullSessionStart ||
        level < config.fullLevelStart) {
        LogAds("full", placement, name + "lvstart: curr={0}, lvs={1}ss={2}cfss={3}", level, config.fullLevelStart,
               session, config.fullSessionStart);
        return Answer(cb, AD_LOAD_FAIL);
    }
    if (pacing.countFullShowOfDay <= 0) {
        LogAds("full", placement, name + "over num show of day, to={0}", config.fullTotalOfday);
        return Answer(cb, AD_LOAD_FAIL);
    }
    loadFullRwCircle(placement);
}

void FullScreenLoads::loadFullRwCircle(const std::string& placement) {
    const int type = config.fullRwType;
    LogAds("full", placement, "helper loadFullRwCircle typeAds={0}", type);
    // Type 0 gives AdmobRwInter, 2 adds AdmobRwRw behind it, 3 and 4 give AdmobRwRw and then
    // AdmobRwInter, and other values AdmobRwRw alone.
    std::vector<int> codes = {type == 0 || type == 2 ? AdmobRwInter : AdmobRwRw};
    if (type == 2) codes.push_back(AdmobRwRw);
    if (type == 3 || type == 4) codes.push_back(AdmobRwInter);
    LoadFirst(codes, &AdNetworks::ForFullLoad, placement);
}

void FullScreenLoads::loadGift4ThisTurn(const std::string& placement, int level, AdCallBack cb) {
    const std::string name = "helper loadGift4ThisTurn ";
    if (!isinitCall) return LogAds("gift", placement, name + "ad not init");
    if (config.isDisableAds(AdGroup::Rewarded)) return LogAds("gift", placement, name + "is dis");
    if (pacing.countGiftShowOfDay <= 0)
        return LogAds("gift", placement, name + "over num show of day, to={0}", config.giftTotalOfday);
    LogAds("gift", placement, name + "load");
    LogAds("gift", placement, "helper loadGiftCircle idx={0}", networks.gift.Position(config.giftSteps.circle.size()));
    // Asked beside the rotation and without a callback, so its result does not decide what cb
    // hears.
    if (isFirstShowGift) AdSource{networks.Admob(), AdKind::Gift}.Load(placement);
    LoadFirst(networks.gift.Order(config.giftSteps), &AdNetworks::ForGift, placement, cb);
    // Values 2 and 3 open a second ad beside a rewarded one.
    if (config.full2TypeShow == 2 || config.full2TypeShow == 3) loadFull2(placement, level);
}

// Readiness

bool FullScreenLoads::IsAnyLoaded(StepLists steps, bool isAll, Resolve resolve, const std::string& placement) const {
    // steps is a copy, so dropping its repeat list leaves the settings as they are.
    if (!isAll && !steps.circle.empty()) steps.repeat.clear();
    return std::ranges::any_of(AdRotation().Order(steps),
                               [&](int code) { return (networks.*resolve)(code).Loaded(placement) > 0; });
}

bool FullScreenLoads::isFull4Show(const std::string& placement, bool isAll) const {
    return IsAnyLoaded(config.fullSteps, isAll, &AdNetworks::ForReadiness, placement);
}

bool FullScreenLoads::hasFullLoaded(const std::string& placement, bool incluseImg) const {
    StepLists steps = config.fullSteps;
    if (!incluseImg) {
        std::erase(steps.circle, AdmobLow);
        std::erase(steps.repeat, AdmobLow);
    }
    return IsAnyLoaded(steps, true, &AdNetworks::ForReadiness, placement);
}

bool FullScreenLoads::isFull24Show(const std::string& placement) const {
    const StepLists& steps = config.full2Steps;
    const auto isReady = [&](const std::vector<int>& codes) {
        return IsAnyLoaded({codes, {}}, true, &AdNetworks::ForReadiness, placement);
    };
    // The lists are asked apart so that the log can tell which one had the ad: m for the circle, r
    // for the repeat list, f for neither.
    const char* found = isReady(steps.circle) ? "m" : isReady(steps.repeat) ? "r" : nullptr;
    LogAds("full", placement, "helper isFull24Show {0} true = {1}", found ? found : "f", steps.Text());
    return found;
}

bool FullScreenLoads::isGift4Show(const std::string& placement, bool isAll) const {
    if (config.isDisableAds(AdGroup::Rewarded)) LogAds("gift", placement, "helper isGift4Show is dis");
    // An owed reward counts as ready even with rewarded ads off, because showGift pays it without
    // opening an ad.
    return AdStage::rewardsOwed > 0 || (!config.isDisableAds(AdGroup::Rewarded) &&
                                        IsAnyLoaded(config.giftSteps, isAll, &AdNetworks::ForGift, placement));
}
