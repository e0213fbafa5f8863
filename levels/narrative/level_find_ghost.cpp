// Level/Level2: A haunted bedroom. Each chore quiets one thing; when all are done the light comes on and the girl
// sleeps. Opening the cabinet or pulling the floorboard out frees the ghost.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/characters/text_sound_ctrl.h"
#include "core/items/swipe_wing.h"
#include "core/touch/interact_handler.h"
#include "core/touch/reactions.h"
#include "engine/animation/animator.h"
#include "engine/animation/glowing_picture.h"
#include "engine/base/random.h"
#include "levels/narrative/chore_level.h"

namespace FindGhost {

static void PlayCorrect(float delay) { AudioCtrl::Instance().PlayOneShot("correct", 1, delay); }

// Characters

class Girl_FindGhost : public Component {
  public:
    Ref<AnimHander> animGirl;
    Ref<TextSoundCtrl> textSoundCtrl;

    void SetScared();
    void SetSleep();
    void Die();
    void PlayBubbles(int line) { textSoundCtrl->PlayBubbles(line, false); }

    FIELDS(Girl_FindGhost, animGirl, textSoundCtrl)
    REQUIRED(Girl_FindGhost, animGirl, textSoundCtrl)
    OPERATIONS(Girl_FindGhost, PlayBubbles)

  private:
    static constexpr int shriek = 0, snoring = 1, trembling = 2;  // entries of textSoundCtrl
};

// Both entrances run through Appear: it frightens the girl, grows the ghost from nothing and
// floats it to posMove. Show adds the loss.
class GhostCtrl : public Component {
  public:
    Ref<AnimHander> animGhost;
    Ref<Object> posMove;  // where it floats to
    Sound::Clip soundSmlie;

    /// Loses the level, unless that is ending already.
    void Show();
    /// The entrance alone, for a level that the clock has lost.
    void Appear();
    // Zero scale rather than a hidden object, so that the tween in Appear can grow it from
    // nothing.
    void Hide() { object->SetLocalScale({0, 0}); }
    void OnDisable() override { StopTweens(*object); }

    FIELDS(GhostCtrl, animGhost, posMove, soundSmlie)
    REQUIRED(GhostCtrl, animGhost, posMove)
    OPERATIONS(GhostCtrl, Appear)
};

/// Shuttles under the floor, and lingers at its right end.
class GhostGround : public Component {
  public:
    // Local x of the ends of its way. The left end varies by up to 0.5 beyond valueXMin on each
    // trip.
    float valueXMin = 0, valueXMax = 0;
    // Share of the remaining way covered per second, so it starts fast and slows down near its
    // goal.
    float speed = 1;

    void Update() override;
    void OnDisable() override { active = false; }

    FIELDS(GhostGround, valueXMin, valueXMax, speed)

  private:
    bool active = true, isUp = true;
    // Seconds left to wait at the right end, counted down only there. curValueXMin gets its first
    // value before the first trip to the left, so the 0 is not used as a goal.
    float timeDelay = 1, curValueXMin = 0;
};

/// Marks an eye that watches the room.
class EyeGhost : public Component {};

// Things to tap

class ItemTapFindGhost : public Item::ItemTapBase {
  public:
    bool isHint = true;
    FinalMessage finalMessage;
    Ref<Object> posVfx;

    void TapOn() override;
    Hint* GetHint() override { return isHint ? ItemTapBase::GetHint() : nullptr; }

    FIELDS(ItemTapFindGhost, isHint, finalMessage, posVfx)
};

/// Races until a tap turns it round. That is no chore yet: its pin has to come out.
class ItemTapClock : public ItemTapFindGhost {
  public:
    Ref<Object> backsideObj, hoursHand, minuteHand;
    Sound::Clip soundThump;
    bool isOn = false;

    void Initialize(Level&) override { SetOnOff(true); }
    void TapOn() override;
    void SetOnOff(bool on);
    void SetNormal();

    FIELDS(ItemTapClock, backsideObj, hoursHand, minuteHand, soundThump)
    REQUIRED(ItemTapClock, backsideObj, hoursHand, minuteHand)
};

class ItemTapPC : public ItemTapFindGhost {
  public:
    Ref<Object> mask, screenObj, wireOn, wireOff;
    Ref<GlowingPicture> bgScreen;
    Sound::Clip soundUnplug;
    bool isOn = false;

    void Initialize(Level&) override;
    void TapOn() override;
    void SetOnOff(bool on);

    FIELDS(ItemTapPC, mask, screenObj, wireOn, wireOff, bgScreen, soundUnplug)
    REQUIRED(ItemTapPC, mask, screenObj, wireOn, wireOff, bgScreen)
};

// Things to drag, and their targets

class ItemDragFindGhost : public ChoreDrag {};
class ItemDragHammer : public ItemDragFindGhost {};

/// Has no target: it counts when it is let go far enough from the clock.
class ItemDragPin : public ItemDragFindGhost {
  public:
    // In local units of the display object, from where the drag began; exactly this far is enough.
    float distanceMin = 1;
    Ref<ItemTapClock> itemTapClock;
    Ref<Object> posVfx;

    void BeginDrag() override;
    bool OnLetGo() override;

    FIELDS(ItemDragPin, distanceMin, itemTapClock, posVfx)
    REQUIRED(ItemDragPin, itemTapClock)

  private:
    bool isActive = true;
    // Taken anew at each drag, so short pulls do not add up.
    Vector2 posOrigin;
};

// A target takes one match and is then untouchable. The subclasses call this OnMatch first, play
// their own effects and report the chore to the level through AddPassAfter.
class ItemDropFindGhost : public Item::ItemDropBase {
  protected:
    void OnMatch(Item::NumberedDrag&) override { SetTouchable(false); }
};

class ItemDropDoor : public ItemDropFindGhost {
  public:
    Ref<Object> openObj, closeObj;
    Sound::Clip soundCloseDoor;

    void Initialize(Level&) override { Open(true); }
    void Open(bool isOpen);

    FIELDS(ItemDropDoor, openObj, closeObj, soundCloseDoor)
    REQUIRED(ItemDropDoor, openObj, closeObj)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
};

class ItemDropMirror : public ItemDropFindGhost {
  public:
    Ref<GlowingPicture> mirrorStart;
    Ref<Object> endObj, fragmentsObj, debrisObj;
    Ref<ClipPlayer> animHammer;
    Sound::Clip soundBreakGlass;

    void Initialize(Level&) override;

    FIELDS(ItemDropMirror, mirrorStart, endObj, fragmentsObj, debrisObj, animHammer, soundBreakGlass)
    REQUIRED(ItemDropMirror, mirrorStart, endObj, fragmentsObj, debrisObj, animHammer)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;

  private:
    Task Smash();
};

class ItemDropTape : public ItemDropFindGhost {
  public:
    Ref<Animator> animator;
    Sound::Clip soundTape;

    void Initialize(Level&) override { animator->SetBool("close", false); }

    FIELDS(ItemDropTape, animator, soundTape)
    REQUIRED(ItemDropTape, animator)

  protected:
    void OnMatch(Item::NumberedDrag& item) override;
};

// Things to swipe

class ItemSwipeBlanket : public BaseSwipeableObject {
  public:
    Ref<Object> blanketShortObj, blanketLongObj;  // the long one unrolls along its local x
    Sound::Clip soundBlanket;

    void SuccessSwipe() override;

    FIELDS(ItemSwipeBlanket, blanketShortObj, blanketLongObj, soundBlanket, hint)
    REQUIRED(ItemSwipeBlanket, blanketShortObj, blanketLongObj)
};

/// A floorboard. No direction is "correct", so every swipe ends in ResetSwipe: left closes it, right frees the ghost.
class ItemSwipeWooden : public BaseSwipeableObject {
  public:
    Ref<Object> woodObj, ghostUnderGroundObj;
    Ref<GhostCtrl> ghostCtrl;
    float valueMoveXOut = 0, valueMoveXIn = 0;
    Sound::Clip soundClose;
    // Without it a swipe to the right only resets the board.
    bool isShowGhost = true;

    ItemSwipeWooden() { swipeDirection = SwipeDirection::None; }
    // The ghost does not hide itself, so whatever can free it does this at the start.
    void Initialize(Level&) override { ghostCtrl->Hide(); }
    void ResetSwipe() override;

    FIELDS(ItemSwipeWooden, woodObj, ghostUnderGroundObj, ghostCtrl, valueMoveXOut, valueMoveXIn, soundClose, hint,
           isShowGhost)
    REQUIRED(ItemSwipeWooden, woodObj, ghostUnderGroundObj, ghostCtrl)

  private:
    Tween Slide(float x);
    void PushIn();
};

// A trap and no chore: the right swipe opens it, frees the ghost and so loses the level.
class ItemSwipeCabinet : public SwipeWing {
  public:
    Ref<GhostCtrl> ghostCtrl;

    void Initialize(Level&) override { ghostCtrl->Hide(); }
    /// Without a direction of its own, so that a curious tap opens nothing, it opens to the right.
    bool IsCorrectSwipe() const override {
        return swipeDirection == SwipeDirection::None ? CheckHorizontalSwipe() == SwipeDirection::Right
                                                      : SwipeWing::IsCorrectSwipe();
    }
    void SuccessSwipe() override;

    FIELDS(ItemSwipeCabinet, ghostCtrl)
    REQUIRED(ItemSwipeCabinet, ghostCtrl)
};

// The level

class LevelFind_Ghost : public ChoreLevel {
  public:
    Ref<Girl_FindGhost> girl;
    Ref<ItemSwipeBlanket> itemSwipeBlanket;
    Ref<ItemSwipeWooden> itemSwipeWooden;
    int countPass = 0;                   // chores that win; levelLength says the same
    Ref<Object> dieObj;                  // shown at her fright
    Ref<Object> contentOld, contentNew;  // the room in the dark and in the light
    Ref<TextSoundCtrl> textSoundCtrl;
    Sound::Clip soundBG;
    Ref<Renderer> lightRoom;  // the overlay that darkens the room
    float valueLightDark = 0.5f;
    Item::StepList passActions;  // after each chore but the last

    LevelFind_Ghost() {
        // The light needs 1.5 + 1 = 2.5 seconds to come on, and the ghost 0.5 + 3 = 3.5 to grow
        // and float to its place; both fit into these waits.
        secondsAfterWin = 4.5f;
        secondsAfterLose = 3.5f;
    }
    void Initialize() override;
    void TryToBegin() override;
    /// Counts one chore.
    void AddPass() { AddPoint(); }
    /// The same after a delay, with the sound of a right step, stars at the chore and, if given, one of the girl's
    /// lines.
    void AddPassAfter(const BaseInteractableObject& chore, float seconds, std::optional<int> line = {});
    // Her fright alone. Losing is left to GhostCtrl::Show, as the clock may have lost the level
    // already.
    void Die();
    void OnOffLight(bool on);
    // The drags come first, then the taps, the floorboard and the blanket. The cabinet is left
    // out, since opening it loses.
    HintOrder ListedHints() const override { return InOrder(itemDrags, itemTaps, itemSwipeWooden, itemSwipeBlanket); }

    FIELDS(LevelFind_Ghost, girl, itemSwipeBlanket, itemSwipeWooden, countPass, dieObj, contentOld, contentNew,
           textSoundCtrl, soundBG, lightRoom, valueLightDark, passActions)
    REQUIRED(LevelFind_Ghost, girl, itemSwipeBlanket, itemSwipeWooden, dieObj, contentOld, contentNew, textSoundCtrl,
             lightRoom)
    OPERATIONS(LevelFind_Ghost, AddPass, Die, OnOffLight)

  protected:
    Sound::Clip Music() const override { return soundBG; }
    void OnPoint() override;
    void OnWon() override;

  private:
    static constexpr int winLine = 0, lightSound = 1, calmLoop = 2;  // entries of textSoundCtrl
};

void LevelFind_Ghost::Initialize() {
    // A countPass of 0 keeps the levelLength that is already set.
    if (countPass > 0) levelLength = countPass;
    ChoreLevel::Initialize();
    dieObj->Hide();
    OnOffLight(false);
}

void LevelFind_Ghost::TryToBegin() {
    ChoreLevel::TryToBegin();
    girl->SetScared();
}

// The step is made at once, in the capture, and counted when the delay is over. The chore is
// captured by reference, so its component must live until then: chores may hide their objects, but
// not destroy them.
void LevelFind_Ghost::AddPassAfter(const BaseInteractableObject& chore, float seconds, std::optional<int> line) {
    After(seconds, [this, &chore, line, step = ActedStep(*this)] {
        interactHandler->NoteUse(chore, chore.object->Position());  // the player may have touched something else since
        PlayCorrect(0);
        if (line) girl->PlayBubbles(*line);
        // Last, because the count may win the level and start the closing scene.
        step.Count();
    });
}

// With a levelLength of 5 the actions run at 1 to 4 points; at 5 OnWon plays its own scene
// instead.
void LevelFind_Ghost::OnPoint() {
    if (currentPoint < levelLength) Item::ActionForStepManager::DoAll(*this, passActions);
}

void LevelFind_Ghost::OnWon() {
    textSoundCtrl->PlayOneShot(winLine);
    OnOffLight(true);
    girl->SetSleep();
}

void LevelFind_Ghost::Die() {
    dieObj->Show();
    girl->Die();
}

// Darkness is set in one step; light swaps the two rooms at once and then lets the overlay flash
// and fade over them.
void LevelFind_Ghost::OnOffLight(bool on) {
    contentOld->SetShown(!on);
    contentNew->SetShown(on);
    if (!on) return lightRoom->SetColor({0, 0.15f, 0.5f, valueLightDark});

    constexpr int aboveAll = 300;
    AudioCtrl::Instance().StopMusic();
    textSoundCtrl->PlayOneShot(lightSound);
    textSoundCtrl->PlayLoop(calmLoop, 1);
    lightRoom->SetOrder(aboveAll);
    // From dark blue to white with an alpha of 0.8 in 1.5 seconds, then to nothing in 1: the whole
    // change takes 2.5.
    ColorTo(*lightRoom, {1, 1, 1, 0.8f}, 1.5f).OnDone(this, [this] { FadeTo(*lightRoom, 0, 1); });
}

// Characters

void Girl_FindGhost::SetScared() {
    // This loop runs until it is stopped, so both ways out of her fear, SetSleep and Die, have to
    // end it.
    textSoundCtrl->PlayLoop(trembling, 0.5f);
    animGirl->SetAnim("Scared");
}

void Girl_FindGhost::SetSleep() {
    textSoundCtrl->StopSoundLoop(trembling);
    textSoundCtrl->PlayLoop(snoring, 1);
    animGirl->SetAnim("Sleep");
}

void Girl_FindGhost::Die() {
    textSoundCtrl->StopSoundLoop(trembling);
    textSoundCtrl->PlayOneShot(shriek);
    After(0.5, [this] { animGirl->SetAnim("Hoang_so", 0.1f, false); });
}

void GhostCtrl::Show() {
    auto& level = *LevelOf<LevelFind_Ghost>(this);
    // The ghost may be freed while the level is already won or lost. Without this it would
    // frighten a sleeping girl, or lose twice.
    if (level.IsEnding()) return;
    Appear();
    level.Lose();
}

// Has no check for an ending, because it must also work once the level is lost. Show does the
// check before it comes here.
void GhostCtrl::Appear() {
    LevelOf<LevelFind_Ghost>(this)->Die();
    Hear(soundSmlie);
    ScaleTo(*object, {1, 1}, 0.5f).OnDone(this, [this] { MoveTo(*object, posMove->Position(), 3).Ease(Ease::Linear); });
    animGhost->SetAnim("Show", 0.1f, false);
    After(1.25, [this] { animGhost->SetAnim("Idle"); });
}

void GhostGround::Update() {
    constexpr float nearEnough = 0.1f;
    if (!active) return;
    const float goal = isUp ? valueXMax : curValueXMin;
    Vector2 at = object->LocalPosition();
    // At speed 1 and a frame of 0.02 seconds it covers 2 percent of the remaining way. The clamp
    // keeps a long frame from carrying it past the goal.
    at.x = Mix(at.x, goal, std::clamp(speed * gameTime.delta, 0.f, 1.f));
    object->SetLocalPosition(at);
    // Each step covers a part of the way, so it would hardly ever arrive exactly; 0.1 from the
    // goal is close enough.
    if (std::abs(at.x - goal) > nearEnough) return;

    if (!isUp) {
        isUp = true;
    } else if (timeDelay >= 0) {
        timeDelay -= gameTime.delta;
    } else {
        // Turning left also draws the length of the next stay on the right and the goal of this
        // trip: a valueXMin of -4 gives something from -4.5 to -4. At the left end it turns back
        // without a stay.
        isUp = false;
        timeDelay = RandomFloat(0.5f, 2.5f);
        curValueXMin = valueXMin + RandomFloat(-0.5f, 0);
    }
}

// Things to tap

void ItemTapFindGhost::TapOn() {
    ItemTapBase::TapOn();
    finalMessage.Toast();
}

void ItemTapClock::TapOn() {
    if (!isOn) return;
    ItemTapFindGhost::TapOn();
    SetOnOff(false);
}

void ItemTapClock::SetOnOff(bool on) {
    isOn = on;
    SetTouchable(on);
    backsideObj->SetShown(!on);
    if (on) {
        // In one second the hour hand turns 30 and the minute hand 360, as they do in one hour on
        // a real clock.
        TurnBy(*hoursHand, -30, 1).Ease(Ease::Linear).Loops(-1, LoopKind::Incremental);
        TurnBy(*minuteHand, -360, 1).Ease(Ease::Linear).Loops(-1, LoopKind::Incremental);
    } else {
        Hear(soundThump);
        // The hands stop wherever they are; SetNormal sets them right when the pin is out.
        StopTweens(*hoursHand);
        StopTweens(*minuteHand);
    }
}

// Needs SetOnOff(false) first, or the endless tweens would turn the hands on from these angles.
void ItemTapClock::SetNormal() {
    backsideObj->Hide();
    hoursHand->SetLocalAngle(0);
    minuteHand->SetLocalAngle(-90);
}

void ItemTapPC::Initialize(Level&) {
    SetOnOff(true);
    bgScreen->Pulse(1, 1.75f);
}

void ItemTapPC::TapOn() {
    ItemTapFindGhost::TapOn();
    SetOnOff(false);
}

// Initialize passes true and leaves at the early return; what follows belongs to unplugging, which
// a tap does once, since the PC is then untouchable.
void ItemTapPC::SetOnOff(bool on) {
    isOn = on;
    SetTouchable(on);
    wireOn->SetShown(on);
    wireOff->SetShown(!on);
    if (on) return;
    Hear(soundUnplug);
    LevelOf<LevelFind_Ghost>(this)->AddPassAfter(*this, 0.3f);
    DelayAction::PlayVfxTing(*this, posVfx, 0.15f);
    bgScreen->SetGlow(0);
    ScaleYTo(*mask, 0, 1.5f).OnDone(this, [this] { screenObj->Hide(); });
}

// Things to drag, and their targets

void ItemDragPin::BeginDrag() {
    ItemDragFindGhost::BeginDrag();
    // Read after the base call, so that a shift made by it is not measured as pulling.
    posOrigin = Display().LocalPosition();
}

bool ItemDragPin::OnLetGo() {
    // With the default of 1, a pull from (0, 0) to (0, 1) is just far enough.
    const bool isPulledOut = Distance(Display().LocalPosition(), posOrigin) >= distanceMin;
    // The exchange runs only for a pull that is long enough, so a short one leaves the pin ready
    // for another try.
    if (isPulledOut && std::exchange(isActive, false)) {
        wasUsed = true;
        Acting::AnswerUse(*object);  // while it is still where the finger let go
        hint.SetIsPassed(true);
        PlayCorrect(0);
        DelayAction::PlayVfxTing(*this, posVfx, 0);
        After(0.25, [step = ActedStep(*object)] { step.Count(); });
        object->Hide();
        itemTapClock->SetNormal();
    }
    // False in both cases: a pull that counts has been dealt with above.
    return false;
}

void ItemDropDoor::Open(bool isOpen) {
    openObj->SetShown(isOpen);
    closeObj->SetShown(!isOpen);
}

void ItemDropDoor::OnMatch(Item::NumberedDrag& item) {
    ItemDropFindGhost::OnMatch(item);
    Hear(soundCloseDoor);
    LevelOf<LevelFind_Ghost>(this)->AddPassAfter(*this, 0.5f, 2);
    Open(false);
}

void ItemDropMirror::Initialize(Level&) {
    mirrorStart->object->Show();
    endObj->Hide();
    animHammer->object->Hide();
    mirrorStart->Pulse(1.25f, 2);
}

void ItemDropMirror::OnMatch(Item::NumberedDrag& item) {
    ItemDropFindGhost::OnMatch(item);
    Smash();
}

Task ItemDropMirror::Smash() {
    LevelOf<LevelFind_Ghost>(this)->AddPassAfter(*this, 1.2f, 1);
    animHammer->object->Show();
    animHammer->PlayDefault();
    co_await Seconds(0.75);
    mirrorStart->SetGlow(0);
    Hear(soundBreakGlass);
    mirrorStart->object->Hide();
    endObj->Show();
    fragmentsObj->Show();
    co_await Seconds(0.2);
    fragmentsObj->Hide();
    debrisObj->Show();
}

void ItemDropTape::OnMatch(Item::NumberedDrag& item) {
    ItemDropFindGhost::OnMatch(item);
    Hear(soundTape);
    LevelOf<LevelFind_Ghost>(this)->AddPassAfter(*this, 2.35f);
    animator->SetBool("close", true);
}

// Things to swipe

void ItemSwipeBlanket::SuccessSwipe() {
    BaseSwipeableObject::SuccessSwipe();
    hint.SetIsPassed(true);
    Hear(soundBlanket);
    SetTouchable(false);
    blanketShortObj->Hide();
    blanketLongObj->Show();
    // The long blanket takes over at 0.4 of its length and reaches full length after 0.6 seconds.
    // The chore counts at 0.8, when it lies still.
    blanketLongObj->SetLocalScale({0.4f, 1});
    ScaleXTo(*blanketLongObj, 1, 0.6f).Ease(Ease::Linear);
    LevelOf<LevelFind_Ghost>(this)->AddPassAfter(*this, 0.8f);
}

void ItemSwipeWooden::ResetSwipe() {
    // Read before the reset, which may clear the swipe.
    const SwipeDirection way = CheckHorizontalSwipe();
    BaseSwipeableObject::ResetSwipe();
    if (way == SwipeDirection::Left) {
        PushIn();
    } else if (way == SwipeDirection::Right && isShowGhost) {
        Slide(valueMoveXOut);
        ghostCtrl->Show();
    }
}

Tween ItemSwipeWooden::Slide(float x) {
    SetTouchable(false);
    Hear(soundClose);
    ghostUnderGroundObj->Hide();
    return MoveLocalXTo(*woodObj, x, 0.5f);
}

void ItemSwipeWooden::PushIn() {
    wasUsed = true;
    hint.SetIsPassed(true);
    Acting::AnswerUse(*object);
    Slide(valueMoveXIn).OnDone(this, [this, step = ActedStep(*object)] {
        PlayCorrect(0.1f);
        After(0.25, [step] { step.Count(); });
    });
}

void ItemSwipeCabinet::SuccessSwipe() {
    SwipeWing::SuccessSwipe();
    ghostCtrl->Show();
}

}  // namespace FindGhost

COMPONENT(FindGhost::LevelFind_Ghost, ChoreLevel)
COMPONENT(FindGhost::Girl_FindGhost, Component)
COMPONENT(FindGhost::GhostCtrl, Component)
COMPONENT(FindGhost::GhostGround, Component)
COMPONENT(FindGhost::EyeGhost, Component)
COMPONENT(FindGhost::ItemTapFindGhost, Item::ItemTapBase)
COMPONENT(FindGhost::ItemTapClock, FindGhost::ItemTapFindGhost)
COMPONENT(FindGhost::ItemTapPC, FindGhost::ItemTapFindGhost)
COMPONENT(FindGhost::ItemDragFindGhost, ChoreDrag)
COMPONENT(FindGhost::ItemDragHammer, FindGhost::ItemDragFindGhost)
COMPONENT(FindGhost::ItemDragPin, FindGhost::ItemDragFindGhost)
COMPONENT(FindGhost::ItemDropFindGhost, Item::ItemDropBase)
COMPONENT(FindGhost::ItemDropDoor, FindGhost::ItemDropFindGhost)
COMPONENT(FindGhost::ItemDropMirror, FindGhost::ItemDropFindGhost)
COMPONENT(FindGhost::ItemDropTape, FindGhost::ItemDropFindGhost)
COMPONENT(FindGhost::ItemSwipeBlanket, BaseSwipeableObject)
COMPONENT(FindGhost::ItemSwipeWooden, BaseSwipeableObject)
COMPONENT(FindGhost::ItemSwipeCabinet, SwipeWing)
