/*
 * Feeds `device` with a direction of gravity and the battery's state. The constructor opens the
 * first accelerometer that it can and polls the battery once; after that Update does motion and
 * battery every frame. Key presses last one frame, so Input::Deliver has to run before it.
 */
#include "engine/screen/sensors.h"

#include <SDL.h>

#include <algorithm>
#include <optional>

#include "engine/platform/device.h"
#include "engine/screen/input.h"

namespace {

float Held(const char* key) { return input.IsKeyHeld(key) ? 1.f : 0.f; }
// The last step lands exactly on `to`, so an angle returns to exactly 0 and the comparison in
// UpdateMotion can rely on it.
float Towards(float from, float to, float most) { return from + std::clamp(to - from, -most, most); }

/// In g, pointing where things fall; the sensor reports the opposite, in metres a second squared.
std::optional<Vector3> Measure(int accelerometer) {
    float values[3] = {};
    auto sensor = accelerometer < 0 ? nullptr : SDL_SensorFromInstanceID(accelerometer);
    if (!sensor || SDL_SensorGetData(sensor, values, 3) != 0) return {};
    // Negative, because the sensor reports the opposite direction: 9.80665 along z becomes -1.
    constexpr float toG = -1 / SDL_STANDARD_GRAVITY;
    return Vector3{values[0] * toG, values[1] * toG, values[2] * toG};
}
}  // namespace

Sensors::Sensors() {
    const int count = SDL_InitSubSystem(SDL_INIT_SENSOR) == 0 ? SDL_NumSensors() : 0;
    for (int i = 0; i < count && accelerometer < 0; ++i)
        if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL && SDL_SensorOpen(i))
            accelerometer = SDL_SensorGetDeviceInstanceID(i);
    device.hasAccelerometer = accelerometer >= 0;
    // The countdown starts at 0, so this polls at once.
    UpdateBattery(0);
}

Sensors::~Sensors() { SDL_QuitSubSystem(SDL_INIT_SENSOR); }

void Sensors::Update(double seconds) {
    UpdateMotion(seconds);
    UpdateBattery(seconds);
}

void Sensors::UpdateMotion(double seconds) {
    constexpr float tilt = 45, degreesPerSecond = 360, shakeStrength = 3;
    constexpr double shakeSeconds = 0.7, joltSeconds = 1 / 30.0;
    const float turn = degreesPerSecond * float(seconds);
    roll = Towards(roll, input.IsKeyHeld("u") ? 180 : tilt * (Held("right") - Held("left")), turn);
    pitch = Towards(pitch, tilt * (Held("up") - Held("down")), turn);
    shakeLeft = input.IsKeyPressed("space") ? shakeSeconds : std::max(0.0, shakeLeft - seconds);

    const float level = std::cos(Radians(pitch));
    const Vector3 byKeys = {std::sin(Radians(roll)) * level, -std::cos(Radians(roll)) * level,
                            std::sin(Radians(pitch))};
    // The sensor counts only while both angles are 0; without a reading the keys' {0, -1, 0}
    // stands in.
    device.acceleration = roll == 0 && pitch == 0 ? Measure(accelerometer).value_or(byKeys) : byKeys;
    // The sign flips every 1/30 s: 0.65 s left is jolt 19, odd, so +3; 0.62 s is jolt 18, so -3.
    if (shakeLeft > 0) device.acceleration.x += int(shakeLeft / joltSeconds) % 2 ? shakeStrength : -shakeStrength;
}

void Sensors::UpdateBattery(double seconds) {
    constexpr double pollSeconds = 1;  // it reads several files
    untilBatteryPoll -= seconds;
    if (untilBatteryPoll <= 0) {
        untilBatteryPoll = pollSeconds;
        int percent = -1;
        const SDL_PowerState state = SDL_GetPowerInfo(nullptr, &percent);
        isPluggedIn = state == SDL_POWERSTATE_CHARGING || state == SDL_POWERSTATE_CHARGED;
        device.hasBattery = isPluggedIn || state == SDL_POWERSTATE_ON_BATTERY;
        device.batteryLevel = percent < 0 ? 1 : float(percent) / 100;
    }
    if (input.IsKeyPressed("c")) isPlugToggled = !isPlugToggled;
    // The toggle inverts the real state: plugged in and toggled reads as not charging.
    device.isCharging = isPluggedIn != isPlugToggled;
}
