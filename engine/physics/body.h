// What falls, rolls and bounces. Only things with a body hit each other, and each is as large as its object's
// colliders:
//
//     {object: Ball, picture: ball, collider: Circle, body: {bounce: 0.4}}
//     {object: Peg, picture: peg, collider: Circle, body: Fixed}
#pragma once

#include <optional>

#include "engine/scene/description.h"

class b2Body;
class b2World;
class Collider;

class Body : public Component {
  public:
    enum class Kind : int { Free, Fixed };  // Fixed ones move only with their object

    Kind kind = Kind::Free;
    float mass = 1, gravityScale = 1;
    float bounce = 0, friction = 0.4f;
    bool freezeRotation = false;
    Vector2 velocity;  // world units a second; what happens to the body changes it
    float spin = 0;    // degrees a second

    /// For the next step alone: one that lasts is added in every FixedUpdate.
    void AddForce(Vector2 force) { acting += force; }
    void AddImpulse(Vector2 impulse) { velocity += impulse / mass; }
    /// With the next step, as far as nothing is in the way and 2 units at most; its speed stays.
    void MovePosition(Vector2 place) { goal = place; }

    void OnEnable() override;
    void OnDisable() override;

    FIELDS(Body, kind, mass, gravityScale, bounce, friction, freezeRotation, velocity, spin)

  private:
    friend class Collider;
    friend class Physics;

    void BeginStep(b2World& world, float seconds);
    void EndStep();
    void Fit();
    void AddShape(Collider& collider, const Affine& toBody);

    Vector2 acting;
    std::optional<Vector2> goal;
    b2Body* solid = nullptr;  // its counterpart in the physics world, from its first step on
    bool isFitted = false;
    Vector2 fittedScale;
    Vector2 lastPlace;  // where the last step left the object: elsewhere somebody else has moved it
    float lastAngle = 0;
};
