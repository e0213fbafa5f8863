// Who has a hint: items, and whatever else stands for a step. A level offers the first that is still to be done and can
// be done now, in the natural order of their keys. It sees by itself what is used, locked, hidden, covered or without a
// place to go, and what was undone. What it cannot see stands beside the hint, in the words of `When:`
//
//     - {object: Charger, components: [StepHint: {hint: hint_4, hintIf: shown Battery and not Socket}]}
//
// A StepHint is for a step that no item stands for, and is told only while its object is shown. When it is done:
// `Charger.PassHint`. A class with a step of its own derives from HintSource, and lists `hint` and `hintIf` in its
// FIELDS.
//
// Once it was read, the tutorial hand shows the step: an item knows its move, and `hand: [Cable, Socket]` tells
// another, or that of a StepHint. One name is tapped.
#pragma once

#include <optional>

#include "core/acting/condition.h"
#include "core/views/hint.h"

/// What the tutorial hand does with a thing: it drags it to its place, or taps where there is none.
struct HandMove {
    Ref<Object> thing, place;
    Vector2 beyond = {};  // that place

    bool operator==(const HandMove&) const = default;
};

class HintSource {
  public:
    Hint hint;
    /// While it holds, there is something to do, even if that was done before; else there is not.
    Acting::Condition hintIf;
    std::vector<Ref<Object>> hand;

    virtual ~HintSource() = default;
    /// nullptr when no hint is authored.
    virtual Hint* GetHint() { return hint.OrNone(); }
    void PassHint() { hint.SetIsPassed(true); }

    /// Whether its step is still to be done.
    bool IsOpen() const { return !hint.IsPassed && Applies(); }
    /// Whether it can be done now; nothing where that is not known.
    std::optional<bool> IsDue() const;
    /// How its step is done now; empty where no hand can show that, or not all of it is in view.
    HandMove MoveNow() const;
    /// Of the thing that its step is about; nullptr where that has none.
    virtual std::shared_ptr<Art> Sign() const;
    static std::shared_ptr<Art> PictureOf(const Object& thing);
    /// Whether nothing else can be done before it.
    virtual bool IsInHand() const { return false; }
    /// Whether it belongs to the whole solution.
    virtual bool IsStep() const { return true; }
    /// Called every frame, also while something is acted.
    virtual void Watch();
    /// Opens it again if its step was undone.
    virtual void NoticeUndone();

  protected:
    virtual bool Applies() const;
    virtual std::optional<bool> CanBeDone() const { return {}; }
    virtual HandMove FindMove() const { return {}; }
    /// Whether its step was undone if it can be done now.
    virtual bool WasUndone() const { return false; }

    bool hasBegun = false;  // there was something to do
};

class StepHint : public Component, public HintSource {
  public:
    bool isDetour = false;  // helps out when something went wrong

    bool IsStep() const override { return !isDetour; }
    /// What was to be done and no longer is counts as done, for as long as that holds.
    void NoticeUndone() override;

    FIELDS(StepHint, hint, hintIf, hand, isDetour)
    OPERATIONS(StepHint, PassHint)

  protected:
    bool Applies() const override { return object->IsActive() && HintSource::Applies(); }

  private:
    bool isOver = false;
};
