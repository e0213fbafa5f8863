/*
 * Serves the device plugin's app-open ad from a SimulatedNetwork of its own, with one fixed kind
 * and placement. The game's calls load and show the ad, and the network's callbacks come back
 * through Report as messages whose fields are joined by ";". OnAppPaused measures the absence from
 * the app and asks the game to show the ad when it was long enough.
 */
#include "sdk/stand_ins/app_open_stand_in.h"

#include "engine/base/format.h"
#include "engine/platform/device.h"
#include "sdk/foundation/device/java_bridge.h"
#include "sdk/stand_ins/simulated_network.h"

namespace StandIns {
namespace {

constexpr AdKind kind = AdKind::OpenAd;
constexpr const char* placement = "openad_default";

struct AppOpenPlugin {
    std::shared_ptr<SimulatedNetwork> network;
    std::string unit;  // empty until the game has asked for an ad
    int secondsInBackground = 0;
    double pausedAt = 0;

    // Does nothing before the game has named a unit, or while an ad is still waiting to be shown.
    void Load() const {
        if (!unit.empty() && !network->Has(kind, placement)) network->Load(kind, placement, unit);
    }
} appOpen;

void Send(const char* message, const std::string& text = "") {
    Java::SendMessage("GameAdsHelperBridge", message, text);
}

void Report(const SimulatedNetwork::Callback& callback) {
    using enum AdPluginControls::Event;
    const std::string ad = callback.ad.unit + ";" + callback.adSource;
    switch (callback.event) {
        case Loaded:
            return Send("onAppOpenAdLoadResult", "1;" + ad);
        case LoadFailed:
            return Send("onAppOpenAdLoadResult", "0;" + ad);
        case ShowFailed:
            return Send("onAppOpenAdShowFailed", ad + ";the ad cannot be shown");
        case Impression:
            return Send("onAppOpenAdImpression", ad);
        case Paid:
            // The amount is sent in billionths: revenue of 0.002 becomes 2000000.
            return Send("onAppOpenAdPaidEvent", Format("{0};1;USD;{1}", ad, int64_t(callback.revenue * 1e9)));
        case Click:
            return Send("onAppOpenAdClicked", ad);
        case Closed:
            return Send("onAppOpenAdDismiss", ad);
        case Shown:
        case Reward:
            return;
    }
}

}  // namespace

void DefineAppOpenAd(JavaObject& plugin) {
    // Replaces the whole state, so a unit or a background time from an earlier Install does not
    // live on.
    appOpen = {.network = std::make_shared<SimulatedNetwork>(AdCode::Admob, Report)};
    plugin.Define("configAppOpenAd", [](int timeBg, int) { appOpen.secondsInBackground = timeBg; })
        .Define("isAppOpenAdLoaded", [] { return appOpen.network->Has(kind, placement); });
    plugin.Define("loadAppOpenAd", [](std::string unit) {
        appOpen.unit = unit;
        Send("onAppOpenAdLoad", unit);
        appOpen.Load();
    });
    plugin.Define("showAppOpenAd", [] {
        const bool isShown = appOpen.network->ShowFullScreen(kind, placement);
        if (isShown) appOpen.Load();  // the next one
        return isShown;
    });
}

void OnAppPaused(bool paused, bool isAdOpen) {
    if (paused) appOpen.pausedAt = device.Now();
    if (paused || isAdOpen) return;
    Send("gameIsBecomeActive");
    // With a limit of 30 s, a pause at 100 s and a return at 130 s offer an ad, and a return at
    // 129 s does not. A limit of 0, the initial one, offers it on each return without an open ad.
    if (device.Now() - appOpen.pausedAt >= appOpen.secondsInBackground) Send("showOpenAd");
}

}  // namespace StandIns
