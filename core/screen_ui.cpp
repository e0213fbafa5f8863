/*
 * Opens and closes screens and popups and reports them to the UICtrl from Initialize, which must
 * therefore be called first.
 */
#include "core/screen_ui.h"

#include "core/ui_ctrl.h"

void ScreenUI::Initialize(UICtrl& controller) { uiCtrl = &controller; }

void ScreenUI::Active() {
    object->Show();
    uiCtrl->AddCurScreen(this);
}

void ScreenUI::Deactive() {
    if (dontDestroyOnClose)
        object->Hide();
    else
        object->Destroy();
}

void PopupUI::Initialize(UICtrl& controller) { uiCtrl = &controller; }

void PopupUI::Show(std::function<void()> action) {
    uiCtrl->AddCurPopup(this);
    isShowing = true;
    onClose = std::move(action);
    object->Show();
}

void PopupUI::Hide() {
    if (!isShowing) return;
    // The flag and onClose are cleared before the action runs, so the action may show this popup
    // again with a new one.
    isShowing = false;
    uiCtrl->ClosePopup(this);
    if (auto action = std::exchange(onClose, {})) action();
}

COMPONENT(ScreenUI, Component)
COMPONENT(PopupUI, Component)
