// The tasks of Level_14. Each works once.
#include "core/audio/audio_ctrl.h"
#include "core/touch/reactions.h"
#include "levels/dragdrop/level_14/level_14.h"

namespace DragDrop {

// Counts no step itself: CallPhone does so through BrideMove when the call is over.
class Phone_14 : public Item::ItemDragBase {
  public:
    void ActionEnd() override {
        ItemDragBase::ActionEnd();
        level_14->groom->CallPhone();
    }

  private:
    LevelOf<Level_14> level_14{this};
};

// The bean

class BeanDrop : public Item::ItemDropBase {
  public:
    Sound::Clip sound;

    using ItemDropBase::Initialize;
    // Called by Bean::Initialize. It has to happen before the first match, which goes through
    // `bean`.
    void Initialize(Bean& owner) { bean = &owner; }

    FIELDS(BeanDrop, sound)

  protected:
    void OnMatch(Item::NumberedDrag&) override {
        // Opens the bean: this target disappears and the draggable one takes its place.
        bean->SetActive(false);
        AudioCtrl::Instance().PlayOneShot(sound);
    }

  private:
    Ref<Bean> bean;
};

class BeanDrag : public Item::ItemDragBase {
  public:
    void ActionEnd() override {
        ItemDragBase::ActionEnd();
        // `groom->bean` is the groom's own flying bean, not the level's Bean. It has to be placed
        // before Fart shows it and starts its path.
        level_14->groom->bean->object->SetPosition(Display().Position());  // it flies on from the finger
        level_14->groom->Fart();
        finalMessage.Toast(3);
    }

  private:
    LevelOf<Level_14> level_14{this};
};

void Bean::Initialize(Level& level) {
    SetActive(true);
    beanDrag->Initialize(level);
    beanDrop->Initialize(*this);
}

// Either the target or the draggable bean is shown, not both. The smell goes with the open one.
void Bean::SetActive(bool isClosed) {
    beanDrop->object->SetShown(isClosed);
    beanDrag->object->SetShown(!isClosed);
    vfxStinky->SetShown(!isClosed);
    // Swapped on opening only; the closed picture is the one that `content` starts with.
    if (!isClosed) content->art = beanSprite;
}

// Fan and light

/// A tap that starts a reaction.
class TapTask_14 : public Item::ItemTapBase {
  public:
    Sound::Clip audioClip;
    FinalMessage finalMessage;

    void TapOn() override {
        ItemTapBase::TapOn();
        // Before React, whose waits would otherwise leave time for a second tap and a second step.
        SetTouchable(false);
        React();
        finalMessage.Toast(3);
    }

    FIELDS(TapTask_14, audioClip, finalMessage)

  protected:
    // The override has to count the step itself: the fan does it with UpdateProcces, the switch
    // with BrideMove.
    virtual Task React() = 0;

    LevelOf<Level_14> level_14{this};
};

class FanTap : public TapTask_14 {
  public:
    Ref<Object> content;  // at rest
    Ref<Item::ItemTurn> fanTurn;

    void Initialize(Level& level) override {
        TapTask_14::Initialize(level);
        SetActive(true);
    }

    FIELDS(FanTap, content, fanTurn)
    REQUIRED(FanTap, content, fanTurn)

  protected:
    Task React() override {
        SetActive(false);
        co_await Seconds(0.25);
        fanTurn->Do();
        // Not waited for. DressUp lets its brides go after 2.5 seconds, and the step is counted
        // after 2, half a second before they run.
        level_14->BrideDressUp();
        AudioCtrl::Instance().PlayOneShot(audioClip);
        co_await Seconds(2);
        // Not BrideMove, since the brides who leave here are not in the draw and nobody else
        // should go with them.
        level_14->UpdateProcces();
        AudioCtrl::Instance().PlayOneShot("Run", 1, 0.25f);
        SetActive(true);
        fanTurn->Undo();
    }

  private:
    void SetActive(bool isAtRest) {
        // The resting and the turning fan are two objects, of which one is shown at a time.
        content->SetShown(isAtRest);
        fanTurn->object->SetShown(!isAtRest);
    }
};

class Switch_14 : public TapTask_14 {
  public:
    Ref<Object> lightObj;

    FIELDS(Switch_14, lightObj)
    REQUIRED(Switch_14, lightObj)

  protected:
    Task React() override {
        lightObj->Show();
        AudioCtrl::Instance().PlayOneShot(audioClip);
        co_await Seconds(2);
        lightObj->Hide();
        // The light goes out first; then the step is counted and the brides run off.
        level_14->BrideMove();
    }
};

// The card machine

class SwipeCardDrop : public Item::ItemDropBase {
  public:
    Ref<Object> card, posEnd;
    Ref<TextSoundCtrl> textSoundCtrl;
    Sound::Clip moveCard;

    void Initialize(Level& level) override {
        ItemDropBase::Initialize(level);
        // This card belongs to the machine and is seen only while it is pulled through.
        card->Hide();
    }

    FIELDS(SwipeCardDrop, card, posEnd, textSoundCtrl, moveCard)
    REQUIRED(SwipeCardDrop, card, posEnd, textSoundCtrl)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Charge(); }

  private:
    Task Charge() {
        card->Show();
        // Names the machine alone, where the groom's reactions lock the scene. It holds until the
        // coroutine ends, so a second card cannot start another payment meanwhile.
        const InputLock busy = InputLock::On({object});
        AudioCtrl::Instance().PlayOneShot(moveCard);
        co_await MoveTo(*card, posEnd->Position(), 0.5f).Ease(Ease::Linear);
        card->Hide();
        textSoundCtrl->PlayBubbles(0, true);
        auto bobbing = MoveLocalYTo(*object, object->LocalPosition().y + 0.5f, 0.25f);
        // Loops without end, so it has to be stopped by hand below. Each leg takes 0.25 seconds;
        // the 1.5 seconds hold six of them, three times up and down, which brings the machine back
        // to about its old height.
        bobbing.Ease(Ease::Linear).Loops(-1, LoopKind::BackAndForth);
        co_await Seconds(1.5);
        level_14->BrideMove();
        bobbing.Stop();
    }
    LevelOf<Level_14> level_14{this};
};

// What the groom wears

/// Leaves the groom while it is dragged. Its `displayObject` is a child, so that the item itself stays touchable.
class Shoe : public Item::ItemDragBase {
  public:
    Ref<Object> showGroomObj;  // as he wears it

    void Initialize(Level& level) override {
        ItemDragBase::Initialize(level);
        // Sets the resting look: the groom wears it and the dragged picture is hidden. Without
        // this, both could be seen before the first touch.
        OnHeld(false);
    }

    FIELDS(Shoe, showGroomObj)
    REQUIRED(Shoe, showGroomObj)

  protected:
    void OnHeld(bool isHeld) override {
        // The worn and the dragged picture change places, so that the thing is not seen twice.
        showGroomObj->SetShown(!isHeld);
        Display().SetShown(isHeld);
    }

    LevelOf<Level_14> level_14{this};
};

/// The wig comes off like the shoe, but needs no target: pulling it far enough is the task.
class HairFake_14 : public Shoe {
  public:
    float distanceMin = 1;
    Sound::Clip audioClip;

    bool OnLetGo() override {
        // Measured from where it started. With a minimum of 1, letting go at 0.9 returns false and
        // changes nothing here, while exactly 1 is enough.
        if (Distance(Display().Position(), Origin()) < distanceMin) return false;
        // There is no target to complete the task, so the steps that finish it are made here:
        // ending the drag, using up the wig, passing the hint and counting through BrideMove.
        EndDrag();
        UseUp();
        finalMessage.Toast(3);
        AudioCtrl::Instance().PlayOneShot(audioClip);
        hint.SetIsPassed(true);
        level_14->BrideMove();
        Acting::AnswerUse(*object);
        return true;
    }

    FIELDS(HairFake_14, distanceMin, audioClip)
};

}  // namespace DragDrop

COMPONENT(DragDrop::Phone_14, Item::ItemDragBase)
COMPONENT(DragDrop::Bean, Component)
COMPONENT(DragDrop::BeanDrop, Item::ItemDropBase)
COMPONENT(DragDrop::BeanDrag, Item::ItemDragBase)
COMPONENT(DragDrop::TapTask_14, Item::ItemTapBase)
COMPONENT(DragDrop::FanTap, DragDrop::TapTask_14)
COMPONENT(DragDrop::Switch_14, DragDrop::TapTask_14)
COMPONENT(DragDrop::SwipeCardDrop, Item::ItemDropBase)
COMPONENT(DragDrop::Shoe, Item::ItemDragBase)
COMPONENT(DragDrop::HairFake_14, DragDrop::Shoe)
