/*
 * Shows the sound switches and the language, and adds pausing for the popup used over a level. The
 * switches are always redrawn from the AudioCtrl settings rather than from a state kept here. A
 * language change comes back through the callback given to the language popup, which then reloads
 * the texts. The pause popup wraps the same Show and Close with Pause and Resume of the level.
 */
#include "ui/settings/ui_popup_settings.h"

#include "core/davir_game_ctrl.h"
#include "core/player/user_data.h"
#include "ui/common/level_events.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"
#include "ui/menu/ui_screen_main_menu_book.h"

void SoundSwitcher::Refresh(bool isOn) const {
    onSwitchImg->SetShown(isOn);
    offSwitchImg->SetShown(!isOn);
}

void UIPopupSettings::Show(std::function<void()> onClose) {
    PopupUI::Show(std::move(onClose));
    ShowLanguage();
    RefreshSwitchers();
}

void UIPopupSettings::SwitchMusic() {
    UISounds::Tap();
    // Only 1 counts as on: a setting of 1 passes false, any other value passes true.
    AudioCtrl::Instance().EnableMusic(AudioCtrl::MusicSetting != 1);
    RefreshSwitchers();
}
void UIPopupSettings::SwitchSound() {
    UISounds::Tap();
    AudioCtrl::Instance().EnableSound(AudioCtrl::SoundSetting != 1);
    RefreshSwitchers();
}
void UIPopupSettings::RefreshSwitchers() {
    bgmSwitcher.Refresh(AudioCtrl::MusicSetting == 1);
    sfxSwitcher.Refresh(AudioCtrl::SoundSetting == 1);
}

void UIPopupSettings::OpenChooseLanguagePopup() {
    UISounds::Tap();
    Ref<UIPopupSettings> self = this;
    uiCtrl->ShowPopup(PopupState::ChooseLanguage, [self] {
        // The callback runs later, so the popup is tested before it is used.
        if (self) self->RefreshLanguageText();
    });
}

void UIPopupSettings::ShowLanguage() {
    // Without a selected language the label keeps its present text.
    if (auto language = UserData::SelectedLanguage)
        UIExtention::SetValue(languageValueText.Get(), language->LanguagePreviewValue);
}

void UIPopupSettings::RefreshLanguageText() {
    ShowLanguage();
    if (auto book = uiCtrl->GetScreen<UIScreenMainMenuBook>()) book->ReloadLevelPreviews();
    auto& levels = *DavirGameCtrl::Instance->LevelCtrl;
    levels.ReloadLevelTitle();
    levels.ReloadTextProgress();
    levels.ReloadToastMessage();
}

void UIPopupSettings::Close() {
    Hide();
    UISounds::Close();
}

COMPONENT(UIPopupSettings, PopupUI)

// Over a level

void UIPopupPause::Show(std::function<void()> onClose) {
    UIPopupSettings::Show(std::move(onClose));
    DavirGameCtrl::Instance->LevelCtrl->Pause();
}

void UIPopupPause::Close() {
    // A repeated Close must not resume the level again.
    if (!isShowing) return;
    UIPopupSettings::Close();
    DavirGameCtrl::Instance->LevelCtrl->Resume();
}

void UIPopupPause::BackToMainMenu() {
    if (!isShowing) return;
    auto& game = *DavirGameCtrl::Instance;
    LogWithLevel("backmenu_ingame", game.LevelCtrl->levelId);
    // Calls the base Close by name, because the virtual one would resume the level just before it
    // is left.
    UIPopupSettings::Close();
    game.ReturnToMenu();
}

COMPONENT(UIPopupPause, UIPopupSettings)
