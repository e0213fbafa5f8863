/*
 * Answers the Java calls that the game makes to the device plugin and to Android's own classes.
 * InstallDevice defines them in three groups: the plugin, the intents with their addresses, and
 * the system's classes with the activity. Values come from the service settings, this machine or
 * the settings store, and calls that have nothing to do here are only logged. Where the game
 * expects an answer by message, SendLater delivers it after a short delay.
 */
#include "sdk/stand_ins/device_stand_ins.h"

#include "engine/base/encoding.h"
#include "engine/base/text_case.h"
#include "engine/platform/device.h"
#include "engine/platform/machine.h"
#include "engine/platform/settings_store.h"
#include "engine/platform/system.h"
#include "sdk/foundation/device/game_helper_android.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/stand_ins/app_open_stand_in.h"
#include "sdk/stand_ins/stand_ins.h"

namespace StandIns {
namespace {
constexpr double answerSeconds = 0.3;

// The service setting wins over what the device reports, so another country can be tried without
// changing the machine.
std::string Country() { return Services::country.Get().empty() ? device.countryCode : Services::country; }
std::string Language() { return Services::language.Get().empty() ? device.languageCode : Services::language; }

/// Settings that were copied to another machine get an id of their own there.
std::string StoredId(const std::string& key, std::string pattern) {
    const std::string machineKey = key + "_machine", machine = Sha256Hex(key + Machine::This().id);
    // The machine's mark is its own fallback here, so an id without a mark counts as this
    // machine's and is kept. Only a mark that is there and differs means a copy, and then a new id
    // replaces the old one.
    const bool isCopied = settings.GetText(machineKey, machine) != machine;
    if (isCopied || !settings.Has(key)) settings.SetText(key, UniqueId(std::move(pattern)));
    settings.SetText(machineKey, machine);
    return settings.GetText(key);
}

// The texts are taken and captured by value, because they are used after the caller has returned.
void SendLater(std::string objectName, std::string method, std::string text) {
    Later(answerSeconds, [=] { Java::SendMessage(objectName, method, text); });
}

// The country goes out both ways, as the result and as a message. When it is unknown the result is
// empty and no message follows.
std::string DetectCountry() {
    if (!Country().empty()) SendLater(GameHelperAndroid::receiver, "HandleGetCountryCode", Country());
    return Country();
}

// Without a consent setting there is no form and neither message is sent. Otherwise the showing is
// queued before the player's choice.
void ShowConsentForm() {
    if (Services::consent.Get().empty()) return;
    SendLater("GameAdsHelperBridge", "AndroidCBOnShowCMP", "");
    SendLater("GameAdsHelperBridge", "AndroidCBCMP", Services::consent);
}

void DefineLogged(JavaObject& plugin, const std::string& method, JavaValue result = {}) {
    // Untyped, so one definition takes arguments of whatever number and type. The class name is
    // copied, as the function outlives the reference to `plugin`.
    plugin.DefineUntyped(method, [=, className = plugin.ClassName()](const JavaArguments& arguments) {
        LogDebug("device: " + JavaCall{className, method, arguments}.Text());
        return result;
    });
}

void InstallPlugin() {
    auto plugin = Java::DefineClass(GameHelperAndroid::gameUtil);
    // Compared in lower case, so "VN" and "vn" both give 1, and other countries give 0.
    plugin.Define("isVn", [](JavaObject) { return int(LowerCase(Country(), "en") == "vn"); })
        .Define("getCountryCode", [](JavaObject, bool) { return DetectCountry(); })
        .Define("getDetectedCountryCode", [](JavaObject) { return DetectCountry(); })
        .Define("getLanguageCode", [](JavaObject) { return Language(); })
        .Define("getFreeMem", [](JavaObject) { return System::FreeMemoryMegabytes(); })
        .Define("ShowconsentCMP", [](JavaObject, bool) { ShowConsentForm(); });
    plugin.Define("getAdsIdentify", [](JavaObject) {
        SendLater(GameHelperAndroid::receiver, "HandleGetAdsIdentify",
                  StoredId("stand_in_advertising_id", "xxxxxxxx-xxxx-4xxx-axxx-xxxxxxxxxxxx"));
    });
    // The counter lives in the function itself: the ids are 1, 2, 3 and so on, and start again
    // when the class is defined anew. The title is logged and no notification appears.
    plugin.Define("pushNoti", [lastId = 0](JavaObject, std::string title, std::string, int) mutable {
        LogDebug("device: a notification is scheduled: " + title);
        return ++lastId;
    });
    for (auto method : {"vibrate", "appReview", "switchFlash", "ScreenInfo", "setupEnviromentNotify", "setupPushNotify",
                        "cancelNoti", "fixBannerBug", "cbCheckAdErr", "cfCheckAdErr"})
        DefineLogged(plugin, method);
    DefineAppOpenAd(plugin);

    Java::DefineClass(GameHelperAndroid::timeUtil).Define("getTimeLocal", [](JavaObject) {
        return device.UnixMilliseconds();
    });
}

JavaObject NewIntent(std::string action) {
    // Shared by the two functions below, so that getDataString returns what setData stored, even
    // through a copy of the intent.
    auto address = std::make_shared<std::string>();
    JavaObject intent("android.content.Intent");
    intent.Define("getAction", [action] { return action; })
        .Define("getDataString", [address] { return *address; })
        .Define("setData", [address](JavaObject uri) { *address = uri.Call<std::string>("toString"); });
    for (auto method : {"setType", "putExtra"}) DefineLogged(intent, method);
    return intent;
}

void StartActivity(JavaObject intent) {
    const auto address = intent.Call<std::string>("getDataString");
    LogDebug("device: " + intent.Call<std::string>("getAction") + " " + address);
    // Intents without an address, such as shared texts, end here with the log line, as do links
    // while `open_links` is off.
    if (address.empty() || !Services::open_links) return;
    if (!System::OpenWithDesktop(address)) LogWarning("the desktop has no opener for links");
}

void InstallIntents() {
    auto intents = Java::DefineClass("android.content.Intent");
    // The chooser is a new intent that does not keep the one it was given. It has no address, so
    // StartActivity only logs it.
    intents.Define(Java::constructor, NewIntent).Define("createChooser", [](JavaObject, std::string) {
        return NewIntent("android.intent.action.CHOOSER");
    });
    // Gives ACTION_VIEW the value "android.intent.action.VIEW", for example; the extras below are
    // built in the same way.
    for (std::string name : {"VIEW", "SEND"})
        intents.Define("ACTION_" + name, [name] { return "android.intent.action." + name; });
    for (std::string name : {"SUBJECT", "TEXT", "STREAM"})
        intents.Define("EXTRA_" + name, [name] { return "android.intent.extra." + name; });

    // The address is kept as it was given, and NewIntent's setData gets it back through toString.
    Java::DefineClass("android.net.Uri").Define("parse", [](std::string address) {
        return JavaObject("android.net.Uri").Define("toString", [address] { return address; });
    });
    Java::DefineClass("android.content.IntentFilter").Define(Java::constructor, [](std::string) {
        return JavaObject("android.content.IntentFilter");
    });
}

JavaObject BatteryStatus() {
    return JavaObject("android.content.Intent").Define("getIntExtra", [](std::string name, int fallback) {
        const auto degrees = System::BatteryTemperature();
        // Android gives this temperature in tenths of a degree, so 31.5 degrees become 315. Other
        // names, and a machine that reports no temperature, get the caller's fallback.
        return name == "temperature" && degrees ? int(std::lround(*degrees * 10)) : fallback;
    });
}

/// The one dimension is the navigation bar's height: what the safe area leaves at the bottom.
JavaObject Resources() {
    // The name gives the identifier 1 if it is the navigation bar's and 0, Android's value for a
    // resource that does not exist, if not. The size then ignores the identifier, so callers have
    // to check for 0 first.
    return JavaObject("android.content.res.Resources")
        .Define("getIdentifier",
                [](std::string name, std::string, std::string) { return int(name == "navigation_bar_height"); })
        .Define("getDimensionPixelSize", [](int) { return int(device.safeArea.min.y); });
}

void InstallSystem() {
    Java::DefineClass("android.os.Build$VERSION").Define("SDK_INT", [] { return Services::api_level.Get(); });
    // The name that is asked for is ignored: each gets the same stored id.
    Java::DefineClass("android.provider.Settings$Secure").Define("getString", [](JavaObject, std::string) {
        return StoredId("stand_in_device_id", "xxxxxxxxxxxxxxxx");
    });
    // registerReceiver ignores its arguments and returns the battery's state at once, as Android
    // does for a sticky broadcast. A request for permission is only logged, and the check goes on
    // answering that it is denied. Runnables go through Later instead of running within the call.
    Java::Activity()
        .Define("startActivity", StartActivity)
        .Define("getContentResolver", [] { return JavaObject("android.content.ContentResolver"); })
        .Define("getResources", Resources)
        .Define("checkSelfPermission", [](std::string) { return -1; })  // denied
        .Define("requestPermissions", [](std::string name) { LogDebug("device: the player is asked for " + name); })
        .Define("registerReceiver", [](JavaObject, JavaObject) { return BatteryStatus(); })
        .Define("runOnUiThread", [](JavaObject runnable) { Later(0, [runnable] { runnable.Call("run"); }); });
}
}  // namespace

void InstallDevice() {
    InstallPlugin();
    InstallIntents();
    InstallSystem();
}

}  // namespace StandIns
