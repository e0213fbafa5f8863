// Level/Level38: A family's balloon is sinking. Everything on board is either used or thrown out, and the fall slows
// with the weight.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/item_bases.h"
#include "core/level/level_drag_drop.h"
#include "core/level/screen_pieces.h"
#include "core/scenery/falling.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/graphics/particles.h"
#include "engine/graphics/picture.h"
#include "engine/scene/own.h"
#include "engine/scene/scene.h"

namespace DragDrop {

namespace {

// Lets items be used on targets or thrown overboard, and wins when no weight is left, both holes
// are mended and the broom was not lost. A drag opens the targets it may need, a drop runs the
// target's reaction, and items and targets report their weight to Level38::SetWeight. That method
// also sets the speed of the clouds and makes the test for a win. Items marked isUseThrow come
// back a second after their first use and give up their weight only at the second. Setup must have
// handed the level to each item and target before a drag starts. The constant below is the drawing
// order for whatever has to appear above the rest.
constexpr int inFront = 100;

}  // namespace

class Level38;

// Four values get special treatment in Drag_lv_38: broom, tape, hair and bird. The others follow
// the common path, steered by the flags.
enum class Drag_State_38 : int {
    broom,
    bambooPinwheel,
    scissors,
    tape,
    hair,
    watch,
    shirt,
    co_Gia,
    hairGirl,
    hand_bag,
    necklace,
    bird
};
// Says which use comes next for an isUseThrow item: None before it is used, Throw once DelayThrow
// has brought it back.
enum class ThrowState : int { None, Throw };
// Selects the reaction in Drop_lv_38::React. Throw also decides isOverboard and the refusal of
// tools that are still needed.
enum class DropState : int { Hole, Throw, hairGirl, Housewife, Base, Dog };

/// A layer of clouds that climbs past the balloon and wraps round.
class MoveSky_38 : public Component {
  public:
    float speed = 1;

    void FixedUpdate() override {
        constexpr float top = 17.5f, bottom = -35, unitsASecond = 15;
        // The path from -35 to 17.5 is 52.5 units, so a layer takes 3.5 seconds at speed 1 and 7
        // at 0.5. At speed 0 it stands still. A layer that passes the top restarts exactly at the
        // bottom.
        const float y = object->LocalPosition().y + unitsASecond * speed * Scene::fixedStep;
        object->SetLocalPosition({0, y >= top ? bottom : y});
    }

    FIELDS(MoveSky_38, speed)
};

/// Something on board. With a Falling component beside it, it is seen to fall when it is thrown out.
class Drag_lv_38 : public Item::ItemDragBase {
  public:
    Drag_State_38 drag_State_38 = Drag_State_38::broom;
    ThrowState throwState = ThrowState::None;
    Ref<Collider> colliderNext;    // the target that this item opens
    Ref<Collider> colliderDouble;  // on only while it is dragged
    TextKey toash;                 // toast when it lands
    Ref<Object> itemNext;
    Ref<SkeletonPart> skeletonPartsRenderer;
    Ref<AnimHander> animHander;  // of the bird
    bool isUseThrow = false;     // comes back after its first use, to be thrown out
    Sound::Clip audioClip;
    float timeDelay = 0;            // of audioClip
    bool isEnableCollider = false;  // its targets open only while their steps are still to do
    bool isThrow = false;           // can be thrown out
    int weigth = 0;

    // Set by the Hole reaction and read by CheckPassTape, which shows itemNext only for tape that
    // did mend something.
    bool isPass = false;       // has mended a hole
    bool isOverboard = false;  // set by a throw target before ActionEnd

    void Initialize(Level& level) override;
    void Setup(Level38& level) { level38 = &level; }
    void BeginDrag() override;
    void ResetDrag() override;
    void ActionEnd() override;
    using ItemDragBase::SetPosition;
    /// Cannot be picked up for a moment, then rests where it is.
    Task SetPosition();
    void DelayThrow();
    // True for a tool that still has its first use ahead. With keepsTools set, throw targets
    // refuse it until then.
    bool IsNeeded() const { return isUseThrow && throwState == ThrowState::None; }

    FIELDS(Drag_lv_38, drag_State_38, throwState, colliderNext, colliderDouble, toash, itemNext, skeletonPartsRenderer,
           animHander, isUseThrow, audioClip, timeDelay, isEnableCollider, isThrow, weigth)

  private:
    void TakeWeightOff();

    Ref<Level38> level38;
    // The drawing order before the drag, saved by BeginDrag and restored by ResetDrag.
    int curLayer = 0;
};

class Drop_lv_38 : public Item::DropOf<Drag_lv_38> {
  public:
    DropState dropState = DropState::Hole;
    std::shared_ptr<Art> spriteComplete;  // the mended hole
    Ref<ArtRenderer> spriteRenderer;
    Ref<Object> ObjectActive;  // the cut braid
    Ref<Collider> collider2D;  // of a throw target
    Ref<Object> scissorsObj;   // the tool at work
    Ref<Particles> smokeFx;    // escaping air
    TextKey toash;
    Sound::Clip audioClip, audioClipMagic;
    float timeDelay = 0;  // of audioClip
    // Taken off when the target is used, in addition to what the item itself weighs.
    int weigth = 0;

    void Initialize(Level& level) override;
    void Setup(Level38& level) { level38 = &level; }
    bool Accepts(const BaseDraggableObject& thing) const override;
    void ShowPosObjectActive();

    FIELDS(Drop_lv_38, dropState, spriteComplete, spriteRenderer, ObjectActive, collider2D, scissorsObj, smokeFx, toash,
           audioClip, audioClipMagic, timeDelay, weigth)

  protected:
    bool Take(Item::NumberedDrag& thing) override;
    void Use(Drag_lv_38& item) override;

  private:
    void React(Drag_lv_38& item);
    Task Mend();
    Task CutBraid();
    Task TakeOff(Ref<AnimHander> flyer);

    Ref<Level38> level38;
};

class Level38 : public LevelDragDrop {
  public:
    std::vector<Ref<Drag_lv_38>> drag_Lv_38s;
    std::vector<Ref<Drop_lv_38>> drop_Lv_38s, drop_Throws;
    Ref<Object> birdWin;
    Ref<Object> bg_So, bg_So_Girl;    // the family's fright, and the daughter's
    Ref<Object> bg_vui_ve, bg_angry;  // the mother's two moods
    Ref<Object> posBalloon;
    std::vector<Ref<MoveSky_38>> moveSky_38s;
    Sound::Clip audioPickUp, audioCollect;
    Ref<AnimHander> boy, girl, housewife, dog;
    FinalMessage finalMessageBroom;  // when it was thrown out
    bool keepsTools = false;         // what has still to be used cannot be thrown out

    // Starts at fullWeight and only falls during play, never below zero.
    int weigth = 0;                       // left on board
    bool isHole = false, isRope = false;  // the first and the second hole are mended
    bool isLosBroom = false;

    Level38() {
        introToastSeconds = 3.5f;
        secondsAfterWin = secondsAfterLose = 4;
    }
    void Initialize() override;
    // Ignores the text passed in: the display shows the weight left, not the steps done.
    void SetUIProgressText(const std::string&) override { ShowWeight(); }

    /// Takes so much off.
    void SetWeight(int value);
    void ActiveFace(bool on) { bg_So->SetShown(on); }
    void ActiveFaceGirl(bool on) { bg_So_Girl->SetShown(on); }
    void ActiveFaceHousewife(bool happy);
    void ActiveColliderThrow(bool on, int id);
    Task CheckPassTape(Ref<Drag_lv_38> item);
    Task LoseBroom();
    void Show_Toast(const std::string& key, float seconds) {
        if (!key.empty()) ShowToastMessageById(key, seconds);
    }
    void SoundPickUp(bool isCollect) { AudioCtrl::Instance().PlayOneShot(isCollect ? audioCollect : audioPickUp); }
    void ShakeBalloon() { ShakeAngle(*posBalloon, 1, 0.5f).Ease(Ease::Linear); }
    HintOrder ListedHints() const override { return InOrder(drop_Lv_38s, drag_Lv_38s); }

    FIELDS(Level38, drag_Lv_38s, drop_Lv_38s, drop_Throws, birdWin, bg_So, bg_So_Girl, bg_vui_ve, bg_angry, posBalloon,
           moveSky_38s, audioPickUp, audioCollect, boy, girl, housewife, dog, finalMessageBroom, keepsTools)
    REQUIRED(Level38, birdWin, bg_So, bg_So_Girl, bg_vui_ve, bg_angry, posBalloon, housewife, dog)

  protected:
    void OnWon() override;
    void OnLost() override;

  private:
    Task Plunge();
    void ShowWeight() { ProgressNumber::Of(*object, "level_38_weight").SetNumber(weigth); }

    static constexpr int fullWeight = 1000;
};

// The level

void Level38::Initialize() {
    LevelDragDrop::Initialize();
    // Items and targets use level38 without a check, so each one below the level has to be given
    // it here.
    for (auto item : object->GetAllBelow<Drag_lv_38>()) item->Setup(*this);
    for (auto target : object->GetAllBelow<Drop_lv_38>()) target->Setup(*this);
    ActiveFace(false);
    ActiveFaceGirl(false);
    ActiveFaceHousewife(true);
    birdWin->Hide();
    ActiveColliderThrow(false, 0);
    weigth = fullWeight;
    // Takes nothing off, but shows the full number and sets the clouds to speed 1.
    SetWeight(0);
}

void Level38::SetWeight(int value) {
    // Stops at zero: with 80 left, taking off 100 gives 0 and not -20.
    weigth = std::max(0, weigth - value);
    ShowWeight();
    // The conversion to float matters, since integer division would give 0 for any weight below
    // 1000. At 250 the speed is 0.25.
    for (auto& layer : moveSky_38s) layer->speed = float(weigth) / float(fullWeight);
    // Tested on each call, even one that takes off 0, so mending the last hole can win after the
    // weight has already gone.
    if (weigth == 0 && isHole && isRope && !isLosBroom) Win();
}

void Level38::ActiveFaceHousewife(bool happy) {
    bg_vui_ve->SetShown(happy);
    bg_angry->SetShown(!happy);
}

// Throw targets borrow the id of the item being dragged, so one with idTarget 7 matches all of
// them for the length of its drag. Between drags they are closed with id 0. A target without a
// collider is skipped and keeps its id.
void Level38::ActiveColliderThrow(bool on, int id) {
    for (auto& target : drop_Throws) {
        if (!target->collider2D) continue;
        target->collider2D->SetEnabled(on);
        target->SetId(id);
    }
}

Task Level38::CheckPassTape(Ref<Drag_lv_38> item) {
    // After this wait it no longer matters whether the target marked the tape just before or just
    // after its ActionEnd. The item is checked again, as it may be gone by then.
    co_await Seconds(0.1);
    if (item && item->isPass) SetShown(item->itemNext, true);
}

Task Level38::LoseBroom() {
    // The ending is settled before the wait, so nothing in the next 0.1 seconds can turn it into a
    // win. isLosBroom blocks the test in SetWeight as well.
    Settle(LevelEnding::LostByAct);
    isLosBroom = true;
    // Shorter than the usual 4 seconds, because this loss shows only a toast and no plunge.
    secondsAfterLose = 2;
    if (finalMessageBroom.IsSet()) finalMessageLose = finalMessageBroom;
    co_await Seconds(0.1);
    Lose();
}

void Level38::OnWon() {
    ActiveFace(false);
    ActiveFaceGirl(false);
}

// The broom's loss has its own message; any other loss sends the balloon down.
void Level38::OnLost() {
    ActiveFace(true);
    ActiveFaceGirl(true);
    ActiveFaceHousewife(false);
    if (isLosBroom)
        Show_Toast("sub_des_038_8", 4);
    else
        Plunge();
}

Task Level38::Plunge() {
    constexpr float ground = -40;
    ShakeAngle(*posBalloon, 2, 0.5f).Ease(Ease::Linear);
    co_await Seconds(0.5);  // not the shake itself, which the shake of a drop may replace
    MoveLocalYTo(*posBalloon, ground, 1).Ease(Ease::InOutSine);  // as the camera moves
}

// Items

/// The hint of the target that this collider belongs to; nullptr without one.
static const Hint* HintOfTarget(const Ref<Collider>& collider) {
    auto target = collider ? collider->Get<Drop_lv_38>() : nullptr;
    return target ? target->GetHint() : nullptr;
}

// What an item leads to stays closed at first: its next target, its drag-only collider and the
// item that follows it.
void Drag_lv_38::Initialize(Level& level) {
    ItemDragBase::Initialize(level);
    Switch(colliderNext, false);
    Switch(colliderDouble, false);
    SetShown(itemNext, false);
}

void Drag_lv_38::BeginDrag() {
    // Read before the order is raised; afterwards the original value would be lost to ResetDrag.
    if (skeletonPartsRenderer) curLayer = skeletonPartsRenderer->Order();
    ItemDragBase::BeginDrag();
    if (skeletonPartsRenderer) skeletonPartsRenderer->SetOrder(inFront);
    if (drag_State_38 == Drag_State_38::bird && animHander) animHander->SetLayer(inFront);
    // The family looks frightened only while the hair is held; ResetDrag turns that off again.
    if (drag_State_38 == Drag_State_38::hair) level38->ActiveFace(true);
    if (isThrow) level38->ActiveColliderThrow(true, idTarget);
    Switch(colliderDouble, true);
    if (isEnableCollider) {
        // Opens the next target for this drag only if its hint has not been passed, so a finished
        // target stays closed.
        if (auto next = HintOfTarget(colliderNext); next && !next->IsPassed) colliderNext->SetEnabled(true);
        // An item can be a target too. Once its own target hint is passed, its collider is turned
        // off.
        if (auto own = HintOfTarget(box2D); own && own->IsPassed) box2D->SetEnabled(false);
    }
    level38->SoundPickUp(false);
}

void Drag_lv_38::ResetDrag() {
    ItemDragBase::ResetDrag();
    if (skeletonPartsRenderer) skeletonPartsRenderer->SetOrder(curLayer);
    if (drag_State_38 == Drag_State_38::bird && animHander) animHander->SetLayer(0);
    if (drag_State_38 == Drag_State_38::hair) level38->ActiveFace(false);
    // DelayThrow resets too, perhaps while another item is being dragged: the throw targets are then open for that one.
    const bool isOtherDragged =
        std::ranges::any_of(level38->drag_Lv_38s, [](auto& item) { return item->IsBeingDragged(); });
    // Closing the throw targets here would take them away from another item in the player's hand,
    // as would resetting their id to 0.
    if (isThrow && !isOtherDragged) level38->ActiveColliderThrow(false, 0);
    Switch(colliderDouble, false);
    // Undoes what BeginDrag opened, under the same condition.
    if (auto next = isEnableCollider ? HintOfTarget(colliderNext) : nullptr; next && !next->IsPassed)
        colliderNext->SetEnabled(false);
}

// Opens the next target for good, unlike BeginDrag, which opens it for one drag. The weight is
// settled last, because that can win the level.
void Drag_lv_38::ActionEnd() {
    ItemDragBase::ActionEnd();
    if (audioClip) AudioCtrl::Instance().PlayOneShot(audioClip, 1, timeDelay);
    level38->Show_Toast(toash, 1);
    Switch(colliderNext, true);
    Switch(colliderDouble, false);
    if (isThrow) level38->ActiveColliderThrow(false, 0);
    if (drag_State_38 == Drag_State_38::tape) level38->CheckPassTape(this);
    if (drag_State_38 == Drag_State_38::broom && isThrow) {
        SetShown(itemNext, true);
        if (isOverboard) level38->LoseBroom();  // before its weight is taken off, which could win
    }
    // An ordinary item gives up its weight at its first use. An isUseThrow item of 100 takes off
    // nothing then, and its 100 only when it is used again in state Throw.
    if (!isUseThrow || throwState == ThrowState::Throw) return TakeWeightOff();
    level38->After(1, [this] { DelayThrow(); });  // the level's timer, since this object is hidden
}

void Drag_lv_38::TakeWeightOff() {
    level38->SetWeight(weigth);
    // With this item gone, the item that would follow it needs no hint any more.
    if (auto next = itemNext ? itemNext->Get<Drag_lv_38>() : nullptr) next->hint.SetIsPassed(true);
}

void Drag_lv_38::DelayThrow() {
    // Checked when the timer fires, since the level may have ended in the second between.
    if (!isThrow || level38->IsEnding()) return;
    throwState = ThrowState::Throw;
    object->Show();
    // The hint was used up by the first use and is needed again for throwing the item out.
    hint.SetIsPassed(false);
    ResetDrag();
}

Task Drag_lv_38::SetPosition() {
    SetTouchable(false);
    co_await Seconds(1.5);
    SetTouchable(true);
    // The place where it rests now becomes its origin, so a later failed drag returns it there.
    TakeOrigin();
}

// Targets

void Drop_lv_38::Initialize(Level&) {
    SetShown(ObjectActive, false);
    SetShown(scissorsObj, false);
    // Air escapes from the start and is stopped by Mend.
    if (smokeFx) smokeFx->Play();
}

bool Drop_lv_38::Accepts(const BaseDraggableObject& thing) const {
    // The base test runs first and cuts the expression short, so the cast is reached only for
    // things it has accepted.
    return DropOf::Accepts(thing) &&
           !(dropState == DropState::Throw && level38->keepsTools && static_cast<const Drag_lv_38&>(thing).IsNeeded());
}

bool Drop_lv_38::Take(Item::NumberedDrag& thing) {
    // Written at each take, so a tool used on a hole and thrown out later carries the right value
    // both times. ActionEnd reads it for the broom.
    static_cast<Drag_lv_38&>(thing).isOverboard = dropState == DropState::Throw;
    return DropOf::Take(thing);
}

void Drop_lv_38::Use(Drag_lv_38& item) {
    if (audioClip) AudioCtrl::Instance().PlayOneShot(audioClip, 1, timeDelay);
    level38->SoundPickUp(true);
    level38->Show_Toast(toash, 1);
    if (dropState != DropState::hairGirl) level38->ShakeBalloon();
    SetTouchable(false);
    // Has to come before SetWeight, whose test for a win reads the hole flags that this call
    // updates.
    React(item);
    level38->SetWeight(weigth);
}

void Drop_lv_38::React(Drag_lv_38& item) {
    switch (dropState) {
        case DropState::Hole:
            item.isPass = true;
            // The order of these two lines counts the holes. The first gives isRope false and
            // isHole true, the second gives both true. Swapped, one hole would set both.
            level38->isRope = level38->isHole;
            level38->isHole = true;
            Mend();
            break;
        case DropState::Throw:
            // Cleared so that an item already overboard cannot open the throw targets again or be
            // brought back by DelayThrow.
            item.isThrow = false;
            // Makes the item visible again for its fall; without a Falling component there is no
            // fall to play.
            item.Reappear();
            if (auto falling = item.Get<Falling>()) falling->Fall();
            break;
        case DropState::hairGirl:
            CutBraid();
            break;
        case DropState::Housewife:
            level38->housewife->SetAnim("Idle_choi", 0);
            TakeOff(level38->housewife);
            AudioCtrl::Instance().PlayOneShot(audioClipMagic);
            break;
        case DropState::Base:
            level38->birdWin->Show();
            break;
        case DropState::Dog:
            SetShown(scissorsObj, true);
            TakeOff(level38->dog);
            break;
    }
}

// The flags already count the hole as mended; the smoke and the picture follow after 0.8 seconds.
Task Drop_lv_38::Mend() {
    SetShown(scissorsObj, true);
    co_await Seconds(0.8);
    if (smokeFx) smokeFx->Stop();
    if (spriteRenderer) spriteRenderer->art = spriteComplete;
}

Task Drop_lv_38::CutBraid() {
    SetShown(scissorsObj, true);
    co_await Seconds(0.8);
    SetShown(ObjectActive, true);
    // The braid has to be shown first. It then cannot be picked up for 1.5 seconds, and takes the
    // place where it lies as its origin.
    ShowPosObjectActive();
    level38->ActiveFaceGirl(true);
    object->Hide();
}

Task Drop_lv_38::TakeOff(Ref<AnimHander> flyer) {
    // Raised at once, half a second before the flight begins, so the figure is already above the
    // rest. Without an Animator it is raised and does not fly.
    flyer->SetLayer(inFront);
    co_await Seconds(0.5);
    if (auto animator = flyer->Get<Animator>()) animator->CrossFade("Fly", 0.1f);
}

void Drop_lv_38::ShowPosObjectActive() {
    if (auto braid = ObjectActive ? ObjectActive->Get<Drag_lv_38>() : nullptr) braid->SetPosition();
}

}  // namespace DragDrop

// Drop_lv_38 is registered under Item::ItemDropBase, the base behind its DropOf template.
COMPONENT(DragDrop::MoveSky_38, Component)
COMPONENT(DragDrop::Drag_lv_38, Item::ItemDragBase)
COMPONENT(DragDrop::Drop_lv_38, Item::ItemDropBase)
COMPONENT(DragDrop::Level38, DragDrop::LevelDragDrop)
