/*
 * Fills a bar over game time and closes the popup when it may go. Begin must follow Show, which
 * clears autoFadeOut; from then on Update moves the bar and, if asked to, tries FadeOut every
 * frame.
 */
#include "ui/common/ui_popup_loading.h"

#include "core/davir_game_ctrl.h"
#include "core/views/ui_ctrl.h"
#include "engine/graphics/painter.h"
#include "engine/scene/scene.h"
#include "sdk/ads/ads_helper.h"

void UIPopupLoading::Show(std::function<void()> onClose) {
    PopupUI::Show(std::move(onClose));
    autoFadeOut = false;
    SetBar(0);
}

void UIPopupLoading::Begin(float optionalLoadingTime, bool isAutoFadeOut) {
    autoFadeOut = isAutoFadeOut;
    loadingTime = optionalLoadingTime > 0 ? optionalLoadingTime : loadingTimeConfigure;
    timer = 0;
    SetBar(0);
}

void UIPopupLoading::Update() {
    if (!isShowing) return;
    timer += gameTime.delta;
    SetBar(loadingTime > 0 ? timer / loadingTime : 1);
    if (autoFadeOut) FadeOut();
}

void UIPopupLoading::FadeOut() {
    // Remembers a request that comes too early: Update repeats it until the time is over and no
    // texture is pending.
    autoFadeOut = true;
    if (timer >= loadingTime && !Texture::AnyPending()) Hide();
}

void UIPopupLoading::OnEnable() { Texture::SetCovered(true); }
void UIPopupLoading::OnDisable() { Texture::SetCovered(false); }

// The next view opens either way: as the popup's close action, or directly when the popup cannot
// be shown.
void UIPopupLoading::LeadTo(UICtrl& uiCtrl, std::function<void()> open) {
    if (auto loading = uiCtrl.ShowPopup<UIPopupLoading>(PopupState::Loading, open))
        loading->Begin(1, true);
    else
        open();
}

void UIPopupLoading::Hide() {
    if (!isShowing) return;
    AdsHelper::Instance->hideBannerRect();
    PopupUI::Hide();
}

void UIPopupLoading::SetBar(float part) {
    if (loadingBarFill) loadingBarFill->SetAmount(part);
}
void UIPopupLoading::SetLevelSquareImg(std::shared_ptr<Art> sprite) {
    if (levelSquareImg) levelSquareImg->art = std::move(sprite);
}

COMPONENT(UIPopupLoading, PopupUI)
