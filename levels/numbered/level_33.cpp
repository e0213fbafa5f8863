// Level/Level33: A soup for the wolf: some ingredients have to be freed first, then the pot is stirred and carried to
// his door.
#include <algorithm>

#include "core/audio/audio_ctrl.h"
#include "core/characters/anim_hander.h"
#include "core/items/plain_items.h"
#include "core/items/pressable.h"
#include "core/level/staged_level.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/graphics/renderer.h"
#include "engine/scene/own.h"

// Dropping, tapping and stirring start short timed coroutines that free ingredients, fill the pot
// and play the ending. Each freeing act leaves behind something that can be dragged to the pot.
// The pot counts its drops, then makes itself the spoon's target; the spoon rests the scene and
// adds a finger handler that turns sideways movement into stirring progress. Enough turns swap the
// pot from a place to drop on into a thing to carry, and bringing it to the wolf wins. Acts that
// use an input lock hold it as a local across their waits.
class Level33 : public StagedLevel {
  public:
    Level33() {
        // At the default totalItemInPot, six drops in the pot, the spoon, the hammer's knock and
        // the wolf's act add up to these nine.
        levelLength = 9;
        playsCorrectSoundAtLast = false;
        lastStepWins = false;  // the wolf does
    }
    HintOrder ListedHints() const override { return InOrder(itemDrags); }
};
COMPONENT(Level33, StagedLevel)

// What is dragged

class Level33_Drag : public Item::PlainDrag {
  public:
    // Level33_PotDrop::Use picks the act from this; Scissors and Pot also change how the drag
    // itself behaves below.
    enum class Type : int { None, Poison, Egg, Spoon, Chili, Cheese, Leaf, Mushroom, Scissors, Pot };
    Type type = Type::None;
    Ref<Object> oldContent;                   // stands in its place while it is not dragged
    Ref<Collider> girlCollider, potCollider;  // of the scissors: on and off while they are dragged

    // OnHeld uses oldContent unchecked for the pot, so a scene that lacks it is reported here; for
    // other types it is never read.
    void Validate(const Data& fields) const {
        if (type == Type::Pot && !oldContent) Reader::Problem(fields, "the pot needs 'oldContent'");
    }

    FIELDS(Level33_Drag, type, oldContent, girlCollider, potCollider)

  protected:
    // The list is a copy of the base's, so adding the girl does not pile her up from call to call.
    std::vector<Ref<Collider>> Targets() const override {
        auto all = PlainDrag::Targets();
        if (type == Type::Scissors) all.push_back(girlCollider);
        return all;
    }
    // The pot goes the opposite way to the targets: opening them turns its collider off, closing
    // them turns it on again.
    void OpenTargets(bool isOpen) override {
        PlainDrag::OpenTargets(isOpen);
        if (type == Type::Scissors) Switch(potCollider, !isOpen);
    }
    // Swaps the resting pot for the dragged one, so that after each call exactly one of the two is
    // set to be shown.
    void OnHeld(bool isHeld) override {
        if (type != Type::Pot) return;
        oldContent->SetShown(!isHeld);
        Display().SetShown(isHeld);
    }
};
COMPONENT(Level33_Drag, Item::PlainDrag)

// Where it is dropped

class Level33_Drop : public Item::ItemDropBase {
  protected:
    // Gives the derived drops their level with its own type, for locking, counting and ending.
    LevelOf<Level33> level{this};
};
COMPONENT(Level33_Drop, Item::ItemDropBase)

class Level33_GirlDrop : public Level33_Drop {
  public:
    Ref<Object> chili;  // jumps out of her clothes
    // moveDistance runs along x, and a negative one sends the chili to the left; jumpHeight is
    // measured from where it starts.
    float jumpHeight = 0, jumpDuration = 0, moveDistance = 0;
    Ref<Animator> scissorsAnimator;
    Ref<AnimHander> girlAnim, clotheAnim;
    Sound::Clip scissorsSound;

    FIELDS(Level33_GirlDrop, chili, jumpHeight, jumpDuration, moveDistance, scissorsAnimator, girlAnim, clotheAnim,
           scissorsSound)
    REQUIRED(Level33_GirlDrop, chili, scissorsAnimator, girlAnim, clotheAnim)

  protected:
    // The task is not awaited: the match returns at the first wait and the act runs on by itself.
    void OnMatch(Item::NumberedDrag&) override { Cut(); }

  private:
    Task Cut() {
        constexpr float cutLength = 1.5f;
        // Held until the coroutine ends, so it covers both the cutting and the jump.
        const InputLock busy = level->HoldDuringAct({object});
        Object& scissors = *scissorsAnimator->object;
        scissors.Show();
        scissorsAnimator->SetBool("cut", true);
        girlAnim->SetAnim("Sad");
        clotheAnim->SetAnim("Sad", 0.1f, false);
        Hear(scissorsSound);
        // Runs alongside the wait below, which lasts the same second, so the scissors are hidden
        // just as they arrive.
        MoveXTo(scissors, scissors.Position().x - cutLength, 1);
        co_await Seconds(1);

        clotheAnim->object->Hide();
        scissors.Hide();
        chili->Show();
        const Vector2 from = chili->Position();
        // The top lies halfway along: from (2, 1) with moveDistance 1 and jumpHeight 2, the chili
        // passes (2.5, 3) and lands at (3, 0.95).
        const Vector2 top = from + Vector2{moveDistance / 2, jumpHeight}, to = from + Vector2{moveDistance, -0.05f};
        chili->Get<Level33_Drag>()->SetOriginPosition(to);  // also when it is caught on its way
        MoveAlongCurve(*chili, {top, to}, jumpDuration).Ease(Ease::OutQuad);
        co_await Seconds(jumpDuration);

        // The clothes need no such reset, having been hidden after the cut.
        girlAnim->SetAnim("Idle");
    }
};
COMPONENT(Level33_GirlDrop, Level33_Drop)

/// First a hammer brings the mushroom out, then a brush makes a new one of it.
class Level33_MushroomHolder : public Level33_Drop {
  public:
    Ref<Animator> hammerAnimator, brushAnimator;
    Sound::Clip hammerSound;
    Ref<Object> showObj, oldMushroom;
    Ref<Renderer> newMushroom;  // its parent is what can be dragged then

    FIELDS(Level33_MushroomHolder, hammerAnimator, brushAnimator, hammerSound, showObj, oldMushroom, newMushroom)
    REQUIRED(Level33_MushroomHolder, hammerAnimator, brushAnimator, showObj, oldMushroom, newMushroom)

  protected:
    // The id doubles as the stage: it is the hammer's number until Knock ends, then the brush's.
    void OnMatch(Item::NumberedDrag&) override { id == hammerId ? Knock() : Paint(); }

  private:
    static constexpr int hammerId = 1, brushId = 2;

    Task Knock() {
        const InputLock busy = level->HoldDuringAct({object});
        hammerAnimator->object->Show();
        hammerAnimator->SetBool("atk", true);
        // Of the two stages this one adds the point; Paint calls no count of its own.
        level->CountPoint(false);
        Hear(hammerSound);
        co_await Seconds(1);

        hammerAnimator->object->Hide();
        showObj->Show();
        ScaleTo(*oldMushroom, {1, 1}, 1);
        co_await Seconds(1);

        // Changed last, so the brush's turn comes only when the mushroom has grown to full size.
        id = brushId;
    }

    Task Paint() {
        const InputLock busy = InputLock::On({object});
        brushAnimator->object->Show();
        // The new picture appears while the old one is still there, and the old one is hidden only
        // after the fade, so the place is never empty.
        FadeTo(*newMushroom, 1, 1);
        co_await Seconds(1);

        brushAnimator->object->Hide();
        oldMushroom->Hide();
        newMushroom->object->Parent()->Get<Collider>()->SetEnabled(true);
        // The holder's work is over, so its collider gives way to that of the mushroom which can
        // now be dragged.
        Get<Collider>()->SetEnabled(false);
    }
};
COMPONENT(Level33_MushroomHolder, Level33_Drop)

/// Whatever covers the sun makes night, and by night another plant opens.
class Level33_SunDrop : public Level33_Drop {
  public:
    Ref<Renderer> darkSpriteRender, oldTree, newTree;  // the new one's parent is what can be dragged then
    Ref<Object> sunObj;
    Sound::Clip nightSound;

    FIELDS(Level33_SunDrop, darkSpriteRender, oldTree, newTree, sunObj, nightSound)
    REQUIRED(Level33_SunDrop, darkSpriteRender, oldTree, newTree, sunObj)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Darken(); }

  private:
    // Takes two seconds in two stages: night falls completely before one plant fades into the
    // other.
    Task Darken() {
        const InputLock busy = level->HoldDuringAct({object});
        sunObj->Hide();
        Hear(nightSound);
        FadeTo(*darkSpriteRender, 1, 1);
        co_await Seconds(1);

        FadeTo(*oldTree, 0, 1);
        FadeTo(*newTree, 1, 1);
        co_await Seconds(1);

        // Waits for the end of the fade, so that the plant cannot be picked while it is still half
        // transparent.
        newTree->object->Parent()->Get<Collider>()->SetEnabled(true);
    }
};
COMPONENT(Level33_SunDrop, Level33_Drop)

namespace {

/// Reports how far a finger on the pot has moved sideways, in units of 100 pixels.
class StirringFinger : public Pressable {
  public:
    // Held calls this without a check, so it must be set before the first press; it is also called
    // with 0 while the finger rests.
    std::function<void(float)> onMove;
    Ref<Renderer> spoon;  // its handle sticks out of the pot, and can be taken too

    // The spoon's bounds are read at each test, so the area that can be taken follows the spoon;
    // without a spoon just the pot counts.
    bool Contains(Vector2 place) const override {
        return Pressable::Contains(place) || (spoon && spoon->Bounds().Contains(place));
    }

  protected:
    // Starts afresh with each press, so lifting the finger and setting it down elsewhere does not
    // make the spoon jump.
    void Pressed(Vector2) override { lastX = input.Pointer().x; }
    void Held(Vector2) override {
        const float x = input.Pointer().x;
        // The exchange stores the new x and gives back the old: going from 350 to 400 reports 0.5,
        // and the next step is measured from 400.
        onMove((x - std::exchange(lastX, x)) / 100);
    }

  private:
    float lastX = 0;
};

}  // namespace

// Goes through three stages: it fills until count reaches totalItemInPot, waits for the spoon,
// then is stirred while the lock is held. After that potDrag takes over as the pot to carry.
class Level33_PotDrop : public Item::DropOf<Level33_Drag, Level33_Drop> {
  public:
    Ref<Animator> eggAnimator, poisonAnimator;
    Ref<Renderer> water;
    Ref<Object> egg, chili, cheese, leaf, mushroom;  // as they swim in the pot
    Ref<Object> spoon;
    Ref<Level33_Drag> spoonDrag, potDrag;
    Ref<AnimHander> girlAnim, clotheAnim;
    Sound::Clip breakEggSound;
    int totalItemInPot = 6;
    // Must be above zero, since FadeIngredients divides by it.
    float stirThreshold = 20;  // changes of direction
    float spoonLean = 0;       // degrees per unit from the middle; keeps the spoon's tip inside a narrow pot
    Item::StepList stirredActions;

    void Initialize(Level& owner) override;
    bool IsInHand() const override { return bool(stirring); }

    FIELDS(Level33_PotDrop, eggAnimator, poisonAnimator, water, egg, chili, cheese, leaf, mushroom, spoon, spoonDrag,
           potDrag, girlAnim, clotheAnim, breakEggSound, totalItemInPot, stirThreshold, spoonLean, stirredActions)
    REQUIRED(Level33_PotDrop, eggAnimator, poisonAnimator, water, egg, chili, cheese, leaf, mushroom, spoon, spoonDrag,
             potDrag, girlAnim, clotheAnim)

  protected:
    void Use(Level33_Drag& ingredient) override;

  private:
    // The poison is not among them, as it shows only as the fading in of the water.
    std::vector<Ref<Object>> Ingredients() const { return {egg, chili, cheese, leaf, mushroom}; }
    // The girl and her clothes are animated separately and must be given the same animation to
    // stay together.
    void Cook(const char* animation) {
        girlAnim->SetAnim(animation);
        clotheAnim->SetAnim(animation);
    }

    Task PourPoison();
    Task BreakEgg();
    Task Sink(Ref<Object> ingredient);
    void TakeSpoon();

    void Stir(float delta);
    void FadeIngredients();
    Task FinishStirring();

    // Drops since the last full pot; the spoon's own drop is counted too, after the reset.
    int count = 0;
    float spoonMinX = 0, spoonMaxX = 0;
    float stirProgress = 0;
    // The sign of the last movement; 0 before the first one, which therefore counts as a change.
    int stirDirection = 0;
    // A member and not a local, because stirring spans many calls, from TakeSpoon to the end of
    // FinishStirring.
    InputLock stirring;  // the scene rests, and only the finger on the pot counts
};
COMPONENT(Level33_PotDrop, Level33_Drop)

void Level33_PotDrop::Initialize(Level& owner) {
    Level33_Drop::Initialize(owner);
    // Measured from where the spoon stands at the start: at x = 2 it may go from 1.9 to 3.5, so
    // mostly to the right.
    const float x = spoon->Position().x;
    spoonMinX = x - 0.1f;
    spoonMaxX = x + 1.5f;
}

void Level33_PotDrop::Use(Level33_Drag& ingredient) {
    using Type = Level33_Drag::Type;
    // Must come before the switch: TakeSpoon sets Idle at once, and Fun would otherwise replace
    // it.
    Cook("Fun");
    switch (ingredient.type) {
        case Type::Poison:
            PourPoison();
            break;
        case Type::Egg:
            BreakEgg();
            break;
        case Type::Spoon:
            TakeSpoon();
            break;
        case Type::Chili:
            Sink(chili);
            break;
        case Type::Cheese:
            Sink(cheese);
            break;
        case Type::Leaf:
            Sink(leaf);
            break;
        case Type::Mushroom:
            Sink(mushroom);
            break;
        default:
            break;
    }
    level->CountPoint();
    // With a total of 6, the sixth drop gets past this line and resets the count; the spoon then
    // brings it to 1 and returns here.
    if (++count < totalItemInPot) return;
    count = 0;
    // Makes this pot the spoon's target, now that the ingredients are in.
    spoonDrag->SetIdtarget(id);
}

// Ingredients

Task Level33_PotDrop::PourPoison() {
    const InputLock busy = level->HoldDuringAct({object});
    poisonAnimator->object->Show();
    co_await Seconds(1.5);
    poisonAnimator->object->Hide();
    // The girl rests as soon as the pouring ends, but the lock stays for the second in which the
    // water changes.
    Cook("Idle");
    FadeTo(*water, 1, 1);
    co_await Seconds(1);
}

Task Level33_PotDrop::BreakEgg() {
    const InputLock busy = level->HoldDuringAct({object});
    Hear(breakEggSound);
    eggAnimator->object->Show();
    co_await Seconds(1.25);
    eggAnimator->object->Hide();
    egg->Show();
    // Set before the tween, so that the egg grows from nothing.
    egg->SetLocalScale({});
    ScaleTo(*egg, {1, 1}, 0.2f);
    Cook("Idle");
}

Task Level33_PotDrop::Sink(Ref<Object> ingredient) {
    const InputLock busy = level->HoldDuringAct({object});
    ingredient->Show();
    const Vector2 place = ingredient->LocalPosition();  // the pot may be carried meanwhile
    // Lifted by one unit and lowered again: with a local y of 0.2 it starts at 1.2 and is back at
    // 0.2 after a second.
    ingredient->SetLocalPosition(place + Vector2{0, 1});
    MoveLocalYTo(*ingredient, place.y, 1);
    co_await Seconds(1);
    Cook("Idle");
}

void Level33_PotDrop::TakeSpoon() {
    // Taken before the finger is added; from here on control passes to Stir, called through
    // onMove.
    stirring = InputLock::OnScene(*object);
    auto& finger = object->Add<StirringFinger>();
    finger.onMove = [this](float delta) { Stir(delta); };
    finger.spoon = spoon->Get<Renderer>();
    spoonDrag->hint.SetIsPassed(false);  // it also tells how to stir
    spoon->Show();
    Cook("Idle");
}

// Stirring

void Level33_PotDrop::Stir(float delta) {
    // The spoon stops at its limits, but turns are judged by the finger's raw movement, so a
    // change of direction counts even where the spoon cannot follow.
    Vector2 place = spoon->Position();
    place.x = std::clamp(place.x + delta, spoonMinX, spoonMaxX);
    spoon->SetPosition(place);
    // Upright in the middle and leaning more towards the sides: with limits 1.9 and 3.5 and a lean
    // of 10, x = 3.2 gives 10 * (2.7 - 3.2) = -5 degrees. A lean of 0 leaves the angle alone.
    if (spoonLean != 0) spoon->SetLocalAngle(spoonLean * ((spoonMinX + spoonMaxX) / 2 - place.x));
    const int direction = delta > 0 ? 1 : -1;
    // Zero is tested first, so a resting finger neither counts nor alters the stored direction.
    // Movements of 0.2, 0.1 and -0.3 count twice: at the first and at the third.
    if (delta != 0 && std::exchange(stirDirection, direction) != direction) {
        ++stirProgress;
        FadeIngredients();
    }
    if (stirProgress >= stirThreshold) FinishStirring();
}

void Level33_PotDrop::FadeIngredients() {
    // Ten turns of 20 give 0.5 and so an alpha of 0.8; at the threshold it is 0.6, so the
    // ingredients stay visible until FinishStirring.
    const float part = std::clamp(stirProgress / stirThreshold, 0.f, 1.f);
    for (auto& ingredient : Ingredients()) {
        ingredient->Get<Renderer>()->SetAlpha(1 - 0.4f * part);
        // Builds up with each turn: after 20 of them about 0.82 of the first size is left.
        ingredient->SetLocalScale(ingredient->LocalScale() * 0.99f);
    }
}

Task Level33_PotDrop::FinishStirring() {
    // The progress stays at the threshold, so a further movement would start this again; the
    // finger is therefore switched off first.
    Get<StirringFinger>()->SetEnabled(false);
    spoonDrag->hint.SetIsPassed(true);
    spoon->Hide();
    // The pot stops being a place to drop on and becomes a thing to drag.
    Get<Collider>()->SetEnabled(false);
    potDrag->Get<Collider>()->SetEnabled(true);
    Hear(level->correctSound);
    Item::ActionForStepManager::DoAll(*this, stirredActions);
    for (auto& ingredient : Ingredients()) {
        ingredient->Show();
        ScaleTo(*ingredient, {}, 1);
    }
    co_await Seconds(1);
    // The scene rests until the ingredients have shrunk away, although the collider of the pot to
    // carry is on already.
    stirring.End();
}

// The end

class Level33_WolfDrop : public Level33_Drop {
  public:
    Ref<AnimHander> potAnim, wolfAnim, wolfRunAnim;
    Ref<Object> grandmother;
    Sound::Clip waterSound, wolfSound;
    float tastingSeconds = 1.767f, startledSeconds = 0, flightSeconds = 2;

    FIELDS(Level33_WolfDrop, potAnim, wolfAnim, wolfRunAnim, grandmother, waterSound, wolfSound, tastingSeconds,
           startledSeconds, flightSeconds)
    REQUIRED(Level33_WolfDrop, potAnim, wolfAnim, wolfRunAnim, grandmother)

  protected:
    void OnMatch(Item::NumberedDrag&) override { Taste(); }

  private:
    Task Taste() {
        const ActedStep step(*level);
        // Settles the outcome before the first wait, since Win comes only after the whole act,
        // 3.767 seconds later at the default times.
        level->Settle(LevelEnding::Won);
        potAnim->object->Show();
        Hear(waterSound);
        co_await Seconds(tastingSeconds);

        wolfAnim->object->Hide();
        potAnim->object->Hide();
        // The running wolf is an object of his own that takes the place of the one at the door.
        Object& runner = *wolfRunAnim->object;
        runner.Show();
        wolfRunAnim->SetAnim("chay");
        Hear(wolfSound);
        runner.SetPosition(runner.Position() + Vector2{0.5f, 0});
        co_await Seconds(startledSeconds);
        // Starts from the place he was nudged to, so he ends 6.5 units to the right of where he
        // first stood.
        MoveXTo(runner, runner.Position().x + 6, flightSeconds);

        grandmother->Show();
        auto& renderer = *grandmother->Get<Renderer>();
        renderer.SetAlpha(0);
        // At the default flight of 2 seconds she is fully visible after 1.5, before the level is
        // won.
        FadeTo(renderer, 1, 0.75f * flightSeconds).Ease(Ease::Linear);
        co_await Seconds(flightSeconds);

        step.Count();
        level->Win();
    }
};
COMPONENT(Level33_WolfDrop, Level33_Drop)

// What is tapped

/// With `animHander` it only makes its sound at first; at the second tap that character brings a thing.
class Level33_Tap : public Item::PlainTap {
  public:
    Ref<AnimHander> animHander;
    Ref<Object> brought, target;  // what is brought, or else the first of showObjs, and where

    void Initialize(Level& owner) override {
        PlainTap::Initialize(owner);
        // Takes the first object out and empties the list, so that PlainTap no longer has it and
        // Fetch can show it when the character arrives; further entries are dropped.
        if (animHander && !brought && !showObjs.empty()) brought = std::exchange(showObjs, {}).front();
    }
    void TapOn() override;

    void Validate(const Data& fields) const {
        // Either source will do for the thing, because Initialize fills brought from showObjs.
        if (animHander && !(target && (brought || !showObjs.empty())))
            Reader::Problem(fields, "Level33_Tap needs 'target' and 'showObjs' with 'animHander'");
    }

    FIELDS(Level33_Tap, animHander, brought, target)

  private:
    Task Fetch();

    int tapCount = 0;
    bool isFetching = false;
};
COMPONENT(Level33_Tap, Item::PlainTap)

void Level33_Tap::TapOn() {
    if (!animHander) return PlainTap::TapOn();
    // Taps during a fetch are not counted, as the first test ends the condition; they just make
    // the sound, like the very first tap.
    if (isFetching || ++tapCount < 2) {
        for (auto& clip : sound) Hear(clip);
        return;
    }
    PlainTap::TapOn();
    Fetch();
}

// Takes 1.7 seconds: 0.5 to get there, 0.2 of pause, 0.5 while the thing grows and 0.5 back.
Task Level33_Tap::Fetch() {
    constexpr float way = 0.5f;
    isFetching = true;
    Object& fetcher = *animHander->object;
    fetcher.Show();
    // Read before anything moves, because both are needed to bring the character back as it was.
    const Vector2 home = fetcher.Position(), scale = fetcher.LocalScale();
    MoveTo(fetcher, target->Position(), way);
    co_await Seconds(way);

    animHander->SetAnim("Idle_phomai");
    co_await Seconds(0.2);
    brought->Show();
    // The thing vanishes from the character's hands in the same moment as the separate object
    // appears.
    animHander->SetActiveSlot("phomat", false);
    ScaleTo(*brought, {1, 1}, way);
    co_await Seconds(way);

    // Mirrors the character for the way back: a scale of (0.8, 0.8) becomes (-0.8, 0.8).
    fetcher.SetLocalScale(scale * Vector2{-1, 1});
    animHander->SetAnim("Run");
    MoveTo(fetcher, home, way);
    co_await Seconds(way);
    fetcher.Hide();
    // Restored once hidden, so that the turn is not seen.
    fetcher.SetLocalScale(scale);
    isFetching = false;
}
