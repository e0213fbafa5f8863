// A popup that the player leaves once, perhaps by watching an ad. Taps count until the ad covers the screen, and its
// reward comes late: meanwhile every other way out is closed.
#pragma once

#include <functional>
#include <string>

#include "core/views/screen_ui.h"

class OfferPopup : public PopupUI {
  public:
    void Show(std::function<void()> onClose) override;

  protected:
    /// True for the first way out that is taken in a showing.
    bool Leave();
    /// The reward runs once. Without one the popup can be left as before.
    void WatchAd(const std::string& placement, std::function<void()> reward);
    /// From a reward: the popup stays and has more to offer.
    void OfferAgain() { isLeft = false; }

  private:
    bool isLeft = false, isWatching = false;
};
