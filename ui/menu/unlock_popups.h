// Levels that the player has not earned, for ads: one of them, or all for a day.
#pragma once

#include "core/player/data_ctrl.h"
#include "engine/widgets/button.h"
#include "engine/widgets/image.h"
#include "engine/widgets/label.h"
#include "ui/common/offer_popup.h"

class UIPopupUnlockLevel : public OfferPopup {
  public:
    Ref<Label> levelNameText, levelDescriptionText;
    Ref<Image> levelPreviewImage;

    void SetData(const DataOfLevel& level);
    void TryToUnlock();

    FIELDS(UIPopupUnlockLevel, levelNameText, levelDescriptionText, levelPreviewImage)
    REQUIRED(UIPopupUnlockLevel, levelPreviewImage)
    OPERATIONS(UIPopupUnlockLevel, TryToUnlock, Close)

  private:
    void Unlock();

    DataOfLevel dataOfLevel;
};

/// The ads may be watched over several runs of the game.
class UIUnlockAllLevel : public OfferPopup {
  public:
    Ref<Button> watchAdsBtn;
    Ref<Label> description;
    Ref<Image> fillBar;
    std::vector<Ref<Object>> offerObjs, openObjs;  // shown before, and while they are open

    void Show(std::function<void()> onClose) override;
    void Update() override { CheckUpdate(); }
    void WatchAds();
    /// Closes the popup, and turns the book to what is open now.
    void ShowPuzzles();
    void ClosePopup() { Close(); }

    FIELDS(UIUnlockAllLevel, watchAdsBtn, description, fillBar, offerObjs, openObjs)
    REQUIRED(UIUnlockAllLevel, watchAdsBtn, fillBar)
    OPERATIONS(UIUnlockAllLevel, WatchAds, ShowPuzzles, ClosePopup)

  private:
    void CountAd();
    void UnlockAllLevelIn24Hours();
    void ReloadCards() const;
    /// While all levels are open: counts down.
    void CheckUpdate();
    void ShowOffer();

    bool isCounting = false;
};
