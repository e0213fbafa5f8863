/*
 * Keeps the coins of a win as a stored debt, which Pay clears before it adds the coins, so that
 * one debt is not paid twice.
 */
#include "core/player/win_coins.h"

#include "core/player/data_ctrl.h"
#include "engine/platform/settings_store.h"

static Setting<int> owed{"mem_win_coins", 0};

void WinCoins::Owe() {
    PayOwed();
    owed = reward;
}

void WinCoins::Pay(int coins) {
    owed = 0;
    if (coins > 0) DataCtrl::Instance->AddCoin(coins, 0, "win_claim", nullptr);
}

void WinCoins::PayOwed() { Pay(owed); }
