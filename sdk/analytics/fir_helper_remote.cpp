#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "sdk/analytics/ads_link.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/on_main_thread.h"
#include "sdk/analytics/remote_config.h"
#include "sdk/analytics/sdk_log_event_manager.h"
#include "sdk/foundation/sdk_util.h"

namespace {

template <class Number>
Number RemoteNumber(const std::string& key, Number fallback) {
    return ParseNumber<Number>(FIRhelper::FirConfigGet(key, std::string())).value_or(fallback);
}

void ParseABTestKeys() {
    using voruri::sdk::LogEventManager;
    LogEventManager::SetABTestKey(RemoteConfig::Text("cf_log_ab_test_key"));
    for (auto& key : LogEventManager::ABTestKeys)
        if (const auto value = RemoteConfig::Text(key); !value.empty()) settings.SetText(key, value);
}

}  // namespace

// The fetch, once per run

void FIRhelper::fetchDataConfig() {
    tStartFetch = SdkUtil::CurrentTimeMilis();
    logTime4Firebase("init", tStartFetch - t4tLoadrm);
    analyticsServices.remoteConfig->Fetch(OnMainThread(&FIRhelper::fetchRemote));
}

void FIRhelper::fetchRemote(bool isFetched) {
    LogDebug("mysdk: fir fetchRemote");
    if (!isFetched) return LogDebug("mysdk: fir FetchAsync was unsuccessful LastFetchStatus:Failure");
    analyticsServices.remoteConfig->Activate(OnMainThread(&FIRhelper::OnActivated));
}

void FIRhelper::OnActivated() {
    LogDebug("mysdk: fir Remote data loaded and ready for use");
    const int64_t now = SdkUtil::CurrentTimeMilis();
    logTime4Firebase("init_fetch", now - t4tLoadrm);
    logTime4Firebase("rm_fetch", now - tStartFetch);
    parserConfig();
    CBGetconfig();
}

std::string FIRhelper::FirConfigGet(const std::string& key, const std::string& fallback) {
    std::string text = isFetchConfig == 1 ? RemoteConfig::Text(key) : "";
    return text.empty() ? fallback : text;
}
int64_t FIRhelper::FirConfigGet(const std::string& key, int64_t fallback) { return RemoteNumber(key, fallback); }
double FIRhelper::FirConfigGet(const std::string& key, double fallback) { return RemoteNumber(key, fallback); }

// Parsers

void FIRhelper::parserConfig() {
    isFetchConfig = 1;
    try {
        if (auto attribution = AppsFlyerHelperScript::Instance)
            attribution->mapNewMediaSource(RemoteConfig::Text("map_media_source"));
        if (AdsLink::ParseRemoteConfig) AdsLink::ParseRemoteConfig();
        ParseABTestKeys();
        parserUpdateGame();
        parserCfGame();
        FIRParserOtherConfig::parserInGameConfig();
        LogDebug("mysdk: fir parserConfig1");
    } catch (const RemoteConfig::Malformed& problem) {
        LogWarning(Format("mysdk: fir ex={0}", problem.what()));
    }
}

void FIRhelper::parserUpdateGame() {
    const JsonValue notice = RemoteConfig::Object("cf_game_update_android");
    if (notice.IsNull()) return;
    const int status = RemoteConfig::IntegerIn(notice, "status");
    const int version = RemoteConfig::IntegerIn(notice, "version");
    const int day = notice["day"].IsNull() ? 0 : RemoteConfig::IntegerIn(notice, "day");

    settings.SetInt("update_ver", version);
    settings.SetInt("update_status", status);
    settings.SetInt("update_day_cf", day);
    settings.SetText("update_gameid", notice["gameid"].Text("com.velmora.puzzle"));
    settings.SetText("update_link", notice["link"].Text());
    settings.SetText("update_title", notice["title"].Text());
    settings.SetText("update_des", notice["des"].Text());
    checkUpdate();
}
