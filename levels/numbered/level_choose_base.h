// Levels that go turn by turn: two things slide in, one from each side, and whoever stands on a side takes what stops
// there. Something special, put together of two halves, ends the turns early.
//
//     class Level_77 : public LevelChooseBase {
//         void CheckResult() override;                  // Win or Lose
//     };
//     class TurnControl_77 : public TurnControlBase {
//         std::vector<Pair> Pairs() const override;     // what slides in
//         void OnPairStopped(size_t index) override;    // who takes it
//     };
//
// Every figure that the player moves is a CharacterBase, what slides in is a SlidingThing, and both halves are a
// SpecialHalf.
#pragma once

#include "core/acting/place.h"
#include "core/level/staged_level.h"
#include "engine/animation/clip.h"
#include "engine/screen/input.h"

class TurnControlBase;

class LevelChooseBase : public StagedLevel {
  public:
    std::vector<Hint> hints;  // in the order in which they are given
    Ref<TurnControlBase> turnControl;
    int turn = 0;  // from 1

    LevelChooseBase() {
        introToastSeconds = 3.5f;
        losesAlike = true;
    }
    void Initialize() override;
    void Begin() override;
    void IncreaseTurn();
    /// Called when the turns are over.
    virtual void CheckResult() {}
    /// Neither paused nor decided.
    bool IsPlaying() const { return !IsPaused && !IsEnding(); }

    Hint* GetHint() override;
    std::vector<Hint*> GetHints() override { return PointersTo(hints); }

    FIELDS(LevelChooseBase, hints)

  protected:
    std::string turnKey;  // of the text that tells the turn
};

class TurnControlBase : public Component {
  public:
    std::vector<Ref<Object>> leftPos, rightPos;  // where the things of a side come from, and where they stop
    Ref<Object> lastTurnObject;                  // the special thing when it is whole
    Ref<Object> centerDestination;               // and where it goes then
    Clips loosens;                               // how both tremble when they are about to stop
    Item::StepList loosensActions;               // and what is heard then
    Item::StepList stopActions;                  // a pair has stopped
    Item::StepList mergeActions;                 // the halves have met
    Item::StepList touchActions;                 // a finger is on one of the pair
    float slideSeconds = 6;
    float breathSeconds = 1;      // between a pair and the next one
    bool waitsForPlayer = false;  // the very first pair stands still until a touch
    bool isServed = false;        // what slides in can be touched
    Ref<LevelChooseBase> level;
    bool isPaused = false;  // what slides stands still, as it does while the level is paused

    /// Starts the turns.
    virtual void Initialize(LevelChooseBase& owner);
    /// Ends the turns: the special item starts from here.
    void PlaySpecialFood(Vector2 from);
    bool IsLastTurn() const { return isLastTurn; }
    /// Whether it belongs to the pair that is sliding in.
    bool IsSliding(const Object& thing) const { return sliding.left == &thing || sliding.right == &thing; }
    /// Where waitsForPlayer is set, the pair stands still until GoOn.
    void WaitForPlayer() { isWaiting = waitsForPlayer; }
    void GoOn() { isWaiting = false; }
    /// The pair that is sliding in arrives at once.
    void Hurry();
    /// The player has chosen this thing of the pair, perhaps by dragging it to the other side.
    virtual void OnChosen(const Object& /*thing*/, bool /*isGivenAcross*/) {}
    /// Tosses a thing of a pair, which is hidden by then, to a place that may be moving. It arrives at this fraction of
    /// its size, and is back in its pair then.
    Task Deliver(Ref<Object> thing, Acting::Place to, float seconds, float size);

    FIELDS(TurnControlBase, leftPos, rightPos, lastTurnObject, centerDestination, loosens, loosensActions, stopActions,
           mergeActions, touchActions, slideSeconds, breathSeconds, waitsForPlayer, isServed)

  protected:
    struct Pair {
        Ref<Object> left, right;  // in one parent, which is shown during their turn
    };
    float specialSecondsPerUnit = 1.2f;

    virtual std::vector<Pair> Pairs() const { return {}; }
    virtual void OnPairComes(size_t /*index*/) {}
    virtual void OnPairStopped(size_t /*index*/) {}
    /// Whether the same pair slides in once more, as the same turn.
    virtual bool ComesAgain(size_t /*index*/) { return false; }
    /// Called when no pair is left.
    virtual void OnPairsOver() { level->CheckResult(); }
    virtual void OnSpecialStarted() {}
    virtual void OnSpecialGiven() { level->CheckResult(); }

    // Straight on, at one speed

    Routine MoveTo(Ref<Object> obj, Vector2 target, float duration);
    Routine MoveBoth(Ref<Object> objA, Vector2 targetA, Ref<Object> objB, Vector2 targetB, float duration);

  private:
    struct Way {
        Ref<Object> object;
        Vector2 from, to;
    };
    Routine Move(std::vector<Way> ways, float duration);
    Routine SlideIn();
    Routine PlayTurns();
    Routine GiveSpecial(Vector2 from);

    Routine turnCoroutine, eachTurnCoroutine;
    Pair sliding;
    bool isLastTurn = false, isWaiting = false;
    float pace = 1;
};

/// A thing of a pair. Where the turns say isServed, a tap lets the pair arrive at once; so does dragging the thing to
/// who shall have it.
class SlidingThing : public Control {
  public:
    Ref<LevelChooseBase> level;

    /// Anywhere on its side: it moves on while a finger aims at it.
    bool Contains(Vector2 place) const override;
    bool IsUsable() const override;
    void OnPress(Vector2 place) override;
    void OnHold(Vector2 place) override;
    void OnRelease(Vector2 place) override;
    void OnCancel() override;

  private:
    Vector2 pressedAt, heldFrom;
};

/// Follows horizontally the finger that presses its collider.
class SidewaysDrag : public Control {
  public:
    Ref<Renderer> bound;  // the strip that it stays on
    Item::StepList pressActions;
    Ref<LevelChooseBase> level;
    Vector2 originPos;  // where it goes when it is let go
    bool isCanDrag = true;

    virtual void Initialize(LevelChooseBase& owner);

    bool Contains(Vector2 place) const override;
    bool IsUsable() const override { return isCanDrag && level && level->IsPlaying(); }
    void OnPress(Vector2 place) override;
    void OnHold(Vector2 place) override;
    void OnRelease(Vector2) override { object->SetPosition(originPos); }
    void OnCancel() override { OnRelease({}); }

    FIELDS(SidewaysDrag, bound, pressActions)
    REQUIRED(SidewaysDrag, bound)

  protected:
    /// How far inside the strip's edges it stops.
    virtual float Margin() const { return 0; }
    void MoveToX(float x);

  private:
    float offset = 0;  // from the finger
};

class CharacterBase : public SidewaysDrag {
  public:
    void Initialize(LevelChooseBase& owner) override;
    void OnPress(Vector2 place) override;
    void OnRelease(Vector2 place) override;

  protected:
    float Margin() const override;
    void RestoreOrder();

  private:
    Ref<Renderer> figure;
    int originLayer = 0;
};

/// The other half mirrors its way. The turns wait while one is held; where both meet, the special thing is whole.
class SpecialHalf : public SidewaysDrag, public Surround {
  public:
    Ref<SpecialHalf> anotherFood;

    void OnPress(Vector2 place) override;
    void OnHold(Vector2 place) override;
    void OnRelease(Vector2 place) override;
    void OnCancel() override;
    Color Tint() const override { return {1, 1, 1, alpha}; }

    FIELDS(SpecialHalf, anotherFood)
    REQUIRED(SpecialHalf, anotherFood)

  protected:
    float meetsWithin = 0.1f, meetsWithinWhenLetGo = 0.5f;

    /// Until both have met: a finger that stays down does not join them twice.
    bool IsHeld() const { return isHeld; }

  private:
    float Apart() const { return anotherFood->originPos.x - originPos.x; }
    float Moved() const { return object->Position().x - originPos.x; }
    /// Below 0 once they have passed each other, as they do under a quick finger.
    float Gap() const;
    void ComeBack();
    void Merge();

    float alpha = 1;
    bool isHeld = false;
};
