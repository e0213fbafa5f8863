// Announces a seasonal event and leads to its map.
#pragma once

#include "ui/common/offer_popup.h"

class UIPopupEasterCelebration : public OfferPopup {
  public:
    void GoToEvent();
    OPERATIONS(UIPopupEasterCelebration, GoToEvent, Close)
};
