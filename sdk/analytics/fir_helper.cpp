#include "sdk/analytics/fir_helper.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/platform/window.h"
#include "engine/scene/description.h"
#include "sdk/analytics/ads_link.h"
#include "sdk/analytics/on_main_thread.h"
#include "sdk/foundation/build_number.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/foundation/startup/sdk_manager.h"

COMPONENT(FIRhelper, Component)

namespace {

constexpr double countryCheckDelay = 30;
Setting<std::string> pushToken{"get_gcm_id", ""};
Setting<bool> wantsPush{"is_enable_push_notification", true};

ServiceParams DicParamsToParams(const EventParams& params) {
    struct Widen {
        using Result = ServiceParams::value_type::second_type;
        Result operator()(int value) const { return int64_t(value); }
        Result operator()(int64_t value) const { return value; }
        Result operator()(float value) const { return double(value); }
        Result operator()(double value) const { return value; }
        Result operator()(const std::string& value) const { return value; }
    };
    ServiceParams converted;
    for (auto& [name, value] : params) converted.emplace_back(name, std::visit(Widen(), value));
    return converted;
}

void Send(const QueueLogFir& entry) {
    if (entry.extral) return analyticsServices.analytics->SetUserProperty(entry.eventName, *entry.extral);
    analyticsServices.analytics->LogEvent(entry.eventName, DicParamsToParams(entry.memParams));
    LogDebug("mysdk: fir log event=" + entry.eventName);
}

}  // namespace

// Life cycle

void FIRhelper::Awake() {
    if (Instance) return;
    Instance = this;
    gcm_id = pushToken;
    flagLog4CheckErr = settings.GetInt("flag_log_4check_err");
    LoadRevenueSettings();
    analyticsServices.engineAnalytics->CustomEvent("Login", {{"Login", 1}});
    checkOvertimePromoClick();
    listWaitLog.clear();
    isFetchConfig = 0;
    t4tLoadrm = SdkUtil::CurrentTimeMilis();
}

void FIRhelper::Start() {
    if (Instance != this) return;
    LogDebug("mysdk: fir Start 0");
    checkcounty();
    checkUpdate();
    analyticsServices.analytics->CheckAndFixDependencies(OnMainThread(&FIRhelper::InitializeFirebase));
    requestPermissionNoti();
}

void FIRhelper::OnDestroy() {
    if (Instance == this) analyticsServices.messaging->StopListening();
}

void FIRhelper::InitializeFirebase(const std::string& dependencyStatus) {
    if (dependencyStatus != AnalyticsService::available)
        return LogWarning("mysdk: fir Could not resolve all Firebase dependencies: " + dependencyStatus);
    if (std::exchange(statusInitFir, 1) == 1) return;
    LogDebug("mysdk: fir InitializeFirebase");

    analyticsServices.messaging->Listen(
        {OnMainThread(&FIRhelper::OnTokenReceived), OnMainThread(&FIRhelper::OnMessageReceived)});
    SetActivePushNotificationsForUser(wantsPush);
    fetchDataConfig();
    analyticsServices.analytics->LogEvent(AnalyticsService::loginEvent, {});
    for (auto& entry : std::exchange(listWaitLog, {})) Send(entry);
}

// Events

void FIRhelper::logEvent(const std::string& eventName, const EventParams& params) {
    SendOrQueue({eventName, {}, params});
    analyticsServices.engineAnalytics->CustomEvent(eventName, DicParamsToParams(params));
}

void FIRhelper::setUserProperty(const std::string& name, const std::string& value) { SendOrQueue({name, value, {}}); }

void FIRhelper::logEvent4CheckErr(const std::string& eventName) {
    constexpr int diagnosticsOn = 101;
    if (flagLog4CheckErr == diagnosticsOn) SendOrQueue({eventName, {}, {}});
}

void FIRhelper::SendOrQueue(QueueLogFir entry) {
    if (Instance && Instance->statusInitFir == 1) return Send(entry);
    LogDebug("mysdk: fir memlog=" + entry.eventName);
    if (listWaitLog.size() == maxWaiting) listWaitLog.pop_front();
    listWaitLog.push_back(std::move(entry));
}

void FIRhelper::logTime4Firebase(const std::string& key, int64_t dt) {
    logEvent(Format("fir_{0}_{1}", key, std::clamp<int64_t>((dt + 999) / 1000, 1, 10)));
}

// Push messages

void FIRhelper::SetActivePushNotificationsForUser(bool active) {
    wantsPush = active;
    analyticsServices.messaging->SetSubscribed("/topics/all", active, [active] {
        LogDebug(active ? "Subscribed to notifications" : "Unsubscribed from notifications");
    });
}

void FIRhelper::OnTokenReceived(const std::string& token) {
    if (token.empty()) return;
    gcm_id = token;
    pushToken = token;
    LogDebug("mysdk: fir Token received");
}

void FIRhelper::OnMessageReceived(const PushMessage& message) {
    LogDebug("fir OnMessageReceived a new message");
    if (!message.from.empty()) LogDebug("fir OnMessageReceived from: " + message.rawData);
    if (!message.data.empty()) LogDebug("fir OnMessageReceived data:");
    for (auto& [key, value] : message.data) LogDebug(Format("fir OnMessageReceived {0}: {1}", key, value));
}

// Asked at the first start, then after one day, twice after two days, and from then on after five.
void FIRhelper::requestPermissionNoti() {
    constexpr const char* permission = "android.permission.POST_NOTIFICATIONS";
    constexpr int firstLevelThatAsks = 33, granted = 0, secondsPerDay = 86400;
    if (SdkUtil::getAndroidBuildVersion() < firstLevelThatAsks) return;
    if (Java::Activity().Call<int>("checkSelfPermission", permission) == granted) return;

    const int count = settings.GetInt("mem_count_req_noti");
    const int days = count < 2 ? 1 : (count < 4 ? 2 : 5);
    const int64_t now = SdkUtil::CurrentTimeMilis() / 1000;
    if (now - uint32_t(settings.GetInt("mem_t_req_noti")) < days * secondsPerDay) return;
    settings.SetInt("mem_t_req_noti", int(now));
    settings.SetInt("mem_count_req_noti", count + 1);
    Java::Activity().Call("requestPermissions", permission);
}

// Update notice

void FIRhelper::checkUpdate() {
    constexpr int optionalUpdate = 1, minutesBetweenNotices = 1800;
    const int version = settings.GetInt("update_ver", buildNumber), status = settings.GetInt("update_status");
    const std::string gameId = settings.GetText("update_gameid", Services::package_id.Get());
    const std::string link = settings.GetText("update_link");

    const DateTime date = device.LocalTime();
    const int today = SdkUtil::SubDay(date, DateTime{.year = date.year}) + 1 + date.year * 365;
    if (settings.GetInt("update_day_install", -1) < 0) settings.SetInt("update_day_install", today);
    const int days = today - settings.GetInt("update_day_install");
    if (status == 0 || version < buildNumber || days < settings.GetInt("update_day_cf")) return;

    const int minute = int(GameHelper::CurrentTimeMilisReal() / 60000);
    const bool wasShownLately = settings.GetInt("update_ver_show") >= buildNumber &&
                                minute - settings.GetInt("update_memtime_show") <= minutesBetweenNotices;
    if (status == optionalUpdate && wasShownLately) return;
    if ((gameId.size() <= 3 && link.size() < 11) || !SDKManager::Instance) return;

    SDKManager::Instance->showUpdate(version, status, gameId, link, settings.GetText("update_title"),
                                     settings.GetText("update_des"));
    if (status != optionalUpdate) return;
    settings.SetInt("update_status", 0);
    settings.SetInt("update_ver_show", buildNumber);
    settings.SetInt("update_memtime_show", minute);
}

// Country rule

void FIRhelper::checkcounty() {
    if (Instance) Instance->After(countryCheckDelay, checkCoty);
}

void FIRhelper::checkCoty() {
    if (!GameHelper::Instance || GameHelper::Instance->countryCode != "cn") return;
    LogWarning("mysdk: fir the game is not offered in this country and closes");
    AdsLink::OnCountryBarred();
    RequestQuit();
}
