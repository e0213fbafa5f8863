#include "core/level/level_drag_drop.h"

#include "core/davir_game_ctrl.h"

namespace DragDrop {

LevelDragDrop::LevelDragDrop() { correctSound = Sound::Find("correct"); }

void LevelDragDrop::OnTimeout() {
    Level::OnTimeout();
    SetFinalMessage(finalMessageLose);
}

void LevelDragDrop::OnInputOn() {
    auto screen = DavirGameCtrl::Hud();
    if (!screen) return;
    if (!contentItemDrops.empty()) screen->AddCountItemDrop(contentItemDrops);
    if (!contentItemDrags.empty()) screen->AddCountItemDrag(contentItemDrags);
    screen->DeactiveDrags(idDrags);
}

}  // namespace DragDrop

COMPONENT(DragDrop::LevelDragDrop, StagedLevel)
