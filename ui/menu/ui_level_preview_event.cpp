/*
 * Shows one stop of the event's map and starts its level on a tap. Initialize binds the level and
 * the button; UpdateLogic then works out the state from levelEvent, saves it and sets the notices,
 * which the tap handler later relies on.
 */
#include "ui/menu/ui_level_preview_event.h"

#include "core/davir_game_ctrl.h"
#include "core/player/level_progress.h"
#include "ui/common/ui_extention.h"
#include "ui/menu/ui_level_preview.h"

using LevelProgress::EventLevel;

void UILevelPreviewEvent::Initialize(DataOfLevel* data) {
    object->Show();
    level = data;
    UIExtention::SetText(levelText.Get(), "level", StateCapText::None, level->Index);
    if (!button) return;
    // Removed first so that a repeated Initialize does not make one tap count twice.
    button->clicked.Remove(this);
    button->clicked.Add(this, &UILevelPreviewEvent::OnClickHandle);
}

void UILevelPreviewEvent::UpdateLogic() {
    if (auto picture = CardPicture(*level, level->linkSprite); picture && thumbnail) thumbnail->art = picture;
    std::string key = LevelProgress::EventKey(level->Id);
    auto state = EventLevel(settings.GetInt(key));
    // With levelEvent at 4, level 5 is locked, level 4 turns from locked to open and is marked as
    // next, and a level 3 saved as done stays done.
    if (PlayerPrefsUtil::levelEvent < level->Id)
        state = EventLevel::Locked;
    else if (state == EventLevel::Locked)
        state = EventLevel::Open;
    settings.SetInt(key, int(state));
    if (lockNotice) lockNotice->SetShown(state == EventLevel::Locked);
    if (completeNotice) completeNotice->SetShown(state == EventLevel::Done);
    if (nextNotice) nextNotice->SetShown(state == EventLevel::Open && PlayerPrefsUtil::levelEvent == level->Id);
    if (crown) crown->SetShown(LevelProgress::IsCompleted(*level));
    for (size_t i = 0; i < stars.size(); ++i) stars[i]->SetShown(int(i) < LevelProgress::Stars(*level));
}

void UILevelPreviewEvent::OnClickHandle() {
    if (!settings.GetInt(LevelProgress::EventKey(level->Id))) return;
    DavirGameCtrl::Instance->LoadNewLevel(*level, false);
}

COMPONENT(UILevelPreviewEvent, Component)
