// The whole game over the shipped ad networks and the simulated plugin.
#include "core/level/level.h"
#include "core/views/popups.h"
#include "sdk/ads/shows/ad_stage.h"
#include "sdk/foundation/game_res.h"
#include "sdk/stand_ins/ads_editor_ctr.h"
#include "tests/support/game_test.h"

namespace {

using Plugin = AdPluginControls;
using StandIns::AdPlugin;

// Launches a fresh game for each case and drives it by taps and waits. `failing` names the network
// whose loads fail and must be set before Play; `shownBy` collects the networks that showed an ad,
// in order.
class GameAdsTest : public GameTest, public Trackable {
  protected:
    // Left empty because the tests start the world through Play, several of them repeatedly with
    // other arguments.
    void SetUp() override {}

    /// In a level, without hint points, after enough wins for every kind of ad.
    void Play(const std::string& giftRotation = "", Vector2 screenSize = {1080, 1920}) {
        ResetWorld();
        Startup::Prepare({.dataFolders = {"data", "build/made"}, .screenSize = screenSize, .ads = Startup::Ads::All});
        settings.SetInt("first_launch_game", 1);
        // Written between Prepare and Launch, so that the game finds the settings when it starts.
        // An empty rotation leaves the default in force.
        if (!giftRotation.empty()) settings.SetText("cf_step_gift", giftRotation);
        settings.SetText("cf_placement_rect", "rect_default,-1,ca-app-pub-0/rect");
        for (auto counter : {Level_type::Common, Level_type::Normal}) GameRes::SetLevel(counter, 6);
        UserData::SetHintPoints(0);
        shownBy.clear();
        // With `failing` at -1 the answer is left as the plugin made it. Otherwise that network's
        // loads end in LoadFailed after 0.05 s.
        AdPlugin().onLoad = [this](const SimulatedAd& ad, Plugin::Answer& answer) {
            if (ad.network == failing) answer.steps = {{Plugin::LoadFailed, 0.05}};
        };
        AdPlugin().onShow = [this](const SimulatedAd& ad, Plugin::Answer&) { shownBy.push_back(ad.network); };
        Startup::Launch({.level = "Level/Level52", .drawsAds = true});
        game = DavirGameCtrl::Instance.Get();
        Wait(12);
    }
    void WatchForHint() {
        Tap(*scene.Root().FindBelow("Gameplay")->FindBelow("Hints"));
        Wait(0.5);
        Tap(*game->UIController->GetPopup<PopupUI>(), "Watch");
        Wait(0.5);
    }
    static std::vector<SimulatedAdView*> AdViews() { return scene.Root().GetAllBelow<SimulatedAdView>(false); }
    // Scales the box's own corners and moves them to the object's position. At (100, 50) with
    // scale 0.5, an area from (-40, -20) to (40, 20) becomes (80, 40) to (120, 60).
    static Rect BoundsOf(const Object& object) {
        const Rect area = object.GetBox()->Area();
        return {object.Position() + area.min * object.WorldScale(), object.Position() + area.max * object.WorldScale()};
    }

    int failing = -1;
    std::vector<int> shownBy;
};

TEST_F(GameAdsTest, TheRotationAloneChoosesWhoseAdEarnsAHint) {
    using namespace AdCode;
    // The networks listed after "cir" come first, and those after "re" step in when they fail.
    // With "cir:0#re:9" a failing Admob gives way to Yandex; with "cir:9,8#re:0" a failing Yandex
    // gives way to MyTarget, the next in "cir", before "re" is used. Without a rotation Max
    // serves, and Admob when Max fails.
    const struct {
        const char* rotation;
        int failing, serving;
    } cases[] = {{"", -1, Max},
                 {"cir:0#re:", -1, Admob},
                 {"cir:11#re:", -1, Max},
                 {"cir:8#re:", -1, MyTarget},
                 {"cir:9#re:", -1, Yandex},
                 {"", Max, Admob},
                 {"cir:0#re:9", Admob, Yandex},
                 {"cir:9,8#re:0", Yandex, MyTarget}};
    for (auto& one : cases) {
        SCOPED_TRACE(one.rotation);
        failing = one.failing;
        Play(one.rotation);
        WatchForHint();
        ASSERT_EQ(shownBy, std::vector{one.serving});
        Wait(3);
        // The hint is held back, and the game stands still, for as long as the card is open.
        EXPECT_TRUE(gameTime.IsStill());
        EXPECT_FALSE(IsOpen(PopupState::Hint));
        Tap(*AdViews().back(), "CloseAd");
        Wait(0.1);
        EXPECT_TRUE(IsOpen(PopupState::Hint));
        EXPECT_FALSE(gameTime.IsStill());
    }
}

TEST_F(GameAdsTest, AnInterstitialStaysUntilItIsClosedAndTheNextKeepsItsDistance) {
    Play();
    int ends = 0;
    EXPECT_FALSE(game->ShowAdsFull("other", {}, 0));
    EXPECT_FALSE(game->ShowAdsFull("other", {}, 1)) << "a placement keeps the flag it was first asked with";
    EXPECT_TRUE(game->ShowAdsFull("win_continue", [&] { ++ends; }));
    Wait(5);
    EXPECT_EQ(ends, 0);
    SimulatedAdView& card = *AdViews().back();
    card.Close();
    // Closed twice on purpose: the end must still be reported only once.
    card.Close();
    Wait(5);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(game->ShowAdsFull("win_continue", {})) << "so soon again";
    // With the 5 s above, 181 s have passed since the card was closed. The next refusal is
    // therefore put down to the count of wins, and the third request since that ad succeeds.
    Wait(176);
    EXPECT_FALSE(game->ShowAdsFull("win_continue", {})) << "the second win since";
    EXPECT_TRUE(game->ShowAdsFull("win_continue", {}));
}

TEST_F(GameAdsTest, TheNextVideoIsAwaitedIfItComesSoonAndIsStillWanted) {
    // In the first case the loading popup waits and one video follows. In the second the level is
    // won during the wait, so the popup goes and no video comes. In the third the gap is too long
    // to wait for at all.
    for (auto [gap, isWon, isAwaited, shows] :
         {std::tuple(5000, false, true, 1), {5000, true, true, 0}, {60000, false, false, 0}}) {
        Play();
        AdsHelper::Instance->currConfig.giftDeltatime = gap;
        game->ShowAdsGift("other", {}, {});
        Wait(3);
        AdViews().back()->Close();
        Wait(1.1);  // for its reward
        // Forgets the first video, so that only one shown for the hint is counted.
        shownBy.clear();
        WatchForHint();
        EXPECT_EQ(IsOpen(PopupState::Loading), isAwaited) << gap;
        if (isWon) DavirGameCtrl::CurrentLevel()->Settle(LevelEnding::Won);
        EXPECT_EQ(IsOpen(PopupState::Loading), isAwaited && !isWon) << gap;
        Wait(5);
        EXPECT_EQ(int(shownBy.size()), shows) << gap << isWon;
    }
}

TEST_F(GameAdsTest, ACardThatIsLeftAlonePaysAndCloses) {
    Play();
    WatchForHint();
    scene.Pause(true);
    Wait(60);
    scene.Pause(false);  // whoever comes back sees the rest
    // Nobody taps the card: 26 s of running after the pause are enough for it to pay the hint and
    // remove itself.
    Wait(26);
    EXPECT_TRUE(IsOpen(PopupState::Hint));
    EXPECT_TRUE(scene.Root().GetAllBelow<FullEditorCtr>(false).empty());
}

TEST_F(GameAdsTest, AVideoThatWasWatchedIsOwedUntilItsCardIsClosed) {
    Play();
    WatchForHint();
    EXPECT_EQ(AdStage::rewardsOwed, 0);
    Wait(4);
    // The reward is counted as owed before the hint is given; closing the card gives the hint and
    // brings the count back to 0.
    EXPECT_EQ(AdStage::rewardsOwed, 1) << "who closes the game now has it at the next start";
    EXPECT_TRUE(gameTime.IsStill());
    AdViews().back()->Close();
    Wait(0.5);
    EXPECT_TRUE(IsOpen(PopupState::Hint));
    EXPECT_EQ(AdStage::rewardsOwed, 0);
}

TEST_F(GameAdsTest, TheGameIsFrozenBeforeTheCallAndNeverLeftSo) {
    for (bool isGift : {true, false}) {
        for (bool isRefused : {true, false}) {
            Play();
            // Must come after Play, which installs its own onShow and would overwrite this one.
            AdPlugin().onShow = [&](const SimulatedAd&, Plugin::Answer& answer) {
                EXPECT_TRUE(gameTime.IsStill());
                answer = {{{Plugin::ShowFailed}}, isRefused};
            };
            int ends = 0;
            if (isGift)
                game->ShowAdsGift("hint", [] { ADD_FAILURE() << "paid"; }, [&] { ++ends; });
            else
                game->ShowAdsFull("win_continue", [&] { ++ends; });
            Wait(0.5);
            // However the show fails, the end callback runs exactly once and time moves again.
            EXPECT_EQ(std::pair(ends, gameTime.IsStill()), std::pair(1, false)) << isGift << isRefused;
            auto notice = scene.Root().FindBelow("NoConnection");
            EXPECT_EQ(notice && notice->IsShown(), isGift) << isRefused << ": who asked for a video is told";
        }
    }

    Play();
    EXPECT_EQ(game->ShowAdsGift("hint", {}, {}), 0);
    // The refused second request must not release the freeze that belongs to the first ad.
    EXPECT_EQ(game->ShowAdsGift("hint", {}, {}), int(GiftResult::AnotherAdShowing));
    EXPECT_TRUE(gameTime.IsStill()) << "the first ad is still open";
}

TEST_F(GameAdsTest, NoAdLiesOverAControlOfTheEndPopups) {
    for (Vector2 size : {Vector2{1080, 1920}, {1536, 2048}, {1080, 2520}})
        for (PopupState state : {PopupState::Win, PopupState::Lose})
            for (int layout : {0, 1, 2}) {  // a rectangle, a collapsible banner, one after the other
                SCOPED_TRACE(testing::Message() << size.y << " " << int(state) << " " << layout);
                Play("", size);
                PlayerPrefsUtil::cf_show_ads_end_game = layout;
                AdsHelper::Instance->loadNativeCl4NextShow("popup_win");
                Wait(0.5);
                auto& popup = Open<PopupUI>(state);
                dynamic_cast<ResultPopup&>(popup).SetDataOfLevel(game->LevelCtrl->dataOfLevel);
                Wait(1);
                if (layout == 2) Tap(*AdViews().back(), "CollapseAd");
                Wait(1);
                // The collapsible banner alone is one view, and the other layouts have two.
                // Asserting the number keeps the comparison below from passing merely because no
                // ad was there.
                ASSERT_EQ(AdViews().size(), layout == 1 ? 1u : 2u);
                for (auto button : popup.object->GetAllBelow<Button>(false)) {
                    // Heights grow upwards: a control's lower edge may touch the upper edge of an
                    // ad, but not lie below it. With an ad that ends at 300, a control from 300
                    // passes and one from 299 fails.
                    const Rect control = BoundsOf(*button->object);
                    EXPECT_GE(control.min.y, Camera::Main()->View().min.y) << button->object->name;
                    for (auto ad : AdViews())
                        EXPECT_GE(control.min.y, BoundsOf(*ad->object).max.y) << button->object->name;
                }
            }
}

}  // namespace
