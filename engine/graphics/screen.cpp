/*
 * Draws a frame and reads its pixels before ending it; without a screen or a successful draw there
 * is no picture.
 */
#include "engine/graphics/screen.h"

#include "engine/platform/display.h"

std::optional<Bitmap> Screen::Capture() {
    if (!current || !display.Draw(current->painter)) return {};
    Bitmap picture = current->painter.Read();
    current->painter.End();
    return picture;
}
