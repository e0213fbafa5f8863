/*
 * Gathers the device's country, language and advertising id, and puts the SDK's rules in front of
 * the plugin calls in GameHelperAndroid. Awake registers the message handlers and loads what an
 * earlier run stored; Start then asks the plugin for what is still missing. Some answers return at
 * once, while the confirmed country and the advertising id arrive later as messages that fill both
 * the field and its setting. Links pass through one check before they are opened. A click on an ad
 * runs a small state machine over clickedAd, isAlowShowAppOpenAd and one named delayed call.
 */
#include "sdk/foundation/device/game_helper.h"

#include <algorithm>
#include <array>

#include "engine/base/encoding.h"
#include "engine/base/format.h"
#include "engine/base/text_case.h"
#include "engine/platform/device.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/description.h"
#include "sdk/foundation/device/game_helper_android.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/foundation/mutil_language.h"
#include "sdk/foundation/service_settings.h"

COMPONENT(GameHelper, Component)

namespace {
Setting<std::string> storedCountry{"mem_countryCode", ""};
Setting<std::string> deviceLanguage{"mem_languageCode", "default"};
Setting<std::string> storedAdsIdentify{"key_ads_identify", ""};
Setting<std::string> storedDevice{"mem_device", ""};  // that these settings belong to
// Once it is 1 it stays 1: getCountryCode does not ask the plugin again, whatever country is
// detected later.
Setting<int> flagVn{"mem_dt_iam", 3};
Setting<int> vibration{"key_config_vibrate", 1};
Setting<int> consentShown{"mem_show_CMP", 0};
Setting<int> skipLogic{"cf_logic_skip", 3};

std::string Lower(std::string_view code) { return LowerCase(code, "en"); }

/// A player who limits tracking has an id of zeros.
std::string UsableId(const std::string& id) { return id.starts_with("0000000") ? "" : id; }

/// It names the player to whoever reads the log.
const char* Concealed(const std::string& id) { return id.empty() ? "" : "(not shown)"; }

// Escaped, so that a character such as & or # in the name cannot end the id or add a parameter.
std::string MarketAddress(const std::string& pkg) { return "market://details?id=" + UrlEscape(pkg); }

// For effects the game can do without: a JavaError is logged and dropped. Other exceptions still
// reach the caller.
void IgnoringPluginErrors(const std::function<void()>& call) {
    try {
        call();
    } catch (const JavaError& error) {
        LogDebug(std::string("mysdk: GameHelper ") + error.what());
    }
}
}  // namespace

void GameHelper::Awake() {
    // A second helper leaves before it registers handlers, so no message is handled twice. Start
    // makes the same test.
    if (Instance) return;
    Instance = this;
    // Registered before anything is asked of the plugin, because the answers come as messages that
    // are matched by these exact names.
    Java::Receive(*this, "HandleGetCountryCode", [this](auto& code) { HandleGetCountryCode(code); });
    Java::Receive(*this, "HandleGetAdsIdentify", [this](auto& id) { HandleGetAdsIdentify(id); });

    deviceid = Java::CallStatic<std::string>("android.provider.Settings$Secure", "getString",
                                             Java::Activity().Call<JavaObject>("getContentResolver"), "android_id");
    // Needs deviceid, and must come before the stored advertising id is read; otherwise the id of
    // another device would be loaded into AdsIdentify.
    ForgetOtherDevice();
    countryCode = storedCountry;
    AdsIdentify = UsableId(storedAdsIdentify);
    LogDebug(std::string("mysdk: GameHelper AdsIdentify=") + Concealed(AdsIdentify));
    getLanguageCode();
    MutilLanguage::Instance().initRes();
}

/// Settings may come from a backup of another device, which reports for itself.
void GameHelper::ForgetOtherDevice() {
    // On a first run no device is stored, so nothing is deleted. With "a1" stored and "b2"
    // running, the three keys go and "b2" is stored, so the next start on this device deletes
    // nothing.
    const bool isOther = !storedDevice.Get().empty() && storedDevice.Get() != deviceid;
    for (auto id : {storedAdsIdentify.key, "log_user_id", "get_gcm_id"})
        if (isOther) settings.Delete(id);
    storedDevice = deviceid;
}

void GameHelper::Start() {
    if (Instance != this) return;
    // The detected code only fills the field here; the event below is raised even if it is still
    // empty.
    if (countryCode.empty() || countryCode == "default") getCountryCode();
    LogDebug("mysdk: GameHelper Start countryCode=" + countryCode);
    OnCountryKnown(countryCode, true);
    // UsableId turns an id of zeros into an empty one, so a player who limits tracking is asked
    // about anew at each start.
    if (AdsIdentify.size() <= 1) getAdsIdentify();
}

// Facts

int64_t GameHelper::CurrentTimeMilisReal() {
    // Tested first because a call to a class that is not registered throws JavaError.
    if (!Java::HasClass(GameHelperAndroid::timeUtil)) return device.UnixMilliseconds();
    return GameHelperAndroid::CurrentTimeMilisReal();
}
int GameHelper::getFlagVn() { return flagVn; }
int GameHelper::getFreeMem() { return GameHelperAndroid::getFreeMem(); }
int GameHelper::getScreenWidth() { return int(device.screenSize.x); }

void GameHelper::getLanguageCode() {
    languageCode = Lower(GameHelperAndroid::getLanguageCode());
    // A null answer from Java reads as an empty text, so it ends up as "default" too.
    if (languageCode.empty()) languageCode = "default";
    LogDebug("mysdk: GameHelper getLanguageCode=" + languageCode);
    deviceLanguage = languageCode;
}

// The code is stored only when the plugin confirms it by message.
void GameHelper::getCountryCode() {
    countryCode = Lower(GameHelperAndroid::getDetectedCountryCode());
    LogDebug("mysdk: GameHelper getCountryCode countryCode=" + countryCode);
    // The country alone settles it here, without a question to the plugin: "VN" is lowered to
    // "vn", the flag becomes 1 and the event is "check_isvna1vn_1". For "us" with the flag at 3,
    // the plugin decides; if it answers 0, the event is "check_isvna2us_0".
    if (countryCode == "vn") {
        flagVn = 1;
        OnEvent(Format("check_isvna1{0}_{1}", countryCode, 1));
    } else if (flagVn != 1) {
        flagVn = GameHelperAndroid::isVn();
        OnEvent(Format("check_isvna2{0}_{1}", countryCode, flagVn.Get()));
    }
    LogDebug(Format("mysdk: GameHelper getCountryCode iam={0}", flagVn.Get()));
}

void GameHelper::getAdsIdentify() {
    LogDebug("mysdk: GameHelper call getAdsIdentify");
    GameHelperAndroid::getAdsIdentify();
}

void GameHelper::HandleGetCountryCode(const std::string& code) {
    // Swaps in the new code and keeps the old one, which the event below needs for its comparison.
    const std::string previous = std::exchange(countryCode, Lower(code));
    LogDebug("mysdk: GameHelper HandleGetCountryCode countryCode=" + countryCode);
    storedCountry = countryCode;
    // True only for a change from one known country to another: "us" followed by "VN" gives true,
    // while "vn" followed by "VN" gives false, as does a first code after an empty one.
    OnCountryKnown(countryCode, !previous.empty() && previous != countryCode);
}

void GameHelper::HandleGetAdsIdentify(const std::string& id) {
    LogDebug(std::string("mysdk: GameHelper HandleGetAdsIdentify AdsIdentify=") + Concealed(id));
    // An id of zeros is stored as an empty text, which also clears an id stored earlier.
    AdsIdentify = UsableId(id);
    storedAdsIdentify = AdsIdentify;
}

// Links and the store

bool GameHelper::CanOpen(const std::string& link) {
    constexpr std::array schemes = {"http://", "https://", "market://"};
    const std::string lower = Lower(link);
    const bool isKnown = std::ranges::any_of(schemes, [&](auto scheme) { return lower.starts_with(scheme); });
    // Refuses character codes 0 to 31, such as a line break or a tab. The letter is unsigned
    // because the bytes of UTF-8 text above 127 would be negative as signed characters and count
    // as controls.
    const bool hasControls = std::ranges::any_of(link, [](unsigned char letter) { return letter < ' '; });
    return isKnown && !hasControls;
}

void GameHelper::gotoLink(const std::string& link) {
    // The warning leaves out the address itself. An error from opening an accepted link is not
    // caught here and reaches the caller.
    if (!CanOpen(link)) return LogWarning("a link was not opened: it is no http, https or market address");
    GameHelperAndroid::OpenUrl(link);
}

void GameHelper::gotoStore(const std::string& pkg) { gotoLink(MarketAddress(pkg)); }
void GameHelper::openFanpage(const std::string& id) { gotoLink(Services::fanpage_site.Get() + "/" + UrlEscape(id)); }
std::string GameHelper::getlinkStore() { return MarketAddress(Services::package_id); }
std::string GameHelper::getlinkHttpStore() {
    return Services::store_site.Get() + "/store/apps/details?id=" + UrlEscape(Services::package_id.Get());
}
void GameHelper::rate() { IgnoringPluginErrors(GameHelperAndroid::appReview); }

// Vibration, flash and notifications

void GameHelper::ChangeSettingVibrate(bool on) { vibration = on; }

void GameHelper::Vibrate(int type) {
    struct Pattern {
        int amplitude, milliseconds;  // an amplitude of -1 is the device's default
    };
    // The index is the type, so the order matters to callers: type 0 is amplitude 100 for 200 ms,
    // type 1 the default amplitude for 70 ms.
    constexpr Pattern patterns[] = {{100, 200}, {-1, 70}, {-1, 60}, {-1, 50}, {70, 40}, {85, 55}, {100, 70}};
    if (vibration == 0) return;
    // Both ends are tested before the array is read: -1 and 7 each get amplitude 60 for 35 ms.
    const Pattern pattern = type >= 0 && type < std::ssize(patterns) ? patterns[type] : Pattern{60, 35};
    IgnoringPluginErrors([&] { GameHelperAndroid::Vibrate(pattern.amplitude, pattern.milliseconds); });
}

void GameHelper::switchFlash(bool on) { GameHelperAndroid::switchFlash(on); }

int GameHelper::pushNotify(int secondsFromNow, const std::string& title, const std::string& msg) {
    LogDebug(Format("mysdk: GameHelper pushNotify when={0}, title={1}, msg={2}", secondsFromNow, title, msg));
    return GameHelperAndroid::pushNotify(secondsFromNow, title, msg);
}

void GameHelper::cancelNoti(const std::string& ids) {
    LogDebug("mysdk: GameHelper cancelNoti idsNoti=" + ids);
    GameHelperAndroid::cancelNoti(ids);
}

// Ads and consent

void GameHelper::configAppOpenAd(int timeBg) {
    // The || binds before the ?:, so 0 and 1 both choose 'a', which the plugin receives as the int
    // 97. With the default of 3, isAdSkip is passed on.
    GameHelperAndroid::configAppOpenAd(timeBg, skipLogic == 0 || skipLogic == 1 ? 'a' : isAdSkip);
}
void GameHelper::loadAppOpenAd() { GameHelperAndroid::loadAppOpenAd(appOpenAdUnit); }
bool GameHelper::isAppOpenAdLoaded() { return GameHelperAndroid::isAppOpenAdLoaded(); }
bool GameHelper::showAppOpenAd() { return GameHelperAndroid::showAppOpenAd(); }
void GameHelper::cfCheckAdErr(bool isCheck) { GameHelperAndroid::cfCheckAdErr(isCheck); }

bool GameHelper::showCMP() {
    if (isShowCMP || consentShown >= 1) {
        OnNoConsentForm();
        return false;
    }
    // Set before the call, so that even a call that throws counts as this run's one attempt.
    isShowCMP = true;
    GameHelperAndroid::showCMP(false);
    return true;
}

// Clicks

static constexpr auto endOfVeto = "end of the click's veto";

// Reads the first character to recognise an empty line, so the pointer must not be null.
static void LogClick(const char* line) {
    if (*line) LogDebug(line);
}

// ClickLog holds pointers, not texts, and is kept until the veto ends. Its strings must live that
// long, as literals do.
void GameHelper::onClickAd(float secondsToLeave, const ClickLog& log) {
    GameHelper* helper = Instance.Get();
    if (!helper) return;
    LogClick(log.clicked);
    helper->clickedAd = log;
    helper->isAlowShowAppOpenAd = false;
    // Drops the countdown of an earlier click. Without this, a click at 0 s would lift the veto at
    // 2.5 s although a second click at 2 s should hold it until 4.5 s.
    helper->CancelCalls(endOfVeto);
    helper->After(endOfVeto, secondsToLeave, [=] { helper->LiftClickVeto(log.stayed); });
}

// Pauses without a preceding click on an ad are ignored. After a click, leaving stops the
// countdown, so the veto lasts as long as the player is away; the return starts a short new one.
void GameHelper::OnPause(bool paused) {
    if (!clickedAd) return;
    LogClick(paused ? clickedAd->leavesApp : clickedAd->returns);
    // Both stages of the wait below use the same name as the countdown in onClickAd, so this stops
    // whichever is pending, also when the player leaves again within the 0.35 s.
    CancelCalls(endOfVeto);
    // Reads clickedAd when it runs. It is still set then, since only LiftClickVeto empties it.
    const auto lift = [this] { LiftClickVeto(clickedAd->returned); };
    // Counted from the next frame: the first one after a pause is a long one.
    if (!paused) After(endOfVeto, 0, [this, lift] { After(endOfVeto, 0.35, lift); });
}

void GameHelper::LiftClickVeto(const char* logged) {
    LogDebug(logged);
    // From here on OnPause ignores pauses until the next click.
    clickedAd.reset();
    isAlowShowAppOpenAd = true;
}

bool GameHelper::isRequestIDFA() {
    // The stored number is only logged and does not change the answer: 2 by default, -1 after
    // requestIDFA.
    LogDebug(Format("mysdk: GameHelper requestIDFA lvshowrequest={0}", settings.GetInt("lv_show_request_idfa", 2)));
    return false;
}
void GameHelper::requestIDFA() { settings.SetInt("lv_show_request_idfa", -1); }
