// A popup that the player leaves once, perhaps by watching an ad. Taps count until the ad covers the screen, and its
// reward comes late: meanwhile every other way out is closed.
#pragma once

#include <functional>
#include <string>

#include "core/views/screen_ui.h"

class OfferPopup : public PopupUI {
  public:
    void Show(std::function<void()> onClose) override;
    virtual void Close();

  protected:
    /// Claims the popup's exit; true only for the first call of a showing.
    bool Leave();
    /// The reward runs at most once. When none is earned, the popup is usable again.
    void WatchAd(const std::string& placement, std::function<void()> reward);
    /// Call from a reward to keep the popup open and usable.
    void OfferAgain() { isLeft = false; }

  private:
    bool isLeft = false, isWatching = false;
};

/// For what goes without a touch: one that was meant for it, but comes too late, hits nothing beneath.
void HideByItself(PopupUI& popup);
void CatchLateTouches(Object& around);
