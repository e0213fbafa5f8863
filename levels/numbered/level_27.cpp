// Level/Level27: Whatever is soft stands in for paper on an empty holder. Some of it is borrowed off somebody, who goes
// without while it is dragged and has it back when it fits nowhere.
#include <cmath>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/item_bases.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "core/touch/interact_handler.h"
#include "engine/animation/animator.h"
#include "engine/animation/skeleton.h"
#include "engine/animation/tween.h"
#include "engine/base/random.h"
#include "engine/graphics/picture.h"
#include "engine/scene/scene.h"

static constexpr float mixSeconds = 0.1f;

// The animals

/// Struts to and fro, unless it has lost its feather or is flying from somebody who took what it sat on.
class Bird : public Component {
  public:
    float speed = 2, moveDistance = 3;
    bool movingRight = true, hasFeather = true;
    Sound::Clip birdSound, scareBirdSound;
    std::vector<std::shared_ptr<Art>> birdSprites;  // what it wears, with its feather and without
    Ref<ArtRenderer> spriteRenderer;

    void Start() override { startPosition = object->Position(); }
    void Update() override {
        // Done before the early return, so that the picture also changes while the bird stands
        // still. Index 0 is with the feather, 1 without; Validate reports a list of any other
        // length.
        if (spriteRenderer) spriteRenderer->art = birdSprites[hasFeather ? 0 : 1];
        if (isEnd || !hasFeather) return;
        const float way = speed * gameTime.delta;
        object->SetPosition(object->Position() + Vector2{movingRight ? way : -way, 0});
        const float passed = object->Position().x - startPosition.x;
        // The distance is measured from the start, not from the last turn. With moveDistance 3 the
        // bird turns at +3 and then at -3, so it struts over 6 units. Checking just the side it
        // walks towards keeps it from turning again in the next frame.
        if (movingRight ? passed < moveDistance : passed > -moveDistance) return;
        movingRight = !movingRight;
        Flip(!movingRight);
    }

    // `get` is true when the feather is taken away and false when it returns. Without it Update
    // stops the strutting.
    void TakeFeather(bool get) {
        hasFeather = !get;
        Act(get ? "shy" : "walk");
        if (get) Hear(birdSound);
    }
    void ActionFlyQuickly() {
        // Stops the strut in Update, which would otherwise move the bird during its flight. Place
        // and scale are saved next, before Flip and MoveTo change them; ActionReset relies on
        // both.
        isEnd = true;
        lastPos = object->Position();
        oldScale = object->LocalScale().x;
        Hear(scareBirdSound);
        Act("panic");
        Flip(false);
        MoveTo(*object, lastPos + Vector2{5, 0}, 2);
    }
    void ActionReset() {
        MoveTo(*object, lastPos, 0);
        // Flip(false) made the x scale 1 for the flight. The saved value turns the bird back to
        // the side it faced, which still agrees with movingRight.
        object->SetLocalScale({oldScale, object->LocalScale().y});
        Act("idle");
        isEnd = false;
    }

    void Validate(const Data& fields) const {
        if (spriteRenderer && birdSprites.size() != 2) Reader::Problem(fields, "two 'birdSprites' are expected");
    }
    FIELDS(Bird, speed, moveDistance, movingRight, hasFeather, birdSound, scareBirdSound, birdSprites, spriteRenderer)

  private:
    /// The character that is its body.
    void Act(const char* animation) {
        if (auto body = object->GetBelow<Skeleton>()) body->Play(animation);
    }
    void Flip(bool value) { object->SetLocalScale({value ? -1.f : 1.f, object->LocalScale().y}); }

    Vector2 startPosition, lastPos;
    float oldScale = 1;
    bool isEnd = false;
};
COMPONENT(Bird, Component)

/// Its picture looks to the left.
class Bee : public Component {
  public:
    float speed = 2, moveRange = 3;

    void Start() override { SetNewTargetPosition(); }
    void Update() override {
        const Vector2 way = targetPosition - object->Position();
        const float step = speed * gameTime.delta, distance = way.Length();
        // Never overshoots: a target within one step is reached exactly, which also avoids
        // dividing by a distance of 0. At speed 2 and a frame of 0.05 s the step is 0.1, so from
        // 0.4 away the bee covers a quarter of the way.
        object->SetPosition(distance <= step ? targetPosition : object->Position() + way * (step / distance));
        if (Distance(object->Position(), targetPosition) < 0.1f) SetNewTargetPosition();
        // The target may just have been replaced, so the bee already turns towards the new one.
        // With equal x it keeps its side.
        if (targetPosition.x != object->Position().x) Flip(targetPosition.x < object->Position().x);
    }

    FIELDS(Bee, speed, moveRange)

  private:
    void SetNewTargetPosition() {
        // Targets lie around the origin of the scene, not around the bee: with moveRange 3, both
        // coordinates are between -3 and 3.
        targetPosition.x = RandomFloat(-moveRange, moveRange);
        targetPosition.y = RandomFloat(-moveRange, moveRange);
    }
    void Flip(bool facesLeft) {
        const Vector2 scale = object->LocalScale();
        // The absolute value makes the result independent of the present side and keeps the size.
        // Positive is left, as the picture is drawn.
        object->SetLocalScale({facesLeft ? std::abs(scale.x) : -std::abs(scale.x), scale.y});
    }

    Vector2 targetPosition;
};
COMPONENT(Bee, Component)

/// Gives a tuft of fur to the scissors.
class Lv27_CatHandler : public Item::ItemDropBase {
  public:
    Ref<Skeleton> catAnim;
    Ref<Object> catFur;
    Ref<Animator> scissorsCut;
    Sound::Clip catScareSound, scissorsSound;

    void CatAction() { ICatAction(); }

    FIELDS(Lv27_CatHandler, catAnim, catFur, scissorsCut, catScareSound, scissorsSound)
    REQUIRED(Lv27_CatHandler, catAnim, catFur, scissorsCut)
    OPERATIONS(Lv27_CatHandler, CatAction)

  private:
    // ItemPaperDrag hides the dragged item when it starts this, and scissorsCut is seen cutting
    // instead. Both sounds start with the cut; a second later the cat takes fright, the scissors
    // go and the fur appears.
    Task ICatAction() {
        scissorsCut->object->Show();
        scissorsCut->SetBool("cut", true);
        Hear(catScareSound);
        Hear(scissorsSound);
        co_await Seconds(1);
        catAnim->Play("Scared");
        scissorsCut->object->Hide();
        catFur->Show();
    }
};
COMPONENT(Lv27_CatHandler, Item::ItemDropBase)

// The people

/// Lifts his weights every other while, in his shirt or too shy without it.
class Lv27_MuscleGuy : public Component {
  public:
    Ref<AnimHander> animHander;
    bool hasShirt = true;
    float duration = 10;
    Sound::Clip shySound;

    void Update() override {
        if (!OwnLevel::IsPlaying(*object)) return;  // an ending has other plans for him
        count += gameTime.delta;
        // With a duration of 10 he lifts for about ten seconds, then rests for as long. Time
        // beyond the duration is dropped, not carried over.
        if (count <= duration) return;
        isLiftting = !isLiftting;
        ResetAnim();
        count = 0;
    }
    void TakeShirt(bool get) {
        hasShirt = !get;
        // Changes the animation at once but leaves `count` alone, so losing the shirt in the
        // middle of a lift does not disturb the rhythm.
        ResetAnim();
        if (get) Hear(shySound);
    }

    FIELDS(Lv27_MuscleGuy, animHander, hasShirt, duration, shySound)
    REQUIRED(Lv27_MuscleGuy, animHander)

  private:
    void ResetAnim() {
        const char* lifting = hasShirt ? "Idle_ta" : "Idle_shy_ta";
        const char* resting = hasShirt ? "Idle" : "Idle_shy";
        animHander->SetAnim(isLiftting ? lifting : resting, mixSeconds);
    }

    bool isLiftting = false;
    float count = 0;  // seconds since the last change
};
COMPONENT(Lv27_MuscleGuy, Component)

class ToiletBoy : public Component {
  public:
    Ref<AnimHander> mainCharAnim;
    Ref<Object> beeGroup;
    Sound::Clip beeAudio, correctAudio;
    bool hasHair = true, hasSock = true;

    // Has to run before the first AddPaper, which asks the level for its state. Level27 calls it
    // in Initialize.
    void Init(Level& owner) { level27 = &owner; }
    void TakeHair(bool get) {
        hasHair = !get;
        ResetSkin();
    }
    void TakeSock(bool get) {
        hasSock = !get;
        ResetSkin();
    }

    void AddPaper() {
        Play("Win");
        Hear(correctAudio);
        // The holder has counted this paper already, so the level knows whether it was the last.
        // If so, he goes on cheering.
        if (level27->IsCompleted()) return;
        // Back to rest after two seconds, unless the level has begun to end meanwhile.
        After(calmDown, 2, [this] {
            if (!level27->IsEnding()) Play("Idle");
        });
    }
    void AddBeeHive() {
        Play("Stun");
        beeGroup->Show();
        Hear(beeAudio);
    }
    void ActionWin() { Play("Win"); }

    FIELDS(ToiletBoy, mainCharAnim, beeGroup, beeAudio, correctAudio, hasHair, hasSock)
    REQUIRED(ToiletBoy, mainCharAnim, beeGroup)
    OPERATIONS(ToiletBoy, TakeHair, TakeSock)

  private:
    static constexpr const char* calmDown = "CalmDown";

    void Play(const char* animation) {
        // Drops a pending return to "Idle". Otherwise a second paper, 1.5 seconds after the first,
        // would have its "Win" cut off after half a second.
        CancelCalls(calmDown);
        mainCharAnim->SetAnim(animation, mixSeconds);
    }
    void ResetSkin() {
        // One skin for each combination: with hair but no sock it is "No_sock", with neither
        // "No_hair_sock".
        mainCharAnim->ChangeSkin(hasSock ? hasHair ? "Normal" : "No_hair" : hasHair ? "No_sock" : "No_hair_sock");
    }

    Ref<Level> level27;
};
COMPONENT(ToiletBoy, Component)

// The holder and what goes there

class Level27;

class ItemPaperDrop : public Item::ItemDropBase {
  public:
    // Starts at -1 because TryToBegin calls UpdateProgress once, which shows 0 papers. From there
    // each paper adds 1, and with maxPoint 9 the ninth wins.
    int point = -1, maxPoint = 9;

    void UpdateProgress();
    void AddPaper();

    FIELDS(ItemPaperDrop, point, maxPoint)

  private:
    LevelOf<Level27> level27{this};
};
COMPONENT(ItemPaperDrop, Item::ItemDropBase)

class Level27 : public StagedLevel {
  public:
    Ref<ItemPaperDrop> paperHolder;
    std::vector<Ref<Item::ItemDragBase>> itemDragPapers;  // in the order of their hints
    Ref<Lv27_CatHandler> catHandler;
    Ref<ToiletBoy> toiletBoy;
    Ref<Lv27_MuscleGuy> muscleGuy;
    Ref<Bird> bird;        // whose feather can be taken; optional
    // Separate from the holder's maxPoint, which decides the win; the two must be equal for the
    // bar to be full just then.
    int countProcess = 9;  // the progress bar's length

    void Initialize() override {
        StagedLevel::Initialize();
        toiletBoy->Init(*this);
    }
    void TryToBegin() override {
        Level::TryToBegin();
        paperHolder->UpdateProgress();
    }

    // A losing item is not counted. Otherwise the holder goes first, since ToiletBoy::AddPaper
    // checks whether the level is completed.
    void AddPaper(bool lose) {
        if (lose) {
            Lose();
            toiletBoy->AddBeeHive();
        } else {
            paperHolder->AddPaper();  // may win
            toiletBoy->AddPaper();
        }
    }
    void ShowProgress(int papers) {
        currentPoint = papers;
        // The first call, with 0 papers, comes at the beginning, when nothing has been used that
        // could sparkle.
        if (papers > 0) interactHandler->SparkleAtLastUse();
        TriggerUpdateProgress(papers, countProcess);
    }
    HintOrder ListedHints() const override { return InOrder(itemDragPapers); }

    FIELDS(Level27, paperHolder, itemDragPapers, catHandler, toiletBoy, muscleGuy, bird, countProcess)
    REQUIRED(Level27, paperHolder, itemDragPapers, catHandler, toiletBoy, muscleGuy)

  protected:
    void OnWinning() override { toiletBoy->ActionWin(); }
};
COMPONENT(Level27, StagedLevel)

void ItemPaperDrop::UpdateProgress() { level27->ShowProgress(++point); }
void ItemPaperDrop::AddPaper() {
    UpdateProgress();
    if (point >= maxPoint) level27->Win();
}

class ItemPaperDrag : public Item::ItemDragBase {
  public:
    // Decides who goes without the item while it is held, see OnHeld; Paper is taken from nobody.
    enum class PaperType : int { Paper, Hair, Shirt, Sock, Feather };
    PaperType paperType = PaperType::Paper;
    bool loseItem = false;
    Ref<Bird> bird;  // sits on it, and is scared away

    void ActionEnd() override {
        ItemDragBase::ActionEnd();
        // Lets the rest run once per item, so that a repeated end counts no second paper.
        if (std::exchange(isComplete, true)) return;
        SetTouchable(false);
        if (idTarget == holderId) level_27->AddPaper(loseItem);
        // What goes to the cat is not paper: it adds no progress, and the item vanishes in favour
        // of the cat's own scissors.
        if (idTarget == catId) {
            level_27->catHandler->CatAction();
            object->Hide();
        }
    }

    FIELDS(ItemPaperDrag, paperType, loseItem, bird)

  protected:
    /// Off its wearer, or back.
    void OnHeld(bool isHeld) override {
        // Each wearer's method takes true for "taken" and false for "given back", just what isHeld
        // says.
        if (paperType == PaperType::Hair) level_27->toiletBoy->TakeHair(isHeld);
        if (paperType == PaperType::Shirt) level_27->muscleGuy->TakeShirt(isHeld);
        if (paperType == PaperType::Sock) level_27->toiletBoy->TakeSock(isHeld);
        if (paperType == PaperType::Feather && level_27->bird) level_27->bird->TakeFeather(isHeld);
        // For things that are invisible while worn. Picked up with its display hidden, the item is
        // shown and the flag set; put back, the flag hides it again. An item that was visible from
        // the start never sets the flag and stays in sight.
        if (isHeld ? !Display().IsShown() : mustHideAfterReset) {
            mustHideAfterReset = true;
            if (isHeld) TakeOrigin();  // its wearer may have moved
            Display().SetShown(isHeld);
        }
        // ActionReset restores what ActionFlyQuickly saved, so the bird has to be scared before it
        // can be brought back.
        if (bird) isHeld ? bird->ActionFlyQuickly() : bird->ActionReset();
    }

  private:
    static constexpr int holderId = 0, catId = 1;

    LevelOf<Level27> level_27{this};
    bool mustHideAfterReset = false;
};
COMPONENT(ItemPaperDrag, Item::ItemDragBase)
