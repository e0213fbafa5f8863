#include "sdk/ads/shows/full_screen_loads.h"

#include <algorithm>
#include <utility>

#include "sdk/ads/base/ad_clock.h"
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
    const auto pending = std::make_shared<std::optional<AdCallBack>>(std::move(cb));
    const auto finish = [pending](AD_State state) {
        if (*pending) Answer(*std::exchange(*pending, std::nullopt), state);
    };
    const auto attempt = [=, self = Ref<FullScreenLoads>(this)](int code, std::function<void()> next) {
        if (!self) return;
        const AdSource source = (self->networks.*resolve)(code);
        source.Load(placement, [=, askedAt = AdClock::Now()](AD_State state) {
            if (state == AD_LOAD_OK || state == AD_LOAD_FROM_EXIST) return finish(AD_LOAD_OK);
            if (self && AdClock::Now() - std::max(askedAt, self->resumedAt) >= longestWait)
                self->networks.Rate(source, false);
            if (*pending) next();
        });
    };
    std::vector<int> ordered;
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
    if (request.typeImg & 1) native.Load(placement);
    if (loadsLowFloor) lowFloor.Load(placement);
    if (request.typeImg > 0) return;

    const bool isFirstAd = placement == AdsBase::PLFullSplash;
    if (!isFirstAd || UsesRotation(isNewlogFirtOpen % 20)) {
        LoadFirst(networks.full.Order(networks.FullSteps(request.level)), &AdNetworks::ForFullLoad, placement,
                  request.callback);
        if (pacing.checkShowLogicFullRw(30)) loadFullRwCircle(placement);
    }

    const bool loadsSecond = request.level >= config.full2LevelStart &&
                             (config.full2TypeShow == 1 || config.full2TypeShow == 3) &&
                             (!isFirstAd || UsesRotation(isNewlogFirtOpen));
    if (loadsSecond) loadFull2(placement, request.level);

    const bool firstAdIsNative = isFirstAd && (isNewlogFirtOpen == 24 || isNewlogFirtOpen == 4);
    if ((!loadsLowFloor && !loadsSecond) || firstAdIsNative) native.Load(placement);
}

std::string FullScreenLoads::Full2Placement(const std::string& placement) {
    if (placement.starts_with("full_2_")) return placement;
    const bool hasPrefix = placement.starts_with("full_") || placement.starts_with("gift_");
    return "full_2_" + placement.substr(hasPrefix ? 5 : 0);
}

void FullScreenLoads::loadFull2(const std::string& placement, int level, AdCallBack cb) {
    if (config.isDisableAds(AdGroup::Interstitials) || level < config.full2LevelStart ||
        pacing.countFullShowOfDay <= 0 || pacing.checkShowFull2(level, true) < Pace::Now ||
        config.full2Steps.circle.empty())
        return Answer(cb, AD_LOAD_FAIL);
    LoadFirst(networks.full2.Order(config.full2Steps), &AdNetworks::ForFull2, Full2Placement(placement), cb);
}

void FullScreenLoads::loadFullRw4ThisTurn(const std::string& placement, int level, AdCallBack cb) {
    if (!isinitCall) return;
    if (config.isDisableAds(AdGroup::Interstitials) || PlayerTime::Now().counSessionGame < config.fullSessionStart ||
        level < config.fullLevelStart || pacing.countFullShowOfDay <= 0)
        return Answer(cb, AD_LOAD_FAIL);
    loadFullRwCircle(placement);
}

void FullScreenLoads::loadFullRwCircle(const std::string& placement) {
    const int type = config.fullRwType;
    std::vector<int> codes = {type == 0 || type == 2 ? AdmobRwInter : AdmobRwRw};
    if (type == 2) codes.push_back(AdmobRwRw);
    if (type == 3 || type == 4) codes.push_back(AdmobRwInter);
    LoadFirst(codes, &AdNetworks::ForFullLoad, placement);
}

void FullScreenLoads::loadGift4ThisTurn(const std::string& placement, int level, AdCallBack cb) {
    if (!isinitCall || config.isDisableAds(AdGroup::Rewarded) || pacing.countGiftShowOfDay <= 0) return;
    if (isFirstShowGift) AdSource{networks.Admob(), AdKind::Gift}.Load(placement);
    LoadFirst(networks.gift.Order(config.giftSteps), &AdNetworks::ForGift, placement, cb);
    if (config.full2TypeShow == 2 || config.full2TypeShow == 3) loadFull2(placement, level);
}

// Readiness

bool FullScreenLoads::IsAnyLoaded(StepLists steps, bool isAll, Resolve resolve, const std::string& placement) const {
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
    return IsAnyLoaded(config.full2Steps, true, &AdNetworks::ForReadiness, placement);
}

bool FullScreenLoads::isGift4Show(const std::string& placement, bool isAll) const {
    return AdStage::rewardsOwed > 0 || (!config.isDisableAds(AdGroup::Rewarded) &&
                                        IsAnyLoaded(config.giftSteps, isAll, &AdNetworks::ForGift, placement));
}
