#include "engine/platform/system.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

TEST(SystemTest, ACopyThatBreaksDownLeavesItsLastWords) {
    std::string lastWords;
    auto breakDown = []() -> std::string {
        std::fputs("tap Hat\n", stderr);
        std::_Exit(3);
    };
    EXPECT_EQ(System::InCopy(breakDown, &lastWords), std::nullopt);
    EXPECT_TRUE(lastWords.starts_with("tap Hat\n")) << lastWords;

    int felt = 0;
    EXPECT_EQ(System::InCopy([&] { return ++felt, "well"; }), "well");
    EXPECT_EQ(felt, 0);
}
