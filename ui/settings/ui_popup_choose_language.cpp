/*
 * Builds a button for each selectable language and lets a tap switch the game to it. Initialize
 * clones the buttons, Show marks the one that matches the stored language, and a tap goes through
 * the button's callback to SetLanguage, which moves the mark, changes the language and hides the
 * popup. Initialize has to run before Show, which only walks the finished list.
 */
#include "ui/settings/ui_popup_choose_language.h"

#include "core/davir_game_ctrl.h"
#include "core/player/user_data.h"
#include "engine/scene/template.h"
#include "engine/widgets/button.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"

void UILanguageButton::Initialize(const SelectableLanguage& selectableLanguage,
                                  std::function<void(UILanguageButton&)> callback) {
    // Keeps a pointer to the caller's entry, not a copy, so that entry must stay in place as long
    // as the button is used.
    language = &selectableLanguage;
    languageText->language = language->MultiLanguageKey;
    UIExtention::SetValue(languageText.Get(), language->LanguagePreviewValue);
    Get<Button>()->clicked.Add(this, [this, callback] {
        UISounds::Tap();
        callback(*this);
    });
    object->Show();
}

COMPONENT(UILanguageButton, Component)

void UIPopupChooseLanguage::Initialize(UICtrl& controller) {
    PopupUI::Initialize(controller);
    SetupLanguageButtons();
}

void UIPopupChooseLanguage::SetupLanguageButtons() {
    auto& original = *languageButtonPrefab->object;
    for (auto& language : DavirGameCtrl::Instance->DataController->selectableLanguages) {
        auto button = Clone(original, *original.Parent()).Get<UILanguageButton>();
        button->Initialize(language, [this](UILanguageButton& tapped) { SetLanguage(tapped); });
        languageButtons.push_back(button);
    }
}

void UIPopupChooseLanguage::Show(std::function<void()> onClose) {
    PopupUI::Show(std::move(onClose));
    // Cleared first, so that a mark from an earlier showing cannot survive when no button matches.
    currentLanguageButton = nullptr;
    for (auto& button : languageButtons) {
        bool isSelected = int(button->language->language) == UserData::SelectedSupportedLanguage;
        button->SetSprite(isSelected);
        if (isSelected) currentLanguageButton = button;
    }
}

void UIPopupChooseLanguage::SetLanguage(UILanguageButton& button) {
    // Ignores taps while the popup is not showing, and a tap on the language already marked, which
    // leaves the popup open.
    if (!isShowing || currentLanguageButton == &button) return;
    if (currentLanguageButton) currentLanguageButton->SetSprite(false);
    currentLanguageButton = &button;
    button.SetSprite(true);
    DavirGameCtrl::Instance->ChooseLanguage(button.language->MultiLanguageKey);
    Hide();
}

void UIPopupChooseLanguage::Close() {
    Hide();
    UISounds::Close();
}

COMPONENT(UIPopupChooseLanguage, PopupUI)
