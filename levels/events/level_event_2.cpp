// EventHallowen/Level17: A rabbit who has cried his burrow full. Things that are brought to him calm him one after the
// other; then the device is turned upside down, and it all runs out.
#include <algorithm>
#include <cmath>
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
    Item::StepList TooEarlyActions;  // when the device is turned over before that counts
    float upsideDown = 0.9f;         // in g, along the device's height
    bool isStarActionEnd = false;    // armed: turning the device counts

    void Begin() override {
        constexpr float quiet = 0.1f;
        EasterLevel::Begin();
        AudioCtrl::Instance().PlaySoundWithLoop(rabbitCryingSound, quiet);
    }

    void Update() override {
        EasterLevel::Update();
        if (!OwnLevel::IsPlaying(*object)) return;
        const bool wasOver = std::exchange(isOver, device.acceleration.y >= upsideDown);
        if (isOver && isStarActionEnd) CheckUpdate();
        if (isOver && !wasOver && !isStarActionEnd) Item::ActionForStepManager::DoAll(*this, TooEarlyActions);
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

    FIELDS(LevelEvent2, maskCry, rabbitAnimhander, cryObj, rabbitCryingSound, rabbitSmilingSound, TooEarlyActions,
           upsideDown)
    REQUIRED(LevelEvent2, maskCry, rabbitAnimhander, cryObj)

  private:
    bool isStopCrying = false, isOver = false;
};

/// Gives way while the device is held aslant: turns by up to so many degrees, and drifts so far to the lower side.
class Lean : public Component {
  public:
    float degrees = 0, drift = 0;

    void Update() override {
        constexpr float perSecond = 8, still = 0.002f;
        const float tilt = OwnLevel::IsPlaying(*object) ? std::clamp(device.acceleration.x, -1.f, 1.f) : 0;
        const float change = (tilt - lean) * std::min(1.f, perSecond * gameTime.delta);
        if (std::abs(change) < still * gameTime.delta) return;
        lean += change;
        object->SetLocalAngle(object->LocalAngle() + change * degrees);
        object->SetLocalPosition(object->LocalPosition() + Vector2{change * drift, 0});
    }

    FIELDS(Lean, degrees, drift)

  private:
    float lean = 0;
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
COMPONENT(DragDrop::Lean, Component)
COMPONENT(DragDrop::Drag_event_lv2, Item::ItemDragBase)
COMPONENT(DragDrop::Drop_event_lv2, Item::ItemDropBase)
