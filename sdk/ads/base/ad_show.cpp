/*
 * Puts a network's repeated or incomplete reports in order for cbShow; the record's flags remember
 * what was already told.
 */
#include "sdk/ads/base/ad_show.h"

#include <utility>

#include "sdk/ads/base/ads_process_cb.h"

bool AdShow::Take(AD_State state) {
    switch (state) {
        case AD_SHOW:
            if (hasEnded || std::exchange(hasShown, true)) return false;
            break;
        case AD_REWARD_OK:
            if (!IsRewarded(kind)) return false;
            Take(AD_SHOW);  // which it proves
            if (std::exchange(isRewardCom, true)) return false;
            break;
        case AD_CLOSE:
        case AD_SHOW_FAIL:
            // A lone AD_CLOSE for a gift is heard as AD_SHOW, AD_REWARD_FAIL, AD_CLOSE. A failed
            // show is not counted as shown.
            if (state == AD_CLOSE) Take(AD_SHOW);  // so does this
            if (std::exchange(hasEnded, true)) return false;
            if (IsRewarded(kind) && !isRewardCom) Answer(cbShow, AD_REWARD_FAIL);
            break;
        default:
            return false;
    }
    Answer(cbShow, state);
    return true;
}

AdCallBack ReportsTo(AdShowRef show) {
    return [show](AD_State state) { AdsProcessCB::Enqueue([=] { show->Take(state); }); };
}
