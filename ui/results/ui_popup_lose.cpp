/*
 * Drives the popup after a lost level. Show picks the title and the ads, and SetDataOfLevel
 * decides whether skipping is offered. Retry and ReturnToMenu hide the popup and continue in the
 * callback of a full-screen ad, while NextLevel asks for a watched ad first and then skips ahead.
 */
#include "ui/results/ui_popup_lose.h"

#include "core/audio/audio_ctrl.h"
#include "core/davir_game_ctrl.h"
#include "core/level/staged_level.h"
#include "core/player/level_progress.h"
#include "sdk/analytics/log_tracker.h"
#include "ui/common/level_events.h"
#include "ui/common/ui_sounds.h"

void UIPopupLose::Show(std::function<void()> onClose) {
    // Must precede ShowAds: it counts this showing, which the choice of ad may depend on, and puts
    // the buttons in their high place.
    UIPopupResult::Show(std::move(onClose));
    auto level = dynamic_cast<StagedLevel*>(DavirGameCtrl::CurrentLevel());
    // A level that is missing or has no stages gets the plain title, since the cast then yields
    // nullptr.
    titleText->setText(level && level->WasClose() ? "so_close" : "not_this_time");
    ShowAds();
    AudioCtrl::Instance().PlayOneShot("Lose 1");
}

void UIPopupLose::SetDataOfLevel(const DataOfLevel& dataOfLevel) {
    UIPopupResult::SetDataOfLevel(dataOfLevel);
    // After the last level there is nothing to skip to, so the button is hidden.
    nextLevelBtn->SetShown(NextOf(data));
}

void UIPopupLose::Retry() {
    if (!Leave()) return;
    UISounds::Tap();
    auto level = DavirGameCtrl::CurrentLevel();
    LogInGame::LogTracker::OnReplay(0, level ? level->levelStep : "");
    Hide();
    // The level is copied into the callback, which therefore does not depend on what the hidden
    // popup holds by then.
    DavirGameCtrl::Instance->ShowAdsFull("lose_retry",
                                         [again = data] { DavirGameCtrl::Instance->LoadNewLevel(again, false); });
}

void UIPopupLose::ReturnToMenu() {
    if (!Leave()) return;
    UISounds::Close();
    Hide();
    DavirGameCtrl::Instance->ShowAdsFull("lose_return", [id = data.Id] {
        LogWithLevel("backmenu_popuplose", id);
        DavirGameCtrl::Instance->ReturnToMenu();
    });
}

void UIPopupLose::NextLevel() {
    auto next = NextOf(data);
    if (next) WatchAd("lose_skiplevel", [this, next] { SkipTo(*next); });
}

/// The lost level counts as passed with one star, which opens the next one in the menu too.
void UIPopupLose::SkipTo(const DataOfLevel& next) {
    LogWithLevel("skip_popuplose", data.Id);
    UISounds::Tap();
    LevelProgress::Pass(data, 1, true);
    Hide();
    DavirGameCtrl::Instance->LoadNewLevel(next, false);
}

COMPONENT(UIPopupLose, UIPopupResult)
