/*
 * Closes the announcement and shows the event's map behind the loading popup.
 */
#include "ui/menu/ui_popup_easter_celebration.h"

#include "core/views/ui_ctrl.h"
#include "ui/common/ui_popup_loading.h"
#include "ui/common/ui_sounds.h"

void UIPopupEasterCelebration::GoToEvent() {
    if (!Leave()) return;
    UISounds::Tap();
    // Held locally because the callback needs it after this popup is hidden.
    Ref<UICtrl> controller = uiCtrl;
    Hide();
    UIPopupLoading::LeadTo(*controller, [controller] { controller->ShowScreen(ScreenState::MainMenuEasterEvent); });
}

COMPONENT(UIPopupEasterCelebration, PopupUI)
