/*
 * Decides when the first ad of a start is tried and which kind it is. Two ways lead to
 * doShowFirst: checShowFirst at the end of the splash, and the watch that Update runs each frame.
 * The watch's clock is also its switch, since EndWatch sets it to a value at which Update no
 * longer calls Watch. doShowFirst turns the configured rule into a choice, and showAppOpenAdFirst
 * tries the ads in that order while the game is frozen. onFirstAdShow closes both ways for good.
 */
#include "sdk/startup/first_ad.h"

#include <utility>

#include "engine/base/format.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/scene.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/ads/base/game_around_ads.h"
#include "sdk/ads/game_ads_helper_bridge.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/play_sessions.h"

namespace {
Setting<int> firstSessionWithAd{"cf_show_first_open", 1};
// Compared with the session count like the setting above; the default of 1000 keeps the second
// slot out of use until that session.
Setting<int> firstSessionWithSecondSlot{"cf_ss_show2_first", 1000};

bool IsInterstitialReady() { return AdsHelper::Instance->isFull4Show(AdsBase::PLFullSplash, true); }

void LogAttempt(int reason) { LogDebug(Format("mysdk: sdkmanager doShowFirst Update{0}", reason)); }
}  // namespace

bool FirstAd::showAppOpenAdFirst(int flagShow, bool low2) {
    const std::string placement = AdsBase::PLFullSplash;
    LogDebug(Format("mysdk: ads open GameHelper showAppOpenAdFirst isAlowShowAppOpenAd={0} flagShow={1} low2={2}",
                    int(GameHelper::Instance->isAlowShowAppOpenAd), flagShow, int(low2)));
    // A veto holds for one call: the flag is set back to true here, whatever comes of the try.
    const bool isVetoed = !std::exchange(GameHelper::Instance->isAlowShowAppOpenAd, true);
    AdsHelper* ads = AdsHelper::Instance.Get();
    if (isVetoed || !ads || ads->isShowOpenAds(true) < 1) return false;

    if ((flagShow == 1 || flagShow == 2) && ads->showFullLowPriority(placement, GameAroundAds::OnAdState)) return true;
    // The image type counts from flag 3: flag 3 gives 0 and 5 gives 2, while flag 2 gives -1.
    const FullAdRequest request{.placement = placement,
                                .level = GameRes::LevelCommon(),
                                .callback = GameAroundAds::OnAdState,
                                .isCheckDeltaTime = false,
                                .isAllowShow2 = low2,
                                .typeShowImg = flagShow - 3,
                                .ischecknumover = false};
    // Flag 2 arrives here once the low-priority ad has failed; flag 1 goes straight on to the
    // app-open ad.
    if (flagShow >= 2 && ads->showFull(request)) return true;
    GameAroundAds::Instance->currPlacement = placement;
    return GameAdsHelperBridge::Instance && GameAdsHelperBridge::Instance->ShowAppOpenAd(placement);
}

void FirstAd::Begin() {
    // A missing helper counts as 0 and ends the watch, which matters because Watch uses the helper
    // without asking.
    const int answer = AdsHelper::Instance ? AdsHelper::Instance->isShowOpenAds(true) : 0;
    if (answer >= 2) return;
    LogDebug(Format("mysdk: sdkmanager ads open isshowopen={0}", answer));
    EndWatch();
}

void FirstAd::Update() {
    if (tcheckFirstShow < watchOver) Watch();

    // The cover stands for a second before a first interstitial.
    if (timeCount4ShowFirstAds && (*timeCount4ShowFirstAds += gameTime.realDelta) >= 1) {
        // Cleared before the try, so that it is made once. The count uses real time and so goes on
        // while the game is held.
        timeCount4ShowFirstAds.reset();
        LogAttempt(5);
        // doShowFirst can return false without touching the cover, namely when no first ad is
        // allowed any more.
        if (!doShowFirst()) GameAroundAds::Instance->cover->Hide();
        // Released only after the try, so the hold overlaps with the freeze of an ad that shows.
        coverHold.reset();
    }
}

// The watch

void FirstAd::Watch() {
    constexpr float checkSeconds = 0.5f;
    const ObjectAdsCf& config = AdsHelper::Instance->currConfig;
    const auto duration = float(config.OpenAdTimeWaitShowFirst);
    if (tcheckFirstShow >= duration) return;
    tcheckFirstShow += gameTime.realDelta;
    if (AdsHelper::Instance->shows.isShowFulled) return EndWatch();

    // The frame that reaches the limit is checked even if the last check was under half a second
    // ago. With a limit of 10 and a check at 9.8, the frame at 10.01 still counts.
    const bool isLastCheck = tcheckFirstShow >= duration;
    if (tcheckFirstShow - tpreCheck < checkSeconds && !isLastCheck) return;
    tpreCheck = tcheckFirstShow;
    // The clock has already moved on, so the splash uses up waiting time. If the last check falls
    // in it, no other follows.
    if (!isAllowShowFirstOpen) return;
    const int type = config.OpenAdShowtype;
    if (type == 0 || type == 2 || type == 4)
        WatchForAppOpenAd(type, isLastCheck);
    else
        WatchForInterstitial(type, isLastCheck);
}

// Type 2 makes do with an interstitial from 12 s on, and tries whatever there is when time is up.
void FirstAd::WatchForAppOpenAd(int showType, bool isLastCheck) {
    constexpr float fallbackSeconds = 12;
    // Both the decision and the number in the log; 0 means to wait on. Types 0 and 4 can only get
    // 1.
    int reason = 0;
    if (GameHelper::isAppOpenAdLoaded())
        reason = 1;
    else if (showType == 2 && isLastCheck)
        reason = 2;
    else if (showType == 2 && tcheckFirstShow >= fallbackSeconds && IsInterstitialReady())
        reason = 3;
    if (reason == 0) return;
    // Ended before the try, so a failed one is not repeated by the watch.
    EndWatch();
    LogAttempt(reason);
    // The reason only sets the moment. Which ad is tried follows from the rule in doShowFirst,
    // even for reason 3.
    doShowFirst();
}

// Type 3 tries whatever there is when time is up.
void FirstAd::WatchForInterstitial(int showType, bool isLastCheck) {
    if (IsInterstitialReady()) {
        LogDebug("mysdk: sdkmanager wait show first ok");
        EndWatch();
        // Starts the count in Update, which makes the try a second later. The watch has ended, so
        // the count cannot be started again.
        timeCount4ShowFirstAds = 0;
        Object& cover = *GameAroundAds::Instance->cover;
        for (auto& child : cover.Children()) child->Show();
        cover.Show();
        coverHold.emplace("the cover before the first ad");
    } else if (isLastCheck && showType == 3) {
        EndWatch();
        LogAttempt(4);
        doShowFirst();
    }
}

// The try

void FirstAd::checShowFirst() {
    const int session = PlaySessions::Instance->counSessionGame;
    LogDebug(Format("mysdk: sdkmanager checShowFirst onfn loading isfirst={0}, counSessionGame={1}",
                    firstSessionWithAd.Get(), session));
    if (session >= firstSessionWithAd) doShowFirst();
    // Value 2 lets the watch go on after the splash, which matters when the try above failed or
    // the session was too early.
    if (AdsHelper::Instance && AdsHelper::Instance->currConfig.OpenAdIsShowFirstOpen != 2) isAllowShowFirstOpen = false;
}

bool FirstAd::doShowFirst(bool isSetAllowShowFirst, bool isAllow) {
    LogDebug(Format("mysdk: sdkmanager doShowFirst isSetAllowShowFirst={0}, isAllow={1}, isAdsShowFirsted={2}",
                    isSetAllowShowFirst, isAllow, isAdsShowFirsted));
    if (!isAdsShowFirsted) return false;
    GameAroundAds& game = *GameAroundAds::Instance;
    if (!AdsHelper::Instance || AdsHelper::Instance->shows.isShowFulled) {
        game.cover->Hide();
        return false;
    }
    if (isSetAllowShowFirst) isAllowShowFirstOpen = isAllow;

    // The rule is the choice of ad, plus 20 where the second interstitial slot is not to be used; below 0 there is
    // none.
    constexpr int withoutSecondSlot = 20;
    const int rule = AdsHelper::Instance->loads.isNewlogFirtOpen;
    // Rule 2 gives choice 2 and may use the second slot, 22 gives choice 2 without it, and 20
    // leaves the app-open ad alone.
    const int choice = rule < withoutSecondSlot ? rule : rule - withoutSecondSlot;
    const bool hasSecondSlot =
        rule < withoutSecondSlot && PlaySessions::Instance->counSessionGame >= firstSessionWithSecondSlot;
    // A negative rule stops here, before the game is frozen.
    const bool isShown = rule >= 0 && game.FreezeWhile([&] { return showAppOpenAdFirst(choice, hasSecondSlot); });
    LogDebug(Format("mysdk: sdkmanager doShowFirst {0} newlogic={1}", isShown ? "show" : "not show", rule));
    if (isShown)
        EndWatch();
    else
        game.cover->Hide();
    return isShown;
}

void FirstAd::onFirstAdShow() {
    EndWatch();
    // Never set back, so a count still running under the cover ends in a refused try, and Update
    // hides the cover.
    isAdsShowFirsted = false;
}
