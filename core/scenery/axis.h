// Which component of a position, rotation or scale is driven.
#pragma once

#include "engine/base/geometry.h"

enum class Axis : int { None = 0, X = 1, Y = 2, Z = 4 };

/// Null for Axis::None.
inline float* PartOf(Vector3& vector, Axis axis) {
    return axis == Axis::X ? &vector.x : axis == Axis::Y ? &vector.y : axis == Axis::Z ? &vector.z : nullptr;
}
inline float* PartOf(Vector2& vector, Axis axis) {
    return axis == Axis::X ? &vector.x : axis == Axis::Y ? &vector.y : nullptr;
}

template <class Vector>
Vector WithPart(Vector vector, Axis axis, float value) {
    if (auto part = PartOf(vector, axis)) *part = value;
    return vector;
}
