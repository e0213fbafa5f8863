// The simulated plugin in each network's own words. These tables are written apart from the bridges' on purpose: a
// slip on either side fails a test. The settings that steer taps are missing, so that handing one over is an error.
#include "sdk/stand_ins/ad_plugin.h"

#include <cmath>

#include "sdk/ads/base/ads_process_cb.h"
#include "sdk/ads/networks/max_plugin.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/stand_ins/simulated_network.h"
#include "sdk/stand_ins/stand_ins.h"

namespace {

using enum AdPluginControls::Event;
using Callback = SimulatedNetwork::Callback;
using Network = std::shared_ptr<SimulatedNetwork>;
using Text = const std::string&;

bool IsFailure(const Callback& callback) { return callback.event == LoadFailed || callback.event == ShowFailed; }
// Meant for the two failures alone: any event but LoadFailed gets "not ready".
const char* ErrorOf(const Callback& callback) { return callback.event == LoadFailed ? "no fill" : "not ready"; }

// Callbacks

/// AdMob, Facebook and the maker's MAX plugin: one method for each event, led by the kind's code.
void SendCoded(const JavaObject& proxy, const Callback& callback) {
    // A kind that is not listed makes `at` throw, so a new kind needs its code here before it can
    // send events.
    static const std::map<AdKind, int> codes = {
        {AdKind::Banner, 0},       {AdKind::CollapseBanner, 1}, {AdKind::RectBanner, 2}, {AdKind::NativeFull, 3},
        {AdKind::Full, 4},         {AdKind::Gift, 5},           {AdKind::NtCl, 6},       {AdKind::OpenAd, 7},
        {AdKind::BnNt, 10},        {AdKind::FullRwInter, 11},   {AdKind::FullRwRw, 12},  {AdKind::RectNt, 13},
        {AdKind::NativeIcFull, 30}};
    // The event is the index, so the names must stand in the order of AdPluginControls::Event. The
    // same goes for the two tables in SendByKind and the one in EventOf.
    constexpr const char* methods[] = {"onLoaded",    "onLoadFail", "onShowed",   "onShowFail", "onImpresstion",
                                       "onPaidEvent", "onClick",    "onRewarded", "onDismissed"};
    const auto& [ad, event, adSource, revenue] = callback;
    const bool isFacebook = ad.network == AdCode::Facebook, isMax = ad.network == AdCode::MaxMy;

    JavaArguments values{codes.at(ad.kind), ad.placement, ad.unit};
    // A failed load has no source, and Facebook names one only when it is paid. A failed show is
    // thus code, placement, unit, source and error for AdMob, but code, placement, unit and error
    // for Facebook.
    if (event == Paid || (event != LoadFailed && !isFacebook)) values.push_back(adSource);
    // MAX has the source before the unit in this one event. The swap needs the fourth value, which
    // the line above has added.
    if (event == Shown && isMax) std::swap(values[2], values[3]);
    if (IsFailure(callback)) values.push_back(ErrorOf(callback));
    // MAX takes the revenue as it is, in the last of eight arguments.
    if (event == Paid && isMax) values.insert(values.end(), {"format", "", "", revenue});
    // The others take whole numbers: a revenue of 0.002 is 2000000 for AdMob and 2000 for
    // Facebook. Rounding matters because a product can fall just short of the whole number, and
    // the cast alone would cut it down by one.
    if (event == Paid && !isMax)
        values.insert(values.end(), {1, "USD", int64_t(std::round(revenue * (isFacebook ? 1e6 : 1e9)))});
    proxy.Invoke(methods[event], values);
}

/// myTarget and Yandex: one method for each kind and event.
void SendByKind(const JavaObject& proxy, const Callback& callback) {
    // nullptr marks an event for which the interface has no method. Methods are found by their
    // text, so the spelling counts: "Impression" for banners, "Impresstion" for full-screen ads.
    constexpr const char* ofBanner[] = {"Loaded",    "LoadFail", "Open",  nullptr, "Impression",
                                        "PaidEvent", "Click",    nullptr, "Close"};
    constexpr const char* ofFullScreen[] = {"Loaded",    "LoadFail", "Showed", "FailedToShow", "Impresstion",
                                            "PaidEvent", "Click",    "Reward", "Dismissed"};
    const AdKind kind = callback.ad.kind;
    const char* ending = (kind == AdKind::Banner ? ofBanner : ofFullScreen)[callback.event];
    // Full-screen ads have a name for the reward in the table, but it is sent for gifts alone.
    if (!ending || (callback.event == Reward && kind != AdKind::Gift)) return;

    JavaArguments values;
    // The method's name tells the kind, and neither placement nor unit is passed. Events other
    // than failures and payments have no arguments at all.
    if (IsFailure(callback)) values = {ErrorOf(callback)};
    // A revenue of 0.002 is sent as 2000.
    if (callback.event == Paid) values = {1, "USD", int64_t(std::round(callback.revenue * 1e6))};
    const std::string word = kind == AdKind::Banner ? "Banner" : kind == AdKind::Gift ? "Gift" : "Full";
    // A dismissed gift calls "onGiftDismissed", a dismissed banner "onBannerClose".
    proxy.Invoke("on" + word + ending, values);
}

// Calls

void DefineLoad(JavaObject& plugin, Network network, AdKind kind, Text word) {
    // The call outlives this function, so it copies the shared pointer. The calls of one plugin
    // share its network in this way and keep it alive.
    plugin.Define("load" + word, [=](Text placement, Text unit) { network->Load(kind, placement, unit); });
}

void DefineOpenAd(JavaObject& plugin, Network network) {
    DefineLoad(plugin, network, AdKind::OpenAd, "OpenAd");
    plugin.Define("showOpenAd", [=](Text placement) { return network->ShowFullScreen(AdKind::OpenAd, placement); });
}

void DefineFullScreenNatives(JavaObject& plugin, Network network) {
    // This helper is used up before the function returns and may capture by reference. The calls
    // that it defines stay in the plugin and must copy.
    const auto define = [&](AdKind kind, Text word) {
        DefineLoad(plugin, network, kind, word);
        // Parameters without a name have no effect here, but they belong to the signature that the
        // bridge calls.
        plugin.Define("show" + word,
                      [=](Text placement, bool, int, int) { return network->ShowFullScreen(kind, placement); });
    };
    define(AdKind::NativeFull, "NativeFull");
    define(AdKind::NativeIcFull, "NativeIcFull");
}

void DefineAdmobBanners(JavaObject& plugin, Network network) {
    // Without canDestroy the plugin gets no destroy method for the view, as with "RectNt" and
    // "NativeCl".
    const auto defineView = [&](AdKind kind, Text word, bool canDestroy) {
        plugin.Define("hide" + word, [=] { network->HideView(kind); });
        if (canDestroy) plugin.Define("destroy" + word, [=] { network->DestroyView(kind); });
    };
    const auto defineStrip = [&](AdKind kind, Text word) {
        defineView(kind, word, true);
        plugin.Define("load" + word, [=](Text placement, Text unit, bool) { network->Load(kind, placement, unit); });
        // A strip can be shifted sideways only, so the last value of its place, the vertical
        // shift, is 0.
        const auto show = [=](Text placement, int pos, int width, int maxH, int, bool, float dx) {
            return network->ShowView(kind, placement, {pos, float(width), float(maxH), dx, 0});
        };
        // BnNt has two more parameters after dx. Its method drops them and hands the rest to the
        // common one, while the other strips leave here.
        if (kind != AdKind::BnNt) return void(plugin.Define("show" + word, show));
        plugin.Define("show" + word, [=](Text placement, int pos, int width, int maxH, int orien, bool iPad, float dx,
                                         float, int) { return show(placement, pos, width, maxH, orien, iPad, dx); });
    };
    defineStrip(AdKind::Banner, "Banner");
    defineStrip(AdKind::CollapseBanner, "BannerCl");
    defineStrip(AdKind::BnNt, "BnNt");

    defineView(AdKind::RectBanner, "BannerRect", true);
    DefineLoad(plugin, network, AdKind::RectBanner, "BannerRect");
    // Unlike a strip, a rectangle takes both shifts and a fractional width.
    plugin.Define("showBannerRect", [=](Text placement, int pos, float width, int maxH, float dx, float dy) {
        return network->ShowView(AdKind::RectBanner, placement, {pos, width, float(maxH), dx, dy});
    });

    defineView(AdKind::RectNt, "RectNt", false);
    DefineLoad(plugin, network, AdKind::RectNt, "RectNt");
    plugin.Define("showRectNt", [=](Text placement, int pos, int, float width, float height, float dx, float dy) {
        return network->ShowView(AdKind::RectNt, placement, {pos, width, height, dx, dy});
    });

    defineView(AdKind::NtCl, "NativeCl", false);
    plugin.Define("loadNativeCl",
                  [=](Text placement, Text unit, int) { network->Load(AdKind::NtCl, placement, unit); });
    plugin.Define("showNativeCl", [=](Text placement, int pos, int width, float dx, bool, bool) {
        // Without a loaded ad the answer is false and ShowView is not called. The other views go
        // to ShowView without this question.
        return network->Has(AdKind::NtCl, placement) &&
               network->ShowView(AdKind::NtCl, placement, {pos, float(width), 0, dx, 0});
    });
}

void DefineAdmob(JavaObject& plugin, Network network) {
    // These three settings are accepted and change nothing in the simulation.
    plugin.Define("setTestDevices", [](Text) {});
    plugin.Define("targetingAdContent", [](bool, bool, int) {});
    plugin.Define("setTypeBnnt", [](bool) {});
    DefineOpenAd(plugin, network);
    DefineFullScreenNatives(plugin, network);
    DefineAdmobBanners(plugin, network);

    // These three kinds have a second parameter in their show method. The gift has none, so it is
    // defined by itself below.
    const auto defineInterstitial = [&](AdKind kind, Text word) {
        DefineLoad(plugin, network, kind, word);
        plugin.Define("show" + word, [=](Text placement, int) { return network->ShowFullScreen(kind, placement); });
    };
    defineInterstitial(AdKind::Full, "Full");
    defineInterstitial(AdKind::FullRwInter, "FullRwInter");
    defineInterstitial(AdKind::FullRwRw, "FullRwRw");
    DefineLoad(plugin, network, AdKind::Gift, "Gift");
    plugin.Define("showGift", [=](Text placement) { return network->ShowFullScreen(AdKind::Gift, placement); });
    plugin.Define("clearCurrFull", [=](Text placement) { network->Forget(AdKind::Full, placement); });
    plugin.Define("clearCurrGift", [=](Text placement) { network->Forget(AdKind::Gift, placement); });
}

void DefineFacebook(JavaObject& plugin, Network network) {
    plugin.Define("setTestDevices", [](Text) {});
    DefineFullScreenNatives(plugin, network);
}

void DefineMaxMy(JavaObject& plugin, Network network) {
    plugin.Define("setTestDevices", [](Text) {});
    DefineOpenAd(plugin, network);
    DefineLoad(plugin, network, AdKind::NativeFull, "NativeFull");
    // The arguments differ from those of AdMob and Facebook, which have a flag before the two
    // numbers, so DefineFullScreenNatives does not fit here.
    plugin.Define("showNativeFull",
                  [=](Text placement, int, int) { return network->ShowFullScreen(AdKind::NativeFull, placement); });
}

// These plugins know no placements. Each kind uses one fixed placement in all its calls, so that
// loading, showing and clearing meet the same ad.
void DefineByKind(JavaObject& plugin, Network network) {
    plugin.Define("addTestDevice", [](Text) {});
    plugin.Define("setTestMode", [](bool) {});
    // To move the banner is to show it at another place, so setBannerPos and showBanner share
    // this.
    const auto place = [=](int pos, int width, float dx) {
        network->ShowView(AdKind::Banner, "", {pos, float(width), 0, dx, 0});
    };
    plugin.Define("setBannerPos", place);
    // There is no separate load method for banners: this call states the place and then loads. The
    // result of ShowView is dropped, and what follows is told by events.
    plugin.Define("showBanner", [=](Text unit, int pos, int width, int, bool, float dx) {
        place(pos, width, dx);
        network->Load(AdKind::Banner, "", unit);
    });
    plugin.Define("hideBanner", [=] { network->HideView(AdKind::Banner); });

    const auto define = [&](AdKind kind, Text word) {
        plugin.Define("load" + word, [=](Text unit) { network->Load(kind, "", unit); });
        plugin.Define("show" + word, [=] { return network->ShowFullScreen(kind, ""); });
        plugin.Define("clearCurr" + word, [=] { network->Forget(kind, ""); });
    };
    define(AdKind::Full, "Full");
    define(AdKind::Gift, "Gift");
}

struct JavaPlugin {
    int network;
    const char *package, *name;
    void (*defineCalls)(JavaObject&, Network);
    void (*send)(const JavaObject&, const Callback&);
};
constexpr JavaPlugin javaPlugins[] = {
    {AdCode::Admob, "voruri.plugin.myads.adsmob.", "AdsAdmobMy", DefineAdmob, SendCoded},
    {AdCode::Facebook, "voruri.plugin.myads.adsfb.", "AdsFbMy", DefineFacebook, SendCoded},
    {AdCode::MaxMy, "voruri.plugin.myads.adsmax.", "AdsMaxMy", DefineMaxMy, SendCoded},
    {AdCode::MyTarget, "voruri.plugin.myads.mytarget.", "AdsMyTarget", DefineByKind, SendByKind},
    {AdCode::Yandex, "voruri.plugin.myads.myyandex.", "AdsMyYandex", DefineByKind, SendByKind},
};

JavaObject Construct(const JavaPlugin& type, const JavaObject& activity, const JavaObject& proxy) {
    const std::string package = type.package;
    // The interface's name is the class's with "IF" before its last part, as in
    // "voruri.plugin.myads.adsmob.IFAdsAdmobMy". This is why the package ends in a dot.
    if (activity != Java::Activity() || proxy.ClassName() != package + "IF" + type.name)
        throw JavaError("it takes the activity and its own callback interface");
    JavaObject plugin(package + type.name);
    plugin.Define("Initialize", [] {});
    plugin.Define("setLog", [](bool) {});
    const auto send = [send = type.send, proxy](const Callback& callback) { send(proxy, callback); };
    // Each constructed plugin has a network of its own, so a second one does not share the ads of
    // the first.
    type.defineCalls(plugin, std::make_shared<SimulatedNetwork>(type.network, send));
    return plugin;
}

// MAX's own interface

class SimulatedMax : public MaxPlugin {
  public:
    void SetParameter(Text key, Text value) override {
        // Any other key throws, so a new parameter in the bridge must be added here too.
        Note("SetParameter", {key, value}, key == "disable_b2b_ad_unit_ids");
    }
    void SetUnitParameter(AdKind kind, Text unit, Text key, Text value) override {
        Note("SetUnitParameter", {unit, key, value},
             key == (kind == AdKind::Banner ? "adaptive_banner" : "disable_auto_retries"));
    }
    // Must come before Initialize, which throws without it. This call is not reported through
    // Note.
    void SetKey(Text) override { hasKey = true; }
    void Initialize(const std::vector<std::string>& units) override {
        Note("Initialize", JavaArguments(units.begin(), units.end()), hasKey);
        // Loading is possible from here on, although OnInitialized is raised only after
        // loadSeconds.
        isStarted = true;
        StandIns::Later(StandIns::AdPlugin().loadSeconds, [alive = Alive()] { Post(alive, [] { OnInitialized(); }); });
    }
    bool IsTablet() const override { return SdkUtil::isiPad(); }
    std::string CountryCode() const override { return Services::country; }

    void Load(AdKind kind, Text unit) override {
        Note(kind == AdKind::Gift ? "LoadRewarded" : "LoadInterstitial", {unit}, isStarted);
        // MAX has no placements, so the unit stands in for one, and Show finds the ad by it.
        network->Load(kind, unit, unit);
    }
    void Show(AdKind kind, Text unit) override {
        Note(kind == AdKind::Gift ? "ShowRewarded" : "ShowInterstitial", {unit}, isStarted);
        network->ShowFullScreen(kind, unit);
    }

    void CreateBanner(Text unit, int position) override {
        Note("CreateBanner", {unit, position}, isStarted);
        // Makes the entry that MoveBanner, ShowBanner, HideBanner and DestroyBanner ask for. The
        // banner is loaded but stays out of sight until ShowBanner.
        Place(unit, position);
        network->Load(AdKind::Banner, unit, unit);
    }
    void SetBannerWidth(Text unit, float dp) override {
        Note("SetBannerWidth", {unit, dp}, dp > 0);
        // Only stored: a banner in view takes the new width when it is next shown or moved.
        places[unit].width = dp;
    }
    void MoveBanner(Text unit, int position) override {
        Note("MoveBanner", {unit, position}, places.contains(unit));
        Place(unit, position);
        // A hidden banner just remembers its new position, because ShowView would bring it into
        // view.
        if (network->IsViewWanted(AdKind::Banner, unit)) network->ShowView(AdKind::Banner, unit, places[unit]);
    }
    void ShowBanner(Text unit) override {
        Note("ShowBanner", {unit}, places.contains(unit));
        network->ShowView(AdKind::Banner, unit, places[unit]);
    }
    void HideBanner(Text unit) override {
        Note("HideBanner", {unit}, places.contains(unit));
        Hide(unit);
    }
    void DestroyBanner(Text unit) override {
        // erase gives the number of entries removed, so destroying a banner twice throws.
        Note("DestroyBanner", {unit}, places.erase(unit) > 0);
        Hide(unit);
        network->Forget(AdKind::Banner, unit);
    }
    Rect BannerArea(Text unit) const override {
        const SimulatedAdPlace& place = places.at(unit);
        // From pixels to dp: 1080 by 1920 at 480 dpi is multiplied by 1/3 and gives 360 by 640. A
        // banner without a width is then 360 by 50, centred at x 180 and at y 25 on top or 615 at
        // the bottom. A unit without an entry makes `at` throw.
        const Vector2 screen = device.screenSize * (160 / SdkUtil::ScreenDpi());
        const Vector2 size{place.width > 0 ? place.width : screen.x, 50};
        return Rect::Around({screen.x / 2, place.pos == TOP ? size.y / 2 : screen.y - size.y / 2}, size);
    }

  private:
    /// Tests hear these calls where they hear the Java ones.
    static void Note(Text method, const JavaArguments& arguments, bool isValid) {
        // Reported before the check, so that tests also hear a call that is then rejected.
        Java::OnCall({"MaxPlugin", method, arguments});
        if (!isValid) throw JavaError("MaxPlugin." + method + ": not possible now, or with these arguments");
    }
    void Place(Text unit, int position) {
        if (position != topCenter && position != bottomCenter) throw JavaError("MaxPlugin: unknown banner position");
        // Sets the position alone, so a width that was given earlier is kept.
        places[unit].pos = position == topCenter ? TOP : BOTTOM;
    }
    void Hide(Text unit) {
        // HideView knows the kind but not the unit. Without this question, hiding one unit would
        // take away the banner of another.
        if (network->IsViewWanted(AdKind::Banner, unit)) network->HideView(AdKind::Banner);
    }

    // A weak pointer tells whether the object still exists without keeping it alive.
    std::weak_ptr<int> Alive() const { return lifetime; }
    /// From the stand-ins' thread to the main one; dropped when the stand-ins were installed again meanwhile.
    static void Post(std::weak_ptr<int> alive, std::function<void()> raise) {
        // The test is made when the main thread runs the task, not when it is queued, since the
        // object can go in between.
        AdsProcessCB::Enqueue([alive, raise] {
            if (!alive.expired()) raise();
        });
    }
    static AdEvent EventOf(const Callback& callback) {
        constexpr AdEvent::Type types[] = {AdEvent::Loaded,       AdEvent::LoadFail,   AdEvent::Showed,
                                           AdEvent::FailedToShow, AdEvent::Impression, AdEvent::Paid,
                                           AdEvent::Click,        AdEvent::Reward,     AdEvent::Dismissed};
        return {.kind = callback.ad.kind,
                .type = types[callback.event],
                .adsId = callback.ad.unit,
                .adnet = callback.adSource,
                .err = IsFailure(callback) ? ErrorOf(callback) : "",
                .value = callback.revenue};
    }

    // Must stay above `network`: members are initialised in the order of their declaration, and
    // the initialiser of `network` calls Alive().
    const std::shared_ptr<int> lifetime = std::make_shared<int>();
    // The event is built at once and copied into the task, because the callback is a reference
    // that need not last until the task runs.
    const Network network = std::make_shared<SimulatedNetwork>(
        AdCode::Max,
        [alive = Alive()](const Callback& callback) { Post(alive, [event = EventOf(callback)] { OnEvent(event); }); });
    std::map<std::string, SimulatedAdPlace> places;
    bool hasKey = false, isStarted = false;
};

AdPluginControls controls;
std::unique_ptr<SimulatedMax> simulatedMax;

}  // namespace

std::string SimulatedAd::NetworkName() const {
    // Both ways to reach MAX share one name. A network that is not listed makes `at` throw.
    static const std::map<int, const char*> names = {{AdCode::Admob, "AdMob"},       {AdCode::Facebook, "Facebook"},
                                                     {AdCode::Max, "MAX"},           {AdCode::MaxMy, "MAX"},
                                                     {AdCode::MyTarget, "myTarget"}, {AdCode::Yandex, "Yandex"}};
    return names.at(network);
}

AdPluginControls& StandIns::AdPlugin() { return controls; }

void StandIns::InstallAds() {
    // Settings from an earlier installation end here. They are overwritten in place, so a
    // reference from AdPlugin() stays valid.
    controls = {};
    // The constructors keep a reference to their row, which works because the table is static and
    // outlives them.
    for (auto& type : javaPlugins)
        Java::DefineClass(std::string(type.package) + type.name)
            .Define(Java::constructor,
                    [&type](JavaObject activity, JavaObject proxy) { return Construct(type, activity, proxy); });
    // The new object replaces the old one, whose lifetime ends with it, so events still queued for
    // it are dropped.
    simulatedMax = std::make_unique<SimulatedMax>();
    MaxPlugin::current = simulatedMax.get();
}

void StandIns::RemoveAds() {
    // The Java classes stay defined, and the settings now say that there is no fill.
    controls = {.fill = AdPluginControls::Fill::None};
    // Cleared before the object is destroyed, so that it does not point at a dead one.
    MaxPlugin::current = nullptr;
    simulatedMax.reset();
}
