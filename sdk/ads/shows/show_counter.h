// Counts the full-screen ads that have started, and tells analytics and attribution.
#pragma once

#include <string>

#include "engine/platform/settings_store.h"
#include "sdk/ads/base/ad_types.h"

struct ShowCounter {
    /// Interstitials and rewarded ads since the install.
    inline static Setting<int> countTotalShowAds{"mem_count_to_show", 0};
    /// Above this many points, every step of points is reported once.
    int LowPoint4LogVipAds = 15, StepPoint4LogVipAds = 5;

    /// `typeShow` is the adapter's code for its plain interstitial, else minus the rotation's code.
    void CountFull(const std::string& placement, int typeShow) const;
    void CountFull2(int code) const;
    void CountGift(const std::string& placement, int adsType, bool isHighPriority) const;
    /// 2 points for an interstitial, 3 for a rewarded ad.
    void AddPoints(AdKind kind) const;
};
