// Every adapter reports the life of each ad here, on the main thread; clicks too.
#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "engine/base/event.h"
#include "engine/platform/settings_store.h"

/// The ad that a report is about.
struct AdInfo {
    std::string placement;
    std::string adFormat;   // such as "rewarded"
    std::string mediation;  // the adapter's network, such as "admob"
    std::string adUnitId;
    std::string adNetwork;  // the network that filled it; not known when a load or show starts
};

struct AdReport {
    enum Step { Load, LoadResult, ShowStart, Impression, Click, ShowEnd } step;
    AdInfo ad;
    bool isSuccess = false;  // loaded, or shown
    float seconds = 0;       // since the load or show started; 0 when no start was reported
    float revenue = 0;       // in currency units
    std::string reason;      // why it was not shown
};

class AdReports {
  public:
    /// Raised for every report.
    inline static Event<const AdReport&> OnReport;

    /// A start that is reported twice keeps its first time.
    void onAdLoad(const AdInfo& ad);
    void onAdLoadResult(const AdInfo& ad, bool loadResult);
    void onAdShowStart(const AdInfo& ad);
    void onAdShowEnd(const AdInfo& ad, bool isShow, const std::string& reason = {});
    /// `originMicro` is the figure that the network has given, if it was one in millionths.
    void onAdImpresstion(const AdInfo& ad, float revenue, int64_t originMicro = -1);
    void onAdClick(const AdInfo& ad);

    /// 1 when remote configuration has changed the units of AdMob's full-screen natives.
    int isNtfullNewId = 0;

    // Facebook reports no revenue for its full-screen natives, so it is estimated from AdMob's.

    /// Of AdMob's last impression, in millionths; 0 before the first.
    inline static Setting<int> FbntFullECPMCurr{"fbntfull_ecpm_curr", 0};
    /// Per thousand impressions in the player's country.
    float FbntFullECPMdefault = 0.8f;
    void setEcpmNtFull4Fb(int64_t microValue);
    /// Per impression, over this run.
    float getFbNtFullEcpmAverage() const;

  private:
    using StartTimes = std::map<std::string, int64_t>;
    static void Begin(StartTimes& starts, const std::string& key, const char* hook, const AdInfo& ad);
    /// The milliseconds since then; 0 when no start was reported.
    static int64_t End(StartTimes& starts, const std::string& key, const char* hook);

    StartTimes dicforTimeLoad, dicforTimeShow;
    float FbntFullECPMAverage = 0;  // the sum
    int FbntFullECPMCountAverage = 0;
};
