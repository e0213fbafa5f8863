// Fits the game's picture into the window. The picture keeps a shape between 9:21 and 3:4; the rest of the window is
// a plain border, of which banners can reserve a strip. The game itself knows only the picture: `device.screenSize`.
#pragma once

#include <optional>
#include <string_view>

#include "engine/base/event.h"
#include "engine/base/geometry.h"

class Painter;

class Display {
  public:
    static constexpr Vector2 smallestWindow = {180, 320};

    /// "540x960", within the limits above.
    static std::optional<Vector2> ParseSize(std::string_view text);

    /// Sets `device.screenSize` and `device.safeArea`.
    void SetWindowSize(Vector2 pixels);
    /// Keeps so many pixels at the window's top and bottom free of the picture. A canvas with `coversWindow` can
    /// draw there.
    void ReserveStrips(float top, float bottom);
    /// Raised when the picture's size has changed.
    Event<> OnResized;

    Vector2 WindowSize() const { return window; }
    /// In the window's pixels, y up.
    const Rect& Picture() const { return picture; }

    /// Begins a frame of the window's size and draws the scene; the caller ends it. False when nothing can be drawn.
    bool Draw(Painter& painter) const;

  private:
    void Fit();

    Vector2 window = {1080, 1920};
    Rect picture = {{0, 0}, {1080, 1920}};
    float topStrip = 0, bottomStrip = 0;
};
extern Display display;
