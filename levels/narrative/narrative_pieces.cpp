/*
 * Plays a voice line when something lands on a drop area, and toggles a wardrobe door whose
 * touchability follows the drag event.
 */
#include "levels/narrative/narrative_pieces.h"

#include "core/audio/audio_ctrl.h"

bool Level3_DropHair::DropIn(BaseDraggableObject& dropped) {
    ItemDropAreaNormal::DropIn(dropped);
    if (Level3_HandleVoice) Level3_HandleVoice->PlayVoiceWithSubDes(indexVoice);
    return true;
}

void MPTapWardrobeDoor::Awake() {
    BaseTappableObject::Awake();
    SetOpen(false);
    ItemDragNormal::OnDrag.Add(this, &MPTapWardrobeDoor::OnEnableCollider);
}
void MPTapWardrobeDoor::OnEnableCollider(bool isEnable) { SetTouchable(isEnable); }
void MPTapWardrobeDoor::SetOpen(bool isOpen) {
    if (doorOpen) doorOpen->SetShown(isOpen);
    if (doorClose) doorClose->SetShown(!isOpen);
}
void MPTapWardrobeDoor::TapOn() {
    // Read before SetOpen changes it: a tap on the open door completes and closes it, a tap on the
    // closed door opens it and clears isComplete.
    isComplete = doorOpen && doorOpen->IsShown();
    SetOpen(!isComplete);
    AudioCtrl::Instance().PlayOneShot(SFX);
}

COMPONENT(Level3_DropHair, ItemDropAreaNormal)
COMPONENT(KitchenTableCtrl, Component)
COMPONENT(MPTapWardrobeDoor, BaseTappableObject)
