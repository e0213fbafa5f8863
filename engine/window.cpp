#include "engine/window.h"

#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

#include "engine/graphics/camera.h"
#include "engine/graphics/painter.h"
#include "engine/platform/device.h"
#include "engine/platform/system.h"
#include "engine/scene/scene.h"
#include "engine/screen/display.h"
#include "engine/screen/input.h"
#include "engine/screen/sensors.h"
#include "engine/widgets/canvas.h"

/// From the window's pixels, y down, to the picture's, y up.
static Vector2 FromTop(float x, float y) { return Vector2{x, display.WindowSize().y - y} - display.Picture().min; }

static bool HitsWindowCanvas(Vector2 position) {
    auto control = Camera::Main() ? input.ControlAt(Camera::Main()->ToWorld(position)) : nullptr;
    auto canvas = control ? control->object->GetAbove<Canvas>() : nullptr;
    return canvas && canvas->coversWindow;
}

/// A press on the border would reach what lies beyond the picture's edge; only what is drawn there takes it. False when
/// nothing does.
static bool PressInPicture(int finger, Vector2 position) {
    if (!Rect{{}, device.screenSize}.Contains(position) && !HitsWindowCanvas(position)) return false;
    input.Press(finger, position);
    return true;
}

static std::vector<std::optional<SDL_FingerID>> fingers;  // those that are down, by the game's numbers

/// A new one gets the lowest free number: drivers count on with every touch, while the game follows finger 0.
static std::optional<int> NumberOf(const SDL_TouchFingerEvent& touch) {
    auto finger = std::find(fingers.begin(), fingers.end(), touch.fingerId);
    if (finger == fingers.end()) {
        if (touch.type != SDL_FINGERDOWN) return {};  // it went down before the game lost all touches
        finger = std::find(fingers.begin(), fingers.end(), std::nullopt);
        if (finger == fingers.end()) finger = fingers.emplace(finger);
        *finger = touch.fingerId;
    }
    if (touch.type == SDL_FINGERUP) finger->reset();
    return int(finger - fingers.begin());
}

/// The system may keep their ends to itself.
static void LoseTouches() {
    input.Cancel();
    fingers.clear();
}

static void ReadKey(const SDL_KeyboardEvent& event) {
    if (event.repeat) return;
    const auto& key = event.keysym;
    // A Russian or Greek layout has no U: there the key's place tells.
    const bool isLatin = key.sym < 0x80 || (key.sym & SDLK_SCANCODE_MASK);
    std::string name = isLatin ? SDL_GetKeyName(key.sym) : SDL_GetScancodeName(key.scancode);
    for (auto& letter : name) letter = char(std::tolower(static_cast<unsigned char>(letter)));
    input.Key(name, event.type == SDL_KEYDOWN);
}

static void ReadWindow(const SDL_WindowEvent& event) {
    switch (event.event) {
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            display.SetWindowSize({float(std::max(1, event.data1)), float(std::max(1, event.data2))});
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            LoseTouches();
            [[fallthrough]];
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            scene.Focus(event.event == SDL_WINDOWEVENT_FOCUS_GAINED);
            break;
        case SDL_WINDOWEVENT_MINIMIZED:
            scene.Pause(true);
            break;
        case SDL_WINDOWEVENT_RESTORED:
        case SDL_WINDOWEVENT_MAXIMIZED:  // what a window that was minimized from this state returns with
            scene.Pause(false);
            break;
    }
}

static bool isQuitRequested = false;
void RequestQuit() { isQuitRequested = true; }
bool TakeQuitRequest() { return std::exchange(isQuitRequested, false); }

void SetResolution(Vector2 size) {
    display.SetWindowSize(size);
    SDL_Window* window = SDL_WasInit(SDL_INIT_VIDEO) ? SDL_GetKeyboardFocus() : nullptr;
    if (!window) return;
    SDL_SetWindowSize(window, int(size.x), int(size.y));
    SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN);
}

bool ReadWindowEvents() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
            case SDL_QUIT:
                return false;
            case SDL_APP_WILLENTERBACKGROUND:
                LoseTouches();
                scene.Pause(true);
                break;
            case SDL_APP_DIDENTERFOREGROUND:
                scene.Pause(false);
                break;
            case SDL_APP_LOWMEMORY:
                System::OnLowMemory();
                break;
            case SDL_WINDOWEVENT:
                ReadWindow(event.window);
                break;
            case SDL_KEYDOWN:
            case SDL_KEYUP:
                ReadKey(event.key);
                break;
            case SDL_MOUSEBUTTONDOWN:
                if (event.button.button == SDL_BUTTON_LEFT && event.button.which != SDL_TOUCH_MOUSEID)
                    PressInPicture(0, FromTop(float(event.button.x), float(event.button.y)));
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.button == SDL_BUTTON_LEFT && event.button.which != SDL_TOUCH_MOUSEID)
                    input.Release(0, FromTop(float(event.button.x), float(event.button.y)));
                break;
            case SDL_MOUSEMOTION:
                if (event.motion.which != SDL_TOUCH_MOUSEID)
                    input.Move(0, FromTop(float(event.motion.x), float(event.motion.y)));
                break;
            case SDL_MOUSEWHEEL:
                input.TurnWheel(event.wheel.preciseY);
                break;
            case SDL_FINGERDOWN:
            case SDL_FINGERUP:
            case SDL_FINGERMOTION: {
                const Vector2 window = display.WindowSize();
                Vector2 place = FromTop(event.tfinger.x * window.x, event.tfinger.y * window.y);
                const auto finger = NumberOf(event.tfinger);
                if (!finger) break;
                if (event.type == SDL_FINGERDOWN && !PressInPicture(*finger, place))
                    fingers[size_t(*finger)].reset();  // a thumb may rest there while another finger plays
                if (event.type == SDL_FINGERMOTION) input.Move(*finger, place);
                if (event.type == SDL_FINGERUP) input.Release(*finger, place);
                break;
            }
        }
    }
    return !TakeQuitRequest();
}

bool OpenWindow(Painter& painter, const std::string& title, Vector2 size) {
    if (!painter.OpenWindow(title, size, Display::smallestWindow)) return false;
    display.SetWindowSize(painter.WindowSize());
    return true;
}

void RunWindow(Painter& painter) {
    constexpr double shortestFrame = 1 / 60.0;
    Sensors sensors;
    double last = device.Now(), due = last;
    while (ReadWindowEvents()) {
        if (scene.IsPaused()) {
            SDL_WaitEvent(nullptr);
            continue;
        }
        const double now = device.Now(), seconds = now - std::exchange(last, now);
        sensors.Update(seconds);
        scene.Frame(seconds);
        if (display.Draw(painter)) painter.End();
        // Counting from the last due time keeps the rate exact; a slow frame is not made up for.
        due = std::max(due + shortestFrame, device.Now());
        std::this_thread::sleep_for(std::chrono::duration<double>(due - device.Now()));
    }
}
