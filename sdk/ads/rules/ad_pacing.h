// When a full-screen ad may load or show: day budgets, gaps, call counts and the special conditions.
#pragma once

#include <cstdint>

#include "engine/platform/settings_store.h"
#include "sdk/ads/base/ad_types.h"
#include "sdk/ads/rules/object_ads_cf.h"

enum class Pace {
    Off = -2,
    SpentToday = -1,
    NotYet = 0,  // the player is too new
    Now = 1,
    TooEarly = 2,   // worth a preload
    ImageOnly = 3,  // too early for a regular interstitial, but not for an image one
};

/// Which pacing clocks the start and the end of an interstitial restart.
enum class Clocks { None, ImageOnly, All };

class AdPacing {
  public:
    explicit AdPacing(ObjectAdsCf& config) : config(config) {}

    /// Shown since the install.
    inline static Setting<int> countFull4Point{"count_full_4_point", 0}, countGift4Point{"count_gift_4_point", 0};
    int countFullShowOfDay = 0, countGiftShowOfDay = 0;  // left today, if above 0
    /// Reads the day budgets, whenever their totals may have changed. The first call of a new day refills them.
    void checkTotalShowGiftFull();
    /// For a game that stays open at midnight.
    void RefillOnNewDay();
    /// Puts the special condition that holds now in force; true when the rotation lists changed.
    bool checkSpecialCon(bool isForceNew);

    // Interstitials

    /// Counts the call; false until enough calls have passed since the last show.
    bool CountFullCall(int level);
    /// Whether the next call would be enough. The rule of the active day is left out.
    bool IsNextCallEnough(int level) const;
    bool PassesLoseRule(int level, int countLose);
    Pace checkShowFull(bool isSplash, int level, bool isCheckDeltaTime) const;
    bool MayLoadFull(const FullLoadRequest& request) const;
    /// Whether a rewarded kind is due in place of an interstitial, now or within `leadSeconds`.
    bool checkShowLogicFullRw(int leadSeconds = 0) const;
    void OnFullStarted(Clocks clocks, bool isRewardedKind);
    void setTimeShowFull(Clocks clocks = Clocks::All);

    // The second interstitial

    /// A refusal also logs a diagnostic event.
    Pace checkShowFull2(const std::string& placement, int level, bool is4Load = false) const;
    bool CountFull2Call(const std::string& placement);
    void OnFull2Started();
    void OnFull2Ended(bool followedInterstitial);

    // Rewarded ads

    Pace checkShowGift() const;
    /// Until the next one may show; 0 when that is now, or not today any more.
    float SecondsToGift() const;
    void OnGiftStarted();
    /// After a high-priority ad, interstitials wait for fullDeltaTime4Gift.
    void OnGiftEnded(bool wasHighPriority);

    /// 0 when no app-open ad may show; else 1, or for the first open its configured mode.
    int isShowOpenAds(bool isShowFirst) const;

  private:
    void BeginRun();
    int CallsNeeded(int level) const;
    int FullGap() const;

    ObjectAdsCf& config;
    bool hasBudgets = false;
    int64_t tFullShow = 0, tFullImgShow = 0, tFull2Show = 0, tGiftShow = 0;  // the last start or end, in ms
    int fullDeltalTimeCurr = 0;                                              // ms
    int deltaloverCountFull2 = 100;                                          // calls since the last second one
    int fullMemLv4CountLose = -1;
    bool isLoseRuleMet = false;  // at that level, since the last show
    int fullRwNumSession = 0;
    int specialStartCurr = 0, specialEndCurr = 0;
    bool isApplySpec = false;
};
