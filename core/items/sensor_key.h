// A hint at the key that stands in for a sensor. It hides itself on a device that has the sensor.
// A level takes one of views/keys/: {object: Key, from: views/keys/shake.yaml}
#pragma once

#include "engine/scene/description.h"

class SensorKey : public Component {
  public:
    bool isForBattery = false;  // otherwise for the accelerometer

    void Update() override;

    FIELDS(SensorKey, isForBattery)
};
