// What only the device knows and can do, with the SDK's rules around it. Main thread only.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/base/event.h"
#include "engine/scene/component.h"

/// The log's lines about a click on an ad. An empty one is left out.
struct ClickLog {
    const char *clicked = "", *leavesApp = "", *returns = "";
    // The end of the veto
    const char *stayed = "mysdk: sdkmanager ad click but not openLink",
               *returned = "mysdk: sdkmanager set allow openad after open link";
};

class GameHelper : public Component {
  public:
    inline static Ref<GameHelper> Instance;

    std::string deviceid;
    std::string countryCode;   // lower case; empty until it is known
    std::string languageCode;  // of the device, lower case; "default" when it is not known
    std::string AdsIdentify;   // the advertising id, which is never logged; empty until it is known
    /// A veto on the next app-open ad: whoever finds it false sets it true again.
    bool isAlowShowAppOpenAd = true;

    /// At the start, and when the plugin sends the country, which may be empty; with true when the ads are to be
    /// configured for it.
    inline static Event<const std::string&, bool> OnCountryKnown;
    /// An event for the analytics service.
    inline static Event<const std::string&> OnEvent;

    void Awake() override;
    void Start() override;
    void OnPause(bool paused) override;

    // Facts

    /// Milliseconds since 1970 by the plugin's clock; by the engine's where there is no plugin.
    static int64_t CurrentTimeMilisReal();
    /// 1 in Vietnam, 3 until the plugin was asked.
    static int getFlagVn();
    static int getFreeMem();
    static int getScreenWidth();
    // The answers of this platform.
    static int getFreeDisk() { return 10000; }
    static bool checkLvXaDu() { return true; }
    static bool checkPackageAppIsPresent(const std::string& /*pkg*/) { return false; }

    /// These ask the plugin anew.
    void getLanguageCode();
    void getCountryCode();
    static void getAdsIdentify();

    // Links and the store

    /// Whether it is an http, https or market address.
    static bool CanOpen(const std::string& link);
    /// Any other is logged and refused.
    static void gotoLink(const std::string& link);
    static void gotoStore(const std::string& pkg);
    static void openFanpage(const std::string& id);
    /// This game's own store page.
    static std::string getlinkStore();
    static std::string getlinkHttpStore();
    /// The store's review dialog.
    static void rate();

    // Vibration, flash and notifications

    static void ChangeSettingVibrate(bool on);
    /// Types 0 to 6 have patterns of their own; any other is a light tick.
    static void Vibrate(int type);
    static void switchFlash(bool on);
    /// Returns the notification's id.
    static int pushNotify(int secondsFromNow, const std::string& title, const std::string& msg);
    static void cancelNoti(const std::string& ids);

    // Ads and consent

    /// The unit of the app-open ad, and a character code that its configuration is given.
    inline static std::string appOpenAdUnit;
    inline static char isAdSkip = 0;
    static void configAppOpenAd(int timeBg);
    static void loadAppOpenAd();
    static bool isAppOpenAdLoaded();
    static bool showAppOpenAd();
    static void cfCheckAdErr(bool isCheck);
    /// Asks for the consent form, once in a run and never after it was shown. False when no form will show.
    bool showCMP();
    inline static Event<> OnNoConsentForm;
    /// An ad was clicked: vetoes the app-open ad until the player is back, or for these seconds if the click does not
    /// leave the app.
    static void onClickAd(float secondsToLeave = 2.5f, const ClickLog& log = {});
    /// This platform has no tracking permission to ask for; only that it was asked is stored.
    static bool isRequestIDFA();
    static void requestIDFA();

  private:
    void ForgetOtherDevice();
    void HandleGetCountryCode(const std::string& code);
    void HandleGetAdsIdentify(const std::string& id);
    void LiftClickVeto(const char* logged);

    bool isShowCMP = false;
    std::optional<ClickLog> clickedAd;
};
