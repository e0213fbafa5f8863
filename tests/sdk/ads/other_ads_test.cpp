// Audio ads, in-world canvases, the maker's own full-screen ads and native slots, in the shipped SDK root.
#include <filesystem>

#include "sdk/ads/ads_helper.h"
#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/ads/game_ads_helper_bridge.h"
#include "sdk/ads/in_game/ad_audio.h"
#include "sdk/ads/in_game/ad_canvas.h"
#include "sdk/ads/own/ads_native.h"
#include "sdk/ads/own/my_open_ads.h"
#include "sdk/foundation/device/game_helper.h"
#include "tests/support/loopback_server.h"
#include "tests/support/sdk_root_test.h"

namespace {

class OtherAds : public SdkRootTest {
  protected:
    void SetUp() override {
        SdkRootTest::SetUp();
        // Pictures cached by an earlier test would hide whether this one downloads its own, so
        // each test starts with an empty cache.
        std::filesystem::remove_all(Files::Home() + "/caches");
    }
    /// The address of a picture that is known by its width.
    std::string Picture(int width) {
        // Picture(3) serves a 3 by 2 PNG at /3.png, so a test that gets a bitmap can tell from its
        // width which address it came from.
        const std::string path = "/" + std::to_string(width) + ".png";
        server.Answer(path, {.body = Bitmap(width, 2).EncodePng()});
        return server.Url(path);
    }
    int Opened(const std::string& address) const { return Called("parse(\"" + address); }

    LoopbackServer server;
};

TEST_F(OtherAds, TheAdapterWithoutAPluginBuildsItsTablesFromTheConfigurationAndServesNothing) {
    Launch();
    AdsBase& adapter = *AdsHelper::Instance->adsAdmob;
    adapter.advhelper = AdsHelper::Instance.Get();
    EXPECT_EQ(adapter.getname(), "adsmob");
    // The empty text comes first and must leave the banner table empty. One configured placement
    // then brings bn_default with it, although the text names only bn_menu. The full-screen and
    // gift tables have their entries in both passes.
    for (std::string banners : {"", "bn_menu,-1,ca-app-pub-1/a"}) {
        AdsHelper::Instance->currConfig.adCfPlacementBanner = banners;
        adapter.InitAds();
        EXPECT_EQ(bool(adapter.dicPLBanner.find("bn_menu")), !banners.empty());
        EXPECT_EQ(bool(adapter.dicPLBanner.find("bn_default")), !banners.empty());
        EXPECT_TRUE(adapter.dicPLFull.find("full_splash") && adapter.dicPLGift.find("gift_default"));
    }
    // Starts as a state that a failed load does not report, so AD_LOAD_FAIL below proves that the
    // callback ran, and ran inside the call, as no frame passes.
    AD_State answer = AD_SHOW;
    adapter.loadFullScreen(AdKind::Full, "full_default", [&](AD_State state) { answer = state; });
    EXPECT_EQ(answer, AD_LOAD_FAIL);
}

// Audio ads

TEST_F(OtherAds, TheRotationKeepsTheEntriesThatNameAnAdapter) {
    using Types = std::vector<int>;
    // From "1,x,,7,0" only 1 and 0 remain, in the order written. Text with nothing but empty
    // pieces gives the default pair 0 and 1, whereas "7" is a number without an adapter and leaves
    // the list empty. An enable value of 2 leaves it empty even for a good list.
    for (auto [text, isEnabled, expected] :
         {std::tuple{"1,x,,7,0", 1, Types{1, 0}}, {",,", 1, {0, 1}}, {"7", 1, {}}, {"0,1", 2, {}}}) {
        settings.SetText("cf_list_adaudio", text);
        settings.SetInt("cf_adaudio_enable", isEnabled);
        Launch();
        Wait(0.1);
        EXPECT_EQ(AdAudioHelper::Instance->ListTypeAdUse, expected) << text;
    }
}

TEST_F(OtherAds, AnAudioAdWaitsForInterstitialsAndItsGap) {
    Launch();
    Wait(0.1);
    AdAudioHelper& helper = *AdAudioHelper::Instance;
    helper.ListTypeAdUse = {0, 1};
    // A show takes a turn, so the rotation tells whether it went through.
    const auto goesThrough = [&](auto show) {
        while (helper.getAd()->typeAdAudio != AdAudioType::Audiomob) {
        }
        show();
        return helper.getAd()->typeAdAudio == AdAudioType::Audiomob;
    };
    const auto inBox = [] { AdAudioHelper::show(nullptr, nullptr); };
    // At this interstitial count the form with three numbers is refused, while the form with two
    // pointers goes through.
    AdPacing::countFull4Point = 3;
    EXPECT_FALSE(goesThrough([] { AdAudioHelper::show(0, 0, 70); }));
    EXPECT_TRUE(goesThrough(inBox));
    // The close starts the gap. At 89 seconds a show is still refused, and the one second more
    // that makes 90 lets it through.
    helper.onCloseAd(*helper.getAd());
    device.Step(89);
    EXPECT_FALSE(goesThrough(inBox));
    device.Step(1);
    EXPECT_TRUE(goesThrough(inBox));

    for (auto adapter : helper.listAdRes) {
        auto& network = dynamic_cast<BaseAdAudio&>(*adapter);
        EXPECT_EQ(network.show(nullptr, nullptr), nullptr);
        EXPECT_EQ(network.show(0, 0, 70), nullptr) << "there is no network's SDK";
    }
    auto& odeeo = *scene.Root().GetBelow<OdeeoAd>();
    odeeo.OnInitializationSuccess();
    EXPECT_TRUE(odeeo.isInit);
    odeeo.OnInitializationFailed(3, "no key");
    EXPECT_FALSE(odeeo.isInit);
    auto& audiomob = *scene.Root().GetBelow<AudiomobAd>();
    Object& banner = audiomob.object->AddChild("Banner");
    audiomob.eventSys = &banner;
    AdAudioHelper::hide();
    AdAudioHelper::close();
    EXPECT_FALSE(odeeo.object->IsShown() || banner.IsShown());

    // With a count of zero Audiomob loses its turns. Two asks are needed, because a rotation that
    // still alternated would give Odeeo for one of them.
    AdAudioHelper::CfCountShowAudioMob = 0;
    for (int i = 0; i < 2; ++i) EXPECT_EQ(helper.getAd()->typeAdAudio, AdAudioType::Odeeo);
}

// Canvases

class AdCanvases : public OtherAds {
  protected:
    // Loads the canvases into a launched SDK and gives them a few frames to start. It must run
    // before Network, which follows root, and root is null until then.
    void Build() {
        Launch();
        root = Instantiate("sdk/ad-canvases.yaml", scene.Root());
        Wait(0.1);
    }
    BaseAdCanvas& Network(const char* name) const { return *root->Find(name)->Get<BaseAdCanvas>(); }
    Object* root = nullptr;
};

TEST_F(AdCanvases, OnlyARealConsentStringIsStoredAndHandedOn) {
    Build();
    std::string log;
    ListenToLog([&](LogLevel, std::string_view text) { log += text; });
    // The refused cases come first, because the log and the setting carry over from one to the
    // next. Five characters are too short even with state 1, six are refused with state 0, and
    // only six with state 1 are stored and passed to the adapter.
    for (auto [state, text, stored] : {std::tuple{1, "12345", ""}, {0, "123456", ""}, {1, "123456", "123456"}}) {
        GameAdsHelperBridge::CBRequestGDPR(state, text);
        EXPECT_EQ(settings.GetText("mem_iab_tcv2"), stored);
        // The first character of the expected text is zero only when that text is empty, so this
        // asks for the log line exactly when something was stored.
        EXPECT_EQ(log.find("adcv google onCMPOK=123456") != log.npos, *stored != 0);
    }
    // The listener refers to the local log, so it has to be removed before that goes out of scope.
    ListenToLog({});
}

TEST_F(AdCanvases, PoolsHaveTheirNetworksLimitsAndPreferALoadedBillboard) {
    Build();
    EXPECT_FALSE(AdCanvasHelper::GenAd({}));
    // The two networks differ in the sizes they serve: Google has the 32x5 board and not the
    // default size, Gadsme the default size and not 32x5.
    EXPECT_FALSE(Network("Gadsme").getAdsWithType({.size = AdCanvasSize::Size32x5}));
    EXPECT_TRUE(Network("Google").getAdsWithType({.size = AdCanvasSize::Size32x5}));
    EXPECT_FALSE(Network("Google").getAdsWithType({}));

    // Takes boards until the pool answers null, which shows that it stops at its limit and does
    // not grow. All fifteen stay in use until FreeAll.
    std::vector<BaseAdCanvasObject*> boards;
    while (auto board = Network("Gadsme").getAdsWithType({})) boards.push_back(board);
    ASSERT_EQ(boards.size(), 15u);
    EXPECT_FALSE(boards[7]->listAdInfo[0].mesh->IsEnabled());
    // Board 7 lies in the middle, so a pool that simply gave out its first or last free board
    // would not return it below. It keeps its loaded state while it is free, and that is why it is
    // preferred.
    boards[7]->OnAdLoaded(0);
    EXPECT_TRUE(boards[7]->listAdInfo[0].mesh->IsOn());
    AdCanvasHelper::FreeAll();
    EXPECT_FALSE(boards[7]->object->IsActive());
    EXPECT_EQ(Network("Gadsme").getAdsWithType({}), boards[7]);

    // The frame has two separate reasons to be hidden, the billboards and the default picture.
    // Each is switched on and off again by itself.
    const auto isFrameShown = [&] { return boards[7]->listObBoard[0]->IsShown(); };
    EXPECT_TRUE(isFrameShown());
    boards[7]->hideBillboards(true);
    EXPECT_FALSE(isFrameShown());
    boards[7]->hideBillboards(false);
    boards[7]->hideDefault(true);
    EXPECT_FALSE(isFrameShown());
    boards[7]->hideDefault(false);
    AdCanvasHelper::FreeAd(*boards[7]);
    EXPECT_FALSE(boards[7]->object->IsActive());

    // Before loading, a Gadsme mesh is disabled, but an Adverty mesh stays enabled and is moved
    // far out of sight instead.
    auto& parked = *Network("Adverty").getAdsWithType({})->listAdInfo[0].mesh;
    EXPECT_EQ(std::pair(parked.IsEnabled(), parked.object->LocalPosition().x), std::pair(true, -10000.f));
}

TEST_F(AdCanvases, ClicksNeedTheMakersLeaveAndACamera) {
    Build();
    Object& eye = scene.Root().AddChild("Eye");
    auto& camera = eye.Add<Camera>();
    AdCanvasHelper::OnChangeCamera(&camera);
    EXPECT_EQ(Network("Google").mainCamera.Get(), &camera);
    EXPECT_TRUE(BaseAdCanvas::PointInCameraView(camera.View().Center(), camera));
    // One unit to the right of the view's far corner is already outside.
    EXPECT_FALSE(BaseAdCanvas::PointInCameraView(camera.View().max + Vector2{1, 0}, camera));
    // The mask goes from 255 to 0 to show that a repeated InitClick also takes the permission away
    // again.
    for (int mask : {255, 0}) {
        settings.SetInt("cf_adcanvas_click", mask);
        AdCanvasHelper::InitClick(true, 7, "Hud");
        EXPECT_EQ(Network("Google").isEnableClick, mask > 0);
    }
    EXPECT_EQ(AdCanvasHelper::Instance->nameUiObIgnore, "Hud");
}

TEST_F(AdCanvases, OnlyTheExcludedNetworkIsSkipped) {
    // Static because the member function of a local struct cannot use the ordinary local variables
    // of the test.
    static std::vector<AdCanvasType> asked;
    struct Asked : BaseAdCanvas {
        BaseAdCanvasObject* genAd(const AdCanvasRequest&) override {
            asked.push_back(TypeAdCanvas);
            return nullptr;
        }
    };
    // The hub is put together outside the scene and adopted when complete, so the types and the
    // adapter list are set before its first frame.
    auto hub = std::make_unique<Object>("Canvases");
    auto& helper = hub->Add<AdCanvasHelper>();
    for (auto type : {AdCanvasType::GadsMe, AdCanvasType::AdVerty}) {
        auto& adapter = hub->Add<Asked>();
        adapter.TypeAdCanvas = type;
        helper.listAdRes.push_back(&adapter);
    }
    scene.Root().Adopt(std::move(hub));
    Wait(0.1);
    AdCanvasHelper::GenAd({}, AdCanvasType::GadsMe);
    // The exchange also empties the static list, so a repeated run of the test starts from
    // nothing.
    EXPECT_EQ(std::exchange(asked, {}), std::vector{AdCanvasType::AdVerty});
}

TEST_F(AdCanvases, ABillboardFollowsAndFacesItsTarget) {
    Build();
    Object& target = scene.Root().AddChild("Target");
    auto& board = *Network("Gadsme").getAdsWithType(
        {.pos = {-2, 0, 2}, .target = &target, .stateLoockat = LookAt::Once, .isFollowY = true});
    // A target height of 0.9 leaves the board at 0. At height 3 the board sets off, has covered
    // half the way after 0.2 seconds and is within 0.1 of it a second later, so it glides and does
    // not jump.
    target.SetPosition({0, 0.9f});
    Wait(0.2);
    EXPECT_EQ(board.object->Position().y, 0);
    target.SetPosition({5, 3});
    Wait(0.2);
    EXPECT_NEAR(board.object->Position().y, 1.5, 0.01);
    Wait(1);
    EXPECT_NEAR(board.object->Position().y, 3, 0.1);
    // The board was placed 2 across and 2 deep from the target, which gives 45 degrees. The angle
    // still holds after the target has moved to x 5.
    EXPECT_NEAR(board.object->LocalAngles().y, 45, 0.01);

    // Scaling twice must give the same result as scaling once, since the scale applies to the
    // original size. A scale that built up would double the width and triple the height again.
    for (int i = 0; i < 2; ++i) board.setScaleAd({2, 3});
    EXPECT_EQ(board.object->Find("Face")->LocalScale(), (Vector2{4, 3}));
    EXPECT_EQ(board.object->Find("Frame")->LocalPosition(), (Vector2{0, 3}));
}

TEST_F(AdCanvases, AClickIsLoggedAndVetoesTheAppOpenAdByItsBit) {
    settings.SetInt("cf_adcanvas_click", 1);
    Build();
    // A reference, so each check below reads the flag as it is at that moment.
    const bool& isAllowed = GameHelper::Instance->isAlowShowAppOpenAd;
    Network("Google").onclick();
    EXPECT_TRUE(isAllowed);
    Network("AdInMo").onclick();
    // The veto is still in force 3.4 seconds after the click and is over by 3.6. The Google click
    // before it left the flag alone.
    Wait(3.4);
    EXPECT_FALSE(isAllowed);
    Wait(0.2);
    EXPECT_TRUE(isAllowed);
    EXPECT_EQ(events.Count("Google_onclick") + events.Count("AdInMo_onclick"), 2);
}

TEST_F(AdCanvases, DefaultPicturesAndPlacementIdsTakeTurns) {
    // Entries are separated by #, and a semicolon sets the pictures of an entry apart from its
    // store address. The stored index 3 wraps to the first of the three entries, so the four
    // requests meet width 3, the missing picture, width 5 and width 3. The missing one calls
    // nobody back, which leaves three widths.
    settings.SetText("adcanvas_v1_6x5", Picture(3) + ",b;store#" + server.Url("/missing") + "#" + Picture(5));
    settings.SetInt("adcanvas_6x5_idx", 3);
    Build();
    std::vector<int> widths;
    for (int i = 0; i < 4; ++i) {
        AdCanvasHelper::Instance->getTTDefault(AdCanvasSize::Size6x5, [&](auto got) { widths.push_back(got->width); });
        Wait(0.2);
    }
    EXPECT_EQ(widths, (std::vector{3, 5, 3}));
    EXPECT_EQ(AdCanvasHelper::Instance->defaultAds[0].urlStore, "store");

    for (auto id : {"a", "b", "a"}) EXPECT_EQ(Network("Bidstack").getPlacementId(BidstackPlacementType::P_300x250), id);
    // A placement type without ids gives nothing, rather than an id of another type.
    EXPECT_FALSE(Network("Bidstack").getPlacementId(BidstackPlacementType::P_V4x3));
}

// The maker's own full-screen ads

TEST_F(OtherAds, AnOwnAdHoldsBackItsCloseButtonAndReportsItsEndOnce) {
    Launch();
    Object& view = *Instantiate("sdk/own-ads.yaml", scene.Root())->Find("OpenAd");
    auto& popup = *view.Get<PopupMyOpenAds>();
    std::vector<int> states;
    // A web address is opened as it stands, while a bare package name is turned into a market
    // link.
    for (auto [id, address] : {std::pair{"https://example.org/a", "https://example.org/a"},
                               {"httpd.game", "market://details?id=httpd.game"}}) {
        MyOpenAdsOb ad;
        // The ad goes through its text form and back, so the popup works with what survives
        // storing.
        ASSERT_TRUE(ad.fromString(MyOpenAdsOb{7, "picture", id, {}}.ToString()));
        popup.initAds(ad, [&](int state) { states.push_back(state); });
        view.Show();
        // The hold lasts until the end of each pass. The close button's three seconds have to run
        // out in spite of it.
        TimeHold hold{"the test"};
        Wait(2.9);
        EXPECT_FALSE(popup.btClose->interactable);
        Wait(0.2);
        EXPECT_TRUE(popup.btClose->interactable);
        Click("Content");
        EXPECT_EQ(Opened(address), 1);
    }
    // Showing and destroying the view after the ad has ended adds no state, so the list keeps one
    // pair for each of the two ads.
    view.Show();
    view.Destroy();
    Wait(0.1);
    EXPECT_EQ(states, (std::vector{1, 2, 1, 2}));
}

TEST_F(OtherAds, AStaticAdDownloadsItsPictureAndOpensOnlySafeLinks) {
    Launch();
    auto& popup = *Instantiate("sdk/own-ads.yaml", scene.Root())->GetBelow<MyOpenAdsStaticCtrl>();
    popup.isClose = false;
    popup.object->Show();
    for (auto [link, opened] : {std::pair{"file:///etc/passwd", 0}, {"market://details?id=a.b", 1}}) {
        // Each initAds starts the wait for the close button anew: in the second pass Dismiss is
        // hidden again until three seconds have gone by. The click on the file link opens nothing,
        // the market link opens once.
        popup.initAds(true, Picture(3), link);
        Wait(2.9);
        EXPECT_TRUE(popup.imgBg->art);
        EXPECT_FALSE(Shown("Dismiss"));
        Wait(0.2);
        EXPECT_TRUE(Shown("Dismiss"));
        Click("Poster");
        EXPECT_EQ(Opened(link), opened);
    }
}

// Native slots

class NativeSlots : public OtherAds {
  protected:
    void SetUp() override {
        OtherAds::SetUp();
        std::vector<PromoGameOb> games(2);
        games[0].name = "one";
        games[1].name = "two";
        for (auto& game : games) {
            game.pkg = "com." + game.name;
            game.imgH = Picture(8);
            game.setImg(Picture(4));
        }
        // The promotions are stored before the launch, so they are in place when the first slot
        // asks for one.
        PromoList::Store(games);
        Launch();
    }
    // Builds a slot from the shipped view and adds the wrapper with the given YAML fields; fields
    // left out keep their defaults.
    static AdsNativeWrapper& Slot(const std::string& fields = "") {
        const std::string yaml =
            "{object: Slot, from: views/pieces/native-ad.yaml, components: [AdsNativeWrapper: {" + fields + "}]}";
        return *scene.Root().Adopt(BuildObject(Data::Parse(yaml, "test.yaml"), "")).Get<AdsNativeWrapper>();
    }
    // Gives empty text while the ad object is off, so an empty headline means that nothing is on
    // show.
    static std::string Headline(const AdsNativeWrapper& slot) {
        return slot.adNativeObject->IsOn() ? slot.adNativeObject->headlineTxt->text : "";
    }
    static bool TakesClicks(const AdsNativeWrapper& slot) { return slot.adNativeObject->Get<Button>()->IsOn(); }
};

TEST_F(NativeSlots, APromotionFillsTheSlotIsRefreshedAndLeadsToTheStore) {
    auto& slot = Slot("timeRefresh: 10, timeDelayShow: 3");
    Wait(2.9);
    EXPECT_EQ(Headline(slot), "");
    Wait(0.5);
    EXPECT_EQ(Headline(slot), "one");
    EXPECT_TRUE(slot.adNativeObject->iconImg->art && slot.adNativeObject->contentImg->art);
    // The ad appeared after about 3 seconds. One refresh period of 10 has passed at 22.4 seconds
    // and "one" is still there; "two" has come by 24.9, so the change falls near 3 + 2 × 10.
    Wait(19);
    EXPECT_EQ(Headline(slot), "one");
    Wait(2.5);
    EXPECT_EQ(Headline(slot), "two");
    Click("View");
    EXPECT_EQ(Opened("market://details?id=com.two"), 1);
    EXPECT_FALSE(GameHelper::Instance->isAlowShowAppOpenAd);
}

TEST_F(NativeSlots, NoPromotionComesToASlotThatIsForbiddenFilledOrGone) {
    auto &forbidden = Slot("placement: nt_shop, defaultShow: 0"), &filled = Slot(), &gone = Slot();
    // A single frame lets the slots start but does not yet bring a promotion. In that gap one slot
    // gets a network's ad and another is destroyed, and the promotion must then reach neither. The
    // reference gone is not usable after this.
    Wait(1 / 60.0);
    filled.onLoadResult(AD_LOAD_OK);
    gone.object->Destroy();
    Wait(1);
    EXPECT_EQ(Headline(forbidden), "");
    EXPECT_FALSE(filled.adNativeObject->contentImg->art);
}

TEST_F(NativeSlots, WithoutACoordinatorNothingIsAsked) {
    Shown("Ads")->Destroy();
    Wait(0.1);
    // The callback queue is added on its own object, so the slot starts with a queue but without a
    // coordinator.
    scene.Root().AddChild("Queue").Add<AdsProcessCB>();
    auto& slot = Slot();
    Wait(1);
    EXPECT_EQ(Headline(slot), "");
}

TEST_F(NativeSlots, OnlyTheNewestLayerTakesClicks) {
    // The third slot joins layer 2, which already exists, and so does not make it the newest; the
    // slot in between stays on top. Once that is hidden, both slots of layer 2 take clicks
    // together.
    auto &first = Slot("layerObject: 2"), &alone = Slot(), &joining = Slot("layerObject: 2");
    Wait(1);
    const auto clicks = [&] { return std::tuple(TakesClicks(first), TakesClicks(alone), TakesClicks(joining)); };
    EXPECT_EQ(clicks(), std::tuple(false, true, false));
    alone.object->Hide();
    EXPECT_EQ(clicks(), std::tuple(true, false, true));
}

}  // namespace
