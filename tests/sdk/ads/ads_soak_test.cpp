// The coordinator's promises over the shipped adapters, with a plugin that misbehaves at random.
#include "tests/support/ads_soak.h"

#include <set>

#include "tests/support/sdk_root_test.h"

namespace {

using Plugin = AdPluginControls;

class ShippedAdsSoak : public SdkRootTest {
  protected:
    bool Chance(unsigned percent) { return random() % 100 < percent; }
    double Delay() { return Chance(90) ? double(random() % 20) / 10 : double(random() % 80); }

    /// Loses, repeats, delays and adds callbacks.
    void Spoil(Plugin::Answer& answer, Plugin::Event stray) {
        std::vector<Plugin::Step> steps;
        for (auto step : answer.steps) {
            if (Chance(15)) step.at = Delay();
            if (!Chance(8)) steps.push_back(step);
            if (Chance(10)) steps.push_back({step.event, Delay()});
        }
        if (Chance(15)) steps.push_back({stray, Delay()});
        answer.steps = steps;
    }

    std::mt19937 random{2};
};

TEST_F(ShippedAdsSoak, EveryShowEndsOnceAndNoRewardComesWithoutItsAd) {
    AdsSoak soak;
    int rewardedAds = 0;
    std::set<int> networks;
    Launch();
    Plugin& plugin = StandIns::AdPlugin();
    plugin.fill = Plugin::Fill::All;
    plugin.onLoad = [this](const SimulatedAd&, Plugin::Answer& answer) {
        Spoil(answer, Plugin::LoadFailed);
        // A load that is never answered takes its placement out of the run, which would leave little to show.
        if (answer.steps.empty()) answer.steps = {{Plugin::LoadFailed, Delay()}};
    };
    plugin.onShow = [&](const SimulatedAd& ad, Plugin::Answer& answer) {
        answer.isRefused = Chance(8);
        Spoil(answer, Chance(50) ? Plugin::ShowFailed : Plugin::Click);
        rewardedAds += IsRewarded(ad.kind) && !answer.isRefused;
        networks.insert(ad.network);
    };
    Wait(1);

    soak.Run(10000);
    scene.Clear();
    StandIns::Install();
    EXPECT_LE(soak.rewards, rewardedAds);
    EXPECT_GT(soak.rewards, 100);
    EXPECT_EQ(networks.size(), 6u);
    std::cout << soak.accepted << " shows, " << soak.rewards << " rewards, " << soak.secondAds << " second ads\n";
}

}  // namespace
