#include "core/items/item_shake.h"

#include "core/davir_game_ctrl.h"
#include "core/level/own_level.h"
#include "core/level/staged_level.h"
#include "engine/animation/tween.h"

namespace Item {

bool ItemShake::IsListening() const {
    auto level = object->GetAbove<StagedLevel>();
    const bool isTooEarly = isLastStep && level && level->currentPoint + 1 < level->levelLength;
    return !isComplete && !isTooEarly && OwnLevel::IsInputOn(*object);
}

void ItemShake::Update() {
    BaseShakeDetector::Update();
    if (repeats && !acted.IsRunning()) isComplete = false;
    if (!tutorialAfter || !IsListening()) return;
    *tutorialAfter -= gameTime.delta;
    if (*tutorialAfter > 0) return;
    tutorialAfter.reset();
    TriggerShakeTut();
}

void ItemShake::SuccessShake() {
    if (!IsListening()) return;
    BaseShakeDetector::SuccessShake();
    OnShaken();
}

void ItemShake::OnShaken() {
    if (auto camera = DavirGameCtrl::Camera(); camera && dur > 0)
        ShakePlace(*camera->object, strength, dur, vibratio, randomness);
    acted = ActionForStepManager::DoAll(*this, ShakeActions);
}

}  // namespace Item

COMPONENT(Item::ItemShake, BaseShakeDetector)
