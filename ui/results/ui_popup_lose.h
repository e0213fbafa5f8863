// After a lost level: try again, go home, or go on for an ad.
#pragma once

#include "ui/results/ui_popup_result.h"

class UIPopupLose : public UIPopupResult {
  public:
    UIPopupLose() : UIPopupResult({"popup_lose", -300, false}) {}

    void Show(std::function<void()> onClose) override;
    void SetDataOfLevel(const DataOfLevel& dataOfLevel) override;

    // Buttons

    void Retry();
    void ReturnToMenu();
    void NextLevel();

    FIELDS(UIPopupLose, nextLevelBtn)
    REQUIRED(UIPopupLose, nextLevelBtn, titleText)
    OPERATIONS(UIPopupLose, Retry, ReturnToMenu, NextLevel)

  private:
    std::string PictureLink() const override { return data.linkLoseSprite; }
    void SkipTo(const DataOfLevel& next);

    Ref<Object> nextLevelBtn;
};
