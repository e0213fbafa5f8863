// Everybody who takes a baby in Level_11, and what has to be done first. The baby counts its own step when it is
// dropped.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/characters/delay_action.h"
#include "engine/animation/animator.h"
#include "levels/dragdrop/level_11/level_11.h"

namespace {

/// Reminds a stuck player, unless the play is over meanwhile; it stays until it is hidden.
void ShowReminder(BubblesCtrl& bubble, const ContentBubble& content, bool isRight) {
    // The level is found through the bubble's own object, so callers need not pass one. If no
    // Level is found above it, the test is skipped and the bubble is shown.
    if (auto level = bubble.object->GetAbove<Level>(); level && level->IsEnding()) return;
    bubble.object->Show();
    bubble.SetInfo(content, 0, isRight, true);
}

}  // namespace

namespace DragDrop {

// Cat and dog

class PetSitter : public Item::ItemDropBase {
  public:
    /// It has had enough, and takes another one later. Once all are asleep, it puts up with that.
    void ThrowOff() {
        // This comes before the first change, so the picture, the touch state and the hint stay as
        // they are once the level is ending.
        if (level_11->IsEnding()) return;
        // Undoes what a match did. OnMatch of the cat and the dog switches touch off and changes
        // the picture, so both are reversed here, together with the completion flag and the passed
        // hint.
        isComplete = false;
        SetTouchable(true);
        ShowAlone();
        hint.SetIsPassed(false);
        // With no baby remembered there is nothing to hand back, and the pet is just free again.
        // Otherwise the baby is given back to the level from the pet's position.
        if (itemDragBase) level_11->ComeBack(*itemDragBase, object->Position());
    }

    OPERATIONS(PetSitter, ThrowOff)

  protected:
    // Puts up the picture without a baby. It runs at the start and again after ThrowOff, so it has
    // to set the complete picture and may not rely on what was shown before.
    virtual void ShowAlone() = 0;

  private:
    LevelOf<Level_11> level_11{this};
};

class CatCtrl : public PetSitter {
  public:
    Ref<Object> contentStart, contentAfter;

    // TVCtrl calls this a second time on a ChangeBeforeAfter, so it must stay repeatable.
    void Initialize(Level&) override { ShowAlone(); }

    FIELDS(CatCtrl, contentStart, contentAfter)
    REQUIRED(CatCtrl, contentStart, contentAfter)

  protected:
    void OnMatch(Item::NumberedDrag&) override {
        SetTouchable(false);
        ShowContent(false, true);
    }
    void ShowAlone() override { ShowContent(true, false); }
    // The two flags are independent. Alone is (true, false) and with a baby is (false, true), but
    // ChangeBeforeAfter can also ask for (true, true).
    void ShowContent(bool start, bool after) {
        contentStart->SetShown(start);
        contentAfter->SetShown(after);
    }
};

// Unlike the cat, the dog shows its state by switching animations on one figure, not by swapping
// two objects.
class Dog_lv11 : public PetSitter {
  public:
    Ref<AnimHander> animHander;
    std::string nameAnimStart, nameAnimEnd;
    Sound::Clip audioClip;

    void Initialize(Level&) override { ShowAlone(); }

    FIELDS(Dog_lv11, animHander, nameAnimStart, nameAnimEnd, audioClip)
    REQUIRED(Dog_lv11, animHander)

  protected:
    void ShowAlone() override { animHander->SetAnim(nameAnimStart); }
    void OnMatch(Item::NumberedDrag&) override {
        AudioCtrl::Instance().PlayOneShot(audioClip);
        SetTouchable(false);
        animHander->SetAnim(nameAnimEnd);
    }
};

// The mouse, which eats first

class MouseCtrl : public Item::ItemDropBase {
  public:
    Ref<AnimHander> animHander;
    Ref<Object> posEnd;
    Sound::Clip audioClip;

    // The way from the hole to the sleeping place, started by ItemDropSlum. The mouse takes a baby
    // only when this has run through: 1 second of running and 1.2 of eating, so 2.2 seconds in
    // all.
    Task ActionEatCheese(Ref<Object> cheese) {
        object->Show();
        animHander->SetAnim("Run");
        SetTouchable(false);
        AudioCtrl::Instance().PlayOneShot(audioClip);
        co_await MoveTo(*object, posEnd->Position(), 1);
        // Hidden on arrival, not earlier, because the cheese has to lie there while the mouse is
        // still running towards it.
        cheese->Hide();
        animHander->SetAnim("Idle_phomai");
        DelayAction::SetActionDelay(*this, [this] { SetTouchable(true); }, 1.2f);
    }

    FIELDS(MouseCtrl, animHander, posEnd, audioClip)
    REQUIRED(MouseCtrl, animHander, posEnd)

  protected:
    void OnMatch(Item::NumberedDrag&) override {
        SetTouchable(false);
        animHander->SetAnim("Idle_baby");
    }
};

/// The mouse hole.
class ItemDropSlum : public Item::ItemDropBase {
  public:
    Ref<MouseCtrl> mouseCtrl;
    Ref<Object> cheeseObj;

    void Initialize(Level&) override { cheeseObj->Hide(); }

    FIELDS(ItemDropSlum, mouseCtrl, cheeseObj)
    REQUIRED(ItemDropSlum, mouseCtrl, cheeseObj)

  protected:
    void OnMatch(Item::NumberedDrag&) override {
        SetTouchable(false);
        mouseCtrl->ActionEatCheese(cheeseObj);
        // Shown at the start of the run; ActionEatCheese hides it again a second later, when the
        // mouse has arrived.
        cheeseObj->Show();
    }
};

// The grandparents

class PhotoGrand : public Item::ItemDropBase {
  public:
    Ref<Object> content;  // the portrait
    Ref<Object> posEnd;
    Ref<AnimHander> animHander;
    Sound::Clip audioClip;
    // Optional, like bubblesCtrl. The reminder needs both; without them the photo still works by
    // itself.
    Ref<PhotoGrand> anotherPhotoGrand;
    Ref<BubblesCtrl> bubblesCtrl;  // asks for the other photo
    ContentBubble contentBubble;

    void Start() override {
        animHander->object->Hide();
        HideBubble();
    }
    // A wrong item counts as a try too: it marks this photo as noticed, so the other photo's
    // reminder does not come up for it.
    void OnRefused(BaseDraggableObject&) override { NoteDrop(); }

    FIELDS(PhotoGrand, content, posEnd, animHander, audioClip, anotherPhotoGrand, bubblesCtrl, contentBubble)
    REQUIRED(PhotoGrand, content, posEnd, animHander)

  protected:
    void OnMatch(Item::NumberedDrag&) override {
        NoteDrop();
        content->Hide();
        SetTouchable(false);
        StepOut();
        if (anotherPhotoGrand && bubblesCtrl) RemindLater();
    }

  private:
    void NoteDrop() {
        isDone = true;
        // The bubble to hide is the partner's, since that is the one which asks for this photo.
        if (anotherPhotoGrand) anotherPhotoGrand->HideBubble();
    }
    void HideBubble() {
        if (bubblesCtrl) bubblesCtrl->object->Hide();
    }
    Task StepOut() {
        animHander->object->Show();
        animHander->SetAnim("Show", 0.1f, false);
        AudioCtrl::Instance().PlayOneShot(audioClip);
        // Not waited for. The walk takes 5 seconds, while the figure changes from "Show" to "Idle"
        // after 0.35, so it glides on in "Idle" for the remaining 4.65.
        MoveTo(*animHander->object, posEnd->Position(), 5);
        co_await Seconds(0.35);
        animHander->SetAnim("Idle");
    }
    Task RemindLater() {
        co_await Seconds(10);
        // Asked after the wait, because the partner may have got its drop within those 10 seconds.
        // OnMatch has already made sure that both references are set.
        if (!anotherPhotoGrand->isDone) ShowReminder(*bubblesCtrl, contentBubble, true);
    }

    // Read by the partner's RemindLater. It is not reset, so one drop is enough to silence that
    // reminder for good.
    bool isDone = false;  // something was dropped here, matching or not
};

// The corner behind the television

/// Walks its path again and again, with a pause in between.
class SpiderCtrl : public Component {
  public:
    Ref<Item::ItemMovePath> itemMovePath;
    Ref<Animator> animator;
    // `timeDelay` is the full pause, `curTimeDelay` what is left of the current one.
    float timeDelay = 0, curTimeDelay = 0;

    void Initialized() {
        isMove = false;
        // The first walk comes after half a second, whatever `timeDelay` says.
        curTimeDelay = 0.5f;
    }
    void Update() override {
        // The timer stands still during a walk, so the pause is measured from the end of one walk
        // to the start of the next. With a pause of 2 seconds and a walk of 5, the spider sets out
        // about every 7 seconds.
        if (isMove) return;
        curTimeDelay -= gameTime.delta;
        if (curTimeDelay > 0) return;
        curTimeDelay = timeDelay;
        Move();
    }
    /// Takes effect with its next walk.
    void SetPath(std::vector<Ref<Object>> path, float delay, float duration) {
        // Drops the rest of the old pause, so that the spider sets out at the first Update which
        // finds it at rest.
        curTimeDelay = 0;
        itemMovePath->SetPath(std::move(path), duration);
        timeDelay = delay;
    }

    FIELDS(SpiderCtrl, itemMovePath, animator, timeDelay, curTimeDelay)
    REQUIRED(SpiderCtrl, itemMovePath, animator)
    OPERATIONS(SpiderCtrl, Initialized)

  private:
    void Move() {
        SetMoving(true);
        // Must be in place before the walk starts. This callback is what clears `isMove`; without
        // it Update would return early from then on and the spider would stay where its first walk
        // ended.
        itemMovePath->SetActionEnd([this] { SetMoving(false); });
        itemMovePath->Do();
    }
    void SetMoving(bool state) {
        isMove = state;
        animator->SetFloat("Speed", state ? 1 : 0);
    }

    bool isMove = false;
};

// The cat's pair of pictures, used for a corner with an optional spider. Taking a baby can also
// send the spider along another path.
class ChangeBeforeAfter : public CatCtrl {
  public:
    Ref<SpiderCtrl> spiderCtrl;
    std::vector<Ref<Object>> paths;  // the spider's, once it has a baby
    Sound::Clip audioClip;
    bool onStartObj = false;  // contentStart stays shown

    FIELDS(ChangeBeforeAfter, spiderCtrl, paths, audioClip, onStartObj)

  protected:
    void OnMatch(Item::NumberedDrag&) override {
        AudioCtrl::Instance().PlayOneShot(audioClip);
        // A delay of 0 means no pause: the next walk begins at the first Update after the last one
        // has ended.
        if (spiderCtrl) spiderCtrl->SetPath(paths, 0, 5);
        SetTouchable(false);
        ShowContent(onStartObj, true);
    }
};

class TVCtrl : public Item::ItemTapBase {
  public:
    Ref<ChangeBeforeAfter> changeBeforeAfter;  // the corner that it opens
    Sound::Clip audioClip;

    void Initialize(Level& level) override {
        ItemTapBase::Initialize(level);
        // The corner takes no baby until the television has been tapped.
        changeBeforeAfter->SetTouchable(false);
    }
    void TapOn() override {
        ItemTapBase::TapOn();
        AudioCtrl::Instance().PlayOneShot(audioClip);
        changeBeforeAfter->SetTouchable(true);
        changeBeforeAfter->Initialize(*level_11);
        // One tap is all it takes. Another would run the corner's Initialize again, and a corner
        // that already has its baby would look empty and be open for a second one.
        SetTouchable(false);
    }

    FIELDS(TVCtrl, changeBeforeAfter, audioClip)
    REQUIRED(TVCtrl, changeBeforeAfter)

  private:
    LevelOf<Level_11> level_11{this};
};

// Behind the door and the window

/// Takes `countPass` babies.
class SisterCtrl : public Item::ItemDropBase {
  public:
    Ref<AnimHander> animHander;
    int countPass = 2;
    Sound::Clip audioClip;
    std::vector<std::string> nameAnims;  // waiting, with one baby, with more

    void Start() override { ShowBabies(); }

    FIELDS(SisterCtrl, animHander, countPass, audioClip, nameAnims)
    REQUIRED(SisterCtrl, animHander)

  protected:
    void OnMatch(Item::NumberedDrag&) override { TakeBaby(); }
    // Shared by OnMatch and by the courier's Take. The count goes up first, since both ShowBabies
    // and IsFull read it. With `countPass` 2, the first baby leaves her touchable and the second
    // closes her.
    void TakeBaby() {
        ++passed;
        AudioCtrl::Instance().PlayOneShot(audioClip);
        ShowBabies();
        if (IsFull()) SetTouchable(false);
    }
    bool IsFull() const { return passed >= countPass; }

    int passed = 0;

  private:
    void ShowBabies() {
        // From the second baby on, the third name is used: 3 babies still give index 2. If the
        // list is too short for the index, the current animation just goes on.
        const auto index = size_t(std::min(passed, 2));
        if (index < nameAnims.size()) animHander->SetAnim(nameAnims[index]);
    }
};

class Door_lv11 : public Item::ItemSwipeBase {
  public:
    Ref<BaseInteractableObject> hideObj;  // who waits behind it

    void Start() override { hideObj->SetTouchable(false); }
    void SuccessSwipe() override {
        ItemSwipeBase::SuccessSwipe();
        hideObj->SetTouchable(true);
    }

    FIELDS(Door_lv11, hideObj)
    REQUIRED(Door_lv11, hideObj)
};

class Window_lv11 : public Item::ItemSwipeBase {
  public:
    Ref<SisterCtrl> shipper_11;

    void Start() override {
        if (shipper_11) shipper_11->SetTouchable(false);
    }
    void SuccessSwipe() override {
        ItemSwipeBase::SuccessSwipe();
        if (!shipper_11) return;
        // Not waited for, so the courier can take a baby while still moving into place.
        MoveYTo(*shipper_11->object, 0.07f, 0.5f);
        shipper_11->SetTouchable(true);
    }

    FIELDS(Window_lv11, shipper_11)
};

}  // namespace DragDrop

/// The courier. His first baby scores no point.
class Shipper_11 : public DragDrop::SisterCtrl {
  public:
    Ref<DragDrop::Level_11> level_11;
    Ref<BubblesCtrl> bubblesCtrl;  // asks for one more
    ContentBubble contentBubble;
    bool isRight = true;  // the bubble's side

    FIELDS(Shipper_11, level_11, bubblesCtrl, contentBubble, isRight)
    REQUIRED(Shipper_11, level_11)

  protected:
    // Deals with the drop completely: uses up the baby, counts it, and asks the level for the next
    // one.
    bool Take(Item::NumberedDrag& baby) override {
        baby.UseUp();
        TakeBaby();
        // Read after TakeBaby has counted. The first baby makes `passed` 1, which gives false; the
        // second makes it 2, which gives true.
        const bool scores = passed >= 2;
        // Until he is full his hint stays open, because he still needs a baby.
        if (IsFull()) hint.SetIsPassed(true);
        level_11->NextBaby(scores);
        // What follows concerns the bubble alone, which is optional; the baby has been dealt with
        // by now.
        if (!bubblesCtrl) return true;
        if (!scores) RemindLater();
        if (IsFull()) bubblesCtrl->object->Hide();
        return true;
    }

  private:
    Task RemindLater() {
        co_await Seconds(15);
        // Checked again after 15 seconds, as the missing baby may have arrived in the meantime.
        if (!IsFull()) ShowReminder(*bubblesCtrl, contentBubble, isRight);
    }
};

COMPONENT(DragDrop::PetSitter, Item::ItemDropBase)
COMPONENT(DragDrop::CatCtrl, DragDrop::PetSitter)
COMPONENT(DragDrop::Dog_lv11, DragDrop::PetSitter)
COMPONENT(DragDrop::MouseCtrl, Item::ItemDropBase)
COMPONENT(DragDrop::ItemDropSlum, Item::ItemDropBase)
COMPONENT(DragDrop::PhotoGrand, Item::ItemDropBase)
COMPONENT(DragDrop::SpiderCtrl, Component)
COMPONENT(DragDrop::ChangeBeforeAfter, DragDrop::CatCtrl)
COMPONENT(DragDrop::TVCtrl, Item::ItemTapBase)
COMPONENT(DragDrop::SisterCtrl, Item::ItemDropBase)
COMPONENT(DragDrop::Door_lv11, Item::ItemSwipeBase)
COMPONENT(DragDrop::Window_lv11, Item::ItemSwipeBase)
COMPONENT(Shipper_11, DragDrop::SisterCtrl)
