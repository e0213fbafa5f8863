/*
 * Draws a frame, reads it back before ending it, and returns the copy.
 */
#include "engine/screen/screen.h"

#include "engine/screen/display.h"

std::optional<Bitmap> Screen::Capture() {
    if (!current || !display.Draw(current->painter)) return {};
    Bitmap picture = current->painter.Read();
    current->painter.End();
    return picture;
}
