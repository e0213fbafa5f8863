// A step that is done by shaking the device, once. It listens while its object is shown and the level's input is on; a
// shake at another time is not used up. With `repeats` it is no step, but answers every shake.
//
//     - Item::ItemShake: {hint: hint_6, isLastStep: true, dur: 2, strength: 0.3, ShakeActions: [Delay: 2, AddPoint]}
#pragma once

#include <optional>

#include "core/acting/action_for_step.h"
#include "core/touch/hint_source.h"

/// A step that is done by shaking the device, while its level is neither paused nor ending.
class BaseShakeDetector : public Component, public HintSource {
  public:
    float accelerometerUpdateInterval = 1 / 60.f;
    float lowPassKernelWidthInSeconds = 1;
    float shakeDetectionThreshold = 2;
    FinalMessage finalMessage;
    bool isComplete = false;

    void Start() override;
    void Update() override;
    virtual void SuccessShake();
    /// Shows the shake tutorial to a player who has never shaken.
    void TriggerShakeTut();

    FIELDS(BaseShakeDetector, hint, hintIf, finalMessage, shakeDetectionThreshold, accelerometerUpdateInterval,
           lowPassKernelWidthInSeconds)
    OPERATIONS(BaseShakeDetector, TriggerShakeTut)

  private:
    Vector3 lowPassValue;
    Ref<Object> shakeTut;
};

namespace Item {

class ItemShake : public BaseShakeDetector {
  public:
    StepList ShakeActions;
    bool isLastStep = false;  // listens only when one step is left
    bool repeats = false;     // listens again when ShakeActions are over
    /// Seconds of listening after which a player who has never shaken is shown how; default: never.
    std::optional<float> tutorialAfter;
    // The camera's shake, as for ShakePlace; none without a duration
    float dur = 0, strength = 0.2f;
    int vibratio = 10;
    float randomness = 90;

    void Update() override;
    void SuccessShake() final;

    FIELDS(ItemShake, ShakeActions, isLastStep, repeats, tutorialAfter, dur, strength, vibratio, randomness)

  protected:
    virtual bool IsListening() const;
    /// After the hint is passed: shakes the camera and starts the list.
    virtual void OnShaken();

  private:
    Handle acted;
};

}  // namespace Item
