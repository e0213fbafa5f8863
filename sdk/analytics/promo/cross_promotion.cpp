/*
 * Picks games from the stored promotion list for two kinds of places, the promo button with its
 * list pages and the native slots, each with its own Rotation of clicks and turn in the settings.
 * A chooser loads the list anew, looks for an unclicked game whose turn it is, and falls back step
 * by step. A click is recorded first, then the held game is replaced, and only then is the clicked
 * one opened.
 */
#include "sdk/analytics/promo/cross_promotion.h"

#include <algorithm>
#include <optional>

#include "engine/base/format.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/platform/settings_store.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/game_helper.h"
#include "sdk/foundation/sdk_util.h"
#include "sdk/foundation/service_settings.h"
#include "sdk/foundation/web/image_loader.h"

namespace {
constexpr const char* campaign = "cross_promo_campaign";
constexpr int64_t clickMemoryMilliseconds = 24 * 3600 * 1000, nativeHoldMilliseconds = 10'000;
constexpr size_t iconsAhead = 5;

/// What a place that shows games remembers.
struct Rotation {
    Setting<std::string> clicks;  // ";pkg,time" for each click
    Setting<std::string> next;    // the package to show next

    bool IsClicked(const PromoGameOb& game) const { return clicks.Get().find(game.pkg) != std::string::npos; }
    // A stored name shorter than five characters counts as no turn at all, and then every game
    // fits.
    bool IsNext(const PromoGameOb& game) const { return next.Get().size() < 5 || next.Get() == game.pkg; }
};
Rotation button{{"mem_game_promo_click", ""}, {"mem_game_will_promo", ""}};
Rotation native{{"mem_game_ntpromo_click", ""}, {"mem_game_will_ntpromo", ""}};
Setting<int> listStart{"mem_idx_promo_ed", 0};

/// The index of the first game that fits, going once round the list from `start`.
std::optional<size_t> Find(std::span<const PromoGameOb> games, const auto& fits, size_t start = 0) {
    // The start may lie past the end: with 3 games, start 3 visits 0, 1, 2. An empty list ends the
    // loop before the modulo could divide by zero.
    for (size_t step = 0; step < games.size(); ++step)
        if (const size_t index = (start + step) % games.size(); fits(games[index])) return index;
    return {};
}

// The game is copied, so the result outlives the loaded list that it came from.
PromoGamePtr GameAt(std::span<const PromoGameOb> games, std::optional<size_t> index) {
    return index ? std::make_shared<const PromoGameOb>(games[*index]) : nullptr;
}

bool IsUnclicked(const PromoGameOb& game) { return !button.IsClicked(game); }
TextParams OwnApp() { return {{"af_promo_appid", Services::package_id.Get()}}; }

// Must run before the next game is chosen, since the choosers skip a game by finding its package
// in this text.
void RecordClick(Rotation& rotation, const char* eventName, const PromoGameOb& game) {
    rotation.clicks = rotation.clicks.Get() + Format(";{0},{1}", game.pkg, GameHelper::CurrentTimeMilisReal());
    FIRhelper::logEvent(eventName);
    analyticsServices.attribution->LogCrossPromoteClick(game.appid, campaign, OwnApp());
}

void Open(const PromoGameOb& game) {
    // A link of ten characters or fewer counts as none, and the store page is opened instead.
    if (game.link.size() > 10) return GameHelper::gotoLink(game.link);
    GameHelper::gotoStore(game.pkg);
}
}  // namespace

// The promo button and the list

PromoGamePtr CrossPromotion::getGamePromo() {
    if (gamePromoCurr) return gamePromoCurr;
    const auto games = PromoList::Load();
    const auto inTurn = Find(games, [](auto& game) { return IsUnclicked(game) && button.IsNext(game); });
    // The game whose turn it is may have been clicked or have left the list; then the first
    // unclicked one is taken.
    const auto chosen = inTurn ? inTurn : Find(games, IsUnclicked);
    if (!chosen) return nullptr;
    // The search can't come back empty, because it ends at the chosen game, which is unclicked
    // itself. With games A, B, C, of which B was clicked, choosing A makes C the next.
    if (inTurn && games.size() >= 2) button.next = games[*Find(games, IsUnclicked, *chosen + 1)].pkg;
    gamePromoCurr = GameAt(games, chosen);
    downLoadIconPromoGame(games, gamePromoCurr->pkg);
    return gamePromoCurr;
}

PromoGamePtr CrossPromotion::nextGamePromo() {
    gamePromoCurr = nullptr;
    return getGamePromo();
}

// Neither the held game nor the stored turn changes here, so this can serve as a stopgap.
PromoGamePtr CrossPromotion::getGameHasIcon() {
    const auto games = PromoList::Load();
    const auto hasIcon = [](const PromoGameOb& game) { return ImageLoader::IsCached(game.getImg(0)); };
    const auto unclicked = Find(games, [&](auto& game) { return IsUnclicked(game) && hasIcon(game); });
    return GameAt(games, unclicked ? unclicked : Find(games, hasIcon));
}

std::vector<PromoGamePtr> CrossPromotion::getListGamePromo(int num) {
    const auto games = PromoList::Load();
    if (games.empty() || num <= 0) return {};
    // The list may have become shorter since the index was stored; then the paging begins again at
    // 0.
    size_t index = listStart >= 0 && size_t(listStart) < games.size() ? listStart.Get() : 0;
    LogDebug(Format("mysdk: fir getListGamePromo idxproed={0}", index));

    std::vector<PromoGamePtr> page, clicked;
    // Goes round the list once at most. With games A to E, start at D, D clicked and three wanted,
    // the page is E, A, B, and the next one starts at C.
    for (size_t visited = 0; visited < games.size() && std::ssize(page) < num; ++visited) {
        (IsUnclicked(games[index]) ? page : clicked).push_back(GameAt(games, index));
        index = (index + 1) % games.size();
    }
    listStart = int(index);
    // The page holds at most `num` games here, so the subtraction can't wrap below zero. As the
    // list isn't empty and `num` is positive, at least one game remains for back() below.
    clicked.resize(std::min(clicked.size(), num - page.size()));
    page.insert(page.end(), clicked.begin(), clicked.end());
    downLoadIconPromoGame(games, page.back()->pkg);
    return page;
}

void CrossPromotion::downLoadIconPromoGame(std::span<const PromoGameOb> list, const std::string& pkgstart) {
    // A package that isn't in the list starts the fetching at the first game.
    const size_t start = Find(list, [&](auto& game) { return game.pkg == pkgstart; }).value_or(0);
    // The smaller of the two counts keeps a short list from being gone round twice.
    for (size_t step = 0; step < std::min(iconsAhead, list.size()); ++step) {
        const std::string icon = list[(start + step) % list.size()].getImg(0);
        if (!icon.empty() && !ImageLoader::IsCached(icon)) ImageLoader::loadImageTexture(icon, 100, 100);
    }
}

void CrossPromotion::onClickPromoGame(PromoGamePtr game) {
    if (!game) return;
    RecordClick(button, "click_promo", *game);
    // A click on some other game, such as one from a list page, leaves the held game in place. The
    // parameter is a pointer of its own, so the clicked game survives the replacement and can
    // still be opened.
    if (!gamePromoCurr || gamePromoCurr->name == game->name) nextGamePromo();
    Open(*game);
}

// Until a click is removed here, getGamePromo passes over its game. At time 100,000,000 the limit
// is 13,600,000: ";a,1000;b,90000000" becomes "b,90000000".
void CrossPromotion::checkOvertimePromoClick() {
    const std::string clicks = button.clicks;
    const int64_t oldestKept = GameHelper::CurrentTimeMilisReal() - clickMemoryMilliseconds;
    std::string kept;
    bool hasExpired = false;
    for (std::string_view entry : Split(clicks, ';')) {
        const auto parts = Split(entry, ',');
        // Also skips the empty piece before a leading ";".
        if (parts.size() != 2) continue;
        // A time that can't be read counts as 0 and so has expired.
        if (ParseNumber<int64_t>(parts[1]).value_or(0) < oldestKept) {
            hasExpired = true;
        } else {
            kept.append(kept.empty() ? "" : ";").append(entry);
        }
    }
    if (hasExpired) button.clicks = kept;
}

void CrossPromotion::ReportImpression(const PromoGameOb& game) {
    analyticsServices.attribution->LogCrossPromoteImpression(game.appid, campaign, OwnApp());
}

// Native slots

PromoGamePtr CrossPromotion::getGame4Native(MyAdNativeOrient orient) {
    const int64_t now = SdkUtil::CurrentTimeMilis();
    if (tMemPromo4Native < 0) tMemPromo4Native = now;
    if (gameNtPromoCurr && now - tMemPromo4Native < nativeHoldMilliseconds) return gameNtPromoCurr;
    const auto games = PromoList::Load();
    // Without a list, the game that was shown before stays.
    if (games.empty()) return gameNtPromoCurr;

    const auto hasPicture = [&](const PromoGameOb& game) {
        return !(orient == MyAdNativeOrient::Horizontal ? game.imgH : game.imgV).empty();
    };
    const auto isFresh = [&](const PromoGameOb& game) { return hasPicture(game) && !native.IsClicked(game); };
    auto chosen = Find(games, [&](auto& game) { return isFresh(game) && native.IsNext(game); });
    // The stored turn may point to a game that was clicked or has no picture for this orientation;
    // then the first fresh one is taken.
    if (!chosen) chosen = Find(games, isFresh);
    if (!chosen) {  // all were clicked: begin again
        native.clicks = "";
        native.next = "";
        chosen = Find(games, hasPicture);
    }
    // The turn passes to the neighbour in the list, whether it fits or not; after the last of 3
    // games, (2 + 1) % 3 leads back to the first.
    if (chosen) native.next = games[(*chosen + 1) % games.size()].pkg;
    return gameNtPromoCurr = GameAt(games, chosen);
}

PromoGamePtr CrossPromotion::nextPromo4Native() {
    // Without this, a call within the first 10 s would get the held game again.
    gameNtPromoCurr = nullptr;
    return getGame4Native(MyAdNativeOrient::Horizontal);
}

void CrossPromotion::onclickNativePromo(PromoGamePtr game) {
    if (!game) return;
    RecordClick(native, "click_promont", *game);
    if (!gameNtPromoCurr || gameNtPromoCurr->name == game->name) nextPromo4Native();
    Open(*game);
}
