// What the ghost and the cake levels share: music of their own, a second opening line, and drag items whose hint can
// be left out.
#pragma once

#include "core/items/item_bases.h"
#include "core/level/staged_level.h"

class ChoreLevel : public StagedLevel {
  public:
    void Initialize() override;
    void TryToBegin() override;

    /// For scenes that time a loss themselves: SetLose decides it, End reports it.
    void SetLose();
    void End() { Finish(); }

    OPERATIONS(ChoreLevel, SetLose, End)

  protected:
    virtual Sound::Clip Music() const = 0;
    /// Plays the voice "SubIntro", once the opening line has had its time.
    void OnInputOn() override;
};

class ChoreDrag : public Item::ItemDragBase {
  public:
    bool isHint = true;
    bool isToxic = false;  // using it loses the level

    Hint* GetHint() override { return isHint ? ItemDragBase::GetHint() : nullptr; }

    FIELDS(ChoreDrag, isHint, isToxic)
};
