// The level kind of the counted drag-and-drop puzzles: its items report every right step. Some of them may lie in an
// ItemBar (screen_pieces.h).
#pragma once

#include "core/level/staged_level.h"

namespace DragDrop {

class LevelDragDrop : public StagedLevel {
  public:
    LevelDragDrop();

    int maxProcess() const { return levelLength; }
    int idxProcess() const { return currentPoint; }

    /// Counts one step; the name that this family's items call.
    void AddProcess() { AddPoint(); }

    OPERATIONS(LevelDragDrop, AddProcess)
};

}  // namespace DragDrop
