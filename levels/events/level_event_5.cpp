// EventHallowen/Level20: Four flowers of a bonnet, each of which needs another care: wiping, watering, snipping and
// winding up.
#include "core/audio/audio_ctrl.h"
#include "core/items/item_bases.h"
#include "core/processors/look_processors.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "levels/events/easter_level.h"

namespace DragDrop {

class LevelEvent5 : public EasterLevel {
  public:
    HintOrder ListedHints() const override { return InOrder(itemDrops); }
};

class Drag_event_lv5 : public Item::ItemDragBase {};

/// A flower whose care begins with the right thing and counts when it is over.
class FlowerDrop_lv5 : public Item::ItemDropBase {
  protected:
    // Called with the step already opened. An implementation has to reach Finish, at once or after
    // its animation, or the step is never counted.
    virtual void Care() = 0;
    void Finish() {
        hint.SetIsPassed(true);
        step.Count();
    }

  private:
    void OnMatch(Item::NumberedDrag&) final {
        // Set before Care, because Care may call Finish straight away, as Drop_FakeFlower_lv5
        // does, and Finish counts this very step.
        step = ActedStep(*levelEvent5);
        Care();
    }

    LevelOf<LevelEvent5> levelEvent5{this};
    // A member, since the care can outlast the call of OnMatch that opened it.
    ActedStep step;
};

/// What spoils the flower fades under the care; then this object is gone.
class FadingFlower_lv5 : public FlowerDrop_lv5 {
  public:
    Ref<Object> activeObj;  // shown during the care
    Ref<Processable::ChangeSpriteAlphaProcessor> changeSpriteAlphaProcessor;

  protected:
    // The wait is not tied to the fade: nothing here asks the processor whether it is done, so
    // seconds has to be chosen to suit it. The sound is only a view; callers pass literals, which
    // outlive the task.
    Task FadeFor(float seconds, std::string_view sound) {
        activeObj->Show();
        changeSpriteAlphaProcessor->Do();
        AudioCtrl::Instance().PlayOneShot(sound);
        co_await Seconds(seconds);
        activeObj->Hide();
        // The spoiled flower is gone before its step counts.
        object->Hide();
        Finish();
    }
};

class Drop_BrownFlower_lv5 : public FadingFlower_lv5 {
  public:
    Ref<Animator> towelAnimator;

    // Lists the inherited fields as well, because FadingFlower_lv5 declares no FIELDS of its own.
    // The towel is left out of REQUIRED, hence the null check in Care.
    FIELDS(Drop_BrownFlower_lv5, activeObj, towelAnimator, changeSpriteAlphaProcessor)
    REQUIRED(Drop_BrownFlower_lv5, activeObj, changeSpriteAlphaProcessor)

  protected:
    void Care() override {
        // Not awaited, so the towel starts wiping during the fade and not 1.25 seconds later.
        FadeFor(1.25f, "Clean");
        if (towelAnimator) towelAnimator->SetBool("isPlay", true);
    }
};

class Drop_RedFlower_lv5 : public FadingFlower_lv5 {
  public:
    FIELDS(Drop_RedFlower_lv5, activeObj, changeSpriteAlphaProcessor)
    REQUIRED(Drop_RedFlower_lv5, activeObj, changeSpriteAlphaProcessor)

  protected:
    void Care() override { FadeFor(1.5f, "Liquid"); }
};

class Drop_FlowerCircle_lv5 : public FlowerDrop_lv5 {
  public:
    Ref<Animator> scissorCut;
    Ref<Object> flower;  // shown after the cut

    FIELDS(Drop_FlowerCircle_lv5, scissorCut, flower)
    REQUIRED(Drop_FlowerCircle_lv5, scissorCut, flower)

  protected:
    void Care() override {
        constexpr float way = 2, seconds = 1;
        Object& scissors = *scissorCut->object;
        scissors.Show();
        scissorCut->SetBool("cut", true);
        AudioCtrl::Instance().PlayOneShot("Scissors");
        // The target is relative to where the scissors stand: from x = 1 they go to x = 3. Only on
        // arrival does the flower replace this object and the step count.
        MoveTo(scissors, scissors.Position() + Vector2{way, 0}, seconds).OnDone(this, [this] {
            flower->Show();
            object->Hide();
            Finish();
        });
    }
};

class Drop_FakeFlower_lv5 : public FlowerDrop_lv5 {
  public:
    Ref<Object> activeObj;

    FIELDS(Drop_FakeFlower_lv5, activeObj)
    REQUIRED(Drop_FakeFlower_lv5, activeObj)

  protected:
    void Care() override {
        activeObj->Show();
        // There is nothing to wait for, so the step opens and counts within the same OnMatch.
        Finish();
    }
};

}  // namespace DragDrop

COMPONENT(DragDrop::LevelEvent5, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::Drag_event_lv5, Item::ItemDragBase)
COMPONENT(DragDrop::Drop_BrownFlower_lv5, Item::ItemDropBase)
COMPONENT(DragDrop::Drop_RedFlower_lv5, Item::ItemDropBase)
COMPONENT(DragDrop::Drop_FlowerCircle_lv5, Item::ItemDropBase)
COMPONENT(DragDrop::Drop_FakeFlower_lv5, Item::ItemDropBase)
