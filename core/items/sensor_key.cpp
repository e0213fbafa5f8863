/*
 * Shows a key hint only where the sensor is lacking, and turns touches on its picture into key
 * presses.
 */
#include "core/items/sensor_key.h"

#include "core/level/level.h"
#include "engine/platform/device.h"
#include "engine/screen/input.h"

void SensorKey::Update() {
    auto level = object->GetAbove<Level>();
    const bool hasSensor = isForBattery ? device.hasBattery : device.hasAccelerometer;
    if (hasSensor || (level && level->IsEnding())) object->Hide();
}

void KeyCap::OnPress(Vector2) {
    // A release still waiting from the last tap would otherwise lift the key during this press.
    CancelCalls("LetGo");
    input.Key(key, true);
}
void KeyCap::OnRelease(Vector2) {
    constexpr double shortest = 1;
    After("LetGo", shortest, [this] { input.Key(key, false); });
}
void KeyCap::OnDisable() {
    input.Key(key, false);
    Widget::OnDisable();
}

COMPONENT(SensorKey, Component)
COMPONENT(KeyCap, Widget)
