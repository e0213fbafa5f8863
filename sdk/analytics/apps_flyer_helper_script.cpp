/*
 * Ties the attribution service to the rest of the app. Awake claims the single Instance and loads
 * the short codes of media sources, Start hands over the callbacks, and a second later the service
 * itself is started. Conversion data or a deep link then arrives on the main thread, updates the
 * stored source and campaign, and is announced through AdsLink and, when a value is new, as an
 * event of FIRhelper. The static log methods go the other way and pass levels and ad revenue to
 * the service.
 */
#include "sdk/analytics/apps_flyer_helper_script.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/json_writer.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text_case.h"
#include "sdk/analytics/ads_link.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/log_event_api.h"
#include "sdk/analytics/on_main_thread.h"
#include "sdk/analytics/stored_attribution.h"
#include "sdk/foundation/json_decoder.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/service_settings.h"

COMPONENT(AppsFlyerHelperScript, Component)

namespace {

// Pairs of short code and media source name, in the form that mapNewMediaSource reads. The
// literals are joined into one text, so every line but the last has to end with a semicolon.
constexpr const char* builtInSources =
    "gg,googleadwords_int;min,mintegral_int;apl,applovin_int;fb,Facebook Ads;uni,unityads_int;"
    "cpr,af_cross_promotion;ir,ironsource_int;tik1,bytedanceglobal_int;ret,restricted;asa,Apple Search Ads;"
    "mvis,mobvista_int;tik2,tiktokglobal_int;tap,tapjoy_int";

/// One attribution value.
struct Attributed {
    const char* dataKey;  // in the conversion data
    // A pointer, so that the constant table below can still read and write the stored setting.
    Setting<std::string>* stored;
    // With true, a value that contains "unknown" leaves the stored one as it was.
    bool ignoresUnknown = false;

    std::string Get() const { return *stored; }
    void Set(const std::string& value) const { *stored = value; }
};
// These two have names of their own because the callbacks compare and replace them; the table
// repeats them so that Remember treats all values alike.
constexpr Attributed source{"media_source", &StoredAttribution::mediaSource, true};
constexpr Attributed campaign{"campaign", &StoredAttribution::campaign, true};
constexpr Attributed attributedValues[] = {source,
                                           campaign,
                                           {"af_adset", &StoredAttribution::adset},
                                           {"af_ad", &StoredAttribution::ad},
                                           {"af_ad_id", &StoredAttribution::adId}};

// Keys that are not in the table are ignored. Values are stored in lower case, so a source that
// arrives as "Facebook Ads" is kept as "facebook ads", and the test for "unknown" works in any
// case.
void Remember(const std::string& dataKey, const std::string& value) {
    const std::string lower = LowerCase(value, "en");
    for (auto& kept : attributedValues)
        if (dataKey == kept.dataKey && !(kept.ignoresUnknown && lower.find("unknown") != lower.npos)) kept.Set(lower);
}

}  // namespace

void AppsFlyerHelperScript::Awake() {
    // A second component leaves Instance alone, and the same test in Start keeps it from setting
    // up the service again.
    if (Instance) return;
    Instance = this;
    mapNewMediaSource(builtInSources);
}

void AppsFlyerHelperScript::Start() {
    if (Instance != this) return;
    AttributionService::Setup setup;
    setup.isDebug = isDebug;
    setup.host = Services::attribution_host;
    setup.devKey = Services::attribution_key;
    setup.appID = Services::attribution_app_id;
    // Without these four the service has no conversion listener; deep links are still wanted and
    // are registered below in either case.
    if (getConversionData) {
        setup.onConversionData = OnMainThread(&AppsFlyerHelperScript::onConversionDataSuccess);
        setup.onConversionFail = OnMainThread(&AppsFlyerHelperScript::onConversionDataFail);
        setup.onAppOpen = OnMainThread(&AppsFlyerHelperScript::onAppOpenAttribution);
        setup.onAppOpenFail = OnMainThread(&AppsFlyerHelperScript::onAppOpenAttributionFailure);
    }
    setup.onDeepLink = OnMainThread(&AppsFlyerHelperScript::OnDeepLink);
    analyticsServices.attribution->Initialize(std::move(setup));
    // Comes after Initialize, as the service must know its callbacks before it starts.
    After(1, [this] { checkStartAF(); });
}

void AppsFlyerHelperScript::checkStartAF() {
    // The flag is set and tested in one step, so whichever of the timer and an earlier caller
    // comes second only logs.
    if (std::exchange(isStartAf, true)) return LogDebug("mysdk: AF checkStartAF is started");
    LogDebug("mysdk: AF checkStartAF start");
    analyticsServices.attribution->Start();
}

// Events

void AppsFlyerHelperScript::logEvent(const std::string& eventName, const TextParams& params) {
    analyticsServices.attribution->SendEvent(eventName, params);
}

void AppsFlyerHelperScript::logAdRevenue(const std::string& placement, AFMediationNetwork mediaNet,
                                         const std::string& adSource, const std::string& adformat,
                                         const std::string& adunitId, const std::string& countrycode, double revenue,
                                         const std::string& currency) {
    TextParams params = {{"placement", placement}, {"ad_type", adformat}, {"ad_unit", adunitId}};
    if (!countrycode.empty()) params.emplace_back("country", countrycode);
    // The braces fill AdRevenue by position: network that paid, mediation network, currency,
    // amount.
    analyticsServices.attribution->LogAdRevenue({adSource, mediaNet, currency, revenue}, params);
}

void AppsFlyerHelperScript::logLevelAchieve(int lv, std::string_view rules) {
    const TextParams params = {{"af_level", NumberText(lv)}};
    logEvent("af_level_achieved", params);
    // The number is padded to four digits, so level 7 gives Level_success_0007.
    if (isMatchRules(lv, rules)) logEvent(Format("Level_success_{0:0000}", lv), params);
}

// The first entry whose range holds the level decides.
bool AppsFlyerHelperScript::isMatchRules(int lv, std::string_view rules) {
    // With "1-5:1,10-80:5", level 12 skips the first entry because it lies above 5, falls into the
    // second, and gives false as 12 % 5 is 2; level 15 gives true. Once an entry holds the level,
    // later ones are not looked at, even when the answer is false.
    for (auto entry : Split(rules, ',')) {
        auto parts = Split(entry, ':');
        if (parts.size() != 2) continue;
        auto range = Split(parts[0], '-');
        // -1 stands for a missing or unreadable number. An entry without a usable first level is
        // skipped, while one without a last level has no upper end.
        int first = range.empty() ? -1 : ParseNumber<int>(range[0]).value_or(-1);
        int last = range.size() < 2 ? -1 : ParseNumber<int>(range[1]).value_or(-1);
        if (first <= 0 || lv < first || (last > 0 && lv > last)) continue;
        int step = ParseNumber<int>(parts[1]).value_or(0);
        // The ends of a range match whatever the step. A step of 0, or one that cannot be read,
        // leaves only those ends and also keeps the remainder from dividing by zero.
        return lv == first || lv == last || (step != 0 && lv % step == 0);
    }
    return false;
}

// Media sources

void AppsFlyerHelperScript::mapNewMediaSource(std::string_view text) {
    for (auto entry : Split(text, ';')) {
        auto fields = Split(entry, ',');
        // Entries that are not two filled fields are dropped. As no stored name is empty, an empty
        // media source can never pass the suffix test in checkSameSource.
        if (fields.size() == 2 && !fields[0].empty() && !fields[1].empty())
            dicMediaSource[std::string(fields[0])] = fields[1];
    }
}

// Conversion data is stored in lower case, so a name such as "Facebook Ads" could never match as it is written.
bool AppsFlyerHelperScript::checkSameSource(std::string_view code) const {
    // A code that is not in the map matches no source. Otherwise the stored source only has to end
    // with the mapped name, so text in front of it does no harm.
    const auto found = dicMediaSource.find(code);
    return found != dicMediaSource.end() && LowerCase(source.Get(), "en").ends_with(LowerCase(found->second, "en"));
}

// The service's callbacks

void AppsFlyerHelperScript::onConversionDataSuccess(const std::string& text) {
    if (text.empty()) return;
    const JsonValue data = JsonDecoder::DecodeText(text);
    if (!data.IsObject()) return onConversionDataFail("the conversion data is not a JSON object");

    // Taken before the loop overwrites the settings; what is new is judged against these copies.
    const std::string sourceBefore = source.Get(), campaignBefore = campaign.Get();
    TextParams entries;
    for (auto& [key, value] : data.Entries()) {
        entries.emplace_back(key, value.ScalarText());
        // A null value still goes into the report but does not replace what is stored.
        if (!value.IsNull()) Remember(key, entries.back().second);
    }
    // Has to follow the loop, since checkSameSource reads the stored source.
    if (!checkSameSource("ir")) AdsLink::OnOtherSourceThanIron();
    ReportConversion(entries);

    std::string sourceNow = source.Get(), campaignNow = campaign.Get();
    // Names of three characters or fewer never count as new, although they are stored.
    const bool isNewSource = sourceNow != sourceBefore && sourceNow.size() > 3;
    const bool isNewCampaign = campaignNow != campaignBefore && campaignNow.size() > 3;
    if (isNewSource) LogDebug("mysdk: AF Rcv new mediaSource=" + sourceNow);
    if (isNewCampaign) LogDebug("mysdk: AF Rcv new meiaCampain=" + campaignNow);
    LogDebug(Format("mysdk: AF mediaSource={0}, meiaCampain={1}", sourceNow, campaignNow));
    // Changes only this copy, for the event name: "facebook ads" is reported as
    // af_source_facebook_ads, and the setting keeps its blank.
    std::ranges::replace(sourceNow, ' ', '_');
    if (isNewSource) FIRhelper::logEvent("af_source_" + SdkUtil::Shortened(sourceNow, 25));
    if (isNewCampaign) FIRhelper::logEvent("af_cam_" + SdkUtil::Shortened(campaignNow, 25));

    // Set before the two events below, so their subscribers already see that data has arrived.
    isGetData = true;
    AdsLink::OnCampaignKnown(isNewSource || isNewCampaign);
    OnConversionDataDone(true, text);
}

// The server that reads the report expects a blank at the end of every key.
void AppsFlyerHelperScript::ReportConversion(const TextParams& entries) {
    // The counter starts at 1, so only the first conversion data of a run is reported.
    if (isLogCon <= 0) return;
    --isLogCon;
    JsonWriter report;
    for (auto& [key, value] : entries) {
        LogDebug(Format("mysdk: AF data conversion key={0}, value={1}", key, value));
        report.Add(key + " ", value);
    }
    Myapi::LogEventApi::Instance().LogEvent(Myapi::MyEventLog::AdsMaxConversionData, report.Text());
}

// Also reached from onConversionDataSuccess when the text is not a JSON object. Nothing stored
// changes and isGetData stays as it is.
void AppsFlyerHelperScript::onConversionDataFail(const std::string& error) {
    LogDebug("didReceiveConversionDataWithError " + error);
    OnConversionDataDone(false, error);
}

void AppsFlyerHelperScript::onAppOpenAttribution(const std::string& data) { LogDebug("onAppOpenAttribution " + data); }

void AppsFlyerHelperScript::onAppOpenAttributionFailure(const std::string& error) {
    LogDebug("onAppOpenAttributionFailure " + error);
}

// Only a link that was found, with a deep_link_value of at least four characters, changes
// anything; all others end in the log.
void AppsFlyerHelperScript::OnDeepLink(const DeepLink& link) {
    LogDebug("AF OnDeepLink");
    if (link.status == DeepLink::NotFound) return LogDebug("AF OnDeepLink Deep link not found");
    if (link.status == DeepLink::Error) return LogDebug("AF OnDeepLink Deep link error");
    LogDebug(Format("AF OnDeepLink This is a {0} deep link", link.isDeferred ? "deferred" : "direct"));
    for (auto& [key, value] : link.entries) LogDebug(Format("AF OnDeepLink {0}={1}", key, value));

    const auto entry = std::ranges::find(link.entries, "deep_link_value", &TextParams::value_type::first);
    if (entry == link.entries.end() || entry->second.size() < 4) return;
    const std::string &linked = entry->second, lower = LowerCase(linked, "en");

    // A campaign's third part is the short code of its media source.
    const auto parts = Split(lower, '_');
    // For "summer_us_fb_1" the third part is "fb", so the source becomes the name mapped to that
    // code. With fewer parts, a one-letter part or an unmapped code, the stored source stays.
    if (parts.size() >= 3 && parts[2].size() > 1)
        if (auto found = dicMediaSource.find(parts[2]); found != dicMediaSource.end()) source.Set(found->second);

    // Compared before the next line overwrites the campaign. The comparison heeds case, and the
    // link is stored as written, unlike conversion data.
    const bool isNew = campaign.Get() != linked;
    campaign.Set(linked);
    // Raised for a known campaign too, with false, once source and campaign are both stored.
    AdsLink::OnCampaignKnown(isNew);
    if (isNew) FIRhelper::logEvent(SdkUtil::Shortened("af_depl_" + linked, 38));
    isGetData = true;
}
