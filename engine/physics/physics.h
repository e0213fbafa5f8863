// Picking, trigger overlaps and the simulation of bodies.
#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "engine/physics/collider.h"

class Body;
class b2World;

class Physics {
  public:
    Physics();
    ~Physics();

    /// The topmost collider at a place; those of `last` count only when there is no other.
    Collider* Pick(Vector2 place, const Object* last = nullptr) const;
    /// Topmost first.
    std::vector<Collider*> PickAll(Vector2 place) const;

    void Step(float seconds);

  private:
    friend class Body;
    friend class Collider;
    using Pair = std::pair<Ref<Collider>, Ref<Collider>>;
    using Pairs = std::vector<Pair>;
    using Hook = void (Component::*)(Collider&);

    void MoveBodies(float seconds);
    Pairs Passing() const;
    Pairs Hitting() const;
    static void TellNew(const Pairs& pairs, const Pairs& except, Hook hook);
    /// Both objects of a pair.
    static void Tell(const Pair& pair, Hook hook);

    std::vector<Collider*> colliders;
    std::vector<Body*> bodies;
    std::unique_ptr<b2World> world;  // of the bodies
    Pairs passing;                   // overlapping pairs, the trigger first
    Pairs hitting;
};
extern Physics physics;
