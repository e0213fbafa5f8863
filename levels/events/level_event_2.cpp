// EventHallowen/Level17: A rabbit who has cried his burrow full. Things that are brought to him calm him one after the
// other; then the device is turned upside down, and it all runs out.
#include <utility>
#include <vector>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/item_bases.h"
#include "core/level/own_level.h"
#include "core/processors/look_processors.h"
#include "engine/animation/tween.h"
#include "engine/platform/device.h"
#include "levels/events/easter_level.h"

namespace DragDrop {

class LevelEvent2 : public EasterLevel {
  public:
    Ref<Object> maskCry;  // the tears, which leave upwards
    Ref<AnimHander> rabbitAnimhander;
    Ref<Object> cryObj;  // shown when they leave
    Sound::Clip rabbitCryingSound, rabbitSmilingSound;
    bool isStarActionEnd = false;  // armed: turning the device counts

    void Begin() override {
        constexpr float quiet = 0.1f;
        EasterLevel::Begin();
        AudioCtrl::Instance().PlaySoundWithLoop(rabbitCryingSound, quiet);
    }

    void Update() override {
        constexpr float upsideDown = 0.9f;  // in g, along the device's height
        EasterLevel::Update();
        if (isStarActionEnd && OwnLevel::IsPlaying(*object) && device.acceleration.y >= upsideDown) CheckUpdate();
    }

    void CheckUpdate() {
        constexpr float outside = 3, seconds = 2;
        if (std::exchange(isStopCrying, true)) return;
        cryObj->Show();
        AudioCtrl::Instance().StopSoundLoop(rabbitCryingSound);
        for (auto slot : {"tear_R", "tear_R2", "water_L", "water_L1", "water_L2", "water_R", "water_R1", "water_R2"})
            rabbitAnimhander->SetActiveSlot(slot, false);
        MoveLocalYTo(*maskCry, outside, seconds).Ease(Ease::Linear).OnDone(this, [this, step = ActedStep(*this)] {
            rabbitAnimhander->SetAnim("cuoi", 0);
            AudioCtrl::Instance().PlayOneShot(rabbitSmilingSound);
            step.Count();
        });
    }

    FIELDS(LevelEvent2, maskCry, rabbitAnimhander, cryObj, rabbitCryingSound, rabbitSmilingSound)
    REQUIRED(LevelEvent2, maskCry, rabbitAnimhander, cryObj)

  private:
    bool isStopCrying = false;
};

/// Something for the rabbit.
class Drag_event_lv2 : public Item::ItemDragBase {};

class Drop_event_lv2 : public Item::ItemDropBase {
  public:
    // At a fitting drop
    std::vector<Ref<Processable::ChangeSpriteAlphaProcessor>> changeSpriteAlphaProcessors;
    Ref<Object> activeObj;
    bool isEndAction = false;          // arms the turning of the device
    Ref<AnimHander> rabbitAnimhander;  // who then holds the egg

    void Initialize(Level&) override {
        if (activeObj) activeObj->Hide();
        ShowEgg(false);
    }

    FIELDS(Drop_event_lv2, changeSpriteAlphaProcessors, activeObj, isEndAction, rabbitAnimhander)

  protected:
    void OnMatch(Item::NumberedDrag&) override {
        ShowEgg(true);
        levelEvent2->AddProcess();
        if (activeObj) activeObj->Show();
        for (auto& fade : changeSpriteAlphaProcessors) fade->Do();
        if (isEndAction) levelEvent2->isStarActionEnd = true;
    }

  private:
    void ShowEgg(bool isShown) {
        if (rabbitAnimhander) rabbitAnimhander->SetActiveSlot("trung", isShown);
    }

    LevelOf<LevelEvent2> levelEvent2{this};
};

}  // namespace DragDrop

COMPONENT(DragDrop::LevelEvent2, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::Drag_event_lv2, Item::ItemDragBase)
COMPONENT(DragDrop::Drop_event_lv2, Item::ItemDropBase)
