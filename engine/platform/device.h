// The machine's clock, screen and sensors. Every duration and date in the game comes from here.
#pragma once

#include <atomic>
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

    /// From now on, time advances only by Step.
    void UseSteppedClock(int64_t unixMillisecondsAtStart);
    void UseRealClock() { stepped = false; }
    bool IsStepped() const { return stepped; }
    void Step(double seconds);
    /// On the stepped clock: sets the date, as a player may; Now goes on unchanged.
    void SetWallClock(int64_t unixMilliseconds);

    Vector2 screenSize = {1080, 1920};
    Rect safeArea = {{0, 0}, {1080, 1920}};  // pixels, y up
    float dotsPerInch = 400;
    int memoryMegabytes = MachineMemory();
    Vector3 acceleration = {0, -1, 0};                  // in g, upright
    bool hasAccelerometer = false, hasBattery = false;  // without them, keys stand in: see sensors.h
    float batteryLevel = 1;
    bool isCharging = false;
    std::string countryCode = "US";
    std::string languageCode = "en";

  private:
    static int MachineMemory();

    /// Lets a Device be copied, as tests do to restore it.
    template <class T>
    struct Atomic : std::atomic<T> {
        Atomic() = default;
        Atomic(const Atomic& other) : std::atomic<T>(other.load()) {}
        void operator=(const Atomic& other) { this->store(other.load()); }
        void operator=(T value) { this->store(value); }
    };
    Atomic<bool> stepped;
    Atomic<double> steppedNow;
    Atomic<int64_t> unixAtStart;
};
/// The clock can be read from any thread; everything else belongs to the main thread.
extern Device device;
