/*
 * Tells a shake from gravity and slow tilting by comparing the acceleration with its running
 * average, and turns a strong jolt into a done step. Update calls the virtual SuccessShake, which
 * in ItemShake first asks IsListening and then goes on to the base class and OnShaken. They share
 * isComplete: it stops the detection, and ItemShake clears it again where shakes may repeat.
 */
#include "core/items/item_shake.h"

#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "core/scenery/cam_ctrl.h"
#include "engine/animation/tween.h"
#include "engine/platform/device.h"
#include "engine/platform/settings_store.h"
#include "engine/scene/template.h"
#include "engine/screen/input.h"

static Setting<bool> knowsShaking{"UserHasKnownAboutVibrationStep", false};

void BaseShakeDetector::Start() {
    lowPassValue = device.acceleration;
    isComplete = false;
}

void BaseShakeDetector::Update() {
    if (isComplete) return;
    float part = std::clamp(accelerometerUpdateInterval / lowPassKernelWidthInSeconds, 0.f, 1.f);
    Vector3 now = device.acceleration;
    lowPassValue = {Mix(lowPassValue.x, now.x, part), Mix(lowPassValue.y, now.y, part),
                    Mix(lowPassValue.z, now.z, part)};
    Vector3 jolt{now.x - lowPassValue.x, now.y - lowPassValue.y, now.z - lowPassValue.z};
    auto level = object->GetAbove<Level>();
    // The average is up to date by now, so it follows the device during a pause and no stale value
    // makes a jolt afterwards.
    if (level && (level->IsPaused || level->IsEnding())) return;
    float strength = jolt.x * jolt.x + jolt.y * jolt.y + jolt.z * jolt.z;
    // Squares are compared, which saves the root: a threshold of 2 needs a strength of 4.
    if (strength >= shakeDetectionThreshold * shakeDetectionThreshold || input.IsKeyPressed("space")) SuccessShake();
}

void BaseShakeDetector::SuccessShake() {
    if (std::exchange(isComplete, true)) return;
    hint.SetIsPassed(true);
    finalMessage.Toast(2);
    knowsShaking = true;
    if (shakeTut) shakeTut->Hide();
}

void BaseShakeDetector::TriggerShakeTut() {
    if (knowsShaking || shakeTut) return;
    shakeTut = Instantiate("views/Tut/ShakeTut.yaml", *object);
    if (!shakeTut) return;
    shakeTut->SetPosition({});
    shakeTut->SetAngle(0);
}

namespace Item {

bool ItemShake::IsListening() const {
    auto level = object->GetAbove<StagedLevel>();
    // With a levelLength of 5, a currentPoint of 3 is too early (4 < 5) and 4 is not.
    const bool isTooEarly = isLastStep && level && level->currentPoint + 1 < level->levelLength;
    return !isComplete && !isTooEarly && OwnLevel::IsInputOn(*object);
}

void ItemShake::Update() {
    BaseShakeDetector::Update();
    if (repeats && !acted.IsRunning()) isComplete = false;
    if (!tutorialAfter || !IsListening()) return;
    *tutorialAfter -= gameTime.delta;
    if (*tutorialAfter > 0) return;
    // Emptied before the call, so the countdown ends here for good.
    tutorialAfter.reset();
    TriggerShakeTut();
}

void ItemShake::SuccessShake() {
    if (!IsListening()) return;
    BaseShakeDetector::SuccessShake();
    OnShaken();
}

void ItemShake::OnShaken() {
    if (auto camera = CamCtrl::Instance; camera && dur > 0)
        ShakePlace(*camera->object, strength, dur, vibratio, randomness);
    acted = ActionForStepManager::DoAll(*this, ShakeActions);
}

}  // namespace Item

COMPONENT(BaseShakeDetector, Component)
COMPONENT(Item::ItemShake, BaseShakeDetector)
