// The shipped adapters over the simulated plugin.
#include <set>

#include "engine/base/format.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/ads/networks/ad_bridges.h"
#include "sdk/ads/networks/ad_walks.h"
#include "sdk/ads/networks/ads_fb_ecpm_df.h"
#include "sdk/ads/networks/max_plugin.h"
#include "sdk/ads/rules/ad_units.h"
#include "sdk/analytics/ads_link.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/main_thread_dispatcher.h"
#include "sdk/stand_ins/ad_plugin.h"
#include "tests/support/sdk_root_test.h"

namespace {

using States = std::vector<AD_State>;
using Texts = std::vector<std::string>;
using Plugin = AdPluginControls;
using StandIns::AdPlugin;
using enum AdKind;

// All three have the prefix of AdMob unit ids, because the AdMob adapter passes over ids of
// another form. A waterfall tries them in the order A, B, C, so a test that puts A alone into
// failing expects the ad to come from B.
const std::string unitA = "ca-app-pub-a", unitB = "ca-app-pub-b", unitC = "ca-app-pub-c";

// Takes the place of the screen. It draws nothing but keeps the callbacks of the latest
// full-screen ad and the latest banner, so that a test can click, reward or close them when it
// likes, and it records which banners are up.
struct Views : SimulatedAdViews {
    SimulatedAdInput fullScreen, banner;
    // One entry for each network and kind on screen. Showing the same banner again changes nothing
    // here, while hiding one that is not up fails the test in HideBanner, where the erase must
    // remove exactly one entry.
    std::set<std::pair<int, AdKind>> shown;

    void ShowFullScreen(const SimulatedAd&, SimulatedAdInput input) override { fullScreen = input; }
    void ShowBanner(const SimulatedAd& ad, const SimulatedAdPlace&, SimulatedAdInput input) override {
        shown.insert({ad.network, ad.kind});
        // The input stays after the banner is hidden, so a test can still close a banner that has
        // just left the screen.
        banner = input;
    }
    void HideBanner(const SimulatedAd& ad) override { EXPECT_EQ(shown.erase({ad.network, ad.kind}), 1u); }
    // Compares the whole set, so a second banner left on screen fails the check just as a missing
    // one does.
    bool ShowsOnly(int network, AdKind kind) const { return shown == decltype(shown){{network, kind}}; }
};

// Common ground for the tests below. A test calls Start, possibly several times, scripts the
// plugin through failing, onLoad or onShow, lets time pass with Wait, and then compares
// pluginCalls, heard, reports and the analytics events.
class AdNetworksTest : public SdkRootTest {
  protected:
    void SetUp() override {
        SdkRootTest::SetUp();
        // Subscribed here and not in Start, which a test may call many times: there the handler
        // would be added again with each call.
        AdReports::OnReport.Add(this, [this](const AdReport& report) { reports.push_back(report); });
    }
    void TearDown() override {
        SdkRootTest::TearDown();
        // A test may have ended with the Java classes forgotten, as Start(false) leaves them, so
        // the plugins are installed again for the next one.
        StandIns::Install();
    }

    /// A fresh install in which nothing loads unless the test asks for it.
    void Start(bool hasPlugins = true, double seconds = 0.5) {
        scene.Clear();
        settings.DeleteAll();
        StandIns::Install();
        if (!hasPlugins) {  // all but the device's own
            // The handle has to be taken before ForgetClasses, after which the name leads nowhere.
            // The class defined below under the same name passes each call on to this old one, so
            // the device's own utilities go on working while the ad plugins are gone.
            const JavaObject gameUtil = Java::Class("voruri.plugin.util.GameUtil");
            Java::ForgetClasses();
            Java::DefineClass(gameUtil.ClassName()).DefineOthers([gameUtil](auto& method, auto& arguments) {
                return gameUtil.Invoke(method, arguments);
            });
            // MAX is reached through this pointer and not through a Java class, so forgetting the
            // classes does not take it away.
            MaxPlugin::current = nullptr;
        }
        // The script looks into failing at the moment of each load, so a test can change the set
        // between two loads without a new script. A unit in it fails after 0.05 s, which makes a
        // walk over three failing units last about 0.15 s. A test that sets its own onLoad loses
        // this rule.
        AdPlugin().onLoad = [this](const SimulatedAd& ad, Plugin::Answer& answer) {
            if (failing.contains(ad.unit)) answer.steps = {{Plugin::LoadFailed, 0.05}};
        };
        failing.clear();
        views.shown.clear();
        // Cleared before the helper is created, so that startCalls, taken further down, holds what
        // this start called and nothing older.
        pluginCalls.clear();
        Instantiate("ads.yaml", scene.Root());
        ads = AdsHelper::Instance;
        // These settings must be in place before the first Wait, since the helper would begin to
        // load and show by itself as soon as time passes.
        ads->isFullLoadStart = ads->isGiftLoadStart = ads->isGiftLoadWhenClose = false;
        ads->currConfig.OpenAdShowat = 0;
        ads->currConfig.fullLevelStart = 1000;
        Wait(seconds);
        // Saved before Forget empties pluginCalls. With seconds = 0 a test gets in before the
        // start-up has run, and then the start-up calls land in pluginCalls instead.
        startCalls = pluginCalls;
        Forget();
    }
    // Empties all four records together, so that the next checks can compare whole lists instead
    // of searching in them.
    void Forget() {
        pluginCalls.clear();
        reports.clear();
        events.TakeNames();
        heard.clear();
    }
    // The code must belong to a registered network, because the result is dereferenced at once.
    AdsBase& Adapter(int code) { return *ads->networks.Registered(code); }
    // All listeners write into the same list. When two loads or shows overlap, their states appear
    // there in the order in which they were told.
    AdCallBack Listener() {
        return [this](AD_State state) { heard.push_back(state); };
    }
    // Takes the states out, so a second call returns just what was heard since the first.
    // Comparing with an empty list therefore proves that nothing more was said.
    States Heard() { return std::exchange(heard, {}); }
    /// The plugin calls since the last Forget that begin like this.
    Texts Calls(const std::string& start) const {
        Texts calls = pluginCalls;
        std::erase_if(calls, [&](auto& call) { return !call.starts_with(start); });
        return calls;
    }
    /// The analytics events about shown ads since the last call, without "show_ads_".
    std::string ShowEvents() {
        // The prefix has nine characters, hence substr(9): "show_ads_total_imp" followed by
        // "show_ads_full_imp" becomes "total_imp full_imp". TakeNames removes the names it
        // returns, so counts of other events have to be checked before this call.
        std::string text;
        for (auto& name : events.TakeNames())
            if (name.starts_with("show_ads_")) text += (text.empty() ? "" : " ") + name.substr(9);
        return text;
    }
    std::vector<AdReport> Reports(AdReport::Step step) const {
        auto found = reports;
        std::erase_if(found, [&](auto& report) { return report.step != step; });
        return found;
    }

    /// Gives the kind's default placement the units A, B and C.
    AdPlacementBase& GiveUnits(int code, AdKind kind, const std::string& name) {
        AdsBase& adapter = Adapter(code);
        AdPlacementBase* record = nullptr;
        // The record lives in one of three families of tables, chosen by the kind. Start builds
        // the helper anew, so the returned reference belongs to the current start and must be
        // asked for again after the next one.
        if (IsFullScreen(kind))
            record = &adapter.fullTable(kind).findOrAdd(name);
        else if (IsSmallNative(kind))
            record = &adapter.nativeTable(kind).findOrAdd(name);
        else
            record = &adapter.bannerTable(kind).findOrAdd(name);
        // The record may already carry a built-in unit from the start. Without the reset the
        // expected calls for A, B and C could be mixed with one for that unit.
        record->adECPM = {};
        record->adECPM.listFromDstring(unitA + ";" + unitB + ";" + unitC);
        return *record;
    }
    // Loads without a listener and ends with Forget, so what a test finds afterwards comes from
    // the show alone. The 0.2 s suffice for a first unit that answers normally.
    void LoadNow(int code, AdKind kind, const std::string& placement) {
        Adapter(code).loadFullScreen(kind, placement, {});
        Wait(0.2);
        Forget();
    }
    // The script is copied and answers each later show alike until it is replaced.
    void AnswerShows(Plugin::Answer scripted) {
        AdPlugin().onShow = [scripted](auto&, Plugin::Answer& answer) { answer = scripted; };
    }

    Ref<AdsHelper> ads;
    Views views;
    std::set<std::string> failing;
    std::vector<AdReport> reports;
    Texts startCalls;
    States heard;
};

// Full-screen kinds

struct FullCase {
    // A row is one kind of ad on one network, with the exact plugin calls, report fields and
    // analytics events expected of it. The same tests run over all rows, so differences between
    // networks are told by these fields and by the questions below.
    int code;
    AdKind kind;
    const char *load, *show;  // {0} is the unit
    const char *format, *mediation, *events;
    // Zero marks a network that reports no impression. ShowsAndReports then expects three reports
    // instead of four, and no ad_impression event.
    float revenue = 0.002f;

    std::string Default() const {
        return kind == Gift ? "gift_default" : kind == OpenAd ? "openad_default" : "full_default";
    }
    // Differs from Default on purpose. The asked name has no record of its own, so the adapter
    // must fall back to the default one: a load for "gift_hint" reaches the plugin as
    // "gift_default", while the reports still carry "gift_hint".
    std::string Asked() const { return kind == Gift ? "gift_hint" : "full_win"; }
    // Two of the full kinds count as rewarded too. They are loaded under "full_default" like an
    // interstitial but tell their listener about a reward.
    bool IsRewarded() const { return kind == Gift || kind == FullRwInter || kind == FullRwRw; }
    bool IsMax() const { return code == AdCode::Max || code == AdCode::MaxLow; }
    /// Its plugin refuses a show through a callback.
    bool AlwaysStarts() const { return IsMax() || code == AdCode::MyTarget || code == AdCode::Yandex; }
    Texts Loads(const Texts& units) const {
        Texts calls;
        for (auto& unit : units) calls.push_back(Format(load, unit));
        return calls;
    }
    // The outcome is told between the show and the close, and is left out for a kind without
    // rewards. A rewarded ad closed early is Shown(AD_REWARD_FAIL), which gives AD_SHOW,
    // AD_REWARD_FAIL, AD_CLOSE.
    States Shown(AD_State outcome = AD_REWARD_OK) const {
        return IsRewarded() ? States{AD_SHOW, outcome, AD_CLOSE} : States{AD_SHOW, AD_CLOSE};
    }
    // A rewarded kind hears of the lost reward first and of the failed show after it.
    States Failed() const { return IsRewarded() ? States{AD_REWARD_FAIL, AD_SHOW_FAIL} : States{AD_SHOW_FAIL}; }
};

// clang-format off
const FullCase fullCases[] = {
    {0, Full, R"(loadFull("full_default", "{0}"))", R"(showFull("full_default", 0))", "interstitial", "admob", "total_imp full_imp full_imp_0"},
    {0, Gift, R"(loadGift("gift_default", "{0}"))", R"(showGift("gift_default"))", "rewarded", "admob", "total_imp reward_imp reward_imp_0"},
    {0, FullRwInter, R"(loadFullRwInter("full_default", "{0}"))", R"(showFullRwInter("full_default", 0))", "rewarded_interstitial", "admob", "total_imp full_rwin_imp_0"},
    {0, FullRwRw, R"(loadFullRwRw("full_default", "{0}"))", R"(showFullRwRw("full_default", 0))", "rewarded", "admob", "total_imp full_rwrw_imp_0"},
    {0, OpenAd, R"(loadOpenAd("openad_default", "{0}"))", R"(showOpenAd("openad_default"))", "openad", "admob", "total_imp full_imp full_imp_0_oad"},
    {0, NativeFull, R"(loadNativeFull("full_default", "{0}"))", R"(showNativeFull("full_default", true, 3, 70))", "native_full", "admob", "total_imp full_imp full_imp_0_nt"},
    {0, NativeIcFull, R"(loadNativeIcFull("full_default", "{0}"))", R"(showNativeIcFull("full_default", true, 3, 70))", "native_full", "admob", "total_imp full_imp full_imp_0_nt"},
    {10, Full, R"(loadFull("full_default", "{0}"))", R"(showFull("full_default", 0))", "interstitial", "admob", "total_imp full_imp full_imp_10"},
    {1, NativeFull, R"(loadNativeFull("full_default", "{0}"))", R"(showNativeFull("full_default", true, 3, 70))", "native_full", "facebook", "total_imp full_imp full_imp_1_nt", 0.00004f},
    {1, NativeIcFull, R"(loadNativeIcFull("full_default", "{0}"))", R"(showNativeIcFull("full_default", true, 3, 70))", "native_full", "facebook", "total_imp full_imp full_imp_1_nt", 0.00004f},
    {60, OpenAd, R"(loadOpenAd("openad_default", "{0}"))", R"(showOpenAd("openad_default"))", "openad", "applovin", "total_imp full_imp full_imp_6_oad"},
    {60, NativeFull, R"(loadNativeFull("full_default", "{0}"))", R"(showNativeFull("full_default", 3, 70))", "native_full", "applovin", "total_imp full_imp full_imp_6_nt"},
    {6, Full, R"(LoadInterstitial("{0}"))", R"(ShowInterstitial("{0}"))", "interstitial", "applovin", "total_imp full_imp full_imp_6"},
    {6, Gift, R"(LoadRewarded("{0}"))", R"(ShowRewarded("{0}"))", "rewarded", "applovin", "total_imp reward_imp reward_imp_6"},
    {11, Full, R"(LoadInterstitial("{0}"))", R"(ShowInterstitial("{0}"))", "interstitial", "applovin", "total_imp full_imp full_imp_6"},
    {11, Gift, R"(LoadRewarded("{0}"))", R"(ShowRewarded("{0}"))", "rewarded", "applovin", "total_imp reward_imp reward_imp_6"},
    {8, Full, R"(loadFull("{0}"))", "showFull()", "interstitial", "mytarget", "", 0},
    {8, Gift, R"(loadGift("{0}"))", "showGift()", "rewarded", "mytarget", "", 0},
    {9, Full, R"(loadFull("{0}"))", "showFull()", "interstitial", "yandex", "", 0},
    {9, Gift, R"(loadGift("{0}"))", "showGift()", "rewarded", "yandex", "", 0},
};
// clang-format on

class FullScreenKindTest : public AdNetworksTest, public testing::WithParamInterface<FullCase> {
  protected:
    void SetUp() override {
        AdNetworksTest::SetUp();
        Start();
        // Must follow Start, which replaces the helper and with it the records that this pointer
        // refers to.
        record = &GiveUnits(row.code, row.kind, row.Default());
    }
    void Load() { Adapter(row.code).loadFullScreen(row.kind, row.Asked(), Listener()); }
    // The default numbers can be found again in the table: timeClose 3 and timeNtDl 70 are the "3,
    // 70" at the end of the native full-screen calls.
    bool Show(FullShowOptions how = {.timeNtDl = 70, .timeClose = 3}) {
        return Adapter(row.code).showFullScreen(row.kind, row.Asked(), how, Listener());
    }
    // Loads an ad, shows it by the given steps and returns what the listener heard in the first
    // half second. A step timed later than that stays pending, which the test of a late close
    // makes use of.
    States Play(std::vector<Plugin::Step> steps) {
        LoadNow(row.code, row.kind, row.Asked());
        AnswerShows({steps});
        EXPECT_TRUE(Show());
        Wait(0.5);
        return Heard();
    }

    const FullCase row = GetParam();
    AdPlacementBase* record = nullptr;
};

TEST_P(FullScreenKindTest, WalksItsWaterfall) {
    // No unit has an ad: the last one is tried again after a second, except by MAX.
    Adapter(row.code).toTryLoad = 2;
    failing = {unitA, unitB, unitC};
    Load();
    Wait(1);
    // The whole first pass over A, B and C fits into this second, as each failure takes 0.05 s.
    EXPECT_EQ(pluginCalls, row.Loads({unitA, unitB, unitC}));
    // MAX has told its failure by now. The other networks stay silent until the repeated attempt
    // has failed as well.
    EXPECT_EQ(heard.empty(), !row.IsMax());
    Wait(1.6);
    // With toTryLoad = 2, unit C is asked for twice in all, the first pass included. Either way
    // the listener hears of one failure and not of one for each unit or attempt.
    EXPECT_EQ(Called(Format(row.load, unitC)), row.IsMax() ? 1 : 2);
    EXPECT_EQ(Heard(), States{AD_LOAD_FAIL});
    EXPECT_FALSE(Show());

    // A later one has; a second load meanwhile is dropped.
    Forget();
    failing = {unitA};
    Load();
    // If this call were not dropped, A and B would be asked for twice and AD_LOAD_OK would be
    // heard twice.
    Load();
    Wait(1.5);
    EXPECT_EQ(pluginCalls, row.Loads({unitA, unitB}));
    EXPECT_EQ(Heard(), States{AD_LOAD_OK});
    EXPECT_EQ(Adapter(row.code).getLoaded(row.kind, row.Asked()), 1);
    // A load result is reported for each unit that answers and not for the walk as a whole: first
    // the failure of A, then the success of B.
    const auto results = Reports(AdReport::LoadResult);
    ASSERT_EQ(results.size(), 2u);
    EXPECT_FALSE(results[0].isSuccess);
    EXPECT_TRUE(results[1].isSuccess);
    EXPECT_EQ(results[1].ad.adUnitId, unitB);

    // An entry whose ids were all too short.
    record->Enter(AdPhase::Idle);
    record->adECPM = {};
    Load();
    EXPECT_EQ(Heard(), States{AD_LOAD_FAIL});
}

TEST_P(FullScreenKindTest, ShowsAndReports) {
    // With views set, the ad waits for the test to click, reward and close it instead of playing
    // through by itself.
    AdPlugin().views = &views;
    Load();
    Wait(0.2);
    EXPECT_EQ(pluginCalls, row.Loads({unitA}));
    EXPECT_EQ(Heard(), States{AD_LOAD_OK});

    Forget();
    ASSERT_TRUE(Show());
    EXPECT_EQ(pluginCalls, Texts{Format(row.show, unitA)});
    Wait(0.1);
    // Has to come before ShowEvents, which takes the recorded names away. The comparison with a
    // truth value means one event or none.
    EXPECT_EQ(events.Count("ad_impression"), row.revenue > 0);
    EXPECT_EQ(ShowEvents(), row.events);
    views.fullScreen.click();
    views.fullScreen.reward();
    views.fullScreen.close();
    Wait(0.1);
    EXPECT_EQ(Heard(), row.Shown());
    // A shown ad is used up, so the adapter has nothing left to show until the next load.
    EXPECT_EQ(Adapter(row.code).getLoaded(row.kind, row.Asked()), 0);

    ASSERT_EQ(reports.size(), row.revenue > 0 ? 4u : 3u);  // start, impression, click, end
    // The impression comes second, after the start, so its index is 1.
    if (row.revenue > 0) EXPECT_NEAR(reports[1].revenue, row.revenue, 1e-8);
    for (auto& report : reports) {
        EXPECT_EQ(report.ad.placement, row.Asked());
        EXPECT_EQ(report.ad.adFormat, row.format);
        EXPECT_EQ(report.ad.mediation, row.mediation);
        // The start is reported before a unit is known, and so without one. The later reports name
        // the unit that served.
        EXPECT_EQ(report.ad.adUnitId, report.step == AdReport::ShowStart ? "" : unitA);
    }
}

TEST_P(FullScreenKindTest, EndsEachShowOnceWhateverThePluginSays) {
    // A failed show must end with the failure alone: a close heard after it would tell the caller
    // twice that the show is over.
    EXPECT_EQ(Play({{Plugin::ShowFailed}}), row.Failed());
    EXPECT_EQ(Play({{Plugin::Shown}, {Plugin::Reward}, {Plugin::Closed}, {Plugin::Closed}}), row.Shown());
    // Play forgets everything before it shows, so this counts the ends of the last show alone. The
    // second Closed in its script must not add another.
    EXPECT_EQ(Reports(AdReport::ShowEnd).size(), 1u);
    // A reward after the close is this show's, and not the next one's.
    States late = row.Shown(AD_REWARD_FAIL);
    if (row.IsRewarded()) late.push_back(AD_REWARD_OK);
    // The listener has already heard AD_REWARD_FAIL with the close, and AD_REWARD_OK follows after
    // it for a rewarded kind. The next line plays a show without any reward, which would end with
    // AD_REWARD_OK if the late one were carried over.
    EXPECT_EQ(Play({{Plugin::Shown}, {Plugin::Closed}, {Plugin::Reward}}), late);
    EXPECT_EQ(Play({{Plugin::Shown}, {Plugin::Closed}}), row.Shown(AD_REWARD_FAIL));

    // After a lost close the network serves again, and a late one leaves its next ad alone.
    EXPECT_EQ(Play({{Plugin::Shown}, {Plugin::Closed, 12}}), States{AD_SHOW});
    // The close is scripted for 12 s after the show. Play has waited 0.5 s and this step adds 11,
    // so the next load begins at 11.5 s, before the close. The Wait(1) after it then carries the
    // clock past 12 s.
    device.Step(11);
    LoadNow(row.code, row.kind, row.Asked());
    Wait(1);
    // This close belongs to the old show. The following Play proves that the network still loads,
    // shows and rewards as usual.
    EXPECT_EQ(Heard().back(), AD_CLOSE);
    EXPECT_EQ(Play({{Plugin::Shown}, {Plugin::Reward}, {Plugin::Closed}}), row.Shown());
}

TEST_P(FullScreenKindTest, OutlivesALoadWithoutAnAnswerAndAnAdThatNobodyShows) {
    // Empty at first, so unit A never answers. The script below holds a reference to it, and
    // filling it later makes A load without a new script.
    std::vector<Plugin::Step> answer;
    AdPlugin().onLoad = [&](const SimulatedAd& ad, Plugin::Answer& scripted) {
        if (ad.unit == unitA) scripted.steps = answer;
    };
    Load();
    Wait(AdWalk::secondsToLoad - 0.1);
    EXPECT_EQ(Heard(), States{});
    Wait(0.3);
    EXPECT_EQ(Heard(), States{AD_LOAD_FAIL}) << "at once, for the network behind it";
    // The walk goes on to B after it has told its failure. B's success is not announced, but its
    // ad is kept and counts as loaded.
    EXPECT_EQ(pluginCalls, row.Loads({unitA, unitB}));
    EXPECT_EQ(Adapter(row.code).getLoaded(row.kind, row.Asked()), 1);

    Forget();
    answer = {{Plugin::Loaded}};
    // No load is asked for here. The ad of unit B has grown too old by now, so the adapter drops
    // it and starts a new walk by itself, beginning again with A, which now answers.
    device.Step(FullScreenWalk::secondsToKeep);
    Wait(0.2);
    EXPECT_EQ(pluginCalls, row.Loads({unitA}));
    EXPECT_EQ(Adapter(row.code).getLoaded(row.kind, row.Asked()), 1);
}

TEST_P(FullScreenKindTest, ReportsARefusedShow) {
    // The plugin's own show call answers no. Some adapters pass that on as the result of
    // showFullScreen; the others return true and tell the listener afterwards.
    AnswerShows({.isRefused = true});
    LoadNow(row.code, row.kind, row.Asked());
    EXPECT_EQ(Show(), row.AlwaysStarts());
    Wait(0.1);
    EXPECT_EQ(Heard(), row.AlwaysStarts() ? row.Failed() : States{});
    EXPECT_EQ(Adapter(row.code).getLoaded(row.kind, row.Asked()), 0) << "a refused ad is used up";

    // A delayed one, while the game is frozen.
    const bool ignoresDelay = row.code != AdCode::MaxMy && (row.kind == NativeFull || row.kind == NativeIcFull);
    LoadNow(row.code, row.kind, row.Asked());
    // The delay has to run on although the game's time stands still, or an ad asked for during a
    // pause would never come.
    TimeHold hold{"the test"};
    EXPECT_EQ(Show({.timeDelay = 0.5f, .isDelay = true}), !ignoresDelay);
    if (ignoresDelay) return;
    // Most kinds are tried between 0.45 and 0.6 s, around the asked 0.5. An open ad does not wait
    // that long: it is checked after 0.05 s and must have been tried by 0.2 s.
    Wait(row.kind == OpenAd ? 0.05 : 0.45);
    EXPECT_EQ(pluginCalls, Texts{});
    Wait(0.15);
    // The call has already returned true, so a refusal by the plugin can reach the caller through
    // the listener alone.
    EXPECT_EQ(Heard(), row.AlwaysStarts() ? row.Failed() : States{AD_SHOW_FAIL});
}

TEST_F(AdNetworksTest, APluginMayReportAWholeShowBeforeItsCallReturns) {
    Start();
    LoadNow(AdCode::Max, Gift, "gift_hint");
    // The events are raised inside the plugin's show call. An adapter that set up its listener or
    // its state only after that call would miss them. The scripted steps are cleared so that the
    // show is not played a second time.
    AdPlugin().onShow = [](const SimulatedAd& ad, Plugin::Answer& answer) {
        answer.steps.clear();
        for (auto type : {AdEvent::Showed, AdEvent::Reward, AdEvent::Dismissed})
            MaxPlugin::OnEvent({.kind = ad.kind, .type = type, .adsId = ad.unit});
    };
    EXPECT_TRUE(Adapter(AdCode::Max).showFullScreen(Gift, "gift_hint", {}, Listener()));
    Wait(0.1);
    EXPECT_EQ(Heard(), (States{AD_SHOW, AD_REWARD_OK, AD_CLOSE}));
}

TEST_F(AdNetworksTest, AShowThatThrowsIsRefused) {
    Start();
    LoadNow(AdCode::Yandex, Gift, "gift_hint");
    AdPlugin().onShow = [](auto&, auto&) { throw JavaError("out of memory"); };
    // A refusal by this plugin normally comes through a callback after a true result. An exception
    // leaves no callback to wait for, so the result itself must be false. The error is logged, and
    // ExpectErrors accounts for it.
    EXPECT_FALSE(Adapter(AdCode::Yandex).showFullScreen(Gift, "gift_hint", {}, Listener()));
    ExpectErrors({"out of memory"});
}

// Test names must be unique within a suite, and kind and code together are. The name of a kind
// stands one place after its value in ValueNames, hence the + 1.
template <class Case>
std::string CaseName(const testing::TestParamInfo<Case>& info) {
    return Format("{0}Of{1}", ValueNames<AdKind>()[int(info.param.kind) + 1], info.param.code);
}
// GoogleTest finds this overload by the type of its argument and prints the word instead of the
// bytes of the row.
void PrintTo(const FullCase& row, std::ostream* out) { *out << row.mediation; }
// A row added to fullCases runs through all the TEST_P bodies of the fixture without further
// changes, except that some tests below use fullCases[0] and fullCases[5] by position.
INSTANTIATE_TEST_SUITE_P(AdNetworks, FullScreenKindTest, testing::ValuesIn(fullCases), CaseName<FullCase>);

// Banner kinds

struct BannerCase {
    int code;
    AdKind kind;
    // A null show marks a plugin without a separate load: its one call, listed under load, both
    // loads and shows. The placement is the default one itself, so no fallback takes part here.
    const char *placement, *load, *show, *hide, *format, *events;
};
void PrintTo(const BannerCase& row, std::ostream* out) { *out << row.format; }

// clang-format off
const BannerCase bannerCases[] = {
    {0, Banner, "bn_default", R"(loadBanner("bn_default", "{0}", false))", R"(showBanner("bn_default", 1, 320, 60, 0, false, 0.5f))", "hideBanner()", "banner", "bn bn_nm_0"},
    {0, CollapseBanner, "cl_default", R"(loadBannerCl("cl_default", "{0}", false))", R"(showBannerCl("cl_default", 1, 320, 60, 0, false, 0.5f))", "hideBannerCl()", "banner_collapse", "banner_cletr bn bn_cl_0"},
    {0, RectBanner, "rect_default", R"(loadBannerRect("rect_default", "{0}"))", R"(showBannerRect("rect_default", 1, 320f, 60, 0.5f, 0.25f))", "hideBannerRect()", "banner_rect", "bn bn_rect_0"},
    {0, BnNt, "bn_default", R"(loadBnNt("bn_default", "{0}", false))", R"(showBnNt("bn_default", 1, 320, 60, 0, false, 0.5f, 0f, 20))", "hideBnNt()", "native_banner", "nt nt_bn"},
    {0, RectNt, "rectnt_default", R"(loadRectNt("rectnt_default", "{0}"))", R"(showRectNt("rectnt_default", 1, 0, 320f, 60f, 0.5f, 0.25f))", "hideRectNt()", "native_custome", "nt nt_bn"},
    {8, Banner, "bn_default", R"(showBanner("{0}", 1, 320, 0, false, 0.5f))", nullptr, "hideBanner()", "banner", ""},
    {9, Banner, "bn_default", R"(showBanner("{0}", 1, 320, 0, false, 0.5f))", nullptr, "hideBanner()", "banner", ""},
};
// clang-format on

class BannerKindTest : public AdNetworksTest, public testing::WithParamInterface<BannerCase> {
  protected:
    // The options are chosen to be recognisable in the table: 320, 60, 0.5f and 0.25f turn up
    // again in the expected calls, and BOTTOM arrives as 1.
    bool Show() {
        const BannerOptions options{.pos = BOTTOM, .width = 320, .height = 60, .dx = 0.5f, .dy = 0.25f};
        return Adapter(row.code).showBanner(row.kind, row.placement, options, Listener());
    }
    void Hide() { Adapter(row.code).hideBanner(row.kind); }
    // Where there is a show call, it comes before the loads: the plugin is told where to put the
    // banner before any unit has one.
    Texts ShowAndLoads(const Texts& units) const {
        Texts calls;
        if (row.show) calls.push_back(row.show);
        for (auto& unit : units) calls.push_back(Format(row.load, unit));
        return calls;
    }

    const BannerCase row = GetParam();
};

TEST_P(BannerKindTest, WalksShowsReportsAndHides) {
    Start();
    AdPlugin().views = &views;
    ads->currConfig.timeReloadBanner = 60;
    ads->currConfig.bnSessionShow = 1000;  // keeps the coordinator's own banner away
    GiveUnits(row.code, row.kind, row.placement);

    failing = {unitA, unitB, unitC};
    EXPECT_FALSE(Show());
    Wait(0.5);
    // These calls accompany the first show and are not part of the walk. The later comparisons
    // need no such filter.
    std::erase_if(pluginCalls, [](auto& call) { return call == "hideBannerCl()" || call.starts_with("getTime"); });
    EXPECT_EQ(pluginCalls, ShowAndLoads({unitA, unitB, unitC}));
    EXPECT_EQ(Heard(), States{AD_LOAD_FAIL});

    Forget();
    failing = {unitA};
    EXPECT_FALSE(Show());
    Wait(0.5);
    EXPECT_EQ(pluginCalls, ShowAndLoads({unitA, unitB}));
    // A first banner is announced by AD_LOAD_OK and appears by itself. AD_SHOW is heard further
    // down, where an ad is already there when it is asked for.
    EXPECT_EQ(Heard(), States{AD_LOAD_OK});
    EXPECT_TRUE(views.ShowsOnly(row.code, row.kind));
    EXPECT_EQ(Reports(AdReport::Impression).size(), row.code == AdCode::Admob ? 1u : 0u);
    EXPECT_EQ(ShowEvents(), row.events);

    views.banner.click();
    views.banner.reward();  // means nothing to a banner
    Wait(0.1);
    // One click and nothing after it: had the reward been reported, the last report would be
    // another one.
    ASSERT_EQ(Reports(AdReport::Click).size(), 1u);
    EXPECT_EQ(reports.back().ad.adFormat, row.format);
    EXPECT_EQ(reports.back().ad.adUnitId, unitB);

    Forget();
    Hide();
    EXPECT_EQ(pluginCalls, Texts{row.hide});
    EXPECT_TRUE(views.shown.empty());

    // The ad comes back at once; only an old one of the three plain kinds is loaded again.
    for (int age : {30, 100}) {
        // The steps add up, so the ad is a little over 30 s old in the first round and over 130 s
        // in the second. The reload time of 60 s, set above, lies between them.
        device.Step(age);
        Forget();
        EXPECT_TRUE(Show());
        EXPECT_EQ(Heard(), States{AD_SHOW});
        EXPECT_TRUE(views.ShowsOnly(row.code, row.kind));
        Wait(0.5);
        EXPECT_EQ(Called(Format(row.load, unitA)), age > 60 && row.code == AdCode::Admob && !IsSmallNative(row.kind));
    }

    // A view that has an ad keeps it when no better unit has one.
    if (row.code == AdCode::Admob) return;
    Forget();
    // The view holds the ad of B, and A still fails. The walk asks for A alone and stops before B,
    // since B's ad is already there; the load then counts as successful.
    Adapter(row.code).loadBanner(row.kind, row.placement, Listener());
    Wait(0.5);
    EXPECT_EQ(pluginCalls, ShowAndLoads({unitA}));
    EXPECT_EQ(Heard(), States{AD_LOAD_OK});
    EXPECT_TRUE(views.ShowsOnly(row.code, row.kind));
}

TEST_P(BannerKindTest, StaysHiddenWhenItsLoadEndsAfterTheHide) {
    Start();
    AdPlugin().views = &views;
    GiveUnits(row.code, row.kind, row.placement);
    failing = {unitA};
    Show();
    // No time passes between the show and the hide, so the walk over A and B is still to come. Its
    // success is told, but it must not bring the banner back.
    Hide();
    Wait(0.5);
    EXPECT_EQ(Heard(), States{AD_LOAD_OK});
    EXPECT_TRUE(views.shown.empty());
}

INSTANTIATE_TEST_SUITE_P(AdNetworks, BannerKindTest, testing::ValuesIn(bannerCases), CaseName<BannerCase>);

// Through the coordinator

TEST_F(AdNetworksTest, TheRotationAloneChoosesWhoServesAReward) {
    // Sets the rotation, loads and shows one gift and returns the unit that served it, as the
    // report of the show's end names it. It needs a fresh Start each time, because it expects the
    // reports to hold just this one show.
    const auto serve = [&](const char* rotation) {
        ads->currConfig.giftSteps.Parse(rotation);
        ads->loadGift4ThisTurn("hint", 5);
        Wait(2);
        EXPECT_EQ(ads->showGift({"hint", 5, Listener()}), GiftResult::Showing);
        Wait(1);
        EXPECT_EQ(Heard(), (States{AD_SHOW, AD_REWARD_OK, AD_CLOSE}));
        const auto ends = Reports(AdReport::ShowEnd);
        return ends.size() == 1 ? ends[0].ad.adUnitId : "";
    };
    const std::pair<const char*, std::string> cases[] = {{"cir:0", Services::admob_gift},
                                                         {"cir:6", Services::max_gift},
                                                         {"cir:11", Services::max_low_gift},
                                                         {"cir:8", Services::mytarget_gift},
                                                         {"cir:9", Services::yandex_gift}};
    for (auto& [rotation, unit] : cases) {
        Start();
        EXPECT_EQ(serve(rotation), unit);
    }
    Start();
    failing = {Services::admob_gift};
    // After "cir:" comes the network whose turn it is, after "#re:" the one that steps in. AdMob's
    // unit fails here, so the ad must come from Yandex.
    EXPECT_EQ(serve("cir:0#re:9"), Services::yandex_gift.Get());
    Start();
    EXPECT_EQ(serve("cir:1#re:9"), Services::yandex_gift.Get()) << "Facebook has no rewarded ads";
}

TEST_F(AdNetworksTest, ANetworkWhoseAdsNeverAppearLeavesItsTurnsToTheOthers) {
    // The last name is the number of faults and serves as the limit of the loop.
    enum { Refuses, Fails, ShowsNothing, DoesNotLoad, count };
    for (int bad : {AdCode::Admob, AdCode::Max})
        for (int fault = 0; fault < count; ++fault) {
            Start();
            AdPlugin().onLoad = [=](const SimulatedAd& ad, Plugin::Answer& answer) {
                if (ad.network == bad && fault == DoesNotLoad) answer = {};
            };
            AdPlugin().onShow = [=](const SimulatedAd& ad, Plugin::Answer& answer) {
                if (ad.network != bad) return;
                // No steps and, for Refuses, the refusal. For ShowsNothing this leaves a show that
                // is accepted but never reports anything, neither a start nor an end. Fails gets
                // its single step in the next line.
                answer = {{}, fault == Refuses};
                if (fault == Fails) answer.steps = {{Plugin::ShowFailed}};
            };
            ads->loads.isFirstShowGift = false;
            ads->currConfig.giftSteps = {{bad, AdCode::Yandex}, {}};
            int paid = 0;
            // The bad network shares the rotation with Yandex. Were the 40 turns simply split, 20
            // would be paid; 30 are demanded, so at least ten of the bad network's turns must have
            // gone to Yandex.
            for (int turn = 0; turn < 40; ++turn) {
                ads->loadGift4ThisTurn("hint", 5);
                Wait(8);
                ads->showGift({"hint", 5, [&](AD_State state) { paid += state == AD_REWARD_OK; }});
                Wait(14);
            }
            EXPECT_GE(paid, 30) << bad << " " << fault;
        }
}

TEST_F(AdNetworksTest, AnAnswerIsNotLateBecauseTheAppWasInTheBackground) {
    Start();
    ads->loads.isFirstShowGift = false;
    ads->currConfig.giftSteps = {{AdCode::Max, AdCode::Yandex}, {}};
    const auto loadInBackground = [&] {
        Forget();
        ads->loadGift4ThisTurn("hint", 5, Listener());
        scene.Pause(true);
        // The clock jumps by twice the time a load may take while the app is paused. A timeout
        // that counted this span would give the load up before its answer could be handled.
        device.Step(2 * AdWalk::secondsToLoad);
        scene.Pause(false);
        Wait(0.2);
        EXPECT_EQ(Heard(), States{AD_LOAD_OK});
        return Calls("loadGift").size();
    };
    failing = {Services::max_gift};
    // The text "loadGift" matches Yandex's call but not MAX's, which is LoadRewarded, so the
    // number tells whether the second network was asked.
    EXPECT_EQ(loadInBackground(), 1u) << "Yandex loads in its place";
    failing.clear();
    EXPECT_EQ(loadInBackground(), 0u) << "MAX keeps its turn, and its ad";
}

TEST_F(AdNetworksTest, WithoutPluginsEveryLoadFails) {
    Start(false);
    for (auto& row : fullCases) {
        GiveUnits(row.code, row.kind, row.Default());
        Adapter(row.code).loadFullScreen(row.kind, row.Asked(), Listener());
        // Long enough for a repeated attempt one second after the first. The listener must still
        // hear exactly one failure.
        Wait(1.1);
        EXPECT_EQ(Heard(), States{AD_LOAD_FAIL}) << row.load;
    }
    for (int code : {0, 1, 3, 6, 8, 9, 10, 12, 60}) {
        EXPECT_FALSE(Adapter(code).showBanner(Banner, "bn_game", {}, Listener()));
        Wait(0.1);
        EXPECT_EQ(Heard(), States{AD_LOAD_FAIL}) << code;
        Adapter(code).loadBanner(Banner, "bn_game", Listener());
        Wait(0.1);
        EXPECT_EQ(Heard(), States{AD_LOAD_FAIL}) << code;
    }
    EXPECT_EQ(ads->showGift({"hint", 5, Listener()}), GiftResult::NoAd);
    // These two codes have no adapter at all, so the lookup gives null instead of one that fails.
    EXPECT_EQ(ads->getAdsFromId(AdCode::Iron), nullptr);
    EXPECT_EQ(ads->getAdsFromId(AdCode::Topon), nullptr);
}

TEST_F(AdNetworksTest, ThePluginRefusesWhatTheRealOneWouldNotKnow) {
    StandIns::Install();
    const std::string name = "voruri.plugin.myads.adsmob.AdsAdmobMy";
    // The simulated plugin checks names, the number of arguments and their types. A wrong listener
    // interface, a missing argument, a float for an int and an unknown method each throw, so a
    // mistyped call in an adapter shows up in the tests.
    EXPECT_THROW(Java::New(name, Java::Activity(), JavaObject::Proxy("another.Interface")), JavaError);
    const auto plugin = Java::New(name, Java::Activity(), JavaObject::Proxy("voruri.plugin.myads.adsmob.IFAdsAdmobMy"));
    EXPECT_FALSE(plugin.Call<bool>("showFull", "full_default", 0));
    EXPECT_THROW(plugin.Call("showFull", "full_default"), JavaError);
    EXPECT_THROW(plugin.Call("showFull", "full_default", 0.f), JavaError);
    EXPECT_THROW(plugin.Call("showInterstitial", "full_default", 0), JavaError);
}

TEST_F(AdNetworksTest, EachPluginCanBeToldWhichDevicesAreForTests) {
    Start();
    // The links are static members of the bridges and are visited by pointer. The result tells
    // whether the plugin took the call; three plugins take a list of devices at once, the two
    // below take them singly and have a switch for the test mode.
    for (auto link : {&AdsAdmobMyBridge::link, &AdsFbMyBridge::link, &AdsMaxMyBridge::link})
        EXPECT_TRUE(link->Call("setTestDevices", "device"));
    for (auto link : {&AdsMyTargetBridge::link, &AdsMyYandexBridge::link})
        EXPECT_TRUE(link->Call("addTestDevice", "device") && link->Call("setTestMode", true));
}

// The waterfall's corners

TEST_F(AdNetworksTest, AStaleRetryAndARepeatedFailureLeaveALaterLoadAlone) {
    Start();
    GiveUnits(0, Full, "full_default");
    failing = {unitA, unitB, unitC};
    Adapter(0).loadFullScreen(Full, "full_win", {});
    // Ends after the first pass has failed but before the second that precedes a repeat is over,
    // so a retry of C may still be due when the next load begins.
    Wait(0.5);
    Forget();
    AdPlugin().onLoad = [](const SimulatedAd& ad, Plugin::Answer& answer) {
        // B needs 2 s to load. Meanwhile A reports its failure a second time, after 0.1 s. Taking
        // that for a failure of B would move the walk on to C, and then three calls would be
        // counted.
        answer.steps = {{Plugin::Loaded, 2}};
        if (ad.unit == unitA) answer.steps = {{Plugin::LoadFailed}, {Plugin::LoadFailed, 0.1}};
    };
    Adapter(0).loadFullScreen(Full, "full_win", Listener());
    Wait(3);
    EXPECT_EQ(pluginCalls, fullCases[0].Loads({unitA, unitB}));
    EXPECT_EQ(Heard(), States{AD_LOAD_OK});
}

TEST_F(AdNetworksTest, AdmobSkipsForeignUnitsAndOnlyHighPriorityAdsOutliveAClear) {
    Start();
    AdPlacementBase& record = GiveUnits(0, Full, "full_default");
    record.adECPM.replaceIds("not-admob");
    // In the first round the ad is an ordinary one: getLoaded gives 1, and a clear drops it and
    // tells the plugin. In the second it has high priority: getLoaded gives 2, it survives the
    // clear, and the plugin hears nothing.
    for (int lastHigh : {0, 1}) {
        record.adECPM.idxHighPriority = lastHigh;
        LoadNow(0, Full, "full_win");
        EXPECT_EQ(record.unitId, unitA);
        EXPECT_EQ(Adapter(0).getLoaded(Full, "full_win"), 1 + lastHigh);
        Adapter(0).clearCurrFull("full_default");
        EXPECT_EQ(record.isloaded(), lastHigh == 1);
        EXPECT_EQ(Called("clearCurrFull"), 1 - lastHigh);
    }

    LoadNow(9, Gift, "gift_hint");
    Adapter(9).clearCurrGift("gift_default");
    EXPECT_EQ(pluginCalls, Texts{"clearCurrGift()"});
    EXPECT_EQ(Adapter(9).getLoaded(Gift, "gift_hint"), 0);

    GiveUnits(0, Banner, "bn_default").adECPM.idxHighPriority = 1;
    failing = {unitA, unitB};
    // With idxHighPriority = 1 a show limited to high priority may try the units 0 and 1, which
    // are A and B. C would load, but it must not be asked for, so two loads end in a failure.
    Adapter(0).showBanner(Banner, "bn_game", {.highP = true}, Listener());
    Wait(0.5);
    EXPECT_EQ(Called("loadBanner"), 2);
    EXPECT_EQ(Heard(), States{AD_LOAD_FAIL});
}

TEST_F(AdNetworksTest, RemotePlacementsGoBeforeTheBuiltInUnitAndRestartARunningLoad) {
    Start();
    const auto units = [](const AdPlacementBase* record) {
        Texts ids;
        for (auto& unit : record->adECPM.list) ids.push_back(unit.adsId);
        return ids;
    };
    const std::string builtIn = Services::admob_ntfull;
    failing = {builtIn};
    Adapter(0).loadFullScreen(NativeFull, "full_win", Listener());
    // The first entry has a letter where a number belongs and must be left out, so its name gets
    // no record. The second gives A and B to the default placement.
    ads->currConfig.adCfPlacementNtFull = "full_bad,x," + unitC + "#full_default,1," + unitA + ";" + unitB;
    // The load of the built-in unit is still running. The new list restarts it at A, and the
    // listener that was given to the first load hears the success.
    ads->configWithRegion(true);
    Wait(0.5);

    EXPECT_EQ(ads->isNtfullNewId, 1);
    EXPECT_EQ(Calls("loadNativeFull"), fullCases[5].Loads({builtIn, unitA}));
    EXPECT_EQ(Heard(), States{AD_LOAD_OK});
    EXPECT_EQ(Adapter(0).dicPLNtFull.size(), 2u);
    EXPECT_EQ(units(Adapter(0).dicPLNtFull.find("full_default")), (Texts{unitA, unitB, builtIn}));
    // Not named in the settings, yet it gets the same units as the default. The built-in unit
    // stays at the end of each list as the last resort.
    EXPECT_EQ(units(Adapter(0).dicPLNtFull.find("full_2_default")), (Texts{unitA, unitB, builtIn}));
    EXPECT_EQ(units(Adapter(0).dicPLNative.find("nt_default_more")), Texts{Services::admob_native});
    ads->configWithRegion(true);
    // The same text again changes nothing, and the flag goes back to 0.
    EXPECT_EQ(ads->isNtfullNewId, 0);

    Adapter(10).initIdLow("full_default,-1," + unitA + "#full_2_default,-1," + unitB);
    EXPECT_EQ(units(Adapter(10).dicPLFull.find("full_default")), (Texts{unitA, Services::admob_low_full}));
    EXPECT_EQ(units(Adapter(10).dicPLFull.find("full_2_default")), (Texts{unitB, Services::admob_low_full}));
}

TEST_F(AdNetworksTest, NewFloorsLeaveAShowUnderWay) {
    Start();
    LoadNow(9, Gift, "gift_hint");
    Adapter(9).showFullScreen(Gift, "gift_hint", {}, Listener());
    // Arrives before the show has taken a single step. The running show must still tell its start,
    // reward and close; the new units count from the next load on.
    ads->currConfig.yandexStepFloorECPMGift = "a;bbbb;bbbb";
    ads->configWithRegion(true);
    Wait(1);
    EXPECT_EQ(Heard(), (States{AD_SHOW, AD_REWARD_OK, AD_CLOSE}));

    // The next load is answered by a message, as another host does it.
    AdPlugin().onLoad = [](auto&, Plugin::Answer& answer) { answer = {}; };
    scene.Root().AddChild("Dispatcher").Add<MainThreadDispatcher>();
    Adapter(9).loadFullScreen(Gift, "gift_hint", Listener());
    Java::SendMessage("AdsMyYandexBridge", "iOSCBGiftLoaded");
    Wait(0.1);
    // The one-letter entry is too short to be an id, and so the walk begins with "bbbb".
    EXPECT_EQ(Calls("loadGift"), Texts{R"(loadGift("bbbb"))"});
    EXPECT_EQ(Heard(), States{AD_LOAD_OK});
}

// What is each network's own

TEST_F(AdNetworksTest, AdmobIsToldItsSettingsAndNoneThatSteerTaps) {
    Start();
    EXPECT_EQ(std::ranges::count(startCalls, "targetingAdContent(false, false, 3)"), 1);
    EXPECT_EQ(std::ranges::count_if(startCalls, [](auto& call) { return call.starts_with("setCf"); }), 0);
    // The first text is complete and reaches the plugin as true, false, 12. The second has an
    // empty middle field and must cause no call, which is why a single one is expected.
    for (const char* targeting : {"1,0,12", "1,,2"}) {
        settings.SetText("cf_admob_targeting", targeting);
        AdsLink::OnSwitchStored("cf_admob_targeting");
    }
    EXPECT_EQ(pluginCalls, Texts{"targetingAdContent(true, false, 12)"});

    AdPlugin().adSource = "admob@@@";
    Adapter(0).loadFullScreen(NativeFull, "full_win", {});
    Adapter(0).loadBanner(NtCl, "cl_win", {});
    Wait(0.2);
    EXPECT_EQ(events.Count("ads_test"), 1);
    // The source arrives with extra characters behind its name, and the report must carry the bare
    // name.
    EXPECT_EQ(reports.back().ad.adNetwork, "admob");
}

TEST_F(AdNetworksTest, ASecondNativeReportsAShareAndSetsFacebooksEstimate) {
    Start();
    // Returns the revenue of the first impression of one show, or 0 without one. LoadNow forgets
    // the reports of earlier shows, so calls of this helper do not disturb each other.
    const auto revenueOf = [&](int code, FullShowOptions how) {
        LoadNow(code, NativeFull, "full_win");
        Adapter(code).showFullScreen(NativeFull, "full_win", how, {});
        Wait(1);
        const auto impressions = Reports(AdReport::Impression);
        return impressions.empty() ? 0 : impressions[0].revenue;
    };
    EXPECT_NEAR(revenueOf(0, {.isShow2 = true}), 0.002f * FIRhelper::perPostAdsNtFull2, 1e-8);
    EXPECT_EQ(ShowEvents(), "");
    settings.SetInt("fb_mem_per_post", 500);
    // The stored setting replaces the ordinary estimate: 0.004 here against 0.00004 in the rows
    // for network 1, a hundred times as much.
    EXPECT_NEAR(revenueOf(1, {}), 0.004f, 1e-8);

    EXPECT_EQ(AdsFbEcpmDF::getDefault("US"), 29.91f);
    // A listed country may have the value 0, which is not the same as an unlisted one: "zz" gets
    // 0.8.
    EXPECT_EQ(AdsFbEcpmDF::getDefault("ru"), 0);
    EXPECT_EQ(AdsFbEcpmDF::getDefault("zz"), 0.8f);
}

TEST_F(AdNetworksTest, ACollapsibleBannerReloadsInTimeAndGivesWayToAPlainOne) {
    const auto start = [&](int flag) {
        Start();
        AdPlugin().views = &views;
        // Zero lets the coordinator show its plain banner, which the tests here expect to take
        // over. Other tests set 1000 to keep it away.
        ads->currConfig.bnSessionShow = 0;
        ads->currConfig.typeAutoReloadBannerCl = 0;
        ads->currConfig.timeAutoReloadBannerCl = 5;
        ads->getCfAdsPlacement("cl_game", flag)->flagShow = flag;
        GiveUnits(0, CollapseBanner, "cl_default");
        Adapter(0).showBanner(CollapseBanner, "cl_game", {}, {});
    };
    start(1);
    // Six seconds are more than the reload time of 5, but the banner is still expanded. The time
    // counts from the close: 5.3 s after it the second load has been made.
    Wait(6);
    EXPECT_EQ(Called("loadBannerCl"), 1) << "not while it is expanded";
    views.banner.close();
    Wait(5.3);
    EXPECT_EQ(Called("loadBannerCl"), 2);

    // With flag 2 the close itself brings the plain banner, where flag 1 keeps the collapsible one
    // and reloads it.
    start(2);
    Wait(0.3);
    views.banner.close();
    Wait(0.3);
    EXPECT_TRUE(views.ShowsOnly(AdCode::Max, Banner));

    start(1);
    Wait(0.3);
    Adapter(0).hideBanner(CollapseBanner);
    GiveUnits(0, CollapseBanner, "cl_default");
    // The collapsible banner is asked for again with no unit that can load, so its place goes to
    // the plain one as well.
    failing = {unitA, unitB, unitC};
    Adapter(0).showBanner(CollapseBanner, "cl_game", {}, {});
    Wait(0.6);
    EXPECT_TRUE(views.ShowsOnly(AdCode::Max, Banner));
}

TEST_F(AdNetworksTest, ACollapsibleNativePutsTheBannerAwayUntilItCloses) {
    Start();
    AdPlugin().views = &views;
    ads->currConfig.bnSessionShow = 0;
    // The states are taken from the coordinator's callback. The adapter calls below get no
    // listener, so what Heard returns was passed on by the coordinator.
    AdsCoordinator::CB4BnCl.Add(this, [this](std::string, AD_State state) { heard.push_back(state); });
    EXPECT_FALSE(Adapter(0).showBanner(NtCl, "cl_game", {}, {}));
    ads->showBanner({"game"});
    Adapter(0).loadBanner(NtCl, "cl_game", {});
    Wait(0.3);
    // Keeps a new ad from loading after the first close, so the second round has to show the old
    // one. It is shown again but not counted again, hence no events in that round.
    failing = {Services::admob_ntcl};

    for (int show = 0; show < 2; ++show) {  // the second time with the same ad
        Forget();
        EXPECT_TRUE(Adapter(0).showBanner(NtCl, "cl_game", {.width = 320, .isHideBtClose = true}, {}));
        EXPECT_EQ(pluginCalls, Texts{R"(showNativeCl("cl_default", 1, 320, 0f, true, false))"});
        Wait(0.1);
        EXPECT_TRUE(views.ShowsOnly(AdCode::Admob, NtCl));
        EXPECT_EQ(ShowEvents(), show == 0 ? "nt nt_cl" : "");
        views.banner.close();
        Wait(0.2);
        // The banner asked for before the loop was put away during the native ad and must return
        // without a new request.
        EXPECT_TRUE(views.ShowsOnly(AdCode::Max, Banner));
        EXPECT_EQ(Calls("SetUnitParameter"), Texts{R"(SetUnitParameter("max-banner", "adaptive_banner", "true"))"});
        EXPECT_EQ(Heard(), (States{AD_SHOW, AD_CLOSE}));
    }
}

TEST_F(AdNetworksTest, ACollapsibleNativeComesWithTheSecondRequestAndIsLoadedAgainAfterEachClose) {
    Start();
    AdPlugin().views = &views;
    ads->currConfig.bnSessionShow = 0;
    const BannerRequest request{.placement = "game", .flagCollapse = 1};
    // Nothing collapsible has loaded yet, so the first request is served by a plain banner while
    // the native one loads for the next.
    ads->showBanner(request);
    Wait(0.3);
    EXPECT_TRUE(views.ShowsOnly(AdCode::Max, Banner));
    ads->hideBanner();
    ads->showBanner(request);
    Wait(0.3);
    EXPECT_TRUE(views.ShowsOnly(AdCode::Admob, NtCl));
    EXPECT_EQ(Called("loadNativeCl"), 1);
    views.banner.close();
    Wait(0.3);
    EXPECT_EQ(Called("loadNativeCl"), 2);
}

// Reports reach the adapter later than the calls that caused them. In each of the three parts a
// collapsible banner has been given up before its report arrives, and that report must not change
// what is on screen now.
TEST_F(AdNetworksTest, AReportAboutAHiddenCollapsibleLeavesTheNextBannerAlone) {
    const BannerRequest plain{.placement = "game"}, collapsible{.placement = "game", .flagCollapse = 1};
    const auto start = [&](int isNative) {
        Start();
        AdPlugin().views = &views;
        AdBanners::useNativeCollapse = isNative;
        ads->currConfig.bnSessionShow = 0;
        ads->getCfAdsPlacement("cl_game", 2);
        GiveUnits(0, CollapseBanner, "cl_default");
        Adapter(0).loadBanner(NtCl, "cl_game", {});
        Wait(0.3);
    };
    start(1);
    ads->showBanner(collapsible);
    // Follows the show without any time between, so the report of the show arrives when the plain
    // banner has already been asked for.
    ads->hideBanner();
    ads->showBanner(plain);
    Wait(0.3);
    EXPECT_TRUE(views.ShowsOnly(AdCode::Max, Banner)) << "it was hidden before it was reported as shown";

    start(0);
    ads->showBanner(collapsible);
    Wait(0.3);
    views.banner.close();
    // The report of the close is still on its way. With the flag 2 given in start, it would bring
    // the plain banner back if the hide did not count.
    ads->hideBannerCollapse();
    Wait(0.3);
    EXPECT_TRUE(views.shown.empty()) << "it was closed and hidden at once";

    start(0);
    AdPlugin().onLoad = [](const SimulatedAd& ad, Plugin::Answer& answer) {
        if (ad.unit == unitA) answer = {};
    };
    ads->showBanner(collapsible);
    // A is given up when its time is over, and the plain banner takes the place. The extra second
    // lets B load, which must no longer put the collapsible one on screen.
    Wait(AdWalk::secondsToLoad + 1);
    EXPECT_TRUE(views.ShowsOnly(AdCode::Max, Banner)) << "its second unit has loaded after a plain one took its place";
}

TEST_F(AdNetworksTest, ABannerThatComesAfterItsTimeGivesWayToTheNetworkThatWasAskedMeanwhile) {
    for (int late : {AdCode::Admob, AdCode::Max}) {
        Start();
        AdPlugin().views = &views;
        AdPlugin().onLoad = [late](const SimulatedAd& ad, Plugin::Answer& answer) {
            // The late network does load, but one second after the walk has given it up and the
            // other network has been asked.
            if (ad.network == late) answer.steps[0].at = AdWalk::secondsToLoad + 1;
        };
        const int other = late == AdCode::Admob ? AdCode::Max : AdCode::Admob;
        ads->currConfig.bnSessionShow = 0;
        ads->currConfig.bnSteps = {{late, other}, {}};
        ads->showBanner({"game"});
        Wait(AdWalk::secondsToLoad - 0.1);
        EXPECT_TRUE(views.shown.empty());
        // The checks fall 0.4 s and 2.4 s after the time limit, so on both sides of the late
        // answer, which comes 1 s after it. The banner must be the other network's both times.
        for (double seconds : {0.5, 2.0}) {
            Wait(seconds);
            EXPECT_TRUE(views.ShowsOnly(other, Banner)) << late;
        }
        ads->showBanner({"game"});
        Wait(0.5);
        EXPECT_TRUE(views.ShowsOnly(late, Banner)) << "what has loaded is shown in its next turn";
    }
}

TEST_F(AdNetworksTest, ABannerThatIsAskedForDuringItsPreloadComesFromTheNextNetworkIfThatFails) {
    for (int failed : {AdCode::Admob, AdCode::Max, AdCode::Yandex}) {
        Start();
        AdPlugin().views = &views;
        AdPlugin().onLoad = [failed](const SimulatedAd& ad, Plugin::Answer& answer) {
            if (ad.network == failed) answer.steps = {{Plugin::LoadFailed, 0.3}};
        };
        ads->currConfig.bnSessionShow = 0;
        ads->currConfig.bnSteps = {{failed, AdCode::MyTarget}, {}};
        ads->loadBanner({"game"});
        // The show comes while the preload is running and joins it. The failure after 0.3 s must
        // then lead to the next network, although the load began without a wish to show anything.
        ads->showBanner({"game"});
        Wait(1);
        EXPECT_TRUE(views.ShowsOnly(AdCode::MyTarget, Banner)) << failed;
    }
}

TEST_F(AdNetworksTest, ExactlyTheWantedBannerIsOnScreenWhateverOneOfTheNetworksDoes) {
    // The fixed seed makes each run the same every time, so a failing number can be repeated.
    std::mt19937 random{1};
    const auto pick = [&](int count) { return size_t(random() % unsigned(count)); };
    const std::vector<int> circles[] = {{0, 6}, {6, 9, 8}, {9, 0}, {20, 6}};
    // A load that is never answered, one that fails after 0.3 s, and one that succeeds after 33 s,
    // when others may have taken its place.
    const std::vector<Plugin::Step> answers[] = {{}, {{Plugin::LoadFailed, 0.3}}, {{Plugin::Loaded, 33}}};
    for (int run = 0; run < 200 && !HasFailure(); ++run) {
        Start();
        AdPlugin().views = &views;
        AdBanners::useNativeCollapse = int(pick(2));
        GiveUnits(0, CollapseBanner, "cl_default");
        ads->currConfig.bnSessionShow = 0;
        ads->currConfig.bnSteps.circle = circles[pick(4)];
        // The remainder turns code 20 into 0 and leaves the other codes as they are, because the
        // simulated ads carry the plugin's network number. Only the first two networks of a circle
        // are chosen to misbehave.
        const int bad = ads->currConfig.bnSteps.circle[pick(2)] % 20;
        AdPlugin().onLoad = [&](const SimulatedAd& ad, Plugin::Answer& answer) {
            // Three of four loads of the bad network are disturbed on average, the others get the
            // normal answer, so a network can fail and recover within one run.
            if (ad.network == bad && pick(4) > 0) answer.steps = answers[pick(3)];
        };

        enum { None, Plain, Collapsible, Close };
        size_t wanted = None;
        for (size_t calls = pick(12); calls > 0; --calls) {
            const size_t call = pick(4);
            if (call == Close && views.banner.close) views.banner.close();
            // A request first hides both sorts of banner, and None leaves it at that. A close
            // changes nothing about what is wanted, since a closed collapsible banner gives way to
            // another.
            if (call != Close) {
                wanted = call;
                ads->hideBanner();
                ads->hideBannerCollapse();
            }
            if (call == Plain || call == Collapsible)
                ads->showBanner({.placement = "game", .flagCollapse = call == Collapsible});
            // Two of three waits stay below a second, so that calls fall between a load and its
            // report. The rest last up to 39 s and let the time limits run out.
            Wait(pick(3) > 0 ? double(pick(10)) / 10 : double(pick(40)));
        }
        // Lets the slowest scripted answer, at 33 s, and the walks behind it come to an end. Just
        // the number of banners is compared, as a plain one may stand in for a collapsible one.
        Wait(100);
        EXPECT_EQ(views.shown.size(), wanted == None ? 0u : 1u) << run;
    }
}

TEST_F(AdNetworksTest, TheLogTellsEachStepInItsNetworksWords) {
    Start();
    // Begins with a line break, and each logged line is followed by one, so the search below for a
    // break and a text finds beginnings of lines only. The texts may therefore be shorter than the
    // lines.
    std::string log = "\n";
    ListenToLog([&](LogLevel, std::string_view line) { log.append(line).append("\n"); });
    AnswerShows({{{Plugin::Shown}, {Plugin::Reward}, {Plugin::Closed}}});
    for (auto [code, kind] : {std::pair{0, OpenAd}, {60, NativeFull}, {1, NativeFull}, {6, Full}, {6, Gift}}) {
        GiveUnits(code, kind, kind == Gift ? "gift_default" : kind == OpenAd ? "openad_default" : "full_default");
        LoadNow(code, kind, "full_win");
        Adapter(code).showFullScreen(kind, "full_win", {}, {});
        Wait(0.2);
    }
    GiveUnits(0, CollapseBanner, "cl_default");
    Adapter(0).showBanner(CollapseBanner, "cl_game", {}, {});
    ads->currConfig.bnSessionShow = 0;
    ads->showBanner({"game"});
    ads->loads.loadFull2("gift_hint", 99);
    ads->showNative("menu", nullptr);
    // Reports about a placement without a record, as can happen after a change of settings. They
    // must be logged and otherwise ignored.
    for (auto [kind, type] : {std::pair{Banner, AdEvent::LoadFail},
                              {RectBanner, AdEvent::LoadFail},
                              {NtCl, AdEvent::LoadFail},
                              {OpenAd, AdEvent::FailedToShow}})
        AdsAdmobMyBridge::link.OnEvent({.kind = kind, .type = type, .placement = "gone", .err = "no fill"});
    // The listener writes into a local string, so it is taken away before that string goes out of
    // scope.
    ListenToLog({});

    for (std::string line : {
             "ads full openad full_win-openad_default admobmy tryLoadOpenAd id=ca-app-pub-a idxCurrEcpm=0 isHigh=False",
             "ads full full_win-full_default nt maxmy showNativeFull  net=max timeDelay=0",
             "ads full full_win-full_default nt fbmy tryLoadNativeFull id=ca-app-pub-a idxCurrEcpmFull=0",
             "ads full full_win-full_default max6 showFull isspalsh net=Simulated id=ca-app-pub-a",
             "ads gift full_win-gift_default max6 tryloadGift load=ca-app-pub-a",
             "ads gift full_win max6 _cbAD reward",
             "ads bncl cl_game-cl_default admobmy showCollapseBanner pos=1 flagChangecl2Nm=",
             "ads bn bn_game showBNCircle cir tmpidx=0",
             "ads native nt_menu helper showNative",
             "ads full full_2_hint helper checkShowFull2 not meet ",
             "ads bn gone admobmy not pl OnBannerAdLoadFailedEvent=no fill",
             "ads rect gone admobmy OnBannerRectAdLoadFailedEvent not pl err=no fill",
             "ads bnclnt gone admobmy ntcl onload not pl fail=no fill",
             "ads full openad gone admobmy onOpenAdFailedToShow dic not contain pl",
         })
        EXPECT_NE(log.find("\n" + line), log.npos) << line;
}

TEST_F(AdNetworksTest, MaxStartsOnceAndRepeatsALoadThatCameTooEarly) {
    // With no time to start up, MAX is not ready for the load that follows. That load fails at
    // once, and the adapter makes it again by itself, which the later check for a loaded ad
    // proves.
    Start(true, 0);
    Adapter(6).loadFullScreen(Gift, "gift_hint", Listener());
    EXPECT_EQ(Heard(), States{AD_LOAD_FAIL});
    Wait(0.5);
    // One call for both adapters that use MAX. It is found in pluginCalls because Start forgot its
    // records before any time had passed.
    EXPECT_EQ(Calls("Initialize(\""), Texts{R"(Initialize("max-banner", "max-full", "max-gift"))"});
    EXPECT_EQ(Calls("SetParameter"), Texts{R"(SetParameter("disable_b2b_ad_unit_ids", "max-full,max-gift"))"});
    EXPECT_EQ(Called("SetUnitParameter"), 2);
    EXPECT_EQ(Adapter(6).getLoaded(Gift, "gift_hint"), 1);
    EXPECT_EQ(Adapter(11).getLoaded(Gift, "gift_hint"), 0);

    AdPlugin().adSource = "Google Ad Manager";
    LoadNow(6, Full, "full_win");
    EXPECT_EQ(Adapter(6).adsFullSubType, 43);
}

TEST_F(AdNetworksTest, MaxBannersShowStayHiddenAndHandOnAFailure) {
    for (int code : {AdCode::Max, AdCode::MaxLow}) {
        Start();
        AdPlugin().views = &views;
        GiveUnits(code, Banner, "bn_default");
        EXPECT_FALSE(Adapter(code).showBanner(Banner, "bn_game", {}, Listener()));
        Wait(0.2);
        EXPECT_EQ(Calls("CreateBanner"), Texts{R"(CreateBanner("ca-app-pub-a", 7))"});
        EXPECT_EQ(Heard(), States{AD_LOAD_OK});
        // Both adapters share one plugin, so the banners and their events carry the number of the
        // first, whichever of them asked.
        EXPECT_TRUE(views.ShowsOnly(AdCode::Max, Banner));
        EXPECT_EQ(ShowEvents(), "bn bn_nm_6");

        Adapter(code).hideBanner(Banner);
        // The banner is hidden at this point. Loading again must not make it visible; the show
        // after it must, with the new place and width.
        Adapter(code).loadBanner(Banner, "bn_game", {});
        Wait(0.2);
        EXPECT_TRUE(views.shown.empty());
        EXPECT_TRUE(Adapter(code).showBanner(Banner, "bn_game", {.pos = TOP, .width = 468}, {}));
        EXPECT_EQ(Called(R"(SetBannerWidth("ca-app-pub-a", 468f))"), 1);
        EXPECT_EQ(Calls("MoveBanner").back(), R"(MoveBanner("ca-app-pub-a", 1))");
        EXPECT_TRUE(Adapter(code).showBanner(Banner, "bn_game", {}, {}));
        EXPECT_EQ(Calls("SetBannerWidth").back(), R"(SetBannerWidth("ca-app-pub-a", 320f))") << "a phone's";
        Forget();
        Adapter(code).destroyBanner(Banner);
        EXPECT_EQ(Called(R"(DestroyBanner("ca-app-pub-a"))"), 1);
        EXPECT_TRUE(views.shown.empty());
    }

    Start();
    AdPlugin().views = &views;
    ads->currConfig.bnSessionShow = 0;
    // MAX's own unit fails, so the coordinator has to go on to AdMob within the half second.
    failing = {Services::max_banner};
    ads->showBanner({"game"});
    Wait(0.5);
    EXPECT_TRUE(views.ShowsOnly(AdCode::Admob, Banner));
}

}  // namespace
