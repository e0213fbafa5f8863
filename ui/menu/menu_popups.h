// Interfaces of the popups that the menu opens.
#pragma once

#include "core/player/data_ctrl.h"

/// Offers to open one level.
class UnlockPopup {
  public:
    virtual ~UnlockPopup() = default;
    virtual void SetData(const DataOfLevel& level) = 0;
};

/// Pays for the ads that were watched.
class ExchangePopup {
  public:
    virtual ~ExchangePopup() = default;
    virtual void UpdateDescription() = 0;
};
