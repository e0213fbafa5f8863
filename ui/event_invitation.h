// The first gift popup that closes while a seasonal event runs leads to it, once.
#pragma once

#include "core/ui_ctrl.h"
#include "engine/settings_store.h"
#include "sdk/foundation/player_prefs_util.h"

inline void InviteToEvent(UICtrl& uiCtrl) {
    static Setting<bool> wasInvited{"fist_show_even", false};
    if (PlayerPrefsUtil::cf_show_level_event != 1 || wasInvited) return;
    if (uiCtrl.ShowPopup(PopupState::EasterCelebreation)) wasInvited = true;
}
