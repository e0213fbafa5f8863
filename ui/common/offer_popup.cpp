/*
 * Lets a popup be left by one way only. Leave claims the exit for a tap, and WatchAd holds it
 * until the ad pays or gives up.
 */
#include "ui/common/offer_popup.h"

#include "core/davir_game_ctrl.h"
#include "engine/widgets/box.h"
#include "engine/widgets/widget.h"
#include "ui/common/ui_sounds.h"

void OfferPopup::Show(std::function<void()> onClose) {
    isLeft = isWatching = false;
    PopupUI::Show(std::move(onClose));
}

bool OfferPopup::Leave() {
    if (isLeft || isWatching || !isShowing) return false;
    return isLeft = true;
}

void OfferPopup::Close() {
    if (!Leave()) return;
    UISounds::Close();
    Hide();
}

void OfferPopup::WatchAd(const std::string& placement, std::function<void()> reward) {
    if (isLeft || isWatching || !isShowing) return;
    isWatching = true;
    Ref<OfferPopup> self = this;
    auto pay = [self, reward] {
        // Clearing isWatching here lets a second call, or one after giveUp, pay nothing. A popup
        // that is gone pays nothing either.
        if (!self || !std::exchange(self->isWatching, false)) return;
        // Set before the reward, so that OfferAgain called from within it has the last word.
        self->isLeft = true;
        reward();
    };
    auto giveUp = [self] {
        if (self) self->isWatching = false;
    };
    DavirGameCtrl::Instance->ShowAdsGift(placement, pay, giveUp);
}

void HideByItself(PopupUI& popup) {
    if (!popup.isShowing) return;
    auto& around = *popup.object->Parent();
    popup.Hide();
    CatchLateTouches(around);
}

void CatchLateTouches(Object& around) {
    constexpr double tooLate = 0.5;
    auto& veil = around.AddChild("LateTouches");
    veil.Add<Box>().Fill();
    // The veil removes itself after half a second.
    veil.Add<Veil>().After(tooLate, [&veil] { veil.Destroy(); });
}
