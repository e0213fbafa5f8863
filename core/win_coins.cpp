/*
 * Keeps a win's reward as a stored debt until it is paid.
 */
#include "core/win_coins.h"

#include "core/davir_game_ctrl.h"
#include "engine/platform/settings_store.h"

static Setting<int> owed{"mem_win_coins", 0};

void WinCoins::Owe() {
    // The setting holds one debt, so an older one is paid out first.
    PayOwed();
    owed = reward;
}

void WinCoins::Pay(int coins) {
    owed = 0;
    if (coins > 0) DavirGameCtrl::Instance->DataController->AddCoin(coins, 0, "win_claim", nullptr);
}

void WinCoins::PayOwed() { Pay(owed); }
