// Level/Level40: Cover is built first, thing by thing; then a button is held to creep past a watcher.
#include <cmath>
#include <memory>
#include <optional>
#include <utility>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/plain_items.h"
#include "core/items/pressable.h"
#include "core/items/slot_row.h"
#include "core/level/screen_pieces.h"
#include "core/level/staged_level.h"
#include "core/scenery/cam_ctrl.h"
#include "core/touch/interact_handler.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/scene/own.h"

// Runs a level in two parts: pieces dropped on the wall fill its slots while the girl walks along
// it, and once the row is full a button appears that moves her while it is held. The wall drop
// owns one watcher, a doll or a shark, picked in Initialize. A piece marked isLoseItem starts the
// losing scene, in which a bird sings and the watcher catches her; reaching the button's target
// starts the winning one, played by the wall's OnWin. Both go through BeginEnding before their
// scene and ActEnding after it. The chair, stone and tree drops play short acts of their own that
// swap or unlock objects.
class Level40 : public StagedLevel {
  public:
    Level40() {
        levelLength = 8;
        secondsAfterLose = 2;
        lastStepWins = false;  // she still has to walk
    }
    void DeactiveHandTut() {
        // A level without a tutorial hand is fine: there is nothing to hide then.
        if (auto hand = Get<TutorialHand>()) hand->HideHand();
    }

  protected:
    void CompleteStep(int) override {
        CountPoint(false);
        AudioCtrl::Instance().PlayOneShot(correctSound, 0.6f);
    }
};
COMPONENT(Level40, StagedLevel)

static void Creep(AnimHander& girl) {
    girl.SetAnim("Bo_so_hai", 0);
    // Creep and Wait both set a speed along with the animation, so either can follow the other.
    // Arrive sets it back to 1 for its own.
    girl.SetSpeed(0.7f);
}
static void Wait(AnimHander& girl) {
    girl.SetAnim("Idle", 0);
    girl.SetSpeed(0.5f);
}

// What is dragged and tapped

class Level40_Drag : public Item::PlainDrag {
  public:
    std::shared_ptr<Art> itemSprite;  // as part of the wall
    bool isLoseItem = false;          // brings a bird that sings
    Ref<AnimHander> girlAnim;         // holds it until it is dragged; a displayObject is seen only then

    FIELDS(Level40_Drag, itemSprite, isLoseItem, girlAnim)

  protected:
    void OnHeld(bool isHeld) override {
        // Without a girl the thing drags like a plain one, and its displayObject is left as it is.
        if (!girlAnim) return;
        girlAnim->SetActiveSlot("tat", !isHeld);
        if (displayObject) displayObject->SetShown(isHeld);
    }
};
COMPONENT(Level40_Drag, Item::PlainDrag)

/// Wakes the girl; so does the first thing that is built beside her.
class Level40_Tap : public Item::PlainTap {
  public:
    Ref<AnimHander> girlAnim;

    Level40_Tap() { isDisableCollider = true; }
    void TapOn() override {
        WakeUp();
        Wait(*girlAnim);
    }
    // Changes her skin but not her animation, so a caller other than TapOn does not interrupt what
    // she is playing.
    void WakeUp() {
        // The flag is set in the same step as it is read, so a second call, by tap or by building,
        // ends here.
        if (std::exchange(isAwake, true)) return;
        // Named with its class on purpose: the override would come back to WakeUp, stop at the
        // flag, and the plain tap's work would be left out.
        PlainTap::TapOn();
        girlAnim->SetSkin("default");
    }

    FIELDS(Level40_Tap, girlAnim)
    OPERATIONS(Level40_Tap, WakeUp)
    REQUIRED(Level40_Tap, girlAnim)

  private:
    bool isAwake = false;
};
COMPONENT(Level40_Tap, Item::PlainTap)

// Where things are dropped

class Level40_Drop : public Item::ItemDropBase {
  protected:
    LevelOf<Level40> level{this};
};
COMPONENT(Level40_Drop, Item::ItemDropBase)

class Level40_ChairDrop : public Level40_Drop {
  public:
    Ref<Object> hideObj, showObj;  // what was in the way; the chair in its place
    Ref<Collider> enableCollider;
    Sound::Clip sound;

    FIELDS(Level40_ChairDrop, hideObj, showObj, enableCollider, sound)
    REQUIRED(Level40_ChairDrop, showObj)

  protected:
    void OnMatch(Item::NumberedDrag&) override { SetDown(); }

  private:
    Task SetDown() {
        constexpr Vector2 height{0, 0.8f};
        // Held by the coroutine until it ends, so the lock goes by itself after the last wait.
        // Crack and Grow do the same.
        const InputLock busy = level->HoldDuringAct({object});
        Hear(sound);
        showObj->Show();
        if (enableCollider) enableCollider->On();
        // Read before the chair is lifted, as this is where it has to land: with y at 1 it starts
        // at 1.8 and is back at 1 a second later.
        const Vector2 place = showObj->Position();
        showObj->SetPosition(place + height);
        co_await MoveTo(*showObj, place, 1);
        // What was in the way stays in view until the chair stands.
        if (hideObj) hideObj->Hide();
    }
};
COMPONENT(Level40_ChairDrop, Level40_Drop)

class Level40_StoneDrop : public Level40_Drop {
  public:
    Ref<Animator> stoneAnimator;
    Ref<Object> showObj;
    std::vector<Ref<Object>> hideObj;
    Sound::Clip sound;

    FIELDS(Level40_StoneDrop, stoneAnimator, showObj, hideObj, sound)
    REQUIRED(Level40_StoneDrop, stoneAnimator, showObj)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Crack(); }

  private:
    Task Crack() {
        const InputLock busy = level->HoldDuringAct({object});
        stoneAnimator->SetBool("active", true);
        Hear(sound);
        // Time for the animator to show the cracking; the swap of objects comes after it.
        co_await Seconds(2);
        stoneAnimator->SetEnabled(false);
        showObj->Show();
        for (auto& hidden : hideObj)
            if (hidden) hidden->Hide();
    }
};
COMPONENT(Level40_StoneDrop, Level40_Drop)

class Level40_TreeDrop : public Level40_Drop {
  public:
    Ref<Renderer> treeSpriteRenderer;  // unseen until it is watered
    Ref<Object> cloud, waterIcon;
    Ref<Collider> treeBoxCollider;
    Sound::Clip waterSound;

    void Initialize(Level& owner) override {
        Level40_Drop::Initialize(owner);
        treeSpriteRenderer->SetAlpha(0);
    }

    FIELDS(Level40_TreeDrop, treeSpriteRenderer, cloud, waterIcon, treeBoxCollider, waterSound)
    REQUIRED(Level40_TreeDrop, treeSpriteRenderer, cloud, treeBoxCollider)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Grow(); }

  private:
    Task Grow() {
        const InputLock busy = level->HoldDuringAct({object});
        cloud->Show();
        if (waterIcon) waterIcon->Hide();
        Hear(waterSound);
        co_await Seconds(0.5);
        co_await FadeTo(*treeSpriteRenderer, 1, 2);
        cloud->Hide();
        // On at the very end, about 2.5 seconds after the drop, so that a tree still fading in
        // cannot be touched.
        treeBoxCollider->On();
    }
};
COMPONENT(Level40_TreeDrop, Level40_Drop)

// The wall

class Level40_WallDrop;

/// Who looks out for her. What the scene says about both kinds stands on the wall.
class Watcher_40 : public Waiter {
  public:
    // The wall owns its watcher, so this reference stays good for the watcher's whole life.
    explicit Watcher_40(Level40_WallDrop& wall) : wall(wall) {}

    /// A bird has told where she is.
    virtual Task Catch() = 0;
    /// She is past,
    virtual void Miss() = 0;
    /// and it notices.
    virtual Task LookTooLate() = 0;

    // By default a noise changes nothing. The doll overrides both this and Forget; the shark keeps
    // them as they are.
    virtual Task Listen(Ref<Object> /*noise*/) { return {}; }
    virtual void Forget() {}

  protected:
    Level40_WallDrop& wall;
};

/// A figure whose light turns to where something is heard, and stays there for a while.
class Doll_40 : public Watcher_40 {
  public:
    using Watcher_40::Watcher_40;

    // Aims at her feet plus litAt. Where litAt is not set the zero in its place does no harm, as
    // TurnLight returns before it aims.
    Task Catch() override;
    void Miss() override;
    Task LookTooLate() override;
    Task Listen(Ref<Object> noise) override;
    // Makes the number of a Listen that is still waiting out of date, so it neither lights up nor
    // runs ForgetActions.
    void Forget() override { ++noises; }

  private:
    // heard is the number of the noise that caused the turn; 0 means no noise did, and then
    // nothing can call it off.
    Task TurnLight(Vector2 lit, int heard = 0);

    // Number of the latest noise. A Listen compares its own with it after every wait.
    int noises = 0;
};

/// A shark that attacks her, or is beaten by somebody else.
class Shark_40 : public Watcher_40 {
  public:
    using Watcher_40::Watcher_40;

    Task Catch() override;
    // Not waited for. The walk takes 2 seconds, and OnWin comes to LookTooLate after 3, so the
    // closing "idle" does not cut into the blow.
    void Miss() override { BringWoodMan(); }
    Task LookTooLate() override;

  private:
    Task BringWoodMan();
};

class Level40_WallDrop : public Item::DropOf<Level40_Drag, Level40_Drop> {
  public:
    std::vector<Ref<ArtRenderer>> wallSprites;  // in filling order
    Ref<AnimHander> girlAnim, birdAnim;
    Ref<Object> contentObject;     // all that scrolls
    Ref<Object> button;            // to walk with, when the wall is finished
    // With a slot at (3, 1) the bird sits at (3, 0.5), having come up from (3, -1).
    Vector2 perch{0, -0.5f};       // from a slot to where a bird sits
    std::optional<Vector2> litAt;  // from her feet to where the light finds her; else it shines as it was drawn
    Sound::Clip birdSound, loseSound;

    Ref<AnimHander> giantDollAnim;  // the watcher is this figure,
    Ref<Object> giantDollLazer;     // from its eyes down, one unit long
    Item::StepList ForgetActions;   // when nothing more is heard
    bool staysOpen = false;         // all that answers, while she creeps

    // If sharkAnim is set the shark is the watcher, even where the doll's fields are filled too;
    // Validate then asks for the shark's fields alone.
    Ref<AnimHander> sharkAnim, woodManAnim, sharkLoseAnim;  // or else the first of these
    Ref<Object> sharkFxLose, loseFx, fxStun, woodManEndPos;
    Sound::Clip woodManSound, clawSound, stunSound;

    void Initialize(Level& owner) override;
    void Listen(Ref<Object> noise) {
        // Once an ending has begun, a new noise must not turn the light away from its scene.
        if (noise && !level->IsEnding()) watcher->Listen(noise);
    }
    /// She is past the watcher, which hears her too late.
    Task OnWin();

    void Validate(const Data& fields) const {
        const bool isComplete = sharkAnim
                                    ? woodManAnim && sharkLoseAnim && sharkFxLose && loseFx && fxStun && woodManEndPos
                                    : giantDollAnim && giantDollLazer;
        if (!isComplete) Reader::Problem(fields, "one of the two watchers needs all its fields");
    }

    FIELDS(Level40_WallDrop, wallSprites, girlAnim, birdAnim, contentObject, button, perch, litAt, birdSound, loseSound,
           giantDollAnim, giantDollLazer, ForgetActions, staysOpen, sharkAnim, woodManAnim, sharkLoseAnim, sharkFxLose,
           loseFx, fxStun, woodManEndPos, woodManSound, clawSound, stunSound)
    OPERATIONS(Level40_WallDrop, Listen)
    REQUIRED(Level40_WallDrop, wallSprites, girlAnim, birdAnim, contentObject, button)

  protected:
    bool Take(Item::NumberedDrag& thing) override;
    void Use(Level40_Drag& part) override;

  private:
    Task AddItemToWall(Ref<Level40_Drag> item);
    Task Lose(Vector2 freePlace);

    Ref<SlotRow> row;
    std::unique_ptr<Watcher_40> watcher;
};
COMPONENT(Level40_WallDrop, Level40_Drop)

void Level40_WallDrop::Initialize(Level& owner) {
    Level40_Drop::Initialize(owner);
    // A row already on the object is used again, but the settings below replace its own.
    row = &GetOrAdd<SlotRow>(*object);
    row->slots = wallSprites;
    row->figure = girlAnim->object;
    row->offset = {1, 0};
    row->axes = SlotRow::Axes::X;
    row->seconds = 1.5f;
    row->point = SlotRow::Point::Never;  // counted here
    if (sharkAnim)
        watcher = std::make_unique<Shark_40>(*this);
    else
        watcher = std::make_unique<Doll_40>(*this);
}

// Ordinary pieces take the usual way through DropOf to Use. One that brings a bird fills no slot
// and counts no point; on a full wall it is turned down.
bool Level40_WallDrop::Take(Item::NumberedDrag& thing) {
    auto& part = static_cast<Level40_Drag&>(thing);
    if (!part.isLoseItem) return DropOf::Take(thing);
    const ArtRenderer* slot = row->NextSlot();
    if (!slot) return false;
    thing.PutBack();  // in the drawing order: it stays where it was let go
    // Plays the scene only if this call began the ending; if one is already under way, the thing
    // is still taken but nothing more happens.
    if (level->BeginEnding(LevelResult::Lose)) Lose(slot->object->Position());
    return true;
}

void Level40_WallDrop::Use(Level40_Drag& part) {
    level->AddPoint();
    AddItemToWall(&part);
}

Task Level40_WallDrop::AddItemToWall(Ref<Level40_Drag> item) {
    // Fetched before AddItem, which uses this slot up; asked later, the row would name the
    // following one.
    const Ref<ArtRenderer> slot = row->NextSlot();
    if (!slot) co_return;
    Creep(*girlAnim);
    // Kept and waited for further down, so that the piece glides into its slot while she walks.
    const Task walk = row->AddItem(item->itemSprite);
    SlotRow::Glide(*slot->object, item->Display(), 1, 1);
    // Asked after AddItem, so the new piece counts: in a row of three it is true for the third.
    const bool isLast = row->IsFull();
    if (isLast) level->interactHandler->Deactivate();  // the button reads the finger itself
    co_await walk;

    Wait(*girlAnim);
    if (!isLast) co_return;
    co_await MoveLocalXTo(*contentObject, 2.1f, 2);
    // The level may have ended during the walk or the scrolling, and then she must not be offered
    // the button.
    if (level->IsEnding()) co_return;
    if (staysOpen) level->interactHandler->Activate();
    button->Show();
}

Task Level40_WallDrop::Lose(Vector2 freePlace) {
    constexpr Vector2 descent{0, 1.5f};
    // Listen takes no new noise by now, but an earlier one may still be waiting and would light up
    // in the middle of this scene.
    watcher->Forget();
    Object& bird = *birdAnim->object;
    bird.Show();
    bird.SetPosition(freePlace + perch + descent);
    co_await MoveTo(bird, freePlace + perch, 1);
    level->DeactiveHandTut();
    birdAnim->SetAnim("Chim_hot", 0);
    Hear(birdSound);
    co_await Seconds(1);
    girlAnim->SetAnim("Dung_hinh", 0);
    co_await watcher->Catch();
    level->ActEnding();
}

Task Level40_WallDrop::OnWin() {
    watcher->Miss();
    co_await Seconds(1);
    co_await MoveLocalXTo(*contentObject, -2.8f, 2);
    co_await watcher->LookTooLate();
    level->ActEnding();
}

// The doll

Task Doll_40::Catch() { return TurnLight(wall.girlAnim->object->Position() + wall.litAt.value_or(Vector2())); }
void Doll_40::Miss() {
    // Without this, a noise still waiting would switch the beam on again after it is hidden.
    Forget();
    wall.giantDollLazer->Hide();
}
Task Doll_40::LookTooLate() { return TurnLight(wall.object->Position()); }

Task Doll_40::Listen(Ref<Object> noise) {
    constexpr float shines = 2.5f;
    // Say noise 1 comes at 0 seconds and noise 2 at 0.5. At 0.867 the first finds 2 as the latest
    // number and stays dark; the second lights up at 1.367. The first also skips ForgetActions,
    // which the second runs at about 3.87.
    const int heard = ++noises;
    wall.giantDollLazer->Hide();
    co_await TurnLight(noise->Position(), heard);
    co_await Seconds(shines);
    if (heard == noises) Item::ActionForStepManager::DoAll(wall, wall.ForgetActions);
}

/// Another noise in the meantime keeps it dark.
Task Doll_40::TurnLight(Vector2 lit, int heard) {
    Hear(wall.loseSound);
    wall.giantDollAnim->SetAnim("Xoay_dau", 0, false);
    co_await Seconds(0.867);
    if (heard && heard != noises) co_return;
    wall.giantDollLazer->Show();
    if (!wall.litAt) co_return;
    const Vector2 way = lit - wall.giantDollLazer->Position();
    // The beam points down at angle 0, hence the swapped arguments: a way of (0, -2) gives 0
    // degrees, (2, 0) gives 90, and (3, -4) about 37.
    wall.giantDollLazer->SetAngle(Degrees(std::atan2(way.x, -way.y)));
    // The beam is one unit long, so its scale is the distance: 5 for a way of (3, -4).
    wall.giantDollLazer->SetLocalScale({1, way.Length()});
}

// The shark

Task Shark_40::Catch() {
    constexpr float zoom = 1.25f;
    wall.sharkAnim->SetSpeed(0);
    wall.sharkFxLose->Show();
    Hear(wall.loseSound);
    const Vector2 inView{0, wall.sharkAnim->object->Position().y};
    if (auto camera = CamCtrl::Instance) {
        // A smaller size brings the view nearer: 5 becomes 4. Neither camera move is waited for,
        // so the claw comes at 2 seconds, with the view already in place but still closing in.
        camera->MoveSize(camera->sizeDefault / zoom, 3, Ease::OutSine);
        camera->MoveCam(inView, 1.5f, Ease::OutSine);
    }
    co_await Seconds(2);
    wall.loseFx->SetPosition(inView + Vector2{-0.5f, -1});
    Hear(wall.clawSound);
    wall.loseFx->Show();
}

Task Shark_40::BringWoodMan() {
    wall.sharkAnim->object->Hide();
    wall.woodManAnim->object->Show();
    wall.sharkLoseAnim->object->Show();
    co_await MoveTo(*wall.woodManAnim->object, wall.woodManEndPos->Position(), 2);
    wall.woodManAnim->SetAnim("idle");
}

Task Shark_40::LookTooLate() {
    Hear(wall.woodManSound);
    // The blow begins 0.8 seconds into the sound and lands 0.45 later, when the shark changes.
    co_await Seconds(0.8);
    wall.woodManAnim->SetAnim("dap_gay");
    co_await Seconds(0.45);
    Hear(wall.stunSound);
    wall.woodManAnim->SetAnim("idle");
    wall.sharkLoseAnim->SetAnim("hoa_mat");
    Object& shark = *wall.sharkLoseAnim->object;
    // Turns the shark upside down without changing its size: a scale of (0.5, 0.5) becomes (0.5,
    // -0.5).
    shark.SetLocalScale(shark.LocalScale() * Vector2{1, -1});
    shark.SetLocalPosition({shark.LocalPosition().x, 1.5f});
    wall.fxStun->Show();
}

// The walk

class Level40_GoButton : public Pressable {
  public:
    std::shared_ptr<Art> newSprite;   // while it is held
    Own<ArtRenderer> spriteRenderer;  // shows it
    Ref<AnimHander> girlAnim;
    Ref<Object> targetPos, winGirlTransform;
    float moveSpeed = 2;  // units a second
    Ref<Level40_WallDrop> wallDrop;
    Sound::Clip girlSighSound;
    Item::StepList ArriveActions;

    void Start() override {
        if (auto look = spriteRenderer.Of(*object)) originalSprite = look->art;
    }

    FIELDS(Level40_GoButton, newSprite, spriteRenderer, girlAnim, targetPos, winGirlTransform, moveSpeed, wallDrop,
           girlSighSound, ArriveActions)
    REQUIRED(Level40_GoButton, girlAnim, targetPos, winGirlTransform, wallDrop)

  protected:
    HandMove FindMove() const override { return {}; }  // held, which no hand can show
    void Pressed(Vector2 place) override {
        Pressable::Pressed(place);
        if (newSprite) Show(newSprite);
        Creep(*girlAnim);
    }
    void Held(Vector2 place) override {
        constexpr float closeEnough = 0.3f;
        Pressable::Held(place);
        Object& girl = *girlAnim->object;
        const Vector2 way = targetPos->Position() - girl.Position();
        // Capped by what is left, so she cannot overshoot: at speed 2 a frame of 0.05 seconds
        // moves her 0.1.
        const float step = std::min(moveSpeed * gameTime.delta, way.Length());
        // A step of 0 is left out, as on the target itself this would divide by zero.
        if (step > 0) girl.SetPosition(girl.Position() + way * (step / way.Length()));
        // The way was measured before the step, so the step is taken off: from 0.35 away, a step
        // of 0.1 leaves 0.25, and she has arrived.
        if (way.Length() - step < closeEnough) Arrive();
    }
    void Released(Vector2 place, bool isCancelled) override {
        Pressable::Released(place, isCancelled);
        Show(originalSprite);
        // After arriving she keeps her relieved animation when the finger lifts.
        if (!isDone) Wait(*girlAnim);
    }

  private:
    void Show(const std::shared_ptr<Art>& art) {
        if (auto look = spriteRenderer.Of(*object)) look->art = art;
    }
    void Arrive() {
        auto level = object->GetAbove<Level>();
        // If the level is already ending, as when the time has run out, she is not moved and
        // nothing is won.
        if (isDone || !level->BeginEnding(LevelResult::Win)) return;
        isDone = true;
        PassHint();
        girlAnim->object->SetPosition(winGirlTransform->Position());
        girlAnim->SetAnim("Tho_phao", 0);
        girlAnim->SetSpeed(1);
        Hear(girlSighSound);
        Item::ActionForStepManager::DoAll(*this, ArriveActions);
        // ActEnding is left to OnWin, which calls it when the watcher's part is over.
        wallDrop->OnWin();
    }

    std::shared_ptr<Art> originalSprite;
    bool isDone = false;
};
COMPONENT(Level40_GoButton, Pressable)
