// Level/Level73: A makeover for somebody who sees only his game: every change earns one glance, and the next is taken
// only when he has looked away again.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/step_items.h"
#include "core/level/level_drag_drop.h"
#include "engine/animation/animator.h"
#include "engine/graphics/particles.h"

// Takes numbered items dropped on the girl, changes her skeleton's slots to match and plays the
// boy's glance before the step counts. A drop passes Accepts, then Take closes the target and
// opens a step, and PlayAction picks the change; tape and make-up work for a second before they
// reach ReactToChange, the others get there directly. ReactToChange compares the level's progress
// with its maximum, and either counts at once or reopens the target after the glance. The flag
// isAction keeps two changes from overlapping. Winning starts FallInLove, which ends with both
// characters hidden.
class Level_73 : public DragDrop::LevelDragDrop {
  public:
    Ref<Particles> fxElectric, fxMakeOut;
    Ref<AnimHander> boyAniHandle, girlAniHandle;
    Ref<Object> bubbleGameObject;

    Level_73() {
        introToastSeconds = 3.5f;
        // Has to outlast the waits in FallInLove, which add up to 0.5 + 1.5 + 1.5 = 3.5 seconds;
        // adjust it when they change.
        secondsAfterWin = 6.5f;
        secondsAfterLose = 2;
    }
    // Public so that the drop target can tell whether the running change is the last one.
    int GetIdxProcess() const { return idxProcess(); }
    int GetMaxProcess() const { return maxProcess(); }

    HintOrder ListedHints() const override {
        auto order = ByKey(InOrder(itemDrags, itemTaps));
        // Drags and taps are merged by hint.Id. The sort is stable, so sources with equal ids keep
        // the order they had.
        std::ranges::stable_sort(order, {}, [](auto source) { return source->hint.Id; });
        return order;
    }

    FIELDS(Level_73, fxElectric, fxMakeOut, boyAniHandle, girlAniHandle, bubbleGameObject)
    REQUIRED(Level_73, fxElectric, fxMakeOut, boyAniHandle, girlAniHandle, bubbleGameObject)

  protected:
    void OnWon() override { FallInLove(); }

  private:
    // Nobody awaits it. The bubble comes at 0.5 seconds, the sparks at 2, and the swap to
    // fxMakeOut at 3.5.
    Task FallInLove();
};

class ItemDropGirl_73 : public Item::ItemDropBase {
  public:
    Ref<AnimHander> girlAniHandle, boyAniHandle;
    Ref<Object> consoleGameObject;
    Ref<Object> makeUpStuff, tapeYellowAni;  // the tools at work
    bool isAction = false;                   // a change is running: every drop is refused
    int indexDress = 0;                      // dresses put on so far
    std::vector<Ref<Object>> seenInGame;     // in the order of the ids: shown while its heroine has the same

    void Initialize(Level& owner) override;
    bool Accepts(const BaseDraggableObject& thing) const override {
        const int item = Item::NumberOf(thing).value_or(0);
        // A thing without a number arrives as 0 and fails here. The range test must stay ahead of
        // IsSeenInGame, which would otherwise index with 0 - 1.
        return !isAction && item >= Wig && item <= RedDress && IsSeenInGame(item);
    }
    // Also an operation for the scene's data: true closes her to drops until false is set or a
    // running change ends.
    void SetIsAction(bool isRunning) { isAction = isRunning; }

    FIELDS(ItemDropGirl_73, girlAniHandle, boyAniHandle, consoleGameObject, makeUpStuff, tapeYellowAni, seenInGame)
    REQUIRED(ItemDropGirl_73, girlAniHandle, boyAniHandle, makeUpStuff, tapeYellowAni)
    OPERATIONS(ItemDropGirl_73, SetIsAction)

  protected:
    bool Take(Item::NumberedDrag& item) override;

  private:
    // The values are the items' numbers, and seenInGame follows the same order. An id added after
    // RedDress also needs the upper bound in Accepts moved.
    enum ItemId { Wig = 1, Headband, Tape, MakeUp, FirstDress, YellowDress, RedDress };
    // When his hum sounds: before the half second of waiting, or after it, together with the turn
    // of his head.
    enum class Hum { AtOnce, WithGlance };

    /// He looks up only for what he sees in his game.
    bool IsSeenInGame(int item) const {
        // Ids start at 1, the list at 0. Ids beyond the list have no condition: with three
        // entries, MakeUp (4) is accepted at once, and an empty list lets everything through.
        // Entries within it must be set.
        return size_t(item) > seenInGame.size() || seenInGame[size_t(item) - 1]->IsShown();
    }

    void PlayAction(int itemId, Item::NumberedDrag& item);
    void Dress(Item::NumberedDrag& item, const char* body, const char* legs);
    Task UseTape(Ref<Item::NumberedDrag> item);
    Task UseMakeUp(Ref<Item::NumberedDrag> item);
    /// The boy glances at her, then the step counts. The last change counts at once.
    Task ReactToChange(Ref<Item::NumberedDrag> item, Hum hum);

    LevelOf<Level_73> level{this};
    // Opened in Take and counted in ReactToChange. One is enough, because isAction admits a single
    // change at a time.
    ActedStep step;
};

/// Is dropped where the finger is, and the curtain takes no drops meanwhile.
class ItemDrag_73 : public Item::ItemDrag {
  public:
    Ref<Collider> curtainCollider;

    float Lift() const override { return 0; }
    /// Resets return it to where it is shown now.
    void SetOriginPosition() { TakeOrigin(); }

    FIELDS(ItemDrag_73, curtainCollider)
    REQUIRED(ItemDrag_73, curtainCollider)
    OPERATIONS(ItemDrag_73, SetOriginPosition)

  protected:
    void OpenTargets(bool isOpen) override {
        ItemDrag::OpenTargets(isOpen);
        // Once set, the flag stays, and this item leaves the curtain alone from then on. Otherwise
        // the collider goes off when the targets open and on again when they close. Opening and
        // closing must alternate: a second opening in a row would find the collider off and take
        // the curtain for open.
        isCheckCurtain |= isOpen && !curtainCollider->IsEnabled();
        if (!isCheckCurtain) curtainCollider->SetEnabled(!isOpen);
    }

  private:
    bool isCheckCurtain = false;  // the curtain was found open
};

/// The boy's slot shows the headphones at rest, and the display object while they are dragged.
class ItemDragHeadPhone_72 : public Item::ItemDrag {
  public:
    Ref<AnimHander> boyAnimHandle;
    Ref<Animator> headphoneAnim;

    float Lift() const override { return 0; }
    void SetAnimation() { headphoneAnim->SetBool("play", true); }
    // Returns at once; it only clears the flag that SetAnimation set.
    void WaitForAnimationToFinish() { headphoneAnim->SetBool("play", false); }

    FIELDS(ItemDragHeadPhone_72, boyAnimHandle, headphoneAnim)
    REQUIRED(ItemDragHeadPhone_72, displayObject, boyAnimHandle, headphoneAnim)
    OPERATIONS(ItemDragHeadPhone_72, SetAnimation, WaitForAnimationToFinish)

  protected:
    void OnHeld(bool isHeld) override {
        constexpr const char* slot = "tai_nghe_1";
        displayObject->SetShown(isHeld);
        boyAnimHandle->SetActiveAttachment(slot, slot);
        // Comes last, so that isHeld decides whether the slot shows, whatever setting the
        // attachment did.
        boyAnimHandle->SetActiveSlot(slot, !isHeld);
    }
};

// The level

Task Level_73::FallInLove() {
    auto& audio = AudioCtrl::Instance();
    boyAniHandle->SetAnim("quay_dau_mat_tim");
    girlAniHandle->SetAnim("nhay_mat");
    co_await Seconds(0.5);
    bubbleGameObject->Show();
    audio.PlayOneShot("WOW_Black");
    co_await Seconds(1.5);
    bubbleGameObject->Hide();
    fxElectric->object->Show();
    fxElectric->Play();
    audio.PlayOneShot("electric");
    co_await Seconds(1.5);
    boyAniHandle->object->Hide();
    girlAniHandle->object->Hide();
    fxElectric->Stop();
    fxMakeOut->object->Show();
    audio.PlayOneShot("meme_romatic_music");
}

// The girl

void ItemDropGirl_73::Initialize(Level&) {
    // Her starting look. Dress later refills the first two slots, and UseTape turns off the last
    // two, so both changes touch long_chan.
    for (auto slot : {"body_basic", "long_chan", "vet_ban_o_chan"}) girlAniHandle->SetActiveAttachment(slot, slot);
}

bool ItemDropGirl_73::Take(Item::NumberedDrag& item) {
    isAction = true;
    // Must exist before PlayAction, since a last change that needs no tool can count within that
    // call.
    step = ActedStep(*level);
    PlayAction(item.idTarget, item);
    return true;
}

void ItemDropGirl_73::PlayAction(int itemId, Item::NumberedDrag& item) {
    switch (itemId) {
        case Wig:
            girlAniHandle->SetActiveAttachment("toc_gia_truoc", "toc_gia_truoc");
            girlAniHandle->SetActiveAttachment("toc_gia_sau", "toc_gia_sau");
            // The wig takes two slots of its own and changes this third one with them; keep the
            // three together.
            girlAniHandle->SetActiveAttachment("toc_den_basic", "dau");
            // Handed on as a Ref, because the coroutine goes on after this call has returned.
            ReactToChange(&item, Hum::AtOnce);
            break;
        case Headband:
            girlAniHandle->SetActiveAttachment("bom_2", "bom_2");
            ReactToChange(&item, Hum::AtOnce);
            break;
        case Tape:
            UseTape(&item);
            break;
        case MakeUp:
            UseMakeUp(&item);
            break;
        case FirstDress:
            Dress(item, "do_hau_gai_2", "long_chan_hau_gai");
            break;
        case YellowDress:
            Dress(item, "vay_vang_2", "long_chan_vay_vang");
            break;
        case RedDress:
            Dress(item, "vay_do_2", "long_chan_vay_do");
            break;
    }
}

void ItemDropGirl_73::Dress(Item::NumberedDrag& item, const char* body, const char* legs) {
    // Every dress writes the same two slots, so a later one replaces the one before it.
    girlAniHandle->SetActiveAttachment("body_basic", body);
    girlAniHandle->SetActiveAttachment("long_chan", legs);
    ++indexDress;
    ReactToChange(&item, Hum::WithGlance);
}

Task ItemDropGirl_73::UseTape(Ref<Item::NumberedDrag> item) {
    AudioCtrl::Instance().PlayOneShot("57 bang dinh");
    // Ended here so that the item is gone while the tape is at work. ReactToChange repeats both
    // calls a second later, so they must bear being made twice.
    item->ActionEnd();
    item->UseUp();
    tapeYellowAni->Show();
    co_await Seconds(1);
    // Held back until the tape's second is over, so that the slots vanish together with the tool.
    girlAniHandle->SetActiveSlot("long_chan", false);
    girlAniHandle->SetActiveSlot("vet_ban_o_chan", false);
    tapeYellowAni->Hide();
    ReactToChange(item, Hum::AtOnce);
}

Task ItemDropGirl_73::UseMakeUp(Ref<Item::NumberedDrag> item) {
    makeUpStuff->Show();
    AudioCtrl::Instance().PlayOneShot("57 make up");
    item->ActionEnd();
    item->UseUp();
    co_await Seconds(1);
    girlAniHandle->SetActiveAttachment("face", "face_trang_diem");
    makeUpStuff->Hide();
    ReactToChange(item, Hum::AtOnce);
}

Task ItemDropGirl_73::ReactToChange(Ref<Item::NumberedDrag> item, Hum hum) {
    item->ActionEnd();
    item->UseUp();
    // The running change is not in the index yet: with a maximum of 7, the seventh change sees 6.
    // It skips the glance, as FallInLove sets the boy's animation itself, and isAction stays true,
    // so she takes nothing more.
    if (level->GetIdxProcess() + 1 == level->GetMaxProcess()) {
        step.Count();
        co_return;
    }
    if (hum == Hum::AtOnce) AudioCtrl::Instance().PlayOneShot("pHmm");
    co_await Seconds(0.5);
    if (hum == Hum::WithGlance) AudioCtrl::Instance().PlayOneShot("pHmm");
    boyAniHandle->SetAnim("quay_dau", 0.1f, false);
    // The point after the 3 matters: whole numbers would give 1 second instead of 1.33. With the
    // half second before, a dress keeps her closed for about 1.83 seconds, and a tool for one
    // more.
    co_await Seconds(4 / 3.);
    boyAniHandle->SetAnim("choi _game");
    // Reopened before the count, so that whatever the count sets off finds her ready for the next
    // item.
    isAction = false;
    step.Count();
}

COMPONENT(Level_73, DragDrop::LevelDragDrop)
COMPONENT(ItemDropGirl_73, Item::ItemDropBase)
COMPONENT(ItemDrag_73, Item::ItemDrag)
COMPONENT(ItemDragHeadPhone_72, Item::ItemDrag)
