/*
 * Sends events and user properties to the analytics service, holding them in a queue until that
 * service has reported that it is available. Awake prepares the shared state, Start asks for the
 * status, and InitializeFirebase starts messaging and the fetch of remote values and then empties
 * the queue in order. Remote values are read with a fallback for as long as none are there. Once
 * the country is known, a delayed check may close the app.
 */
#include "sdk/analytics/fir_helper.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/scene/description.h"
#include "engine/window.h"
#include "sdk/analytics/ads_link.h"
#include "sdk/analytics/on_main_thread.h"
#include "sdk/analytics/remote_config.h"
#include "sdk/foundation/device/game_helper.h"

COMPONENT(FIRhelper, Component)

namespace {

constexpr double countryCheckDelay = 30;

// An entry with `extral` is a user property with that value; one without it is an event with its
// parameters.
void Send(const QueueLogFir& entry) {
    if (entry.extral) return analyticsServices.analytics->SetUserProperty(entry.eventName, *entry.extral);
    analyticsServices.analytics->LogEvent(entry.eventName, FIRhelper::DicParamsToParams(entry.memParams));
    LogDebug("mysdk: fir log event=" + entry.eventName);
}

}  // namespace

// Life cycle

void FIRhelper::Awake() {
    if (Instance) return;
    Instance = this;
    RemoteConfig::MendStored();
    flagLog4CheckErr = settings.GetInt("flag_log_4check_err");
    AdRevenue::LoadRevenueSettings();
    analyticsServices.engineAnalytics->CustomEvent("Login", {{"Login", 1}});
    CrossPromotion::checkOvertimePromoClick();
    // The queue and the fetch state are static and outlive a component, so leftovers are cleared
    // here, before the handlers below can log.
    listWaitLog.clear();
    RemoteFetch::isFetchConfig = 0;
    GameHelper::OnEvent.Add(this, [](const std::string& name) { logEvent(name); });
    GameHelper::OnCountryKnown.Add(this, [](const std::string& country, bool) {
        AdRevenue::checkGroupTier(country);
        checkcounty();
    });
}

void FIRhelper::Start() {
    if (Instance != this) return;
    LogDebug("mysdk: fir Start 0");
    UpdateNotice::checkUpdate();
    // The answer may come late or never; until then SendOrQueue keeps everything waiting.
    analyticsServices.analytics->CheckAndFixDependencies(OnMainThread(&FIRhelper::InitializeFirebase));
    PushMessages::requestPermissionNoti();
}

void FIRhelper::OnDestroy() {
    // A surplus component that is destroyed must not cut off the messages of the one in use.
    if (Instance == this) analyticsServices.messaging->StopListening();
}

void FIRhelper::InitializeFirebase(const std::string& dependencyStatus) {
    if (dependencyStatus != AnalyticsService::available) {
        LogWarning("mysdk: fir Could not resolve all Firebase dependencies: " + dependencyStatus);
        // No fetch will be started on this path, so RemoteFetch is told that it is over. Entries
        // stay in the queue.
        return RemoteFetch::OnEnded();
    }
    // A repeated answer ends here. The status is set before the queue is emptied, so whatever is
    // logged from now on is sent directly.
    if (std::exchange(statusInitFir, 1) == 1) return;
    LogDebug("mysdk: fir InitializeFirebase");

    push.Begin();
    remote.fetchDataConfig();
    analyticsServices.analytics->LogEvent(AnalyticsService::loginEvent, {});
    // The list is swapped for an empty one first, so the loop walks over entries that nothing else
    // can change.
    for (auto& entry : std::exchange(listWaitLog, {})) {
        if (entry.extral)
            LogDebug(Format("mysdk: fir set property wait name={0} Property={1}", entry.eventName, *entry.extral));
        else
            LogDebug(Format("mysdk: fir log wait{0} event={1}", entry.memParams.empty() ? 1 : 2, entry.eventName));
        Send(entry);
    }
}

// Events

ServiceParams FIRhelper::DicParamsToParams(const EventParams& params) {
    // One overload for each kind a caller may pass; numbers are only widened, so int 3 becomes a
    // 64-bit 3 and float 0.5 a double.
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

// Reaches the analytics service only. logEvent adds the second receiver, which gets its events at
// once and never through the queue.
void FIRhelper::_logEvent(const std::string& eventName, const EventParams& params) {
    SendOrQueue({eventName, {}, params});
}

void FIRhelper::logEvent(const std::string& eventName, const EventParams& params) {
    _logEvent(eventName, params);
    analyticsServices.engineAnalytics->CustomEvent(eventName, DicParamsToParams(params));
}

void FIRhelper::setUserProperty(const std::string& name, const std::string& value) { SendOrQueue({name, value, {}}); }

void FIRhelper::logEvent4CheckErr(const std::string& eventName) {
    constexpr int diagnosticsOn = 101;
    // Uses _logEvent, so diagnostics do not go to the second receiver.
    if (flagLog4CheckErr == diagnosticsOn) _logEvent(eventName);
}

void FIRhelper::SendOrQueue(QueueLogFir entry) {
    if (Instance && Instance->statusInitFir == 1) return Send(entry);
    LogDebug("mysdk: fir memlog=" + entry.eventName);
    // At the limit the oldest entry makes room, so the queue never grows beyond maxWaiting.
    if (listWaitLog.size() == maxWaiting) listWaitLog.pop_front();
    listWaitLog.push_back(std::move(entry));
}

void FIRhelper::logTime4Firebase(const std::string& key, int64_t dt) {
    // Rounds up to whole thousands and keeps the result within 1 to 10, which limits the number of
    // event names: 2300 gives 3, 0 gives 1 and 15000 gives 10.
    logEvent(Format("fir_{0}_{1}", key, std::clamp<int64_t>((dt + 999) / 1000, 1, 10)));
}

// Remote values

namespace {
template <class Number>
Number RemoteNumber(const std::string& key, Number fallback) {
    // An absent value comes back as empty text, which is no number, so it ends in the fallback
    // just like unreadable text.
    return ParseNumber<Number>(FIRhelper::FirConfigGet(key, std::string())).value_or(fallback);
}
}  // namespace

std::string FIRhelper::FirConfigGet(const std::string& key, const std::string& fallback) {
    // Before a fetch has succeeded nothing is looked up. An empty remote value cannot be told from
    // an absent one; both give the fallback.
    std::string text = RemoteFetch::isFetchConfig == 1 ? RemoteConfig::Text(key) : "";
    return text.empty() ? fallback : text;
}
int64_t FIRhelper::FirConfigGet(const std::string& key, int64_t fallback) { return RemoteNumber(key, fallback); }
double FIRhelper::FirConfigGet(const std::string& key, double fallback) { return RemoteNumber(key, fallback); }

// Country rule

void FIRhelper::checkcounty() {
    if (Instance) Instance->After(countryCheckDelay, checkCoty);
}

void FIRhelper::checkCoty() {
    // Looks at the country code as it is when the delay ends, not at the one that started the
    // timer.
    if (!GameHelper::Instance || GameHelper::Instance->countryCode != "cn") return;
    LogWarning("mysdk: fir the game is not offered in this country and closes");
    // Raised before quitting, so that no ad is requested or shown while the app closes.
    AdsLink::OnCountryBarred();
    RequestQuit();
}
