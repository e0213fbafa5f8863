#include "sdk/analytics/promo/list_other_game.h"

#include "engine/scene/template.h"
#include "sdk/analytics/fir_helper.h"

COMPONENT(ListOtherGame, Component)

void ListOtherGame::Awake() {
    obPref->uiImg->art = spGameDef;
    listGames = {obPref};
    while (std::ssize(listGames) < numOfItem)
        listGames.push_back(Clone(*obPref->object, *obPref->object->Parent()).Get<PromoGame>());
}

void ListOtherGame::Start() {
    isStart = true;
    showListOther();
}

void ListOtherGame::OnEnable() {
    if (isStart) showListOther();
}

void ListOtherGame::showListOther() {
    const auto games = FIRhelper::getListGamePromo(numOfItem);
    // Bound before they are shown, or they would report an impression of the game that they had before.
    for (size_t i = 0; i < listGames.size(); ++i) {
        PromoGame& slot = *listGames[i];
        slot.object->Hide();
        slot.intitGame(i < games.size() ? games[i] : nullptr);
        slot.show(nullptr);
    }
    obList->SetShown(!games.empty());
}
