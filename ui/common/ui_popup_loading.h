// The loading popup between the book and a level: a bar fills, the popup closes, and its close action runs.
#pragma once

#include "core/views/popups.h"
#include "core/views/screen_ui.h"
#include "engine/widgets/image.h"

class UIPopupLoading : public PopupUI, public LoadingPopup {
  public:
    float loadingTimeConfigure = 1;  // seconds of game time, unless Begin is given others
    Ref<Image> levelSquareImg;
    Ref<Image> loadingBarFill;

    void Show(std::function<void()> onClose) override;
    void Hide() override;
    void Begin(float optionalLoadingTime, bool isAutoFadeOut) override;
    /// Closes once the bar is full and the pictures beneath it are made.
    void FadeOut() override;
    /// Shows the popup for a second, then opens the next view.
    static void LeadTo(UICtrl& uiCtrl, std::function<void()> open);
    void SetLevelSquareImg(std::shared_ptr<Art> sprite);

    void Update() override;
    void OnEnable() override;
    void OnDisable() override;

    FIELDS(UIPopupLoading, loadingTimeConfigure, levelSquareImg, loadingBarFill)

  private:
    void SetBar(float part);

    float loadingTime = 0, timer = 0;
    bool autoFadeOut = false;
};
