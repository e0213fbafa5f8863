// A dragged thing that is let go: who takes it, and who answers. docs/engine.md tells the order under "One drop".
#pragma once

#include <vector>

#include "core/touch/interactable.h"

class InteractHandler;

class Drop {
  public:
    /// Who is to have it.
    struct Taker {
        BaseDroppableObject* target = nullptr;  // takes it, or has refused it
        BaseDraggableObject* turned = nullptr;  // lies there, and goes into the target in its stead
    };

    /// Where a thing is held to something: from the finger up to where it is shown.
    static std::vector<Vector2> Places(Vector2 finger, float lift);

    /// The target that would take a thing, were it dropped there now, where a hint leads to that.
    static BaseDroppableObject* FindWanting(const Object& level, BaseDraggableObject& thing, Vector2 finger);

    /// In the world. The thing is still in the hand.
    Drop(InteractHandler& dispatcher, BaseDraggableObject& dragged, Vector2 finger);

    Taker FindTaker() const;
    /// False when the player is still to be answered.
    bool LetGo(const Taker& taker) const;
    /// For a thing that went back.
    void AnswerWrong() const;

  private:
    struct Beneath {
        BaseDroppableObject* target;
        bool isTaking;  // or else it refuses
    };

    bool FitsInto(const BaseDroppableObject& target) const;
    bool BelongsInto(BaseDroppableObject& target) const;
    std::vector<Collider*> CoveredAt(Vector2 place) const;
    bool IsAnsweredBefore(BaseDroppableObject& target, Vector2 place) const;
    Beneath FindBeneath() const;
    BaseDroppableObject* FindMissed(Vector2 finger, Vector2 shown, bool isOverAnother) const;
    Taker FindTurned() const;

    InteractHandler& dispatcher;
    BaseDraggableObject& dragged;
    std::vector<Vector2> places;
};
