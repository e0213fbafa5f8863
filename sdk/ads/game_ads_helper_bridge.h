// Receives the device plugin's messages about ads: the app-open ad, the return to the app, tracking and consent.
// It renames its object to "GameAdsHelperBridge", which is where they are sent, so it needs an object of its own.
#pragma once

#include <cstdint>
#include <string>

#include "engine/base/event.h"
#include "engine/scene/component.h"
#include "sdk/ads/base/ad_types.h"

class GameAdsHelperBridge : public Component {
  public:
    /// The first one to wake; any other is inert.
    inline static Ref<GameAdsHelperBridge> Instance;
    /// With 0 when the consent form was shown or will not be; with 1 and the consent string for a result.
    inline static Event<int, const std::string&> CBRequestGDPR;

    /// On the stage, like any other ad: no other covers it, and a lost dismissal cannot leave the game frozen.
    bool ShowAppOpenAd(const std::string& placement);

    static void onshowCmp();
    static void onNotShowCMP() { CBRequestGDPR(0, "0"); }

    void Awake() override;

  private:
    void ReceiveAppOpenAd();
    void ReceiveConsent();

    void _showOpenAds();
    bool MayShowOnResume();

    int64_t tShowAppOpenAd = 0;
    AdCallBack reportAppOpenAd;  // while one is open
};
