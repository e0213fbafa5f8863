/*
 * Counts finished steps and wins at levelLength, and moves the camera only while the interact
 * handler is active and has no interaction going on.
 */
#include "levels/narrative/level_find.h"

#include "core/touch/interact_handler.h"

void LevelFind::Initialize() {
    StagedLevel::Initialize();
    interactHandler->Activate();
}

void LevelFind::Update() {
    StagedLevel::Update();
    bool isFree = interactHandler->GetActive() && interactHandler->currInterType() == InteractionType::None;
    if (isMoveCamera && isFree) HandleMovingCamera();
}

void LevelFind::CompleteStep(int /*step*/) {
    CountPoint();
    CheckWinLose();
}
void LevelFind::CheckWinLose() {
    if (currentPoint >= levelLength) Win();
}

COMPONENT(LevelFind, StagedLevel)
