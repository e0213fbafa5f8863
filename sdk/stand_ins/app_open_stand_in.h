// The device plugin's app-open ad, served by the simulated ad plugin. It reports by messages to GameAdsHelperBridge.
#pragma once

class JavaObject;

namespace StandIns {

/// Adds the app-open calls to the device plugin's class.
void DefineAppOpenAd(JavaObject& plugin);
/// On the return, unless an ad is open: the app is active again, and after a long absence an ad is offered.
void OnAppPaused(bool paused, bool isAdOpen);

}  // namespace StandIns
