// The Easter levels with counted drag-and-drop: their result comes a little sooner than elsewhere.
#pragma once

#include "core/level/level_drag_drop.h"

namespace DragDrop {

/// Classes derived from it are declared with LevelDragDrop as their base: COMPONENT(DragDrop::MyLevel,
/// DragDrop::LevelDragDrop).
class EasterLevel : public LevelDragDrop {
  public:
    /// Called as an action begins that counts only when it is over. The last one decides the play at once, so that the
    /// clock cannot run out meanwhile.
    void BeginStep() {
        if (++stepsBegun == levelLength) isDecided = countsWhileEnding = BeginEnding(LevelResult::Win);
    }
    void AddProcess() override {
        if (!isDecided) return AddPoint();
        if (CountPoint()) EndWith(LevelResult::Win);
    }

  protected:
    EasterLevel() { secondsAfterWin = secondsAfterLose = 2.5f; }

  private:
    int stepsBegun = 0;
    bool isDecided = false;
};

}  // namespace DragDrop
