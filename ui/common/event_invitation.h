// The way to the event, which is shown to everybody once.
#pragma once

#include "core/views/ui_ctrl.h"

namespace EventInvitation {

/// A map without levels is no event.
bool IsEventOn();
/// Opens the event's popup for whoever has not been there yet.
void OpenOnce(UICtrl& uiCtrl);
/// The player has found the way alone.
void Accept();

}  // namespace EventInvitation
