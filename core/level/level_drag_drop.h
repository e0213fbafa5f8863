// The level kind of the counted drag-and-drop puzzles: its items report every right step. Some of them may lie in the
// item bar:
//
//     contentItemDrags: [{sprite: plunger, idTarget: 1, col2Ds: Toilet}]
#pragma once

#include "core/level/staged_level.h"
#include "core/views/gameplay_screen.h"

namespace DragDrop {

class LevelDragDrop : public StagedLevel {
  public:
    std::vector<ContentItemDrag> contentItemDrags;
    std::vector<ContentItemDrop> contentItemDrops;
    std::vector<int> idDrags;  // entries that come out only when their place in the bar is filled

    LevelDragDrop();

    int maxProcess() const { return levelLength; }
    int idxProcess() const { return currentPoint; }

    /// One right step, as the items of this family call it.
    virtual void AddProcess() { AddPoint(); }
    /// Out of time and not revived is lost like any other way.
    void TryToFinish() override { Lose(); }
    void OnTimeout() override;

    FIELDS(LevelDragDrop, contentItemDrags, contentItemDrops, idDrags)
    OPERATIONS(LevelDragDrop, AddProcess)

  protected:
    void OnInputOn() override;
};

}  // namespace DragDrop
