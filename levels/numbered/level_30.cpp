// Level/Level30: A ladder of whatever is stiff enough: each thing becomes the next rung and she climbs one step, but a
// weak one snaps.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/plain_items.h"
#include "core/items/slot_row.h"
#include "core/level/staged_level.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/scene/own.h"

class Level30_GirlHolder;

class Level30 : public StagedLevel {
  public:
    Ref<Level30_GirlHolder> girlHolder;

    Level30() {
        levelLength = 10;
        playsCorrectSoundAtLast = false;
        lastStepWins = false;  // the climb does that completes them
    }
    void Initialize() override;
    HintOrder ListedHints() const override { return InOrder(itemDrags, itemSwipes); }

    FIELDS(Level30, girlHolder)

  protected:
    void OnWinning() override { AudioCtrl::Instance().PlayOneShot("yeah"); }
};
COMPONENT(Level30, StagedLevel)

// What is dragged

/// A rung, or with `animHander` an animal that does not like to be carried.
class Level30_Drag : public Item::PlainDrag {
  public:
    bool isLoseItem = false;                              // breaks under the girl
    std::shared_ptr<Art> stairSprite, brokenStairSprite;  // as a rung
    std::vector<Ref<Collider>> enableColliders;           // when it has been used
    Ref<Object> hideObj;                                  // stands in for a hidden displayObject
    Ref<AnimHander> animHander;
    Sound::Clip dragSound;  // of the animal
    TextKey subDes;         // the toast when it breaks

    void ActionEnd() override {
        const bool isFirst = !isComplete;
        PlainDrag::ActionEnd();
        if (!isFirst) return;
        for (auto& collider : enableColliders)
            if (collider) collider->On();
    }

    FIELDS(Level30_Drag, isLoseItem, stairSprite, brokenStairSprite, enableColliders, hideObj, animHander, dragSound,
           subDes)

  protected:
    void OnHeld(bool isHeld) override {
        if (isHeld ? !Display().IsShown() : mustHideAfterReset) {
            mustHideAfterReset = isHeld;
            Display().SetShown(isHeld);
            if (hideObj) hideObj->SetShown(!isHeld);
        }
        if (!animHander || isComplete) return;
        if (isHeld) Hear(dragSound);
        animHander->SetAnim(isHeld ? "Hoang_hot" : "Idle");
        animHander->SetActiveSlot("tail", !isHeld);
    }

  private:
    bool mustHideAfterReset = false;
};
COMPONENT(Level30_Drag, Item::PlainDrag)

class Level30_DragHammer : public Item::PlainDrag {
  public:
    Ref<Object> hammer2;  // goes on in its place
    Sound::Clip dragSound;

    void ActionEnd() override {
        const bool isFirst = !isComplete;
        PlainDrag::ActionEnd();
        if (!isFirst) return;
        if (hammer2) hammer2->Show();
        Hear(dragSound);
    }

    FIELDS(Level30_DragHammer, hammer2, dragSound)
};
COMPONENT(Level30_DragHammer, Item::PlainDrag)

// Where it is dropped

/// The girl with all that she carries; a SlotRow on the same object holds her rungs.
class Level30_GirlHolder : public Item::DropOf<Level30_Drag> {
  public:
    Ref<AnimHander> girlAnimHander, boyAnimHander;
    std::vector<Ref<ArtRenderer>> stairSprites;  // the rungs, bottom first
    Ref<Object> hideObj;                         // hidden when she falls
    Sound::Clip loseSound, dropSound;

    void Initialize(Level& owner) override;

    FIELDS(Level30_GirlHolder, girlAnimHander, boyAnimHander, stairSprites, hideObj, loseSound, dropSound)
    REQUIRED(Level30_GirlHolder, girlAnimHander, boyAnimHander, stairSprites)

  protected:
    void Use(Level30_Drag& rung) override { ActionUpStair(&rung); }

  private:
    Task ActionUpStair(Ref<Level30_Drag> item);
    void Break(const Level30_Drag& item, const Ref<ArtRenderer>& rung);
    void ActionLose();
    Task FallToStart();
    Task BringBoy();

    LevelOf<Level30> level{this};
    Ref<SlotRow> row;
    Vector2 dropPos;
};
COMPONENT(Level30_GirlHolder, Item::ItemDropBase)

void Level30::Initialize() {
    StagedLevel::Initialize();
    if (girlHolder) girlHolder->Initialize(*this);
}

void Level30_GirlHolder::Initialize(Level&) {
    dropPos = object->Position();
    row = &GetOrAdd<SlotRow>(*object);
    row->slots = stairSprites;
    row->figure = object;
    row->offset = {0, 1};
    row->axes = SlotRow::Axes::Y;
    row->ease = Ease::Linear;
    row->point = SlotRow::Point::Never;  // counted here
}

Task Level30_GirlHolder::ActionUpStair(Ref<Level30_Drag> item) {
    const bool isWeak = item->isLoseItem;
    // Either is certain already, so that no time-out comes in between.
    const bool isLose = isWeak && level->BeginEnding(LevelResult::Lose);
    const bool canWin = !isWeak && level->CountPoint() && level->BeginEnding(LevelResult::Win);

    const Ref<ArtRenderer> rung = row->NextSlot();
    if (rung) girlAnimHander->SetAnim("Treo_thang", 0);
    const Task climb = isWeak ? row->AddTrap(item->stairSprite) : row->AddItem(item->stairSprite);
    if (rung) SlotRow::Glide(*rung->object, item->Display());
    co_await climb;

    girlAnimHander->SetAnim(canWin ? "Idle_vui_ve" : "Idle_treo_thang");
    if (isWeak) Break(*item, rung);
    if (isLose) ActionLose();
    if (canWin) level->ActEnding();
}

void Level30_GirlHolder::Break(const Level30_Drag& item, const Ref<ArtRenderer>& rung) {
    level->ShowToastMessage(item.subDes, 3);
    if (rung && item.brokenStairSprite) rung->art = item.brokenStairSprite;
    Hear(dropSound, 0.8f);
}

void Level30_GirlHolder::ActionLose() {
    if (hideObj) hideObj->Hide();
    FallToStart();
    BringBoy();
    level->ActEnding();
}

Task Level30_GirlHolder::FallToStart() {
    co_await MoveTo(*object, dropPos, 0.5f);
    girlAnimHander->SetAnim("roi_thang");
}

Task Level30_GirlHolder::BringBoy() {
    Object& boy = *boyAnimHander->object;
    boyAnimHander->SetAnim("Walk", 0);
    co_await MoveXTo(boy, boy.Position().x + 1, 1);
    Hear(loseSound);
    boyAnimHander->SetAnim("Idle", 0);
}

/// The hammer breaks a piece out of the wall, which can be dragged then.
class Level30_HammerDrop : public Item::ItemDropBase {
  public:
    Ref<Object> showObj;  // while it hammers
    Ref<Animator> hammerAnimator;
    Ref<Object> brokenWall;
    Sound::Clip hammerSound;

    FIELDS(Level30_HammerDrop, showObj, hammerAnimator, brokenWall, hammerSound)
    REQUIRED(Level30_HammerDrop, showObj, hammerAnimator, brokenWall)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Break(); }

  private:
    Task Break() {
        constexpr float fallSeconds = 0.5f;
        showObj->Show();
        hammerAnimator->SetBool("atk", true);
        Hear(hammerSound);
        co_await Seconds(1);

        showObj->Hide();
        const Vector2 ground = brokenWall->Position() - Vector2{0, 1};
        MoveTo(*brokenWall, ground, fallSeconds);
        co_await Seconds(fallSeconds);
        brokenWall->Get<Level30_Drag>()->SetOriginPosition(ground);
        brokenWall->Get<Collider>()->On();
    }
};
COMPONENT(Level30_HammerDrop, Item::ItemDropBase)

class Level30_MouseDrop : public Item::PlainDrop {};
COMPONENT(Level30_MouseDrop, Item::PlainDrop)

// What is swiped

class Level30_Swipe : public Item::PlainSwipe {
  public:
    enum class Action : int { None, ChangePos };
    Action action = Action::None;
    Ref<Object> transformVisual, posChange;  // what moves, and where to
    float duration = 0;

    void Awake() override {
        PlainSwipe::Awake();
        ShowBefore();
    }
    void SuccessSwipe() override {
        PlainSwipe::SuccessSwipe();
        if (action == Action::ChangePos) MoveTo(*transformVisual, posChange->Position(), duration);
    }

    void Validate(const Data& fields) const {
        if (action == Action::ChangePos && !(transformVisual && posChange))
            Reader::Problem(fields, "ChangePos needs 'transformVisual' and 'posChange'");
    }

    FIELDS(Level30_Swipe, action, transformVisual, posChange, duration)
};
COMPONENT(Level30_Swipe, Item::PlainSwipe)
