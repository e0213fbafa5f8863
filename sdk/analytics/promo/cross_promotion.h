// Chooses which of the maker's other games to show, and remembers clicks so that clicked games come last.
// FIRhelper is its front. Every chooser answers nullptr when it has no game.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "sdk/analytics/promo/promo_game_ob.h"

enum class MyAdNativeOrient : int { Vertical, Horizontal };

using PromoGamePtr = std::shared_ptr<const PromoGameOb>;

class CrossPromotion {
  public:
    /// The promo button's game: the held one, or else the next that was not clicked.
    PromoGamePtr getGamePromo();
    PromoGamePtr nextGamePromo();
    /// A game whose icon is cached, an unclicked one if possible.
    static PromoGamePtr getGameHasIcon();
    /// The next page of up to `num` games; clicked ones only fill it up.
    static std::vector<PromoGamePtr> getListGamePromo(int num);
    /// Remembers and reports the click, and opens the game's link or store page.
    void onClickPromoGame(PromoGamePtr game);

    /// A game with a picture for this orientation. The first is held for 10 s; later calls choose anew.
    PromoGamePtr getGame4Native(MyAdNativeOrient orient);
    PromoGamePtr nextPromo4Native();
    void onclickNativePromo(PromoGamePtr game);

    /// Forgets clicks on the promo button that are more than a day old.
    static void checkOvertimePromoClick();
    /// Fetches the icons of five games into the cache, from this one on.
    static void downLoadIconPromoGame(std::span<const PromoGameOb> list, const std::string& pkgstart);
    static PromoGameOb getGameObFromData(const JsonValue& game) { return PromoList::GameFromJson(game); }
    static void ReportImpression(const PromoGameOb& game);

    PromoGamePtr gamePromoCurr, gameNtPromoCurr;
    int64_t tMemPromo4Native = -1;  // when the first native game was asked for, in ms
};
