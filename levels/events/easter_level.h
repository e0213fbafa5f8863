// The Easter levels with counted drag-and-drop: their result comes a little sooner than elsewhere.
#pragma once

#include "core/level/level_drag_drop.h"

namespace DragDrop {

/// Classes derived from it are declared with LevelDragDrop as their base: COMPONENT(DragDrop::MyLevel,
/// DragDrop::LevelDragDrop).
class EasterLevel : public LevelDragDrop {
  protected:
    EasterLevel() { secondsAfterWin = secondsAfterLose = 2.5f; }
};

}  // namespace DragDrop
