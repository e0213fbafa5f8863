#include <algorithm>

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
#include "sdk/foundation/service_settings.h"
#include "sdk/foundation/startup/sdk_manager.h"

namespace {

template <class Number>
Number RemoteNumber(const std::string& key, Number fallback) {
    return ParseNumber<Number>(FIRhelper::FirConfigGet(key, std::string())).value_or(fallback);
}

template <class Game>
std::vector<Game> ReadGames(const JsonValue& list, Game (*read)(const JsonValue&)) {
    std::vector<Game> games;
    for (auto& entry : RemoteConfig::ListIn(list, "games")) games.push_back(read(entry));
    return games;
}

PromoGameOb ReadPromoGame(const JsonValue& entry) {
    for (auto required : {"pkg", "name", "appid", "icon", "link", "des"}) RemoteConfig::TextIn(entry, required);
    return FIRhelper::getGameObFromData(entry);
}

MoreGameOb ReadMoreGame(const JsonValue& entry) {
    const auto text = [&](const char* member) { return RemoteConfig::MemberIn(entry, member).Text(); };
    return {.gameName = text("name"),
            .icon = text("icon"),
            .gameId = text("gameId"),
            .isStatic = RemoteConfig::IntegerIn(entry, "isStatic"),
            .playAbleAds = text("playAbleAds"),
            .linkStore = text("linkStore")};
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
        parserPromo();
        parserUpdateGame();
        parserMoregame();
        parserCfGame();
        FIRParserOtherConfig::parserInGameConfig();
        LogDebug("mysdk: fir parserConfig1");
    } catch (const RemoteConfig::Malformed& problem) {
        LogWarning(Format("mysdk: fir ex={0}", problem.what()));
    } catch (const std::exception& problem) {  // such as a plugin that fails when it is told its value
        LogError(Format("mysdk: fir ex={0}", problem.what()));
    }
}

void FIRhelper::parserPromo() {
    const JsonValue list = RemoteConfig::Object("cf_game_promo_android");
    if (list.IsNull()) return;
    LogDebug("mysdk: fir cf_game_promo");

    // Read it all first: a bad entry must leave the stored list as it is.
    const int version = list["ver"].IsNull() ? 0 : RemoteConfig::IntegerIn(list, "ver");
    const bool hasGames = !list["games"].IsNull();
    const std::vector<PromoGameOb> games = hasGames ? ReadGames(list, ReadPromoGame) : std::vector<PromoGameOb>();

    if (settings.GetInt("mem_ver_gamepromo") < version) {
        gamePromoCurr = nullptr;
        settings.SetInt("mem_ver_gamepromo", version);
        for (auto key : {"cf_game_promo", "mem_game_will_promo", "mem_game_will_ntpromo"}) settings.SetText(key, "");
    }

    // Within one version only a new package counts as a change.
    const std::vector<PromoGameOb> stored = PromoList::Load();
    const auto isNew = [&](auto& game) { return std::ranges::count(stored, game.pkg, &PromoGameOb::pkg) == 0; };
    if (!hasGames || (!stored.empty() && std::ranges::none_of(games, isNew))) return;
    PromoList::Store(games);
    nextGamePromo();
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
    settings.SetText("update_gameid", notice["gameid"].Text(Services::package_id.Get()));
    settings.SetText("update_link", notice["link"].Text());
    settings.SetText("update_title", notice["title"].Text());
    settings.SetText("update_des", notice["des"].Text());
    checkUpdate();
}

void FIRhelper::parserMoregame() {
    const JsonValue list = RemoteConfig::Object("cf_more_game_android");
    if (list.IsNull() || !SDKManager::Instance) return;
    const int id = RemoteConfig::IntegerIn(list, "id"), storedId = settings.GetInt("my_more_game_id_mem");
    LogDebug(Format("mysdk: fir parserMoregame idcf={0}, idmem={1}", id, storedId));
    if (id <= storedId) return;

    // A bad entry throws before anything has changed.
    auto& manager = *SDKManager::Instance;
    manager.listMoreGame = list["games"].IsNull() ? std::vector<MoreGameOb>() : ReadGames(list, ReadMoreGame);
    if (list["btMore"].IsText()) settings.SetText("my_more_game_btmore_mem", list["btMore"].Text());
    manager.saveMoreGame();
    manager.downMoreGame();
    settings.SetInt("my_more_game_id_mem", id);
}
