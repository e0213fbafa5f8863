// One show of a full-screen ad, from its request to the last that the network has to say of it.
#pragma once

#include <memory>
#include <string>

#include "sdk/ads/base/ad_types.h"

/// How a full-screen ad is to be shown.
struct FullShowOptions {
    float timeDelay = 0;   // seconds before it opens
    bool isShow2 = false;  // as the second ad of a call
    bool isDelay = false;  // app-open ads only
    // Full-screen natives only
    int timeNtDl = 0;  // ms
    bool isHideBtClose = false;
    int timeClose = 0;  // seconds until it can be closed
    bool isAutoCloseWhenClick = true;
};

/// Whoever asks for the ad owns the record; the network's adapter keeps it for its reports, which may be repeated, come
/// late or not at all.
struct AdShow {
    AdKind kind = AdKind::Full;
    std::string showPl = {};  // the placement that asked
    FullShowOptions how = {};
    AdCallBack cbShow = {};

    // Reported so far
    bool hasShown = false;
    bool isRewardCom = false;  // it has earned its reward
    bool hasEnded = false;

    /// False for what is no news. `cbShow` hears the rest: AD_SHOW, then AD_REWARD_OK as soon as it is earned, or
    /// AD_REWARD_FAIL before an end without it, then AD_CLOSE; or AD_SHOW_FAIL. Never call it inside the show's
    /// request.
    bool Take(AD_State state);
};
using AdShowRef = std::shared_ptr<AdShow>;

/// Hands states to the record through the ads' queue.
AdCallBack ReportsTo(AdShowRef show);
