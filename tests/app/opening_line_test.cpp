/*
 * Enters a level and steps until a sound whose name ends in "Intro" plays, for at most 300 frames.
 */
#include "engine/platform/sound.h"
#include "tests/support/game_test.h"

TEST_F(GameTest, ALevelSpeaksItsOpeningLineWithoutDeclaringIt) {
    ASSERT_TRUE(Startup::EnterLevel("Level/Level66"));
    bool isHeard = false;
    for (int frame = 0; frame < 300 && !isHeard; ++frame) {
        Startup::Step();
        isHeard = std::ranges::any_of(Sound::Playing(), [](auto& name) { return name.ends_with("Intro"); });
    }
    EXPECT_TRUE(isHeard);
}
