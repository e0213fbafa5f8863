// The languages that the game speaks, each called by its own name.
#pragma once

#include <functional>
#include <vector>

#include "core/views/screen_ui.h"
#include "engine/widgets/label.h"

struct SelectableLanguage;

class UILanguageButton : public Component {
  public:
    Ref<Label> languageText;
    Ref<Object> selectedObj;
    const SelectableLanguage* language = nullptr;

    void Initialize(const SelectableLanguage& selectableLanguage, std::function<void(UILanguageButton&)> callback);
    void SetSprite(bool isSelected) { selectedObj->SetShown(isSelected); }

    FIELDS(UILanguageButton, languageText, selectedObj)
    REQUIRED(UILanguageButton, languageText, selectedObj)
};

class UIPopupChooseLanguage : public PopupUI {
  public:
    Ref<UILanguageButton> languageButtonPrefab;

    void Initialize(UICtrl& controller) override;
    void Show(std::function<void()> onClose) override;
    /// For the whole game at once, and closes.
    void SetLanguage(UILanguageButton& button);
    void Close();

    FIELDS(UIPopupChooseLanguage, languageButtonPrefab)
    REQUIRED(UIPopupChooseLanguage, languageButtonPrefab)
    OPERATIONS(UIPopupChooseLanguage, Close)

  private:
    void SetupLanguageButtons();

    std::vector<Ref<UILanguageButton>> languageButtons;
    Ref<UILanguageButton> currentLanguageButton;  // null when the stored language is not offered
};
