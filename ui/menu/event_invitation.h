// A gift popup that closes while a seasonal event runs leads to it, once.
#pragma once

#include "core/davir_game_ctrl.h"
#include "engine/platform/settings_store.h"
#include "sdk/foundation/player_prefs_util.h"
#include "ui/menu/ui_screen_main_menu_book.h"

/// A map without levels is no event.
inline bool IsEventOn() {
    auto& levels = DavirGameCtrl::Instance->DataController->levels_Event;
    return PlayerPrefsUtil::cf_show_level_event == 1 && levels.GetTotalLevel() > 0;
}

inline void InviteToEvent(UICtrl& uiCtrl) {
    static Setting<bool> wasInvited{"fist_show_even", false};
    if (!IsEventOn() || wasInvited) return;
    if (auto book = uiCtrl.GetScreen<UIScreenMainMenuBook>(); book && !book->MayInterrupt()) return;
    if (uiCtrl.ShowPopup(PopupState::EasterCelebreation)) wasInvited = true;
}
