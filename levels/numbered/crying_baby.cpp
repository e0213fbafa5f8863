/*
 * Loops a level's noises from its start; each step from 1 on then plays its sound, shows its toast
 * and silences the noises that last until it.
 */
#include "levels/numbered/crying_baby.h"

#include "core/audio/audio_ctrl.h"
#include "engine/base/format.h"

void CryingBabyLevel::Begin() {
    StagedLevel::Begin();
    for (auto& noise : Noises()) AudioCtrl::Instance().PlaySoundWithLoop(noise.clip, noise.volume);
}

void CryingBabyLevel::CompleteStep(int step) {
    if (step > 0) {
        if (audioSource && size_t(step) <= soundAtSteps.size()) audioSource->PlayAlone(soundAtSteps[size_t(step) - 1]);
        ShowToastMessageById(Format(ToastKey(), step), 3);
        for (auto& noise : Noises())
            if (noise.lastStep == step) AudioCtrl::Instance().StopSoundLoop(noise.clip);
    }
    StagedLevel::CompleteStep(step);
}

void BabyDrop::OnRefused(BaseDraggableObject& thing) {
    // A thing that the base class refuses gets no complaint; one that would fit but comes too
    // early does.
    auto complaint = ItemDrop::Accepts(thing) ? WhatIsMissing() : std::nullopt;
    if (!complaint) return;
    if (level) level->ShowToastMessageById(complaint->toast, 3);
    if (audioSource) audioSource->PlayAlone(complaint->sound);
}

COMPONENT(CryingBabyLevel, StagedLevel)
COMPONENT(BabyDrop, Item::ItemDrop)
