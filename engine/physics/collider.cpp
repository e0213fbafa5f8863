/*
 * Describes a collider's area in two ways: Outline() gives its corners in the world, while
 * Contains() brings a point into local space and tests it there. Both use the frame or the
 * polygon's points, and both hand over to `like` when it is set. DoOverlap() needs only two
 * outlines. Switching a collider on or off also makes a body on the same object rebuild its shape
 * in its next step.
 */
#include "engine/physics/collider.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/body.h"
#include "engine/physics/physics.h"

void Collider::OnEnable() {
    physics.colliders.push_back(this);
    if (auto body = object->Get<Body>()) body->isFitted = false;
}
void Collider::OnDisable() {
    std::erase(physics.colliders, this);
    if (auto body = object->Get<Body>()) body->isFitted = false;
}

Rect Collider::Frame() const {
    // Unless both sides are given, the object's own area is used for both.
    if (size.x > 0 && size.y > 0) return Rect::Around(offset, size);
    const Rect frame = object->Area();
    return {frame.min + offset, frame.max + offset};
}

std::vector<Vector2> Collider::Outline() const {
    // These corners are already in the world, so this object's transform must not be applied to
    // them.
    if (like) return like->Outline();
    std::vector<Vector2> corners = points;
    Rect frame = Frame();
    if (shape == Shape::Box) corners = {frame.min, {frame.max.x, frame.min.y}, frame.max, {frame.min.x, frame.max.y}};
    if (shape == Shape::Circle) {
        corners.clear();
        for (int i = 0; i < 16; ++i) {
            // Sixteen corners, 22.5 degrees apart; a frame that isn't square makes an oval.
            float angle = float(i) * Pi / 8;
            corners.push_back(frame.Center() + frame.Size() * Vector2{std::cos(angle), std::sin(angle)} / 2);
        }
    }
    // The frame includes the offset already; only the polygon's raw points still need it.
    for (auto& corner : corners) corner = object->World() * (shape == Shape::Polygon ? corner + offset : corner);
    return corners;
}

Vector2 Collider::Middle() const {
    const auto corners = Outline();
    Vector2 middle;
    // Dividing inside the loop leaves an empty outline at the default value, with no division by
    // zero.
    for (auto corner : corners) middle += corner / float(corners.size());
    return middle;
}

bool Collider::Contains(Vector2 place) const {
    if (like) return like->Contains(place);
    auto& world = object->World();
    // An object scaled to nothing has no inverse and contains no point.
    if (world.Determinant() == 0) return false;
    Vector2 local = world.Inverse() * place;
    if (shape == Shape::Polygon) {
        bool isInside = false;
        // Counts the sides crossed by a ray to the right; an odd number means inside, for hollow
        // shapes too. j begins at the last point to close the outline.
        for (size_t i = 0, j = points.size() - 1; i < points.size(); j = i++) {
            Vector2 a = points[i] + offset, b = points[j] + offset;
            // The first test passes only sides whose ends differ in y, so the division is never by
            // zero.
            if ((a.y > local.y) != (b.y > local.y) && local.x < (b.x - a.x) * (local.y - a.y) / (b.y - a.y) + a.x)
                isInside = !isInside;
        }
        return isInside;
    }
    Rect frame = Frame();
    Vector2 extent = frame.Size() / 2;
    if (extent.x <= 0 || extent.y <= 0) return false;
    if (shape == Shape::Box) return frame.Contains(local);
    Vector2 away = local - frame.Center();
    // Dividing by the half sizes turns the oval into a unit circle: with halves 2 and 1, the
    // offset (1, 0.5) becomes (0.5, 0.5), of length 0.71, inside.
    return Vector2{away.x / extent.x, away.y / extent.y}.Length() <= 1;
}

/// Two convex outlines are apart when a line along one of their sides lies between them.
static bool IsSideBetween(const std::vector<Vector2>& sides, const std::vector<Vector2>& others) {
    for (size_t i = 0; i < sides.size(); ++i) {
        // The normal needs no unit length, as both spans are measured along the same one.
        Vector2 side = sides[(i + 1) % sides.size()] - sides[i], across{-side.y, side.x};
        auto span = [&](const std::vector<Vector2>& corners) {
            float low = Dot(corners[0], across), high = low;
            for (auto corner : corners) {
                low = std::min(low, Dot(corner, across));
                high = std::max(high, Dot(corner, across));
            }
            return std::pair{low, high};
        };
        auto [low, high] = span(sides);
        auto [otherLow, otherHigh] = span(others);
        // Strict comparisons, so outlines that just touch are not apart.
        if (high < otherLow || otherHigh < low) return true;
    }
    return false;
}

bool Collider::DoOverlap(const std::vector<Vector2>& outline, const std::vector<Vector2>& other) {
    // The separating line may follow a side of either outline, so both are tried.
    return outline.size() > 2 && other.size() > 2 && !IsSideBetween(outline, other) && !IsSideBetween(other, outline);
}

COMPONENT(Collider, Component)
SHORT_FORM(Collider, "collider", shape)
