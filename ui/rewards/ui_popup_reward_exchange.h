// Hints for the ads that the player has watched.
#pragma once

#include "core/views/screen_ui.h"
#include "engine/animation/clip.h"
#include "engine/widgets/button.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"
#include "ui/common/resources_controller.h"

// Declares a popup with a claim button, a fill bar and an item that flies to a target, driven by
// Show and Hide and by its own operations Claim and Close. The two labels are listed in FIELDS but
// not in REQUIRED, so code that uses them must not take for granted that they are set.
class UIPopupRewardExchange : public PopupUI {
  public:
    Ref<Button> claimBtn;
    Ref<Label> rewardHintPointsText, descriptionText;
    Ref<Image> fillBar;
    Ref<Object> flyItem, flyTarget;
    Ref<ClipPlayer> flyEffect;  // where it lands
    Ref<UIResourceHints> hintCounter;

    void Show(std::function<void()> onClose) override;
    void UpdateDescription();
    void Claim();
    void Close();
    void Hide() override;

    FIELDS(UIPopupRewardExchange, claimBtn, rewardHintPointsText, descriptionText, fillBar, flyItem, flyTarget,
           flyEffect, hintCounter)
    REQUIRED(UIPopupRewardExchange, claimBtn, fillBar, flyItem, flyTarget, flyEffect, hintCounter)
    OPERATIONS(UIPopupRewardExchange, Claim, Close)

  private:
    void MoveToTarget(int points);
    Routine FillDown();
};
