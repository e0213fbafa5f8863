/*
 * Checks the way from SDL's events to the game's input, and a whole run of the window loop. Two
 * tests push made-up events into SDL's queue and let ReadWindowEvents pass them on, so they need
 * only SDL's event subsystem; the other opens a window with the offscreen driver.
 */
#include "engine/window.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/scene/scene.h"
#include "engine/screen/display.h"
#include "engine/screen/input.h"
#include "tests/support/world.h"

TEST(Window, ATouchWhoseEndIsLostLeavesTheNextOneItsNumber) {
    ResetWorld();
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_EVENTS), 0);
    const auto finger = [](uint32_t type, SDL_FingerID id, float x = 0.5f) {
        SDL_Event event{};
        event.tfinger = {.type = type, .fingerId = id, .x = x, .y = 0.5f};
        SDL_PushEvent(&event);
    };
    const auto focus = [](uint8_t change) {
        SDL_Event event{};
        event.window = {.type = SDL_WINDOWEVENT, .event = change};
        SDL_PushEvent(&event);
    };
    // Reads the queue once, then delivers three frames of input and writes each touch as its
    // number and a phase letter. The letter is picked by the phase's numeric value, so the string
    // must keep the order of that enumeration.
    const auto touches = [] {
        ReadWindowEvents();
        std::string found;
        for (int frame = 0; frame < 3; ++frame) {
            input.Deliver();
            for (auto& touch : input.Touches()) found += std::to_string(touch.id) + "BMSEC"[touch.phase] + " ";
        }
        return found;
    };
    finger(SDL_FINGERDOWN, 7);
    EXPECT_EQ(touches(), "0B 0S 0S ");
    focus(SDL_WINDOWEVENT_FOCUS_LOST);
    focus(SDL_WINDOWEVENT_FOCUS_GAINED);
    EXPECT_EQ(touches(), "0C ");
    finger(SDL_FINGERMOTION, 7);
    finger(SDL_FINGERUP, 7);
    EXPECT_EQ(touches(), "") << "what is left of it means nothing";
    // SDL's ids 8 and 9 become touches 0 and 1, since the lost finger no longer holds number 0.
    // The press and release of finger 8 arrive together but are spread over two frames, so the
    // game sees both.
    finger(SDL_FINGERDOWN, 8);
    finger(SDL_FINGERDOWN, 9);
    finger(SDL_FINGERUP, 8);
    EXPECT_EQ(touches(), "0B 1B 0E 1S 1S ");
    finger(SDL_FINGERUP, 9);
    touches();
    display.SetWindowSize({2000, 1000});
    // In this window of 2000 by 1000 the picture is 750 wide, from 625 to 1375. The first finger
    // lands at 200, outside it; the second, at 1000, gets number 0.
    finger(SDL_FINGERDOWN, 10, 0.1f);
    finger(SDL_FINGERDOWN, 11);
    EXPECT_EQ(touches(), "0B 0S 0S ") << "a thumb that rests beside the picture is none of its fingers";
    finger(SDL_FINGERUP, 10, 0.1f);
    finger(SDL_FINGERUP, 11);
    EXPECT_EQ(touches(), "0E ");
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

TEST(Window, RunsWithItsSensorsUntilTheGameCloses) {
    ResetWorld();
    // SDL picks its video driver when it starts, so this must come before OpenWindow.
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    device.UseSteppedClock(1798286400000);
    // Serves as both player and clock: each update steps time by 1/60, presses keys at frames 2
    // and 15, and asks to quit at 30, which lets RunWindow return. The widest tilt is taken only
    // before frame 15, so that the shaking can't count towards it.
    struct Player : Component {
        int frame = 0;
        float widest = 0, strongest = 0;
        void Update() override {
            device.Step(1 / 60.0);
            if (++frame == 2) input.Key("right", true);
            if (frame == 15) input.Key("space", true);
            if (frame < 15) widest = std::max(widest, device.acceleration.x);
            strongest = std::max(strongest, std::abs(device.acceleration.x));
            if (frame == 30) RequestQuit();
        }
    };
    Painter painter;
    ASSERT_TRUE(OpenWindow(painter, "Test", {270, 480}));
    EXPECT_EQ(display.WindowSize(), (Vector2{270, 480}));
    auto& player = scene.Root().AddChild("Player").Add<Player>();
    RunWindow(painter);
    EXPECT_EQ(player.frame, 30);
    EXPECT_NEAR(player.widest, std::sin(Radians(45)), 0.2f) << "the arrow tilts";
    EXPECT_GT(player.strongest, 2) << "Space shakes";
    ResetWorld();
    painter.Close();
    unsetenv("SDL_VIDEODRIVER");
}

TEST(Window, KeysKeepTheirNamesOnEveryLayout) {
    ResetWorld();
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_EVENTS), 0);
    // The first key's code lies beyond ASCII, so its name comes from its place on the keyboard.
    // The second sits at Q but types a, and there the letter decides.
    const std::tuple<SDL_Scancode, SDL_Keycode, const char*> cases[] = {
        {SDL_SCANCODE_U, 0x433, "u"}, {SDL_SCANCODE_Q, SDLK_a, "a"}, {SDL_SCANCODE_LEFT, SDLK_LEFT, "left"}};
    for (auto& [place, letter, name] : cases) {
        SDL_Event event{};
        event.key = {.type = SDL_KEYDOWN, .keysym = {.scancode = place, .sym = letter}};
        SDL_PushEvent(&event);
        ReadWindowEvents();
        EXPECT_TRUE(input.IsKeyHeld(name)) << name;
    }
    ResetWorld();
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}
