// Points, angles, colours and rectangles. World units, y up; angles in degrees, counter-clockwise.
#pragma once

#include <algorithm>
#include <cmath>

// Small value types for drawing and layout arithmetic, which change only through their own
// assignment operators and Include. Points feed the rectangles and transforms; edges shrink a
// rectangle, and transforms chain by multiplication. Nothing here checks its input: mixing parts
// outside 0 to 1 extrapolate, and a rectangle may have its corners the wrong way round.
constexpr float Pi = 3.14159265358979f;
constexpr float Radians(float degrees) { return degrees * Pi / 180; }
constexpr float Degrees(float radians) { return radians * 180 / Pi; }
// Not clamped: from 10 to 20, a part of 1.5 gives 25.
constexpr float Mix(float from, float to, float part) { return from + (to - from) * part; }

struct Vector2 {
    float x = 0, y = 0;

    constexpr Vector2 operator+(Vector2 o) const { return {x + o.x, y + o.y}; }
    constexpr Vector2 operator-(Vector2 o) const { return {x - o.x, y - o.y}; }
    constexpr Vector2 operator-() const { return {-x, -y}; }
    constexpr Vector2 operator*(float k) const { return {x * k, y * k}; }
    constexpr Vector2 operator/(float k) const { return {x / k, y / k}; }
    // Multiplies by component, as for scaling; Dot gives the scalar product.
    constexpr Vector2 operator*(Vector2 o) const { return {x * o.x, y * o.y}; }
    constexpr Vector2& operator+=(Vector2 o) { return *this = *this + o; }
    constexpr Vector2& operator-=(Vector2 o) { return *this = *this - o; }
    constexpr Vector2& operator*=(float k) { return *this = *this * k; }
    constexpr bool operator==(const Vector2&) const = default;
    float Length() const { return std::hypot(x, y); }
};
constexpr Vector2 Mix(Vector2 from, Vector2 to, float part) { return from + (to - from) * part; }
inline float Distance(Vector2 a, Vector2 b) { return (b - a).Length(); }
constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }

struct Vector3 {
    float x = 0, y = 0, z = 0;
    constexpr bool operator==(const Vector3&) const = default;
};

/// Components from 0 to 1, with straight alpha.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    constexpr bool operator==(const Color&) const = default;
    // Works as a tint: the default white leaves the other colour unchanged.
    constexpr Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};
constexpr Color Mix(Color from, Color to, float part) {
    return {Mix(from.r, to.r, part), Mix(from.g, to.g, part), Mix(from.b, to.b, part), Mix(from.a, to.a, part)};
}

struct Rect {
    // Both corners belong to the rectangle. The tests below expect min to be no greater than max
    // on either axis.
    Vector2 min, max;

    static constexpr Rect Around(Vector2 center, Vector2 size) { return {center - size / 2, center + size / 2}; }
    constexpr Vector2 Size() const { return max - min; }
    constexpr Vector2 Center() const { return (min + max) / 2; }
    constexpr bool operator==(const Rect&) const = default;
    constexpr bool Contains(Vector2 p) const { return p.x >= min.x && p.x <= max.x && p.y >= min.y && p.y <= max.y; }
    constexpr bool Overlaps(const Rect& o) const {
        // Rectangles that merely touch count as overlapping, in keeping with Contains.
        return min.x <= o.max.x && o.min.x <= max.x && min.y <= o.max.y && o.min.y <= max.y;
    }
    constexpr void Include(Vector2 p) {
        // Only ever grows the rectangle. A default one already holds the origin, so to bound a set
        // of points, start with both corners at the first point.
        min = {std::min(min.x, p.x), std::min(min.y, p.y)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y)};
    }
};

/// What they share. Where that is nothing, the size is negative.
constexpr Rect Common(const Rect& a, const Rect& b) {
    // For x ranges 0 to 2 and 5 to 8 this gives min 5 and max 2, a width of -3. Ranges that touch
    // give 0. Check each axis, as one may be negative alone.
    return {{std::max(a.min.x, b.min.x), std::max(a.min.y, b.min.y)},
            {std::min(a.max.x, b.max.x), std::min(a.max.y, b.max.y)}};
}

/// Distances inwards from a rectangle's four sides.
struct Edges {
    float left = 0, top = 0, right = 0, bottom = 0;
    constexpr Vector2 Size() const { return {left + right, top + bottom}; }
    constexpr Rect Inside(const Rect& r) const {
        // With y up, the bottom edge raises min.y and the top edge lowers max.y. Edges wider than
        // the rectangle turn its corners round.
        return {{r.min.x + left, r.min.y + bottom}, {r.max.x - right, r.max.y - top}};
    }
    constexpr Edges operator*(float k) const { return {left * k, top * k, right * k, bottom * k}; }
    constexpr bool operator==(const Edges&) const = default;
};

/// A 2D affine transform.
struct Affine {
    // The images of the two unit axes, and the point to which (0, 0) goes.
    Vector2 right = {1, 0}, up = {0, 1}, origin;

    constexpr Vector2 operator*(Vector2 p) const { return right * p.x + up * p.y + origin; }
    // Leaves out the origin: directions and sizes turn and scale but do not move.
    constexpr Vector2 Direction(Vector2 d) const { return right * d.x + up * d.y; }
    constexpr Affine operator*(const Affine& inner) const {
        // The inner transform applies first, so (a * b) * p equals a * (b * p) up to rounding.
        // Swapping the factors generally gives another result.
        return {Direction(inner.right), Direction(inner.up), *this * inner.origin};
    }
    // The factor by which areas grow; negative when the transform mirrors.
    constexpr float Determinant() const { return right.x * up.y - right.y * up.x; }
    /// For a singular transform, one that maps everything to the origin.
    constexpr Affine Inverse() const {
        float d = Determinant();
        if (d == 0) return {{0, 0}, {0, 0}, {0, 0}};
        Affine inverse{{up.y / d, -right.y / d}, {-up.x / d, right.x / d}, {}};
        // Undoes the move after the axes are inverted. For right (2, 0), up (0, 4) and origin (6,
        // 8), the determinant is 8, the inverse axes are (0.5, 0) and (0, 0.25), and the origin
        // becomes (-3, -2), so (6, 8) maps back to (0, 0).
        inverse.origin = -inverse.Direction(origin);
        return inverse;
    }
    static Affine Turned(float degrees, Vector2 scale = {1, 1}, Vector2 origin = {}) {
        float c = std::cos(Radians(degrees)), s = std::sin(Radians(degrees));
        // Scales along the unturned axes first, then turns, then moves. At 90 degrees with scale
        // (2, 1), right is about (0, 2) and up about (-1, 0).
        return {{c * scale.x, s * scale.x}, {-s * scale.y, c * scale.y}, origin};
    }
};
