// Colliders: shapes for picking, triggers and bodies.
#pragma once

#include "engine/scene/description.h"

class Collider : public Component {
  public:
    enum class Shape : int { Box, Circle, Polygon };

    Shape shape = Shape::Box;
    /// Width and height, or a circle's diameter; 0 takes those of the object's box or picture.
    Vector2 size;
    Vector2 offset;
    std::vector<Vector2> points;  // of a polygon; convex, unless it is only touched
    /// Sends OnTriggerEnter and OnTriggerExit to its object's components.
    bool isTrigger = false;
    /// The area is that of another, wherever it is.
    Ref<Collider> like;

    bool Contains(Vector2 place) const;
    /// The corners in the world.
    std::vector<Vector2> Outline() const;
    Vector2 Middle() const;
    static bool DoOverlap(const std::vector<Vector2>& outline, const std::vector<Vector2>& other);
    void On() { SetEnabled(true); }
    void Off() { SetEnabled(false); }

    void OnEnable() override;
    void OnDisable() override;

    FIELDS(Collider, shape, size, offset, points, isTrigger, like)
    OPERATIONS(Collider, On, Off)

  private:
    Rect Frame() const;
};
