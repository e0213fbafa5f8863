/*
 * Puts music around the start of a staged level: all sound stops before the base sets up, and the
 * level's own track starts once the base has begun.
 */
#include "levels/narrative/chore_level.h"

#include "core/audio/audio_ctrl.h"

void ChoreLevel::Initialize() {
    AudioCtrl::Instance().StopAll();
    StagedLevel::Initialize();
}

void ChoreLevel::TryToBegin() {
    StagedLevel::TryToBegin();
    AudioCtrl::Instance().PlayMusic(Music(), 1, true);
}

void ChoreLevel::OnInputOn() {
    AfterIntroVoice(2.5, [this] { TryToPlayVoice("SubIntro"); });
}

// Records the loss without finishing, so that a scene can play on until it calls End. Once the
// level is ending, the call changes nothing.
void ChoreLevel::SetLose() {
    if (IsEnding()) return;
    SetResult(LevelResult::Lose);
    SetFinalMessage(finalMessageLose);
}

COMPONENT(ChoreLevel, StagedLevel)
COMPONENT(ChoreDrag, Item::ItemDragBase)
