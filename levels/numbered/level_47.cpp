// Level/Level47: The zip is stuck: nine ways to cool a girl who cannot get out of her bear suit. Each takes the
// thermometer down by one step, and none of them loses.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/level/staged_level.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/graphics/picture.h"
#include "levels/numbered/handset_tap.h"

// What is dragged, and where to

class Level47_Drag : public Item::PlainDrag {
  public:
    // The girl's drop picks its act by this value alone. A drag left at None plays nothing there,
    // yet still earns its point.
    enum class Type : int { None, Scissors, FeverPatch, FanMo, Ice, ColdWater };
    Type type = Type::None;

    FIELDS(Level47_Drag, type)
    OPERATIONS(Level47_Drag, PassHint)
};
COMPONENT(Level47_Drag, Item::PlainDrag)

class Level47_Drop : public Item::ItemDropBase {
  protected:
    // Protected, because the girl's drop gets this class as its base through DropOf and reaches
    // the level by this member, as the cup's drop does.
    LevelOf<StagedLevel> level{this};
};
COMPONENT(Level47_Drop, Item::ItemDropBase)

class Level47_GirlDrop : public Item::DropOf<Level47_Drag, Level47_Drop> {
  public:
    Ref<AnimHander> girlAnim;
    Ref<Animator> fanMoAnimator;
    Ref<Object> iceObj;
    Ref<Object> clothes;              // what the scissors cut off
    Ref<Object> scissors, coldWater;  // at work
    Sound::Clip waterSound, fanMoSound, scissorsSound;

    /// She looks happy for a second.
    void ActionAddItem() {
        // A look still running from the last point is stopped first. With points at 0 and 0.6
        // seconds, the old one would bring "bc_nong" back at 1.0, cutting the new look short;
        // stopped, the face changes back at 1.6.
        happyFace.Stop();
        happyFace = LookHappy();
    }
    void ActionWin() {
        // A look left running would still set its "bc_nong" attachment up to a second later, over
        // the winning animation.
        happyFace.Stop();
        girlAnim->SetAnim("Idle_mat_lanh", 0);
    }

    FIELDS(Level47_GirlDrop, girlAnim, fanMoAnimator, iceObj, clothes, scissors, coldWater, waterSound, fanMoSound,
           scissorsSound)
    REQUIRED(Level47_GirlDrop, girlAnim, fanMoAnimator, iceObj, clothes, scissors, coldWater)
    OPERATIONS(Level47_GirlDrop, ActionAddItem, ActionWin)

  protected:
    void Use(Level47_Drag& remedy) override;

  private:
    Task LookHappy() {
        girlAnim->SetActiveAttachment("happy", "happy");
        co_await Seconds(1);
        girlAnim->SetActiveAttachment("happy", "bc_nong");
    }
    Task CutSleeves();
    Task Fan();
    Task PourWater();

    // The latest LookHappy, kept so that the next point or the win can stop it before it changes
    // the face back.
    Handle happyFace;
};
COMPONENT(Level47_GirlDrop, Level47_Drop)

void Level47_GirlDrop::Use(Level47_Drag& remedy) {
    using Type = Level47_Drag::Type;
    // Scissors, fan and water take time, so their cases return and leave the point to the step
    // inside each coroutine. Falling through to AddPoint would count them twice, and too early.
    // The patch and the ice take effect at once and are counted below the switch.
    switch (remedy.type) {
        case Type::Scissors:
            CutSleeves();
            return;
        case Type::FanMo:
            Fan();
            return;
        case Type::ColdWater:
            PourWater();
            return;
        case Type::FeverPatch:
            girlAnim->SetActiveAttachment("mieng_dan", "mieng_dan");
            break;
        case Type::Ice:
            iceObj->Show();
            break;
        case Type::None:
            break;
    }
    level->AddPoint();
}

Task Level47_GirlDrop::CutSleeves() {
    constexpr Vector2 collar = {0.071f, 0.666f};
    const ActedStep step(*level);
    // A local of the coroutine, so it lives across the awaited move and goes only when the whole
    // act is over.
    const InputLock busy = level->HoldDuringAct({object});
    scissors->Show();
    Hear(scissorsSound);
    // The sleeves must stay whole until the scissors have reached the collar, so the change of
    // attachment, the cut clothes and the point all wait for this one-second move.
    co_await MoveLocalTo(*scissors, collar, 1);

    girlAnim->SetActiveAttachment("ao_lanh", "ao_rach");
    clothes->Show();
    step.Count();
    scissors->Hide();
}

Task Level47_GirlDrop::Fan() {
    const ActedStep step(*level);
    fanMoAnimator->object->Show();
    fanMoAnimator->SetBool("fan", true);
    Hear(fanMoSound);
    const InputLock busy = level->HoldDuringAct({object});
    // The fan stays in view for this time, and the point comes only once it is hidden again.
    co_await Seconds(1.5);

    fanMoAnimator->object->Hide();
    step.Count();
}

Task Level47_GirlDrop::PourWater() {
    const ActedStep step(*level);
    coldWater->Show();
    Hear(waterSound);
    const InputLock busy = level->HoldDuringAct({object});
    co_await Seconds(1.5);

    coldWater->Hide();
    step.Count();
}

/// A cup or a can that something runs into; full, it can be picked up.
class Level47_CupDrop : public Level47_Drop {
  public:
    Ref<Object> oldObj;
    Ref<Object> teeObj;                // what pours
    Ref<Renderer> newObjSpriteRender;  // transparent at first
    Ref<Collider> enableCollider;
    Sound::Clip teeSound;

    FIELDS(Level47_CupDrop, oldObj, teeObj, newObjSpriteRender, enableCollider, teeSound)
    REQUIRED(Level47_CupDrop, oldObj, teeObj, newObjSpriteRender, enableCollider)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Fill(); }

  private:
    Task Fill() {
        const InputLock busy = level->HoldDuringAct({object});
        teeObj->Show();
        Hear(teeSound);
        // The old picture stays until the new one is fully opaque, so there is no gap between
        // them. The collider comes on last, which keeps a half-filled cup from being picked up
        // during the two seconds.
        co_await FadeTo(*newObjSpriteRender, 1, 2);

        oldObj->Hide();
        teeObj->Hide();
        enableCollider->On();
    }
};
COMPONENT(Level47_CupDrop, Level47_Drop)

class Level47_IceDrop : public Level47_Drop {
  public:
    Ref<Object> oldObj, newObj;

    FIELDS(Level47_IceDrop, oldObj, newObj)
    REQUIRED(Level47_IceDrop, oldObj, newObj)

  protected:
    // The swap is immediate, so unlike the cup's filling it needs no coroutine and no input lock.
    void OnMatch(Item::NumberedDrag&) override {
        oldObj->Hide();
        newObj->Show();
    }
};
COMPONENT(Level47_IceDrop, Level47_Drop)

// What is swiped and tapped

class Level47_Swipe : public Item::PlainSwipe {
  public:
    Level47_Swipe() { isAddPoint = true; }
    void SuccessSwipe() override {
        // The base must run before the swap, since it works with the two lists as they stand;
        // swapped first, the very first swipe would go the wrong way.
        PlainSwipe::SuccessSwipe();
        std::swap(hideObjs, showObjs);  // the next swipe turns them back
    }
};
COMPONENT(Level47_Swipe, Item::PlainSwipe)

class Level47_Tap : public HandsetTap {
  public:
    bool isRemoteController = false;
    Ref<Object> airConditionerFx;
    Ref<AnimHander> elecFanAnim;

    void TapOn() override {
        HandsetTap::TapOn();
        // The animator is optional. The delay is counted from the tap itself, not from the end of
        // SwitchOn.
        if (elecFanAnim) After(1.467, [this] { elecFanAnim->SetAnim("Bat_quat", 0); });
    }

    FIELDS(Level47_Tap, isRemoteController, airConditionerFx, elecFanAnim)

  protected:
    bool IsHandset() const override { return isRemoteController; }
    void OnPress() override { SwitchOn(); }

  private:
    Task SwitchOn();
};
COMPONENT(Level47_Tap, Item::PlainTap)

Task Level47_Tap::SwitchOn() {
    const Ref<StagedLevel> level = object->GetAbove<StagedLevel>();
    // A tap that earns nothing gets an empty step, so the Count() further down needs no condition
    // of its own.
    const ActedStep step = isAddPoint ? ActedStep(*level) : ActedStep();
    // Only the reaction part is copied, and the flag is cleared on the copy alone. The reaction
    // can then play at once without a point, while the tap keeps its own setting and the step
    // counts after the wait.
    PlainReaction atOnce = *this;
    atOnce.isAddPoint = false;
    atOnce.React(*object);
    co_await Seconds(1);

    // Naming the base skips this class's own TapOn, which would start the timer for elecFanAnim a
    // second time.
    ItemTapBase::TapOn();
    if (airConditionerFx) airConditionerFx->Show();
    step.Count();
    LetPlay();
    object->Hide();
}

// The level

class Level47 : public StagedLevel {
  public:
    Ref<Level47_GirlDrop> girlDrop;
    Ref<ArtRenderer> fillSpriteRender;  // the thermometer's column, with its width authored

    Level47() { levelLength = 9; }
    void Initialize() override {
        StagedLevel::Initialize();
        // Must be read before the first point, because OnPoint changes this height and measures
        // each target from the full one.
        maxHeight = fillSpriteRender->Size().y;
    }

    FIELDS(Level47, girlDrop, fillSpriteRender)
    REQUIRED(Level47, girlDrop, fillSpriteRender)

  protected:
    void OnPoint() override {
        constexpr float seconds = 0.5f;
        // The ninth point starts no happy look, as the winning animation takes over from there.
        if (currentPoint < levelLength) girlDrop->ActionAddItem();
        // After 3 of 9 points the target is two thirds of the full height; after 9 it is 0, which
        // the callback below raises to 0.001.
        const float target = maxHeight * (1 - float(currentPoint) / float(levelLength));
        // The change starts from the height now shown rather than the last target, so a point that
        // comes within the half second causes no jump.
        Change(*this, "heat", fillSpriteRender->Size().y, target, seconds, [this](float height) {
            fillSpriteRender->height = std::max(height, 0.001f);  // 0 would be the picture's own height
        }).Ease(Ease::Linear);
    }
    void OnWinning() override { girlDrop->ActionWin(); }

  private:
    float maxHeight = 0;
};
COMPONENT(Level47, StagedLevel)
