/*
 * Runs the popups that halt a level to offer more time, a restart or a skip. Showing one pauses
 * the level, and Return is the counterpart that hides it and resumes. A path that only hides, as
 * after a restart or a skip, does so once the level controller has been told to reload or skip.
 * Rewards are given in callbacks, after WatchAd or ShowAdsFull.
 */
#include "ui/level_offers.h"

#include "core/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/services.h"
#include "engine/format.h"
#include "ui/ui_extention.h"

static void PlayButton() { AudioCtrl::Instance().PlayUIOneShot("ui_button_tap", 0.75f); }
static void PlayClose() { AudioCtrl::Instance().PlayUIOneShot("ui_popup_close", 0.75f); }

LevelController& LevelOffer::Levels() { return *DavirGameCtrl::Instance->LevelCtrl; }

void LevelOffer::Show(std::function<void()> onClose) {
    OfferPopup::Show(std::move(onClose));
    Levels().Pause();
}

void LevelOffer::Return() {
    Hide();
    Levels().Resume();
}

// More time

void UIPopupRevive::Show(std::function<void()> onClose) {
    LevelOffer::Show(std::move(onClose));
    UIExtention::SetValue(overtimeValueText.Get(), Format("+{0}s", overtimeValue));
}

void UIPopupRevive::TryToRevive() {
    PlayButton();
    WatchAd("popup_revive_addtime", [this] { Revive(); });
}

void UIPopupRevive::Revive() {
    constexpr int seconds = 60;
    analytics().AddBonusTime(seconds);
    analytics().OnContinue();
    analytics().logEvent("revive_addtime");
    analytics().logEvent(Format("revive_addtime_lv{0:000}", Levels().GetCurrentLevelId()));
    Levels().AddTimeToCurrentLevel(seconds);
    AudioCtrl::Instance().PlayUIOneShot("ui_revive", 0.75f);
    Return();
}

void UIPopupRevive::Close() {
    // When Leave refuses, nothing below may happen: no event, no resume and no lost level.
    if (!Leave()) return;
    analytics().logEvent(Format("not_addtime_lv{0:000}", Levels().GetCurrentLevelId()));
    PlayClose();
    // Resumes first, so the result is set and Finish runs on a level that is no longer paused.
    Return();
    Levels().SetLevelResult(LevelResult::Lose);
    Levels().Finish();
}

COMPONENT(UIPopupRevive, PopupUI)

// Once more

void UIPopupRestartLevel::Restart() {
    if (!Leave()) return;
    // The callback may come after this popup is gone, so it holds a Ref and tests it before
    // hiding.
    Ref<UIPopupRestartLevel> self = this;
    DavirGameCtrl::Instance->ShowAdsFull("ingame_restart", [self] {
        DavirGameCtrl::Instance->ReloadLevel();
        PlayButton();
        if (self) self->Hide();
    });
}

void UIPopupRestartLevel::Close() {
    if (!Leave()) return;
    PlayClose();
    Return();
}

COMPONENT(UIPopupRestartLevel, PopupUI)

// Enough

void UIPopupSkipLevel::TryToSkipLevel() {
    PlayButton();
    WatchAd("popup_skip_level", [this] { SkipLevel(); });
}

void UIPopupSkipLevel::SkipLevel() {
    analytics().logEvent("skip_ingame");
    analytics().logEvent(Format("skip_ingame_lv{0:000}", Levels().levelId));
    Levels().OnSkipLevel();
    Hide();
}

void UIPopupSkipLevel::Close() {
    if (!Leave()) return;
    PlayClose();
    Return();
}

COMPONENT(UIPopupSkipLevel, PopupUI)
