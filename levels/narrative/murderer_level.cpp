// Level/Level15: A pest keeps climbing up to a girl. Each thing that is used on him or on her topples him in its own
// way; what he knows already only makes him laugh until he falls. While he is down, both drop targets are closed.
#include <set>

#include "core/audio/audio_ctrl.h"
#include "core/characters/spine_animation_handle.h"
#include "core/items/normal_items.h"
#include "core/level/character_controller.h"
#include "engine/base/random.h"
#include "engine/graphics/particles.h"
#include "levels/narrative/level_find.h"

namespace Murderer {

/// What an item's `id` means.
enum Trick : int { Shock, Bees, Smell, WigOff, Socks, Bump, Slip, Whoopee, MudMask };

// Items

class MDItemDrag : public ItemDragNormal {
  public:
    Sound::Clip SFXDrop, SFXBonus;
    // Filled in by the level for the items in its two lists; it stays empty for any other item.
    std::function<void(int id)> OnDrop;

    // Ends in UseUp without a condition, so it stands for a drag that succeeded; one that failed
    // goes through ResetDrag.
    void EndDrag() override {
        ItemDragNormal::EndDrag();
        // The level reacts before the item's own sounds start. The check is for items that nobody
        // listens to.
        if (OnDrop) OnDrop(id);
        Hear(SFXDrop);
        Hear(SFXBonus);
        // Comes last, when the id has been reported and the sounds have been started.
        UseUp();
    }

    FIELDS(MDItemDrag, SFXDrop, SFXBonus)
};

/// Looks different while it is dragged.
class MDLeatherDrop : public MDItemDrag {
  public:
    std::shared_ptr<Art> sprBefore, sprAfter;

    void Awake() override {
        MDItemDrag::Awake();
        Look(sprBefore);
    }
    void BeginDrag() override {
        MDItemDrag::BeginDrag();
        Look(sprAfter);
    }
    // After a failed drag the item lies in its place again and must look as it did before.
    void ResetDrag() override {
        MDItemDrag::ResetDrag();
        Look(sprBefore);
    }

    FIELDS(MDLeatherDrop, sprBefore, sprAfter)
    REQUIRED(MDLeatherDrop, sprBefore, sprAfter)

  private:
    // Changes the picture on the display object; an item without one there keeps its look.
    void Look(const std::shared_ptr<Art>& art) {
        if (auto picture = Display().Get<Picture>()) picture->art = art;
    }
};

/// Leaves something behind when it is used.
class MDPaperDrag : public MDItemDrag {
  public:
    Ref<Object> yellowPaper;

    void EndDrag() override {
        MDItemDrag::EndDrag();
        // A separate object, so it remains when the item is used up. Nothing here hides it
        // beforehand; the scene has to.
        yellowPaper->Show();
    }

    FIELDS(MDPaperDrag, yellowPaper)
    REQUIRED(MDPaperDrag, yellowPaper)
};

// Behaves just as its base class does; only the type is its own.
class MDDropAreaKiller : public ItemDropAreaNormal {};
class MDDropAreaGirl : public ItemDropAreaNormal {};

/// The loose wig appears on the tool that is dropped here.
class MDDropAreaHair : public ItemDropAreaNormal {
  public:
    Ref<Object> hairDrop;

    void Awake() override {
        ItemDropAreaNormal::Awake();
        hairDrop->Hide();
    }
    bool DropIn(BaseDraggableObject& dropped) override {
        // Placed before it is shown, so the wig never flashes up at its old spot. It takes the
        // position where the tool is displayed.
        hairDrop->SetPosition(dropped.GetPosDisplayObject());
        hairDrop->Show();
        // One wig, one drop: the area takes no second tool. The base's DropIn is not called, so
        // this has to be done here.
        SetColliderStatus(false);
        ActionEnd();
        return true;
    }

    FIELDS(MDDropAreaHair, hairDrop)
    REQUIRED(MDDropAreaHair, hairDrop)
};

/// Changes for a bound item too, which its base class would send back.
class MDDropAreaTofu : public ItemDropAreaChangeObject {
  public:
    bool DropIn(BaseDraggableObject& dropped) override {
        auto item = dynamic_cast<ItemDragNormal*>(&dropped);
        // Everything but a bound item goes the usual way through the direct base class.
        if (!item || !item->isSetTargetItemDrop) return ItemDropAreaChangeObject::DropIn(dropped);
        // Calls the base of the base, passing over the one that sends bound items back. What that
        // one would have changed is therefore done by hand below.
        ItemDropAreaNormal::DropIn(dropped);
        if (objBefore) objBefore->Hide();
        if (objAfter) objAfter->Show();
        Hear(SFXDrop);
        // The change is done, so later drags need not reach this area.
        ItemDragNormal::OnDrag.Remove(this);
        return true;
    }
};

// Characters

class MDGirlController : public CharacterController {
  public:
    Ref<SpineAnimationHandle> anim;
    Ref<Renderer> dirtyOilObj;
    Ref<Particles> fartVFX;
    Sound::Clip SFXFart, SFXBreath;
    std::vector<Sound::Clip> SFXScream;
    Ref<Object> dropArea;

    void Initialize(Level& owner) override {
        CharacterController::Initialize(owner);
        dirtyOilObj->object->Hide();
        Scream();
        oneshot = false;
    }
    // Her cry for help, at the beginning and each time he has climbed back up.
    void Scream() {
        anim->PlayAnimation("Idle");
        if (!SFXScream.empty()) Hear(SFXScream[size_t(RandomInt(0, int(SFXScream.size()) - 1))]);
        // exchange sets the flag and gives its old value, so the breath is heard only when the
        // flag was clear.
        if (!std::exchange(oneshot, true)) Hear(SFXBreath, 0.65f);
    }
    // The name of the animation refers to his fall: HandleFall plays it on her the moment he
    // drops.
    void Happy() { anim->PlayAnimation("Fall"); }
    void SetActiveDropArea(bool on) { dropArea->SetShown(on); }

    // Shows only what stays on the girl herself. Three tricks have such an effect; any other id
    // passes without one, and the pest's reaction follows separately.
    void ActionAfterDrag(int id) {
        if (id == MudMask) {
            dirtyOilObj->object->Show();
            // The dirt stays for 3 seconds, fades for 1 and is then hidden, 4 seconds in all.
            FadeTo(*dirtyOilObj, 0, 1).Delay(3).OnDone(this, [this] { dirtyOilObj->object->Hide(); });
        } else if (id == Whoopee) {
            fartVFX->Play();
            Hear(SFXFart);
            After(1.5, [this] { fartVFX->Stop(); });
        } else if (id == Socks) {
            anim->SetSkin("Quan_tat");
            After(1, [this] { anim->SetSkin("Normal"); });
        }
    }

    FIELDS(MDGirlController, anim, dirtyOilObj, fartVFX, SFXFart, SFXBreath, SFXScream, dropArea)
    REQUIRED(MDGirlController, anim, dirtyOilObj, fartVFX, dropArea)

  private:
    bool oneshot = false;  // the breath has been heard
};

// The pest. Every trick runs as one routine kept in reaction: perhaps a stun, then the fall, a
// rest, and the climb back to where he began.
class MDKillerController : public CharacterController {
  public:
    Ref<SpineAnimationHandle> anim;
    Ref<Object> posAppearAfterFall, posFall;
    Ref<Renderer> finger;  // his hands, in front of the railing that he is behind
    Ref<Object> beeEff, stundEff, smellEff;
    Ref<Object> root_1, root_2;  // what belongs to him standing, and fallen
    Ref<Object> hairIdle, hairFall;
    Sound::Clip SFXFalling, SFXElectric, SFXVomit;
    Ref<Object> dropArea;
    float stunnedSeconds = 2, fallenSeconds = 2;
    float secondsToFall = 0;  // on his way to posFall

    // Set by the level and not by the scene. It must be there before the first trick, because
    // closing the targets and falling both use it.
    Ref<MDGirlController> girl;

    void Initialize(Level& owner) override {
        CharacterController::Initialize(owner);
        // The place he climbs back to after each fall.
        startPos = object->Position();
        isActiveHair = true;
        hairFall->Show();
        Stand();
        // Must follow Stand, which puts the hands behind the railing.
        finger->SetOrder(beforeRailing);
    }

    // Some tricks make him fall at once, others stun him first. An id without a case starts no
    // reaction.
    void StunAndFall(int id) {
        switch (id) {
            case Shock:
                Hear(SFXElectric);
                reaction = HandleFall("Fall_electric", isActiveHair);
                break;
            case Bees:
                reaction = HandleStunAndFall("Stun", stunnedSeconds, beeEff);
                break;
            case Smell:
                reaction = HandleStunAndFall("Idle", 0.8f, smellEff);
                break;
            case WigOff:
                // Cleared before the fall and never set again in play: this and every later fall
                // show no wig on the ground, and Stand hides the one on his head.
                isActiveHair = false;
                reaction = HandleFall("Fall", false);
                break;
            case Socks:
            case MudMask:
                reaction = HandleStunAndFall("Idle", 0.5f, nullptr);
                break;
            case Bump:
                reaction = HandleStunAndFall("Stun", stunnedSeconds, stundEff);
                break;
            case Slip:
                // No wig lies beside him after this fall, even if he still wears one; it is back
                // when he stands up.
                reaction = HandleFall("Fall2", false);
                break;
            case Whoopee:
                Hear(SFXVomit);
                reaction = HandleStunAndFall("Stun2", stunnedSeconds, nullptr);
                break;
        }
    }
    void LaughAndFall() { reaction = HandleStunAndFall("Idle", stunnedSeconds, nullptr); }
    bool IsReacting() const { return reaction.IsRunning(); }
    void Defeat() { PlayToEnd("Fall"); }
    /// Breaks off his reaction and leaves him upright where he is, for an ending to take over.
    void Recover() {
        // The fall's movement is not part of the routine's waiting, so stopping the routine alone
        // would leave him sliding. Its tween is stopped separately, and Stand clears the effects
        // and the fallen look.
        reaction.Stop();
        StopTweens(*object);
        Stand();
    }

    FIELDS(MDKillerController, anim, posAppearAfterFall, finger, beeEff, stundEff, smellEff, root_1, root_2, hairIdle,
           hairFall, SFXFalling, SFXElectric, SFXVomit, posFall, dropArea, stunnedSeconds, fallenSeconds, secondsToFall)
    REQUIRED(MDKillerController, anim, posAppearAfterFall, finger, beeEff, stundEff, smellEff, root_1, root_2, hairIdle,
             hairFall, posFall, dropArea)

  private:
    // The railing's own order has to lie between 9 and 11 for the hands to change sides.
    static constexpr int behindRailing = 9, beforeRailing = 11, beforeAll = 100;

    void PlayToEnd(const std::string& animation) { anim->PlayAnimation(animation, 0.1f, 0, false, true); }
    void SetTargetsOpen(bool isOpen) {
        dropArea->SetShown(isOpen);
        girl->SetActiveDropArea(isOpen);
    }

    // Leaves the hands behind the railing, as is right while he climbs. A caller who wants them in
    // front sets that afterwards.
    void Stand() {
        for (auto& effect : {beeEff, stundEff, smellEff}) effect->Hide();
        hairIdle->SetShown(isActiveHair);
        finger->object->Show();
        finger->SetOrder(behindRailing);
        anim->SetSortingValueLayer(behindRailing);
        root_1->Show();
        root_2->Hide();
        anim->PlayAnimation("Idle");
    }

    // The text is taken by value because the routine outlives the call; a reference could point to
    // a string that is gone after the first wait.
    Routine HandleStunAndFall(std::string animation, float seconds, Ref<Object> effect) {
        SetTargetsOpen(false);
        anim->PlayAnimation(animation);
        if (effect) effect->Show();
        co_await Seconds(seconds);
        if (effect) effect->Hide();
        // The fall takes over the same handle, so IsReacting and Recover cover stun and fall
        // without a gap. Nothing may follow this line, as the handle no longer belongs to this
        // routine.
        reaction = HandleFall("Fall", isActiveHair);
    }

    Routine HandleFall(std::string animation, bool withHair) {
        // Needed here as well, since some tricks fall without a stun before.
        SetTargetsOpen(false);
        girl->Happy();
        PlayToEnd(animation);
        Hear(SFXFalling);
        anim->SetSortingValueLayer(beforeAll);
        finger->object->Hide();
        root_1->Hide();
        root_2->Show();
        hairFall->SetShown(withHair);
        // Not awaited, so the rest below is counted from the start of the fall: with 2 seconds
        // fallen and 0.5 to fall he lies for 1.5. Falling must not take longer than the rest, or
        // it would overlap the climb.
        MoveTo(*object, posFall->Position(), secondsToFall).Ease(Ease::InBack);
        co_await Seconds(fallenSeconds);
        // After the last trick he does not climb back. Ending the routine here is what
        // EndAfterLastFall waits for.
        if (level->IsEnding()) {
            object->Hide();
            co_return;
        }

        Stand();
        // He jumps to the lower point unseen as a fall and climbs from there to his place in half
        // a second.
        object->SetPosition(posAppearAfterFall->Position());
        co_await MoveTo(*object, startPos, 0.5f);
        // Only now, when he has arrived, do his hands grip the railing and the targets open again;
        // an earlier opening would let a new trick break into the climb.
        finger->SetOrder(beforeRailing);
        SetTargetsOpen(true);
        girl->Scream();
    }

    Vector2 startPos;
    // Whether he still wears the wig.
    bool isActiveHair = true;
    // The running stun or fall; a finished one counts as not reacting.
    Handle reaction;
};

// The level

/// winActions begin when the pest's last fall is over and he is hidden.
class MurdererLevel : public LevelFind {
  public:
    Ref<MDKillerController> killer;
    Ref<MDGirlController> girl;
    // The list decides the way: the first affects him alone, the second shows on the girl first
    // and then on him.
    std::vector<Ref<MDItemDrag>> itemsDragKiller, itemsDragGirl;
    // Uses needed to win, not different tricks. Repeated ones count too, so it may exceed the
    // number of tricks.
    int progressMax = 11;
    bool learns = false;  // what he knows already only makes him laugh until he falls

    MurdererLevel() { secondsAfterWin = 4; }

    void Initialize() override {
        levelLength = progressMax;
        LevelFind::Initialize();
        killer->Initialize(*this);
        // Before any item can be used, since his reactions need her.
        killer->girl = girl;
        for (auto& item : itemsDragKiller) item->OnDrop = [this](int id) { ActionKiller(id); };
        for (auto& item : itemsDragGirl) item->OnDrop = [this](int id) { ActionGirl(id); };
    }
    void TryToBegin() override {
        LevelFind::TryToBegin();
        // Begins her first scream, which should not be heard before play starts.
        girl->Initialize(*this);
    }

    FIELDS(MurdererLevel, killer, girl, itemsDragKiller, itemsDragGirl, progressMax, learns)
    REQUIRED(MurdererLevel, killer, girl)

  protected:
    void OnTimeUp() override {
        // Only needed when actions follow that may move him; without any he is left as he is.
        if (!timeoutActions.empty() || !loseActions.empty()) killer->Recover();
    }

  private:
    void ActionKiller(int id) {
        // Comes before the reaction, so that the fall of the last trick already finds the level
        // ending and leaves him hidden.
        Add();
        // second is true only for a newly inserted trick. MudMask is stored as Socks, so after the
        // socks a mud mask is nothing new: with learns set he merely laughs.
        const bool isNew = tricks.insert(id == MudMask ? Socks : id).second;
        if (isNew || !learns)
            killer->StunAndFall(id);
        else
            killer->LaughAndFall();
    }
    void ActionGirl(int id) {
        girl->ActionAfterDrag(id);
        ActionKiller(id);
    }
    void Add() {
        // Goes on only when the count is full and the ending could begin; otherwise the use has
        // just been counted.
        if (!CountPoint() || !BeginEnding(LevelResult::Win)) return;
        girl->Happy();
        killer->Defeat();
        // With no winActions there is nothing to hold back, and the ending runs at once.
        winActions.empty() ? ActEnding() : EndAfterLastFall();
    }
    Task EndAfterLastFall() {
        // Waits a frame before the first test, because Add runs ahead of the last reaction;
        // testing at once would find him idle and end too early.
        do co_await NextFrame();
        while (killer->IsReacting());
        ActEnding();
    }

    // A set, so a trick used twice is held once.
    std::set<int> tricks;  // that he knows
};

}  // namespace Murderer

// MDItemDrag stands before the two items that derive from it, and each entry names its direct base
// class.
COMPONENT(Murderer::MDItemDrag, ItemDragNormal)
COMPONENT(Murderer::MDLeatherDrop, Murderer::MDItemDrag)
COMPONENT(Murderer::MDPaperDrag, Murderer::MDItemDrag)
COMPONENT(Murderer::MDDropAreaKiller, ItemDropAreaNormal)
COMPONENT(Murderer::MDDropAreaGirl, ItemDropAreaNormal)
COMPONENT(Murderer::MDDropAreaHair, ItemDropAreaNormal)
COMPONENT(Murderer::MDDropAreaTofu, ItemDropAreaChangeObject)
COMPONENT(Murderer::MDGirlController, CharacterController)
COMPONENT(Murderer::MDKillerController, CharacterController)
COMPONENT(Murderer::MurdererLevel, LevelFind)
