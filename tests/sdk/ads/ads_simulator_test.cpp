/*
 * Drives the ad simulator on a hand-stepped clock and gathers the states it reports, in their
 * order. Wait moves the device clock and the scene together, so reports arrive between calls and
 * not inside them. Without a view the ad runs through by itself; with one it stays open until the
 * view calls back.
 */
#include "sdk/ads/ads_simulator.h"

#include <gtest/gtest.h>

#include "engine/platform/device.h"
#include "engine/scene/scene.h"

class AdsSimulatorTest : public testing::Test {
  protected:
    void SetUp() override { device.UseSteppedClock(0); }
    void Wait(double seconds) {
        // The small margin absorbs the rounding of repeated 0.1 steps, so Wait(0.5) takes five
        // steps and not a sixth.
        for (double end = device.Now() + seconds - 1e-6; device.Now() < end;) {
            device.Step(0.1);
            scene.Frame(0.1);
        }
    }

    AdsSimulator simulator;
    std::vector<AD_State> states;
    AdCallBack hear = [this](AD_State state) { states.push_back(state); };
};

TEST_F(AdsSimulatorTest, ARewardedAdPaysBeforeItClosesThoughTheGameStandsStill) {
    EXPECT_EQ(simulator.showGift("buy_hint", 1, hear), 0);
    // With game time at zero the ad must still advance, since it only gets the stepped clock and
    // frames.
    gameTime.scale = 0;
    EXPECT_TRUE(states.empty()) << "never inside the call";
    EXPECT_EQ(simulator.showGift("buy_hint", 1, hear), -3);
    EXPECT_FALSE(simulator.showFull({.placement = "win_continue"}));
    Wait(0.5);
    EXPECT_EQ(states, std::vector{AD_SHOW});
    Wait(1);
    EXPECT_EQ(states, (std::vector{AD_SHOW, AD_REWARD_OK, AD_CLOSE}));
    gameTime.scale = 1;
}

TEST_F(AdsSimulatorTest, TheViewStaysUntilThePlayerClosesIt) {
    struct View : AdView {
        std::function<void()> close;
        void show(AdKind, std::function<void()> onClose) override { close = onClose; }
    } view;
    simulator.view = &view;
    EXPECT_TRUE(simulator.showFull({.placement = "win_continue", .callback = hear}));
    Wait(5);
    EXPECT_EQ(states, std::vector{AD_SHOW});
    view.close();
    // A second close must not report AD_CLOSE again.
    view.close();
    EXPECT_EQ(states, (std::vector{AD_SHOW, AD_CLOSE}));

    EXPECT_FALSE(simulator.showFull({.placement = "win_continue"})) << "so soon again";
    Wait(30);
    EXPECT_TRUE(simulator.showFull({.placement = "win_continue"}));
}

TEST_F(AdsSimulatorTest, APlacementKeepsTheFlagItWasFirstAskedWith) {
    EXPECT_EQ(simulator.flagShow("full_win", -1), -1);
    // A flag of -1 is not kept, so the 2 is the first to stick.
    EXPECT_EQ(simulator.flagShow("full_win", 2), 2);
    EXPECT_EQ(simulator.flagShow("full_win", 0), 2);
}
