/*
 * Checks which part of the window the picture takes, for windows of various shapes and with a
 * strip reserved at the bottom.
 */
#include "engine/screen/display.h"

#include <gtest/gtest.h>

#include "engine/platform/device.h"

TEST(Display, KeepsThePictureBetweenTheTallestPhoneAndATablet) {
    // Rectangles run from corner to corner, with y counted from the bottom. At 1920 by 1080 the
    // width is limited to 3/4 of the height, 810, which leaves (1920 - 810) / 2 = 555 on either
    // side.
    const struct {
        const char* what;
        Vector2 window;
        float bottomStrip;
        Rect picture;
    } cases[] = {
        {"a phone", {540, 960}, 0, {{0, 0}, {540, 960}}},
        {"a wide desktop", {1920, 1080}, 0, {{555, 0}, {1365, 1080}}},
        {"a sliver", {270, 1000}, 0, {{0, 185}, {270, 815}}},
        {"a tall phone gives up height for a banner", {540, 1260}, 80, {{0, 80}, {540, 1260}}},
        {"a short phone keeps its width", {540, 960}, 60, {{0, 60}, {540, 960}}},
        {"and stays a phone", {540, 960}, 120, {{18, 120}, {522, 960}}},
        {"a tablet stays a tablet", {720, 960}, 80, {{30, 80}, {690, 960}}},
    };
    for (auto& one : cases) {
        display.SetWindowSize(one.window);
        display.ReserveStrips(0, one.bottomStrip);
        EXPECT_EQ(display.Picture(), one.picture) << one.what;
        EXPECT_EQ(device.screenSize, one.picture.Size()) << one.what;
    }
    display.ReserveStrips(0, 0);
    display.SetWindowSize({1080, 1920});
}
