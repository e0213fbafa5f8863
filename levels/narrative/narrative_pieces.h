// Things that story scenes place among the normal items.
#pragma once

#include "core/items/normal_items.h"

/// Says a line when something lands on it.
class Level3_DropHair : public ItemDropAreaNormal {
  public:
    Ref<::Level3_HandleVoice> Level3_HandleVoice;
    int indexVoice = 0;  // from 1

    bool DropIn(BaseDraggableObject& dropped) override;

    FIELDS(Level3_DropHair, Level3_HandleVoice, indexVoice)
};

/// Marks a kitchen table.
class KitchenTableCtrl : public Component {};

/// Opens and closes, while a free item is being dragged. Complete when it was opened and is closed again.
class MPTapWardrobeDoor : public BaseTappableObject {
  public:
    Ref<Object> doorOpen, doorClose;
    Sound::Clip SFX;

    void Awake() override;
    void OnDisable() override { ItemDragNormal::OnDrag.Remove(this); }
    void TapOn() override;
    void OnEnableCollider(bool isEnable);

    FIELDS(MPTapWardrobeDoor, doorOpen, doorClose, SFX)

  private:
    void SetOpen(bool isOpen);
};
