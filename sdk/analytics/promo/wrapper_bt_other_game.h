// The rotating promo button: each time it becomes active it shows its game, or the next one after 90 s.
// It stays hidden while that game's icon is not cached.
#pragma once

#include "sdk/analytics/promo/promo_game.h"
#include "sdk/foundation/web/image_loader.h"

class WrapperBtOtherGame : public Component {
  public:
    Ref<PromoGame> gameOther;  // on an object below this one

    void showPromoGame();

    void Start() override;
    void OnEnable() override;

    FIELDS(WrapperBtOtherGame, gameOther)

  private:
    PromoGamePtr Choose();
    void ShowFromCache(const PromoGamePtr& game, bool hasFallback);

    int64_t timeShoPromogame = 0;  // when the current game was chosen, in ms
    PromoGamePtr gameProCurr;
    bool isfirst = true;
};
