// Makes random requests of the coordinator as the game does, freezing for every accepted show, with pauses and
// configuration changes between. It knows no adapter: whatever lies beneath should misbehave by itself. It checks that
// every accepted show ends exactly once and in time, and that no reward comes twice or without its ad.
#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <random>

#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/foundation/device/java_bridge.h"

class AdsSoak {
  public:
    int accepted = 0, rewards = 0, secondAds = 0;

    /// Needs the stepped clock and a running coordinator. Destroy the scene before this object.
    void Run(int requests) {
        for (int i = 0; i < requests && !testing::Test::HasFailure(); ++i) {
            Request();
            if (Chance(3)) PauseApp();
            if (Chance(2)) Reconfigure();
            for (int frames = Pick(Chance(15) ? 150 : 12); frames > 0; --frames) Frame();
            // A frozen game asks for nothing, so no later request comes to the rescue.
            if (Chance(20))
                while (openShows > 0 && !testing::Test::HasFailure()) Frame();
        }
        for (double end = foregroundSeconds + longestShow; foregroundSeconds < end;) Frame();
        EXPECT_EQ(openShows, 0);
        EXPECT_FALSE(gameTime.IsStill()) << "the game stayed frozen";
        EXPECT_EQ(AdsHelper::Instance->count4AdShowing(), 0);
    }

  private:
    /// Two ads of the call and an earlier one that opens after its time.
    static constexpr double longestShow =
        3 * (AdStage::secondsToOpen + AdStage::secondsToClose + AdStage::secondsAfterReturn);
    struct Show {
        double acceptedAt = 0;
        bool isAccepted = false, hasShown = false, hasOutcome = false, hasEnded = false;
    };

    int Pick(int count) { return int(random() % unsigned(count)); }
    bool Chance(int percent) { return Pick(100) < percent; }

    void Frame() {
        const double seconds = Chance(50) ? 1 / 60.0 : 0.3;
        device.Step(seconds);
        foregroundSeconds += seconds;
        scene.Frame(seconds);
        // A player who looks at a game that stands still touches it, unless an ad is in the way.
        if (gameTime.IsStill() && Chance(2)) AdsHelper::Instance->stage.OnTouch();
        if (openShows > 0) ASSERT_LT(foregroundSeconds - latest->acceptedAt, longestShow) << "a show does not end";
    }

    void Request() {
        AdsHelper& ads = *AdsHelper::Instance;
        const std::string placement = std::array{"default", "win", "splash", "resume"}[Pick(4)];
        const int level = Pick(30);
        switch (Pick(12)) {
            case 0:
                return ads.loadGift4ThisTurn(placement, level);
            case 1:
                return ads.loadFull4ThisTurn({.placement = placement, .level = level, .typeImg = Pick(4)});
            case 2:
                return ads.showBanner({.placement = placement, .flagCollapse = Pick(3)});
            case 3:
                return Chance(50) ? ads.hideBanner() : ads.hideBannerCollapse(Chance(50));
            case 4:
                return Chance(50) ? ads.showBannerRect({.placement = placement}) : ads.hideBannerRect();
            case 5:
                return Java::SendMessage("GameAdsHelperBridge", "showOpenAd");
            default:
                return ShowFullScreen(placement, level);
        }
    }

    void ShowFullScreen(const std::string& placement, int level) {
        AdsHelper& ads = *AdsHelper::Instance;
        Show& show = shows.emplace_back();
        const auto hear = [this, &show](AD_State state) { Hear(show, state); };
        if (Chance(50))
            show.isAccepted = ads.showGift({placement, level, hear, Chance(20)}) == GiftResult::Showing;
        else
            show.isAccepted =
                ads.showFull({placement, level, Pick(4), hear, Chance(50), Chance(70), Pick(2) * Pick(8)});
        if (!show.isAccepted) return;
        EXPECT_EQ(openShows, 0) << "one ad covers another";
        ++accepted;
        ++openShows;
        show.acceptedAt = foregroundSeconds;
        latest = &show;
        freeze.emplace("the ad");
    }

    void Hear(Show& show, AD_State state) {
        ASSERT_TRUE(show.isAccepted) << "state " << state << " inside the call, or for a refused one";
        ASSERT_FALSE(show.hasEnded) << "state " << state << " after the end";
        show.hasShown |= state == AD_SHOW;
        secondAds += state == AD_SHOW2;
        if (state == AD_REWARD_OK || state == AD_REWARD_FAIL) {
            EXPECT_TRUE(show.hasShown) << "a reward without its ad";
            EXPECT_FALSE(std::exchange(show.hasOutcome, true)) << "a second reward";
            rewards += state == AD_REWARD_OK;
        }
        if (!IsAdEnd(state)) return;
        show.hasEnded = true;
        --openShows;
        freeze.reset();
        if (Chance(10)) ShowFullScreen("again", 5);
    }

    void PauseApp() {
        scene.Pause(true);
        device.Step(Pick(120));
        scene.Pause(false);
        if (Chance(80)) Java::SendMessage("GameAdsHelperBridge", "gameIsBecomeActive");
    }

    std::string RandomSteps() {
        static constexpr int codes[] = {0, 1, 3, 6, 8, 9, 10, 11, 12, 20, 21, 24, 25, 30, 60, 61, 62, 70, 71, 99};
        std::string text = "cir:";
        for (int i = Pick(4); i > 0; --i) text += std::to_string(codes[Pick(std::size(codes))]) + ",";
        text += "#re:";
        for (int i = Pick(4); i > 0; --i) text += std::to_string(codes[Pick(std::size(codes))]) + ",";
        return text;
    }

    void Reconfigure() {
        AdsHelper& ads = *AdsHelper::Instance;
        ObjectAdsCf& config = ads.currConfig;
        for (auto steps : {&config.bnSteps, &config.fullSteps, &config.full2Steps, &config.giftSteps})
            steps->Parse(RandomSteps());
        config.maskAdsStatus = Chance(85) ? 15 : Pick(16);
        config.fullDeltatime = Pick(3) * 5000;
        config.giftDeltatime = Pick(2) * 5000;
        config.fullRwType = Pick(7) - 1;
        config.fullRwNumTotal = config.fullRwNumSession = 1000000;
        config.full2TypeShow = Pick(7);
        config.full2Sessiontime = config.full2Deltatime = 0;
        config.OpenAdShowtype = Pick(5);
        ads.statusLogicIron = Pick(2);
        ads.pacing.countFullShowOfDay = ads.pacing.countGiftShowOfDay = 200;
        AdBanners::useNativeCollapse = Pick(2);
        ads.configWithRegion(Chance(50));
    }

    std::mt19937 random{1};
    std::deque<Show> shows;
    const Show* latest = nullptr;
    std::optional<TimeHold> freeze;  // by the game, while an ad shows
    int openShows = 0;
    double foregroundSeconds = 0;
};
