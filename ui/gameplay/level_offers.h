// Popups over a running level, which waits for them: more time, a new beginning, or its end.
#pragma once

#include "engine/widgets/label.h"
#include "ui/common/offer_popup.h"

class LevelController;

/// Pauses the level while it is open.
class LevelOffer : public OfferPopup {
  public:
    void Show(std::function<void()> onClose) override;
    void Close() override;

    OPERATIONS(LevelOffer, Close)

  protected:
    static LevelController& Levels();
    /// Closes the popup and resumes the level.
    void Return();
};

/// When the time is up: a minute more for an ad, or the level is lost.
class UIPopupRevive : public LevelOffer {
  public:
    float overtimeValue = 60;  // as it is written; it is always a minute
    Ref<Label> overtimeValueText;

    void Show(std::function<void()> onClose) override;
    void TryToRevive();
    /// When the ad has paid.
    void Revive();
    void Close() override;

    FIELDS(UIPopupRevive, overtimeValue, overtimeValueText)
    OPERATIONS(UIPopupRevive, TryToRevive)
};

class UIPopupRestartLevel : public LevelOffer {
  public:
    void Restart();

    OPERATIONS(UIPopupRestartLevel, Restart)
};

/// The level is won with one star for an ad.
class UIPopupSkipLevel : public LevelOffer {
  public:
    void TryToSkipLevel();

    OPERATIONS(UIPopupSkipLevel, TryToSkipLevel)

  private:
    void SkipLevel();
};
