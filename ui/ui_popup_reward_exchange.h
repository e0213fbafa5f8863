// Hints for the ads that the player has watched.
#pragma once

#include "core/screen_ui.h"
#include "engine/button.h"
#include "engine/clip.h"
#include "engine/image.h"
#include "engine/label.h"
#include "ui/menu_popups.h"
#include "ui/resources_controller.h"

// Declares a popup that is also an ExchangePopup, so it can be handled through either base.
// UpdateDescription is an override here and must keep the signature of the base method. Claim and
// Close are the listed operations, while MoveToTarget and the FillDown routine stay private steps.
class UIPopupRewardExchange : public PopupUI, public ExchangePopup {
  public:
    Ref<Button> claimBtn;
    Ref<Label> rewardHintPointsText, descriptionText;
    Ref<Image> fillBar;
    Ref<Object> flyItem, flyTarget;
    Ref<ClipPlayer> flyEffect;  // where it lands
    Ref<UIResourceHints> hintCounter;

    void Show(std::function<void()> onClose) override;
    void Hide() override;
    void UpdateDescription() override;
    void Claim();
    void Close();

    FIELDS(UIPopupRewardExchange, claimBtn, rewardHintPointsText, descriptionText, fillBar, flyItem, flyTarget,
           flyEffect, hintCounter)
    OPERATIONS(UIPopupRewardExchange, Claim, Close)

  private:
    void MoveToTarget(int points);
    Routine FillDown();
};
