// Scenes that lie in a row or a stack, of which one is in view.
#pragma once

#include <optional>
#include <vector>

#include "engine/animation/tween.h"

/// Slides scene `index` from where it waits to the middle, and the one before it out on the opposite side. Returns the
/// tween of the arriving scene, or nothing when either of the two is missing.
inline std::optional<Tween> SlideToScene(const std::vector<Ref<Object>>& scenes, int index, Vector2 waitingPlace) {
    constexpr float seconds = 2;
    if (index < 1 || size_t(index) >= scenes.size()) return {};
    const auto &leaving = scenes[size_t(index) - 1], &arriving = scenes[size_t(index)];
    if (!leaving || !arriving) return {};
    MoveLocalTo(*leaving, waitingPlace * -1.f, seconds);
    return MoveLocalTo(*arriving, {0, 0}, seconds);
}
