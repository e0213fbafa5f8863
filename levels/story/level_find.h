// Stories in which things are found, used and put away. A level binds what counts to AddPoint:
//
//     for (auto& clue : itemsTap) clue->actionTapOn.Add(this, &LevelFind::AddPoint);
#pragma once

#include "core/level/staged_level.h"

class LevelFind : public StagedLevel {
  public:
    /// Things can be touched from now on, also during an introduction.
    void Initialize() override;
    /// Scenes wider than the view follow a finger that touches nothing else.
    void Update() override;

    void AddPoint();
    /// After each step; for levels that are not over when all is done.
    virtual void CheckWinLose();
    /// Time is up: the level shows how it is lost, as it does at any other end.
    void TryToFinish() override { Lose(); }

    OPERATIONS(LevelFind, AddPoint, CheckWinLose)
};
