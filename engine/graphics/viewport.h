// Beside a Camera: the part of the screen that it draws into. Without one it fills the screen.
#pragma once

#include "engine/scene/description.h"

class Viewport : public Component {
  public:
    /// In fractions of the screen, from its lower left corner.
    Vector2 at, size = {1, 1};

    FIELDS(Viewport, at, size)
};
