// EventHallowen/Level19: A magic show in which everybody lays an egg for fright, without any dragging: by a tap, a
// swipe and a shake.
#include <cmath>
#include <utility>

#include "core/audio/audio_ctrl.h"
#include "core/items/item_bases.h"
#include "core/items/item_shake.h"
#include "core/scenery/cam_ctrl.h"
#include "engine/animation/tween.h"
#include "engine/platform/device.h"
#include "levels/events/easter_level.h"

namespace DragDrop {

class LevelEventLv4 : public EasterLevel {
  public:
    HintOrder ListedHints() const override { return InOrder(itemSwipes, itemTaps); }
};

class Swipe_event_lv4 : public Item::ItemSwipeBase {
  public:
    void SuccessSwipe() override {
        SFXSwipe = {};  // it has a sound of its own
        ItemSwipeBase::SuccessSwipe();
        if (actionAfterSwipe != Item::ActionAfterSwipe::ChangePos) return;
        AudioCtrl::Instance().PlayOneShot("58 swipe table");
        After(duration, [step = ActedStep(*level)] { step.Count(); });
    }

    FIELDS(Swipe_event_lv4, hint)
    REQUIRED(Swipe_event_lv4, transformVisual)

  private:
    LevelOf<LevelEventLv4> level{this};
};

class Tap_Rabbit_lv4 : public Item::ItemTapBase {
  public:
    Ref<Object> activeObj, inactiveObj;  // after the tap, and before it

    void Initialize(Level&) override {
        activeObj->Hide();
        inactiveObj->Show();
    }
    void TapOn() override {
        ItemTapBase::TapOn();
        if (auto collider = Get<Collider>()) collider->Off();
        activeObj->Show();
        inactiveObj->Hide();
        level->AddProcess();
    }

    FIELDS(Tap_Rabbit_lv4, activeObj, inactiveObj)
    REQUIRED(Tap_Rabbit_lv4, activeObj, inactiveObj)

  private:
    LevelOf<LevelEventLv4> level{this};
};

/// Shakes the view, and an egg out of its place.
class Shake_event_lv4 : public Item::ItemShake {
  public:
    Ref<Object> egg, eggTransform;  // it falls to the other's local height
    Item::StepList TiltActions;     // play at a tilt to the side, which is not enough

    void Update() override {
        constexpr float slanting = 0.4f;
        ItemShake::Update();
        const bool isTilted = std::abs(device.acceleration.x) > slanting;
        if (!std::exchange(wasTilted, isTilted) && isTilted && IsListening())
            Item::ActionForStepManager::DoAll(*this, TiltActions);
    }

    FIELDS(Shake_event_lv4, egg, eggTransform, TiltActions)
    REQUIRED(Shake_event_lv4, egg, eggTransform)

  protected:
    void OnShaken() override {
        level_4 = object->GetAbove<LevelEventLv4>();
        ItemShake::OnShaken();
        PlayerAniEgg();
    }

  private:
    Task PlayerAniEgg() {
        constexpr float secondsToFall = 0.5f;
        const ActedStep step(*level_4);
        co_await Seconds(2);
        if (auto camera = CamCtrl::Instance) {
            camera->StopTween();
            camera->SetPos({});
        }
        co_await MoveLocalYTo(*egg, eggTransform->LocalPosition().y, secondsToFall).Ease(Ease::Linear);
        AudioCtrl::Instance().PlayOneShot("Egg_fall");
        step.Count();
    }

    Ref<LevelEventLv4> level_4;
    bool wasTilted = false;
};

}  // namespace DragDrop

COMPONENT(DragDrop::LevelEventLv4, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::Swipe_event_lv4, Item::ItemSwipeBase)
COMPONENT(DragDrop::Tap_Rabbit_lv4, Item::ItemTapBase)
COMPONENT(DragDrop::Shake_event_lv4, Item::ItemShake)
