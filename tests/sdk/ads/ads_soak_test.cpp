// The coordinator's promises over the shipped adapters, with a plugin that misbehaves at random.
#include "tests/support/ads_soak.h"

#include <set>

#include "sdk/ads/networks/ad_walks.h"
#include "tests/support/sdk_root_test.h"

namespace {

using Plugin = AdPluginControls;

using ShippedAdsSoak = SdkRootTest;

TEST_F(ShippedAdsSoak, EveryShowEndsOnceNoRewardIsPaidTwiceAndNoNetworkIsLostForTheRun) {
    AdsSoak soak;
    int rewardedAds = 0;
    std::set<int> networks;
    Launch();
    Plugin& plugin = StandIns::AdPlugin();
    plugin.fill = Plugin::Fill::All;
    plugin.faultPercent = 20;
    // Counts the rewarded ads that really opened, the upper limit for payments. Ads may end
    // without a reward, so the check is for at most this many; more would mean that one was paid
    // twice.
    plugin.onShow = [&](const SimulatedAd& ad, Plugin::Answer& answer) {
        rewardedAds += IsRewarded(ad.kind) && !answer.isRefused;
        networks.insert(ad.network);
    };
    Wait(1);
    soak.Run(10000);
    EXPECT_LE(soak.rewards, rewardedAds);
    EXPECT_GT(soak.rewards, 100);
    EXPECT_EQ(networks.size(), 6u);
    std::cout << soak.accepted << " shows, " << soak.rewards << " rewards, " << soak.secondAds << " second ads\n";

    // Once the networks behave again, each of them serves at the second request.
    plugin.faultPercent = 0;
    AdsHelper& ads = *AdsHelper::Instance;
    ads.currConfig.maskAdsStatus = 15;
    ads.currConfig.full2TypeShow = 0;
    ads.statusLogicIron = 0;
    AdStage::rewardsOwed = 0;
    Wait(AdWalk::secondsToLoad);
    for (int code : {AdCode::Admob, AdCode::Max, AdCode::MaxLow, AdCode::MyTarget, AdCode::Yandex}) {
        // The first step holds a single network and the second is empty, so a successful show can
        // only come from the network under test.
        ads.currConfig.giftSteps = {{code}, {}};
        ads.loadGift4ThisTurn("hint", 5);
        Wait(10);
        bool isPaid = false;
        // The callback writes to isPaid of this pass, so the reward has to arrive within the Wait
        // below. The |= keeps the payment when later states, such as the close, come in.
        const GiftRequest request{"hint", 5, [&](AD_State state) { isPaid |= state == AD_REWARD_OK; }};
        EXPECT_EQ(ads.showGift(request), GiftResult::Showing) << code;
        Wait(2);
        EXPECT_TRUE(isPaid) << code;
    }
    scene.Clear();
    StandIns::Install();
}

}  // namespace
