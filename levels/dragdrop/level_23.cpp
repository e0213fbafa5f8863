// Level/Level23: A boy puts things right before his mother comes through the door.
#include "core/audio/audio_ctrl.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/items/drag_drop_items.h"
#include "core/items/swipe_wing.h"
#include "core/level/own_level.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "levels/dragdrop/cups.h"

namespace DragDrop {

class Level_23 : public LevelDragDrop {
  public:
    Ref<AnimHander> animMother, animBoy;
    Ref<Object> doorObj;  // closed; hidden when she enters
    Ref<TextSoundCtrl> textSoundCtrl;

    Level_23() {
        introToastSeconds = 3.5f;
        secondsAfterWin = 3.75f;
        secondsAfterLose = 4.75f;
    }
    HintOrder ListedHints() const override { return InOrder(itemDrags); }

    FIELDS(Level_23, animMother, animBoy, doorObj, textSoundCtrl)
    REQUIRED(Level_23, animMother, animBoy, doorObj, textSoundCtrl)

  protected:
    void OnWon() override { EnterPleased(); }
    void OnLost() override { EnterAngry(); }

  private:
    Task EnterPleased();
    Task EnterAngry();
};

/// Counts a step when it is dropped on its place.
class ItemDrag_23 : public Item::ItemDragBase {
  public:
    void ActionEnd() override;
};

/// A piece of clothing that flies off from its place, and uncovers something.
class ItemBra_23 : public ItemDrag_23 {
  public:
    Ref<Collider> boxOn;  // of what it covered
    Ref<Object> braObj;   // its look at rest
    Ref<Animator> animator;

    void Initialize(Level& level) override;
    void ActionEnd() override;

    FIELDS(ItemBra_23, boxOn, braObj, animator)
    REQUIRED(ItemBra_23, boxOn, braObj, animator)
};

class ItemDragBaby_23 : public ItemDrag_23 {
  public:
    Ref<AnimHander> animHander;

    FIELDS(ItemDragBaby_23, animHander)
    REQUIRED(ItemDragBaby_23, animHander)
};

class Carpet_23 : public SwipeWing {
  public:
    void SuccessSwipe() override;
};

/// Is rinsed by what is dropped on it; that item counts the step.
class TowelDrag_23 : public Item::ItemDropBase {
  public:
    Ref<Object> cup;
    Ref<Renderer> beforeObj;
    Ref<Object> afterObj, waterVFX;
    Sound::Clip waterSound;

    void Start() override { cup->Hide(); }

    FIELDS(TowelDrag_23, cup, beforeObj, afterObj, waterVFX, waterSound)
    REQUIRED(TowelDrag_23, cup, beforeObj, afterObj, waterVFX)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
};

class ItemPhoneOut;

/// The phone, or one of its screens: a tap leads to the next.
class ItemTapPhone_23 : public Item::ItemTapBase {
  public:
    Ref<ItemTapPhone_23> screenObj;
    Ref<ItemPhoneOut> screenOut;                // after the last screen
    Ref<Object> content;                        // hidden by the tap
    std::vector<Ref<Collider>> boxCollider2Ds;  // disabled until the phone is put away
    ColliderMemory states;                      // handed from screen to screen

    void TapOn() override;
    /// For a scene that lets the player put the phone away.
    void RestoreColliders() { states.Restore(); }

    FIELDS(ItemTapPhone_23, screenObj, screenOut, content, boxCollider2Ds)
    OPERATIONS(ItemTapPhone_23, RestoreColliders)
};

/// The phone's last picture: it flies away by itself, and counts the step.
class ItemPhoneOut : public Component, public HintSource {
  public:
    Ref<Object> fade, target;
    Ref<ItemTapPhone_23> phone_23;  // the last screen

    void OnEnable() override { FlyOut(); }

    FIELDS(ItemPhoneOut, hint, hintIf, fade, target, phone_23)
    REQUIRED(ItemPhoneOut, fade, target, phone_23)

  private:
    Routine FlyOut();
};

// The level

Task Level_23::EnterPleased() {
    animBoy->SetAnim("Win");
    co_await Seconds(0.75);
    textSoundCtrl->PlayOneShot(0);
    doorObj->Hide();
    co_await Seconds(0.25);
    animMother->SetAnim("Win");
}

Task Level_23::EnterAngry() {
    co_await Seconds(1);
    textSoundCtrl->PlayOneShot(1);
    doorObj->Hide();
    co_await Seconds(0.25);
    animMother->SetAnim("Angry");
    co_await Seconds(1);
    animBoy->SetAnim("Lose");
}

// What is out of place

void ItemDrag_23::ActionEnd() {
    ItemDragBase::ActionEnd();
    OwnLevel::AddPoint(*object);
}

void ItemBra_23::Initialize(Level& level) {
    ItemDrag_23::Initialize(level);
    boxOn->Off();
}
void ItemBra_23::ActionEnd() {
    constexpr Vector2 farAway{6.15f, 10.28f};
    constexpr float seconds = 0.75f;
    ItemDrag_23::ActionEnd();
    SetTouchable(false);
    object->Show();
    Display().Show();
    braObj->Hide();
    boxOn->On();
    animator->SetBool("Fly", true);
    MoveLocalTo(Display(), farAway, seconds).Ease(Ease::InOutBack);
    ScaleTo(Display(), {}, seconds).Ease(Ease::InQuart).OnDone(this, [this] { object->Hide(); });
}

void Carpet_23::SuccessSwipe() {
    SwipeWing::SuccessSwipe();
    OwnLevel::AddPoint(*object);
}

void TowelDrag_23::OnMatch(Item::NumberedDrag&) {
    SetTouchable(false);
    afterObj->Show();
    PourFrom(*cup, *waterVFX, waterSound);
    FadeTo(*beforeObj, 0, 1).OnDone(this, [this] {
        cup->Hide();
        beforeObj->object->Hide();
    });
}

// The phone

void ItemTapPhone_23::TapOn() {
    ItemTapBase::TapOn();
    AudioCtrl::Instance().PlayOneShot("ui_button_tap");
    states.Close(boxCollider2Ds);
    SetTouchable(false);
    if (screenObj) {
        screenObj->states = std::exchange(states, {});
        screenObj->object->Show();
        if (auto collider = screenObj->Get<Collider>()) collider->On();
    }
    if (screenOut) screenOut->object->Show();
    if (content) content->Hide();
}

Routine ItemPhoneOut::FlyOut() {
    constexpr float seconds = 0.5f;
    Ref<StagedLevel> level = object->GetAbove<StagedLevel>();
    const ActedStep step(*level);
    co_await Seconds(0.75);
    fade->Hide();
    PassHint();
    MoveTo(*object, target->Position(), seconds);
    co_await ScaleTo(*object, {}, seconds);
    step.Count();
    phone_23->states.Restore();
    phone_23->object->Hide();
}

}  // namespace DragDrop

COMPONENT(DragDrop::Level_23, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::ItemDrag_23, Item::ItemDragBase)
COMPONENT(DragDrop::ItemBra_23, DragDrop::ItemDrag_23)
COMPONENT(DragDrop::ItemDragBaby_23, DragDrop::ItemDrag_23)
COMPONENT(DragDrop::Carpet_23, SwipeWing)
COMPONENT(DragDrop::TowelDrag_23, Item::ItemDropBase)
COMPONENT(DragDrop::ItemTapPhone_23, Item::ItemTapBase)
COMPONENT(DragDrop::ItemPhoneOut, Component)
