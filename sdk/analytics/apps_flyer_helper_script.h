// Attribution: learns which campaign brought this install, and reports levels and ad revenue back.
// stored_attribution.h has what it learned.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "engine/base/event.h"
#include "engine/scene/description.h"
#include "sdk/analytics/analytics_services.h"

class AppsFlyerHelperScript : public Component {
  public:
    static inline Ref<AppsFlyerHelperScript> Instance;
    /// With true and the conversion data, or false and the error.
    static inline Event<bool, const std::string&> OnConversionDataDone;

    bool isDebug = false;
    bool getConversionData = true;
    /// Conversion data or a deep link has arrived in this run.
    bool isGetData = false;

    void Awake() override;
    void Start() override;

    /// Starts the service unless it runs: 1 s after Start, or earlier when the tracking permission is answered.
    void checkStartAF();

    static void logEvent(const std::string& eventName, const TextParams& params = {});
    static void logAdRevenue(const std::string& placement, AFMediationNetwork mediaNet, const std::string& adSource,
                             const std::string& adformat, const std::string& adunitId, const std::string& countrycode,
                             double revenue, const std::string& currency);
    /// Levels that match the rules get an event of their own as well.
    static void logLevelAchieve(int lv, std::string_view rules);
    /// Rules such as "1-5:1,10-80:5": every level from 1 to 5, then every fifth up to 80.
    static bool isMatchRules(int lv, std::string_view rules);

    /// Adds or replaces short codes of media sources: "gg,googleadwords_int;min,mintegral_int".
    void mapNewMediaSource(std::string_view text);
    /// Whether the install came from the media source with this short code.
    bool checkSameSource(std::string_view code) const;

    // The service's callbacks, on the main thread
    void onConversionDataSuccess(const std::string& text);
    void onConversionDataFail(const std::string& error);
    void onAppOpenAttribution(const std::string& data);
    void onAppOpenAttributionFailure(const std::string& error);
    void OnDeepLink(const DeepLink& link);

    FIELDS(AppsFlyerHelperScript, isDebug, getConversionData)

  private:
    void ReportConversion(const TextParams& entries);

    int isLogCon = 1;  // conversion reports left in this run
    bool isStartAf = false;
    std::map<std::string, std::string, std::less<>> dicMediaSource;
};
