// Level/Level25: A sleeper whom every disturbance wakes for two seconds only. The last one is an earthquake, and that
// one lasts.
#include "core/audio/audio_ctrl.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/items/drag_drop_items.h"
#include "core/items/item_shake.h"
#include "core/items/swipe_wing.h"
#include "engine/animation/tween.h"
#include "levels/dragdrop/tool_drop.h"

namespace DragDrop {

// Runs a level in which each counted step makes the sleeping girl sit up for about two seconds
// before she lies down again. Level_25::CompleteStep counts the point and calls Girl_25::WakeUp,
// whose task StayUp locks input, then puts her back to sleep, or leaves her up once the level is
// completed. The cat, debris, close-ups and swipes supply disturbances; with one step left the
// earthquake's tutorial is triggered. Girl and earthquake share isWakeup: a shake counts only
// while it is false. Closing her colliders and hiding the earthquake go together, and StayUp
// undoes both.
class Level_25;

/// The sleeper, and the cat's target.
class Girl_25 : public Item::ItemDropBase {
  public:
    Ref<AnimHander> anim;
    std::vector<Ref<Collider>> boxCollider2Ds;  // disabled while she is up
    Ref<Object> blanketOpen, blanketClose;
    Ref<Object> posWin;
    Ref<TextSoundCtrl> textSound;  // line 1: she falls asleep again

    /// While she is up already, this restarts her two seconds.
    void WakeUp();
    // Puts back the blanket as isCovered remembers it, so WakeUp must have recorded that before
    // SitUp opened the blanket.
    void Sleep();
    void Angry() { anim->SetAnim("Angry"); }
    void Win();
    void Lose() { SitUp(); }
    /// False disables the colliders; true restores the states from before the first such call.
    void SetBox(bool on);

    FIELDS(Girl_25, anim, boxCollider2Ds, blanketOpen, blanketClose, posWin, textSound)
    REQUIRED(Girl_25, anim, blanketOpen, blanketClose, posWin, textSound)

  private:
    Task StayUp();
    void SitUp();

    // Looks up the level from this component; the other classes here that use it hold one of their
    // own.
    LevelOf<Level_25> level_25{this};
    ColliderMemory states;
    // The running StayUp, kept so that a new disturbance can stop it.
    Handle waking;
    bool isCovered = true;  // while she sleeps
};

class Man_25 : public Component {
  public:
    Ref<AnimHander> animHander;

    void AnimLose() { animHander->SetAnim("Hoang_hot"); }
    void AnimIdle() { animHander->SetAnim("Idle"); }
    void Animwin() { animHander->SetAnim("Megai"); }

    FIELDS(Man_25, animHander)
    REQUIRED(Man_25, animHander)
};

/// Pounces when it is dropped on the sleeper.
class Cat_25 : public Item::ItemDragBase {
  public:
    Ref<AnimHander> animHander;
    Ref<Object> posAtk, posEnd;

    void ActionEnd() override;
    // Starts the pounce as an operation, without the drop handling of ActionEnd.
    void Atk() { Attack(); }

    FIELDS(Cat_25, animHander, posAtk, posEnd)
    REQUIRED(Cat_25, animHander, posAtk, posEnd)
    OPERATIONS(Cat_25, Atk)

  private:
    Task Attack();

    LevelOf<Level_25> level_25{this};
};

/// A heap that a tool clears, which frees the chicken.
class DebrisDrop_25 : public DebrisDrop {
  public:
    Ref<Collider> chickenCollider;  // its target is boxDebris
    // The two close-ups that may be open when the heap clears; while either has isTap set,
    // boxDebris stays off.
    Ref<ItemTapShowObj> itemTapPhone, itemTapShowConditioner;

    void EnableColliderBoxDebris() { boxDebris->On(); }
    bool GetIsShowChicken() const { return isShowChicken; }

    FIELDS(DebrisDrop_25, chickenCollider, itemTapPhone, itemTapShowConditioner)
    REQUIRED(DebrisDrop_25, chickenCollider, itemTapPhone, itemTapShowConditioner)

  protected:
    /// The whole scene waits: whoever wakes her closes the places that this opens.
    void OnMatch(Item::NumberedDrag&) override { Clear(InputLock::OnScene(*object)); }
    void OnBroken() override {}
    void OnUncovered() override;

  private:
    // Tells ControlTap_25 that the heap is cleared, so that closing a close-up may enable
    // boxDebris.
    bool isShowChicken = false;
};

/// The close-up that an ItemTapShowObj opens. A tap uses it and puts it away.
class ControlTap_25 : public ItemTap_DragDrop {
  public:
    Objects contentOns;           // shown when it is back in its place
    Ref<Object> contentOnBefore;  // shown at the tap
    Ref<Object> fadeObj;
    Ref<ItemTapShowObj> itemTapShow;
    FinalMessage finalMessage;
    // Optional: TapOn checks it before use.
    Ref<DebrisDrop_25> debrisDrop;
    bool isConditional = false;  // input stays off until its step has played

    void TapOn() override;

    FIELDS(ControlTap_25, contentOns, contentOnBefore, fadeObj, itemTapShow, finalMessage, debrisDrop, isConditional)
    REQUIRED(ControlTap_25, contentOnBefore, fadeObj, itemTapShow)

  private:
    Task PutAway();
};

class SwipeWing_25 : public SwipeWing {
  public:
    float delaySucess = 0;
    bool itemProcess = false;  // counts a step after the delay
    FinalMessage finalMessage;

    void SuccessSwipe() override;

    FIELDS(SwipeWing_25, delaySucess, itemProcess, finalMessage)
};

class Earthquake_25 : public Item::ItemShake {
  public:
    Ref<Object> objOn1, objOn2;  // before, after
    AudioMulti sound;

    void EnableCollider();

    FIELDS(Earthquake_25, objOn1, objOn2, sound)
    REQUIRED(Earthquake_25, objOn1, objOn2)

  protected:
    bool IsListening() const override;
    void OnShaken() override;

  private:
    Task Subside();

    LevelOf<Level_25> level_25{this};
};

class Level_25 : public LevelDragDrop {
  public:
    // The values are indexes into textSoundCtrl, so their order must match its lines, from 0 for
    // GirlWins to 3 for Quake.
    enum Voice { GirlWins, ManWins, Lost, Quake };

    Ref<TextSoundCtrl> textSoundCtrl;
    Ref<Girl_25> girl;
    Ref<Man_25> man;
    Ref<Object> door, vfx, lightning;
    Ref<Earthquake_25> earthquake;
    // Set by WakeUp and cleared by Sleep. The cat's pounce leaves it false until WakeUp runs.
    bool isWakeup = false;

    Level_25() { secondsAfterWin = secondsOfDeparture; }
    void CompleteStep(int step) override;
    HintOrder ListedHints() const override { return InOrder(itemTaps, itemDrags, itemSwipes); }

    FIELDS(Level_25, textSoundCtrl, girl, man, door, vfx, lightning, earthquake)
    REQUIRED(Level_25, textSoundCtrl, girl, man, door, vfx, lightning, earthquake)

  protected:
    void OnWon() override { Depart(); }
    void OnLost() override;

  private:
    // The waits in Depart add up to 2.1 + 0.5 + 1 + 2 = 5.6 seconds, which leaves 1 second for
    // vfx.
    static constexpr float secondsOfDeparture = 6.6f;

    /// Takes all of secondsAfterWin.
    Task Depart();
};

// The level

void Level_25::CompleteStep(int /*step*/) {
    if (CountPoint(false)) Win();  // the sleeper plays the sound as she sits up
    girl->WakeUp();
    if (!IsOneLeft()) return;
    // StayUp takes 0.1 + 2 = 2.1 seconds, so at 2.5 she is asleep and the earthquake is shown
    // again. The level may have started to end in between, hence the check.
    After(2.5, [this] {
        if (!IsEnding()) earthquake->TriggerShakeTut();
    });
}

Task Level_25::Depart() {
    // Scales each wait to the time available: with secondsAfterWin at 3.3 the pace is 0.5, and the
    // first wait lasts 1.05 seconds instead of 2.1.
    const float pace = secondsAfterWin / secondsOfDeparture;
    co_await Seconds(2.1f * pace);
    textSoundCtrl->PlayOneShot(GirlWins);
    girl->Win();
    AudioCtrl::Instance().PlayOneShot("yeah");
    co_await Seconds(0.5f * pace);
    door->Hide();
    man->Animwin();
    textSoundCtrl->PlayOneShot(ManWins);
    co_await Seconds(pace);
    lightning->Show();
    co_await Seconds(2 * pace);
    lightning->Hide();
    vfx->Show();
    girl->object->Hide();
    man->object->Hide();
}

void Level_25::OnLost() {
    earthquake->object->Hide();  // with its tutorial
    door->Hide();
    man->AnimLose();
    girl->Lose();
    textSoundCtrl->PlayOneShot(Lost);
    // The length of the spoken line decides how long the losing scene stays.
    secondsAfterLose = textSoundCtrl->GetTimeSound(Lost);
}

// The sleeper

void Girl_25::SetBox(bool on) {
    if (on)
        states.Restore();
    else
        states.Close(boxCollider2Ds);
}

void Girl_25::WakeUp() {
    SetBox(false);
    level_25->earthquake->object->Hide();
    // The blanket is read only when she was asleep. On a second disturbance SitUp has already
    // hidden blanketClose, and reading it then would make a covered girl lie down uncovered.
    if (!std::exchange(level_25->isWakeup, true)) isCovered = blanketClose->IsShown();
    // The old task has to stop first. If she is disturbed again after 1.5 seconds, it would
    // otherwise put her to sleep at 2.1 instead of 3.6.
    waking.Stop();
    waking = StayUp();
}

Task Girl_25::StayUp() {
    const InputLock awake = InputLock::OnScene(*object);  // only a sleeper can be disturbed
    Angry();
    co_await Seconds(0.1);
    SitUp();
    AudioCtrl::Instance().PlayOneShot("correct");
    co_await Seconds(2);
    // On completion she stays up, with her colliders closed and the earthquake hidden, ready for
    // Depart to play her win.
    if (level_25->IsCompleted()) co_return;
    textSound->PlayOneShot(1);
    Sleep();
    SetBox(true);
    level_25->earthquake->object->Show();
}

void Girl_25::SitUp() {
    blanketClose->Hide();
    blanketOpen->Show();
    anim->SetAnim("Tinh_ngu");
}

void Girl_25::Sleep() {
    blanketOpen->SetShown(!isCovered);
    blanketClose->SetShown(isCovered);
    anim->SetAnim("Sleep");
    // Lets Earthquake_25::IsListening accept a shake again, and lets the next WakeUp read the
    // blanket afresh.
    level_25->isWakeup = false;
}

void Girl_25::Win() {
    anim->SetLayer(100);
    anim->object->SetPosition(posWin->Position());
    anim->SetAnim("Win");
}

// What disturbs her

void Cat_25::ActionEnd() {
    ItemDragBase::ActionEnd();
    // Shown and put back first, so that the pounce starts from the place where PutBack leaves the
    // cat.
    Reappear();
    PutBack();
    Attack();
}

Task Cat_25::Attack() {
    constexpr float hopHeight = 0.4f, hopSeconds = 0.25f;
    JumpTo(Display(), posAtk->Position(), hopHeight, 1, hopSeconds);
    animHander->SetSpeed(2);
    animHander->SetAnim("Fight");
    AudioCtrl::Instance().PlayOneShot("slap");
    level_25->girl->Angry();
    // Closed at once, although the step counts only after 0.75 seconds. WakeUp may close them
    // again without losing the remembered states, and StayUp restores them.
    level_25->girl->SetBox(false);
    // isWakeup is still false during the pounce, so IsListening's own test of it would not refuse
    // a shake.
    level_25->earthquake->object->Hide();
    // Taken before the wait and counted after it, so the blow is seen before the step takes
    // effect.
    const ActedStep step(*level_25);
    co_await Seconds(0.75);
    step.Count();
    JumpTo(Display(), posEnd->Position(), hopHeight, 1, hopSeconds);
    animHander->SetSpeed(1);
    animHander->SetAnim("Idle");
}

void DebrisDrop_25::OnUncovered() {
    // The draggable things under contentMove have moved with it, so each takes its present place
    // as the one to return to.
    for (auto moved : contentMove->GetAllBelow<BaseDraggableObject>()) moved->TakeOrigin();
    isShowChicken = true;
    chickenCollider->On();
    // With a close-up still open, this is left to ControlTap_25::TapOn, which does it when the
    // close-up is put away.
    if (!itemTapPhone->isTap && !itemTapShowConditioner->isTap) EnableColliderBoxDebris();
}

void ControlTap_25::TapOn() {
    itemTapShow->SetCollider({});
    if (debrisDrop && debrisDrop->GetIsShowChicken()) debrisDrop->EnableColliderBoxDebris();
    itemTapShow->SetIsTap(false);
    ItemTap_DragDrop::TapOn();
    finalMessage.Toast(2);
    contentOnBefore->Show();
    // The callback is empty on purpose: it owns the lock, and input stays blocked until the
    // callback is discarded after the delay.
    if (isConditional) After(timeDelaySucess, [lock = InputLock::OnScene(*object)] {});
    PutAway();
}

Task ControlTap_25::PutAway() {
    constexpr float beat = 0.35f;
    co_await Seconds(beat);
    fadeObj->Hide();
    // Runs alongside the scaling of equal length, so only the scaling is awaited. contentOns
    // appear after 0.35 + 0.35 = 0.7 seconds.
    MoveTo(*object, itemTapShow->object->Position(), beat);
    co_await ScaleTo(*object, {}, beat);
    for (auto& shown : contentOns) shown->Show();
}

void SwipeWing_25::SuccessSwipe() {
    SwipeWing::SuccessSwipe();
    finalMessage.Toast(2);
    if (!itemProcess) return;
    // Lock and step both live in the callback, so input stays off for the whole delay and the step
    // is counted before the lock goes.
    After(delaySucess, [lock = InputLock::OnScene(*object), step = ActedStep(*object)] { step.Count(); });
}

// The earthquake

void Earthquake_25::EnableCollider() { level_25->girl->SetBox(true); }
// The level is tested before it is used, so without one the answer is simply false.
bool Earthquake_25::IsListening() const { return ItemShake::IsListening() && level_25 && !level_25->isWakeup; }

void Earthquake_25::OnShaken() {
    objOn1->Hide();
    objOn2->Show();
    level_25->AddProcess();
    level_25->man->AnimLose();
    level_25->textSoundCtrl->PlayOneShot(Level_25::Quake);
    ItemShake::OnShaken();
    AudioCtrl::Instance().PlayOneShot(sound.GetSoundMulti());
    Subside();
}

// The man calms down after 2 seconds, and her colliders are restored one second later, at 3.
Task Earthquake_25::Subside() {
    co_await Seconds(2);
    level_25->man->AnimIdle();
    co_await Seconds(1);
    EnableCollider();
}

}  // namespace DragDrop

// Each entry pairs a class with the base it declares above, so a change of base belongs in both
// places.
COMPONENT(DragDrop::Girl_25, Item::ItemDropBase)
COMPONENT(DragDrop::Man_25, Component)
COMPONENT(DragDrop::Cat_25, Item::ItemDragBase)
COMPONENT(DragDrop::DebrisDrop_25, DragDrop::DebrisDrop)
COMPONENT(DragDrop::ControlTap_25, DragDrop::ItemTap_DragDrop)
COMPONENT(DragDrop::SwipeWing_25, SwipeWing)
COMPONENT(DragDrop::Earthquake_25, Item::ItemShake)
COMPONENT(DragDrop::Level_25, DragDrop::LevelDragDrop)
