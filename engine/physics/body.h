// Rigid bodies. Only objects with a body collide with each other; their colliders give the shape:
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
    Vector2 velocity;  // world units a second
    float spin = 0;    // degrees a second

    /// Applies to the next step only: add a constant force in every FixedUpdate.
    void AddForce(Vector2 force) { acting += force; }
    void AddImpulse(Vector2 impulse) { velocity += impulse / mass; }
    /// Moves it in the next step, up to the first obstacle and 2 units at most; its velocity is kept.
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
    b2Body* solid = nullptr;  // the physics library's body, created in its first step
    bool isFitted = false;
    Vector2 fittedScale;
    Vector2 lastPlace;  // position after the last step; a difference means that something else moved the object
    float lastAngle = 0;
};
