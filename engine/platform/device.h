// The one place that knows the machine: time, screen, sensors. Everything that lasts or has a date asks it.
#pragma once

#include <cstdint>
#include <string>

#include "engine/base/geometry.h"

struct DateTime {
    int year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0;
};

class Device {
  public:
    /// Seconds since the start. Headless it moves only with Step.
    double Now() const;
    /// Milliseconds since 1970, moving together with Now.
    int64_t UnixMilliseconds() const;
    DateTime LocalTime() const;

    /// Headless: time stands still but for Step.
    void UseSteppedClock(int64_t unixMillisecondsAtStart);
    bool IsStepped() const { return stepped; }
    void Step(double seconds);

    Vector2 screenSize = {1080, 1920};
    Rect safeArea = {{0, 0}, {1080, 1920}};  // pixels, y up
    float dotsPerInch = 400;
    int memoryMegabytes = MachineMemory();
    Vector3 acceleration = {0, -1, 0};  // in g, upright
    float batteryLevel = 1;
    bool isCharging = false;
    std::string countryCode = "US";
    std::string languageCode = "en";

  private:
    static int MachineMemory();

    bool stepped = false;
    double steppedNow = 0;
    int64_t unixAtStart = 0;
};
/// Read from any thread; changed on the main thread.
extern Device device;
