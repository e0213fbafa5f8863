// Picking and passing: which colliders lie under a point, and which touch each other.
#pragma once

#include <utility>
#include <vector>

#include "engine/collider.h"

class Physics {
  public:
    /// The topmost collider at a place; those of `last` count only when there is no other.
    Collider* Pick(Vector2 place, const Object* last = nullptr) const;
    /// Topmost first.
    std::vector<Collider*> PickAll(Vector2 place) const;

    void Step(float seconds);

  private:
    friend class Collider;
    std::vector<Collider*> colliders;
    std::vector<std::pair<Ref<Collider>, Ref<Collider>>> touching;  // trigger first
};
extern Physics physics;
