// Level/Level37: The captain and the cat: whoever wants a cat on her lap has to please it, tire it out and make its bed
// first.
#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/level/staged_level.h"
#include "engine/animation/tween.h"
#include "levels/numbered/handset_tap.h"

class Level37 : public StagedLevel {
  public:
    Ref<Item::ItemDragBase> catDrag;  // can be picked up when two points are missing

    Level37() {
        levelLength = 9;
        playsCorrectSoundAtLast = false;
        lastStepWins = false;  // the cat on her lap does
    }

    FIELDS(Level37, catDrag)
    REQUIRED(Level37, catDrag)

  protected:
    void OnPoint() override {
        if (currentPoint == levelLength - 2) catDrag->Get<Collider>()->On();
    }
};
COMPONENT(Level37, StagedLevel)

class Level37_Drag : public Item::PlainDrag {
  public:
    enum class Type : int { None, UnGoodFish, CatNip, GoodFish, Brush, Lazer, MeowRod, Blanket, Cat };
    Type type = Type::None;

    FIELDS(Level37_Drag, type)
};
COMPONENT(Level37_Drag, Item::PlainDrag)
using Type = Level37_Drag::Type;

// Where things are dropped

class Level37_Drop : public Item::DropOf<Level37_Drag> {
  protected:
    LevelOf<Level37> level{this};
};
COMPONENT(Level37_Drop, Item::ItemDropBase)

class Level37_CatDrop : public Level37_Drop {
  public:
    Ref<Level37_Drag> catDrag;
    Ref<AnimHander> catAnimHander;  // what follows the finger when the cat is carried
    Ref<Object> brush;
    Sound::Clip catAngrySound, catSatified;

    void CatIdle() { Play("Idle"); }
    /// It has something better to do than to be carried about, or to be offered the next thing.
    InputLock Occupy() const { return level->HoldDuringAct({object, catDrag->object}); }
    void PlayingWithCatRod() { Enjoy("Nam_choi"); }
    void PlayingWithLazer() { Enjoy("Choi_laze"); }
    /// Here, where it has been put down. From now on the grandmother can have it.
    void CatSleep() {
        constexpr int grandmotherId = 1;
        Enjoy("Ngu");
        catDrag->SetIdtarget(grandmotherId);
        catAnimHander->object->SetLocalPosition({});
        catDrag->TakeOrigin();
    }

    FIELDS(Level37_CatDrop, catDrag, catAnimHander, brush, catAngrySound, catSatified)
    REQUIRED(Level37_CatDrop, catDrag, catAnimHander, brush)
    OPERATIONS(Level37_CatDrop, CatIdle)

  protected:
    void Use(Level37_Drag& thing) override;

  private:
    void Play(const std::string& animation) { catAnimHander->SetAnim(animation, 0); }
    void Enjoy(const std::string& animation) {
        Hear(catSatified);
        Play(animation);
    }
    Task Please(std::string animation, Ref<Object> shownMeanwhile = {});
};
COMPONENT(Level37_CatDrop, Level37_Drop)

void Level37_CatDrop::Use(Level37_Drag& thing) {
    switch (thing.type) {
        case Type::UnGoodFish:
            Hear(catAngrySound);
            level->ShowToastMessage("sub_des_037_1", 3);
            Play("Tuc_gian");
            level->Lose();
            break;
        case Type::CatNip:
            Please("Nam_choi");
            break;
        case Type::GoodFish:
            Please("Eat");
            break;
        case Type::Brush:
            Please("Nam_choi", brush);
            break;
        default:
            break;
    }
}

Task Level37_CatDrop::Please(std::string animation, Ref<Object> shownMeanwhile) {
    Enjoy(animation);
    if (shownMeanwhile) shownMeanwhile->Show();
    level->CountPoint();
    const InputLock busy = Occupy();
    co_await Seconds(2);

    if (shownMeanwhile) shownMeanwhile->Hide();
    if (!level->IsEnding()) CatIdle();
}

/// The box: first a blanket goes in, then the cat, which stays there until it is carried on.
class Level37_CattonDrop : public Level37_Drop {
  public:
    Ref<Object> blanket;
    Ref<Level37_CatDrop> catDrop;
    Ref<Object> catTarget;
    Sound::Clip catSleepSound;

    FIELDS(Level37_CattonDrop, blanket, catDrop, catTarget, catSleepSound)
    REQUIRED(Level37_CattonDrop, blanket, catDrop, catTarget)

  protected:
    bool Take(Item::NumberedDrag& thing) override {
        auto& own = static_cast<Level37_Drag&>(thing);
        if (own.type == Type::Blanket) return Level37_Drop::Take(thing);
        if (own.type == Type::Cat)
            PutToBed(own);
        else
            own.StayThere();
        return own.type == Type::Cat;
    }
    void Use(Level37_Drag&) override {
        blanket->Show();
        level->CountPoint();
        hint.SetIsPassed(false);  // it also tells who is to sleep here
    }

  private:
    void PutToBed(Level37_Drag& cat) {
        Get<Collider>()->Off();
        cat.PutBack();
        catDrop->object->SetPosition(catTarget->Position());
        catDrop->CatSleep();
        level->CountPoint();
        hint.SetIsPassed(true);
        Hear(catSleepSound);
    }
};
COMPONENT(Level37_CattonDrop, Level37_Drop)

class Level37_GrandmotherDrop : public Level37_Drop {
  public:
    Ref<Level37_CatDrop> catDrop;
    Ref<Object> lazer;  // the beam
    Ref<Level37_CattonDrop> cattonDrop;
    Ref<Object> catTarget;  // the cat in her arms
    Sound::Clip sighSound;
    Ref<Object> hand;
    Ref<AnimHander> animHander;

    void GranmotherBeingScared() { Play("So_hai"); }

    FIELDS(Level37_GrandmotherDrop, catDrop, lazer, cattonDrop, catTarget, sighSound, hand, animHander)
    REQUIRED(Level37_GrandmotherDrop, catDrop, lazer, cattonDrop, catTarget, hand, animHander)
    OPERATIONS(Level37_GrandmotherDrop, GranmotherBeingScared)

  protected:
    void Use(Level37_Drag& thing) override;

  private:
    void Play(const char* animation) { animHander->SetAnim(animation, 0); }
    void HoldCat();
    Task SwingRod();
    Task PointLazer();
    /// The cat has had its fun, and still does not come to her.
    void EndGame() {
        if (level->IsEnding()) return;
        catDrop->CatIdle();
        Play("Tuc_gian");
    }

    int countForCatton = 0;  // games until the cat is tired enough for its box
};
COMPONENT(Level37_GrandmotherDrop, Level37_Drop)

void Level37_GrandmotherDrop::Use(Level37_Drag& thing) {
    if (thing.type == Type::Cat) return HoldCat();
    if (thing.type == Type::MeowRod) SwingRod();
    if (thing.type == Type::Lazer) PointLazer();
    if (++countForCatton == 2) cattonDrop->Get<Collider>()->On();
}

void Level37_GrandmotherDrop::HoldCat() {
    Hear(sighSound);
    catTarget->Show();
    catDrop->object->Hide();
    level->CountPoint();
    level->Win();
    Play("Be_meo");
}

Task Level37_GrandmotherDrop::SwingRod() {
    Play("Cay_choi_meo");
    level->CountPoint();
    catDrop->PlayingWithCatRod();
    const InputLock busy = level->HoldDuringAct({object}), catIsBusy = catDrop->Occupy();
    co_await Seconds(2);
    EndGame();
}

Task Level37_GrandmotherDrop::PointLazer() {
    constexpr float swing = 5;  // degrees
    constexpr int swings = 4;
    Play("Aim");
    level->CountPoint();
    catDrop->PlayingWithLazer();
    const InputLock busy = level->HoldDuringAct({object}), catIsBusy = catDrop->Occupy();
    lazer->Show();
    TurnTo(*hand, swing, 1).Ease(Ease::InOutSine).Loops(swings, LoopKind::BackAndForth);
    co_await TurnTo(*lazer, swing, 1).Ease(Ease::InOutSine).Loops(swings, LoopKind::BackAndForth);
    hand->SetLocalAngle(0);
    lazer->Hide();
    EndGame();
}

/// The microwave: it takes a fish while its door is open. What is let go at the closed one stays there.
class Level37_FishDrop : public Level37_Drop {
  public:
    Ref<Object> open, close, lightObj, oldFish, newFish;
    Ref<Item::PlainSwipe> microwaveSwipe;  // its door
    Sound::Clip doneSound, mcirowaveProcessSound;
    bool hasFish = false, canHoldFish = false;

    bool Accepts(const BaseDraggableObject& thing) const override {
        return !canHoldFish ||
               (Level37_Drop::Accepts(thing) && static_cast<const Level37_Drag&>(thing).type == Type::UnGoodFish);
    }
    Task Cook();

    FIELDS(Level37_FishDrop, open, close, lightObj, oldFish, newFish, microwaveSwipe, doneSound, mcirowaveProcessSound)
    REQUIRED(Level37_FishDrop, open, close, lightObj, oldFish, newFish, microwaveSwipe)
    OPERATIONS(Level37_FishDrop, Cook)

  protected:
    bool Take(Item::NumberedDrag& thing) override {
        if (canHoldFish) return Level37_Drop::Take(thing);
        thing.StayThere();
        return false;
    }
    void Use(Level37_Drag&) override {
        hasFish = true;
        microwaveSwipe->Get<Collider>()->On();
        Get<Collider>()->Off();
        oldFish->Show();
    }
};
COMPONENT(Level37_FishDrop, Level37_Drop)

Task Level37_FishDrop::Cook() {
    Hear(mcirowaveProcessSound);
    const InputLock busy = level->HoldDuringAct({object, microwaveSwipe->object});
    lightObj->Show();
    co_await Seconds(2);

    oldFish->Hide();
    lightObj->Hide();
    newFish->Show();
    open->Show();
    close->Hide();
    Hear(doneSound);
}

// What is swiped

/// The microwave's door opens to the left and closes to the right, and cooks then.
class Level37_Swipe : public Item::PlainSwipe {
  public:
    bool isMicrowave = false;
    Ref<Level37_FishDrop> fishDrop;

    /// An empty microwave stays open.
    bool IsCorrectSwipe() const override {
        return PlainSwipe::IsCorrectSwipe() && !(IsClosing() && fishDrop && !fishDrop->hasFish);
    }
    void SuccessSwipe() override;

    void Validate(const Data& fields) const {
        if (isMicrowave && !fishDrop) Reader::Problem(fields, "a microwave needs 'fishDrop'");
    }

    FIELDS(Level37_Swipe, isMicrowave, fishDrop)

  private:
    bool IsClosing() const { return swipeDirection == SwipeDirection::Right; }
};
COMPONENT(Level37_Swipe, Item::PlainSwipe)

void Level37_Swipe::SuccessSwipe() {
    PlainSwipe::SuccessSwipe();
    std::swap(hideObjs, showObjs);  // the next swipe turns them back
    if (isMicrowave && swipeDirection == SwipeDirection::Left) {
        swipeDirection = SwipeDirection::Right;
        fishDrop->canHoldFish = true;
        fishDrop->Get<Collider>()->On();
        Get<Collider>()->Off();
    } else if (fishDrop && fishDrop->hasFish && IsClosing()) {
        Get<Collider>()->Off();
        fishDrop->Cook();
    }
}

// What is tapped

class Level37_Tap : public HandsetTap {
  public:
    bool isMobilePhone = false;  // what the call is about slides in: the first of showObjs

    FIELDS(Level37_Tap, isMobilePhone)

  protected:
    bool IsHandset() const override { return isMobilePhone; }
    void OnPress() override;

  private:
    LevelOf<Level37> level{this};
};
COMPONENT(Level37_Tap, Item::PlainTap)

void Level37_Tap::OnPress() {
    constexpr float way = 1, seconds = 1;
    TapOn();
    LetPlay();
    level->CountPoint(false);
    if (showObjs.empty()) return;
    Object& called = *showObjs.front();
    const float x = called.LocalPosition().x;
    called.SetLocalPosition(called.LocalPosition() - Vector2{way, 0});
    MoveLocalXTo(called, x, seconds);
}
