// Stories in which things are found, used and put away. A level binds what counts to AddPoint:
//
//     for (auto& clue : itemsTap) clue->actionTapOn.Add(this, [this] { AddPoint(); });
#pragma once

#include "core/level/staged_level.h"

class LevelFind : public StagedLevel {
  public:
    LevelFind() { losesAlike = true; }
    /// Enables input at once, also during an introduction.
    void Initialize() override;
    /// Scenes wider than the view follow a finger that touches nothing else.
    void Update() override;

    /// Called after each step; for levels that do not end when all is done.
    virtual void CheckWinLose();

    OPERATIONS(LevelFind, CheckWinLose)

  protected:
    void CompleteStep(int step) override;
};
