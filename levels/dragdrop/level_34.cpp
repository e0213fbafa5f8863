// Level/Level34: The digits of a telephone number are hidden about the room. Finding them fills the bar; only the right
// call wins.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/keypad.h"
#include "core/items/plain_items.h"
#include "core/level/level_drag_drop.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"
#include "engine/scene/own.h"

namespace DragDrop {

// Hides digits behind targets, taps and blinds, each of which reveals something and advances the
// progress bar. The telephone opens a keypad whose Confirmed event leads either to Win or to a
// wrong-call scene after which the player may dial again. The level object owns the door, the
// figures and the two call scenes, and the items reach it through LevelOf. Scissors used on the
// book lose the level. The telephone turns itself off when tapped, so whatever closes the keypad
// during play has to turn it on again.
class Level34 : public LevelDragDrop {
  public:
    Ref<Item::ItemTapBase> telephone;
    Ref<Object> telephoneObj;    // the keypad
    std::string passComplete;    // the number
    Ref<Label> textMeshProUGUI;  // shows what was typed
    Ref<AnimHander> manAnim, girlAnim, oldManAnim;
    Ref<Object> gateClose, gateOpen;
    Ref<Object> callBG;   // covers the room during the right call
    Ref<Object> tutPage;  // the note that collects the digits
    Sound::Clip openDoor, closeDoor, oldManSound, babyCrySound, callSound, babySmile;
    float callSeconds = 4.5f;  // how long the right call rings

    Level34() {
        introToastSeconds = 3.5f;
        // The door opens callSeconds + 0.2 = 4.7 seconds into the ending, which leaves 4 seconds
        // for the reunion. A longer callSeconds needs a longer value here.
        secondsAfterWin = 8.7f;
        secondsAfterLose = 2.5f;
        // A full bar must not end the level, since the player still has to dial; Win is called
        // from the keypad handler.
        lastStepWins = false;
    }
    void Initialize() override;
    void CloseTelephone();
    HintOrder ListedHints() const override { return InOrder(itemTaps, itemSwipes, itemDrops); }

    FIELDS(Level34, telephone, telephoneObj, passComplete, textMeshProUGUI, manAnim, girlAnim, oldManAnim, gateClose,
           gateOpen, callBG, tutPage, openDoor, closeDoor, oldManSound, babyCrySound, callSound, babySmile, callSeconds)
    REQUIRED(Level34, telephone, telephoneObj, manAnim, girlAnim, oldManAnim, gateClose, gateOpen, callBG, tutPage)
    OPERATIONS(Level34, CloseTelephone)

  protected:
    void OnInputOn() override { Hear(babyCrySound); }
    void OnWon() override { AnswerRightCall(); }

  private:
    void SetUpTelephone();
    void SetDoorOpen(bool isOpen);
    Task AnswerRightCall();
    Task AnswerWrongCall();
};

// Only Scissors is told apart in the reactions, and only by the book. For the other targets the id
// decides whether a tool is the right one.
enum class Drag_State_34 : int { Scissors, Cat, GlassOfWater, Pump };

class ItemDrag_34 : public Item::PlainDrag {
  public:
    Drag_State_34 drag_State_34 = Drag_State_34::Scissors;
    Sound::Clip pickUpAudio;

    void BeginDrag() override;
    void ActionEnd() override;

    FIELDS(ItemDrag_34, drag_State_34, pickUpAudio)
};

// Selects the reaction in ItemDrop_34::Use, and with it which of the optional objects below are
// needed.
enum class DropState_34 : int { Alphabet, Shit, Book, Balloon };

/// Reacts once.
class ItemDrop_34 : public Item::DropOf<ItemDrag_34> {
  public:
    DropState_34 dropState_34 = DropState_34::Alphabet;
    Ref<Object> numberItem;
    Ref<Object> shitObj;  // what the cat leaves behind
    Ref<Object> balloonObj;
    std::shared_ptr<Art> bookDirty;
    Ref<Object> itemAction, itemActionBroke;  // the right tool at work, and the scissors in the book
    Sound::Clip audioClip, endActionAudio;

    void Initialize(Level& owner) override;
    // Takes any tool of this level, whatever its id, as long as the target has not reacted. Take
    // then separates right tools from wrong ones.
    bool Accepts(const BaseDraggableObject& thing) const override {
        return !isComplete && dynamic_cast<const ItemDrag_34*>(&thing);
    }

    FIELDS(ItemDrop_34, dropState_34, numberItem, shitObj, balloonObj, bookDirty, itemAction, itemActionBroke,
           audioClip, endActionAudio)

  protected:
    /// A wrong tool does its work too, and goes back.
    bool Take(Item::NumberedDrag& thing) override {
        if (thing.CheckMatchId(id)) return DropOf::Take(thing);
        // The wrong tool skips DropOf::Take, so the target is marked here; otherwise it would
        // accept another tool and react twice. Returning false tells the caller that nothing was
        // taken, though Use has run.
        isComplete = true;
        thing.ResetDrag();
        Use(static_cast<ItemDrag_34&>(thing));
        return false;
    }
    void Use(ItemDrag_34& tool) override;

  private:
    Task CutLetter();
    Task Dig();
    void WetBook();
    Task CutBook(Ref<Object> scissors);
    void Inflate();

    LevelOf<Level34> level{this};
};

enum class Tap_34_State : int { cong_tac, tu_do, Telephone };  // light switch, locker, telephone

class ItemTap_34 : public Item::ItemTapBase {
  public:
    Tap_34_State tap_34_State = Tap_34_State::cong_tac;
    Ref<Object> numberItem;  // a digit, or the telephone's keypad
    Sound::Clip audioClip;

    void Initialize(Level& owner) override;
    void TapOn() override;

    FIELDS(ItemTap_34, tap_34_State, numberItem, audioClip)
    REQUIRED(ItemTap_34, numberItem)

  private:
    LevelOf<Level34> level{this};
};

/// A blind to pull down.
class ItemSwipe_34 : public BaseSwipeableObject {
  public:
    Sound::Clip audioClip;

    void SuccessSwipe() override;

    FIELDS(ItemSwipe_34, hint, audioClip)

  private:
    LevelOf<Level34> level34{this};
};

// The level

void Level34::Initialize() {
    LevelDragDrop::Initialize();
    // She stays hidden until AnswerRightCall shows her behind the open door.
    girlAnim->object->Hide();
    manAnim->SetAnim("Idle_cry");
    SetDoorOpen(false);
    callBG->Hide();
    tutPage->Show();
    SetUpTelephone();
}

// Uses the keypad already on the object, or adds one. The two flags are set only on an added
// keypad, so one that is already there keeps its own settings.
void Level34::SetUpTelephone() {
    auto keypad = telephoneObj->Get<Keypad>();
    if (!keypad) {
        keypad = &telephoneObj->Add<Keypad>();
        // A right number leaves the keypad open, because AnswerRightCall hides it itself once the
        // call has rung.
        keypad->clearsWhenWrong = keypad->closesWhenRight = false;
    }
    keypad->code = passComplete;
    if (textMeshProUGUI) keypad->display = textMeshProUGUI;
    keypad->Closed.Add(this, &Level34::CloseTelephone);
    // Win leads to OnWon and so to AnswerRightCall. A wrong number does not end the level.
    keypad->Confirmed.Add(this, [this](bool isRight) {
        if (isRight)
            Win();
        else
            AnswerWrongCall();
    });
}

// Exactly one of the two gate objects is shown, so both are switched together.
void Level34::SetDoorOpen(bool isOpen) {
    gateOpen->SetShown(isOpen);
    gateClose->SetShown(!isOpen);
}

void Level34::CloseTelephone() {
    // The tap that opened the keypad made the telephone untouchable. Without this line it could
    // not be opened again.
    telephone->SetTouchable(true);
    telephoneObj->Hide();
}

// With the default callSeconds the keypad disappears after 4.5 seconds and the door opens at 4.7.
// The old man is hidden before it opens, as a wrong call shows him there.
Task Level34::AnswerRightCall() {
    callBG->Show();
    tutPage->Hide();
    Hear(callSound);
    co_await Seconds(callSeconds);
    telephoneObj->Hide();
    co_await Seconds(0.2);
    CountPoint();  // the ending has begun
    oldManAnim->object->Hide();
    Hear(openDoor);
    SetDoorOpen(true);
    girlAnim->object->Show();
    manAnim->SetAnim("Happy");
    girlAnim->SetAnim("Idle");
    Hear(babySmile);
}

Task Level34::AnswerWrongCall() {
    telephoneObj->Hide();
    co_await Seconds(0.2);
    Hear(openDoor);
    SetDoorOpen(true);
    // Held as a local, so the lock lasts as long as this task and also ends at the early
    // co_return.
    const InputLock lineIsBusy = InputLock::On({telephone->object});
    // This path hides the keypad without CloseTelephone, so it has to make the telephone touchable
    // itself for another try.
    telephone->SetTouchable(true);
    Hear(oldManSound, 1, 0.2f);
    Hear(babyCrySound, 1, 0.2f);
    co_await Seconds(1.5);
    if (IsEnding()) co_return;  // the ending has the door now
    Hear(closeDoor);
    SetDoorOpen(false);
}

// Tools

void ItemDrag_34::BeginDrag() {
    PlainDrag::BeginDrag();
    Hear(pickUpAudio);
}

void ItemDrag_34::ActionEnd() {
    PlainDrag::ActionEnd();
    // Comes after the base handling, so a tool that has finished its action cannot be picked up
    // again.
    SetTouchable(false);
}

// Hiding places

void ItemDrop_34::Initialize(Level&) {
    // None of these references is REQUIRED, so a target fills in just those its kind uses. The
    // balloon is the exception that is visible from the start.
    for (auto& later : {numberItem, shitObj, itemAction, itemActionBroke}) SetShown(later, false);
    SetShown(balloonObj, true);
}

void ItemDrop_34::Use(ItemDrag_34& tool) {
    // Some reactions take up to a second, so the target is closed before any of them starts.
    SetTouchable(false);
    switch (dropState_34) {
        case DropState_34::Alphabet:
            CutLetter();
            break;
        case DropState_34::Shit:
            Dig();
            break;
        case DropState_34::Balloon:
            Inflate();
            break;
        case DropState_34::Book:
            // Scissors ruin the book and lose the level; any other tool takes the wetting branch.
            if (tool.drag_State_34 == Drag_State_34::Scissors)
                CutBook(tool.object);
            else
                WetBook();
    }
}

// The digit appears after 0.2 seconds, but the step counts only at 0.7, when the tool at work is
// hidden again.
Task ItemDrop_34::CutLetter() {
    const ActedStep step(*level);
    SetShown(itemAction, true);
    Hear(endActionAudio);
    co_await Seconds(0.2);
    SetShown(numberItem, true);
    co_await Seconds(0.5);
    SetShown(itemAction, false);
    step.Count();
}

// The digit is visible at once; the step waits a second, until the cat's leavings appear.
Task ItemDrop_34::Dig() {
    const ActedStep step(*level);
    SetShown(numberItem, true);
    co_await Seconds(1);
    Hear(audioClip);
    SetShown(shitObj, true);
    step.Count();
}

void ItemDrop_34::WetBook() {
    Hear(audioClip, 1, 0.4f);
    SetShown(itemAction, true);
    SetShown(numberItem, true);
    // Nothing is waited for here, so progress is added directly and no ActedStep is held.
    level->AddProcess();
}

Task ItemDrop_34::CutBook(Ref<Object> scissors) {
    scissors->Hide();
    SetShown(itemActionBroke, true);
    // Called before the wait, so the loss is settled at the cut and the spoiled picture follows
    // 0.2 seconds later. No step is counted.
    level->Lose();
    Hear(endActionAudio);
    co_await Seconds(0.2);
    if (auto picture = Get<Picture>()) picture->art = bookDirty;
}

void ItemDrop_34::Inflate() {
    // The animation is optional: without a balloon or an Animator on it, the step still counts.
    if (auto animator = balloonObj ? balloonObj->Get<Animator>() : nullptr) animator->SetBool("isScale", true);
    level->AddProcess();
    Hear(audioClip);
}

void ItemTap_34::Initialize(Level&) {
    numberItem->Hide();
    // The locker's starting place is fixed here. TapOn slides it from x 4.313 to 5.65, which is
    // 1.337 units to the right.
    if (tap_34_State == Tap_34_State::tu_do) object->SetLocalPosition({4.313f, 1.786f});
}

void ItemTap_34::TapOn() {
    ItemTapBase::TapOn();
    numberItem->Show();
    SetTouchable(false);
    Hear(audioClip);
    // The telephone can be opened many times, so counting it would fill the bar without a digit
    // being found.
    if (tap_34_State != Tap_34_State::Telephone) level->AddProcess();
    if (tap_34_State == Tap_34_State::tu_do) MoveLocalXTo(*object, 5.65f, 0.5f).Ease(Ease::Linear);
}

void ItemSwipe_34::SuccessSwipe() {
    BaseSwipeableObject::SuccessSwipe();
    // The base handling runs for each successful swipe, but only a downward one pulls the blind.
    // After another direction it stays touchable.
    if (swipeDirection != SwipeDirection::Down) return;
    Hear(audioClip);
    SetTouchable(false);
    MoveLocalYTo(*object, object->LocalPosition().y - 2, 1)
        .Ease(Ease::Linear)
        .OnDone(this, [this, step = ActedStep(*level34)] {
            step.Count();
            hint.SetIsPassed(true);
        });
}

// Behaves exactly like KeypadKey and exists to be registered under its own name.
class NumberTap_34 : public KeypadKey {};

/// Its hint stays until the number is right.
class TapCall : public KeypadKey {
  public:
    TapCall() { key = "call"; }
    void TapOn() override {
        // The hint is taken out so that the base tap finds an empty one and cannot pass it. It is
        // then put back, and passed only if this tap put the level into its ending. After a wrong
        // number it is still there.
        Hint own = std::exchange(hint, {});
        KeypadKey::TapOn();
        hint = std::move(own);
        if (level->IsEnding()) PassHint();
    }

  private:
    LevelOf<Level34> level{this};
};

}  // namespace DragDrop

// The second name is the registered base. ItemDrop_34 derives through the DropOf template but is
// registered under Item::ItemDropBase.
COMPONENT(DragDrop::Level34, DragDrop::LevelDragDrop)
COMPONENT(DragDrop::ItemDrag_34, Item::PlainDrag)
COMPONENT(DragDrop::ItemDrop_34, Item::ItemDropBase)
COMPONENT(DragDrop::ItemTap_34, Item::ItemTapBase)
COMPONENT(DragDrop::ItemSwipe_34, BaseSwipeableObject)
COMPONENT(DragDrop::NumberTap_34, KeypadKey)
COMPONENT(DragDrop::TapCall, KeypadKey)
