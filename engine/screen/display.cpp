/*
 * Works out where the game's picture lies in the window and draws the scene there. Changes of the
 * window or the strips both end in Fit, which recomputes the picture and passes its size on to the
 * device; Draw relies on the result.
 */
#include "engine/screen/display.h"

#include <algorithm>

#include "engine/base/numbers.h"
#include "engine/graphics/camera.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"

Display display;

// Width by height.
static constexpr float narrowest = 9.f / 21, widestPhone = 3.f / 5, widest = 3.f / 4;

std::optional<Vector2> Display::ParseSize(std::string_view text) {
    auto sides = Split(text, 'x');
    if (sides.size() != 2) return {};
    const Vector2 size = {float(ParseNumber<int>(sides[0]).value_or(0)), float(ParseNumber<int>(sides[1]).value_or(0))};
    if (size.x < smallestWindow.x || size.y < smallestWindow.y || std::max(size.x, size.y) > Bitmap::longestSide)
        return {};
    return size;
}

void Display::SetWindowSize(Vector2 pixels) {
    window = pixels;
    Fit();
}

void Display::ReserveStrips(float top, float bottom) {
    topStrip = top;
    bottomStrip = bottom;
    Fit();
}

void Display::Fit() {
    const Vector2 room = {window.x, std::max(1.f, window.y - topStrip - bottomStrip)};
    // A strip must not turn a phone into a tablet, whose layouts are different ones.
    const float limit = std::clamp(window.x / window.y, widestPhone, widest);
    // With a window of 1080x1920 and a bottom strip of 200, the room is 1080x1720 and its aspect
    // 0.628 is cut to 0.6. The picture becomes 1032x1720 with its corner at (24, 200).
    const float aspect = std::clamp(room.x / room.y, narrowest, limit);
    const Vector2 size = {std::min(room.x, std::round(room.y * aspect)), std::min(room.y, std::round(room.x / aspect))};
    const Vector2 corner = {std::floor((room.x - size.x) / 2), std::floor(bottomStrip + (room.y - size.y) / 2)};
    picture = {corner, corner + size};

    // Compared before the device is updated but raised after, so listeners already see the new
    // size. A picture that merely moves raises nothing.
    const bool isResized = device.screenSize != size;
    device.screenSize = size;
    device.safeArea = {{0, 0}, size};
    if (isResized) OnResized();
}

bool Display::Draw(Painter& painter) const {
    auto camera = Camera::Main();
    if (!camera) return false;
    Affine worldToWindow = camera->WorldToScreen();
    // The camera's pixels start at the picture's corner, the painter's at the window's.
    worldToWindow.origin += picture.min;
    if (!painter.Begin(window, worldToWindow, camera->background)) return false;
    scene.Draw(painter, camera->View());
    return true;
}
