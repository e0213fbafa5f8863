// Pupils that follow a target. Once it has circled them often enough they spin for good.
#include <cmath>

#include "core/acting/action_for_step.h"
#include "engine/scene/scene.h"

/// Zero for a vector that is too short to have a direction.
static Vector2 Direction(Vector2 way) {
    constexpr float shortest = 1e-5f;
    return way.Length() > shortest ? way / way.Length() : Vector2();
}
static float DegreesBetween(Vector2 a, Vector2 b) {
    return Degrees(std::atan2(std::abs(a.x * b.y - a.y * b.x), Dot(a, b)));
}

class Easter10_EyeController : public Component {
  public:
    Ref<Object> eyeTarget;
    Ref<Object> pupil1, pupil2;
    Ref<Object> stunObj;  // shown with the dizziness
    float maxDistance = 0.05f;
    float totalSpinToTrigger = 1440;  // degrees, in any mix of directions
    float spinSpeed = 720;            // degrees a second
    Item::StepList firstActions;      // run after half a circle: it works
    Item::StepList actions;           // run with the dizziness

    void Start() override {
        defaultPupilPos1 = pupil1->LocalPosition();
        defaultPupilPos2 = pupil2->LocalPosition();
    }
    void Update() override {
        if (isSpinning) {
            spinTimer += gameTime.delta;
            const float angle = Radians(spinTimer * spinSpeed);
            return LookTo({std::cos(angle), std::sin(angle)});
        }
        const Vector2 direction = Direction(eyeTarget->Position() - object->Position());
        const bool wasStill = totalSpin < halfCircle;
        if (lastDirection.Length() > 0) totalSpin += DegreesBetween(lastDirection, direction);
        if (wasStill && totalSpin >= halfCircle) Item::ActionForStepManager::DoAll(*this, firstActions);
        lastDirection = direction;
        const Vector2 look = object->World().Inverse().Direction(direction);
        LookTo(look / std::max(1.f, look.Length()));
        if (totalSpin >= totalSpinToTrigger) OnEyeSpun();
    }

    FIELDS(Easter10_EyeController, eyeTarget, pupil1, pupil2, stunObj, maxDistance, totalSpinToTrigger, spinSpeed,
           firstActions, actions)
    REQUIRED(Easter10_EyeController, eyeTarget, pupil1, pupil2)

  private:
    static constexpr float halfCircle = 180;

    void OnEyeSpun() {
        totalSpin = 0;
        isSpinning = true;
        if (stunObj) stunObj->Show();
        Item::ActionForStepManager::DoAll(*this, actions);
    }
    void LookTo(Vector2 direction) {
        pupil1->SetLocalPosition(defaultPupilPos1 + direction * maxDistance);
        pupil2->SetLocalPosition(defaultPupilPos2 + direction * maxDistance);
    }

    Vector2 defaultPupilPos1, defaultPupilPos2;
    Vector2 lastDirection;  // zero at first
    float totalSpin = 0;
    bool isSpinning = false;
    float spinTimer = 0;
};
COMPONENT(Easter10_EyeController, Component)
