/*
 * Handles the answers to two consent panels: the first requests and closes in one go, while the
 * second only requests in Continue and leaves the outcome to ActionComplete.
 */
#include "ui/settings/tracking_consent.h"

#include "engine/platform/settings_store.h"
#include "sdk/foundation/device/game_helper.h"

void UIPopupRequestIDFA::Continue() {
    GameHelper::requestIDFA();
    Close();
}
void UIPopupRequestIDFA::Close() {
    object->Hide();
    // Stored on every close, so leaving without Continue also counts as asked.
    settings.SetInt("RequestIDFA", 1);
}

COMPONENT(UIPopupRequestIDFA, Component)

void PopupGiftIDFA::Show() {
    object->Show();
    // Brings back what an earlier ActionComplete(true) hid.
    closeBtn->Show();
    giftObj->Show();
    itemObj->Hide();
}
void PopupGiftIDFA::Continue() { GameHelper::requestIDFA(); }
void PopupGiftIDFA::ActionComplete(bool isAllowed) {
    if (!isAllowed) return Close();
    giftObj->Hide();
    itemObj->Show();
    closeBtn->Hide();
    After("Close", 1, [this] { Close(); });
}

COMPONENT(PopupGiftIDFA, Component)
