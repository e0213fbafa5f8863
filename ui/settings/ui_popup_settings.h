// Music, sounds and language; over a level also the ways on and home.
#pragma once

#include "core/views/screen_ui.h"
#include "engine/widgets/label.h"

struct SoundSwitcher {
    Ref<Object> onSwitchImg, offSwitchImg;  // one of them is shown

    void Refresh(bool isOn) const;

    FIELDS(SoundSwitcher, onSwitchImg, offSwitchImg)
    REQUIRED(SoundSwitcher, onSwitchImg, offSwitchImg)
};

class UIPopupSettings : public PopupUI {
  public:
    SoundSwitcher bgmSwitcher, sfxSwitcher;
    Ref<Label> languageValueText;

    void Show(std::function<void()> onClose) override;

    // Buttons

    void SwitchMusic();
    void SwitchSound();
    void OpenChooseLanguagePopup();
    virtual void Close();

    FIELDS(UIPopupSettings, bgmSwitcher, sfxSwitcher, languageValueText)
    OPERATIONS(UIPopupSettings, SwitchMusic, SwitchSound, OpenChooseLanguagePopup, Close)

  private:
    void RefreshSwitchers();
    void ShowLanguage();
    /// For a new language: also refreshes the texts that do not follow it by themselves.
    void RefreshLanguageText();
};

/// Pauses the level while it is open.
class UIPopupPause : public UIPopupSettings {
  public:
    void Show(std::function<void()> onClose) override;
    void Close() override;
    void BackToMainMenu();

    OPERATIONS(UIPopupPause, BackToMainMenu)
};
