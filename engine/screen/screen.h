// Screenshots.
#pragma once

#include <optional>

#include "engine/graphics/painter.h"

/// The program's painter. While one exists, anybody can take a screenshot.
class Screen {
  public:
    Screen() { current = this; }
    ~Screen() { current = nullptr; }

    /// Draws the scene as it stands and reads it back; nullopt without a screen, a camera or a renderer.
    static std::optional<Bitmap> Capture();

    Painter painter;

  private:
    inline static Screen* current = nullptr;
};
