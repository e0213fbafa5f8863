/*
 * Gives the level object a FindList if it has none, and starts the level's music when it begins.
 */
#include "levels/shared/find_list_level.h"

#include "core/audio/audio_ctrl.h"
#include "core/level/screen_pieces.h"
#include "engine/scene/own.h"

void FindListLevel::Initialize() {
    StagedLevel::Initialize();
    GetOrAdd<FindList>(*object);
}

void FindListLevel::TryToBegin() {
    StagedLevel::TryToBegin();
    AudioCtrl::Instance().PlayMusic(soundBG, 0.5f, true);
}

void FindListTap::TapOn() {
    if (itemSprite)
        ItemTapFind::TapOn();
    else
        ItemTap::TapOn();
}

COMPONENT(FindListLevel, StagedLevel)
COMPONENT(FindListTap, Item::ItemTapFind)
