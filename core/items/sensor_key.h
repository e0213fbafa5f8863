// A hint at the key that stands in for a sensor. It hides itself on a device that has the sensor.
// A level takes one of views/keys/: {object: Key, from: views/keys/shake.yaml}
#pragma once

#include <string>

#include "engine/widgets/widget.h"

class SensorKey : public Component {
  public:
    bool isForBattery = false;  // otherwise for the accelerometer

    void Update() override;

    FIELDS(SensorKey, isForBattery)
};

/// On its picture: a finger there presses the key, for long enough that a tap tilts or turns the device, too.
class KeyCap : public Widget {
  public:
    std::string key;

    void OnPress(Vector2) override;
    void OnRelease(Vector2) override;
    void OnCancel() override { OnRelease({}); }
    void OnDisable() override;

    FIELDS(KeyCap, key)
};
