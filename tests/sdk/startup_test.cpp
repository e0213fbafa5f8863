// SDKManager: sessions, the splash, the first open, the first ad and the SDK's popups.
#include <filesystem>

#include "engine/platform/http.h"
#include "engine/platform/system.h"
#include "engine/widgets/label.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/ads/rules/ad_units.h"
#include "sdk/analytics/log_event_api.h"
#include "sdk/analytics/promo/more_games.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/device/game_helper_android.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/play_sessions.h"
#include "sdk/stand_ins/app_open_stand_in.h"
#include "sdk/startup/notify_object.h"
#include "tests/support/held_ads.h"
#include "tests/support/loopback_server.h"
#include "tests/support/sdk_root_test.h"

namespace {

/// Subscribes when it starts, as the game's controller does.
struct StartListener : Component {
    // Stays 0 until the manager sends its signal; a second delivery would show as 2, which is why
    // the tests compare with exactly 1.
    int signals = 0;
    void Start() override {
        SDKManager::CBFinishShowLanAge.Add(this, [this](int) { ++signals; });
    }
};
COMPONENT(StartListener, Component)

using Names = std::vector<std::string>;

// Every test begins with a splash time of two seconds, so that Wait(3) outlasts the splash. The
// settings survive a further launch within one test, which makes each launch a restart of the same
// installation.
class SdkStartup : public SdkRootTest {
  protected:
    void SetUp() override {
        SdkRootTest::SetUp();
        settings.SetInt("time_splash_scr", 2);
    }
    // Gives 0 both while the game's scene is not there yet and while its listener has heard
    // nothing, so a 0 alone does not tell the two apart.
    static int Signals() {
        auto listener = scene.Find<StartListener>();
        return listener ? listener->signals : 0;
    }
    static std::string TextOf(std::string_view label) { return Ref<Object>(Shown(label))->Get<Label>()->text; }

    /// With the splash. Ads of these kinds load, each after so many seconds.
    ObjectAdsCf& LaunchWithAds(std::vector<AdKind> kinds, double loadSeconds = 0.05) {
        // The launch has to come first: the plugin's controls and the configuration returned below
        // are those of the launch just made. The list of shown ads is emptied so that a test which
        // launches repeatedly counts from zero each time.
        Launch(true);
        ads.shown.clear();
        StandIns::AdPlugin().views = &ads;
        // Captures by copy, because the plugin calls this long after the kinds and the seconds
        // have left the stack.
        StandIns::AdPlugin().onLoad = [=](const SimulatedAd& ad, AdPluginControls::Answer& answer) {
            // A kind that is not listed keeps the answer it was given, without the step that
            // reports it loaded.
            if (std::ranges::count(kinds, ad.kind)) answer.steps = {{AdPluginControls::Loaded, loadSeconds}};
        };
        return AdsHelper::Instance->currConfig;
    }
    /// Lets the watch for a first ad run on after the splash.
    void LaunchWatching(int showType, double loadSeconds) {
        // No app open ad is among the kinds, so a rule that prefers one has to wait or make do
        // with an interstitial.
        ObjectAdsCf& config = LaunchWithAds({AdKind::Full, AdKind::NativeIcFull}, loadSeconds);
        config.OpenAdIsShowFirstOpen = 2;
        config.OpenAdShowtype = showType;
    }

    HeldAds ads;
};

// Each row is a start of the app at a moment counted from the first one, with the session, the
// active day and the new-day flag it must lead to. The start at 1800 seconds still belongs to
// session 1, while the one at 3601, which comes 1801 seconds after its predecessor, opens session
// 2. Active days count days with a start and not days gone by: the start on day 6 makes only the
// third.
TEST_F(SdkStartup, SessionsAndDaysAreCountedAcrossRestarts) {
    constexpr int day = 86400;
    struct Start {
        int64_t seconds;
        int session, activeDay;
        bool isNewDay;
    };
    for (auto start : {Start{0, 1, 1, true},
                       {1800, 1, 1, false},
                       {3601, 2, 1, false},
                       {day, 3, 2, true},
                       {0, 3, 2, false},  // the clock is set back
                       {day, 4, 2, false},
                       {6 * day, 5, 3, true},  // into the next year
                       {5000LL * day, 6, 4, true},
                       {5000LL * day + 60, 6, 4, false},
                       {7 * day, 6, 5, true},  // it had been wrong
                       {8 * day, 7, 6, true}}) {
        // The clock takes milliseconds, so the sum needs 64 bits: 5000 days are 432,000,000
        // seconds, which still fit into an int, but their 432,000,000,000 milliseconds do not.
        device.SetWallClock(noon + start.seconds * 1000);
        Launch();
        EXPECT_EQ(std::tuple(sdk->counSessionGame, sdk->activeDay, sdk->flagNewDay),
                  std::tuple(start.session, start.activeDay, start.isNewDay))
            << "at " << start.seconds;
    }
}

TEST_F(SdkStartup, GameTimeIsCountedAndALongPauseEndsTheSession) {
    Launch();
    Wait(12);
    // Twelve seconds have passed but only ten are stored: the time is counted in steps, and the
    // remainder waits for the next one.
    EXPECT_NEAR(settings.GetFloat("mem_tenter_session"), 10, 0.1);
    scene.Pause(true);
    // Only the device's clock moves here, without frames of the scene. The 1900 seconds are long
    // enough to end the session.
    device.Step(1900);
    scene.Pause(false);
    Wait(5);
    EXPECT_EQ(sdk->counSessionGame, 2);
    EXPECT_EQ(sdk->timeEnterSession, 0);
    // Of the 12 + 5 seconds in the foreground 15 are counted, again in whole steps, and none of
    // the 1900 in the pause.
    EXPECT_NEAR(sdk->timeEnterGame, 15, 0.1);
}

TEST_F(SdkStartup, ALevelThatTheProcessDiedInIsClosedAtTheNextStart) {
    using enum Myapi::LevelPassStatus;
    Launch();
    Wait(1);
    // Drops what the launch and the first second have sent, so that the next list begins with
    // level 7.
    events.TakeNames();
    sdk->onPlayGame(7, PlayRe, "book", "", 1);
    Wait(3.5);
    sdk->onEndGame(WinAgain, "book");
    sdk->onPlayGame(8, Play, "book", "story", 1);
    // Other events may come in between, so only the names of levels are compared, in the order in
    // which they were sent.
    auto levelEvents = [&] {
        auto names = events.TakeNames();
        std::erase_if(names, [](auto& name) { return !name.starts_with("level_"); });
        return names;
    };
    // Level 7 was begun as a replay and ended as a repeated win, yet the plain play and the plain
    // win are sent before these, since the level had neither. Level 8 is left open on purpose.
    EXPECT_EQ(levelEvents(), (Names{"level_007_play", "level_007_playre", "level_007_win", "level_007_winagain",
                                    "level_story_008_play"}));
    // The first restart closes level 8 and forgets it; the second finds nothing left to close.
    for (auto expected : {Names{"level_story_008_endother"}, Names{}}) {
        Launch();
        Wait(0.1);
        EXPECT_EQ(levelEvents(), expected);
    }
    // The 3.5 seconds of level 7 count as 3 whole ones, and the level that was cut off adds
    // nothing.
    EXPECT_EQ(settings.GetInt("mem_tot_tim_gpla"), 3);
}

// Leaves the app while a batch of events is on its way, once by a pause and once by quitting. The
// file written on leaving must hold exactly the events that still wait: one that had been
// delivered and stayed in the file would be sent again after a restart.
TEST_F(SdkStartup, WhoLeavesTheGameSendsNoEventTwice) {
    LoopbackServer server;
    server.Answer("/", {.body = R"({"status":1})"});
    Services::event_log_address = server.Url();
    Files::SetHome(testing::TempDir() + "leaving");
    Launch();
    auto& log = Myapi::LogEventApi::Instance();
    // Without a network the thousand events pile up, so there is plenty to send when the loop
    // brings the connection back.
    Http::SimulateReachability(Reachability::None);
    for (int i = 0; i < 1000; ++i) log.LogEvent(Myapi::MyEventLog::logDie, "{}");
    for (auto& leave : {std::function<void()>([] { scene.Pause(true); }), {[] { scene.Quit(); }}}) {
        Http::SimulateReachability({});
        log.pushMemLog();
        Wait(0.1);
        leave();
        const std::string kept = *Files::Read(Files::Home() + "/log.dat");
        // The file has one line for each event, so its line breaks are compared with the length of
        // the queue.
        EXPECT_EQ(std::ranges::count(kept, '\n'), log.WaitingCount());
        scene.Pause(false);
    }
    // Proves that some events did go out; if none had, the comparison above would hold without
    // showing anything.
    EXPECT_LT(log.WaitingCount(), 1000u);
    Http::SimulateReachability({});
    Myapi::LogEventApi::Forget();
    std::filesystem::remove_all(Files::Home());
}

// The listener is added after the launch and still hears the signal, so the signal must not go out
// during the launch itself. A second manager removes its own object and neither repeats the signal
// nor counts another session.
TEST_F(SdkStartup, WithoutTheSplashTheSignalReachesWhatStartsWithTheSdkOnce) {
    settings.SetInt("cf_show_langage", 3);
    Launch();
    scene.Root().AddChild("Second").Add<SDKManager>();
    scene.Root().AddChild("Game").Add<StartListener>();
    Wait(0.1);
    EXPECT_EQ(Signals(), 1);
    EXPECT_FALSE(Shown("Second"));
    EXPECT_EQ(sdk->counSessionGame, 1);
}

TEST_F(SdkStartup, TheSplashHandsOverToTheGameAtEightyFivePercent) {
    settings.SetInt("time_splash_scr", 8);
    Launch(true);
    Wait(4.02);
    EXPECT_EQ(TextOf("Percent"), "60%");
    // The track is 664 wide, so 60% of it is about 398, with 3 to spare for the frame in which it
    // is measured.
    EXPECT_NEAR(Shown("Track")->Find("Fill")->GetBox()->Size().x, 0.6 * 664, 3);
    EXPECT_EQ(sdk->currPlacement, "splash");
    Wait(1.6);
    EXPECT_FALSE(Shown("Game"));
    // The hand-over lies between 5.62 and 5.77 seconds after the launch, well before the 8 seconds
    // of the setting are over.
    Wait(0.15);
    EXPECT_EQ(Signals(), 1);
    EXPECT_EQ(TextOf("Percent"), "100%");
    EXPECT_EQ(events.Count("finish_loading"), 1);
    Wait(1);
    EXPECT_FALSE(Shown("Splash"));
    // This mark is left although no popup was asked for. A later launch that finds it is no longer
    // the very first; tests delete it to get back to that state.
    EXPECT_EQ(settings.GetInt("mem_show_langage"), 2);
}

TEST_F(SdkStartup, ABarThatEndsAtOnceStillLoadsTheGame) {
    settings.SetInt("time_splash_scr", 60);
    Launch(true);
    Wait(3);
    // After 3 of 60 seconds the bar is far from the share at which the game is normally loaded.
    // Cutting the time to 1 jumps over that point, and the game must be loaded all the same.
    sdk->updateTimeSplash(1);
    Wait(0.1);
    EXPECT_EQ(Signals(), 1);
}

TEST_F(SdkStartup, WithoutASceneTheSplashEndsWithItsBar) {
    Launch(true);
    // With 0 there is no scene to load, so nothing but the bar can end the splash, between 1.9 and
    // 2.05 seconds for a setting of 2.
    sdk->IndexSceneLoading = 0;
    Wait(1.9);
    EXPECT_FALSE(sdk->isCallShowSplash);
    Wait(0.15);
    EXPECT_TRUE(sdk->isCallShowSplash);
    EXPECT_FALSE(Shown("Splash"));
}

TEST_F(SdkStartup, TheFirstOpenPopupsHoldBackTheStartAndAreAskedOnce) {
    // The value 3 asks for the language and then for the age; 2, used further below, asks for the
    // age alone.
    settings.SetInt("cf_show_langage", 3);
    Services::country = "VN";
    Launch(true);
    Wait(3);
    EXPECT_EQ(settings.GetText("mem_set_lang"), "vi") << "the country's language is chosen beforehand";
    Click("de");
    EXPECT_EQ(settings.GetText("mem_set_lang"), "de");

    // The language has been stored with its click, so this restart goes straight on to the age.
    LaunchWithAds({AdKind::Full}).OpenAdShowat = 0;  // killed between the two
    Wait(3);
    EXPECT_FALSE(Shown("FirstLanguage"));
    EXPECT_EQ(TextOf("Age"), "---");
    // More clicks than there are years to go down: the age starts unset and must stop at 3 instead
    // of running on below it.
    for (int i = 0; i < 30; ++i) Click("Younger");
    EXPECT_EQ(TextOf("Age"), "3");
    EXPECT_EQ(Signals(), 0);
    // The button is held by reference, since the first click may take the popup away before the
    // second one. Two quick clicks must still give one signal.
    Ref<Button> confirm = Shown("Confirm")->Get<Button>();
    confirm->Click();
    confirm->Click();
    EXPECT_EQ(Signals(), 1);
    Wait(0.2);
    ASSERT_EQ(ads.shown.size(), 1u);
    EXPECT_EQ(ads.shown[0].unit, Services::admob_low_full.Get());
    EXPECT_TRUE(gameTime.IsStill()) << "the game has started beneath the ad";
    ads.input.close();
    Wait(0.1);
    EXPECT_FALSE(gameTime.IsStill());

    // With both answers stored the third start asks nothing and signals without any click.
    Launch(true);
    Wait(3);
    EXPECT_EQ(Signals(), 1);
    EXPECT_FALSE(Shown("FirstAge"));
}

TEST_F(SdkStartup, AnAgePopupClosesByItselfFromSixSecondsOn) {
    settings.SetInt("cf_show_langage", 2);
    Launch(true);
    Wait(3);
    // Five seconds is below the smallest time that counts, so that popup stays open; six is
    // obeyed. The waits of 5.9 and 0.2 seconds enclose the moment at which it closes.
    for (auto [name, seconds] : {std::pair{"Patient", 5}, {"Hasty", 6}}) {
        const std::string yaml = Format(
            "{object: {0}, from: views/Popup/UIChooseAge.yaml, components: [WrapperChoiseAge: {TimeAutoClose: {1}}]}",
            name, seconds);
        scene.Root().Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), ""));
    }
    Wait(5.9);
    EXPECT_TRUE(Shown("Hasty"));
    EXPECT_EQ(Signals(), 0);
    Wait(0.2);
    EXPECT_FALSE(Shown("Hasty"));
    EXPECT_TRUE(Shown("Patient"));
    EXPECT_EQ(Signals(), 1);
}

TEST_F(SdkStartup, TheVeryFirstSplashWaitsForTheMakersValuesAndForNothingElse) {
    // Runs the game in tenths of a second until it has started or asks for the age, and gives up
    // after 12 seconds, so a start that never comes returns 12 and fails the comparison.
    const auto secondsToStart = [] {
        int tenths = 0;
        for (; Signals() == 0 && !Shown("FirstAge") && tenths < 120; ++tenths) Wait(0.1);
        return tenths / 10.0;
    };
    Services::country = "DE";
    Launch(true);
    EXPECT_LT(secondsToStart(), 2.1) << "there is no address";

    LoopbackServer server;
    server.Answer("/config", {.body = R"({"cf_show_langage": 2})"});
    Services::remote_config = server.Url("/config");
    // Makes the next launch the very first one again, which is the only one that waits for the
    // configuration.
    settings.Delete("mem_show_langage");
    Http::SetPatience(0);
    server.Hold();
    Launch(true);
    Wait(2.5);
    // The splash's own two seconds are over, so only the withheld answer can be holding the start
    // back.
    EXPECT_EQ(Signals(), 0);
    server.Release();
    Http::SetPatience(2);
    EXPECT_LT(secondsToStart(), 1);
    // The popup appears only because the value 2 from the server's answer is already in force when
    // the splash ends.
    ASSERT_TRUE(Shown("FirstAge"));
    EXPECT_EQ(Shown("FirstAge")->FindBelow("Title")->GetBelow<Label>()->text, "Wie alt bist du?");

    server.Hold();
    Http::SetPatience(0);
    settings.SetInt("cf_show_langage", 0);
    // The server stays silent in both rounds. The first launch gives up waiting after about 8
    // seconds; the second has the mark of the first and starts after its usual 1.6.
    for (double expected : {8.0, 1.6}) {  // only the very first one waits
        if (expected > 2) settings.Delete("mem_show_langage");
        Launch(true);
        EXPECT_NEAR(secondsToStart(), expected, 0.3);
    }
    Http::SetPatience(2);
}

TEST_F(SdkStartup, TheRuleChoosesTheFirstAdWhichFreezesTheGameUntilItCloses) {
    const std::pair<int, std::string> cases[] = {{24, Services::admob_nticfull},
                                                 {1, Services::admob_low_full},
                                                 {3, Services::admob_low_full},
                                                 {0, Services::admob_openad},
                                                 {-1, ""}};
    for (auto& [rule, unit] : cases) {
        SCOPED_TRACE(rule);
        settings.SetInt("cf_open_newlogic", rule);
        settings.SetInt("mem_full_tshow", 0);  // the last one was long ago
        // All three kinds are loaded, so it is the rule that decides which one appears, not what
        // happens to be ready.
        LaunchWithAds({AdKind::Full, AdKind::NativeIcFull, AdKind::OpenAd});
        std::vector<bool> pauses;
        sdk->CBPauseGame = [&](bool paused) { pauses.push_back(paused); };
        Wait(2);
        EXPECT_EQ(Called("showAppOpenAd"), rule == 0);
        EXPECT_EQ(gameTime.IsStill(), !unit.empty());
        ASSERT_EQ(ads.shown.size(), unit.empty() ? 0u : 1u);
        if (unit.empty()) continue;
        EXPECT_EQ(ads.shown[0].unit, unit);
        // The end of an app open ad that is not the one on the screen must not release the game.
        if (rule != 0)
            Java::SendMessage("GameAdsHelperBridge", "onAppOpenAdDismiss", "unit;source");  // an earlier one's
        Wait(0.1);
        EXPECT_TRUE(gameTime.IsStill());
        ads.input.close();
        Wait(0.1);
        EXPECT_FALSE(gameTime.IsStill());
        EXPECT_EQ(pauses, (std::vector{true, false}));
    }
}

// The ad is ready after 4.8 seconds; the cover comes first and freezes the game, and the ad
// follows within a second. In the second round the ad is ruled out while the cover is already up,
// and then both cover and freeze must go without any ad.
TEST_F(SdkStartup, TheWatchShowsALateAdBehindItsCoverAndNeverLeavesTheGameFrozen) {
    for (bool isForbidden : {false, true}) {
        LaunchWatching(3, 4.8);
        Wait(5.6);
        EXPECT_TRUE(sdk->PopupShowFirstAds->IsActive());
        EXPECT_TRUE(gameTime.IsStill());
        EXPECT_TRUE(ads.shown.empty());
        if (isForbidden) sdk->onFirstAdShow();
        Wait(1);
        EXPECT_EQ(ads.shown.size(), isForbidden ? 0u : 1u);
        if (!isForbidden) {  // the ad never reports its end
            // With an ad that never ends, the player's touch is the way out: two seconds later the
            // game still stands, after 3.5 it runs again.
            input.Press(0, {10, 10});
            Wait(2);
            EXPECT_TRUE(gameTime.IsStill());
            Wait(1.5);
            // The finger would otherwise stay down into the next round.
            input.Clear();
        }
        EXPECT_FALSE(gameTime.IsStill());
        EXPECT_FALSE(sdk->PopupShowFirstAds->IsActive());
    }
}

TEST_F(SdkStartup, AFirstAdThatFailsAtOnceLeavesTheGameRunningButNotUnderAnothersHold) {
    settings.SetInt("cf_open_newlogic", 0);
    for (bool isHeld : {false, true}) {
        LaunchWithAds({});
        // The failure is reported from inside the call that is to show the ad, before that call
        // has returned, so the manager must cope with an end that comes before it knows of a
        // beginning.
        Java::Class(GameHelperAndroid::gameUtil).DefineUntyped("showAppOpenAd", [](auto&) {
            Java::SendMessage("GameAdsHelperBridge", "onAppOpenAdShowFailed", "");
            return true;
        });
        std::optional<TimeHold> hold;
        if (isHeld) hold.emplace("a rewarded ad");
        if (isHeld) sdk->doShowFirst(false, false);
        Wait(2.5);
        // With another holder the game has to stay frozen, but the manager's own share, checked in
        // the next line, must be gone in both rounds.
        EXPECT_EQ(gameTime.IsStill(), isHeld) << gameTime.Holders();
        EXPECT_EQ(sdk->flagTimeScale, 0);
    }
}

TEST_F(SdkStartup, AFirstAdCoversNoOther) {
    settings.SetInt("cf_open_newlogic", 0);
    LaunchWithAds({AdKind::Gift, AdKind::OpenAd});
    Wait(0.5);
    AdsHelper::Instance->loadGift4ThisTurn("hint", 1);
    Wait(0.5);
    // The rewarded ad opens one second after the launch, before the splash has handed over. When
    // the first ad falls due the screen is taken, and it must give way.
    EXPECT_EQ(AdsHelper::Instance->showGift({"hint", 1, {}}), GiftResult::Showing);
    Wait(2);
    EXPECT_EQ(ads.shown.size(), 1u);
}

// The interstitial is ready after 3 seconds but is held back: nothing may show by 11.5 seconds,
// and one ad must by 13.
TEST_F(SdkStartup, TheWatchForAnAppOpenAdMakesDoWithAnInterstitialFromTwelveSecondsOn) {
    LaunchWatching(2, 3);
    Wait(11.5);
    EXPECT_TRUE(ads.shown.empty());
    Wait(1.5);
    EXPECT_EQ(ads.shown.size(), 1u);
}

TEST_F(SdkStartup, ALongAbsenceBringsTheAppOpenAd) {
    ObjectAdsCf& config = LaunchWithAds({AdKind::OpenAd});
    config.OpenAdShowtype = 0;
    settings.SetInt("cf_show_first_open", 2);
    Wait(3);
    // Nineteen seconds away are too few and 21 are enough, unless the absence was spent in an ad.
    for (auto [seconds, isAdOpen, shown] : {std::tuple{19, false, 0u}, {21, true, 0u}, {21, false, 1u}}) {
        StandIns::OnAppPaused(true, isAdOpen);
        device.Step(seconds);
        StandIns::OnAppPaused(false, isAdOpen);
        Wait(0.2);
        ASSERT_EQ(ads.shown.size(), shown);
    }
    EXPECT_TRUE(gameTime.IsStill());
    EXPECT_EQ(events.Count("show_ads_full_open"), 1);
    ads.input.close();
    Wait(0.1);
    EXPECT_FALSE(gameTime.IsStill());
}

TEST_F(SdkStartup, AnAdClickVetoesTheAppOpenAdUntilThePlayerIsBack) {
    Launch();
    auto& isAllowed = GameHelper::Instance->isAlowShowAppOpenAd;
    sdk->onClickAd();
    Wait(2.4);
    EXPECT_FALSE(isAllowed);
    Wait(0.2);
    EXPECT_TRUE(isAllowed);

    sdk->onClickAd();
    Wait(2);
    sdk->onClickAd();
    Wait(2);
    EXPECT_FALSE(isAllowed) << "the second click has its own time";

    sdk->onClickAd();
    scene.Pause(true);
    Wait(5);
    scene.Pause(false);
    Wait(0.3);
    EXPECT_FALSE(isAllowed);
    Wait(0.1);
    EXPECT_TRUE(isAllowed);
}

TEST_F(SdkStartup, OnlyRatingEndsTheQuestionAndOnlyFourStarsLeadToTheStore) {
    for (int stars : {3, 4}) {
        settings.Delete("is_show_rate");
        Launch();
        ASSERT_TRUE(sdk->showRate());
        Click("Star5");
        Click("NotNow");
        // Declining leaves the question open, and it comes back clean: the five stars chosen
        // before are no longer lit, and the button waits for a new choice.
        ASSERT_TRUE(sdk->showRate());
        EXPECT_FALSE(Shown("Star1")->Find("Lit")->IsShown());
        EXPECT_FALSE(Shown("Rate")->Get<Button>()->interactable);
        Click("Star" + std::to_string(stars));
        Click("Rate");
        EXPECT_EQ(events.Count("game_rate_" + std::to_string(stars)), 1);
        EXPECT_EQ(Called("appReview"), stars == 4);
        EXPECT_FALSE(sdk->showRate());
    }
    settings.SetText("mem_lv_showrate", "4,22");
    EXPECT_TRUE(SDKManager::isShowRate(4) && SDKManager::isShowRate(22));
    // The list is compared by whole numbers: 2 is not found in "4,22" although its digit is there.
    EXPECT_FALSE(SDKManager::isShowRate(2));
}

TEST_F(SdkStartup, OnlyANewPlayerMayPlayOffline) {
    Launch();
    Http::SimulateReachability(Reachability::None);
    EXPECT_TRUE(sdk->checkConnection("", ""));
    // Level 50 is far enough for the game to insist on a connection; the same call passed before
    // it.
    GameRes::SetLevel(Level_type::Common, 50);
    EXPECT_FALSE(sdk->checkConnection("Ой!!", "No network here"));
    EXPECT_EQ(Shown("NoConnection")->FindBelow("Title")->GetBelow<Label>()->text, "Warning!");
    EXPECT_EQ(Shown("NoConnection")->FindBelow("Message")->Get<Label>()->text, "No network here");
    Click("Understood");
    EXPECT_FALSE(Shown("NoConnection"));
    Http::SimulateReachability(Reachability::Carrier);
    EXPECT_TRUE(sdk->checkConnection("", ""));
    Http::SimulateReachability({});
}

TEST_F(SdkStartup, AForcedUpdateCannotBeClosed) {
    Launch();
    // Version 5 brings no notice even with the forcing mode 2; the notices below need version 6.
    sdk->showUpdate(5, 2, "a.b", "", "", "");
    EXPECT_FALSE(Shown("UpdateNotice"));
    sdk->showUpdate(6, 1, "a.b&c", "", "", "");
    Click("Update");
    EXPECT_FALSE(Shown("UpdateNotice"));
    // The package name is escaped, so its & cannot begin another parameter of the store's address.
    // With an address of its own, as in the next notice, the store is not used.
    EXPECT_EQ(Called("parse(\"market://details?id=a.b%26c\")"), 1);
    sdk->showUpdate(6, 2, "a.b", "https://example.org/new", "", "");
    Click("Update");
    EXPECT_TRUE(Shown("UpdateNotice"));
    EXPECT_FALSE(Shown("Later"));
    EXPECT_EQ(Called("parse(\"https://example.org/new\")"), 1);
}

TEST_F(SdkStartup, ThePlayerIsToldOnceThatNothingCanBeSaved) {
    // No file can be created in /proc, so every write to these settings fails.
    settings.Open("/proc/settings.db");
    settings.SetText("mem_countryCode", "us");
    Launch();
    Wait(0.5);
    EXPECT_EQ(Shown("NoConnection")->FindBelow("Message")->Get<Label>()->text,
              "Your progress cannot be saved. Is the disk full?");
    Click("Understood");
    Wait(0.5);
    EXPECT_FALSE(Shown("NoConnection"));
    settings.Open(testing::TempDir() + "settings.db");
}

TEST_F(SdkStartup, AnUpdateNoticeHoldsWhateverTextsTheMakerSends) {
    Launch();
    Wait(0.5);  // for the remote configuration, which has no notice
    // One text breaks at spaces, one is a single word of 3000 letters and one is in a script
    // without spaces, so wrapping at words alone would not keep them within their boxes.
    for (std::string word : {"Version ", "Versionsaktualisierungshinweis", "新しいバージョン"}) {
        std::string text;
        for (int i = 0; i < 100; ++i) text += word;
        sdk->showUpdate(6, 1, "a.b", "", text, text);
        Wait(0.5);
        Ref<Label> title = Shown("UpdateNotice")->FindBelow("Title")->GetBelow<Label>();
        Ref<Label> message = Shown("UpdateNotice")->FindBelow("Message")->Get<Label>();
        for (auto& label : {title, message}) {
            const Vector2 size = label->TextSize(), room = label->object->GetBox()->Size();
            EXPECT_LE(size.x, room.x + 1) << word;
            EXPECT_LE(size.y, room.y + 1) << word;
        }
    }
}

TEST_F(SdkStartup, TheWaitingCoverHidesItsSecondPieceAndLowMemoryIsReported) {
    Launch();
    sdk->showWaitCommon();
    auto& pieces = sdk->PopupShowFirstAds->Children();
    EXPECT_TRUE(sdk->PopupShowFirstAds->IsShown());
    ASSERT_GT(pieces.size(), 1u);
    EXPECT_FALSE(pieces[1]->IsShown());
    System::OnLowMemory();
    EXPECT_EQ(events.Count("app_low_mem"), 1);
}

TEST_F(SdkStartup, NotificationsAreScheduledOnceThePluginHasTakenThem) {
    const auto at = [](int hour, int minute) { return NotiData{.id = hour, .hour = hour, .minus = minute}; };
    const auto groups = NotifyObject{1, {at(9, 5), at(18, 30), at(9, 5)}}.getGroupNoti();
    // Two of the three share 09:05 and fall into one group. The key is padded to two digits, while
    // the id here is simply the hour.
    EXPECT_EQ(groups.size(), 2u);
    EXPECT_EQ(groups.at("09:05").id, 9);

    Launch();
    // The plugin refuses the first time. The notifications must not be marked as scheduled then,
    // so the next launch tries again, and only the one after it makes no call.
    Java::Class(GameHelperAndroid::gameUtil).Define("setupPushNotify", [](JavaObject, std::string) {
        throw JavaError("busy");
    });
    Wait(10.1);
    ExpectErrors({"busy"});
    for (int expected : {1, 0}) {
        Launch();
        Wait(10.1);
        EXPECT_EQ(Called("setupPushNotify(android.app.Activity, \"[{\"id\":1,\"hour\":12,\"minus\":30,\"repeat\""),
                  expected);
    }
}

TEST_F(SdkStartup, TheMoreGamesListOutlastsARestart) {
    Launch();
    // The semicolon and the empty fields have to come back unchanged from the stored text.
    const std::vector<MoreGameOb> games = {{"One; two", "", "a.b", 0, 0, "", ""}, {"Three", "", "c.d", 0, 0, "", ""}};
    sdk->listMoreGame = games;
    sdk->saveMoreGame();
    Launch();
    Wait(0.1);
    EXPECT_EQ(sdk->listMoreGame, games);
}

}  // namespace
