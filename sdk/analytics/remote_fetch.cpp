/*
 * Runs the one fetch of a run and applies its result. fetchDataConfig starts it, fetchRemote goes
 * on to activate the values, and OnActivated runs the parsers, then raises CBGetconfig and at last
 * OnEnded; a failed fetch goes straight to OnEnded. Each parser runs under LeaveOutIfBad, so one
 * that throws does not stop the others. The two game lists are decoded whole before the stored
 * ones are touched, and a stored version number decides whether they replace anything.
 */
#include "sdk/analytics/remote_fetch.h"

#include <algorithm>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "sdk/analytics/ads_link.h"
#include "sdk/analytics/apps_flyer_helper_script.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/on_main_thread.h"
#include "sdk/analytics/promo/more_games.h"
#include "sdk/analytics/remote_config.h"
#include "sdk/analytics/sdk_log_event_manager.h"
#include "sdk/analytics/update_notice.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/service_settings.h"

namespace {

template <class Game>
std::vector<Game> ReadGames(const JsonValue& list, Game (*read)(const JsonValue&)) {
    std::vector<Game> games;
    // The first entry that `read` refuses ends the whole list by its exception; no partial list is
    // returned.
    for (auto& entry : RemoteConfig::ListIn(list, "games")) games.push_back(read(entry));
    return games;
}

PromoGameOb ReadPromoGame(const JsonValue& entry) {
    // The texts are thrown away: TextIn is called to refuse an entry that lacks one of these
    // members or has another type there.
    for (auto required : {"pkg", "name", "appid", "icon", "link", "des"}) RemoteConfig::TextIn(entry, required);
    return PromoList::GameFromJson(entry);
}

MoreGameOb ReadMoreGame(const JsonValue& entry) {
    // Asks only that the member is there, not that it is a text.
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
    // Has to come before the loop, which walks the keys that this call may replace. With no remote
    // list, the keys from the stored one are used, so their groups can still change.
    LogEventManager::SetABTestKey(RemoteConfig::Text("cf_log_ab_test_key"));
    for (auto& key : LogEventManager::ABTestKeys)
        if (const auto value = RemoteConfig::Text(key); !value.empty())
            settings.SetText(LogEventManager::StoredGroupKey(key), value);
}

void ParseAttribution() {
    if (auto attribution = AppsFlyerHelperScript::Instance)
        attribution->mapNewMediaSource(RemoteConfig::Text("map_media_source"));
}

void ParseAds() { AdsLink::ParseRemoteConfig(); }

}  // namespace

void RemoteFetch::parserPromo() {
    // Dereferenced at once, so FIRhelper must have set its Instance before the parsers run.
    CrossPromotion& promotion = FIRhelper::Instance->promotion;
    const JsonValue list = RemoteConfig::Object("cf_game_promo_android");
    if (list.IsNull()) return;
    LogDebug("mysdk: fir cf_game_promo");

    // Read it all first: a bad entry must leave the stored list as it is.
    const int64_t version = list["ver"].IsNull() ? 0 : RemoteConfig::VersionIn(list, "ver");
    const bool hasGames = !list["games"].IsNull();
    const std::vector<PromoGameOb> games = hasGames ? ReadGames(list, ReadPromoGame) : std::vector<PromoGameOb>();

    // A higher version starts afresh: the current game, the stored list and both upcoming games
    // are dropped, even if the new value brings no games.
    if (settings.GetInt64("mem_ver_gamepromo") < version) {
        promotion.gamePromoCurr = nullptr;
        settings.SetInt("mem_ver_gamepromo", version);
        for (auto key : {"cf_game_promo", "mem_game_will_promo", "mem_game_will_ntpromo"}) settings.SetText(key, "");
    }

    // Without a higher version only a new package counts as a change.
    const std::vector<PromoGameOb> stored = PromoList::Load();
    const auto isNew = [&](auto& game) { return std::ranges::count(stored, game.pkg, &PromoGameOb::pkg) == 0; };
    // With a and b stored, an incoming a and b with new icons, or a alone, changes nothing; a and
    // c replaces the list. An empty list counts as having nothing new. If nothing is stored,
    // whatever came is taken.
    if (!hasGames || (!stored.empty() && std::ranges::none_of(games, isNew))) return;
    PromoList::Store(games);
    promotion.nextGamePromo();
}

void RemoteFetch::parserMoregame() {
    const JsonValue list = RemoteConfig::Object("cf_more_game_android");
    if (list.IsNull()) return;
    // Unlike the version of the promoted games, this id is required: without it the list is
    // refused.
    const int64_t id = RemoteConfig::VersionIn(list, "id"), storedId = settings.GetInt64("my_more_game_id_mem");
    LogDebug(Format("mysdk: fir parserMoregame idcf={0}, idmem={1}", id, storedId));
    // Only a lower id is worth a warning; an equal one is the normal case of a list that was
    // applied before.
    if (id < storedId)
        LogWarning(Format("mysdk: fir \"cf_more_game_android\" {0} is left out: {1} is in force", id, storedId));
    if (id <= storedId) return;

    // A bad entry throws before anything has changed.
    MoreGames::list = list["games"].IsNull() ? std::vector<MoreGameOb>() : ReadGames(list, ReadMoreGame);
    if (list["btMore"].IsText()) settings.SetText("my_more_game_btmore_mem", list["btMore"].Text());
    MoreGames::Save();
    MoreGames::Download();
    // Stored last: if a step above throws, the old id stays and the same list is tried again at
    // the next fetch.
    settings.SetInt("my_more_game_id_mem", id);
}

bool RemoteFetch::IsWanted() { return !Services::remote_config.Get().empty(); }

RemoteFetch::RemoteFetch() : t4tLoadrm(SdkUtil::CurrentTimeMilis()) {}

void RemoteFetch::fetchDataConfig() {
    Instance = this;
    // Set before the log call, which measures from it. Waking at 1000, fetching at 1400 and
    // activating at 2900 gives 400 for "init", 1900 for "init_fetch" and 1500 for "rm_fetch".
    tStartFetch = SdkUtil::CurrentTimeMilis();
    FIRhelper::logTime4Firebase("init", tStartFetch - t4tLoadrm);
    analyticsServices.remoteConfig->Fetch(OnMainThread(&RemoteFetch::fetchRemote));
}

void RemoteFetch::fetchRemote(bool isFetched) {
    LogDebug("mysdk: fir fetchRemote");
    if (isFetched) {
        LogDebug("mysdk: fir fetchRemote1");
        return analyticsServices.remoteConfig->Activate(OnMainThread(&RemoteFetch::OnActivated));
    }
    LogDebug("mysdk: fir FetchAsync was unsuccessful LastFetchStatus:Failure");
    OnEnded();
}

void RemoteFetch::OnActivated() {
    LogDebug("mysdk: fir Remote data loaded and ready for use");
    const int64_t now = SdkUtil::CurrentTimeMilis();
    FIRhelper::logTime4Firebase("init_fetch", now - t4tLoadrm);
    FIRhelper::logTime4Firebase("rm_fetch", now - tStartFetch);
    parserConfig();
    // Listeners come after the parsers so that they find the new values in the settings.
    CBGetconfig();
    LogDebug("mysdk: fir fetchRemote 2=Success");
    OnEnded();
}

void RemoteFetch::parserConfig() {
    LogDebug("mysdk: fir parserConfig0");
    // Set before the parsers run, so it is 1 even if they refuse every value.
    isFetchConfig = 1;
    // The list needs plain functions of one type, so a new parser has to be static or free,
    // without parameters. The last two guard each row themselves through Mirror, so a bad value
    // there costs one row and not the whole table.
    for (auto parse : {ParseAttribution, ParseAds, ParseABTestKeys, parserPromo, UpdateNotice::parserUpdateGame,
                       parserMoregame, RemoteConfig::parserCfGame, FIRParserOtherConfig::parserInGameConfig})
        RemoteConfig::LeaveOutIfBad(parse);
    LogDebug("mysdk: fir parserConfig1");
}
