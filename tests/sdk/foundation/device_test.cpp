// GameHelper with the device's stand-in, the layout helpers and the developers' aids.
#include <filesystem>

#include "engine/graphics/camera.h"
#include "engine/screen/display.h"
#include "engine/screen/screen.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"
#include "sdk/foundation/debug/debug_tools.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/device/game_helper_android.h"
#include "sdk/foundation/device/layout_helpers.h"
#include "sdk/foundation/device/plugin_util.h"
#include "sdk/foundation/game_res.h"
#include "sdk/foundation/singleton.h"
#include "tests/support/scripted_ads.h"
#include "tests/support/sdk_root_test.h"

namespace {

// Place parses YAML into an object and hands it to the scene's root, which owns it from then on.
// Press holds a key for 0.02 seconds and waits as long after letting go, so that frames see it
// both down and up.
class SdkDevice : public SdkRootTest {
  protected:
    static Object& Place(std::string_view yaml) {
        return scene.Root().Adopt(BuildObject(Data::Parse(yaml, "test"), ""));
    }
    static void Press(const std::string& key) {
        input.Key(key, true);
        Wait(0.02);
        input.Key(key, false);
        Wait(0.02);
    }
};

TEST_F(SdkDevice, CountryAndAdvertisingIdAreAskedForUntilTheyAreStored) {
    std::string log;
    // Collects the log lines of the start, so that the advertising id can be shown to be absent
    // from them once it is known.
    ListenToLog([&](LogLevel, std::string_view line) { log += line; });
    Services::country = "VN";
    Launch();
    Wait(0.1);
    EXPECT_EQ(GameHelper::Instance->countryCode, "vn");
    EXPECT_EQ(events.Count("check_isvna1vn_1"), 1);
    EXPECT_EQ(Called("isVn"), 0);
    // The country is already in use here but not stored yet, which is why the longer wait follows
    // before the second launch.
    EXPECT_FALSE(settings.Has("mem_countryCode"));
    Wait(0.5);
    ListenToLog({});
    const std::string id = GameHelper::Instance->AdsIdentify, deviceId = GameHelper::Instance->deviceid;
    EXPECT_EQ(id.size(), 36u);
    EXPECT_EQ(log.find(id), log.npos);

    // Now the values come from the settings: the plugin is asked for neither of them, and all
    // three are the same as before.
    Launch();
    Wait(0.1);
    EXPECT_EQ(Called("getDetectedCountryCode") + Called("getAdsIdentify"), 0);
    EXPECT_EQ(std::tuple(GameHelper::Instance->countryCode, GameHelper::Instance->AdsIdentify,
                         GameHelper::Instance->deviceid),
              std::tuple("vn", id, deviceId));

    // Each stored id has a companion entry for the machine that it belongs to. With another
    // machine's name there, as after copying the settings, the ids are not reused and new ones are
    // made.
    for (auto key : {"stand_in_device_id", "stand_in_advertising_id"})
        settings.SetText(std::string(key) + "_machine", "the one that they were copied from");
    Launch();
    Wait(0.5);
    EXPECT_EQ(GameHelper::Instance->AdsIdentify.size(), 36u);
    EXPECT_NE(GameHelper::Instance->AdsIdentify, id);
    EXPECT_NE(GameHelper::Instance->deviceid, deviceId);
}

TEST_F(SdkDevice, OnlyAnotherCountryConfiguresTheAdsAgain) {
    // Counts how often a network is told of a changed configuration, on top of the scripted
    // adapter's behaviour.
    struct CountingNetwork : ScriptedAdapter {
        int configured = 0;
        void onConfigChanged(bool) override { ++configured; }
    };
    AdScript script;
    int withoutForm = 0;
    // Counts the answers with state 0. The sum starts again below, so that those of the start
    // don't mix with the one for showCMP.
    GameAdsHelperBridge::CBRequestGDPR.Add(this, [&](int state, const std::string&) { withoutForm += state == 0; });
    Services::country = "TH";
    device.languageCode = "";
    Launch();
    auto& ads = scene.Root().AddChild("Network").Add<CountingNetwork>();
    ads.script = &script;
    AdsHelper::Instance->networks.Register(99, ads);
    Wait(1);
    EXPECT_EQ(events.Count("check_isvna2th_0"), 1);
    EXPECT_EQ(GameHelper::Instance->languageCode, "default");
    EXPECT_EQ(ads.configured, 1);
    // The plugin answers by a message to the receiver object. DE differs from the TH found at the
    // start, so the count goes from 1 to 2.
    Java::SendMessage(GameHelperAndroid::receiver, "HandleGetCountryCode", "DE");
    Wait(0.02);
    EXPECT_EQ(ads.configured, 2);

    withoutForm = 0;
    // The form was requested once during the start. Another showCMP returns false and answers its
    // listeners at once with state 0, without a second call to the plugin.
    EXPECT_FALSE(GameHelper::Instance->showCMP()) << "start-up has asked for the form";
    EXPECT_EQ(std::pair(Called("ShowconsentCMP"), withoutForm), std::pair(1, 1));
}

TEST_F(SdkDevice, ActionsReachThePluginInItsOrderOfArguments) {
    Launch();
    // Drops the calls made by the start, because the list is compared as a whole below.
    pluginCalls.clear();
    // Types outside the known ones fall back to one pattern: 7 and -1 both give 60, 35. The
    // Vibrate(0) after the setting is turned off leaves no call at all.
    for (int type : {0, 1, 7, -1}) GameHelper::Vibrate(type);
    GameHelper::ChangeSettingVibrate(false);
    GameHelper::Vibrate(0);
    // The delay comes first here but last in the plugin: (60, "title", "text") becomes
    // pushNoti(activity, "title", "text", 60).
    GameHelper::pushNotify(60, "title", "text");
    GameHelper::configAppOpenAd(30);
    GameHelper::Instance->cancelNoti("3,4");
    GameHelperAndroid::ScreenInfo();
    GameHelperAndroid::fixbugBanner();
    GameHelperAndroid::sendFlagCheckMaxAdsErr();
    // A file path, something that looks like a command-line option, a script and an address with a
    // line break in it: none of the four may show up among the plugin's calls.
    for (auto link : {"file:///etc/passwd", "--help", "javascript:go()", "https://a\nb"}) GameHelper::gotoLink(link);
    EXPECT_EQ(pluginCalls, (std::vector<std::string>{
                               "vibrate(android.app.Activity, 100, 200)", "vibrate(android.app.Activity, -1, 70)",
                               "vibrate(android.app.Activity, 60, 35)", "vibrate(android.app.Activity, 60, 35)",
                               "pushNoti(android.app.Activity, \"title\", \"text\", 60)", "configAppOpenAd(30, 0)",
                               "cancelNoti(android.app.Activity, \"3,4\")", "ScreenInfo(android.app.Activity)",
                               "fixBannerBug()", "cbCheckAdErr()"}));
    GameHelperAndroid::Share("body", "subject", "content://a", "image/png", true, "Share");
    EXPECT_EQ(std::pair(Called("putExtra"), Called("startActivity")), std::pair(3, 1));

    // The page name becomes part of an address, so its space must be escaped: "a b" ends as a%20b.
    GameHelper::openFanpage("a b");
    EXPECT_EQ(Called("parse(\"" + Services::fanpage_site.Get() + "/a%20b\")"), 1);
    EXPECT_EQ(GameHelper::getlinkStore(), "market://details?id=" + Services::package_id.Get());
    EXPECT_TRUE(GameHelper::getlinkHttpStore().ends_with("/store/apps/details?id=" + Services::package_id.Get()));
    EXPECT_EQ(GameHelper::getScreenWidth(), int(device.screenSize.x));
    EXPECT_GT(GameHelper::getFreeMem(), 0);
    EXPECT_EQ(GameHelperAndroid::getCountryCode(false), GameHelperAndroid::getDetectedCountryCode());
    EXPECT_FALSE(GameHelper::isRequestIDFA());
    EXPECT_TRUE(SdkUtil::genPlayerName().starts_with("Player_"));
    // A stored name takes precedence over a generated one that begins with "Player_".
    settings.SetText("mem_name_player", "Zoe");
    EXPECT_EQ(SdkUtil::genPlayerName(), "Zoe");

    Services::api_level = 33;
    EXPECT_EQ(SdkUtil::getAndroidBuildVersion(), 33);
    // Without its classes every Java call fails, and the helpers differ in how they take it: the
    // build version falls back to 0, rate swallows the error, and switchFlash passes JavaError on
    // to the caller.
    Java::ForgetClasses();
    EXPECT_EQ(SdkUtil::getAndroidBuildVersion(), 0);
    EXPECT_NO_THROW(GameHelper::rate());
    EXPECT_THROW(GameHelper::switchFlash(true), JavaError);
}

TEST_F(SdkDevice, AnEarlierVersionsLevelIsCarriedOverAndFreeNamesCountApart) {
    settings.SetInt("game_res_level", 40);
    // The higher of the old and the present level wins at launch. With 40 stored under the old
    // key, 25 is raised to 40 while 41 stays, so progress is never lowered.
    for (auto [before, after] : {std::pair(25, 40), {41, 41}}) {
        GameRes::SetLevel(Level_type::Normal, before);
        Launch();
        EXPECT_EQ(settings.GetInt("game_res_lv_normal"), after);
    }
    // A level named by text is counted apart from the one named by Level_type. Raising the text
    // "Normal" gives 2, which the empty name reads as well, while the typed level remains 41.
    GameRes::IncreaseLevel("Normal");
    EXPECT_EQ(std::tuple(GameRes::GetLevel("Normal"), GameRes::GetLevel(Level_type::Normal), GameRes::GetLevel("")),
              std::tuple(2, 41, 2));
}

TEST_F(SdkDevice, ASingletonIsFoundBeforeItWakesAndGoneWithItsObject) {
    struct Shop : Singleton<Shop> {};
    auto& object = scene.Root().AddChild("Shop");
    // Hidden before the component is added, so the singleton must be found without having woken.
    object.Hide();
    auto& shop = object.Add<Shop>();
    EXPECT_EQ(Shop::Instance(), &shop);
    scene.Clear();
    EXPECT_EQ(Shop::Instance(), nullptr);
    // Asking for an instance after the scene is cleared gives null and also reports an error,
    // which has to be taken here.
    ExpectErrors({"Instance doesn't exist"});
}

TEST_F(SdkDevice, CanvasAndCameraKeepToTheSafeArea) {
    device.screenSize = {1000, 2000};
    // The two points are opposite corners: the area reaches from y 120 to 1920 and is 1800 high.
    device.safeArea = {{0, 120}, {1000, 1920}};
    Launch();
    auto& world = Place(R"(
object: World
children:
  - {object: Eye, components: [Camera, Viewport: {at: [0.5, 0], size: [0.5, 0.5]}, CameraPropertyOverrider: {useFullSize: false}]}
  - {object: Page, box: {size: [1000, 2000]}, children: [{object: Safe, box: fill, components: [CanvasPropertyOverrider]}]}
)");
    Wait(0.02);
    // Of the page's 2000 units, the 80 beyond 1920 are cut off, but not the 120 at the other end,
    // which leaves 1920.
    EXPECT_FLOAT_EQ(world.FindBelow("Safe")->GetBox()->Size().y, 1920);
    // The viewport's fractions are taken of the safe area. Across, 0.5 to 1 of 1000 has its middle
    // at 750. Upwards, 0 to 0.5 of 1800 is 900 high, so its middle is 450, plus the 120 where the
    // area begins.
    const Vector2 middle = Camera::Main()->ToScreen({0, 0});
    EXPECT_NEAR(middle.x, 750, 0.01);
    EXPECT_NEAR(middle.y, 120 + 450, 0.01);
    CanvasPropertyOverrider::GetNavigationBarHeight();
    EXPECT_EQ(CanvasPropertyOverrider::navigationBarHeight, 120);
    bool isElsewhere = false;
    // The function runs on a thread other than the main one, so its result is read after a wait
    // rather than straight after the call.
    CanvasPropertyOverrider::RunOnAndroidUiThread([&] { isElsewhere = !IsMainThread(); });
    Wait(0.02);
    EXPECT_TRUE(isElsewhere);
}

TEST_F(SdkDevice, ImageChangeClampsHidesAndBlinks) {
    auto& lamp =
        Place("{object: Lamp, picture: dot, image: dot, components: [ImageChange: {listSprite: [dot, dot-on, glow]}]}");
    auto& changer = *lamp.Get<ImageChange>();
    std::vector<int> shown;
    changer.changeCallBack.Add(this, [&](int index) { shown.push_back(index); });
    changer.ChangeImage(-1);
    // Beyond the last of three sprites, so the index is held to 2.
    changer.ChangeImage(5);
    EXPECT_EQ(lamp.Get<Picture>()->art, changer.listSprite[2]);
    // With true as the second argument, an index past the list disables the Image instead of being
    // held to the last sprite.
    changer.ChangeAll(3, true);
    EXPECT_FALSE(lamp.Get<Image>()->IsEnabled());
    changer.FadeIn();
    Wait(0.7);
    // Blinking must stop here: the second that follows may add no further index to the list.
    changer.StopFade();
    Wait(1);
    EXPECT_EQ(shown, (std::vector{2, 1, 0, 1}));
    changer.SetColorAll({1, 0, 0, 1});
    EXPECT_EQ(lamp.Get<Picture>()->color, (Color{1, 0, 0, 1}));
}

TEST_F(SdkDevice, TheOverlaysReportAndTheKeysSaveScreenshots) {
    Screen screen;
    // The small window gives the screenshot a width that can be recognised: 108.
    display.SetWindowSize({108, 192});
    Launch();
    Place("{object: Eye, components: [Camera]}");
    Instantiate("views/Debug/Overlays.yaml", scene.Root());
    Wait(2);
    auto text = [](const char* name) { return Shown(name)->Get<Label>()->text; };
    // At the tests' steady 60 frames a second, one frame takes 1000 / 60 = 16.7 ms.
    EXPECT_EQ(text("Frames"), "16.7 ms (60 fps)");
    EXPECT_TRUE(text("Battery").starts_with("Battery Temp: "));
    EXPECT_NE(text("Ram").find("</b> Box ("), std::string::npos) << text("Ram");

    int width = 0;
    // The picture arrives by callback, so the width is compared after the key presses have let
    // some frames pass.
    sdk->Screenshot([&](const Bitmap& picture) { width = picture.width; });
    Press("space");
    const DateTime now = device.LocalTime();
    // Hour and minute are joined without leading zeros: at 9:05 the file is Res952.png, the last 2
    // being fixed here.
    EXPECT_TRUE(
        Bitmap::Load(Files::Home() + "/Image/Res" + std::to_string(now.hour) + std::to_string(now.minute) + "2.png"));
    EXPECT_EQ(settings.GetInt("image"), 1);
    Press("f3");
    EXPECT_FALSE(std::filesystem::is_empty(Files::Home() + "/Screenshots"));
    EXPECT_EQ(width, 108);
    EXPECT_GT(TextureBytes(), 0);

    // Placed alone, without the shared view, each overlay has to provide its own Overlay/Text
    // label. The objects share one name, so each is destroyed and given time to go before the next
    // is looked up by that name.
    for (std::string overlay : {"MemoryStatsDisplay", "BatteryTemperature", "ShowRAMUsage", "FPSController"}) {
        Place("{object: Alone, components: [" + overlay + "]}");
        Wait(1.1);
        EXPECT_NE(Shown("Alone")->Find("Overlay/Text")->Get<Label>()->text, "") << overlay;
        Shown("Alone")->Destroy();
        Wait(0.1);
    }
    scene.Clear();
    screen.painter.Close();
}

TEST_F(SdkDevice, TheLayoutTrialsAndThePictureListRun) {
    // One object carries four components that use its children. The Sheet is the model for the
    // pages, the Strip holds what is moved, and the Mark is the object that follows and also the
    // picture for the list.
    auto& trial = Place(R"(
object: Trial
box: {size: [300, 500]}
components:
  - TestPage: {content: self, pagePrefab: Sheet, tagPrefab: Strip, pageCount: 3, moveSpeed: 1000}
  - Test: {contentRect: Strip, viewportRect: self, objectToFollow: Mark}
  - RefreshLayoutGroup: {refreshOnEnable: true}
  - GenAssetBundle
children:
  - {object: Sheet, hidden: true, box: {size: [200, 700]}}
  - {object: Strip, box: center}
  - {object: Mark, hidden: true, picture: dot}
)");
    for (auto key : {"a", "d", "d", "d"}) Press(key);
    Wait(1);
    // After one "a" and three "d" the strip rests on the third page. Page 1 lies 500 to the left
    // of it, so neighbouring pages are 250 apart.
    EXPECT_NEAR(Shown("Page 3")->Position().x, 0, 0.01);
    EXPECT_NEAR(Shown("Page 1")->Position().x, -500, 0.01);
    EXPECT_NEAR(trial.Find("Mark")->LocalPosition().y, 100, 0.01);

    auto& list = *trial.Get<GenAssetBundle>();
    list.GenerateAssetBundle();
    // The steps build on each other: the binds record where a sprite is used, as an object path,
    // and GetSpriteBinds then fills the sprite list from them. The hidden Mark is found too.
    list.GenerateSpriteBinds();
    ASSERT_EQ(list.binds.size(), 1u);
    EXPECT_EQ(list.binds[0].objectPathOrId, "Trial/Mark");
    list.GetSpriteBinds();
    EXPECT_EQ(list.sprites, std::vector{list.binds[0].sprite});
}

}  // namespace
