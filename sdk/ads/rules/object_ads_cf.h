// Every tunable of the ads, for one country and campaign. Times are in seconds unless they say ms.
// The table in object_ads_cf.cpp gives each its settings key, default and remote key.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "sdk/foundation/json_decoder.h"

/// A rotation text such as "cir:6,3#re:0": AdCodes that take turns, and those that are tried after them.
struct StepLists {
    std::vector<int> circle, repeat;

    /// A list whose group is missing from the text stays as it is. A text without any code changes nothing and gives
    /// false.
    bool Parse(std::string_view text);
    /// What Parse reads.
    std::string Text() const;
    bool IsEmpty() const { return circle.empty() && repeat.empty(); }
    bool operator==(const StepLists&) const = default;
};

/// How many calls make one show, in a range of levels.
struct IntervalLevelShowfull {
    int startlevel, endLevel, deltal4Show;
};
/// An interstitial rotation for a range of levels, both ends included.
struct StepLevelShowfull {
    int startlevel, endLevel;
    StepLists steps;
};
/// Overrides while the session count or the play time is from startCon to below endCon.
struct SpecialConditionShow {
    int startCon, endCon;
    int deltal4Show;  // the interstitial gap in ms, when above 1
    std::string stepFull, stepGift;
};
/// Interstitial pacing for a range of active days, both ends included.
struct DayActiveCondition {
    int dayStart, dayEnd;
    int deltaTime;  // the gap in ms, when above 1000
    int deltaCall;  // calls to a show, when above 0
};

/// What an entry of "ads_region_android" can set, and so what a campaign can replace. The values here are those of a
/// record that has not been loaded yet.
struct RegionRules {
    int maskAdsStatus = 15;  // a bit for each AdGroup

    // App-open ads
    int OpenAdShowtype = 4;  // on resume: 0 app-open; 2 app-open, else interstitial; 3 the reverse; others interstitial
    int OpenAdShowat = 0;    // first session; 0 or less: never
    int OpenAdIsShowFirstOpen = 0;
    int OpenAdDelTimeOpen = 0, OpenAdTimeShowStart = 0, OpenadLvshow = 0, OpenAdTimeWaitShowFirst = 0;
    int OpenAdTimeBg = 0;  // time in the background after which a resume may show one
    int typeMyopenAd = 0;

    // Banners
    int verShowBanner = 0;  // lowest Android API level
    int timeReloadBanner = 0;
    int timeChangeCl2Banner = 0;                               // until a collapsible banner becomes a plain one
    int timeAutoReloadBanner = 0, timeAutoReloadBannerCl = 0;  // -1: never
    int typeAutoReloadBannerCl = 0;
    int bnSessionShow = 1, bnTimeStartShow = 0;
    std::string stepShowBanner, clIntervalnumover, stepShowNative;
    StepLists bnSteps;
    std::vector<IntervalLevelShowfull> clListIntervalShow;
    std::vector<int> nativeStepShow;

    // Interstitials
    int fullTotalOfday = 0, fullLevelStart = 0, fullSessionStart = 0, fullTimeStart = 0;
    int fullFlagFor2vscl = 7;  // allows 1: a second ad with an interstitial, 2: with a rewarded ad, 4: collapsibles
    int fullNtIsIc = 1;        // 1: AdMob's full-screen native has the icon layout
    int fullDefaultNumover = 2, fullShowPlaying = 0, fullDeltaLose = 1;
    int fullDeltatime = 0, fullImgDeltatime = 0;             // ms
    int fullDeltaTime4Gift = 0, fullDeltaTimeAfterGift = 0;  // ms after a high-priority rewarded ad, and after any
    int fullKeepPace = 0;                                    // 1: a restart begins neither the gap nor the calls anew
    int typeLoadStart = 1, isLoadMaxLow = 0;
    std::string stepShowFull, fullIntervalnumover, fullStepLevel, excluseFullrunning, fullDayActive;
    StepLists fullSteps;
    std::vector<IntervalLevelShowfull> fullListIntervalShow;
    std::vector<StepLevelShowfull> fullListStepLevelShow;
    std::vector<int> fullExcluseShowRunning;
    std::vector<DayActiveCondition> fullDayActiveCon;
    int fullDayActiveIdx = -1;

    // Rewarded ads shown as interstitials: the six numbers of cfFullRw
    std::string cfFullRw = "-1,2,5,90,90,240";
    int fullRwType = 2;  // negative: off
    int fullRwNumSession = 2, fullRwNumTotal = 5, fullRwTimeStart = 90, fullRwTimeSession = 90, fullRwDeltatime = 180;

    // Rewarded ads
    int giftTotalOfday = 0;
    int giftDeltatime = 0;  // ms
    std::string stepShowGift;
    StepLists giftSteps;

    int specialType = 0;  // what the conditions measure: 0 sessions, else play time
    std::string specialData;
    std::vector<SpecialConditionShow> listSpecialShow;
};

/// The kinds that are switched on and off together.
enum class AdGroup { Banners, Interstitials, Rewarded, RectNatives };

struct ObjectAdsCf : RegionRules {
    std::string countrycode = "default", mediaCampain = "default";
    /// Like maskAdsStatus, but set by the application and never stored. App-open ads count as interstitials here.
    int maskAllowed = 15;
    /// Above 0, AdMob's high-priority ads go before the rotation.
    int statusLogicIron = 0;

    // The second interstitial
    int full2LevelStart = 0, full2Numover = 2, full2Starttime = 0, full2Sessiontime = 0, full2CountFull = 0;
    int full2Deltatime = 0;  // ms
    int full2TypeShow = 0;   // at once with 1: interstitials, 2: rewarded ads, 3: both; 4 to 6: after their close
    int full2Flag4VN = 0;    // off on devices whose country flag shares a bit with it
    std::string full2StepShow;
    StepLists full2Steps;

    // Placement texts: entries such as "full_default;full_win,0,unit1;unit2", joined by "#"
    std::string adCfPlacementOpen, adCfPlacementBanner, adCfPlacementCollapse, adCfPlacementRect, adCfPlacementBnNt,
        adCfPlacementNattiveCl, adCfPlacementRectNt, adCfPlacementNative, adCfPlacementNtFull, adCfPlacementNtIcFull,
        adCfPlacementFull, adCfPlacementFullRwInter, adCfPlacementFullRwRw, adCfPlacementGift;

    // Floor lists: unit ids in priority order, joined by ";"
    std::string mytargetStepFloorECPMBanner, mytargetStepFloorECPMFull, mytargetStepFloorECPMGift,
        yandexStepFloorECPMBanner, yandexStepFloorECPMFull, yandexStepFloorECPMGift;

    void loadFromPlayerPrefs();
    void saveAllConfig();
    /// Takes a campaign's rules, all but verShowBanner.
    void coppyFromOther(const RegionRules& other);

    /// The remote values that hold rules.
    enum class Remote { None, Region, Region2, Placements, MyTarget, Yandex };
    /// Takes the keys that this JSON object has. A bad value is logged, and the last good one stays.
    void readRemote(Remote table, const JsonValue& rules);

    /// As StepLists::Parse. In Russia, installs from ironSource get that network in myTarget's turn.
    bool parseSteps(std::string text, StepLists& steps) const;
    /// Picks the first condition that covers the player's active day.
    void checkDayActive();

    bool isDisableAds(AdGroup group) const { return !(maskAdsStatus & maskAllowed & (1 << int(group))); }
    /// nullptr when there is none.
    const StepLevelShowfull* GetStepLevelShowfull(int level) const;
    const DayActiveCondition* getDayImpact() const;

    /// {"full_a": {"idx_high_priority": 0, "list": "id1;id2"}} as a placement text. Throws RemoteConfig::Malformed.
    static std::string PlacementText(const JsonValue& placements);
    /// What a text of this record holds on a fresh install.
    static std::string BuiltInText(std::string ObjectAdsCf::* field);

  private:
    void applyFallbacks();
    void checkFlagVn();
};
