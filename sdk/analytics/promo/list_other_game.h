// A few promoted games side by side: the next page of them each time it becomes active.
#pragma once

#include "sdk/analytics/promo/promo_game.h"

class ListOtherGame : public Component {
  public:
    Ref<Object> obList;  // below this object; hidden when there are no games
    std::shared_ptr<Art> spGameDef;
    int numOfItem = 3;
    Ref<PromoGame> obPref;  // the first slot; the others are copies of it

    void showListOther();

    void Awake() override;
    void Start() override;
    void OnEnable() override;

    FIELDS(ListOtherGame, obList, spGameDef, numOfItem, obPref)

  private:
    std::vector<Ref<PromoGame>> listGames;
    bool isStart = false;
};
