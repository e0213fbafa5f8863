/*
 * Offers the event's popup until it has been shown once or Accept has spent the invitation.
 */
#include "ui/common/event_invitation.h"

#include "core/davir_game_ctrl.h"
#include "sdk/foundation/player_prefs_util.h"

static Setting<bool> wasInvited{"fist_show_even", false};

bool EventInvitation::IsEventOn() {
    auto& levels = DavirGameCtrl::Instance->DataController->levels_Event;
    return PlayerPrefsUtil::cf_show_level_event == 1 && levels.GetTotalLevel() > 0;
}
void EventInvitation::OpenOnce(UICtrl& uiCtrl) {
    // Marked only after a successful showing: a popup that could not open is tried again.
    if (IsEventOn() && !wasInvited && uiCtrl.ShowPopup(PopupState::EasterCelebreation)) wasInvited = true;
}
void EventInvitation::Accept() { wasInvited = true; }
