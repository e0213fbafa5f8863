/*
 * Holds the level still while an offer is open and carries out what the player chooses. Showing
 * pauses the level, and Return is the way out that resumes it. Choices that end or reload the
 * level hide the popup without relying on that. Leaving by button first asks Leave(), and a
 * refusal stops everything after it.
 */
#include "ui/gameplay/level_offers.h"

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "engine/base/format.h"
#include "sdk/analytics/fir_helper.h"
#include "sdk/analytics/log_tracker.h"
#include "ui/common/level_events.h"
#include "ui/common/ui_extention.h"
#include "ui/common/ui_sounds.h"

LevelController& LevelOffer::Levels() { return *DavirGameCtrl::Instance->LevelCtrl; }

void LevelOffer::Show(std::function<void()> onClose) {
    OfferPopup::Show(std::move(onClose));
    Levels().Pause();
}

void LevelOffer::Return() {
    Hide();
    Levels().Resume();
}

void LevelOffer::Close() {
    if (!Leave()) return;
    UISounds::Close();
    Return();
}

COMPONENT(LevelOffer, PopupUI)

// More time

void UIPopupRevive::Show(std::function<void()> onClose) {
    LevelOffer::Show(std::move(onClose));
    UIExtention::SetValue(overtimeValueText.Get(), Format("+{0}s", overtimeValue));
}

void UIPopupRevive::TryToRevive() {
    UISounds::Tap();
    WatchAd("popup_revive_addtime", [this] { Revive(); });
}

void UIPopupRevive::Revive() {
    // This constant is the time really added and logged. overtimeValue feeds the label alone, so a
    // change to one needs the same change to the other.
    constexpr int seconds = 60;
    LogInGame::LogTracker::AddBonusTime(seconds);
    LogInGame::LogTracker::OnContinue();
    LogWithLevel("revive_addtime", Levels().levelId);
    Levels().AddTimeToCurrentLevel(seconds);
    AudioCtrl::Instance().PlayUIOneShot("ui_revive", 0.75f);
    Return();
}

// Refusing the offer loses the level. The result is set before Finish, after Return has hidden the
// popup and ended the pause.
void UIPopupRevive::Close() {
    if (!Leave()) return;
    FIRhelper::logEvent(Format("not_addtime_lv{0:000}", Levels().levelId));
    UISounds::Close();
    Return();
    Levels().SetLevelResult(LevelResult::Lose);
    Levels().Finish();
}

COMPONENT(UIPopupRevive, LevelOffer)

// Once more

void UIPopupRestartLevel::Restart() {
    if (!Leave()) return;
    Ref<UIPopupRestartLevel> self = this;
    DavirGameCtrl::Instance->ShowAdsFull("ingame_restart", [self] {
        DavirGameCtrl::Instance->ReloadLevel();
        // The reload has already run here, so the popup may be gone; self is therefore tested
        // before it is used.
        UISounds::Tap();
        if (self) self->Hide();
    });
}

COMPONENT(UIPopupRestartLevel, LevelOffer)

// Enough

void UIPopupSkipLevel::TryToSkipLevel() {
    UISounds::Tap();
    WatchAd("popup_skip_level", [this] { SkipLevel(); });
}

void UIPopupSkipLevel::SkipLevel() {
    LogWithLevel("skip_ingame", Levels().levelId);
    Levels().OnSkipLevel();
    Hide();
}

COMPONENT(UIPopupSkipLevel, LevelOffer)
