/*
 * Opens interstitials and rewarded ads, with an optional second interstitial beside or after the
 * first. A request passes the off switches, the stage and the pacing rules; then a list of codes,
 * from a rotation or an image list, is searched until Start gets one onto the stage. The stage
 * later calls onEnded, which informs pacing and may open the second ad; WantsSecond decides
 * whether that one comes at once or after the close. The first ad must be on the stage before its
 * second is tried, since the second joins the open call. When nothing is ready, a preload is
 * started for the next request.
 */
#include "sdk/ads/shows/full_screen_shows.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/text_case.h"
#include "engine/platform/http.h"
#include "sdk/ads/base/ad_log.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/ads/base/game_around_ads.h"
#include "sdk/analytics/fir_helper.h"

using namespace AdCode;

namespace {

// Seconds until a full-screen native can be closed
Setting<int> timeCloseNative{"cf_time_close_ntfull", 5}, timeCloseSecondNative{"cf_time_close_ntfull2", 3};
constexpr int timeCloseSplashNative = 3;

/// By number, from 1.
const std::vector<int> imageLists[] = {
    {AdmobNative},
    {AdmobLow},
    {MaxMy},
    {AdmobNative, FacebookNative, AdmobLow, MaxMy},
    {Admob, AdmobNative, FacebookNative, AdmobLow, MaxMy},
    {FacebookNative},
    {FacebookNative, AdmobNative},
};
// Counted from 1, so this is the list of AdmobNative, FacebookNative, AdmobLow and MaxMy.
constexpr int defaultImageList = 4;

/// The first ad of a start or a return, which most pacing rules leave alone.
bool IsSplash(const std::string& placement) {
    return placement == AdsBase::PLFullSplash || placement == AdsBase::PLFullResume;
}

bool IsOffline() { return Http::NetworkReachability() == Reachability::None; }

// Logs the reason and hands back the answer, so that a refusal is a single return for bool and
// GiftResult alike.
template <class Answer>
Answer Refused(const std::string& placement, std::string_view reason, Answer answer) {
    FullScreenShows::LogRefusal(placement, reason);
    return answer;
}
constexpr const char *anotherAdIsOpen = "another ad is open", *noAdIsReady = "no network has one ready";

std::string_view FullReason(Pace pace, bool isSplash) {
    if (pace == Pace::SpentToday) return "today has no more (fullTotalOfday, cf_day_active)";
    if (pace == Pace::TooEarly || isSplash) return "too soon after the last ad (fullDeltatime, fullAfterGift)";
    return "the player is too new (fullLevelStart, fullSessionStart, fullTimeStart)";
}

}  // namespace

void FullScreenShows::LogRefusal(const std::string& placement, std::string_view reason) {
    LogDebug(Format("ads {0} does not show: {1}", placement, reason));
}

// Interstitials

bool FullScreenShows::showFull(FullAdRequest request) {
    // The request is a copy that PassesRules may change: a placement's rule sets its image list.
    // This has to come before the pace is applied, which can replace that list.
    if (!PassesRules(request)) return false;

    const bool isSplash = IsSplash(request.placement);
    FullLoadRequest preload{request.placement, isSplash, request.level, 0, request.ischecknumover, {}};
    const Pace pace = pacing.checkShowFull(isSplash, request.level, request.isCheckDeltaTime);
    // This refusal passes with time, so an ad is fetched for a later request.
    if (pace == Pace::TooEarly) loads.loadFull4ThisTurn(preload);
    if (pace != Pace::Now && pace != Pace::ImageOnly)
        return Refused(request.placement, FullReason(pace, isSplash), false);

    // No second ad, and no rotation either: a request that already has an image list keeps it, any
    // other gets list 4.
    if (pace == Pace::ImageOnly) {
        request.isAllowShow2 = false;
        if (request.typeShowImg.isRotation()) request.typeShowImg = defaultImageList;
    } else if (pacing.checkShowLogicFullRw()) {
        // Starts from a blank choice, which drops even an image list set by a placement's rule,
        // and then puts the rewarded kinds for fullRwType in front.
        request.typeShowImg = {};
        request.typeShowImg.rewardedInFront = config.fullRwType;
    }

    FIRhelper::logEvent("show_ads_full_call");
    if (isSplash) FIRhelper::logEvent("show_ads_full_resume_call");
    coordinator.levelCurr4Full = request.level;
    // Handed to pacing when the ad starts and again when it ends. typeShowOnPlaying 2 is tested
    // first, so such an ad gets Clocks::None even if the pace allowed images only.
    const Clocks clocks = request.typeShowOnPlaying == 2 ? Clocks::None
                          : pace == Pace::ImageOnly      ? Clocks::ImageOnly
                                                         : Clocks::All;
    if (showFullCircle(request, clocks)) {
        CBShowFullGift(1);
        return true;
    }

    if (IsOffline()) FIRhelper::logEvent("show_ads_full_fail_not_con");
    // The splash has loading rules of its own in loadFull4ThisTurn. Under the default placement
    // this preload goes through the rotation.
    if (preload.placement == AdsBase::PLFullSplash) preload.placement = AdsBase::PLFullDefault;
    loads.loadFull4ThisTurn(preload);
    return Refused(request.placement, noAdIsReady, false);
}

/// The order matters: a call that a later rule refuses has been counted. A placement's rule chooses its image list.
bool FullScreenShows::PassesRules(FullAdRequest& request) {
    const auto refuse = [&](std::string_view reason) { return Refused(request.placement, reason, false); };
    if (config.isDisableAds(AdGroup::Interstitials)) return refuse("interstitials are off (maskAdsStatus)");
    if (request.typeShowOnPlaying >= 1 && config.fullShowPlaying != 1) return refuse("not in play (fullShowPlaying)");
    // MakeRoom can end a stuck ad, so it follows the checks that change nothing. It comes before
    // CountFullCall, so that a call refused because of an open ad is not counted.
    if (!stage.MakeRoom()) return refuse(anotherAdIsOpen);
    // Tested from the left, so a splash or a request without ischecknumover does not reach the
    // counter.
    if (request.ischecknumover && !IsSplash(request.placement) && !pacing.CountFullCall(request.level))
        return refuse("too few calls since the last one (defaultFullNumover, interval_showfull, cf_day_active)");
    if (!pacing.PassesLoseRule(request.level, request.countLose)) return refuse("too few losses (deltaLose)");

    const AdCfPlacement* rule = coordinator.getCfAdsPlacement(request.placement, -1);
    if (rule && rule->flagShow <= 0) return refuse(forbiddenByRule);
    // flagShow is the image list's number plus one: 5 gives list 4, and 1 gives 0, the rotation.
    if (rule) request.typeShowImg = rule->flagShow - 1;
    return true;
}

// A forecast that leaves the state alone: IsBusy stands in for MakeRoom and IsNextCallEnough for
// CountFullCall, so asking neither ends a stuck ad nor uses up a call. The lose rule and the
// placement's rule are not asked, so showFull may still refuse after a true.
bool FullScreenShows::checkFullWillShow(const FullAdRequest& request) const {
    const bool isSplash = IsSplash(request.placement);
    if (config.isDisableAds(AdGroup::Interstitials) || stage.IsBusy()) return false;
    if (request.typeShowOnPlaying >= 1 && config.fullShowPlaying != 1) return false;
    if (request.ischecknumover && !isSplash && !pacing.IsNextCallEnough(request.level)) return false;
    const Pace pace = pacing.checkShowFull(isSplash, request.level, true);
    return (pace == Pace::Now || pace == Pace::ImageOnly) && loads.isFull4Show(request.placement, true);
}

bool FullScreenShows::showFullCircle(const FullAdRequest& request, Clocks clocks) {
    const StepLists& steps = networks.EnterFullSteps(request.level);
    const int imageList = request.typeShowImg.imageList;
    std::vector<int> codes = imageList > 0 ? imageLists[imageList - 1] : networks.full.Order(steps);
    const std::vector<int> inFront = RewardedKindsInFront(request.typeShowImg.rewardedInFront);
    // The list must be final before the search below, because ReliableFirst returns places in it.
    codes.insert(codes.begin(), inFront.begin(), inFront.end());

    // The first ad waits a moment when a second one is to open beneath it.
    const bool isDelayShow = !full2WillShow(request.placement, request.level).empty();
    const FullShowOptions options{
        .timeDelay = request.isWaitAd ? 1.f : 0.f,
        .timeNtDl = isDelayShow ? 100 : 0,
        .isHideBtClose = request.isHideBtClose,
        .timeClose = request.placement == AdsBase::PLFullSplash ? timeCloseSplashNative : timeCloseNative.Get()};
    // An image list is not part of the circle, so its search is given a circle of size 0.
    return networks.full.Search(codes, networks.ReliableFirst(codes, &AdNetworks::ForFullShow),
                                imageList > 0 ? 0 : steps.circle.size(),
                                [&](int code) { return StartFull(code, request, options, clocks); });
}

std::vector<int> FullScreenShows::RewardedKindsInFront(int fullRwType) const {
    switch (fullRwType) {
        case 0:
            return {AdmobRwInter};
        case 1:
            return {AdmobRwRw};
        case 2:
            return {AdmobRwInter, AdmobRwRw};
        case 3:
            return {AdmobRwRw, AdmobRwInter};
        case 4:
            break;
        default:
            return {};
    }
    // Type 4 also puts the rewarded ads of Iron and Max in front, each if its network is in the
    // circle; the repeat list does not count. With Max alone the result is MaxGift, AdmobRwRw,
    // AdmobRwInter.
    std::vector<int> codes;
    for (auto [network, gift] : {std::pair{Iron, IronGift}, {Max, MaxGift}})
        if (std::ranges::count(config.fullSteps.circle, network)) codes.push_back(gift);
    codes.insert(codes.end(), {AdmobRwRw, AdmobRwInter});
    return codes;
}

bool FullScreenShows::StartFull(int code, const FullAdRequest& request, const FullShowOptions& nativeOptions,
                                Clocks clocks) {
    const AdSource source = networks.ForFullShow(code);
    if (source.Loaded(request.placement) < 1) return false;
    const std::string network = source.NetName();
    FullShowOptions options = nativeOptions;
    // A full-screen native gets timeNtDl as it is. For other kinds it is turned into seconds and
    // added to the delay: a 1 s wait and 100 ms give 1.1 s. options is a copy made for this code,
    // so the next code tried does not add it twice.
    if (!IsFullScreenNative(source.kind)) options.timeDelay += float(options.timeNtDl) / 1000;

    // The end handler keeps its own copy of this, because it runs when the request may be gone.
    const Second second{.placement = FullScreenLoads::Full2Placement(request.placement),
                        .level = request.level,
                        .followsInterstitial = true,
                        .isAllowed = request.isAllowShow2,
                        .isHideBtClose = request.isHideBtClose,
                        .isAutoCloseWhenClick = true,
                        .isWaitAd = request.isWaitAd,
                        .ischecknumover = request.ischecknumover,
                        .isDuringPlay = request.typeShowOnPlaying > 0};
    const auto onEnded = [this, clocks, second](AdStage::Next next, bool) {
        pacing.setTimeShowFull(clocks);
        // When the stage has given an ad up, AfterClose yields Game and no second ad follows. Here
        // the first ad has closed, so the second gets no native delay and no network to avoid.
        if (next == AdStage::Next::SecondAd && WantsSecond(second, true)) showFull2(second, 0, "");
    };
    // Nothing below may run for an ad that did not start: counters and pacing would take a failed
    // try for a shown ad.
    if (!Start(source, request.placement, options, request.isWaitAd, {.onEnded = onEnded}, request.callback))
        return false;

    isShowFulled = true;
    pacing.OnFullStarted(clocks, IsRewarded(source.kind));
    // An interstitial is counted by its network, any other kind by its code with the sign turned.
    counter.CountFull(request.placement, source.kind == AdKind::Full ? source.adapter->adsType : -code);
    if (IsSplash(request.placement)) FIRhelper::logEvent("show_ads_full_resume");
    // Comes after Start, since a second ad needs the call that the first one opens.
    ShowSecondAtOnce(second, network);
    counter.AddPoints(AdKind::Full);
    return true;
}

// Rewarded ads

GiftResult FullScreenShows::showGift(const GiftRequest& request) {
    const auto refuse = [&](std::string_view reason, GiftResult result) {
        return Refused(request.placement, reason, result);
    };
    const auto log = [&](std::string_view text, const auto&... values) {
        LogAds("gift", request.placement, text, values...);
    };
    // A reward that is owed gets past the off switch, since it is paid below without an ad.
    if (config.isDisableAds(AdGroup::Rewarded) && AdStage::rewardsOwed <= 0) {
        log("helper showGift is dis");
        return refuse("rewarded ads are off (maskAdsStatus)", GiftResult::Disabled);
    }
    if (!stage.MakeRoom("ads gift " + request.placement + " helper showGift")) {
        log("helper showGift is ads showing");
        return refuse(anotherAdIsOpen, GiftResult::AnotherAdShowing);
    }
    // Stands before the pacing rules, so that a debt is paid whatever the gap or the daily limit,
    // and no ad is counted for it.
    if (stage.PayOwed(request.callback)) return GiftResult::Showing;
    coordinator.levelCurr4Gift = request.level;

    const Pace pace = pacing.checkShowGift();
    if (pace != Pace::Now) log("helper showGift checkShowGift={0}", int(pace));
    if (pace == Pace::TooEarly) {
        loads.loadGift4ThisTurn(request.placement, request.level);
        return refuse("too soon after the last one (giftDeltatime)", GiftResult::Paced);
    }
    if (pace != Pace::Now) return refuse("today has no more (giftTotalOfday)", GiftResult::Paced);

    log("helper showGift lv={0}", request.level);
    FIRhelper::logEvent("show_ads_reward_call");
    if (showGiftCircle(request)) {
        CBShowFullGift(2);
        return GiftResult::Showing;
    }

    // The exchange clears the flag before the preload below, which then no longer asks AdMob
    // directly. It also limits the first_notok event to one for each time the flag is set. Offline
    // the flag stays, because the failure says nothing about the networks.
    if (IsOffline())
        FIRhelper::logEvent("show_ads_reward_fail_not_con");
    else if (std::exchange(loads.isFirstShowGift, false))
        FIRhelper::logEvent("show_ads_reward_first_notok");
    loads.loadGift4ThisTurn(request.placement, request.level);
    return refuse(noAdIsReady, GiftResult::NoAd);
}

bool FullScreenShows::showGiftCircle(const GiftRequest& request) {
    const bool sharesNetworkWithSecond =
        checkAdShowIsSame(full2WillShow(request.placement, request.level), giftWillShow(request.placement));
    // The waits add up: 0.1 s if the second ad would come from the same network and 1 s for
    // isShowWait, so 1.1 s at most.
    const float delay = (sharesNetworkWithSecond ? 0.1f : 0.f) + (request.isShowWait ? 1.f : 0.f);
    // A high-priority AdMob ad goes before the rotation. If it does not start, the rotation still
    // gets its turn.
    if (HasHighPriorityGift(request.placement)) {
        LogAds("gift", request.placement, "helper showGiftCircle show admob high priority");
        if (StartGift({networks.Admob(), AdKind::Gift}, request, delay, true)) return true;
    }
    const std::vector<int> codes = networks.gift.Order(config.giftSteps);
    LogAds("gift", request.placement, "helper showGiftCircle idxgiftShowCircle={0}",
           networks.gift.Position(config.giftSteps.circle.size()));
    return networks.gift.Search(codes, networks.ReliableFirst(codes, &AdNetworks::ForGift),
                                config.giftSteps.circle.size(),
                                [&](int code) { return StartGift(networks.ForGift(code), request, delay, false); });
}

bool FullScreenShows::StartGift(AdSource source, const GiftRequest& request, float timeDelay, bool isHighPriority) {
    if (source.Loaded(request.placement) < 1) return false;
    const std::string network = source.NetName();
    const Second second{.placement = FullScreenLoads::Full2Placement(request.placement),
                        .level = request.level,
                        .followsInterstitial = false,
                        .isAllowed = request.isAllowShow2,
                        .isHideBtClose = request.isHideBtClose,
                        .isAutoCloseWhenClick = request.isautoClosentfullwhenClick,
                        .isWaitAd = true};
    // The lambda is mutable because it renews the level when the ad ends: levelCurr4Full may have
    // changed since the request, and the second ad is an interstitial.
    const auto onEnded = [this, isHighPriority, second = second](AdStage::Next next, bool) mutable {
        pacing.OnGiftEnded(isHighPriority);
        second.level = coordinator.levelCurr4Full;
        if (next == AdStage::Next::SecondAd && WantsSecond(second, true)) showFull2(second, 0, "");
    };
    if (!Start(source, request.placement, {.timeDelay = timeDelay}, request.isShowWait,
               {.isGift = true, .onEnded = onEnded}, request.callback))
        return false;

    pacing.OnGiftStarted();
    counter.CountGift(request.placement, source.adapter->adsType, isHighPriority);
    counter.AddPoints(AdKind::Gift);
    ShowSecondAtOnce(second, network);
    return true;
}

bool FullScreenShows::HasHighPriorityGift(const std::string& placement) const {
    // Loaded gives a number, not a yes or no: elsewhere 1 or more means ready, here exactly 2 is
    // needed.
    return coordinator.statusLogicIron >= 1 && AdSource{networks.Admob(), AdKind::Gift}.Loaded(placement) == 2;
}

// Names the network that showGiftCircle is likely to use: the high-priority ad first, then the
// first loaded one in the rotation. Reliability is left out, so it is an estimate. Empty when
// nothing is loaded.
std::string FullScreenShows::giftWillShow(const std::string& placement) const {
    if (HasHighPriorityGift(placement)) return "admob";
    for (int code : networks.gift.Order(config.giftSteps))
        if (const AdSource source = networks.ForGift(code); source.Loaded(placement) > 0) return source.NetName();
    return {};
}

// The second interstitial

bool FullScreenShows::WantsSecond(const Second& second, bool isAfterClose) const {
    // full2TypeShow 1, 2 and 3 open the second ad at once after an interstitial, a rewarded ad or
    // both; 4, 5 and 6 mean the same after the close. fullFlagFor2vscl must also hold the bit of
    // the first ad's kind. With type 6 and flag 1, an interstitial that has closed gets its second
    // ad, and a rewarded one does not, since 1 & 2 is 0.
    const int own = second.followsInterstitial ? 1 : 2, both = 3, offset = isAfterClose ? 3 : 0;
    return second.isAllowed && (config.fullFlagFor2vscl & own) &&
           (config.full2TypeShow == own + offset || config.full2TypeShow == both + offset);
}

void FullScreenShows::ShowSecondAtOnce(const Second& second, const std::string& firstNetwork) {
    if (WantsSecond(second, false)) return showFull2(second, 2000, firstNetwork);
    // Also logged when the second ad is to wait for the close. For an allowed one after an
    // interstitial, full2TypeShow 4 and fullFlagFor2vscl 3 give check_full_2_f0True4_3.
    FIRhelper::logEvent4CheckErr(Format("check_full_2_f{0}{1}{2}_{3}", second.followsInterstitial ? 0 : 9,
                                        second.isAllowed ? "True" : "False", config.full2TypeShow,
                                        config.fullFlagFor2vscl));
}

void FullScreenShows::showFull2(const Second& second, int timeNtDl, const std::string& firstNetwork) {
    const auto log = [&](std::string_view text, const auto&... values) {
        LogAds("full", second.placement, text, values...);
    };
    // The refusals are told apart by their events, f1 to f4, since this method returns nothing to
    // the code that opened the first ad.
    if (config.isDisableAds(AdGroup::Interstitials)) return FIRhelper::logEvent4CheckErr("check_full_2_f1");
    if (second.isDuringPlay) {
        log("helper showFull2 typeShowOnPlaying>0");
        return FIRhelper::logEvent4CheckErr("check_full_2_f2");
    }
    coordinator.levelCurr4Full = second.level;

    const Pace pace = pacing.checkShowFull2(second.placement, second.level);
    if (pace == Pace::TooEarly) loads.loadFull2(second.placement, second.level);
    if (pace != Pace::Now) {
        log("helper showFull2 checkShowFull2={0}", int(pace));
        return FIRhelper::logEvent4CheckErr("check_full_2_f3");
    }
    // CountFull2Call comes last because it changes the count: a call that is switched off, during
    // play or at the wrong pace does not reach it.
    if (second.ischecknumover && !pacing.CountFull2Call(second.placement))
        return FIRhelper::logEvent4CheckErr(Format("check_full_2_f4_{0}", config.full2Numover));

    FIRhelper::logEvent("show_ads_full2_call");
    LogDebug(Format("ads full helper showFull2 call isHideBtClose={0}", second.isHideBtClose));
    log("helper showFull2 show");
    if (showFull2Circle(second, timeNtDl, firstNetwork)) return CBShowFullGift(1);
    if (IsOffline()) FIRhelper::logEvent("show_ads_full2_fail_not_con");
    loads.loadFull2(second.placement, second.level);
}

bool FullScreenShows::showFull2Circle(const Second& second, int timeNtDl, const std::string& firstNetwork) {
    LogAds("full", second.placement,
           "helper showFull2Circle idxFull2ShowCircle={0}-type={1} isadmob={2}-autoclose={3} isShowWait={4} "
           "timeNtdl={5} isHideBtClose={6}",
           networks.full2.Position(config.full2Steps.circle.size()), config.full2TypeShow, bool(networks.Admob()),
           second.isAutoCloseWhenClick, second.isWaitAd, timeNtDl, second.isHideBtClose);
    // Without AdMob there is no second ad, even if another network in the list has one.
    if (!networks.Admob()) return false;
    std::vector<int> codes = networks.full2.Order(config.full2Steps);
    // These two get another try at the end of the list if they are in it: AdmobNative, AdmobLow
    // becomes AdmobNative, AdmobLow, AdmobNative.
    for (int native : {AdmobNative, MaxMy})
        if (std::ranges::count(codes, native)) codes.push_back(native);

    const std::string& placement = second.placement;
    const FullShowOptions options{.timeDelay = second.isWaitAd ? 1.f : 0.f,
                                  .isShow2 = true,
                                  .isDelay = true,
                                  .timeNtDl = timeNtDl,
                                  .isHideBtClose = second.isHideBtClose,
                                  .timeClose = timeCloseSecondNative,
                                  .isAutoCloseWhenClick = second.isAutoCloseWhenClick};
    // The flag is captured by value, because second is a reference that need not live until the ad
    // ends.
    const auto onEnded = [this, followed = second.followsInterstitial](AdStage::Next, bool) {
        pacing.OnFull2Ended(followed);
    };
    // AdMob cannot open two of its own interstitials at once.
    const bool isAdmobOpen = config.full2TypeShow < 4 && checkAdShowIsSame(firstNetwork, "admob");

    return networks.full2.Search(codes, networks.ReliableFirst(codes, &AdNetworks::ForFull2),
                                 config.full2Steps.circle.size(), [&](int code) {
                                     const AdSource source = networks.ForFull2(code);
                                     // AdmobLow is passed over while an AdMob ad is still open
                                     // beneath, which is possible with full2TypeShow below 4. From
                                     // 4 on the first ad has closed. AdmobNative is not held back.
                                     if (source.Loaded(placement) < 1 || (code == AdmobLow && isAdmobOpen))
                                         return false;
                                     // No callback is given: the second ad joins the open call,
                                     // which already has its caller.
                                     if (!Start(source, placement, options, second.isWaitAd, {.onEnded = onEnded}))
                                         return false;
                                     isShowFulled = true;
                                     pacing.OnFull2Started();
                                     counter.CountFull2(code);
                                     return true;
                                 });
}

/// The network of the second ad that is ready; empty also for the natives of AdMob and MAX, which need no head start.
std::string FullScreenShows::full2WillShow(const std::string& placement, int level) const {
    if (pacing.checkShowFull2(placement, level) != Pace::Now || !networks.Admob() || config.full2TypeShow <= 0)
        return {};
    // The first loaded code in the rotation decides. Any name makes showFullCircle delay its ad by
    // 100 ms; showGiftCircle delays only when the name belongs to its own network.
    for (int code : networks.full2.Order(config.full2Steps)) {
        const AdSource source = networks.ForFull2(code);
        if (source.Loaded(placement) < 1) continue;
        if (code == AdmobNative || code == MaxMy) return {};
        if (code == MaxMyOpen) return source.NetName();
        // Both words stand in the families of checkAdShowIsSame, so that the result can be
        // compared there.
        return IsFullScreenNative(source.kind) ? "fb" : "admob";
    }
    return {};
}

// The second name picks the family, and the first must contain a word of that same family.
// "Google" and "admob" match, "fb" and "admob" do not. Names outside the table do not match, even
// when they are equal.
bool FullScreenShows::checkAdShowIsSame(std::string_view namefg1, std::string_view fullgiftadnet) {
    static const std::vector<const char*> families[] = {
        {"google", "admob", "admanager"}, {"applovin", "max"},   {"fb", "facebook", "meta"}, {"mintegral"},
        {"pangle", "bytedance"},          {"vungle", "liftoff"},
    };
    const auto isIn = [](const std::string& name, const std::vector<const char*>& family) {
        return std::ranges::any_of(family, [&](const char* word) { return name.find(word) != name.npos; });
    };
    const std::string first = LowerCase(namefg1, "en"), other = LowerCase(fullgiftadnet, "en");
    for (auto& family : families)
        if (isIn(other, family)) return isIn(first, family);
    return false;
}

// Onto the stage

bool FullScreenShows::Start(AdSource source, const std::string& placement, const FullShowOptions& options,
                            bool isWaitAd, AdStage::Ad ad, AdCallBack callback) {
    ad.adsType = source.adapter->adsType;
    // Captures by reference, so it may be called during Open but not after this method has
    // returned.
    ad.start = [&](const AdShowRef& show) { return source.adapter->Show(show); };
    ad.onShown = [this] { HideCovers(); };
    // The handler that was passed in is copied into the new one before ad.onEnded is overwritten.
    ad.onEnded = [this, source, onEnded = ad.onEnded](AdStage::Next next, bool hasShown) {
        // Must come before onEnded, which may open a second ad whose Start brings up the wait
        // cover; hiding later would take that cover away. It also clears the cover of an ad that
        // ended without appearing.
        HideCovers();
        networks.Rate(source, hasShown);
        // The request that ends a stuck ad must not find the gap begun anew.
        if (next != AdStage::Next::Request) onEnded(next, hasShown);
    };
    // A show that does not start counts against its source at once. The covers are raised further
    // down, so there is nothing to hide here.
    if (!stage.Open({source.kind, placement, options}, std::move(ad), std::move(callback))) {
        networks.Rate(source, false);
        return false;
    }
    showTransFullGift();
    if (isWaitAd && GameAroundAds::Instance) GameAroundAds::Instance->showWait4ShowFull();
    return true;
}

/// The backdrop's first child comes back after a second, if something has shown the backdrop by then.
void FullScreenShows::showTransFullGift() {
    if (!bgFullGift) return;
    bgFullGift->Hide();
    // Without a child, front() below would be undefined.
    if (bgFullGift->Children().empty()) return;
    Object* child = bgFullGift->Children().front().get();
    child->Hide();
    AdsProcessCB::Enqueue(child, [child] { child->SetShown(child->Parent()->IsActive()); }, 1);
}

// Runs when an ad appears and again when it ends, so a second call must do no harm. Either cover
// may be absent.
void FullScreenShows::HideCovers() {
    if (bgFullGift) bgFullGift->Hide();
    if (GameAroundAds::Instance) GameAroundAds::Instance->closeWaitShowFull();
}
