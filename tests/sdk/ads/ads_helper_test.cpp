/*
 * Runs the ads coordinator against scripted adapters, a clock that moves on command and remote
 * rules given as JSON text. A test starts the SDK, fetches rules, makes requests and compares the
 * calls that reached the adapters, written as network code and ad kind, with the expected ones.
 * Take removes what it returns, so a later check sees newer calls. The callbacks the script has
 * kept are fed states by hand, and heard collects what gets through to the caller. Start keeps the
 * stored settings, as a restart would, while StartWith wipes them first.
 */
#include "sdk/ads/ads_helper.h"

#include "engine/base/data.h"
#include "engine/platform/http.h"
#include "sdk/analytics/ads_link.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/device/game_helper_android.h"
#include "sdk/foundation/play_sessions.h"
#include "tests/support/ads_soak.h"
#include "tests/support/scripted_ads.h"
#include "tests/support/sdk_root_test.h"

namespace {

using States = std::vector<AD_State>;

// The helper belongs to one run: Start builds the script again and replaces the pointer, so
// nothing taken from the old one should be used after it. The remote values and the heard list
// live in the fixture itself and outlast a restart unless a test replaces or clears them.
class AdsHelperTest : public SdkRootTest {
  protected:
    void TearDown() override {
        SdkRootTest::TearDown();
        StandIns::Install();
    }

    /// Also restarts. The scripted coordinator wakes first, so it is the one in use.
    void Start() {
        scene.Clear();
        StandIns::Install();
        analyticsServices.remoteConfig = &remote;
        script.Build();
        ads = script.helper;
        Instantiate("sdk.yaml", scene.Root());
        sdk = SDKManager::Instance;
        Wait(0.5);
        script.Take("");
    }
    /// A fresh install whose remote configuration has these rules for everybody.
    void StartWith(const std::string& rules, const std::string& secondAdRules = "") {
        // The wipe comes before Start, because stored values are taken over as the coordinator
        // starts. A test that stores settings of its own therefore calls Start instead.
        settings.DeleteAll();
        Start();
        // The rules are spliced in between the braces of the default entry, so callers pass bare
        // members such as "fullDeltatime": 60, joined by commas.
        Fetch({{"ads_region_android", "{\"default\": {" + rules + "}}"},
               {"ads_region2_android", "{\"default\": {" + secondAdRules + "}}"}});
        script.Take("");
        heard.clear();
    }
    void Fetch(std::map<std::string, std::string> values) {
        remote.values = std::move(values);
        FIRhelper::Instance->remote.parserConfig();
    }
    /// The clock moves on while the app is in the background.
    static void Skip(double seconds) {
        // The whole jump falls into one frame of zero length, so time limits meet it at once
        // instead of passing through the moments between.
        device.Step(seconds);
        scene.Frame(0);
    }
    static void Send(const char* message, const char* text = "") {
        Java::SendMessage("GameAdsHelperBridge", message, text);
        Wait(0.1);
    }
    static void Report(AdCallBack callback, const States& states) {
        for (AD_State state : states) callback(state);
        scene.Frame(0);
    }
    /// Plays the ad that has just started to its end, and names it; "-" when none has.
    std::string Served() {
        // Take empties the list of shows, so asking twice for one ad gives "-" the second time. If
        // two ads have started, both are named and the newest callback alone is played.
        const std::string shown = script.Take("show");
        if (shown.empty()) return "-";
        Report(script.shows.back(), {AD_SHOW, AD_REWARD_OK, AD_CLOSE});
        Skip(0.25);
        return shown;
    }
    std::string Gift() {
        ads->showGift({.placement = "hint", .level = 5});
        const std::string served = Served();
        Skip(10);
        return served;
    }

    ScriptedAds script;
    FixedRemoteConfig remote;
    Ref<AdsHelper> ads;
    States heard;
    AdCallBack hear = [this](AD_State state) { heard.push_back(state); };
};

// Pacing and rotation

TEST_F(AdsHelperTest, InterstitialsArePacedAndRotated) {
    struct Call {
        const char* served;
        // The default of 40 s clears the usual gap of 30, so a refusal after it has another cause,
        // unless the rules of the case stretch the gap.
        double secondsBefore = 40;
        FullAdRequest request = {.placement = "win", .level = 5};
    };
    const auto at = [](int level, int countLose = 0) { return FullAdRequest{"win", level, countLose, {}}; };
    const FullAdRequest resume{.placement = "resume"};
    // Some cases in numbers. With defaultFullNumover 3 the first call is served, two are refused
    // and the fourth is served. The range 5,10,2 asks for two calls per ad at levels 5 to 10, and
    // level 11 is outside it. With fullDeltatime 100 and fullImgDeltatime 60 the calls come 40.25,
    // 60.25 and 100.5 s after the first close: refused, image ad, regular ad. Had the image ad
    // restarted the regular clock, the last would be refused. Resume ads have a gap of their own,
    // refused after 4.95 s and shown after 5.05.
    const struct {
        const char* rules;
        std::vector<Call> calls;
        // Codes of the networks that have nothing loaded in this case. With 6 and 3 empty the
        // circle list yields nothing, and the repeat list after re: takes over.
        std::vector<int> withoutAd = {};
    } cases[] = {
        // The gap runs from the close, a quarter of a second before each call here.
        {"", {{"6 Full"}, {"-", 29.7}, {"6 Full", 0.06}}},
        {R"("defaultFullNumover": 3)", {{"6 Full"}, {"-"}, {"-"}, {"6 Full"}}},
        {R"("interval_showfull": "5,10,2;10,5,9")",
         {{"6 Full"}, {"-", 40, at(10)}, {"6 Full"}, {"6 Full", 40, at(11)}}},
        {R"("fullLevelStart": 6)", {{"-"}, {"6 Full", 0, at(6)}}},
        {R"("fullSessionStart": 2)", {{"-"}, {"6 Full", 0, resume}, {"-", 4.7, resume}, {"6 Full", 0.1, resume}}},
        {R"("fullTimeStart": 60)", {{"-"}}},
        {R"("maskAdsStatus": 13)", {{"-"}, {"-", 40, resume}}},
        {R"("deltaLose": 3)",
         {{"-", 40, at(5, 1)}, {"-", 40, at(5, 2)}, {"6 Full", 40, at(5, 3)}, {"-", 40, at(5, 4)}}},
        {R"("cf_day_active": {"1,2": {"dtShow": 60, "dCall": 0}})", {{"6 Full"}, {"-"}, {"6 Full", 20}}},
        {R"("cf_day_active": {"1,2": {"dtShow": 0, "dCall": 1000000}})", {{"-"}, {"-"}}},
        {R"("cf_day_active": {"2,9": {"dtShow": 0, "dCall": 1000000}})", {{"6 Full"}}},
        {R"("special_con": {"type": 0, "data": [{"start": 0, "end": 3, "delta": 5000, "full": "cir:9"}]})",
         {{"9 Full"}, {"9 Full", 5}}},
        // An image ad fills in, and leaves the regular clock alone.
        {R"("fullDeltatime": 100, "fullImgDeltatime": 60)", {{"6 Full"}, {"-"}, {"0 NativeIcFull", 20}, {"6 Full"}}},
        {R"("step_show_full": "cir:6,0,3")", {{"6 Full"}, {"3 Full"}, {"6 Full"}}, {0}},
        {R"("step_show_full": "cir:6,3#re:8,71,10")", {{"1 NativeFull"}, {"1 NativeFull"}}, {6, 3}},
        {R"("step_show_full": "cir:24,8,20", "fullNtIsIc": 0)", {{"0 FullRwInter"}, {"0 NativeFull"}}},
        {R"("step_show_full": "cir:8")", {{"3 Full"}, {"6 Full"}}},
        {R"("steplevel_showfull": "1;5;cir:9,0&6;9;cir:3,10")",
         {{"9 Full"}, {"3 Full", 40, at(6)}, {"10 Full", 40, at(9)}, {"6 Full", 40, at(10)}}},
        {R"("logic_fullrw": "4,2,5,0,0,60")", {{"6 Gift"}, {"6 Full"}, {"6 Gift"}, {"6 Full", 90}}},
        {"", {{"10 Full", 40, {.placement = "win", .level = 5, .typeShowImg = 2}}}},
        {"", {{"-", 40, {.placement = "win", .level = 5, .typeShowOnPlaying = 1}}}},
        {"", {{"-"}}, {6, 0, 10}},
    };
    for (auto& [rules, calls, withoutAd] : cases) {
        StartWith(rules);
        for (int code : withoutAd) script.adapters[code]->loaded = 0;
        for (auto& call : calls) {
            // The 0.25 s spent in Served count toward the gap: 29.7 s more make 29.95 and are
            // refused, another 0.06 make 30.01 and pass.
            Skip(call.secondsBefore);
            const bool isShown = ads->showFull(call.request);
            const std::string served = Served();
            EXPECT_EQ(served, call.served) << "{" << rules << "}, call " << &call - calls.data();
            EXPECT_EQ(isShown, served != "-");
        }
    }
}

TEST_F(AdsHelperTest, AnInterstitialKeepsItsDistanceFromAChosenAd) {
    StartWith(R"("fullAfterGift": 60)");
    EXPECT_EQ(Gift(), "6 Gift");
    // Gift leaves 10.25 s behind the close, so the refused call comes at 55.25 s and the accepted
    // one at 70.25 s, on either side of the 60 asked for.
    Skip(45);
    EXPECT_FALSE(ads->showFull({.placement = "win", .level = 5}));
    Skip(15);
    EXPECT_TRUE(ads->showFull({.placement = "win", .level = 5}));
}

TEST_F(AdsHelperTest, APlacementRuleForbidsOrChoosesTheAds) {
    Start();
    // One key may name several placements, parted by commas, and a flag may be a number or a
    // number in quotes. The request says b and the rule is found under full_b.
    Fetch({{"cf_ads_placement", R"({"full_a,full_b": {"flag": 0}, "full_c": {"flag": "3"}, "full_e": {"flag": 12}})"}});
    EXPECT_FALSE(ads->showFull({.placement = "b", .level = 5}));
    EXPECT_TRUE(ads->showFull({.placement = "c", .level = 5}));
    EXPECT_EQ(Served(), "10 Full") << "an image list";
    Skip(40);
    EXPECT_TRUE(ads->showFull({.placement = "e", .level = 5}));
    EXPECT_EQ(Served(), "0 FullRwRw") << "a rewarded kind before the rotation";
    EXPECT_EQ(ads->getCfAdsPlacement("full_d", -1), nullptr);

    // full_c is named again without a flag and goes from 3 to 2, so a named rule is made anew from
    // defaults. Those a fetch leaves out stay as they were: full_b keeps its 0, and after the
    // third fetch full_c keeps its lv of 1.
    Fetch({{"cf_ads_placement", R"({"full_c": {"lv": 1}})"}});
    EXPECT_EQ(ads->getCfAdsPlacement("full_b", -1)->flagShow, 0) << "it is not named";
    EXPECT_EQ(ads->getCfAdsPlacement("full_c", -1)->flagShow, 2);
    Fetch({{"cf_ads_placement", R"({"full_a,full_b": {"flag": 1}})"}});
    EXPECT_EQ(ads->getCfAdsPlacement("full_b", -1)->flagShow, 1);
    EXPECT_EQ(ads->getCfAdsPlacement("full_c", -1)->lvStart, 1);
}

TEST_F(AdsHelperTest, PreloadsAndRectangleNativesKeepToTheirRules) {
    Start();
    ads->onAdsInitSuc();
    ads->rules.parserConfigAdsPlacement(R"({"cl_late": {"lv": 1000}, "rectnt_off": {"flag": 0}})");
    const auto loads = [&](const char* placement) {
        ads->banners.loadBannerCollapse({.placement = placement});
        return script.Take("load");
    };
    EXPECT_EQ(loads("menu"), "0 CollapseBanner");
    EXPECT_EQ(loads("late"), "");
    // The JSON above has no cl_menu, yet the pointer is used unchecked: this lookup has to give a
    // rule, where full_d in the test before gives null. The reference is held across the reset,
    // which must therefore zero the counter in place and not swap the record.
    AdCfPlacement& rule = *ads->getCfAdsPlacement("cl_menu", -1);
    rule.countshow = 5;
    ads->rules.resetCfAdsPlacement();
    EXPECT_EQ(rule.countshow, 0);

    ads->loadRectNt("shop");
    EXPECT_EQ(script.Take("load"), "0 RectNt");
    ads->showRectNt({.placement = "shop"});
    ads->showRectNt({.placement = "off"});
    EXPECT_EQ(script.Take("show"), "0 RectNt");

    ads->loadFullRw4ThisTurn("win", 5);
    EXPECT_EQ(script.Take("load"), "0 FullRwRw");
    // Starts out with another state, so that AD_LOAD_FAIL can come from the callback alone. No
    // frame runs before the check, so this refusal has to be answered inside the call.
    AD_State answer = AD_SHOW;
    ads->loadFullRw4ThisTurn("win", -1, [&](AD_State state) { answer = state; });
    EXPECT_EQ(answer, AD_LOAD_FAIL);

    // The default counts while no value is known. After 2500 and 3500 the mean is 3000 millionths,
    // 0.003, without the default mixed in.
    EXPECT_FLOAT_EQ(ads->getFbNtFullEcpmAverage(), ads->FbntFullECPMdefault / 1000);
    for (int micros : {2500, 3500}) ads->setEcpmNtFull4Fb(micros);
    EXPECT_FLOAT_EQ(ads->getFbNtFullEcpmAverage(), 0.003f);
}

TEST_F(AdsHelperTest, RewardedAdsRotateAndEachRefusalHasItsCode) {
    StartWith(R"("step_show_gift": "cir:6,0,9#re:3")");
    for (auto served : {"6 Gift", "0 Gift", "9 Gift"}) EXPECT_EQ(Gift(), served);
    script.adapters[6]->refusesShows = true;
    script.adapters[0]->loaded = script.adapters[9]->loaded = 0;
    EXPECT_EQ(Gift(), "3 Gift");
    // A loaded value of 2 marks a high-priority ad: network 0 is in neither list once the steps
    // are replaced and is served all the same. It is the fifth rewarded ad of the test, hence the
    // event ending in 005.
    script.adapters[0]->loaded = 2;
    ads->statusLogicIron = 1;
    ads->currConfig.giftSteps = {{3}, {}};
    EXPECT_EQ(Gift(), "0 Gift") << "a high-priority ad goes before the rotation";
    EXPECT_EQ(events.Count("show_ads_reward_0_high"), 1);
    EXPECT_EQ(events.Count("show_ads_total_005"), 1);
    ads->statusLogicIron = 0;

    const auto ask = [&] { return ads->showGift({.placement = "hint"}); };
    EXPECT_EQ(ask(), GiftResult::Showing);
    EXPECT_EQ(events.Count("SR_015"), 1) << "18 points";
    EXPECT_EQ(ask(), GiftResult::AnotherAdShowing);
    Served();
    EXPECT_EQ(ask(), GiftResult::Paced);
    Skip(5);
    script.adapters[3]->loaded = 0;
    EXPECT_EQ(ask(), GiftResult::NoAd);
    AdsLink::OnCountryBarred();
    EXPECT_EQ(ask(), GiftResult::Disabled);
}

TEST_F(AdsHelperTest, WhileOneNetworkRefusesTheOthersTakeEvenTurns) {
    StartWith(R"("step_show_gift": "cir:6,0,9")");
    script.adapters[6]->refusesShows = true;
    std::string served;
    // Network 6 is tried first and passes its turn to 0. If the circle moved one place per
    // request, 0 would come up again at once and the string would begin 009. The circle has to go
    // on from the network that served, which gives 09 over and over.
    for (int turn = 0; turn < 12; ++turn) served += Gift()[0];
    EXPECT_EQ(served, "090909090909");
}

TEST_F(AdsHelperTest, TheDayBudgetOutlivesARestartAndRefillsTheNextDay) {
    settings.SetInt("cf_giftTotalOfday", 1);
    Start();
    EXPECT_EQ(Gift(), "6 Gift");
    EXPECT_EQ(Gift(), "-");
    Start();
    EXPECT_EQ(Gift(), "-");
    Skip(86400);
    Start();
    EXPECT_EQ(Gift(), "6 Gift");
}

TEST_F(AdsHelperTest, ADaysRuleHoldsFromTheFirstStartOnThatDay) {
    StartWith(R"("cf_day_active": {"2,2": {"dtShow": 0, "dCall": 1000000}})");
    // The rule names day 2 alone. The first start is day 1, and a round ends with a jump of 24
    // hours and a restart, so the three rounds fall on days 1, 2 and 3.
    for (auto served : {"6 Full", "-", "6 Full"}) {
        ads->showFull({.placement = "win", .level = 5});
        EXPECT_EQ(Served(), served);
        Skip(86400);
        Start();
    }
}

TEST_F(AdsHelperTest, AtMidnightAGameThatStaysOpenGetsTheNewDaysBudgetOnce) {
    settings.SetInt("cf_giftTotalOfday", 1);
    settings.SetInt("cf_fullTotalOfday", 1);
    Start();
    const auto full = [&] {
        ads->showFull({.placement = "win", .level = 5});
        return Served();
    };
    EXPECT_EQ(Gift() + full(), "6 Gift6 Full");
    // Midnight lies between 11.9 and 12.1 hours after the start, so the first jump stays within
    // the day and the second leaves it. The second of waiting gives the running game time to
    // notice the new date without a restart.
    Skip(11.9 * 3600);
    Wait(1);
    EXPECT_EQ(Gift() + full(), "--");
    Skip(0.2 * 3600);
    Wait(1);
    EXPECT_EQ(Gift() + full(), "6 Gift6 Full");
    Start();
    EXPECT_EQ(Gift() + full(), "--") << "the same day";
}

TEST_F(AdsHelperTest, ACorrectedDayBudgetCountsAtOnceAndWhatWasSpentStaysSpent) {
    const auto correct = [&](int total) {
        // Format fills {0} and leaves the JSON braces alone, which std::format would not accept.
        Fetch({{"ads_region_android", Format(R"({"default": {"giftTotalOfday": {0}}})", total)}});
    };
    Start();
    EXPECT_EQ(Gift(), "6 Gift");
    // One ad is spent by now. A total of 0 refuses, and a total of 2 leaves 2 - 1 = 1 more, so a
    // change of the budget does not reset what was used.
    correct(0);
    EXPECT_EQ(Gift(), "-");
    correct(2);
    EXPECT_EQ(Gift(), "6 Gift");
    EXPECT_EQ(Gift(), "-");
}

TEST_F(AdsHelperTest, ARestartBringsTheNextInterstitialSoonerUnlessThePaceIsKept) {
    const FullAdRequest request{.placement = "win", .level = 5};
    settings.SetInt("cf_fulldefaultnumover", 2);
    // In this first part neither the count of calls nor the gap survives a start: the first
    // request of a run is served less than a second after the previous run's ad has closed.
    for (int run = 0; run < 3; ++run) {
        Start();
        EXPECT_TRUE(ads->showFull(request));
        EXPECT_FALSE(ads->showFull(request));
        Served();
    }

    // From here both survive. After the last restart the two early calls still count toward the
    // pair, so the third is served once the gap is over; if they did not, it would be the first of
    // a new pair and refused.
    settings.SetInt("cf_full_keep_pace", 1);
    Skip(40);
    Start();
    EXPECT_FALSE(ads->showFull(request));
    EXPECT_TRUE(ads->showFull(request));
    Served();
    Start();
    Skip(40);
    EXPECT_FALSE(ads->showFull(request)) << "every second call";
    EXPECT_TRUE(ads->showFull(request));
    Served();
    Start();
    for (int call = 0; call < 2; ++call) EXPECT_FALSE(ads->showFull(request)) << "too early";
    Skip(40);
    EXPECT_TRUE(ads->showFull(request));
}

TEST_F(AdsHelperTest, SettingTheDateBackDoesNotHoldAdsBack) {
    Start();
    const FullAdRequest request{.placement = "win", .level = 5};
    EXPECT_EQ(Gift(), "6 Gift");
    EXPECT_TRUE(ads->showFull(request));
    Served();
    // Back by 24 hours. If the gaps were measured by the date, the last ads would lie in the
    // future and 40 s would not be enough.
    device.SetWallClock(noon - 86400000);
    Skip(40);
    EXPECT_EQ(Gift(), "6 Gift");
    EXPECT_TRUE(ads->showFull(request));
}

TEST_F(AdsHelperTest, APreloadWalksUntilOneNetworkLoadsAndAnswersOnce) {
    StartWith(R"("step_show_full": "cir:6,3#re:9,20")", R"("full2TypeShow": 0)");
    script.adapters[6]->failsLoads = true;
    script.loads.clear();
    ads->loadFull4ThisTurn({.placement = "win", .level = 5, .callback = hear});
    EXPECT_EQ(script.Take("load"), "6 Full, 3 Full, 0 NativeIcFull") << "the last is the backup";
    // The reports repeat themselves: two failures move the walk on by one network, to 9 and not
    // past it to 20, and three answers reach the caller as one AD_LOAD_OK.
    Report(script.loads[0], {AD_LOAD_FAIL, AD_LOAD_FAIL});
    EXPECT_EQ(script.Take("load"), "9 Full");
    Report(script.loads[1], {AD_LOAD_OK, AD_LOAD_FAIL, AD_LOAD_OK});
    EXPECT_EQ(heard, States{AD_LOAD_OK});

    ads->loadFull4ThisTurn({.placement = "splash", .isSplash = true});
    EXPECT_EQ(script.Take("load"), "10 Full, 0 NativeIcFull");

    // Fifty thousand entries of a network that fails within the call. A walk that called itself
    // for each failure would nest as deep and could exhaust the stack, so it has to loop.
    ads->currConfig.giftSteps = {std::vector(50000, 6), {}};
    ads->loadGift4ThisTurn("hint", 5, hear);
    EXPECT_EQ(heard.back(), AD_LOAD_FAIL) << "however long the list";
}

TEST_F(AdsHelperTest, TheFirstInterstitialIsPreloadedHalfAMinuteBeforeItMayShow) {
    StartWith(R"("fullTimeStart": 60)", R"("full2TypeShow": 0)");
    // With the half second spent in Start this is 29.5 s, still short of 60 - 30; ten more seconds
    // cross it.
    Wait(29);
    EXPECT_EQ(script.Take("load"), "");
    Wait(10);
    EXPECT_EQ(script.Take("load"), "6 Full, 0 NativeIcFull");
}

TEST_F(AdsHelperTest, ReadinessLooksAtTheRepeatListOnlyWhenAsked) {
    Start();
    for (auto& [code, adapter] : script.adapters) adapter->loaded = code == AdCode::AdmobLow;
    EXPECT_FALSE(ads->isFull4Show("win", false));
    EXPECT_TRUE(ads->isFull4Show("win", true));
    EXPECT_FALSE(ads->hasFullLoaded("win", false));
    EXPECT_TRUE(ads->isFull24Show("win"));
    EXPECT_FALSE(ads->isGift4Show("hint", true));

    const FullAdRequest request{.placement = "win", .level = 5};
    // Asking must not use up the turn: the request right after it is still served. It is that ad,
    // now under way, which turns the next answer to false.
    EXPECT_TRUE(ads->checkFullWillShow(request));
    EXPECT_TRUE(ads->showFull(request));
    EXPECT_FALSE(ads->checkFullWillShow(request));
}

TEST_F(AdsHelperTest, EachKindOfAnAdapterAnswersToItsOwnName) {
    Start();
    AdsBase& network = *script.adapters[AdCode::Admob];
    network.loadNtCl("cl_win");
    network.showCollapseBanner("cl_win");
    network.hideRectBanner();
    network.destroyBanner();
    network.loadFullRwInter("full_win", hear);
    EXPECT_EQ(network.getGiftLoaded("gift_hint"), 1);
    EXPECT_TRUE(network.showFullRwRw("full_win", {}, hear));
    // A close is the one state the network reports. The opening is made up before it, and as no
    // reward came the caller is told so ahead of the end.
    Report(script.shows.back(), {AD_CLOSE});
    EXPECT_EQ(script.calls, (std::vector<std::string>{"load 0 NtCl", "show 0 CollapseBanner", "hide 0 RectBanner",
                                                      "destroy 0 Banner", "load 0 FullRwInter", "show 0 FullRwRw"}));
    EXPECT_EQ(heard, (States{AD_SHOW, AD_REWARD_FAIL, AD_CLOSE}));
}

TEST_F(AdsHelperTest, AClosedAdIsReloadedTwoSecondsLaterThoughTheGameStandsStill) {
    StartWith("", R"("full2TypeShow": 0)");
    ads->isGiftLoadWhenClose = true;
    // Game time stands still until the test ends, so the two seconds have to run on a clock the
    // hold does not stop.
    TimeHold hold{"the test"};
    script.adapters[AdCode::Max]->onGiftClose("gift_hint");
    Wait(1.9);
    EXPECT_EQ(script.Take("load"), "");
    Wait(0.1);
    EXPECT_EQ(script.Take("load"), "0 Gift, 6 Gift");
}

TEST_F(AdsHelperTest, WhatLiesOnTheBackdropComesBackIfTheBackdropHas) {
    Start();
    Object& backdrop = scene.Root().AddChild("Backdrop");
    Object& notice = backdrop.AddChild("Notice");
    ads->shows.bgFullGift = &backdrop;
    for (bool isBack : {true, false}) {
        ads->showFull({.placement = "win", .level = 5});
        EXPECT_FALSE(backdrop.IsShown() || notice.IsShown());
        // The test shows or hides the backdrop itself while the ad is still open. About a second
        // later the notice under it is back if the backdrop is, and otherwise stays hidden. Once
        // the ad has ended the backdrop is hidden in both rounds.
        backdrop.SetShown(isBack);
        Wait(1.1);
        EXPECT_EQ(notice.IsShown(), isBack);
        Served();
        EXPECT_FALSE(backdrop.IsShown());
        Skip(40);
    }
}

// What the caller hears

TEST_F(AdsHelperTest, WhateverTheNetworkReportsTheCallerHearsOneEndAndAtMostOneReward) {
    // What the table asks for: repeats count once, and a reward that comes before the opening is
    // passed on after it. Missing parts are filled in: an opening before a bare reward,
    // AD_REWARD_FAIL before a close without a reward, AD_SHOW_MISS_CB ahead of a made-up end.
    // AD_CLOSE2 and AD_LOAD_OK do not belong to a running ad here and count as silence. After a
    // reported failure to show the caller has had its end, so a reward that follows is not passed
    // on but owed.
    const struct {
        States reported, heard;
        int owed = 0;
    } cases[] = {
        {{AD_SHOW, AD_REWARD_OK, AD_CLOSE}, {AD_SHOW, AD_REWARD_OK, AD_CLOSE}},
        {{AD_SHOW, AD_SHOW, AD_REWARD_OK, AD_REWARD_OK, AD_CLOSE, AD_CLOSE}, {AD_SHOW, AD_REWARD_OK, AD_CLOSE}},
        {{AD_REWARD_OK, AD_SHOW, AD_CLOSE}, {AD_SHOW, AD_REWARD_OK, AD_CLOSE}},
        {{AD_REWARD_OK, AD_SHOW_FAIL, AD_SHOW}, {AD_SHOW, AD_REWARD_OK, AD_SHOW_FAIL}},
        {{AD_SHOW_FAIL, AD_SHOW, AD_REWARD_OK, AD_CLOSE}, {AD_SHOW_FAIL}, 1},
        {{AD_SHOW, AD_CLOSE, AD_REWARD_OK}, {AD_SHOW, AD_REWARD_OK, AD_CLOSE}},
        {{AD_REWARD_OK, AD_CLOSE}, {AD_SHOW, AD_REWARD_OK, AD_CLOSE}},
        {{AD_REWARD_OK}, {AD_SHOW, AD_SHOW_MISS_CB, AD_REWARD_OK, AD_CLOSE}},
        {{AD_SHOW, AD_REWARD_OK, AD_SHOW_FAIL}, {AD_SHOW, AD_REWARD_OK, AD_SHOW_FAIL}},
        {{AD_SHOW, AD_CLOSE}, {AD_SHOW, AD_REWARD_FAIL, AD_CLOSE}},
        {{AD_CLOSE2, AD_LOAD_OK}, {AD_SHOW_MISS_CB, AD_SHOW_FAIL}},
        {{AD_SHOW}, {AD_SHOW, AD_SHOW_MISS_CB, AD_REWARD_FAIL, AD_CLOSE}},
    };
    for (auto& one : cases) {
        StartWith("");
        // The states arrive while showGift is still running, before it has returned Showing, and
        // have to be kept back until a later frame.
        script.onShow = [&](AdKind, AdCallBack report) {
            for (AD_State state : one.reported) report(state);
            return true;
        };
        ASSERT_EQ(ads->showGift({"hint", 5, hear}), GiftResult::Showing);
        EXPECT_EQ(heard, States{}) << "never inside the call";
        TimeHold hold{"the test"};
        Wait(AdStage::secondsToClose + 1);
        EXPECT_EQ(heard, one.heard) << "case " << &one - cases;
        EXPECT_EQ(AdStage::rewardsOwed, one.owed) << "case " << &one - cases;
    }
}

TEST_F(AdsHelperTest, ALostCloseIsMadeUpAfterTheReturnButALongAdIsNotCutShort) {
    for (int round = 0; round < 4; ++round) {
        // Rounds 0 to 3 cover the four combinations: odd rounds lose the close, and from round 2
        // on the stage is told of the return directly before the plugin's message tells it again.
        const bool isCloseLost = round % 2, isReturnHeardFirst = round / 2;
        StartWith("");
        ads->showGift({"hint", 5, hear});
        TimeHold hold{"the test"};
        Wait(0.1);
        scene.Pause(true);
        Report(script.shows.back(), {AD_SHOW, AD_REWARD_OK});  // heard after the return
        // Ten minutes inside the ad must not count against it. The wait for a close runs from the
        // return: 1.6 s after it the caller has heard of the opening alone, and a second later the
        // ad has ended in either case.
        device.Step(600);
        scene.Pause(false);
        if (isReturnHeardFirst) ads->stage.OnAppActive();
        Send("gameIsBecomeActive");
        Wait(1.5);
        EXPECT_EQ(heard, States{AD_SHOW}) << "the game does not run on under the ad's last pictures";
        if (!isCloseLost) Report(script.shows.back(), {AD_CLOSE});
        Wait(1);
        // A made-up end is announced by this extra state; without it, rounds with and without the
        // close compare with one list.
        std::erase(heard, AD_SHOW_MISS_CB);
        EXPECT_EQ(heard, (States{AD_SHOW, AD_REWARD_OK, AD_CLOSE}));
    }
}

TEST_F(AdsHelperTest, ARewardThatComesTooLateForItsCallerPaysTheNextRequest) {
    StartWith("");
    ads->showGift({"hint", 5, hear});
    Report(script.shows.back(), {AD_SHOW, AD_CLOSE});
    Wait(AdStage::secondsForReward + 0.1);
    EXPECT_EQ(heard, (States{AD_SHOW, AD_REWARD_FAIL, AD_CLOSE}));
    // The reward comes after the caller was told of failure, and twice at that, yet one is owed.
    Report(script.shows.back(), {AD_REWARD_OK, AD_REWARD_OK});

    Start();
    heard.clear();
    // With ads switched off, nothing but the owed reward can answer the request. It has survived
    // the restart and is paid without an ad, after which the next request meets the switch again.
    ads->currConfig.maskAdsStatus = 0;
    EXPECT_TRUE(ads->isGift4Show("hint", true));
    EXPECT_EQ(ads->showGift({"hint", 5, hear}), GiftResult::Showing);
    EXPECT_EQ(AdStage::rewardsOwed, 1) << "a kill before the payment would lose it";
    Wait(0.5);
    EXPECT_EQ(heard, (States{AD_SHOW, AD_REWARD_OK, AD_CLOSE}));
    EXPECT_EQ(ads->showGift({"hint", 5, hear}), GiftResult::Disabled) << "once";
}

TEST_F(AdsHelperTest, TheGameStandsStillUnderAnAdThatOpensAfterItsTime) {
    StartWith("");
    ads->showGift({"hint", 5, hear});
    // The caller has had its end by now. When the ad does open, the game and further requests
    // still have to wait for it, but its reward is owed and heard stays at two entries.
    Wait(AdStage::secondsToOpen + 0.1);
    EXPECT_EQ(heard, (States{AD_SHOW_MISS_CB, AD_SHOW_FAIL}));
    Report(script.shows.back(), {AD_SHOW});
    EXPECT_TRUE(gameTime.IsStill());
    EXPECT_EQ(ads->showGift({.placement = "hint"}), GiftResult::AnotherAdShowing);
    Report(script.shows.back(), {AD_REWARD_OK, AD_CLOSE});
    EXPECT_FALSE(gameTime.IsStill());
    EXPECT_EQ(AdStage::rewardsOwed, 1);
    EXPECT_EQ(heard.size(), 2u);
}

TEST_F(AdsHelperTest, AnAdInsideTheAppEndsWhenItClosesOrTheGameCanBeTouched) {
    for (bool isCloseLost : {true, false}) {
        StartWith("");
        ads->showFull({.placement = "win", .level = 5, .callback = hear, .typeShowImg = 1});
        ASSERT_EQ(script.Take("show"), "0 NativeIcFull");
        Report(script.shows.back(), {AD_SHOW});
        // An ad inside the app leaves the game in the foreground, so silence is no sign of a lost
        // close: twice the usual limit passes without an end. A touch that reaches the game is
        // such a sign.
        Wait(2 * AdStage::secondsToClose);
        EXPECT_EQ(heard, States{AD_SHOW});
        if (isCloseLost)
            ads->stage.OnTouch();
        else
            Report(script.shows.back(), {AD_CLOSE});
        Wait(AdStage::secondsAfterReturn + 0.1);
        EXPECT_EQ(heard, (States{AD_SHOW, AD_CLOSE}));
    }
}

TEST_F(AdsHelperTest, AStuckAdGivesWayAfterThirtySecondsAndCannotEndTheNextOne) {
    Start();
    ads->showFull({.placement = "win", .level = 5, .callback = hear});
    const AdCallBack stuck = script.shows.back();
    Skip(29.9);
    EXPECT_EQ(ads->showGift({.placement = "hint"}), GiftResult::AnotherAdShowing);
    // 29.9 + 0.11 = 30.01 s, past the limit of thirty. The single AD_CLOSE below ends the
    // interstitial for its caller; the stuck ad's late states add nothing, and the gift still
    // counts as the one ad showing.
    Skip(0.11);
    EXPECT_EQ(ads->showGift({"hint", 5, hear}), GiftResult::Showing);
    Report(stuck, {AD_SHOW, AD_REWARD_OK, AD_CLOSE});
    Wait(1);
    EXPECT_EQ(heard, States{AD_CLOSE});
    EXPECT_EQ(ads->count4AdShowing(), 1);
}

TEST_F(AdsHelperTest, TheRequestThatClearsAStuckAdAwayIsServed) {
    const auto full = [&] { return ads->showFull({.placement = "win", .level = 5}); };
    const auto gift = [&] { return ads->showGift({.placement = "hint"}) == GiftResult::Showing; };
    const std::pair<std::function<bool()>, std::function<bool()>> cases[] = {{full, full}, {gift, gift}, {gift, full}};
    for (auto& [first, second] : cases)
        for (const States& reported : {States{}, States{AD_SHOW}}) {
            // With these gaps at 30 s and 34 s gone by, the second request is due. If clearing the
            // stuck ad away counted as a fresh close, the request that did so would be paced and
            // refused.
            StartWith(R"("fullDeltatime": 30, "fullImgDeltatime": 30, "giftDeltatime": 30, "fullAfterGift": 30)");
            EXPECT_TRUE(first());
            Report(script.shows.back(), reported);
            Skip(34);
            EXPECT_TRUE(second()) << &first - &cases[0].first;
        }
}

TEST_F(AdsHelperTest, TheDebugLogSaysWhyAnAdDoesNotShow) {
    const FullAdRequest request{.placement = "win", .level = 5};
    const auto ask = [&] { ads->showFull(request); };
    const struct {
        const char *rules, *reason;
        std::function<void()> ask;
    } cases[] = {
        {R"("maskAdsStatus": 0)", "full_win does not show: interstitials are off", ask},
        {"", "not in play", [&] { ads->showFull({.placement = "win", .level = 5, .typeShowOnPlaying = 1}); }},
        {"", "another ad is open",
         [&] {
             ask();
             ask();
         }},
        {R"("defaultFullNumover": 1000)", "too few calls", ask},
        {R"("deltaLose": 3)", "too few losses",
         [&] { ads->showFull({.placement = "win", .level = 5, .countLose = 1}); }},
        {"", "its placement's rule",
         [&] {
             ads->rules.parserConfigAdsPlacement(R"({"full_win": {"flag": 0}})");
             ask();
         }},
        {R"("fullLevelStart": 6)", "the player is too new", ask},
        {R"("fullTotalOfday": 0)", "today has no more", ask},
        {"", "too soon after the last ad",
         [&] {
             ask();
             Served();
             ask();
         }},
        {"", "no network has one ready",
         [&] {
             for (auto& [code, adapter] : script.adapters) adapter->loaded = 0;
             ask();
         }},
        {R"("giftTotalOfday": 0)", "gift_hint does not show: today has no more", [&] { Gift(); }},
    };
    // Here ask is the function of the case and hides the lambda of the same name above, which
    // several cases hold a copy of.
    for (auto& [rules, reason, ask] : cases) {
        StartWith(rules);
        std::string log;
        // The listener refers to the local log, so it has to be taken off before the string goes
        // out of scope at the end of the round.
        ListenToLog([&](LogLevel, std::string_view text) {
            if (text.find("does not show") != text.npos) log.append(text).append("\n");
        });
        ask();
        ListenToLog({});
        EXPECT_NE(log.find(reason), log.npos) << log;
        EXPECT_EQ(std::ranges::count(log, '\n'), 1) << log;
    }
}

TEST_F(AdsHelperTest, WithASecondInterstitialTheCallEndsWithTheLastAd) {
    StartWith("", R"("full2SessionTime": 0, "full2TypeShow": 3)");
    ads->showFull({.placement = "win", .level = 5, .callback = hear});
    // Both ads are requested before either reports. The first one's close does not reach the
    // caller, who hears AD_CLOSE2 from the second as the end of the call.
    ASSERT_EQ(script.Take("show"), "6 Full, 0 NativeIcFull");
    Report(script.shows.end()[-2], {AD_SHOW, AD_CLOSE});
    Report(script.shows.back(), {AD_SHOW, AD_REWARD_OK, AD_CLOSE});
    EXPECT_EQ(heard, (States{AD_SHOW, AD_SHOW2, AD_CLOSE2}));
    EXPECT_EQ(events.Count("show_ads_full2_nt"), 1);

    StartWith("", R"("full2SessionTime": 0, "full2TypeShow": 5, "full2Step": "cir:61")");
    ads->showFull({.placement = "win", .level = 5});
    EXPECT_EQ(Served(), "6 Full");
    ads->showGift({"hint", 5, hear});
    // Here the second ad comes after the first has closed: the newest callback is the gift's at
    // this point and the open ad's two lines on.
    Report(script.shows.back(), {AD_SHOW, AD_REWARD_OK, AD_CLOSE});
    ASSERT_EQ(script.Take("show"), "6 Gift, 60 OpenAd");
    Report(script.shows.back(), {AD_SHOW_FAIL});
    EXPECT_EQ(heard, (States{AD_SHOW, AD_REWARD_OK, AD_SHOW_FAIL2}));
}

TEST_F(AdsHelperTest, ANetworkThatMerelyHasNoSecondAdKeepsItsTurn) {
    StartWith("", R"("full2SessionTime": 0, "full2TypeShow": 1, "full2Step": "cir:60,20")");
    for (const char* shown : {"6 Full, 0 NativeIcFull", "6 Full, 60 NativeFull"}) {
        // Index 8 of the expected text is the first digit of the second ad, so MaxMy is empty in
        // the first round and loaded in the second. Being passed over for want of an ad must not
        // cost it the next turn.
        script.adapters[AdCode::MaxMy]->loaded = shown[8] == '6';
        ads->showFull({.placement = "win", .level = 5});
        EXPECT_EQ(script.Take("show"), shown);
        for (auto& report : {script.shows.end()[-2], script.shows.back()}) Report(report, {AD_SHOW, AD_CLOSE});
        Skip(40);
    }
}

TEST_F(AdsHelperTest, TenThousandRequestsAgainstNetworksThatMisbehave) {
    Start();
    std::mt19937 random(2);
    int rewardedAds = 0;
    script.onShow = [&](AdKind kind, AdCallBack report) {
        States states = {AD_SHOW, AD_REWARD_OK, AD_CLOSE};
        const bool misbehaves = random() % 2;
        if (misbehaves) {
            // Zero to five states, cut from the regular three or padded after them, with about
            // half of them then replaced by random ones.
            states.resize(random() % 6);
            for (auto& state : states)
                if (random() % 2) state = AD_State(random() % (AD_CLOSE2 + 1));
        }
        float seconds = 0;
        for (AD_State state : states) {
            // A well-behaved ad reports after 0.5, 1 and 1.5 s. A misbehaving one draws its delays
            // anew, from 0 to 78 s, so the states may arrive out of order; a delay of zero reports
            // inside the call.
            seconds = misbehaves ? float(random() % 3 * (random() % 40)) : seconds + 0.5f;
            if (seconds == 0)
                report(state);
            else
                AdsProcessCB::Enqueue([=] { report(state); }, seconds);
        }
        const bool hasStarted = random() % 8 != 0;
        // Adds at most one per ad however often the reward was reported, and nothing for an ad
        // that says it has not started. This makes the upper bound for the rewards paid.
        rewardedAds += hasStarted && IsRewarded(kind) && std::ranges::count(states, AD_REWARD_OK);
        return hasStarted;
    };
    Java::Class(GameHelperAndroid::gameUtil).DefineUntyped("showAppOpenAd", [&](auto&) { return random() % 2 == 0; });
    script.adapters[AdCode::Iron]->failsLoads = true;

    const int errorsBefore = LoggedErrors();
    AdsSoak soak;
    soak.Run(10000);
    EXPECT_EQ(LoggedErrors(), errorsBefore);
    EXPECT_LE(soak.rewards, rewardedAds);
    // The bound above would also hold if nothing were paid. These two make sure the run did reach
    // rewards and second ads.
    EXPECT_GT(soak.rewards, 100);
    EXPECT_GT(soak.secondAds, 20);
    std::cout << soak.accepted << " shows, " << soak.rewards << " rewards, " << soak.secondAds << " second ads\n";
}

// Configuration

constexpr const char* regions = R"({
    "default": {"step_show_gift": "cir:0", "cf_open_newlogicn": 2, "Sdk_version_show_banner": 21, "ad_va_divide": 0,
                "is_log_admob_va2af_me": 1},
    "us,gb": {"step_show_gift": "cir:3"},
    "fb_any_x1": {"step_show_gift": "cir:9", "fullDeltatime": 7},
    "cany_any_x9": {"step_show_gift": "cir:6"}})";

TEST_F(AdsHelperTest, CountryAndCampaignChooseTheNetworkWhicheverArrivesFirst) {
    // A campaign that fits goes before the country: FB_abc_x1 fits fb_any_x1 in spite of its
    // capitals and beats gb, while fb_abc_x2 fits nothing and leaves gb its 3. The prefix has to
    // match as a whole, so fbx_abc_x1 falls to the default, as does a country with no entry.
    const struct {
        const char *country, *campaign, *served;
    } cases[] = {
        {"vn", "organic", "0 Gift"},   {"gb", "organic", "3 Gift"},   {"", "organic", "0 Gift"},
        {"gb", "FB_abc_x1", "9 Gift"}, {"gb", "fb_abc_x2", "3 Gift"}, {"vn", "fbx_abc_x1", "0 Gift"},
        {"ca", "organic", "0 Gift"},   {"ca", "a_b_x9", "6 Gift"},
    };
    for (auto& [country, campaign, served] : cases) {
        for (bool isAttributionFirst : {true, false}) {
            SCOPED_TRACE(Format("{0} {1} {2}", country, campaign, int(isAttributionFirst)));
            settings.DeleteAll();
            Start();
            GameHelper::Instance->countryCode = country;
            const std::string conversion =
                std::string(R"({"media_source": "some_int", "campaign": ")") + campaign + "\"}";
            if (isAttributionFirst) AppsFlyerHelperScript::Instance->onConversionDataSuccess(conversion);
            Fetch({{"ads_region_android", regions},
                   {"ads_region2_android",
                    R"({"default": {"full2Numover": 4, "cf_nt_dayclick": "3,5"}, "jp": {"full2Numover": 5}})"},
                   {"cf_ids_placement", R"({"cf_gift": {"gift_a": {"list": "id1;id2", "idx_high_priority": 0}},
                                            "cf_full_img": {"full_a": {"list": "id3"}, "full_b": {"list": "id4"}},
                                            "cf_immersive": {"a": {"list": "id5"}, "b": {"list": "id6"}}})"}});
            if (!isAttributionFirst) AppsFlyerHelperScript::Instance->onConversionDataSuccess(conversion);
            EXPECT_EQ(Gift(), served);

            Start();
            EXPECT_EQ(Gift(), served) << "after a restart, before any fetch";
            // JSON placements are kept in the text form the tables read: name, priority index,
            // ids. Without an idx_high_priority the index becomes -1, and several placements are
            // joined with #.
            EXPECT_EQ(ads->currConfig.adCfPlacementGift, "gift_a,0,id1;id2");
            EXPECT_EQ(ads->currConfig.full2Numover, 4);
            EXPECT_EQ(ads->currConfig.verShowBanner, 21);
            EXPECT_EQ(ads->loads.isNewlogFirtOpen, 2);
            EXPECT_GT(AdRevenue::AdmobRevenewDivide, 0);
            EXPECT_EQ(AdRevenue::isLogAdmobRevenueAppsFlyerinMe, 1);
            EXPECT_EQ(settings.GetText("mem_cf_nt_dayflic"), "3,5");
            EXPECT_EQ(settings.GetText("mem_ad_placement_low"), "full_a,-1,id3#full_b,-1,id4");
            EXPECT_EQ(settings.GetText("mem_list_ids_low"), "id6");
        }
    }
}

TEST_F(AdsHelperTest, ABadValueOrAMissingAdapterLeavesAllOthersInForce) {
    Start();
    const std::vector<int> circle = ads->currConfig.fullSteps.circle;
    Fetch({{"ads_region_android", R"({"us": 7, "default": {"bnReload": "soon", "fullDeltatime": 1e12, "bnChangeCl": 9,
                                      "step_show_full": "6;9", "interval_showfull": "1;2", "cf_day_active": []}})"},
           {"ads_region2_android", "soon"},
           {"cf_show_ads_end_game", "1"}});
    const ObjectAdsCf& config = ads->currConfig;
    // The word soon leaves the reload time at 36000. The huge gap is cut to a day, 86400 s kept as
    // 86400000 ms, and bnChangeCl, standing between bad values, is taken over as 9.
    EXPECT_EQ(std::tuple(config.timeReloadBanner, config.fullDeltatime, config.timeChangeCl2Banner),
              std::tuple(36000, 86400000, 9));
    EXPECT_EQ(config.fullSteps.circle, circle);
    EXPECT_EQ(settings.GetInt("cf_show_ads_end_game"), 1);

    // The ids for iron now have no adapter to go to. Those for the network after it, and the other
    // keys of the same fetch, have to be read all the same.
    script.adapters[AdCode::Iron]->object->Remove(*script.adapters[AdCode::Iron]);
    Wait(0.1);
    Fetch({{"admob_defaultid_android", R"({"iron": {"cf_gift": "abcd"}, "applovin": {"cf_gift_2": "efgh"}})"},
           {"yandex_ad_placement", R"({"default": {"cf_full": null, "cf_gift": "a;b"}})"},
           {"cf_show_ads_end_game", "2"}});
    EXPECT_EQ(script.adapters[AdCode::Max]->giftId, "efgh");
    EXPECT_EQ(settings.GetText("yandex_full_floor_ecpm", "unset"), "");
    EXPECT_EQ(settings.GetText("yandex_gift_floor_ecpm"), "a;b");
    EXPECT_EQ(settings.GetInt("cf_show_ads_end_game"), 2);
}

TEST_F(AdsHelperTest, OnlyWhatSomebodyHasChangedIsStored) {
    const auto stored = [] {
        std::string keys;
        for (auto key : {"cf_fullDeltatime", "cf_giftDeltatime", "cf_step_full", "cf_placement_gift"})
            if (settings.Has(key)) keys += std::string(key) + " ";
        return keys;
    };
    Start();
    EXPECT_EQ(stored(), "");
    Fetch({{"ads_region_android", R"({"default": {"fullDeltatime": 60, "step_show_full": "cir:9"}})"}});
    EXPECT_EQ(stored(), "cf_fullDeltatime cf_step_full ");
    // 30 is the built-in gap, so the stored value goes instead of being kept as a copy of the
    // default. The steps are still a changed value and stay.
    Fetch({{"ads_region_android", R"({"default": {"fullDeltatime": 30, "step_show_full": "cir:9"}})"}});
    EXPECT_EQ(stored(), "cf_step_full ") << "taken back";
}

/// The table in docs/ads.md.
TEST_F(AdsHelperTest, TheShippedRulesAreMildAndRemoteOnesBringEachAdBack) {
    const auto full = [&](int level, const char* placement = "win_next") {
        ads->showFull({.placement = placement, .level = level});
        return Served();
    };
    const auto fullAfter = [&](const std::function<void()>& earlier) {
        earlier();
        Skip(40);
        return full(6);
    };
    const auto secondAds = [&] {
        ads->showFull({.placement = "win_next", .level = 6});
        return script.Take("show");
    };
    const auto banner = [&] {
        ads->onAdsInitSuc();
        ads->showBanner({.placement = "main_menu"});
        return script.Take("show");
    };
    using Values = std::map<std::string, std::string>;
    const auto rules = [](std::string text) {
        return Values{{"ads_region_android", R"({"default": {)" + text + "}}"}};
    };
    Values twoAds = rules(R"("fullFlagFor2vscl": 7)");
    twoAds["ads_region2_android"] = R"({"default": {"full2SessionTime": 0}})";
    const struct {
        Values remote;
        std::function<std::string()> ask;
        const char *mild, *back;
    } cases[] = {
        {rules(R"("fullLevelStart": 1)"), [&] { return full(5); }, "-", "6 Full"},
        {rules(R"("defaultFullNumover": 1, "fullDeltatime": 30)"), [&] { return fullAfter([&] { full(6); }); }, "-",
         "6 Full"},
        {rules(R"("fullAfterGift": 0)"), [&] { return fullAfter([&] { Gift(); }); }, "-", "6 Full"},
        {rules(R"("fullKeepPace": 0)"),
         [&] {
             return fullAfter([&] {
                 full(6);
                 Start();
             });
         },
         "-", "6 Full"},
        {twoAds, secondAds, "6 Full", "6 Full, 0 NativeIcFull"},
        {rules(R"("cf_open_ad_showat": 1)"), [&] { return std::to_string(ads->isShowOpenAds(false)); }, "0", "1"},
        {{{"cf_ads_placement", "{}"}}, [&] { return full(6, "lose_retry"); }, "-", "6 Full"},
        {{{"cf_ads_placement", "{}"}}, banner, "", "6 Banner"},
    };
    const Data& shipped = Data::Load("settings.yaml");
    for (auto& [remoteValues, ask, mild, back] : cases)
        for (bool isBack : {false, true}) {
            // Each question is put twice from empty settings: under the shipped numbers alone,
            // then with the remote rules fetched on top and the SDK started again.
            settings.DeleteAll();
            for (auto& key : shipped.names)
                if (const auto number = shipped[key].Int()) settings.SetInt(key, *number);
            Start();
            if (isBack) {
                Fetch(remoteValues);
                Start();
            }
            script.Take("");
            EXPECT_EQ(ask(), isBack ? back : mild) << remoteValues.begin()->second;
        }
}

TEST_F(AdsHelperTest, TheLogSaysWhichRulesAreNotAsTheMakerSetThem) {
    Start();
    std::string log;
    ListenToLog([&](LogLevel level, std::string_view text) {
        if (level == LogLevel::Warning) log.append(text).append("\n");
    });
    // The documents mix good and bad entries. giftDeltatime 3600 is fine and must stay silent;
    // fullDeltaTime differs from the rule by one capital; the day ranges 4 to 6 and 6 to 9 share
    // day 6.
    Fetch({{"ads_region_android",
            R"({"default": {"giftDeltatime": 3600, "fullDeltatime": 90000, "fullDeltaTime": 9, "ad_va_divide": 0,
                                      "fullLevelStart": 1.5, "cf_day_active": {"1,3": {}, "4,6;6,9": {}},
                                      "special_con": {"data": [{"start": 0, "end": 3, "delta": "5 s"}, 5]},
                                      "step_show_full": "cir:6,x,12", "interval_showfull": "1,9,3;9,1,3"}})"},
           {"admob_defaultid_android", R"({"other": {}, "iron": {"cf_gift": "abc", "cf_star": "abcd"}})"},
           {"cf_ads_placement", R"({"full_win": {"flags": 0}, "full_lose": 0})"}});
    ListenToLog({});
    EXPECT_EQ(ads->currConfig.giftDeltatime, 3600000);
    EXPECT_EQ(ads->currConfig.fullSteps.circle, std::vector{6});
    // The whole text is compared, so the number and the order of the warnings are fixed too; a new
    // warning for the same input belongs in this list at its place.
    EXPECT_EQ(log,
              "mysdk: ads there is no rule fullDeltaTime\n"
              "mysdk: fir ex=\"fullLevelStart\" is not an integer\n"
              "mysdk: ads fullDeltatime cannot be 90000, so it is 86400\n"
              "mysdk: fromStringData ex=this cannot be read: \"9,1,3\"\n"
              "mysdk: fromStringData ex=this cannot be read: \"x\"\n"
              "mysdk: ads cf_day_active: the days 4 to 6 and 6 to 9 overlap\n"
              "mysdk: fir ex=\"delta\" is not an integer\n"
              "mysdk: fir ex=\"special_con\" is not a JSON object\n"
              "mysdk: fir ex=ad_va_divide is below 1\n"
              "mysdk: ads no network here takes the ids of other\n"
              "mysdk: ads scripted's gift id is too short to be one\n"
              "mysdk: fir ex=there is no ad kind cf_star\n"
              "mysdk: ads no network here serves the code 12\n"
              "mysdk: ads there is no rule flags\n"
              "mysdk: ads helper parserConfigAdsPlacement ex=this is no rule: \"full_lose\"\n");
}

TEST_F(AdsHelperTest, ASpecialConditionIsStoredAndEndsWithItsRange) {
    StartWith(R"("special_con": {"type": 0, "data": [{"start": 0, "end": 3, "delta": 0, "gift": "cir:9"}]})");
    EXPECT_EQ(settings.GetText("cf_special_data"), R"([{"start":0,"end":3,"delta":0,"gift":"cir:9"}])");
    Start();
    ads->checkChangeSpecialCon();
    EXPECT_EQ(Gift(), "9 Gift");
    // The end is exclusive: counts of 0, 1 and 2 lie in the range 0 to 3, and with 3 the usual
    // rotation is back.
    sdk->counSessionGame = 3;
    ads->checkChangeSpecialCon();
    EXPECT_EQ(Gift(), "6 Gift");
}

TEST_F(AdsHelperTest, InRussiaIronSourceTakesMyTargetsTurn) {
    Start();
    for (auto [source, expected] : {std::pair{"other_int", 0}, {"ironsource_int", 1}}) {
        AppsFlyerHelperScript::Instance->onConversionDataSuccess(Format(R"({"media_source": "{0}"})", source));
        Fetch({{"ads_region_android", R"({"default": {"cf_logic_iron": 1}})"}});
        EXPECT_EQ(ads->statusLogicIron, expected);
    }
    ads->currConfig.countrycode = "ru";
    StepLists steps;
    // In the circle 8 gives its place to 3 and moves to the end of the repeat list. The same
    // object is then parsed into again: text without a cir: part leaves the circle alone, and the
    // unreadable x is dropped while 1 is kept.
    ads->currConfig.parseSteps("cir:8#re:0", steps);
    EXPECT_EQ(steps, (StepLists{{3}, {0, 8}}));
    ads->currConfig.parseSteps("re:x,1", steps);
    EXPECT_EQ(steps, (StepLists{{3}, {1}}));

    ads->currConfig.readRemote(ObjectAdsCf::Remote::Region2, JsonDecoder::DecodeText(R"({"full2Step": "cir:8"})"));
    EXPECT_EQ(ads->currConfig.full2Steps.circle, std::vector{8}) << "but not for a second interstitial";
}

// Banners

TEST_F(AdsHelperTest, ABannerWaitsForTheNetworksThenWalksThemAndIsRepaired) {
    Http::SimulateReachability(Reachability::LocalNetwork);
    StartWith(R"("step_show_banner": "cir:20,6#re:9")");
    ads->showBanner({.placement = "game"});
    EXPECT_EQ(script.Take("show"), "");
    Wait(7);
    EXPECT_EQ(script.Take("show"), "0 BnNt");
    EXPECT_EQ(ads->bnCurrShow, 20);
    ads->showBanner({.placement = "game"});
    // A failure is reported twice to the newest banner. Three rounds start three networks, so a
    // doubled report moves on by one, not two.
    for (int i = 0; i < 3; ++i) Report(script.banners.back(), {AD_LOAD_FAIL, AD_LOAD_FAIL});
    EXPECT_EQ(script.Take("show"), "6 Banner, 0 BnNt, 9 Banner");
    EXPECT_EQ(events.Count("ErrShowBanner"), 1);

    Wait(1);
    ads->onBannerLoadFail(9);
    // Passes come 20 s apart: the failure is too fresh at the first, and at the second, about 39 s
    // old, a banner is tried again.
    Wait(21);
    EXPECT_EQ(script.Take("show"), "") << "the failure was 19 s old at the first pass";
    Wait(20);
    EXPECT_EQ(script.Take("show"), "6 Banner");
    Http::SimulateReachability({});
}

TEST_F(AdsHelperTest, AHiddenBannerDoesNotComeBackByItself) {
    for (bool isHidden : {false, true}) {
        // The banner is asked for before its start time of 12 s. Hiding it has to cancel the
        // pending request as well, or it would appear during the 20 s of waiting.
        StartWith(R"("bn_time_start": 12)");
        ads->showBanner({.placement = "game"});
        if (isHidden) ads->hideBanner();
        Wait(20);
        EXPECT_EQ(script.Take("show"), isHidden ? "" : "6 Banner");
    }
}

TEST_F(AdsHelperTest, ACollapsibleBannerReplacesThePlainOneOnlyOnceItHasLoaded) {
    Start();
    ads->onAdsInitSuc();
    script.adapters[AdCode::Admob]->hasNativeCollapse = true;
    ads->showBanner({.placement = "win", .flagCollapse = 1});
    EXPECT_EQ(script.calls, (std::vector<std::string>{"show 0 NtCl", "load 6 Banner"}));

    AdBanners::useNativeCollapse = 0;
    for (AD_State outcome : {AD_LOAD_OK, AD_LOAD_FAIL}) {
        Skip(5);
        script.Take("");
        ads->showBanner({.placement = "win", .flagCollapse = 1});
        ASSERT_EQ(script.Take("show"), "0 CollapseBanner, 6 Banner");
        Report(script.banners.back(), {AD_LOAD_OK});
        EXPECT_TRUE(ads->isShowBanner);
        // The callback before the last belongs to the collapsible banner. If it loads, the plain
        // one gives way and its own later report must not bring it back; if it fails, the plain
        // one stays.
        Report(script.banners.end()[-2], {outcome});
        Report(script.banners.back(), {AD_LOAD_OK});
        EXPECT_EQ(ads->isShowBanner, outcome == AD_LOAD_FAIL);
    }
}

TEST_F(AdsHelperTest, CollapsibleBannersKeepToTheirPlacementRule) {
    // Calls come 10 s apart at level 5. The interval 1,10,3 lets one call in three through where
    // the rule sets apply_interval. A del_time of 15 refuses at 10 s and accepts at 20, and
    // neither the unreadable num beside it nor the bad cl_lose takes it out of force. With lv 6
    // nothing shows at level 5.
    const struct {
        const char *rule, *shown;
    } cases[] = {{R"({"cl_win": {"num": 2}})", "yyynnn"},
                 {R"({"cl_win": {"apply_interval": 1}})", "ynnynn"},
                 {R"({"cl_lose": 1, "cl_win": {"num": "two", "del_time": 15}})", "ynynyn"},
                 {R"({"cl_win": {"lv": 6}})", "nnnnnn"}};
    for (auto [rule, expected] : cases) {
        StartWith(R"("interval_showcl": "1,10,3")");
        ads->rules.parserConfigAdsPlacement(rule);
        ads->onAdsInitSuc();
        std::string shown;
        for (int call = 0; call < 6; ++call) {
            shown += ads->showBannerCollapse({.placement = "win", .lvShow = 5}) ? 'y' : 'n';
            Skip(10);
        }
        EXPECT_EQ(shown, expected) << rule;
    }
}

// The device plugin's messages

TEST_F(AdsHelperTest, AReturnToTheAppShowsAnAdAndTheGameResumesAfterIt) {
    StartWith(R"("cf_open_ad_typen": 2)");
    bool hasAppOpenAd = true;
    Java::Class(GameHelperAndroid::gameUtil).DefineUntyped("showAppOpenAd", [&](auto&) { return hasAppOpenAd; });
    std::vector<bool> pauses;
    sdk->CBPauseGame = [&](bool isPaused) { pauses.push_back(isPaused); };

    // The veto holds for one return and then lifts by itself: the same message right after it
    // shows an ad.
    GameHelper::Instance->isAlowShowAppOpenAd = false;
    Send("showOpenAd");
    EXPECT_FALSE(gameTime.IsStill()) << "vetoed, once";
    Send("showOpenAd");
    EXPECT_TRUE(gameTime.IsStill());
    Send("onAppOpenAdDismiss", "unit;source");
    EXPECT_EQ(pauses, (std::vector{true, false}));

    hasAppOpenAd = false;
    // With 0.1 s from each message the first try comes 29.1 s after the dismissal and the second a
    // little over 30, so the gap runs from the end of the ad. As the app-open ad is no longer on
    // offer, an interstitial takes its place.
    Skip(29);
    Send("showOpenAd");
    EXPECT_EQ(Served(), "-") << "within the gap";
    Skip(1);
    Send("showOpenAd");
    EXPECT_TRUE(gameTime.IsStill());
    EXPECT_EQ(Served(), "6 Full");
    EXPECT_FALSE(gameTime.IsStill());
}

TEST_F(AdsHelperTest, ThePluginsMessagesBecomeReports) {
    Start();
    sdk->currPlacement = "full_splash";
    std::vector<AdReport> reports;
    AdReports::OnReport.Add(this, [&](const AdReport& report) { reports.push_back(report); });
    Send("onAppOpenAdLoad", "unit");
    Wait(1.4);
    Send("onAppOpenAdLoadResult", "1;unit;source");
    // Without the fifth field this message makes no report, so five messages give four and the
    // click lands at index 3.
    Send("onAppOpenAdPaidEvent", "unit;source;1;USD");
    Send("onAppOpenAdPaidEvent", "unit;source;1;USD;2000000");
    Send("onAppOpenAdClicked", "unit;source");
    ASSERT_EQ(reports.size(), 4u);
    EXPECT_EQ(std::pair(reports[3].step, reports[3].ad.adUnitId), std::pair(AdReport::Click, std::string("unit")));
    EXPECT_TRUE(reports[1].isSuccess);
    EXPECT_NEAR(reports[1].seconds, 1.5, 0.02);
    EXPECT_FLOAT_EQ(reports[2].revenue, 0.002f);
    EXPECT_EQ(events.Count("splash_imp_openad_0"), 1);

    std::string consent;
    GameAdsHelperBridge::CBRequestGDPR.Add(
        this, [&](int state, const std::string& text) { consent += Format("{0}:{1} ", state, text); });
    Send("AndroidCBOnShowCMP");
    Send("AndroidCBCMP", "abc");
    // Answered through the settings: the consent text below stays at two entries, and the two
    // stored flags add up to 2.
    Send("requestIDFACallBack", "13");
    EXPECT_EQ(consent, "0: 1:abc ");
    EXPECT_EQ(settings.GetInt("mem_show_CMP") + settings.GetInt("user_allow_track_ads"), 2);

    Send("sendFlagCheckMaxAdsErr");
    EXPECT_EQ(Called("cbCheckAdErr"), 1);
    std::string log;
    ListenToLog([&](LogLevel, std::string_view text) { log += text; });
    Send("gameIsResignActive");
    ListenToLog({});
    EXPECT_NE(log.find("GameAdsHelperBridge gameIsResignActive"), log.npos);
}

}  // namespace
