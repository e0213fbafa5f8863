/*
 * Shows one promoted game on a button each time the object becomes active, but only with an icon
 * that is already cached. Choose decides which game is held, and ShowFromCache reads its icon and
 * hands both to the PromoGame.
 */
#include "sdk/analytics/promo/wrapper_bt_other_game.h"

#include "engine/base/log.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/foundation/device/game_helper.h"

COMPONENT(WrapperBtOtherGame, Component)

void WrapperBtOtherGame::Start() {
    // OnEnable shows nothing while this is set, so the first showing comes from here.
    isfirst = false;
    showPromoGame();
}

void WrapperBtOtherGame::OnEnable() {
    if (!isfirst) showPromoGame();
}

void WrapperBtOtherGame::showPromoGame() {
    gameOther->object->Hide();
    // Held even while its icon is on its way, so that the next showing has it.
    if (FIRhelper::Instance) gameProCurr = Choose();
    if (!gameProCurr) return LogDebug("mysdk: promo showPromoGame no game");
    // The button stays hidden this time; choosing the game has already requested its icon.
    if (!ImageLoader::IsCached(gameProCurr->getImg(0))) return LogDebug("mysdk: promo showPromoGame no icon");
    ShowFromCache(gameProCurr, true);
}

PromoGamePtr WrapperBtOtherGame::Choose() {
    constexpr int64_t turnMilliseconds = 90'000;
    const int64_t now = GameHelper::CurrentTimeMilisReal();
    // A game chosen at 0 is kept at 89,999 ms and replaced by the first showing from 90,000 ms on.
    if (gameProCurr && now - timeShoPromogame < turnMilliseconds) return gameProCurr;
    const PromoGamePtr game = gameProCurr ? FIRhelper::Instance->nextGamePromo() : FIRhelper::Instance->getGamePromo();
    // The old game stays and its time isn't renewed, so the next showing tries again.
    if (!game) return gameProCurr;
    timeShoPromogame = now;
    return game;
}

void WrapperBtOtherGame::ShowFromCache(const PromoGamePtr& game, bool hasFallback) {
    const auto onRead = [self = Ref<WrapperBtOtherGame>(this), game, hasFallback](const LoadedTexture& texture) {
        if (!self) return;
        if (!texture && hasFallback)
            if (const PromoGamePtr other = FIRhelper::getGameHasIcon()) return self->ShowFromCache(other, false);
        self->gameProCurr = game;
        self->gameOther->intitGame(game);
        self->gameOther->show(ImageLoader::CreateSprite(texture));
    };
    ImageLoader::loadTexttureFromCache(ImageLoader::url2nameData(game->getImg(0), DataKind::Image), 100, 100, onRead);
}
