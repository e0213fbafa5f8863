// Keeps `device.acceleration` and the battery's state up to date in a window: from the machine's own sensors where it
// has them, and from keys on every machine.
//
//     arrow keys  tilt          Space  shake          U  upside down, while held          C  plug in or out
#pragma once

class Sensors {
  public:
    /// Sets `device.hasAccelerometer` and `device.hasBattery`.
    Sensors();
    ~Sensors();
    Sensors(const Sensors&) = delete;
    Sensors& operator=(const Sensors&) = delete;

    /// Once a frame.
    void Update(double seconds);

  private:
    void UpdateMotion(double seconds);
    void UpdateBattery(double seconds);

    int accelerometer = -1;     // its instance id
    float roll = 0, pitch = 0;  // degrees, as the keys have turned it
    double shakeLeft = 0, untilBatteryPoll = 0;
    bool isPluggedIn = false, isPlugToggled = false;
};
