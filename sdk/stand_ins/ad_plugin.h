// The one simulated ad plugin. It answers behind the five Java class names and behind MAX's own interface, on the
// stand-ins' thread, and throws JavaError at a call that the real plugin would not know.
// Everything in this header belongs to the main thread.
#pragma once

#include <functional>
#include <random>
#include <string>
#include <vector>

#include "sdk/ads/base/ad_types.h"

/// An ad as the plugin knows it.
struct SimulatedAd {
    /// The AdCode of the plugin: Admob (for the low floor too), Facebook, Max, MaxMy, MyTarget or Yandex.
    int network = 0;
    AdKind kind = AdKind::Full;
    std::string placement;  // empty for Max, MyTarget and Yandex, which are not told it
    std::string unit;

    /// For display, such as "AdMob".
    std::string NetworkName() const;
};

/// Where the game asked for a banner or rectangle, as in BannerRequest, RectBannerRequest and RectNativeRequest.
struct SimulatedAdPlace {
    int pos = BOTTOM;
    float width = 0, height = 0;  // dp; 0 or less leaves the size to the view
    float dx = 0, dy = 0;
};

/// What the player does with an ad. They can be called at any time, and do nothing once the ad has closed.
struct SimulatedAdInput {
    std::function<void()> click;
    std::function<void()> reward;  // before `close`; ignored unless the ad is rewarded
    /// Ends a full-screen ad, collapses a collapsible banner, dismisses a collapsible native (which is then hidden).
    std::function<void()> close;
};

/// Draws the plugin's ads.
class SimulatedAdViews {
  public:
    virtual ~SimulatedAdViews() = default;

    /// Covers the screen until the view calls `input.close` and removes itself. A second ad can open over the first.
    virtual void ShowFullScreen(const SimulatedAd& ad, SimulatedAdInput input) = 0;
    /// For the kinds from Banner to NtCl. There is one view for a network and kind: a second call moves or refills it.
    virtual void ShowBanner(const SimulatedAd& ad, const SimulatedAdPlace& place, SimulatedAdInput input) = 0;
    /// Only for a view that is shown.
    virtual void HideBanner(const SimulatedAd& ad) = 0;
};

/// StandIns::Install resets all of it: set it afterwards.
struct AdPluginControls {
    /// The kinds that have ads; loads of the others fail.
    enum class Fill { None, Rewarded, All };  // Rewarded is AdKind::Gift alone
    Fill fill = Fill::All;
    /// Not owned. Without views nothing is drawn, and a full-screen ad pays and closes after `showSeconds`.
    SimulatedAdViews* views = nullptr;
    /// On the device's clock.
    double loadSeconds = 0.05, showSeconds = 0.5;
    /// How many of a hundred shows are refused, and callbacks lost, repeated or late by up to 100 s.
    int faultPercent = 0;
    std::mt19937 faults{1};

    // Scripts, for tests

    /// A callback of the plugin.
    enum Event { Loaded, LoadFailed, Shown, ShowFailed, Impression, Paid, Click, Reward, Closed };
    struct Step {
        Event event;
        double at = 0;  // seconds after the call
    };
    /// The callbacks that answer one call, sent as they stand: none, twice, late or out of order.
    struct Answer {
        std::vector<Step> steps;
        bool isRefused = false;  // a show answers false; MAX, myTarget and Yandex report ShowFailed
    };
    /// May change the answer that a load is about to get: {Loaded}, or {LoadFailed} without fill.
    std::function<void(const SimulatedAd&, Answer&)> onLoad;
    /// The same for a full-screen show: {Shown, Impression, Paid}, and without views {Reward, Closed} after them.
    /// A view opens when Shown is among the steps and Closed is not.
    std::function<void(const SimulatedAd&, Answer&)> onShow;

    /// The network that fills AdMob's and MAX's ads; "@@@" at its end marks a test ad.
    std::string adSource = "Simulated";
    /// Of one impression. AdMob's plugin reports it in billionths.
    double revenue = 0.002;
};

namespace StandIns {

AdPluginControls& AdPlugin();
// Parts of Install
void InstallAds();
void RemoveAds();

}  // namespace StandIns
