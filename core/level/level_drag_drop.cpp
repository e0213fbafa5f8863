/*
 * Gives the drag-and-drop level its "correct" sound and sets losesAlike.
 */
#include "core/level/level_drag_drop.h"

namespace DragDrop {

LevelDragDrop::LevelDragDrop() {
    correctSound = Sound::Find("correct");
    losesAlike = true;
}

}  // namespace DragDrop

COMPONENT(DragDrop::LevelDragDrop, StagedLevel)
