/*
 * Decides when interstitials, the second interstitial, rewarded and app-open ads may load or show,
 * from the configuration, the player's times, day budgets and a set of clocks.
 * checkTotalShowGiftFull and checkSpecialCon have to run before the checks, because the budgets
 * and the current gap start at 0. The check methods only read this state, the Count methods and
 * PassesLoseRule advance it, and the On methods record that an ad started or ended. Budgets, call
 * counts and some times of day are kept in the settings, while the gaps are measured on AdClock in
 * milliseconds.
 */
#include "sdk/ads/rules/ad_pacing.h"

#include <algorithm>
#include <utility>

#include "engine/base/format.h"
#include "sdk/ads/base/ad_clock.h"
#include "sdk/ads/base/ad_log.h"
#include "sdk/ads/rules/player_time.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/sdk_util.h"

namespace {

constexpr const char *fullBudgetKey = "mem_ads_count_showFull", *giftBudgetKey = "mem_ads_count_showGift";
// The total each budget was last worked out from, so that LeftToday can notice a changed one.
constexpr const char *fullTotalKey = "mem_ads_total_showFull", *giftTotalKey = "mem_ads_total_showGift";
Setting<int> budgetDay{"mem_ads_day", 0};  // a DateNumber
Setting<int> fullRwNumTotal{"mem_num_fullrw", 0};
Setting<int64_t> fullRwTimeShow{"mem_fullrw_tshow", 0};         // seconds since 1970
Setting<int64_t> lastFullShow{"mem_full_tshow", 0};             // the same
constexpr int callsBeforeRun = 100;                             // so that the first call passes
Setting<int> callsSinceFull{"mem_full_calls", callsBeforeRun};  // asked for since the last show

constexpr int splashGap = 5000;  // ms
constexpr int preloadLead = 30;  // seconds
// A day's rule at or above these turns interstitials off.
constexpr int endlessCalls = 1000000, endlessGap = 100000000;

using AdClock::Now;

void Spend(int& budget, const char* key) {
    // A budget at or below 0 stays as it is; any other is saved at once, so a restart does not
    // give the ad back.
    if (budget > 0) settings.SetInt(key, --budget);
}

/// What is left of the day's total. One that is corrected during the day counts from its beginning, so it may be below
/// 0.
int LeftToday(bool isNewDay, int total, const char* budgetKey, const char* totalKey) {
    // With 7 left of 10 and a new total of 5, added is -5 and 2 are left; with 1 left it would be
    // -4. When no total is stored yet, the default makes the difference 0.
    const int64_t added = int64_t(total) - settings.GetInt(totalKey, total);
    const int64_t left = isNewDay ? total : settings.GetInt(budgetKey, total) + added;
    settings.SetInt(budgetKey, left);
    settings.SetInt(totalKey, total);
    return settings.GetInt(budgetKey);
}

}  // namespace

void AdPacing::checkTotalShowGiftFull() {
    if (!std::exchange(hasBudgets, true)) BeginRun();
    // Asked once and kept, because storing today's date on the next line would change the answer
    // that both budgets need.
    const bool isNewDay = SdkUtil::IsNewDay(budgetDay);
    if (isNewDay) budgetDay = SdkUtil::DateNumber(device.LocalTime());
    countFullShowOfDay = LeftToday(isNewDay, config.fullTotalOfday, fullBudgetKey, fullTotalKey);
    countGiftShowOfDay = LeftToday(isNewDay, config.giftTotalOfday, giftBudgetKey, giftTotalKey);
}

void AdPacing::RefillOnNewDay() {
    if (SdkUtil::IsNewDay(budgetDay)) checkTotalShowGiftFull();
}

void AdPacing::BeginRun() {
    // Any value but 1 starts the run with enough calls already counted. With 1 the saved count
    // stands and the last show is carried over to the clocks below.
    if (config.fullKeepPace != 1) {
        callsSinceFull = callsBeforeRun;
        return;
    }
    const int64_t ago = SdkUtil::CurrentTimeMilis() - lastFullShow * 1000;
    // A show 20 s ago puts the clocks at Now() - 20000, so a gap of 30000 has 10 s to go. A
    // negative age means that the device's time was set back, and the clocks are then left alone.
    if (ago >= 0) tFullShow = tFullImgShow = std::max(tFullShow, Now() - ago);
}

bool AdPacing::checkSpecialCon(bool isForceNew) {
    if (isForceNew) specialStartCurr = specialEndCurr = 0;
    const PlayerTime player = PlayerTime::Now();
    const int value = config.specialType == 0 ? player.counSessionGame : player.totalTimePlayGame;
    // The end is exclusive: with ranges 0 to 5 and 5 to 10, the value 5 belongs to the second. The
    // first match wins.
    const auto found = std::ranges::find_if(config.listSpecialShow,
                                            [&](auto& one) { return one.startCon <= value && value < one.endCon; });
    const SpecialConditionShow holding = found != config.listSpecialShow.end() ? *found : SpecialConditionShow{};
    // Worked out before the early return below, so a changed fullDeltatime takes effect even while
    // the same condition holds. A gap of 0 or 1 falls back to the common one.
    fullDeltalTimeCurr = holding.deltal4Show > 1 ? holding.deltal4Show : config.fullDeltatime;

    const bool isNew = isForceNew || holding.startCon != specialStartCurr || holding.endCon != specialEndCurr;
    if (!isNew) return false;
    specialStartCurr = holding.startCon;
    specialEndCurr = holding.endCon;

    // A list of three characters or fewer counts as none.
    const bool hasFull = holding.stepFull.size() > 3, hasGift = holding.stepGift.size() > 3;
    const bool wasApplied = std::exchange(isApplySpec, hasFull || hasGift);
    // The common lists come back first, because the new condition may replace just one of the two
    // and the other must not keep the old condition's steps.
    if (wasApplied) {
        if (!isApplySpec) LogDebug(Format("ads helper change to common cf from spec type={0}", config.specialType));
        config.parseSteps(config.stepShowFull, config.fullSteps);
        config.parseSteps(config.stepShowGift, config.giftSteps);
    }
    if (hasFull) config.parseSteps(holding.stepFull, config.fullSteps);
    if (hasGift) config.parseSteps(holding.stepGift, config.giftSteps);
    // Going back to the common lists is a change too, hence wasApplied.
    return wasApplied || isApplySpec;
}

// Interstitials

int AdPacing::CallsNeeded(int level) const {
    // Both ends are inclusive, and the first range that holds the level decides.
    for (auto& range : config.fullListIntervalShow)
        if (range.startlevel <= level && level <= range.endLevel) return range.deltal4Show;
    return config.fullDefaultNumover;
}

bool AdPacing::CountFullCall(int level) {
    // The count stops at endlessCalls, so it can't overflow.
    if (callsSinceFull < endlessCalls) callsSinceFull += 1;
    const DayActiveCondition* today = config.getDayImpact();
    if (!today || today->deltaCall < 1) return callsSinceFull >= CallsNeeded(level);
    // The day's number replaces the one for the level. With 3, the third call after a show passes;
    // from endlessCalls on, none does.
    return today->deltaCall < endlessCalls && callsSinceFull >= today->deltaCall;
}

bool AdPacing::IsNextCallEnough(int level) const { return callsSinceFull + 1 >= CallsNeeded(level); }

bool AdPacing::PassesLoseRule(int level, int countLose) {
    const bool applies = countLose >= 1 && config.fullDeltaLose >= 2;
    // The exchange stands first so that the level is remembered even when the rule does not apply.
    if (std::exchange(fullMemLv4CountLose, level) != level || !applies) isLoseRuleMet = false;
    if (!applies) return true;
    // With fullDeltaLose at 3, losses 1 and 2 are refused and the third opens the way. It stays
    // open for losses 4 and 5 at this level, until an interstitial starts.
    if (countLose % config.fullDeltaLose == 0) isLoseRuleMet = true;
    return isLoseRuleMet;
}

int AdPacing::FullGap() const {
    const DayActiveCondition* today = config.getDayImpact();
    return today && today->deltaTime > 1000 ? today->deltaTime : fullDeltalTimeCurr;
}

Pace AdPacing::checkShowFull(bool isSplash, int level, bool isCheckDeltaTime) const {
    // A splash interstitial skips every other condition here, the day's budget included.
    if (isSplash) return Now() - tFullShow > splashGap ? Pace::Now : Pace::NotYet;
    const PlayerTime player = PlayerTime::Now();
    if (player.counSessionGame < config.fullSessionStart || level < config.fullLevelStart ||
        player.timeEnterGame < config.fullTimeStart)
        return Pace::NotYet;
    if (countFullShowOfDay <= 0) return Pace::SpentToday;
    if (!isCheckDeltaTime) return Pace::Now;
    // Reported as spent and not as too early, since TooEarly would invite a preload for an ad that
    // can't show under this rule.
    if (auto today = config.getDayImpact(); today && today->deltaTime >= endlessGap) return Pace::SpentToday;
    if (Now() - tGiftShow < config.fullDeltaTimeAfterGift) return Pace::TooEarly;
    if (Now() - tFullShow >= FullGap()) return Pace::Now;
    // With a regular gap of 30000 and an image gap of 10000, 15 s after both clocks restarted the
    // answer is ImageOnly.
    return Now() - tFullImgShow >= config.fullImgDeltatime ? Pace::ImageOnly : Pace::TooEarly;
}

bool AdPacing::MayLoadFull(const FullLoadRequest& request) const {
    // Unlike in checkShowFull, the budget binds a splash request as well.
    if (config.isDisableAds(AdGroup::Interstitials) || countFullShowOfDay <= 0) return false;
    if (request.isSplash) return true;
    if (request.ischecknumover && !IsNextCallEnough(request.level)) return false;
    const PlayerTime player = PlayerTime::Now();
    // The lead lets loading begin early: with fullTimeStart at 60, it may start at 30 s.
    return player.counSessionGame >= config.fullSessionStart && request.level >= config.fullLevelStart &&
           player.timeEnterGame + preloadLead >= config.fullTimeStart;
}

bool AdPacing::checkShowLogicFullRw(int leadSeconds) const {
    if (config.fullRwType < 0 || fullRwNumTotal >= config.fullRwNumTotal || fullRwNumSession >= config.fullRwNumSession)
        return false;
    const PlayerTime player = PlayerTime::Now();
    // Measured in the device's time, because the last show may lie in an earlier run.
    const int64_t sinceLast = SdkUtil::CurrentTimeMilis() / 1000 - fullRwTimeShow;
    return player.timeEnterGame + leadSeconds >= config.fullRwTimeStart &&
           player.timeEnterSession + leadSeconds >= config.fullRwTimeSession &&
           sinceLast + leadSeconds >= config.fullRwDeltatime;
}

void AdPacing::OnFullStarted(Clocks clocks, bool isRewardedKind) {
    Spend(countFullShowOfDay, fullBudgetKey);
    setTimeShowFull(clocks);
    callsSinceFull = 0;
    isLoseRuleMet = false;
    // A rewarded kind has been charged as an interstitial above and now also counts against its
    // own limits.
    if (!isRewardedKind) return;
    ++fullRwNumSession;
    fullRwNumTotal += 1;
    fullRwTimeShow = SdkUtil::CurrentTimeMilis() / 1000;
}

void AdPacing::setTimeShowFull(Clocks clocks) {
    // A full restart moves the image clock too, so an image ad keeps its distance from a regular
    // one as well.
    if (clocks != Clocks::None) tFullImgShow = Now();
    if (clocks != Clocks::All) return;
    tFullShow = Now();
    // Saved for BeginRun, which turns it back into a clock value in the next run.
    lastFullShow = SdkUtil::CurrentTimeMilis() / 1000;
}

// The second interstitial

Pace AdPacing::checkShowFull2(const std::string& placement, int level, bool is4Load) const {
    const auto refuse = [&](Pace pace, const std::string& reason, const std::string& logged) {
        FIRhelper::logEvent4CheckErr("check_full_2_f" + reason);
        LogAds("full", placement, "helper checkShowFull2 " + logged);
        return pace;
    };
    // A load is judged for the level to come: with full2LevelStart at 5, it may begin at level 4.
    if (is4Load) ++level;
    // Either of the two lowest bits is enough: 2 passes, 4 does not.
    if (!(config.fullFlagFor2vscl & 3))
        return refuse(Pace::Off, Format("31_{0}", config.fullFlagFor2vscl),
                      Format("not meet fullFlagFor2vscl={0}", config.fullFlagFor2vscl));
    if (level < config.full2LevelStart)
        return refuse(Pace::NotYet, Format("32_{0}_{1}", config.full2LevelStart, level),
                      Format("not meet lv={0} cflv={1}", level, config.full2LevelStart));
    if (countFullShowOfDay <= 0)
        return refuse(Pace::SpentToday, Format("33_{0}_{1}", countFullShowOfDay, config.fullTotalOfday),
                      Format("over num show of day, to={0}", config.fullTotalOfday));
    if (countFull4Point < config.full2CountFull)
        return refuse(
            Pace::NotYet, Format("34_{0}_{1}", countFull4Point.Get(), config.full2CountFull),
            Format("not meet count full: cfcount={0}, count={1}", config.full2CountFull, countFull4Point.Get()));

    const PlayerTime player = PlayerTime::Now();
    if (player.timeEnterGame < config.full2Starttime || player.timeEnterSession < config.full2Sessiontime) {
        // Within the first 20 s of both times the answer is TooEarly, which is worth a preload;
        // after that it is NotYet.
        const bool hasJustBegun = player.timeEnterGame < 20 && player.timeEnterSession < 20;
        return refuse(hasJustBegun ? Pace::TooEarly : Pace::NotYet, hasJustBegun ? "35" : "36",
                      Format("not meet start time or session time: cfssart={0}, sst={1}", config.full2Starttime,
                             config.full2Sessiontime));
    }
    if (Now() - tFull2Show >= config.full2Deltatime) return Pace::Now;
    return refuse(Pace::TooEarly, Format("37_{0}", config.full2Deltatime),
                  Format("+ d:{0} dt:{1}", config.full2Deltatime, Now() - tFull2Show));
}

bool AdPacing::CountFull2Call(const std::string& placement) {
    ++deltaloverCountFull2;
    LogAds("full", placement, "helper showFull2 count4ShowFull2 = {0}; numOverShowFull2 = {1}", deltaloverCountFull2,
           config.full2Numover);
    // The present call is included, so 3 lets the third one through. The counter starts at 100,
    // which lets the first call of a run pass for any smaller setting.
    return deltaloverCountFull2 >= config.full2Numover;
}

void AdPacing::OnFull2Started() {
    // The second interstitial restarts the first one's clocks as well, so a regular one does not
    // follow right behind it.
    setTimeShowFull();
    tFull2Show = Now();
    callsSinceFull = deltaloverCountFull2 = 0;
}

void AdPacing::OnFull2Ended(bool followedInterstitial) {
    tFull2Show = Now();
    if (followedInterstitial)
        setTimeShowFull();
    else
        tGiftShow = Now();
}

// Rewarded ads

Pace AdPacing::checkShowGift() const {
    if (countGiftShowOfDay <= 0) {
        LogDebug(Format("ads gift helper checkShowgift over num show of day, to={0}", config.giftTotalOfday));
        return Pace::SpentToday;
    }
    if (SecondsToGift() <= 0) return Pace::Now;
    LogDebug(Format("ads gift helper checkShowGift + d:{0} dt:{1}", config.giftDeltatime, Now() - tGiftShow));
    return Pace::TooEarly;
}

float AdPacing::SecondsToGift() const {
    // 0 here means none left today, so checkShowGift has to test the budget before it reads 0 as
    // ready.
    if (countGiftShowOfDay <= 0) return 0;
    return std::max(0.f, float(config.giftDeltatime - (Now() - tGiftShow)) / 1000);
}

void AdPacing::OnGiftStarted() {
    Spend(countGiftShowOfDay, giftBudgetKey);
    tGiftShow = Now();
}

void AdPacing::OnGiftEnded(bool wasHighPriority) {
    // Set at the start and again here, so the gap does not include the ad's own length.
    tGiftShow = Now();
    if (wasHighPriority && config.fullDeltaTime4Gift > 2000)
        tFullShow = std::max(tFullShow, Now() + config.fullDeltaTime4Gift - FullGap());
}

int AdPacing::isShowOpenAds(bool isShowFirst) const {
    const PlayerTime player = PlayerTime::Now();
    const bool isAllowed = config.maskAllowed & (1 << int(AdGroup::Interstitials));
    // OpenAdShowat is both a switch and a threshold: 0 or less turns these ads off, and 3 allows
    // them from the third session.
    if (!isAllowed || config.OpenAdShowat <= 0 || player.counSessionGame < config.OpenAdShowat ||
        player.timeEnterGame < config.OpenAdTimeShowStart ||
        GameRes::GetLevel(Level_type::Common) < config.OpenadLvshow)
        return 0;
    return isShowFirst ? std::max(0, config.OpenAdIsShowFirstOpen) : 1;
}
