/*
 * Empties SDL's event queue and passes on what the game follows: fingers, the left mouse button
 * and keys to `input`, sizes to `device`, focus and pauses to `scene`. The mouse acts as finger 0,
 * and touches are renumbered from 0. Places are turned from SDL's downward y to one that counts up
 * from the bottom, which relies on the screen size being current. A quit request is a flag that is
 * looked at once the queue is empty.
 */
#include "engine/platform/window.h"

#include <SDL.h>

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "engine/platform/device.h"
#include "engine/platform/input.h"
#include "engine/scene/scene.h"

// On a screen 1080 high, 100 from the top becomes 980 from the bottom.
static Vector2 FromTop(float x, float y) { return {x, device.screenSize.y - y}; }

/// The lowest free number: drivers count on with every touch, while the game follows finger 0.
static int NumberOf(const SDL_TouchFingerEvent& touch) {
    // The index is the finger's number, and an empty slot is a free number. With touches 7 and 8
    // down as 0 and 1, lifting 7 frees 0, and the next touch gets 0 while 8 stays 1.
    static std::vector<std::optional<SDL_FingerID>> fingers;
    auto finger = std::find(fingers.begin(), fingers.end(), touch.fingerId);
    if (finger == fingers.end()) finger = std::find(fingers.begin(), fingers.end(), std::nullopt);
    // Adds an empty slot at the end. The iterator is taken anew because growing the vector
    // invalidates the old one.
    if (finger == fingers.end()) finger = fingers.emplace(finger);
    *finger = touch.fingerId;
    // Only the slot is emptied, not removed: removal would renumber the fingers after it. The
    // number is still returned for the release.
    if (touch.type == SDL_FINGERUP) finger->reset();
    return int(finger - fingers.begin());
}

static void ReadKey(const SDL_KeyboardEvent& event) {
    // The system repeats a held key; `input` hears of the first press only.
    if (event.repeat) return;
    std::string name = SDL_GetKeyName(event.keysym.sym);
    for (auto& letter : name) letter = char(std::tolower(letter));
    input.Key(name, event.type == SDL_KEYDOWN);
}

static void ReadWindow(const SDL_WindowEvent& event) {
    switch (event.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            // SDL sends this for changes by the player and by the program alike, so the resize
            // event needs no case of its own. The safe area becomes the whole window.
            device.screenSize = {float(event.data1), float(event.data2)};
            device.safeArea = {{0, 0}, device.screenSize};
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            // The release of whatever is held now may go to another window and never arrive here,
            // so `input` is told before the scene.
            input.Cancel();
            [[fallthrough]];
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            scene.Focus(event.event == SDL_WINDOWEVENT_FOCUS_GAINED);
            break;
        case SDL_WINDOWEVENT_MINIMIZED:
            scene.Pause(true);
            break;
        case SDL_WINDOWEVENT_RESTORED:
            scene.Pause(false);
            break;
    }
}

static bool isQuitRequested = false;
void RequestQuit() { isQuitRequested = true; }
// Reading clears the flag, so several requests made before one reading count as one.
bool TakeQuitRequest() { return std::exchange(isQuitRequested, false); }

bool ReadWindowEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
            case SDL_QUIT:
                // Returns at once; events behind this one stay in SDL's queue.
                return false;
            case SDL_APP_WILLENTERBACKGROUND:
                scene.Pause(true);
                break;
            case SDL_APP_DIDENTERFOREGROUND:
                scene.Pause(false);
                break;
            case SDL_WINDOWEVENT:
                ReadWindow(event.window);
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                ReadKey(event.key);
                break;
            case SDL_MOUSEBUTTONDOWN:
                // SDL also reports touches as a mouse with this id. Without the test, one tap
                // would press twice, here and as a finger below.
                if (event.button.button == SDL_BUTTON_LEFT && event.button.which != SDL_TOUCH_MOUSEID)
                    input.Press(0, FromTop(float(event.button.x), float(event.button.y)));
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT && event.button.which != SDL_TOUCH_MOUSEID)
                    input.Release(0, FromTop(float(event.button.x), float(event.button.y)));
                break;
            case SDL_MOUSEMOTION:
                // Passed on with or without a button held.
                if (event.motion.which != SDL_TOUCH_MOUSEID)
                    input.Move(0, FromTop(float(event.motion.x), float(event.motion.y)));
                break;
            case SDL_FINGERDOWN:
            case SDL_FINGERUP:
            case SDL_FINGERMOTION: {
                // SDL gives touches as parts of the window: (0.5, 0.25) on 1920 by 1080 is (960,
                // 270) from the top, so y becomes 810.
                Vector2 place = FromTop(event.tfinger.x * device.screenSize.x, event.tfinger.y * device.screenSize.y);
                // Asked just once for each event: lifting frees the number, and a second call
                // would hand out a number for a finger that is gone.
                int finger = NumberOf(event.tfinger);
                if (event.type == SDL_FINGERDOWN) input.Press(finger, place);
                if (event.type == SDL_FINGERMOTION) input.Move(finger, place);
                if (event.type == SDL_FINGERUP) input.Release(finger, place);
                break;
            }
        }
    }
    return !TakeQuitRequest();
}
