/*
 * Reads the ad sections of remote configuration into AdsHelper's currConfig, its adapters and the
 * stored settings. Parse takes the sections in turn and answers whether the configuration changed,
 * upon which AdsHelper puts it in force. Region entries are chosen by country code or campaign;
 * while the campaign is unknown, entries that fit neither are held as ready copies of the
 * configuration. checkCampain later adopts one of those copies, so it finds something only after a
 * Parse that held some.
 */
#include "sdk/ads/ads_remote_config.h"

#include <algorithm>
#include <cctype>
#include <functional>
#include <utility>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text_case.h"
#include "sdk/ads/ads_helper.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/remote_config.h"
#include "sdk/analytics/stored_attribution.h"
#include "sdk/foundation/device/game_helper.h"

using RemoteConfig::Has;
using RemoteConfig::IntegerIn;
using RemoteConfig::LeaveOutIfBad;
using RemoteConfig::Members;
using RemoteConfig::TextIn;
using Remote = ObjectAdsCf::Remote;

namespace {

bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

/// Whole: "ca" is a word of "us, ca" but not of "cany_any".
bool HasWord(std::string_view text, std::string_view word) {
    const auto isPart = [&](size_t place) {
        // For a word at the very start, place - 1 wraps round to the largest size_t, fails the
        // size test and so counts as a boundary.
        return place < text.size() && (std::isalnum(static_cast<unsigned char>(text[place])) || text[place] == '_');
    };
    for (size_t place = text.find(word); place != text.npos; place = text.find(word, place + 1))
        if (!isPart(place - 1) && !isPart(place + word.size())) return true;
    return false;
}

// The stored campaign may be there before IsCampaignKnown turns true, so ReadRegions can match a
// campaign while attribution is still open.
std::string Campaign() { return LowerCase(StoredAttribution::campaign.Get(), "en"); }
bool IsCampaignKnown() { return AppsFlyerHelperScript::Instance && AppsFlyerHelperScript::Instance->isGetData; }
bool IsFromSource(std::string_view code) {
    return AppsFlyerHelperScript::Instance && AppsFlyerHelperScript::Instance->checkSameSource(code);
}

// A pattern has up to three parts split at '_'. "us_game_ir" needs a campaign that begins with
// "us_game_" and has "ir" as its source or third part; "us_any_ir" needs only "us_" in front.
// "cany_any_x1" takes any beginning and tests x1 alone. The campaign must already be in lower
// case.
bool MatchesPattern(std::string_view pattern, std::string_view campaign) {
    const auto parts = Split(pattern, '_');
    if (parts.empty()) return false;
    std::string prefix(parts[0]);
    if (parts.size() > 1 && parts[1] != "any") prefix.append("_").append(parts[1]);
    if (prefix != "cany" && !campaign.starts_with(prefix + "_")) return false;
    // A missing third part, or one shorter than two characters, asks nothing more of the campaign.
    if (parts.size() < 3 || parts[2].size() < 2 || IsFromSource(parts[2])) return true;
    const auto campaignParts = Split(campaign, '_');
    return campaignParts.size() > 2 && campaignParts[2] == parts[2];
}

void IfGood(const JsonValue& rules, const char* key, const std::function<void()>& read) {
    // An absent key leaves the present value alone, so an entry needs to name only what it
    // changes.
    if (Has(rules, key)) LeaveOutIfBad(read);
}

/// Of the "default" entry alone.
void ReadRevenueRules(const JsonValue& rules) {
    for (auto [key, field] : {std::pair{"is_log_admob_va2af", &FIRhelper::isLogAdmobRevenueAppsFlyer},
                              {"is_log_admob_va2af_me", &FIRhelper::isLogAdmobRevenueAppsFlyerinMe}})
        IfGood(rules, key, [&] {
            *field = IntegerIn(rules, key);
            settings.SetInt(key, *field);
        });
    IfGood(rules, "ad_va_divide", [&] {
        const int divisor = IntegerIn(rules, "ad_va_divide");
        // Thrown before the setter is reached, so zero or a negative number leaves the old divisor
        // in place.
        if (divisor < 1) throw RemoteConfig::Malformed("ad_va_divide is below 1");
        AdRevenue::setAdmobRevenewDivide(divisor);
    });
}

/// They are only stored: no plugin is given them.
void StoreClickSettings(const JsonValue& rules) {
    for (auto [remoteKey, storedKey] : {std::pair{"cf_ntfull_click", "mem_cf_ntfull_lic"},
                                        {"cf_ntfbfull_click", "mem_cf_ntfbfull_lic"},
                                        {"cf_nt_dayclick", "mem_cf_nt_dayflic"}})
        IfGood(rules, remoteKey, [&] { settings.SetText(storedKey, TextIn(rules, remoteKey)); });
}

// The kind is found by substring, so the order of the tests counts: "cf_full_img" also contains
// "cf_full" and must be tested first. For a network other than Admob it falls through and sets the
// ordinary interstitial id.
void SetDefaultId(AdsBase& adapter, int code, const JsonValue& ids, const std::string& key) {
    if (Contains(key, "cf_banner"))
        adapter.setBannerId(TextIn(ids, key));
    else if (Contains(key, "cf_open"))
        settings.SetText(Format("mem_df{0}_open_id", code), TextIn(ids, key));
    else if (Contains(key, "cf_full_img") && code == AdCode::Admob)
        settings.SetText("mem_df_full_img_id", TextIn(ids, key));
    else if (Contains(key, "cf_full"))
        adapter.setFullId(TextIn(ids, key));
    else if (Contains(key, "cf_gift"))
        adapter.setGiftId(TextIn(ids, key));
    else
        throw RemoteConfig::Malformed(Format("there is no ad kind {0}", key));
}

}  // namespace

bool AdsRemoteConfig::Parse() {
    bool isChanged = false;
    // Each section is wrapped on its own, so that a malformed one does not keep the later ones
    // from being read.
    LeaveOutIfBad([&] { isChanged |= ReadRegions(); });
    LeaveOutIfBad([&] { isChanged |= ReadByCountry("ads_region2_android", Remote::Region2); });
    // These ids go straight to the adapters and the settings, so they do not count as a change and
    // by themselves cause no rebuild.
    LeaveOutIfBad([&] { ReadDefaultIds(); });
    LeaveOutIfBad([&] { isChanged |= ReadPlacements(); });
    LeaveOutIfBad([&] { isChanged |= ReadByCountry("mytarget_ad_placement", Remote::MyTarget); });
    LeaveOutIfBad([&] { isChanged |= ReadByCountry("yandex_ad_placement", Remote::Yandex); });
    return isChanged;
}

/// A key other than "default" is a list of country codes, among which campaigns such as "cany_any_x1" may stand.
bool AdsRemoteConfig::TakesCountry(const std::string& regionKey) {
    if (regionKey == "default") return true;
    const std::string country = GameHelper::Instance ? GameHelper::Instance->countryCode : "";
    // Only the key is lower-cased, so the country code has to arrive in lower case. An unknown
    // country matches nothing but "default".
    if (country.empty() || !HasWord(LowerCase(regionKey, "en"), country)) return false;
    // A match also records the country in the configuration; "default" returned earlier and leaves
    // countrycode untouched.
    helper.currConfig.countrycode = country;
    return true;
}

// Gives back the first matching part in its original spelling. A plain country code is a pattern
// too: "us" matches a campaign that begins with "us_".
std::optional<std::string> AdsRemoteConfig::CampaignPart(std::string_view regionKey, std::string_view campaign) {
    for (auto part : Split(regionKey, ','))
        if (MatchesPattern(LowerCase(part, "en"), campaign)) return std::string(part);
    return {};
}

// The tags tell the cases apart: country1 is "default", country2 a country match, country3 a
// campaign match, which may follow either, and country4 an entry that is held for later.
static void LogRegion(const ObjectAdsCf& config, const std::string& key, bool isForCountry,
                      const std::optional<std::string>& campaignPart) {
    const bool isForThis = isForCountry || campaignPart;
    if (key == "default")
        LogDebug("mysdk: fir parserConfig ads curr cf country1=" + key);
    else if (isForCountry)
        LogDebug(Format("mysdk: fir parserConfig ads curr cf country2={0} GameHelper_countryCode={1}", key,
                        config.countrycode));
    if (campaignPart)
        LogDebug(Format("mysdk: fir parserConfig ads curr cf country3={0} campar={1}", key, *campaignPart));
    if (!isForThis) LogDebug(Format("mysdk: fir parserConfig ads curr cf country4={0} obads=null", key));
    LogDebug(
        Format("mysdk: fir parserConfig ads willrcvCf={0} country={1} sdk_campain={2} campar={2} obads.countrycode={3}",
               isForThis, key, config.mediaCampain, config.countrycode));
}

// Entries apply in the order of the text, so a later one overrides an earlier one.
bool AdsRemoteConfig::ReadRegions() {
    ObjectAdsCf& config = helper.currConfig;
    const JsonValue regions = RemoteConfig::Object("ads_region_android");
    const std::string campaign = Campaign();
    bool isChanged = false;
    // Copies held from an earlier parse go first, or checkCampain could bring back outdated rules.
    dicRegionWait4Campain.clear();
    for (auto& [key, rules] : regions.Entries()) {
        const bool isForCountry = TakesCountry(key);
        const auto campaignPart = CampaignPart(key, campaign);
        const bool isForThis = isForCountry || campaignPart;
        // With the campaign known, an entry that does not fit never will, so it is dropped.
        // Otherwise it goes on and is held.
        if (!isForThis && IsCampaignKnown()) continue;
        if (!rules.IsObject()) {
            LogWarning(Format("mysdk: fir ex=the ads' region \"{0}\" is no object", key));
            continue;
        }
        // Set before any rules are read, so the configuration names the campaign these rules
        // belong to.
        if (campaignPart) config.mediaCampain = campaign;
        LogRegion(config, key, isForCountry, campaignPart);
        if (!isForThis) {
            // The copy starts from the configuration as read so far. With "default" first and a
            // campaign entry second, it holds the default rules with the campaign's laid over
            // them; entries further down are not in it.
            ObjectAdsCf copy = config;
            copy.readRemote(Remote::Region, rules);
            dicRegionWait4Campain.push_back({key, copy});
            continue;
        }
        config.readRemote(Remote::Region, rules);
        ReadDeviceRules(rules);
        if (key == "default") ReadRevenueRules(rules);
        isChanged = true;
        // The entry of a known campaign is final: stopping here keeps later country entries from
        // overriding it. While the campaign is still open, reading goes on.
        if (campaignPart && IsCampaignKnown()) break;
    }
    return isChanged;
}

void AdsRemoteConfig::ReadDeviceRules(const JsonValue& rules) {
    IfGood(rules, "cf_open_newlogicn", [&] {
        helper.loads.isNewlogFirtOpen = IntegerIn(rules, "cf_open_newlogicn");
        settings.SetInt("cf_open_newlogicn", helper.loads.isNewlogFirtOpen);
    });
    IfGood(rules, "cf_logic_iron", [&] {
        // The remote value counts only for players who came from source "ir". For others, or
        // without an AppsFlyer instance, 0 is used and stored.
        helper.statusLogicIron = IsFromSource("ir") ? IntegerIn(rules, "cf_logic_iron") : 0;
        settings.SetInt("mem_cf_login_iron", helper.statusLogicIron);
    });
}

bool AdsRemoteConfig::checkCampain(bool isCheck) {
    // The list is emptied whatever the answer, so held rules get one chance and a second call
    // finds none.
    const auto waiting = std::exchange(dicRegionWait4Campain, {});
    const std::string campaign = Campaign();
    if (!isCheck) LogDebug("mysdk: ads full helper checkCampain not check");
    // A campaign name of three characters or fewer is treated as no campaign.
    if (!isCheck || campaign.size() <= 3) return false;
    // Searched from the back, so the later of two matching entries wins, as it does when entries
    // are applied in order.
    const auto last = std::find_if(waiting.rbegin(), waiting.rend(),
                                   [&](auto& entry) { return CampaignPart(entry.regionKey, campaign).has_value(); });
    if (last == waiting.rend()) return false;
    helper.currConfig.mediaCampain = campaign;
    // The held copy is a whole configuration, so it is taken over at once; the caller then stores
    // it and rebuilds the lists.
    helper.currConfig.coppyFromOther(last->rules);
    return true;
}

bool AdsRemoteConfig::ReadByCountry(const char* remoteKey, Remote table) {
    const JsonValue regions = RemoteConfig::Object(remoteKey);
    bool isChanged = false;
    for (auto& [key, rules] : regions.Entries()) {
        // Campaign patterns are not tried here. Each key that names the country, and "default", is
        // applied in turn, so a later one overrides an earlier one.
        if (!rules.IsObject() || !TakesCountry(key)) continue;
        LogDebug(Format("mysdk: fir {0} country={1}",
                        table == Remote::Region2    ? "parserfull2"
                        : table == Remote::MyTarget ? "parserConfig mytarget ecpm floor"
                                                    : "parserConfig yandex ecpm floor",
                        key));
        helper.currConfig.readRemote(table, rules);
        if (table == Remote::Region2) StoreClickSettings(rules);
        isChanged = true;
    }
    return isChanged;
}

void AdsRemoteConfig::ReadDefaultIds() {
    static const std::map<std::string, int> codes = {
        {"admob", AdCode::Admob}, {"applovin", AdCode::Max}, {"iron", AdCode::Iron}};
    const JsonValue networks = RemoteConfig::Object("admob_defaultid_android");
    for (auto& [name, ids] : networks.Entries()) {
        const auto code = codes.find(name);
        // Both an unknown name and a known network without a registered adapter end up as nullptr
        // and are skipped with a warning.
        AdsBase* adapter = code == codes.end() ? nullptr : helper.networks.Registered(code->second);
        if (!adapter) {
            LogWarning(Format("mysdk: ads no network here takes the ids of {0}", name));
            continue;
        }
        // Wrapped per id, so one of unknown kind does not cost the network its others.
        for (auto& id : ids.Entries()) LeaveOutIfBad([&] { SetDefaultId(*adapter, code->second, ids, id.first); });
    }
}

bool AdsRemoteConfig::ReadPlacements() {
    const JsonValue kinds = RemoteConfig::Object("cf_ids_placement");
    helper.currConfig.readRemote(Remote::Placements, kinds);
    IfGood(kinds, "cf_full_img", [&] {
        const std::string text = ObjectAdsCf::PlacementText(kinds["cf_full_img"]);
        // The text is stored even when no low-floor adapter is registered to take it below.
        settings.SetText("mem_ad_placement_low", text);
        if (AdsBase* lowFloor = helper.networks.Registered(AdCode::AdmobLow)) lowFloor->initIdLow(text);
    });
    IfGood(kinds, "cf_immersive", [&] {
        std::string ids;
        // Each pass overwrites `ids`, so the list of the last placement is the one stored and
        // announced; with no placements it is empty.
        for (auto& placement : Members(kinds["cf_immersive"], "cf_immersive")) ids = TextIn(placement.second, "list");
        settings.SetText("mem_list_ids_low", ids);
        AdsHelper::OnImmersiveIds(ids);
    });
    // Any entry at all counts as a change, including one whose own reading was left out above.
    return !kinds.Entries().empty();
}
