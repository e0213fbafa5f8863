/*
 * Translates typed C++ functions into Java calls that are looked up by class and method name
 * through the Java bridge. Most go to the plugin's GameUtil with the current activity as first
 * argument, which WithActivity adds; the calls for the app-open ad and a few others go without it.
 * OpenUrl and Share use no plugin class but build an Android intent and start it. No state is kept
 * and no error is caught, so a JavaError reaches the caller.
 */
#include "sdk/foundation/device/game_helper_android.h"

#include "engine/base/log.h"
#include "sdk/foundation/device/java_bridge.h"

namespace GameHelperAndroid {
namespace {
constexpr const char* intentClass = "android.content.Intent";

// WithActivity("vibrate", 100, 200) becomes vibrate(activity, 100, 200). Result must be the exact
// type that Java returns, because values never convert: a null reads as an empty string but throws
// for an int or a bool. With void the answer is dropped unchecked.
template <class Result = void, class... Arguments>
Result WithActivity(const std::string& method, const Arguments&... arguments) {
    return Java::CallStatic<Result>(gameUtil, method, Java::Activity(), arguments...);
}

// Read from the Android class by field name: "ACTION_VIEW" gives "android.intent.action.VIEW".
std::string IntentConstant(const std::string& name) { return Java::GetStatic<std::string>(intentClass, name); }
JavaObject ParseUri(const std::string& url) { return Java::CallStatic<JavaObject>("android.net.Uri", "parse", url); }
}  // namespace

int isVn() { return WithActivity<int>("isVn"); }
std::string getCountryCode(bool isRequestPermission) {
    return WithActivity<std::string>("getCountryCode", isRequestPermission);
}
std::string getDetectedCountryCode() { return WithActivity<std::string>("getDetectedCountryCode"); }
std::string getLanguageCode() { return WithActivity<std::string>("getLanguageCode"); }
void getAdsIdentify() { WithActivity("getAdsIdentify"); }
int getFreeMem() { return WithActivity<int>("getFreeMem"); }
// The plugin has to answer with a Java long; an int would throw JavaError.
int64_t CurrentTimeMilisReal() { return Java::CallStatic<int64_t>(timeUtil, "getTimeLocal", Java::Activity()); }
void ScreenInfo() { WithActivity("ScreenInfo"); }

// The code travels as an int, since JavaValue has no character type.
void configAppOpenAd(int timeBg, int adSkipCode) { Java::CallStatic(gameUtil, "configAppOpenAd", timeBg, adSkipCode); }
void loadAppOpenAd(const std::string& adUnitId) { Java::CallStatic(gameUtil, "loadAppOpenAd", adUnitId); }
bool isAppOpenAdLoaded() { return Java::CallStatic<bool>(gameUtil, "isAppOpenAdLoaded"); }
bool showAppOpenAd() { return Java::CallStatic<bool>(gameUtil, "showAppOpenAd"); }
// The Java names are matched letter by letter, so their spelling has to stay as the plugin has it,
// even where it differs from the function's name here.
void showCMP(bool istest) { WithActivity("ShowconsentCMP", istest); }
void fixbugBanner() { Java::CallStatic(gameUtil, "fixBannerBug"); }
void sendFlagCheckMaxAdsErr() { Java::CallStatic(gameUtil, "cbCheckAdErr"); }
void cfCheckAdErr(bool isCheck) { Java::CallStatic(gameUtil, "cfCheckAdErr", isCheck); }

void setupEnviromentNotify(const std::string& nameAc, const std::string& nameIcon) {
    WithActivity("setupEnviromentNotify", nameAc, nameIcon);
}
void setupLocalNotifyNotify(const std::string& dataNoti) { WithActivity("setupPushNotify", dataNoti); }
int pushNotify(int timeFireInseconds, const std::string& title, const std::string& msg) {
    // The plugin takes the time last: 60, "Hi", "Back" is sent as pushNoti(activity, "Hi", "Back",
    // 60).
    return WithActivity<int>("pushNoti", title, msg, timeFireInseconds);
}
void cancelNoti(const std::string& ids) { WithActivity("cancelNoti", ids); }

void Vibrate(int amplitude, int milliseconds) { WithActivity("vibrate", amplitude, milliseconds); }
void appReview() { WithActivity("appReview"); }
void switchFlash(bool isOn) { WithActivity("switchFlash", isOn); }

void OpenUrl(const std::string& url) {
    auto intent = Java::New(intentClass, IntentConstant("ACTION_VIEW"));
    intent.Call("setData", ParseUri(url));
    // Android throws when no app can handle the intent, which arrives here as a JavaError.
    Java::Activity().Call("startActivity", intent);
}

void Share(const std::string& body, const std::string& subject, const std::string& url, const std::string& mimeType,
           bool chooser, const std::string& chooserText) {
    LogDebug("mysdk ShareAndroid 1");
    auto intent = Java::New(intentClass, IntentConstant("ACTION_SEND"));
    intent.Call("setType", mimeType);
    intent.Call("putExtra", IntentConstant("EXTRA_SUBJECT"), subject);
    intent.Call("putExtra", IntentConstant("EXTRA_TEXT"), body);
    LogDebug("mysdk ShareAndroid 2");
    // With an empty url no stream is attached, and only the subject and the text are shared.
    if (!url.empty()) intent.Call("putExtra", IntentConstant("EXTRA_STREAM"), ParseUri(url));
    // The chooser is a new intent wrapped around the first one, so it comes after all the extras;
    // one added later would land on the wrapper. Without a chooser, chooserText is unused.
    if (chooser) intent = Java::CallStatic<JavaObject>(intentClass, "createChooser", intent, chooserText);
    Java::Activity().Call("startActivity", intent);
    LogDebug("mysdk ShareAndroid 32");
}

}  // namespace GameHelperAndroid
