// What SDKManager and GameHelper ask of the ads coordinator beyond `Ads`. The answers here are those of a game
// without a first-open ad.
#pragma once

#include "sdk/services.h"

struct OpenAdConfig {
    int OpenAdTimeWaitShowFirst = 0;  // seconds that the watch for a first ad runs
    int OpenAdShowtype = 0;           // what it waits for: 0, 2 and 4 the app-open ad, the others an interstitial
    int OpenAdIsShowFirstOpen = 0;    // 2 lets it act after the splash
    int isNewlogFirtOpen = 24;        // see SDKManager::doShowFirst
    int isApplyLogicSkip = -1;
    std::string OpenAdIdAndroid;
};

class StartupAds {
  public:
    virtual ~StartupAds() = default;

    virtual OpenAdConfig openAdConfig() { return {}; }
    /// 0 while an app-open ad is not allowed, else OpenAdIsShowFirstOpen.
    virtual int isShowOpenAds(bool /*isFirstOpen*/) { return 0; }
    /// An interstitial is on screen.
    virtual bool isShowFulled() { return false; }
    /// An interstitial is ready, in any list and also as an open ad.
    virtual bool isFull4Show(const std::string& /*placement*/) { return false; }
    /// Without the play-time and count checks, the wait overlay and the close button.
    virtual bool showFull(const FullAdRequest&, int /*imageType*/) { return false; }
    /// Through the low-priority AdMob adapter; false where there is none.
    virtual bool showFullLowPriority(const std::string& /*placement*/, AdCallBack) { return false; }
    /// Not for the splash, and with the count check.
    virtual void loadFull4ThisTurn(const std::string& /*placement*/, int /*level*/, int /*imageType*/) {}
    virtual void loadNative(const std::string& /*placement*/, bool /*keepsWhenAdsAreRemoved*/) {}
    virtual void hideRectNt() {}
    /// Shows or hides obWaitAd.
    virtual void showWaitOverlay(bool /*isShown*/) {}

    virtual void configWithRegion(bool /*flag*/) {}
    /// Sets FbntFullECPMdefault to the country's default.
    virtual void useDefaultEcpmOf(const std::string& /*countryCode*/) {}
    virtual void checkChangeSpecialCon() {}
    /// GameAdsHelperBridge's notice that no consent form will show.
    virtual void onNotShowCMP() {}

    /// nullptr restores the answers above.
    inline static StartupAds* current = nullptr;
};

inline StartupAds& startupAds() {
    static StartupAds withoutAds;
    return StartupAds::current ? *StartupAds::current : withoutAds;
}
