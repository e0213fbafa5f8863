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

    /// One right step, as the items of this family call it.
    virtual void AddProcess() { AddPoint(); }
    /// Out of time and not revived is lost like any other way.
    void TryToFinish() override { Lose(); }
    void OnTimeout() override;

    OPERATIONS(LevelDragDrop, AddProcess)
};

}  // namespace DragDrop
