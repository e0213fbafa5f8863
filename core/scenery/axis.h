// Which part of a place, a turn or a size something drives.
#pragma once

#include "engine/base/geometry.h"

enum class Axis : int { None = 0, X = 1, Y = 2, Z = 4 };

/// None for no axis.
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
