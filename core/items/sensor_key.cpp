#include "core/items/sensor_key.h"

#include "core/level/level.h"
#include "engine/platform/device.h"

void SensorKey::Update() {
    auto level = object->GetAbove<Level>();
    const bool hasSensor = isForBattery ? device.hasBattery : device.hasAccelerometer;
    if (hasSensor || (level && level->IsEnding())) object->Hide();
}

COMPONENT(SensorKey, Component)
